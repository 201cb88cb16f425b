/*
 * Takes down the visible words of the city and the overlay as a map from a path of node names to
 * text, together with the engine's time. To read a building's buttons it selects each building in
 * turn, so making a state changes the selection and ends with none. Two states are compared path
 * by path, with countdowns allowed to run down by the time between them.
 */
#include "tests/support/ShownState.h"

#include "engine/base/Clock.h"
#include "engine/base/Format.h"
#include "game/city/CityEvents.h"
#include "game/city/building/BuildingUnit.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/scene/City.h"
#include "game/city/unit/ActorUnit.h"
#include "game/config/ModuleId.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"
#include "host/visit/Visitor.h"

#include <cstdlib>
#include <regex>

namespace test {

using namespace varn;
using Eyes = visit::Visitor;

namespace {

// Those that lie on the building itself, and the node that all others hang on.
constexpr const char* kSigns[] = {"m_ui_node", "m_node_update", "m_node_lvupstatus", "m_serialNumNode"};

// "1:02:03", "02:03" or "1 h 2 min", and the words that stand round it.
struct Countdown {
    // "1:02:03" gives 3600 + 120 + 3 = 3723 seconds with step 1; in "02:03" the hours are an empty
    // match, which counts as 0. "1 h 2 min" gives 3720 with step 60, the unit read last. Text
    // without a time keeps step 0.
    explicit Countdown(const std::string& words)
    {
        static const std::regex clock(R"((?:(\d+):)?(\d+):(\d\d))"), inWords(R"((\d+) (d|h|min|s)\b ?)");
        static const std::map<std::string, int> kUnits{{"d", 86400}, {"h", 3600}, {"min", 60}, {"s", 1}};
        if (std::smatch match; std::regex_search(words, match, clock)) {
            seconds = std::atoi(match.str(1).c_str()) * 3600 + std::atoi(match.str(2).c_str()) * 60 + std::atoi(match.str(3).c_str());
            step = 1;
        }
        for (std::sregex_iterator match(words.begin(), words.end(), inWords), end; match != end; ++match) {
            step = kUnits.at(match->str(2));
            seconds += std::atoi(match->str(1).c_str()) * step;
        }
        rest = std::regex_replace(std::regex_replace(words, clock, ""), inWords, "");
    }

    int64_t seconds = 0, step = 0; // the last unit that it shows; 0 for no countdown
    std::string rest;
};

// Words that differ agree only if both hold a countdown and the text around it is the same. "5
// min" and, 100 seconds later, "3 min" are 300 - 100 - 180 = 20 seconds apart, within the step of
// 60. The coarser step of the two counts, and onTheWay widens it.
bool agree(const std::string& words, const std::string& later, int64_t secondsBetween, int64_t onTheWay)
{
    if (words == later) return true;
    const Countdown first(words), second(later);
    return first.step > 0 && second.step > 0 && first.rest == second.rest &&
           std::abs(first.seconds - secondsBetween - second.seconds) <= std::max(first.step, second.step) + onTheWay;
}

// A price that falls with the time, the bubble over a mine, which a login always brings, and the game's own mark for talk that
// nobody has read.
bool passes(const engine::Node& node)
{
    const bool isOfTalk = node.name() == "icon_notice" && node.parent()->name() == "node_chat";
    return node.name() == "txt_cost" || node.childByName("btn_collect") || isOfTalk;
}

} // namespace

ShownState::ShownState() : m_time(engine::now())
{
    addCity();
    add("overlay", ModuleManager::Instance()->getModule(ModuleId::MainFace));
}

void ShownState::addCity()
{
    MainCityModel& model = *MainCityModel::Instance();
    // The model is set before the event goes out, so that whoever listens finds the new unit
    // there.
    const auto select = [&model](BuildingUnit* unit) {
        model.setCurrentSelectBuilding(unit);
        ResponderManager::dispatch(Event::CitySelectionChanged);
    };
    for (BuildingUnit* unit : City::shown()->getBuildings()) {
        const std::string place = engine::format("%s %d", unit->getConf()->name, unit->getUUID());
        add(place + " at", engine::format("%g,%g", unit->getGridPos().x, unit->getGridPos().y));
        add(place + " row", std::to_string(unit->getSn()));
        add(place + " state", std::to_string(unit->getBuildingState()));
        for (const char* sign : kSigns) add(place, unit->getNodeByVarStr(sign));
        if (const auto* home = dynamic_cast<const BaseTroopUnit*>(unit))
            for (const auto& soldier : home->getActors()) add(place + " soldier", std::to_string(soldier->getSn()));
        select(unit);
        // Has to be read before the next unit is selected, since all buildings share this one
        // module.
        add(place + " buttons", ModuleManager::Instance()->getBuildingInfoModule());
    }
    select(nullptr);
}

void ShownState::add(const std::string& key, const std::string& words)
{
    std::string free = key;
    // emplace changes nothing when the key is taken, so equal paths become "key", "key #2", "key
    // #3" in the order they are met. A sibling that appears in between can therefore shift the
    // numbers of those behind it.
    for (int number = 2; !m_words.emplace(free, words).second; ++number) free = key + " #" + std::to_string(number);
}

void ShownState::add(const std::string& place, engine::Node* node)
{
    if (!node || !node->isVisible() || passes(*node)) return;
    const std::string path = node->name().empty() ? place : place + "." + node->name(), words = Eyes::wordsOf(node);
    // A named node is noted even without words, so that a mark that is only a picture shows up as
    // coming or going. Nameless nodes and "root" count only for their words, and nameless ones add
    // nothing to the path.
    if ((!node->name().empty() && node->name() != "root") || !words.empty()) add(path, words);
    for (engine::Node* child : node->children()) add(path, child);
}

std::string ShownState::differencesTo(const ShownState& later, int64_t onTheWay) const
{
    // Milliseconds rounded to the nearest second: 1499 gives 1 and 1500 gives 2.
    const int64_t seconds = (later.m_time - m_time + 500) / 1000;
    std::string lines;
    for (const auto& [path, words] : m_words) {
        const auto same = later.m_words.find(path);
        if (same == later.m_words.end()) lines += path + " \"" + words + "\" goes\n";
        else if (!agree(words, same->second, seconds, onTheWay)) lines += path + " \"" + words + "\" becomes \"" + same->second + "\"\n";
    }
    // The loop above goes by the paths of this state, so those that only the later one has are
    // still to be told.
    for (const auto& [path, words] : later.m_words)
        if (!m_words.contains(path)) lines += path + " \"" + words + "\" comes\n";
    return lines;
}

} // namespace test

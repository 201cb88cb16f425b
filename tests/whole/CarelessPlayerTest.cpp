// A player with a grown account who taps, drags, pinches and goes back without sense through the whole game, loses his
// connection and puts the game away, while the server has the habits of a real one, and mostly a gateway before it. He pays
// once what was named, finds no button at rest for nothing, can always get home, and sees there what another login would show.
//
// DEEDS=100000 SEED=7 makes a long run, which tells at its end what he met.
#include "game/core/config/LangManager.h"
#include "game/core/layer/LayerManager.h"
#include "game/model/SettingModel.h"
#include "game/model/WorldModel.h"
#include "game/net/Deeds.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/ItemCSHelper.h"
#include "game/ui/ModuleFactory.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/scene/WorldMap.h"
#include "game/world/scene/WorldModule.h"
#include "server/Purse.h"
#include "tests/support/CityTest.h"
#include "tests/support/Gateways.h"
#include "tests/support/Ledger.h"
#include "tests/support/Senseless.h"
#include "tests/whole/WayHome.h"

#include <bag.fwd.h>
#include <world.fwd.h>

#include <iostream>
#include <set>

using namespace varn;

namespace {

// What the buttons of the main screen and of the buildings open, and where much can be paid for.
constexpr ModuleType kPanels[] = {
    ModuleId::Vip,      ModuleId::VipGradeBuy, ModuleId::VipCardBuy,   ModuleId::PlayerHeader, ModuleId::Shop,     ModuleId::Bag,
    ModuleId::PowerUp,  ModuleId::StatueBuild, ModuleId::ClassicArena, ModuleId::Arena,        ModuleId::Liveness, ModuleId::GuildRecommend,
    ModuleId::Missions, ModuleId::WarRoom,     ModuleId::Technology,   ModuleId::Command};

constexpr int64_t kNoItem = 0;

// What lies before the server, and how many milliseconds its answers take.
using Line = std::tuple<server::Gateway, int64_t>;
constexpr int64_t kChanging = -1;

class CarelessPlayerTest : public test::WayHome, public testing::WithParamInterface<Line> {
protected:
    // The server's clock is that of the phone, or an hour before or behind it.
    CarelessPlayerTest()
    {
        constexpr int64_t kHour = 3'600'000;
        server.world().options.clock = [lead = (static_cast<int64_t>(seed % 3) - 1) * kHour] { return engine::now() + lead; };
        server.behave({.gateway = gateway}); // from the login on
    }

    // With troops and stocks again; "!grow" gives no more than a grown base has. Every other time there is little but diamonds
    // to pay with.
    void provide()
    {
        server.world().options.commands = true;
        CommonCSHelper::CSDebugCommand("!grow");
        sync();
        server.world().options.commands = false;
        server::Client* client = finger.pick(2) ? server.world().clientOf(human().id()) : nullptr;
        for (const int currency : {server::Gold, server::Oil})
            if (client) server::Purse(*client).add(currency, -server::stockOf(human(), currency));
        sync();
    }

    static bool isOnMap() { return WorldModule::map() && WorldModule::map()->isShown(); }

    // Null over the city and the world, where all that is seen can be touched.
    static BaseUIModule* uppermostModule()
    {
        static const std::set<ModuleType> overlays{ModuleId::ChatDialog, ModuleId::WorldUi};
        for (engine::Layer* layer :
             {LayerManager::TopLayer(), LayerManager::SubTopLayer(), LayerManager::ViewLayer(), LayerManager::PanelLayer()})
            for (auto child = layer->children().rbegin(); child != layer->children().rend(); ++child) {
                auto* module = dynamic_cast<BaseUIModule*>(&**child);
                if (module && module->isVisible() && !overlays.contains(module->getModuleType())) return module;
            }
        return nullptr;
    }

    // What he sees on the map and in his city takes touches too.
    engine::Vec2 anyUnit()
    {
        if (isOnMap()) {
            const auto& places = WorldModel::Instance()->getFortresses();
            WorldMap* map = WorldModule::map();
            WorldCityUi* place =
                places.empty() ? nullptr : map->getCityUiById(std::next(places.begin(), finger.pick(places.size()))->first);
            if (!place) return finger.anywhere();
            map->setDragPosition(map->position() + engine::Vec2(568, 260) - place->getPosNode()->toWorld({}));
            return place->getPosNode()->toWorld({});
        }
        if (!City::shown() || City::shown()->getBuildings().empty()) return finger.anywhere();
        return lookAt(city().getBuildings()[static_cast<size_t>(finger.pick(city().getBuildings().size()))]);
    }

    // What he has opened over the map or the city.
    static engine::Node* openMenu()
    {
        for (const char* name : {"WorldReportMenuUi", "WorldCityMenuUi", "WorldResCityMenuUi", "WorldReportUi"})
            if (engine::Node* menu = find(name)) return menu;
        return City::shown() && selected() ? ModuleManager::Instance()->getBuildingInfoModule() : nullptr;
    }

    // Out to the map, and there to the reports. Who is after others is soon bored by all else.
    engine::Node* wayOn(const BaseUIModule* uppermost, const engine::Node* near) const
    {
        static const std::set<ModuleType> raids{ModuleId::ScoutUi, ModuleId::Arena, ModuleId::ClassicArena};
        if (!near) return find(isOnMap() ? "btn_report" : "btn_attack");
        if (!uppermost) return nullptr;
        const ModuleType type = uppermost->getModuleType();
        return isRaider && type < ModuleId::NoticeDialog && !raids.contains(type) ? wayBack() : nullptr;
    }

    // One that does more than to lead on. Null where there is none.
    engine::Node* anyDeed(engine::Node* below)
    {
        static const std::set<std::string> others{"btn_close", "btn_info", "btn_help", "btn_tips", "btn_mail",   "btn_world",
                                                  "btn_home",  "btn_back", "btn_no",   "btn_rank", "btn_consume"};
        std::vector<engine::Node*> nodes = shown(below);
        std::erase_if(nodes, [](engine::Node* node) {
            const auto* button = dynamic_cast<engine::Widget*>(node);
            return !button || !button->hasClick() || !node->name().starts_with("btn_") || others.contains(node->name()) ||
                   !engine::Rect(0, 0, 1136, 640).contains(Eyes::middleOf(node));
        });
        return nodes.empty() ? nullptr : nodes[static_cast<size_t>(finger.pick(nodes.size()))];
    }

    void doSomething()
    {
        server.step(); // what the last touch has asked for
        // Else he is not asked before he pays.
        if (!SettingModel::Instance()->isConsumeConfirm()) SettingModel::Instance()->switchConsumeConfirm();
        BaseUIModule* uppermost = uppermostModule();
        engine::Node* near = uppermost ? uppermost : openMenu();
        const bool isQuestion = uppermost && uppermost->getModuleType() >= ModuleId::NoticeDialog;
        const bool asksNothing = uppermost && uppermost->getModuleType() == ModuleId::InfoDialog; // and comes at any time
        if (!asksNothing) ledger.look(screen(near ? near : Eyes::scene()), isQuestion);
        const int again = line == 0 ? 200 : 500; // whom the line keeps waiting is impatient
        const int deed = finger.pick(1000);
        if (deed < 2) server.dropClients();
        else if (deed < 4) {
            awaitAnswers(); // the server's steps are long meanwhile, and what it has just said would have no time
            putAway(finger.pick(4) ? finger.pick(60) : finger.pick(100'000));
            behave(usual());
        } else if (deed < 15) step(10, 0.5);
        else if (deed < 25) visitor.pinch(finger.anywhere(), finger.pick(2) ? 0.5f : 2);
        else if (deed < 65) press(engine::Key::Back);
        else if (deed < 85) behave(finger.pick(2) ? usual() : finger.pick(slowest));
        else if (engine::Node* way = finger.pick(3) ? nullptr : wayOn(uppermost, near)) tapAt(Eyes::middleOf(way));
        else if (deed < again) tapAt(touched);
        else if (engine::Node* button = deed < again + 450 && near ? anyDeed(near) : nullptr) tapAt(touched = Eyes::middleOf(button));
        else if (deed < 800 && !uppermost) tapAt(touched = anyUnit());
        else if (deed < 900 && !uppermost && City::shown())
            ModuleManager::Instance()->showModule(kPanels[static_cast<size_t>(finger.pick(std::size(kPanels)))]);
        else touched = finger.touch(near);
        // Saying yes there would end the run.
        if (find(LangManager::Instance()->getStr("confirm_quit"), LayerManager::TopLayer())) press(engine::Key::Back);
        step(1 + finger.pick(3), kFrame);
        for (const ModuleEntry& entry : ModuleFactory::entries())
            if (const BaseUIModule* open = ModuleManager::Instance()->getModule(entry.type); open && open->isVisible())
                met.insert(entry.type);
    }

    std::string lately() const
    {
        std::string deeds = "after ";
        for (size_t i = requests.size() - std::min<size_t>(requests.size(), 12); i < requests.size(); ++i) {
            const google::protobuf::Message* kind = messageOfId(requests[i].id);
            if (kind) deeds += kind->GetDescriptor()->name() + " { " + readMessage(*kind, requests[i].body)->ShortDebugString() + " } ";
        }
        return deeds;
    }

    int64_t usual() { return line != kChanging ? line : finger.pick(2) ? 200 : 4000; }
    void behave(int64_t delay)
    {
        answeredBy = std::max(answeredBy, engine::now() + server.world().options.behaviour.delay);
        server.behave({.delay = delay, .gateway = gateway, .habits = 1 + static_cast<unsigned>(finger.pick(1'000'000))});
    }
    // Until all that is on the way has come, and the server is silent.
    void awaitAnswers()
    {
        behave(0);
        visitor.wait(static_cast<double>(answeredBy - engine::now()) / 1000 + 1);
        server.behave({});
        visitor.wait(kFrame);
    }

    // When all has been answered, in the screen where he is.
    testing::AssertionResult isAwake()
    {
        constexpr double kLongestSilence = 31; // of a server that has promised a battle
        const double untilInStep = gateway == server::Gateway::None && line == 0 ? 3 : 15;
        if (server.clients() == 0) return testing::AssertionSuccess(); // the game finds that out by his next requests
        const auto resting = [] {
            const std::vector<engine::Node*> nodes = shown();
            const auto found = std::ranges::find_if(nodes, [](engine::Node* node) {
                const auto* widget = dynamic_cast<engine::Widget*>(node);
                return widget && widget->isResting();
            });
            return found == nodes.end() ? nullptr : *found;
        };
        awaitAnswers();
        const std::string differences = ledger.differencesTo(human());
        behave(usual());
        if (!differences.empty()) return testing::AssertionFailure() << "the server has" << differences;
        if (waitFor([&] { return !resting(); }, isUnderWay(MsgId::CSAttackFortress) ? kLongestSilence : untilInStep))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << resting()->name() << " \"" << wordsOf(resting()) << "\" rests among: " << screen();
    }

    // Soon after the gateway has lost or held up a word, what is asked for is not taken for something older.
    testing::AssertionResult isInStep()
    {
        constexpr double kUntilInStep = 15, kLongestRest = 4;
        if (server.clients() == 0) return testing::AssertionSuccess();
        awaitAnswers();
        visitor.wait(kUntilInStep - 1);
        ItemCSHelper::CSItemUse(kNoItem, 1, 0, "");
        const bool isAnswered = waitFor([] { return !isUnderWay(MsgId::CSItemUse, kNoItem); }, kLongestRest);
        behave(usual());
        return isAnswered ? testing::AssertionSuccess() : testing::AssertionFailure() << "an answer is taken for that to something older";
    }

    const server::Gateway gateway = std::get<0>(GetParam());
    const int64_t line = std::get<1>(GetParam());
    const unsigned seed = static_cast<unsigned>(100 * test::fromEnvironment("SEED", 0) + static_cast<int>(gateway) + line);
    test::Senseless finger{*this, seed};
    // Milliseconds that an answer takes. A game that has been told the time takes a longer silence for the whole answer.
    const int64_t slowest = gateway == server::Gateway::Hasty ? 2500 : 8000;
    const bool isRaider = finger.pick(2) == 0; // is after others, and soon bored by all else
    test::Ledger ledger{server};
    int64_t answeredBy = 0;
    engine::Vec2 touched;
    std::set<ModuleType> met;
    std::map<std::string, int> asked;
};

TEST_P(CarelessPlayerTest, NothingBreaksAndHeCanAlwaysGetHome)
{
    constexpr int kUntilRest = 25, kUntilHome = 250;
    const int deeds = test::fromEnvironment("DEEDS", 250);
    for (int done = 0; done < deeds;) {
        server.behave({});
        provide();
        behave(usual());
        // The login has nothing to offer him for long.
        do {
            doSomething();
            if (done % kUntilRest == 0) {
                EXPECT_TRUE(isAwake()) << lately();
                EXPECT_TRUE(isInStep()) << lately();
            }
            EXPECT_EQ(ledger.takeFaults(), "") << lately();
        } while (++done % kUntilHome != 0 && !module(ModuleId::EnterGame));
        awaitAnswers();
        ASSERT_TRUE(goHome()) << "after " << done << " deeds";
        ASSERT_FALSE(logged("script error")) << *std::ranges::find_if(log, [](const std::string& line) {
            return line.find("script error") != line.npos;
        });
        log.clear();
        for (const Request& request : requests)
            if (const google::protobuf::Message* kind = messageOfId(request.id)) ++asked[kind->GetDescriptor()->name()];
        requests.clear();
    }
    constexpr double kUntilTrained = 3 * 3600; // what ends during the next login would look different after it
    putAway(kUntilTrained);
    expectServerAgrees({}, slowest / 1000);
    EXPECT_GT(met.size(), 5u);
    std::cout << "He met " << met.size() << " kinds of screens, and not:";
    for (const ModuleEntry& entry : ModuleFactory::entries())
        if (!met.contains(entry.type)) std::cout << ' ' << entry.type;
    std::cout << "\nHe asked for:";
    for (const auto& [request, times] : asked) std::cout << ' ' << request << ' ' << times;
    std::cout << '\n';
}

std::string nameOf(const testing::TestParamInfo<Line>& each)
{
    const auto& [gateway, line] = each.param;
    if (line == 0) return test::nameOfGateway({gateway, 0});
    return line == kChanging ? "Changing" : "Milliseconds" + std::to_string(line);
}

INSTANTIATE_TEST_SUITE_P(Behind, CarelessPlayerTest, testing::Combine(test::gateways(), testing::Values(0)), nameOf);
INSTANTIATE_TEST_SUITE_P(OnSlowLines, CarelessPlayerTest,
                         testing::Combine(testing::Values(server::Gateway::None), testing::Values(1000, 2500, 4000, kChanging)), nameOf);

} // namespace

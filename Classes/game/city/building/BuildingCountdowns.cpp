// The two bars over a building. They count apart; a countdown that needs the first while another has it displaces that
// one until it ends. What the building makes waits while it is worked on, whichever of the two began first.
#include "game/city/CityEvents.h"
#include "game/city/building/BuildingDisplays.h"
#include "game/city/building/BuildingUnit.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfTech.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/event/Time.h"
#include "game/model/Records.h"
#include "game/model/SkinModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/ui/PanelPart.h"

#include <city.pb.h>
#include <tech.pb.h>

namespace varn {

namespace {

using Format = CountdownNode::ECountdownFormatType;

// Types are bits, so one number can hold several of them. Those named here run on the second bar,
// and a type outside this mask belongs to the first.
constexpr int32_t kOnSecondBar = CountdownType::Training | CountdownType::GoldenResearch;
// These don't displace building work on the first bar but queue behind it; see startCountdown.
constexpr int32_t kAfterBuilding = CountdownType::Research | CountdownType::StatueMaking;
constexpr float kBarsHeight = 88;

// What a bar shows beside its time. Without an icon it is the arrow of building work.
struct BarIcon {
    // Name of the child node to show; null stands for the arrow.
    const char* node = nullptr;
    std::string image = {};
};

std::string armyHead(int32_t icon) { return "army_head_" + std::to_string(icon) + ".png"; }

BarIcon iconOfTech(int32_t tech)
{
    // The skill table is asked first, so a number found in both tables gets the skill's picture.
    // One found in neither gives the arrow.
    if (const auto* skill = rowOf<ConfSkill>(tech)) return {"icon_skill", "skill_" + std::to_string(skill->icon) + ".png"};
    const auto* row = rowOf<ConfTech>(tech);
    return row ? BarIcon{"icon_army", armyHead(row->icon)} : BarIcon{};
}

BarIcon iconOf(const BuildingUnit& unit, int32_t type)
{
    const auto* research = dynamic_cast<const ResearchData*>(unit.getData());
    const auto* troops = dynamic_cast<const BaseTroopData*>(unit.getData());
    if (research && type == CountdownType::Research) return iconOfTech(research->getTechId1());
    if (research && type == CountdownType::GoldenResearch) return iconOfTech(research->getTechId2());
    if (troops && type == CountdownType::Training && rowOf<ConfActor>(troops->buildId))
        return {"icon_army", armyHead(SkinModel::Instance()->getIcon(troops->buildId, 0))};
    // An obstacle has a node but no image name, so the picture already in the layout stays.
    return unit.type() == BuildingType::Obstacle ? BarIcon{"icon_remove"} : BarIcon{};
}

} // namespace

CountdownBar& BuildingDisplays::barOf(int32_t type) { return type & kOnSecondBar ? second : first; }

void BuildingUnit::initBuildUI()
{
    BuildingDisplays& signs = displays();
    // showCD and showInfoCountDown call this each time; when hang returns false, the bars and
    // their counters are left as they are.
    if (!BuildingDisplays::hang(signs.build, "csd/building/building_ui_build.csb", signs.root, {0, kBarsHeight}, kLiftedZ)) return;
    const PanelPart overlay(*this, signs.build);
    for (const auto& [bar, name] : {std::pair(&signs.first, "node_bar"), std::pair(&signs.second, "node_bar2")}) {
        const PanelPart row = overlay.part(name);
        *bar = {row.node(), row.node("txt_time"), row.node("bar"), row.find<engine::Button>("btn_free"), CountdownNode::create()};
        bar->setShown(false);
        signs.root->addChild(bar->countdown);
        // Both bars share one handler, which works out for itself what can be finished free.
        row.click("btn_free", &BuildingUnit::onBtnFree,
                  [this] { return isUnderWay(MsgId::CSUpgradeBuilding, m_uuid) || isUnderWay(MsgId::CSFreeCompleteTechUpgrade); });
        row.text("btn_free.lab", "free");
    }
    signs.spanner = overlay.node("node_spanner");
    BuildingDisplays::show(signs.spanner, false);
}

void BuildingUnit::resumeCountdowns()
{
    if (const auto* research = dynamic_cast<const ResearchData*>(getData())) {
        for (const auto& [line, kind] : {std::pair(research->getNormalWorker(), CountdownType::Research),
                                         std::pair(research->getGolderWorker(), CountdownType::GoldenResearch)}) {
            // A line without a technology counts as 0 left, which ends a countdown that is still
            // noted for it.
            const int64_t left = line && line->techId > 0 ? line->researchTime.untilToldOver() : 0;
            // The second condition lets a finished research through, so that showCountDown can end
            // it; one that never ran is skipped.
            if (left > 0 || isCounting(kind)) showCountDown(left, kind, BuildingStatus::Working);
        }
    }
    if (const auto* statue = dynamic_cast<const DecoData*>(getData()); statue && statue->strengthenId != 0) {
        showInfoCountDown(statue->strengthenTime.left(), CountdownType::StatueStrength);
        // Hides the sign that the call above has just shown; the count itself goes on.
        setCountdownVisible(false);
    }
}

// ---- Starting and ending

void BuildingUnit::showCountDown(const msg::DBuildingWorker& worker)
{
    showCountDown(MainCityModel::Instance()->getWorkLeftTime(worker.id()), CountdownType::Build, worker.status());
}

void BuildingUnit::showCountDown(int64_t leftMs, int32_t type, int32_t status)
{
    // Takes milliseconds and counts in whole seconds: 2999 becomes 2. No time left or an idle
    // status both mean the end.
    if (leftMs > 0 && status != BuildingStatus::Idle) startCountdown(saturated(leftMs / 1000), type, status);
    else endCountdown(type);
    updateUI();
    ResponderManager::dispatch(Event::BuildingCountdownChanged);
}

void BuildingUnit::startCountdown(int32_t seconds, int32_t type, int32_t status)
{
    const int32_t now = Time::Instance()->getSeconds();
    // News of a work that goes on, such as an hourglass's, leave the whole of it as long as it was.
    const CountdownNode* shown = getCountdown(type);
    // Keeps the bar's proportion when the time changes. With 600 s in all and news of 150 s left,
    // whole stays 600 and the start moves to now - 450, so the end is at now + 150. Without this
    // the bar would begin again as if 150 were the whole.
    const int32_t whole = isCounting(type) && shown && shown->getCdType() == type ? std::max(seconds, shown->getDuration()) : seconds;
    const Countdown started{type, now + (seconds - whole), whole, status};
    // A countdown that waits is brought up to date in the queue, and the bar goes on showing the
    // other.
    if (displays().waiting.update(started)) return;
    if (type & kAfterBuilding && isCounting(CountdownType::Build)) {
        // The bit is set although no bar shows this type, so isCounting is true for waiting work
        // as well.
        m_countdowns |= type;
        return displays().waiting.add(started);
    }
    // Has to come before showCD, which starts the same counter anew and so loses the time left of
    // the one on show.
    if (!(type & kOnSecondBar)) saveLastCDState(now, type);
    showCD(started.startSecond, started.seconds, type, status);
}

void BuildingUnit::showCD(int32_t startSecond, int32_t seconds, int32_t type, int32_t status)
{
    initBuildUI();
    const CountdownBar& bar = displays().barOf(type);
    if (!bar.countdown) return;
    bar.setShown(true);
    if (bar.freeButton) bar.freeButton->setVisible(false);
    // An obstacle gets no free button; without one the counter receives null.
    engine::Button* freeButton = this->type() == BuildingType::Obstacle ? nullptr : bar.freeButton.get();
    bar.countdown->start(bar.time, bar.bar, freeButton, type, "%02d:%02d:%02d", Format::HoursMinutesSeconds, startSecond, seconds);
    m_countdowns |= type;
    updateCountDownIcon(type);
    setState(status);
}

void BuildingUnit::saveLastCDState(int32_t nowSecond, int32_t type)
{
    // Leaves the new type out, so fresh news of the countdown on show doesn't put that countdown
    // behind itself. The second bar is left out because it isn't being taken over.
    const int32_t others = m_countdowns & ~type & ~kOnSecondBar;
    // Stores the time left as of now, not the original start and length.
    if (others != 0) displays().waiting.add({others, nowSecond, getUpgradeLeftTime(), getBuildingState()});
}

void BuildingUnit::endCountdown(int32_t type)
{
    BuildingDisplays& signs = displays();
    const bool onFirst = !(type & kOnSecondBar);
    // Cleared first, since the check of the remaining first-bar types below must not find the one
    // that ends.
    m_countdowns &= ~type;
    if (const auto next = onFirst ? signs.waiting.nextAfter(type) : std::nullopt) {
        // Waiting time counts too. Displaced with 300 s left and taken up 100 s later, it shows
        // 200 of 300 s; after 300 s or more it has run out, and its bits are cleared instead.
        if (next->seconds > Time::Instance()->getSeconds() - next->startSecond)
            return showCD(next->startSecond, next->seconds, next->types, next->status);
        m_countdowns &= ~next->types;
    }
    // Another type still holds the first bar, as when waiting research ends during building work,
    // so the bar must stay.
    if (onFirst && isCounting(~kOnSecondBar)) return;
    if (CountdownNode* countdown = signs.barOf(type).countdown) countdown->stop();
    hideCD(type);
}

void BuildingUnit::hideCD(int32_t type)
{
    BuildingDisplays& signs = displays();
    signs.barOf(type).setShown(false);
    // The first bar has the say over the state: while it is shown nothing changes. With only the
    // second left the building is working, and with neither it is idle.
    if (!signs.first.isShown()) setState(signs.second.isShown() ? BuildingStatus::Working : BuildingStatus::Idle);
}

void BuildingUnit::clearCountdown(int32_t type)
{
    // For a second-bar type just the bar goes; a first-bar type is ended in full and may make room
    // for one that waits.
    if (type & kOnSecondBar) return hideCD(type);
    if (m_data) m_data->status = BuildingStatus::Idle;
    endCountdown(type);
}

void BuildingUnit::updateCountDownIcon(int32_t type)
{
    const PanelPart row(*this, displays().barOf(type).node);
    const BarIcon icon = iconOf(*this, type);
    row.visible("icon_arrow", !icon.node);
    row.visible("node_icon", icon.node);
    if (!icon.node) return;
    const char* remove = type == CountdownType::GoldenResearch ? "node_icon2.icon_remove" : "node_icon.icon_remove";
    // At most one path ends with the chosen name, so the icon of an earlier countdown on the same
    // bar is switched off.
    for (const char* path : {"node_icon.icon_skill", "node_icon.icon_army", remove})
        row.visible(path, std::string_view(path).ends_with(icon.node));
    if (!icon.image.empty()) row.part("node_icon").image(icon.node, icon.image);
}

// ---- A statue's strengthening

void BuildingUnit::showInfoCountDown(int64_t leftMs, int32_t type)
{
    initBuildUI();
    const bool runs = leftMs > 0;
    showStatueStength(runs);
    // The time is written as words on the statue's sign, with null in place of a bar.
    if (runs && getCountdown()) {
        getCountdown()->start(DisplayUtil::GetChildByName(displays().statueStrength, "node_statue_strength.txt_time"), nullptr, type,
                              LangManager::Instance()->getStr("statue_strength_time_tip"), Format::Words, Time::Instance()->getSeconds(),
                              saturated(leftMs / 1000));
        m_countdowns |= type;
    } else {
        if (m_data) m_data->status = BuildingStatus::Idle;
        if (getCountdown()) getCountdown()->stop();
        m_countdowns &= ~type;
    }
    setState(runs ? BuildingStatus::Working : BuildingStatus::Idle);
    ResponderManager::dispatch(Event::BuildingCountdownChanged);
}

// Asking for visibility isn't enough: with no seconds left the sign stays hidden.
void BuildingUnit::setCountdownVisible(bool visible) { showStatueStength(visible && getUpgradeLeftTime() > 0); }
void BuildingUnit::setCountdown2Visible(bool visible) { showStatueStength(visible && getGoldenResearchLeftTime() > 0); }

// ---- Asking

int32_t BuildingUnit::getUpgradeLeftTime() const { return displays().first.secondsLeft(); }
int32_t BuildingUnit::getGoldenResearchLeftTime() const { return displays().second.secondsLeft(); }
CountdownNode* BuildingUnit::getCountdown(int32_t type) const { return displays().barOf(type).countdown; }

int32_t BuildingUnit::secondsLeftOf(int32_t type) const
{
    // A bar serves several types, so its time counts only if it shows the one asked for; otherwise
    // the queue answers.
    const CountdownNode* shown = displays().barOf(type).countdown;
    return shown && shown->getCdType() == type ? shown->getLeftTime()
                                               : displays().waiting.secondsLeft(type, Time::Instance()->getSeconds());
}

// Finishes what the player's free time covers.
void BuildingUnit::onBtnFree()
{
    const auto isFree = [this](int32_t type) {
        // Work that waits behind another is not free, even if short, since the bar must show that
        // very type. Free time of 300 s covers 300 s left but not 301.
        const CountdownNode* shown = displays().barOf(type).countdown;
        return isCounting(type) && shown && shown->getCdType() == type && CountdownNode::freeSeconds(type) >= shown->getLeftTime();
    };
    // Building work goes first and ends the call, so research on the other bar needs another
    // press.
    if (isFree(CountdownType::Build)) return BuildingCSHelper::CSFreeCompleteBuilding(m_uuid);
    const auto* research = dynamic_cast<const ResearchData*>(getData());
    if (!research) return;
    // Research from both bars goes out in one request, and with nothing free none is sent.
    std::vector<int32_t> techs;
    if (isFree(CountdownType::Research) && research->getTechId1() > 0) techs.push_back(research->getTechId1());
    if (isFree(CountdownType::GoldenResearch) && research->getTechId2() > 0) techs.push_back(research->getTechId2());
    if (!techs.empty()) BuildingCSHelper::CSFreeCompleteTechUpgrade(techs);
}

} // namespace varn

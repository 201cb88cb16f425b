/*
 * Lists the usable items for the selected building above which its running countdowns are shown,
 * and sends the use of one of them to the server. The panel redraws from the current selection and
 * bag whenever either changes, so it follows the player to another building. A tap goes through
 * onBtnUse, which may ask first, to useItem, which either closes the panel or raises an event that
 * shows the effect. The panel also closes when there is nothing to use, or when its building is
 * removed or its worker falls idle.
 */
#include "game/city/panels/BuildingSpeedModule.h"

#include "game/city/CityEvents.h"
#include "game/city/building/BuildingUnit.h"
#include "game/config/ConfBuff.h"
#include "game/config/ConfItem.h"
#include "game/config/ModuleId.h"
#include "game/core/event/Time.h"
#include "game/model/BufferModel.h"
#include "game/model/ItemModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/ItemCSHelper.h"
#include "game/panels/ItemUtil.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/widgets/CountdownNode.h"

#include <city.pb.h>
#include <shared.pb.h>

namespace varn {

namespace {

const BuildingUnit* selected() { return MainCityModel::Instance()->getCurrentSelectBuilding(); }

const ConfBuff* effectOf(int32_t item)
{
    // The item's p1 is read as the number of a ConfBuff row, so an item without such a row has no
    // effect here and onBtnUse ignores the tap.
    const auto* row = rowOf<ConfItem>(item);
    return row ? rowOf<ConfBuff>(row->p1) : nullptr;
}

// Of what such an item would shorten; nothing when it shortens nothing there. At 0 the server has yet to say that it ends.
std::optional<int32_t> secondsLeftFor(const ConfBuff& effect, const BuildingUnit& unit)
{
    const bool ofWork = effect.buffType == BuffType::ShorterWork, ofResearch = effect.buffType == BuffType::ShorterResearch;
    if (ofWork && unit.isCounting(CountdownType::Build)) return unit.getUpgradeLeftTime();
    // Ordinary research is asked first, so when both kinds are counting it is the one whose time
    // is compared with the item.
    if (ofResearch && unit.isCounting(CountdownType::Research)) return unit.secondsLeftOf(CountdownType::Research);
    if (ofResearch && unit.isCounting(CountdownType::GoldenResearch)) return unit.getGoldenResearchLeftTime();
    return std::nullopt;
}

void useItem(int64_t stack, int32_t sn, int64_t buildingId)
{
    ItemCSHelper::CSItemUse(stack, 1, buildingId, "");
    const auto* item = rowOf<ConfItem>(sn);
    // An item that closes the panel raises no event, since there would be no panel left to show
    // the effect.
    if (item && item->autoClose) ModuleManager::Instance()->removeModule(ModuleId::BuildingSpeed);
    else ResponderManager::dispatch(Event::SpeedUpItemUsed, sn);
}

} // namespace

void BuildingSpeedItem::onBtnUse()
{
    // The item holds the id of a stack, not the stack, and looks it up at the tap because the
    // stack may have been used up since the list was drawn.
    const msg::DItem* stack = ItemModel::Instance()->getItem(m_data);
    const ConfBuff* effect = stack ? effectOf(stack->sn()) : nullptr;
    const BuildingUnit* unit = selected();
    if (!effect || !unit) return;
    // Ids are copied here and not pointers, for the answer to the dialog may come when the stack
    // is gone or another building is selected.
    const auto use = [id = m_data, sn = stack->sn(), building = unit->getUUID()] { useItem(id, sn, building); };
    const std::optional<int32_t> left = secondsLeftFor(*effect, *unit);
    // Only an item that would be partly wasted needs a question. One that takes off 300 seconds is
    // used at once with 300 or more left, but asks with 120 left. An item that shortens nothing
    // here is used without asking too.
    if (!left || *left >= effect->parameter1) return use();
    askYesNo({}, LangManager::Instance()->getFormatStr("use_item_time_full"), [use, sn = stack->sn(), building = unit->getUUID()] {
        // Little was left, so it may be done by now.
        const BuildingUnit* still = selected();
        if (still && still->getUUID() == building && secondsLeftFor(*effectOf(sn), *still)) use();
    });
}

MODULE(BuildingSpeedModule, ModuleId::BuildingSpeed)
PANEL(BuildingSpeedModule, "csd/panel/building_speed_view.csb")
{
    bindCloseButtons();
    bg.text("node_content.txt_title", "tips_speedup_choose_item");
    content.visible("effect_tips", false);
    m_list = makeFlowGrid<DataGrid<BuildingSpeedItem, int64_t>>(content.find<engine::ScrollView>("scroll"));
    // The countdowns are children of the panel and the members only watch them. There are two
    // because golden research has a bar of its own.
    for (auto* countdown : {&m_countdown, &m_goldenCountdown}) {
        *countdown = CountdownNode::create();
        addChild(*countdown);
    }
    listen(Event::BagChanged, &BuildingSpeedModule::updateView);
    listen(Event::CitySelectionChanged, &BuildingSpeedModule::updateView);
    listen(Event::BuildingCountdownChanged, &BuildingSpeedModule::showTimes);
    listen(Event::SpeedUpItemUsed, &BuildingSpeedModule::showEffect);
    listen(Event::ResearchCompleted, &BuildingSpeedModule::updateView);
    listen(Event::BuildingRemoved, [this](int64_t id) {
        if (id == m_buildingId) remove();
    });
    // An idle worker that still names this building means that its work is over, so there is
    // nothing left to shorten.
    listen(Event::WorkerChanged, [this](const msg::DBuildingWorker* worker) {
        if (worker->status() == BuildingStatus::Idle && worker->buildingid() == m_buildingId) remove();
    });
    onShown(&BuildingSpeedModule::updateView);
}

void BuildingSpeedModule::updateView()
{
    const BuildingUnit* unit = selected();
    ItemUtil::Items stacks;
    ItemUtil::getCanUseItems(stacks);
    // Not at once: the manager is still putting it on the stage when it is shown.
    if (!unit || stacks.empty()) return scheduleOnce([this](float) { remove(); }, 0, "nothingToUse");
    // The listeners for removal and for the worker compare with this id, so it has to follow the
    // selection with each redraw.
    m_buildingId = unit->getUUID();

    if (m_list) showStacks(*m_list, inListOrder(std::move(stacks)));
    showTimes();
}

void BuildingSpeedModule::showTimes()
{
    const BuildingUnit* unit = selected();
    if (!unit) return;
    // The types are bits, so one bar serves whichever of building and ordinary research is
    // counting.
    showTime("node_bar", m_countdown, *unit, CountdownType::Build | CountdownType::Research);
    showTime("node_bar2", m_goldenCountdown, *unit, CountdownType::GoldenResearch);
}

void BuildingSpeedModule::showTime(const char* path, const engine::WeakPtr<CountdownNode>& countdown, const BuildingUnit& unit,
                                   int32_t types)
{
    const CountdownNode* shown = unit.isCounting(types) ? unit.getCountdown(types) : nullptr;
    const int32_t seconds = shown ? shown->getLeftTime() : 0;
    content().visible(path, seconds > 0);
    // A countdown that already shows the right time is left running, so events that change nothing
    // here do not restart it.
    if (!countdown || countdown->getLeftTime() == seconds) return;
    // Past this line seconds is above 0, which it can only be when shown is not null; the lines
    // below rely on that.
    if (seconds <= 0) return countdown->stop();
    const PanelPart bar = content().part(path);
    // The start is worked back from the time left. At 10000 with 150 of 600 seconds left it is
    // 10000 + (150 - 600) = 9550, so the bar opens partly run down and not full.
    countdown->start(bar.node("txt_time"), bar.node("bar"), nullptr, 0, "%02d:%02d:%02d",
                     CountdownNode::ECountdownFormatType::HoursMinutesSeconds,
                     Time::Instance()->getSeconds() + (seconds - shown->getDuration()), shown->getDuration());
}

void BuildingSpeedModule::showEffect(int32_t item)
{
    const auto* row = rowOf<ConfItem>(item);
    engine::Node* tip = content().node("effect_tips");
    if (!row || !tip) return;
    content().plain("effect_tips.Node_1.txt_1", row->itemDesc);
    // The tip has to be visible before its animation plays; the callback hides it again at the
    // end.
    tip->setVisible(true);
    DisplayUtil::PlayNodeAnimationByNameWithCallback(tip, "fade_in", false, [tip] { tip->setVisible(false); });
}

} // namespace varn

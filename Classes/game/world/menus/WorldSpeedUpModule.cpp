/*
 * Lists the bag's items that shorten a march, and counts down the time left on the march that the
 * scripts name through setTarget. That call keeps the city's id and starts the countdown; a row
 * reads the id back from the open module when its item is used. News of that city corrects the
 * countdown, and changes of the bag refill the list. An empty list, a finished march and a
 * countdown at zero all end in closeSoon.
 */
#include "game/world/menus/WorldSpeedUpModule.h"

#include "engine/script/Binder.h"
#include "game/config/ModuleId.h"
#include "game/core/event/Time.h"
#include "game/model/ItemModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"
#include "game/ui/widgets/CountdownNode.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/scene/WorldMap.h"
#include "game/world/scene/WorldModule.h"

#include <shared.pb.h>
#include <world.pb.h>

namespace varn {

// Asked of the manager at each call, so a row holds no pointer to its panel.
static int32_t target()
{
    const auto* panel = ModuleManager::Instance()->get<WorldSpeedUpModule>(ModuleId::WorldSpeedUp);
    return panel ? panel->getTarget() : 0;
}

// The function itself is handed over, not its result, as rows may be built before setTarget has
// named the march.
bool WorldSpeedUpItem::init() { return build(MsgId::CSShorternMatchTime, target); }

void WorldSpeedUpItem::onBtnUse()
{
    const msg::DItem* stack = ItemModel::Instance()->getItem(m_data);
    // The stack is looked up at the tap, since it may have been used up after the row was drawn.
    if (target() != 0 && stack) WorldCSHelper::CSShorternMatchTime(target(), stack->sn());
}

MODULE(WorldSpeedUpModule, ModuleId::WorldSpeedUp)
PANEL(WorldSpeedUpModule, "csd/panel/world_speed_up_view.csb")
{
    bindCloseButtons();
    bg.text("node_content.txt_title", "tips_speedup_choose_item");
    content.visible("node_bar", false);
    m_list = makeFlowGrid<DataGrid<WorldSpeedUpItem, int64_t>>(content.find<engine::ScrollView>("scroll"));
    m_countdown = CountdownNode::create();
    m_countdown->setUpdataCallBack([this](float left, float) {
        if (left <= 0) closeSoon();
    });
    addChild(m_countdown);
    listen(Event::BagChanged, &WorldSpeedUpModule::updateView);
    listen(Event::FortressChanged, [this](const msg::DFortress* news) {
        // News of other cities is passed over. A status other than Outgoing counts as no time
        // left, which closes the module.
        if (news && news->id() == m_target) showMarch(*news, news->invadestatus() == InvadeStatus::Outgoing ? news->leftfortresstime() : 0);
    });
    onShown(&WorldSpeedUpModule::updateView);
}

// The record's time is that of its arrival; the city on the map knows what has passed since.
void WorldSpeedUpModule::setTarget(int32_t fortressId)
{
    const msg::DFortress* record = WorldModel::Instance()->getFortressById(fortressId);
    // An unknown id changes nothing: the former target and its countdown stay.
    if (!record) return;
    m_target = fortressId;
    showMarch(*record, WorldModel::Instance()->timesAt(m_target).left.left());
}

void WorldSpeedUpModule::updateView()
{
    ItemUtil::Items stacks;
    ItemUtil::getWorldSpeedUpItems(stacks);
    if (stacks.empty()) closeSoon();
    else if (m_list) showStacks(*m_list, inListOrder(std::move(stacks)));
}

void WorldSpeedUpModule::showMarch(const msg::DFortress& target, int64_t millisecondsLeft)
{
    // Whole seconds, so 900 ms left count as 0 and close the module. The total is at least what is
    // left, which keeps the start below from lying in the future.
    const int32_t left = saturated(millisecondsLeft / 1000), whole = std::max(left, saturated(target.invadelefttime() / 1000));
    content().visible("node_bar", left > 0);
    if (left <= 0) return closeSoon();
    if (!m_countdown) return;
    const int32_t now = Time::Instance()->getSeconds();
    // The countdown wants a start and a length: with 90 s left of 300 it starts at now - 210, so
    // 210 s count as passed.
    m_countdown->start(content().node("node_bar.txt_time"), content().node("node_bar.bar"), nullptr, 0, "%02d:%02d:%02d",
                       CountdownNode::ECountdownFormatType::HoursMinutesSeconds, now - (whole - left), whole);
}

// Not at once: the manager may still be putting it on the stage.
void WorldSpeedUpModule::closeSoon()
{
    scheduleOnce([this](float) { remove(); }, 0, "nothingToDo");
}

static const auto binding =
    engine::ScriptClass<WorldSpeedUpModule>("varnworld", "varn.WorldSpeedUpModule")
        .base<BaseUIModule>()
        .fn<&WorldSpeedUpModule::setTarget>("setTarget");

} // namespace varn

/*
 * Draws the two cells of the orders panel and keeps their clocks running. A head shows the time of
 * its player's longest order, looks that order up again when the orders change, and reports a tap
 * as an event with the player's id. An order cell shows either a button to fulfil a demand or a
 * stamp with its status. Cells are filled again with other records, so setData sets anew what an
 * earlier record or an expired clock may have changed.
 */
#include "game/league/orders/CommandItems.h"

#include "game/config/ConfWorldDuty.h"
#include "game/league/LeagueEvents.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/CommandCSHelper.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PlayerMarks.h"

#include <orders.fwd.h>
#include <orders.pb.h>

#include <algorithm>

namespace varn {

namespace {

// The values are positions in kStatusLooks, so the two must keep the same order.
enum Status { Open, Lapsed, Delivered, Refused };

struct StatusLook {
    engine::Color3B stamp, words;
};
constexpr StatusLook kStatusLooks[] = {
    {{250, 250, 255}, {250, 250, 255}},
    {{250, 20, 25}, {250, 20, 25}},
    {{127, 127, 127}, {191, 191, 191}},
    {{250, 20, 25}, {250, 20, 25}},
};

// The last to end; null without any.
std::shared_ptr<CommandItemData> longestOrder(int64_t playerId)
{
    // The orders stay in a local variable because max_element returns an iterator into them. The
    // order is copied out as a shared pointer, which outlives the list.
    const CommandModel::Orders orders = CommandModel::Instance()->ordersOf(playerId);
    const auto longest = std::ranges::max_element(orders, {}, [](const auto& order) { return order->time.left(); });
    return longest == orders.end() ? nullptr : *longest;
}

} // namespace

// 0 without an order, which the panel takes as leave to make a new demand.
int64_t ordersTimeLeft(int64_t playerId)
{
    const auto order = longestOrder(playerId);
    return order ? order->time.left() : 0;
}

// ---- Heads

bool CommandHeadItem::init()
{
    if (!loadLayout("csd/panel/player_head_item_order.csb", {"size", "btn_produce"})) return false;
    root().tap("node_content.node_head.btn_1", [this] { ResponderManager::dispatch(Event::OrderHeadPicked, m_data.playerId); });
    m_events.listen(Event::OrdersChanged, this, &CommandHeadItem::updateCountdown);
    return true;
}

void CommandHeadItem::setData(const CommandHeadData& head)
{
    m_data = head;
    const PanelPart face = root().part("node_content.node_head");
    face.image("color", head.isLord ? "head_gold.png" : "head_blue.png");
    face.format("txt_level", "common_lv_format", head.level);
    showHead(face, "img_head", head.icon);
    for (const char* path : {"img_selected", "icon_notice"}) face.visible(path, false);
    // The arrow starts hidden; the panel's updateView sets it on the head of the selected city.
    updateSelectView(false);
    updateCountdown();
}

void CommandHeadItem::updateSelectView(bool selected) { root().visible("node_arrow", selected); }

// Runs for new data and whenever the orders change, as another order may then be the longest.
void CommandHeadItem::updateCountdown()
{
    const auto order = longestOrder(m_data.playerId);
    // whole is the order's full time as its record gives it, and stays fixed while left runs down.
    // With 30 seconds left of 120 the bar gets 30 of 120.
    const auto words = [this, whole = order ? order->getData()->lefttime() : 0](int64_t left) {
        root().bar("node_content.node_bar.bar", left, whole);
        return clockTime(left);
    };
    // Shown again before each start, because the end of an earlier countdown hid the bar.
    for (const char* path : {"node_content.node_bar", "node_content.node_bar.txt_time"}) root().visible(path, true);
    countDown(root().node("node_content.node_bar.txt_time"), ordersTimeLeft(m_data.playerId),
              {words, [this] { root().visible("node_content.node_bar", false); }});
}

// ---- Orders

bool CommandItem::init() { return loadLayout("csd/panel/conquer_order_item.csb", {"size", "btn_produce"}); }

// The record is copied into the cell first, and order refers to that copy, not to the argument.
void CommandItem::setData(const CommandItemData& record)
{
    m_data = record;
    const msg::DCommand& order = *m_data.getData();
    const PanelPart row = root();
    // The button appears if the player is the one to carry out the demand and it is still open. In
    // other cases a demand shows its stamp, also an open one of which the player is not the
    // executer.
    const bool isDemand = order.type() == kResourceDemand, toDo = order.isexcuter() && order.status() == Open;
    row.visible("btn_yes", isDemand && toDo);
    row.visible("image_1", isDemand && !toDo);
    for (const char* path : {"txt_2", "txt_desc_0"}) row.visible(path, isDemand);
    for (const char* path : {"icon_res_oil_27", "txt_1"}) row.visible(path, isDemand && order.resourcetype() != 0);
    // Other types leave here with the demand's parts hidden.
    if (!isDemand) return;

    MainCityModel::setupResIcon(row.node(), "icon_res_oil_27", order.resourcetype());
    const std::string resource = LangManager::Instance()->getStr(engine::format("currency_%d", order.resourcetype()));
    row.format("txt_1", "command_type_2_title_1", resource, order.resourceamount());
    const auto* duty = rowOf<ConfWorldDuty>(kResourceDemand);
    // The cost is shown without its sign; a row with -20 in finish2 reads 20, and a missing row 0.
    row.format("txt_2.txt_num", "command_cost_contrib", duty ? std::abs(duty->finish2) : 0);
    showStatus(order.status());
    // onTimeOver may have disabled the button for an earlier record.
    row.enabled("btn_yes", true);
    row.tap("btn_yes", CommandCSHelper::CSExcuteCommand, MsgId::CSExcuteCommand, order.id());
    // An order that is no longer open gets 0, whatever time its record has left.
    countDown(row.node("txt_desc_0"), order.status() == Open ? m_data.time.left() : 0,
              {countdownIn("command_item_countdown"), [this] { onTimeOver(); }});
}

void CommandItem::showStatus(int32_t status)
{
    root().text("image_1.txt_1", engine::format("command_status_%d", status));
    engine::Node* stamp = root().node("image_1");
    // The status comes from the server, so one outside the table keeps its text but must not be
    // used as an index.
    if (!stamp || status < Open || status > Refused) return;
    stamp->setColor(kStatusLooks[status].stamp);
    root().color("image_1.txt_1", kStatusLooks[status].words);
}

// The status itself is not touched here; the cell just stops offering the button.
void CommandItem::onTimeOver()
{
    root().visible("txt_desc_0", false);
    root().enabled("btn_yes", false);
}

} // namespace varn

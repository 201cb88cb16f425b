/*
 * Binds a truck to a parking place and runs the sign over it. setNode() fills the hidden sign and
 * wires its buttons, show() reveals it once the truck stands, and a click only sends a request.
 * The place is emptied later by moveToLeave(), which turns the same sign into a display of the
 * load. Data and truck are set together and cleared together.
 */
#include "game/city/collect/ResCollector.h"

#include "game/city/building/ResourceUnits.h"
#include "game/city/unit/ActorUnit.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/CommandCSHelper.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/ui/PanelKit.h"
#include "game/ui/PanelPart.h"
#include "game/ui/PlayerMarks.h"
#include "game/ui/widgets/ReceiveResEffectMgr.h"

#include <orders.fwd.h>
#include <world.fwd.h>

namespace varn {

namespace {

constexpr engine::Color3B kSteelColor{0, 0, 0};

// The truck stays until the server has answered.
void moveToUnloadRes(const ResCollectorData& data)
{
    if (data.kind == ResCollectorData::OfOrder) CommandCSHelper::CSObtainResource(data.id);
    else WorldCSHelper::CSCollectWorldResource(saturated(data.id));
}

} // namespace

void ResCollector::setNode(ActorUnit* truck, const ResCollectorData& data)
{
    m_truck = truck;
    m_data = data;
    // The data is stored by now, so the place is taken even when there is no truck or no sign to
    // fill.
    if (!truck || !truck->getResUI()) return;
    const PanelPart sign(*truck, truck->getResUI());
    sign.node()->setVisible(false);
    // Must name the same message that moveToUnloadRes() sends for this kind.
    const int request = data.kind == ResCollectorData::OfOrder ? MsgId::CSObtainResource : MsgId::CSCollectWorldResource;
    // The data is captured by value, because the click comes long after this call and the place
    // may hold another collector by then.
    const auto unload = [data] { moveToUnloadRes(data); };
    for (const char* button : {"node_res.btn_collect", "node_res.btn_collect_full"}) sign.click(button, unload, request, data.id);
    sign.visible("node_res", true);
    sign.visible("node_res.icon_res", !data.plane);
    sign.visible("node_player", data.plane);
    if (!data.plane) return MainCityModel::setupResIcon(sign.node(), "node_res.icon_res", data.slot);
    sign.plain("node_player.txt_1", data.name);
    showHead(sign, "node_player.img_player", data.icon);
}

void ResCollector::show() const
{
    engine::Node* sign = m_truck ? m_truck->getResUI() : nullptr;
    if (!sign) return;
    // Reading the data needs no check here: a truck is only ever set together with it.
    DisplayUtil::SetNodeVisible(sign, "node_res.btn_collect_full", MainCityModel::Instance()->isResFull(m_data->slot));
    sign->setVisible(true);
}

void ResCollector::moveToLeave(const ResRemoveCollectorData& load)
{
    // The place is emptied first, and the rest works on the copy taken out of it.
    const ResCollector leaving = std::exchange(*this, {});
    engine::Node* node = leaving.m_truck ? leaving.m_truck->getResUI() : nullptr;
    if (!node) return;
    const PanelPart sign(*leaving.m_truck, node);
    // A truck sent off before it has parked still has its sign hidden. It is shown without its two
    // parts, so that the amounts can rise from it.
    node->setVisible(true);
    sign.visible("node_res", false);
    sign.visible("node_player", false);
    bool empty = true;
    for (const auto& [currency, amount] : load.amounts) {
        // Zero amounts are passed over: a load of 0 and 50 shows only "+50", and one of nothing
        // but zeros counts as empty.
        if (amount == 0) continue;
        empty = false;
        ReceiveResEffectMgr::Instance()->show(currency, saturated(amount), node);
        popUp(sign.node("node_res_pop"), "+" + std::to_string(amount),
              currency == CurrencyType::Steel ? kSteelColor : colorOfIncome(currency));
    }
    if (empty && load.isUnloaded && load.kind == ResCollectorData::OfWorld) notify("tips_no_res_get");
}

} // namespace varn

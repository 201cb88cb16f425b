#include "game/panels/vip/VipBuyModules.h"

#include "game/config/ModuleId.h"
#include "game/core/base/TimeUtil.h"
#include "game/model/ItemModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/Deeds.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/ItemCSHelper.h"
#include "game/net/requests/PaymentCSHelper.h"
#include "game/panels/vip/VipDeeds.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <bag.fwd.h>
#include <shared.pb.h>
#include <vip.fwd.h>

namespace varn {

namespace {

constexpr const char* CSDVipGraceBuy = "csd/vip/vip_buy_view.csb";

// The item that grants a pack or a card has its number.
const msg::DItem* heldItem(int32_t sn)
{
    const msg::DItem* item = ItemModel::Instance()->getItemBySnId(sn);
    return item && item->num() > 0 ? item : nullptr;
}

int requestFor(const ConfPayVIPGrade&) { return MsgId::CSBuyVipGrade; }
int requestFor(const ConfPayVIPCard&) { return MsgId::CSBuyVipCard; }

void buy(const ConfPayVIPGrade& pack)
{
    Vip::pay(pack.price, [sn = pack.sn] { PaymentCSHelper::CSBuyVipGrade(sn); });
}

void buy(const ConfPayVIPCard& card)
{
    const auto close = [] { ModuleManager::Instance()->removeModule(ModuleId::VipCardBuy); };
    const auto send = [sn = card.sn, close] {
        PaymentCSHelper::CSBuyVipCard(sn);
        close();
    };
    Vip::pay(card.price, send, close);
}

} // namespace

template <class Row>
bool VipGoodsItem<Row>::init()
{
    if (!this->loadLayout("csd/vip/vip_buy_item.csb")) return false;
    this->root().tap("btn_use", &VipGoodsItem::onBtnBuy, [this] {
        return m_taps.holds() || isUnderWay(MsgId::CSItemUse, this->m_heldItem) || isUnderWay(requestFor(this->m_data), this->m_data.sn);
    });
    this->root().purpose("btn_use", [this] { return m_heldItem ? this->m_data.sn : -this->m_data.sn; });
    this->root().visible("node_IconItem.txt_count", false);
    DisplayUtil::setWidgetTouchEnable(this->m_pCSBNode, "node_IconItem.btn_tips", false);
    return true;
}

template <class Row>
void VipGoodsItem<Row>::setData(const Row& row)
{
    this->m_data = row;
    const PanelPart cell = this->root();
    cell.plain("txt_name", row.name);
    cell.plain("txt_desc", row.desc);
    cell.image("node_IconItem.icon_item", row.icon);
    cell.plain("node_buy.txt_cost", std::to_string(row.price));
    showHeld();
}

template <class Row>
void VipGoodsItem<Row>::showHeld()
{
    const msg::DItem* held = heldItem(this->m_data.sn);
    if (isUnderWay(requestFor(this->m_data), this->m_data.sn)) m_taps.hold(TapGuard::Read); // what the finger was tapping for
    m_heldItem = held ? held->itemid() : 0;
    this->root().visible("node_buy", !held);
    this->root().visible("node_use", held);
}

template <class Row>
void VipGoodsItem<Row>::onBtnBuy()
{
    if (m_heldItem) ItemCSHelper::CSItemUse(m_heldItem, 1, 0, "");
    else buy(this->m_data);
}

template <class Row>
void VipGoodsPanel<Row>::buildList(const char* titleKey)
{
    bindCloseButtons();
    bg().text("node_content.txt_title", titleKey);
    if (auto* scroll = content().template find<engine::ScrollView>("scroll"))
        m_list = makeFlowGrid<typename VipGoodsItem<Row>::List>(scroll);
    listen(Event::BagChanged, &VipGoodsPanel::showHeld);
}

template <class Row>
void VipGoodsPanel<Row>::showHeld()
{
    for (size_t i = 0; m_list && i < m_list->m_vItems.size(); ++i) m_list->item(i)->showHeld();
}

template <class Row>
void VipGoodsPanel<Row>::show()
{
    PanelModule::show();
    std::vector<Row> rows;
    for (const auto& [sn, row] : Row::m_rows) rows.push_back(row);
    if (m_list) m_list->setDatas(rows);
}

template class VipGoodsPanel<ConfPayVIPGrade>;
template class VipGoodsPanel<ConfPayVIPCard>;

MODULE(VipGraceBuy, ModuleId::VipGradeBuy)
PANEL(VipGraceBuy, CSDVipGraceBuy)
{
    buildList("vip_growup");
    showPoints();
    listen(Event::PlayerDataChanged, [this](int32_t changed) {
        if (!(changed & PlayerPart::VipPoints)) return;
        showPoints();
        showHeld();
    });
}

void VipGraceBuy::showPoints() { content().format("txt_1", "cur_vip_grade", PlayerModel::Instance()->getHuman().vipgrade()); }

MODULE(VipWeekUpBuyModule, ModuleId::VipCardBuy)
PANEL(VipWeekUpBuyModule, CSDVipGraceBuy)
{
    buildList("vip_weekup");
    content.plain("txt_1", "");
    ProcessManager::add(this);
}

void VipWeekUpBuyModule::process(float)
{
    const int32_t seconds = Vip::secondsLeft();
    if (std::exchange(m_secondsShown, seconds) != seconds)
        content().plain("txt_1", seconds > 0 ? TimeUtil::GetFormatStrOfSecondsChar(seconds) : "");
}

MODULE(VipGraceBuyNew, ModuleId::VipGrowth)
PANEL(VipGraceBuyNew, "csd/vip/vip_buy_help_view.csb")
{
    bindCloseButtons();
    bg.text("node_content.txt_title", "vip_growup");
    content.format("txt_1", "vip_grice_day", Vip::pointsOfToday());
    content.click("btn_use", [] { openChargePanel(leaveOnlyCharge); });
}

} // namespace varn

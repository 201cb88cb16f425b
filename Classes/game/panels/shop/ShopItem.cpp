#include "game/panels/shop/ShopItem.h"

#include "game/config/ConfItem.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/ShopmallModel.h"
#include "game/net/Deeds.h"
#include "game/net/requests/ShopCSHelper.h"
#include "game/panels/ItemUtil.h"
#include "game/ui/Prices.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <shared.pb.h>
#include <shop.fwd.h>
#include <shop.pb.h>

namespace varn {

namespace {

// Goods without a row keep the words and the icon of the layout. The icon is no button: what it would tell stands beside it.
void describe(const PanelPart& view, const msg::DShopItemInfo& goods)
{
    DisplayUtil::setWidgetTouchEnable(view.node(), "node_IconItem.btn_tips", false);
    view.plain("node_IconItem.txt_count", std::to_string(goods.itemnum()));
    const auto* item = rowOf<ConfItem>(goods.itemsn());
    if (!item) return;
    view.fitted("txt_name", item->name);
    view.fitted("txt_desc", item->itemDesc);
    view.image("node_IconItem.icon_item", ItemUtil::pictureOf(*item));
}

} // namespace

// ---- The cell

bool ShopItem::loadFor(bool soldOut)
{
    if (!loadLayout(soldOut ? "csd/panel/shopmall_item_sellout.csb" : "csd/panel/shopmall_item.csb", {"size", "node_content.btn_produce"}))
        return false;
    m_soldOut = soldOut;
    const PanelPart cell = root().part("node_content");
    cell.visible("icon_sellout", soldOut);
    cell.enabled("node_buy.btn_buy", !soldOut);
    if (soldOut) return true;
    cell.tap("node_buy.btn_buy", &ShopItem::onBtn);
    DisplayUtil::setSwallowTouches(cell.node(), "node_IconItem.size", false);
    cell.visible("node_item", false);
    return true;
}

void ShopItem::setData(const Goods& goods)
{
    m_data = goods;
    if ((goods->buyed() != m_soldOut || !rowOf<ConfItem>(goods->itemsn())) && !loadFor(goods->buyed())) return;
    const PanelPart cell = root().part("node_content");
    describe(cell, *goods);
    cell.image("node_buy.icon_res", ItemUtil::getResIcon(goods->buyresource()));
    cell.plain("node_buy.txt_prize", std::to_string(goods->buycost()));
    cell.color("node_buy.txt_prize", amountColor(PlayerModel::Instance()->isCurrencyEnough(goods->buyresource(), goods->buycost())));
}

void ShopItem::onBtn()
{
    if (!m_data) return;
    const Goods goods = m_data;
    if (auto* dialog = dynamic_cast<ShopBuyModule*>(ModuleManager::Instance()->showModule(ModuleId::ShopBuy))) dialog->updateView(goods);
}

// ---- The dialog

MODULE(ShopBuyModule, ModuleId::ShopBuy)
PANEL(ShopBuyModule, "csd/panel/shopmall_buy_view.csb")
{
    bindCloseButtons();
    bg.text("node_content.txt_title", "shopmall_buy_title");
    content.text("btn_buy.txt", "buy");
    content.click("btn_buy", &ShopBuyModule::onBuy, [this] { return m_goods && isUnderWay(request(), m_goods->index()); });
    for (const char* path : {"btn_reduce", "btn_plus"}) content.enabled(path, false);
    listen(Event::ShopGoodsChanged, [this] {
        if (!isOnOffer()) remove();
    });
}

void ShopBuyModule::updateView(const ShopItem::Goods& goods)
{
    m_goods = goods;
    const PanelPart view = content();
    describe(view, *goods);
    view.image("icon_res", ItemUtil::getResIcon(goods->buyresource()));
    view.plain("txt_1", std::to_string(goods->itemnum()));
    view.plain("txt_prize", std::to_string(goods->buycost()));
    for (const char* path : {"txt_1", "txt_prize"}) view.color(path, amountColor(!checkExceed()));
}

// A delivery may bring others under the same index, which is all that the request names.
bool ShopBuyModule::isOnOffer() const
{
    const msg::DShopItemInfo* now =
        m_goods ? ShopmallModel::Instance()->getItem(isOfArena() ? Shop::Arena : Shop::Goods, m_goods->index()) : nullptr;
    return now && now->SerializeAsString() == m_goods->SerializeAsString();
}

bool ShopBuyModule::checkExceed() const { return isTooDear(m_goods->buyresource(), m_goods->buycost()); }

bool ShopBuyModule::isOfArena() const { return ModuleManager::Instance()->getModule(ModuleId::ArenaShop); }
int ShopBuyModule::request() const { return isOfArena() ? MsgId::CSBuyArenaShopItem : MsgId::CSBuyShopItem; }

// For a resource that is short the shop's server offers diamonds.
void ShopBuyModule::onBuy()
{
    if (!m_goods) return;
    const bool inArena = isOfArena();
    if (inArena && checkExceed()) return notify("world_res_not_enough_tip");
    if (isDiamond(m_goods->buyresource()) && checkExceed()) return offerCharge(leaveOnlyCharge);
    if (inArena) ShopCSHelper::CSBuyArenaShopItem(m_goods->index());
    else ShopCSHelper::CSBuyShopItem(m_goods->index());
    remove();
}

} // namespace varn

#include "game/panels/vip/ChargeGiftModule.h"

#include "game/config/ConfItem.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "game/panels/ItemUtil.h"
#include "game/panels/PanelEvents.h"
#include "game/ui/PanelKit.h"

#include <shared.pb.h>

namespace varn {

namespace {

const msg::DPaymentGift* giftAt(int32_t index)
{
    const auto& gifts = MainCityModel::Instance()->getPaymentGifts();
    return index >= 0 && index < std::ssize(gifts) ? gifts[static_cast<size_t>(index)].get() : nullptr;
}

std::vector<ItemStruct> itemsOf(const msg::DPaymentGift& gift)
{
    std::vector<ItemStruct> items;
    if (gift.diamond() > 0) items.push_back({ItemStruct::kCurrency, CurrencyType::Diamond, gift.diamond()});
    for (const msg::DBonus& bonus : gift.giftbonus())
        if (bonus.type() == ItemStruct::kCurrency || rowOf<ConfItem>(bonus.amounttype()))
            items.push_back({bonus.type(), bonus.amounttype(), bonus.amount()});
    return items;
}

} // namespace

bool GiftItem::init()
{
    if (!loadLayout("csd/panel/building_bag_item.csb")) return false;
    m_fWidth = 125;
    root().visible("img_selected", false);
    for (const char* path : {"btn_select", "node_IconItem.size"}) DisplayUtil::setSwallowTouches(m_pCSBNode, path, false);
    DisplayUtil::setWidgetTouchEnable(m_pCSBNode, "node_IconItem.btn_tips", false);
    return true;
}

void GiftItem::setData(const ItemStruct& item)
{
    const PanelPart cell = root();
    if (item.kind == ItemStruct::kCurrency) {
        cell.image("node_IconItem.icon_item", ItemUtil::getResIcon(item.id));
        cell.plain("txt_name", MainCityModel::getResName(item.id));
    } else if (const auto* row = rowOf<ConfItem>(item.id)) {
        cell.image("node_IconItem.icon_item", ItemUtil::pictureOf(*row));
        cell.fitted("txt_name", row->name);
    }
    cell.plain("node_IconItem.txt_count", std::to_string(item.count));
}

MODULE(ChargeGiftModule, ModuleId::ChargeGift)
PANEL(ChargeGiftModule, "csd/mainface/payment_gift_detail.csb")
{
    constexpr int kColumns = 4;
    bindCloseButtons();
    content.click("node_charge.btn_charge", &ChargeGiftModule::remove);
    if (auto* scroll = content.find<engine::ScrollView>("scroll")) m_list = makeFlowGrid<DataGrid<GiftItem, ItemStruct>>(scroll, kColumns);
    listen(Event::ChargeGiftAsked, &ChargeGiftModule::setData);
    listen(Event::PaymentGiftsReceived, &ChargeGiftModule::updateView);
    updateView();
    ProcessManager::add(this);
}

void ChargeGiftModule::setData(int32_t index)
{
    m_index = index;
    updateView();
}

void ChargeGiftModule::updateView()
{
    const msg::DPaymentGift* gift = giftAt(m_index);
    content().fitted("txt_pack_name", gift ? gift->name() : "");
    content().visible("txt_nothing", !gift);
    content().visible("txt_time", gift != nullptr);
    if (m_list) m_list->setDatas(gift ? itemsOf(*gift) : std::vector<ItemStruct>());
    process(0);
}

void ChargeGiftModule::process(float)
{
    if (!giftAt(m_index)) return;
    const RunningTime& time = MainCityModel::Instance()->getPaymentGiftTimes()[static_cast<size_t>(m_index)];
    content().plain("txt_time", clockTime(time.shown()));
}

} // namespace varn

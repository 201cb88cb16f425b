#include "game/ui/dialogs/TipsPanelTradeWorldbox.h"

#include "engine/base/Format.h"
#include "game/config/ConfBoxConstant.h"
#include "game/config/ConfBoxType.h"
#include "game/config/ConfItem.h"
#include "game/core/base/TimeUtil.h"
#include "game/model/ItemModel.h"
#include "game/model/PlayerModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <monument_shop.pb.h>
#include <shared.pb.h>

namespace varn {

MODULE(TipsPanelTradeWorldbox, ModuleId::WorldBoxDialog)
MODULE(TipsPanelWorldboxBagOpen, ModuleId::StoredBoxDialog)

namespace {

constexpr int64_t kLeastTime = 1000; // milliseconds; with less the box is as good as gone

} // namespace

// ---- Both

void BoxDialog::bindButtons()
{
    content().click("btn_open", &DialogModule::onNoClick);
    content().click("btn_close", &DialogModule::onCloseClick);
}

void BoxDialog::onNoClick(engine::Widget* button)
{
    if (m_onNo && !m_affordable) m_onNo = [first = m_beforeCharge] { offerCharge(first); };
    DialogModule::onNoClick(button);
}

void BoxDialog::showBox(const ConfBoxType& box)
{
    content().fitted("txt_desc", box.desc);
    content().image("img_world_box", engine::format("world_box_%d.png", box.sn - 1));
}

void BoxDialog::showCost(Text icon, int32_t amount)
{
    content().image("node_cost.img_res", icon);
    content().plain("node_cost.txt_res", engine::format("%d", amount));
    content().color("node_cost.txt_res", amountColor(m_affordable));
}

void BoxDialog::showDiamondCost(int32_t price)
{
    m_affordable = PlayerModel::Instance()->getHuman().diamond() >= price;
    showCost("icon_res_diamond.png", price);
}

// ---- On the map

PANEL(TipsPanelTradeWorldbox, "csd/common/TipsPanelTrade_worldbox.csb") { bindButtons(); }

void TipsPanelTradeWorldbox::setContentText(std::shared_ptr<const msg::DBox> box)
{
    m_box = std::move(box);
    m_affordable = true;
    content().visible("txt_time", false);
    ProcessManager::remove(this);
    if (!m_box) return;
    if (m_box->lefttime() > kLeastTime) {
        ProcessManager::add(this);
        m_passed.restart();
        content().visible("txt_time", true);
        showTime();
    }
    const ConfBoxType* type = rowOf<ConfBoxType>(m_box->type());
    if (!type) return;
    showBox(*type);
    if (ItemModel::Instance()->getItemBySnId(type->unlockItem)) return;
    const ConfBoxConstant* key = rowOf<ConfBoxConstant>(type->unlockItem);
    if (!key) return;
    content().format("txt_tips", "tips_world_box_key", key->keyPrice, LangManager::Instance()->getStr("currency_diamond"), type->boxName);
    showDiamondCost(key->keyPrice);
}

void TipsPanelTradeWorldbox::showTime()
{
    m_lastTime = m_box->lefttime();
    content().format("txt_time", "tips_world_box_hide", TimeUtil::GetFormatStr(static_cast<uint32_t>(m_lastTime)));
}

void TipsPanelTradeWorldbox::process(float)
{
    if (m_passed.take() == 0) return;
    if (m_box->lefttime() < kLeastTime || m_box->lefttime() > m_lastTime) remove();
    else showTime();
}

// ---- In the store

PANEL(TipsPanelWorldboxBagOpen, "csd/common/TipsPanelTrade_worldbox_0.csb")
{
    bindButtons();
    content.visible("txt_time", false);
}

TipsPanelWorldboxBagOpen::TipsPanelWorldboxBagOpen() : BoxDialog(806)
{
    m_beforeCharge = [] { ModuleManager::Instance()->removeModule(ModuleId::WorldBoxStore); };
}

void TipsPanelWorldboxBagOpen::setContentText(const msg::DBoxStore& store)
{
    m_affordable = true;
    const ConfBoxType* type = rowOf<ConfBoxType>(store.type());
    if (!type) return;
    showBox(*type);
    const ConfItem* key = rowOf<ConfItem>(type->unlockItem);
    if (!key) return;
    const auto ask = [&](int32_t price, const std::string& currency, int32_t keys) {
        content().format("txt_tips", "tips_world_box_key", price, currency, type->boxName, keys, key->name);
    };
    if (const int32_t keys = ItemModel::Instance()->getItemNumBySnId(type->unlockItem, true); keys > 0) {
        ask(1, key->name, keys);
        showCost(engine::format("world_box_key_%d.png", type->sn - 1), 1);
        return;
    }
    const ConfBoxConstant* price = rowOf<ConfBoxConstant>(type->unlockItem);
    if (!price) return;
    ask(price->keyPrice, LangManager::Instance()->getStr("currency_diamond"), 0);
    showDiamondCost(price->keyPrice);
}

} // namespace varn

/*
 * Shows a supply box and what opening it costs, for a box on the map and for one in the store.
 * Both setContentText methods look up the box type, prefer a key that the player has, and
 * otherwise show the price in diamonds and note in m_affordable whether the player can pay it. The
 * open button later reads that flag to choose between the caller's callback and the charge panel.
 * The dialog on the map also runs a timer and closes when the time is up.
 */
#include "game/ui/dialogs/TipsPanelTradeWorldbox.h"

#include "engine/base/Format.h"
#include "game/config/ConfBoxConstant.h"
#include "game/config/ConfBoxType.h"
#include "game/config/ConfItem.h"
#include "game/config/ModuleId.h"
#include "game/model/ItemModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/WorldBoxModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/PanelKit.h"

#include <world.pb.h>

namespace varn {

MODULE(TipsPanelTradeWorldbox, ModuleId::WorldBoxDialog)
MODULE(TipsPanelWorldboxBagOpen, ModuleId::StoredBoxDialog)

// ---- Both

void BoxDialog::bindButtons()
{
    content().click("btn_open", &DialogModule::onNoClick);
    content().click("btn_close", &DialogModule::onCloseClick);
}

void BoxDialog::onNoClick(engine::Widget* button)
{
    // The caller's callback is replaced before the base class runs it, so the box isn't opened
    // when the diamonds fall short. The new one holds a copy of m_makeRoom and not the dialog,
    // which may be gone by the time it is used.
    if (m_onNo && !m_affordable) m_onNo = [makeRoom = m_makeRoom] { offerCharge(makeRoom); };
    DialogModule::onNoClick(button);
}

void BoxDialog::showBox(const ConfBoxType& box)
{
    content().fitted("txt_desc", box.desc);
    // Picture numbers are one below the box's sn: sn 1 uses world_box_0.png. The keys follow the
    // same rule.
    content().image("img_world_box", engine::format("world_box_%d.png", box.sn - 1));
}

std::string BoxDialog::keyOf(const ConfBoxType& box) { return engine::format("world_box_key_%d.png", box.sn - 1); }

void BoxDialog::showCost(Text icon, int32_t amount)
{
    content().image("node_cost.img_res", icon);
    content().plain("node_cost.txt_res", engine::format("%d", amount));
}

void BoxDialog::showDiamondCost(int32_t price)
{
    // Exactly the price is enough. The flag also picks the colour of the amount.
    m_affordable = PlayerModel::Instance()->getHuman().diamond() >= price;
    showCost("icon_res_diamond.png", price);
    content().color("node_cost.txt_res", amountColor(m_affordable));
}

// ---- On the map

PANEL(TipsPanelTradeWorldbox, "csd/common/TipsPanelTrade_worldbox.csb") { bindButtons(); }

void TipsPanelTradeWorldbox::setContentText(const std::shared_ptr<const WorldBox>& box)
{
    constexpr const char* kTime = "time";
    constexpr int64_t kLastSecond = 1000;
    // The dialog can be filled again for another box, so the flag and the timer of the last one
    // are reset first.
    m_affordable = true;
    unschedule(kTime);
    const bool vanishes = box && box->time.left() > kLastSecond;
    content().visible("txt_time", vanishes);
    if (!box) return;
    if (vanishes) {
        showTime(*box);
        // The closure shares ownership of the box, which therefore lives as long as the timer may
        // read it.
        schedule([this, box](float) { showTime(*box); }, kTime, 1);
    }
    const ConfBoxType* type = rowOf<ConfBoxType>(box->type);
    if (!type) return;
    showBox(*type);
    // With a key in the bag only the picture changes. The flag stays true, so the caller's
    // callback will run.
    if (ItemModel::Instance()->getItemBySnId(type->unlockItem)) return content().image("node_cost.img_res", keyOf(*type));
    // The diamond price is found under the id of the key, not under that of the box.
    const ConfBoxConstant* key = rowOf<ConfBoxConstant>(type->unlockItem);
    if (!key) return;
    content().format("txt_tips", "tips_world_box_key", key->keyPrice, LangManager::Instance()->getStr("currency_diamond"), type->boxName);
    showDiamondCost(key->keyPrice);
}

void TipsPanelTradeWorldbox::showTime(const WorldBox& box)
{
    const int64_t left = box.time.shown();
    if (left == 0) remove();
    else content().format("txt_time", "tips_world_box_hide", clockTime(left));
}

// ---- In the store

PANEL(TipsPanelWorldboxBagOpen, "csd/common/TipsPanelTrade_worldbox_0.csb")
{
    bindButtons();
    content.visible("txt_time", false);
}

TipsPanelWorldboxBagOpen::TipsPanelWorldboxBagOpen() : BoxDialog(806)
{
    // The store is taken away to make room for the charge panel.
    m_makeRoom = [] { ModuleManager::Instance()->removeModule(ModuleId::WorldBoxStore); };
}

void TipsPanelWorldboxBagOpen::setContentText(const msg::DBoxStore& store)
{
    m_affordable = true;
    const ConfBoxType* type = rowOf<ConfBoxType>(store.type());
    if (!type) return;
    showBox(*type);
    const ConfItem* key = rowOf<ConfItem>(type->unlockItem);
    if (!key) return;
    // One sentence serves both ways to pay: with a key it gets 1, the key's name and the number
    // owned, and without one the diamond price, the word for diamonds and 0.
    const auto ask = [&](int32_t price, const std::string& currency, int32_t keys) {
        content().format("txt_tips", "tips_world_box_key", price, currency, type->boxName, keys, key->name);
    };
    // Keys go first: a player who has one isn't shown the diamond price.
    if (const int32_t keys = ItemModel::Instance()->getItemNumBySnId(type->unlockItem, true); keys > 0) {
        ask(1, key->name, keys);
        showCost(keyOf(*type), 1);
        return;
    }
    const ConfBoxConstant* price = rowOf<ConfBoxConstant>(type->unlockItem);
    if (!price) return;
    ask(price->keyPrice, LangManager::Instance()->getStr("currency_diamond"), 0);
    showDiamondCost(price->keyPrice);
}

} // namespace varn

/*
 * Asks whether to spend diamonds, with one price or with two ways to pay. The one-price dialog
 * also carries a tick that mirrors a setting in SettingModel: a tap switches the setting, and the
 * tick is then drawn from it. On leaving the scene, that dialog clears its registration with the
 * module manager.
 */
#include "game/ui/dialogs/TipsPanelTradeModule.h"

#include "game/model/SettingModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"

namespace varn {

MODULE(TipsPanelTradeModule, ModuleId::TradeDialog)
MODULE(TipsPanelTradeModule2, ModuleId::TwoPricesDialog)

PANEL(TipsPanelTradeModule, "csd/common/TipsPanelTrade.csb")
{
    content.click("btn_yes", &DialogModule::onYesClick);
    content.click("btn_close", &DialogModule::onNoClick);
    bindConsume();
}

// The button behind the tick takes the taps.
void TipsPanelTradeModule::bindConsume()
{
    content().click("btn_consume", &TipsPanelTradeModule::onBtnConsume);
    if (auto* box = content().find<engine::CheckBox>("checkbox_consume")) {
        box->setEnabled(true);
        // The box only displays the setting. If it took taps itself, its tick could change without
        // the setting.
        box->setTouchEnabled(false);
    }
}

void TipsPanelTradeModule::setContentText(Text title, Text tips, Text cost)
{
    content().plain("txt_title", title);
    content().fitted("txt_tips", tips);
    content().plain("txt_res", cost);
}

void TipsPanelTradeModule::onBtnConsume(engine::Widget*)
{
    SettingModel::Instance()->switchConsumeConfirm();
    showConsume();
}

void TipsPanelTradeModule::showConsume()
{
    // The tick is the reverse of the setting: it is on when isConsumeConfirm() is false, that is,
    // when no confirmation is wanted.
    DisplayUtil::SetCheckBoxValue(m_pContentNode, "checkbox_consume", !SettingModel::Instance()->isConsumeConfirm());
}

// Who opens it plays the sound.
void TipsPanelTradeModule::show()
{
    open();
    // The setting is read at each opening, since it may have changed while the dialog was closed.
    showConsume();
}

// Nobody has to follow the price of a speed-up any more.
void TipsPanelTradeModule::onExit()
{
    ModuleManager* manager = ModuleManager::Instance();
    // Only the registered dialog clears the entry. One that leaves after another has been
    // registered must not wipe the newer entry or its building id.
    if (manager && manager->getTipsPanelTradeModule() == this) {
        manager->setTipsPanelTradeModule(nullptr);
        if (MainCityModel::Instance()) MainCityModel::Instance()->setSpeedUpBuildingId(0);
    }
    DialogModule::onExit();
}

PANEL(TipsPanelTradeModule2, "csd/common/TipsPanelTrade_0.csb")
{
    content.click("btn_yes", &DialogModule::onYesClick);
    content.click("btn_yes_0", &DialogModule::onNoClick);
    content.click("btn_close", &DialogModule::onCloseClick);
}

void TipsPanelTradeModule2::setContentText(Text title, Text tips, Text cost, Text cost0, Text cost1, Text cost2)
{
    // The pairs hold references to the arguments, not copies, and so must not outlive this call.
    const std::pair<const char*, Text> texts[] = {
        {"txt_title", title}, {"txt_tips", tips}, {"txt_res", cost}, {"txt_res_0", cost0}, {"txt_res_1", cost1}, {"txt_res_2", cost2}};
    for (const auto& [name, text] : texts) content().fitted(name, text);
}

} // namespace varn

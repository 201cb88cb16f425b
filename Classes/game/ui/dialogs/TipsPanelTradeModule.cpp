#include "game/ui/dialogs/TipsPanelTradeModule.h"

#include "game/model/SettingModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/ui/ModuleManager.h"

namespace varn {

MODULE(TipsPanelTradeModule, 804)
MODULE(TipsPanelTradeModule2, 805)

PANEL(TipsPanelTradeModule, "csd/common/TipsPanelTrade.csb")
{
    root.click("node_content.btn_yes", &DialogModule::onYesClick);
    root.click("node_content.btn_close", &DialogModule::onNoClick);
    bindConsume(root);
}

// The button behind the tick takes the taps.
void TipsPanelTradeModule::bindConsume(const PanelPart& root)
{
    root.click("node_content.btn_consume", &TipsPanelTradeModule::onBtnConsume);
    DisplayUtil::setWidgetTouchEnable(root.node(), "node_content.checkbox_consume", false);
}

void TipsPanelTradeModule::setContentText(Text title, Text tips, Text cost)
{
    DisplayUtil::SetTextString(m_pCSBNode, "node_content.txt_title", title);
    DisplayUtil::SetTextString(m_pCSBNode, "node_content.txt_tips", tips);
    DisplayUtil::SetTextString(m_pCSBNode, "node_content.txt_res", cost);
}

void TipsPanelTradeModule::onBtnConsume(engine::Widget*)
{
    SettingModel::Instance()->switchConsumeConfirm();
    showConsume();
}

void TipsPanelTradeModule::showConsume()
{
    DisplayUtil::SetCheckBoxValue(m_pCSBNode, "node_content.checkbox_consume", !SettingModel::Instance()->isConsumeConfirm());
}

// Who opens it plays the sound.
void TipsPanelTradeModule::show()
{
    open();
    showConsume();
}

// Nobody has to follow the price of a speed-up any more.
void TipsPanelTradeModule::onExit()
{
    ModuleManager* manager = ModuleManager::Instance();
    if (manager && manager->getTipsPanelTradeModule() == this) {
        manager->setTipsPanelTradeModule(nullptr);
        if (MainCityModel::Instance()) MainCityModel::Instance()->setSpeedUpBuildingId(0);
    }
    DialogModule::onExit();
}

PANEL(TipsPanelTradeModule2, "csd/common/TipsPanelTrade_0.csb")
{
    root.click("node_content.btn_yes", &DialogModule::onYesClick);
    root.click("node_content.btn_yes_0", &DialogModule::onNoClick);
    root.click("node_content.btn_close", &DialogModule::onCloseClick);
}

void TipsPanelTradeModule2::setContentText(Text title, Text tips, Text cost, Text cost0, Text cost1, Text cost2)
{
    const std::pair<const char*, Text> texts[] = {{"txt_title", title}, {"txt_tips", tips}, {"txt_res", cost},
                                                  {"txt_res_0", cost0}, {"txt_res_1", cost1}, {"txt_res_2", cost2}};
    for (const auto& [name, text] : texts) DisplayUtil::SetTextString(m_pCSBNode, std::string("node_content.") + name, text);
}

} // namespace varn

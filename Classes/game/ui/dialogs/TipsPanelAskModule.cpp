#include "game/ui/dialogs/TipsPanelAskModule.h"

namespace varn {

MODULE(TipsPanelAskModule, 801)
MODULE(TipsPanelAskModule2, 810)

PANEL(TipsPanelAskModule, "csd/common/TipsPanelAsk.csb")
{
    root.text("txt_title", "tip_title");
    root.click("btn_yes", &DialogModule::onYesClick);
    root.click("btn_no", &DialogModule::onNoClick);
}

void TipsPanelAskModule::setContentText(Text title, Text tips, Text, Text yesLabel, Text noLabel)
{
    DisplayUtil::SetTextString(m_pCSBNode, "txt_title", title);
    DisplayUtil::SetTextString(m_pCSBNode, "txt_tips", tips);
    DisplayUtil::SetButtonTxt(m_pCSBNode, "btn_yes", yesLabel);
    DisplayUtil::SetButtonTxt(m_pCSBNode, "btn_no", noLabel);
}

} // namespace varn

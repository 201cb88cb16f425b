#include "game/ui/dialogs/TipsPanelInfoModule.h"

namespace varn {

MODULE(TipsPanelInfoModule, 802)

PANEL(TipsPanelInfoModule, "csd/common/TipsPanelInfo.csb") { root.click("btn_yes", &DialogModule::onYesClick); }

void TipsPanelInfoModule::setContentText(Text title, Text tips, Text yesLabel, Callback callback)
{
    DisplayUtil::SetTextString(m_pCSBNode, "txt_title", title);
    DisplayUtil::SetTextString(m_pCSBNode, "txt_tips", tips);
    DisplayUtil::SetButtonTxt(m_pCSBNode, "btn_yes", yesLabel);
    m_onYes = std::move(callback);
}

void TipsPanelInfoModule::onBack()
{
    if (!m_stayOpen) onYesClick(nullptr);
}

} // namespace varn

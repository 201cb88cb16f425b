/*
 * Shows a message whose single button gives the yes answer. The back key does the same unless the
 * dialog was told to stay open.
 */
#include "game/ui/dialogs/TipsPanelInfoModule.h"

#include "engine/text/Label.h"
#include "game/config/ModuleId.h"
#include "game/ui/WholeText.h"

namespace varn {

MODULE(TipsPanelInfoModule, ModuleId::InfoDialog)

PANEL(TipsPanelInfoModule, "csd/common/TipsPanelInfo.csb") { root.click("btn_yes", &DialogModule::onYesClick); }

void TipsPanelInfoModule::setContentText(Text title, Text tips, Text yesLabel, Callback callback)
{
    root().plain("txt_title", title);
    root().fitted("txt_tips", tips);
    // Comes after fitted, so that words which are still too long scroll.
    showWhole(root().find<engine::Label>("txt_tips"), tips);
    root().plainTitle("btn_yes", yesLabel);
    m_onYes = std::move(callback);
}

bool TipsPanelInfoModule::goBack()
{
    if (!m_stayOpen) onYesClick(nullptr);
    // True also when the key has changed nothing.
    return true;
}

} // namespace varn

/*
 * Fills a question with the caller's texts and ties its two buttons to the yes and no answers of
 * DialogModule, which run the callbacks and close the dialog.
 */
#include "game/ui/dialogs/TipsPanelAskModule.h"

namespace varn {

MODULE(TipsPanelAskModule, ModuleId::AskDialog)
MODULE(TipsPanelAskModule2, ModuleId::SecondAskDialog)

PANEL(TipsPanelAskModule, "csd/common/TipsPanelAsk.csb")
{
    // A first title, which setContentText overwrites.
    root.text("txt_title", "tip_title");
    root.click("btn_yes", &DialogModule::onYesClick);
    root.click("btn_no", &DialogModule::onNoClick);
}

void TipsPanelAskModule::setContentText(Text title, Text tips, Text, Text yesLabel, Text noLabel)
{
    root().plain("txt_title", title);
    root().fitted("txt_tips", tips);
    root().plainTitle("btn_yes", yesLabel);
    root().plainTitle("btn_no", noLabel);
}

} // namespace varn

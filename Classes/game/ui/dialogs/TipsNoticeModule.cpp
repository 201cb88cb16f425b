/*
 * Shows a long text in a scroll view, sized to the text each time it is set. The main button, the
 * close button and the back key all give the yes answer, so the one callback runs whichever is
 * used.
 */
#include "game/ui/dialogs/TipsNoticeModule.h"

#include "engine/widget/ScrollView.h"
#include "game/config/ModuleId.h"

namespace varn {

MODULE(TipsNoticeModule, ModuleId::NoticeDialog)

PANEL(TipsNoticeModule, "csd/panel/notice_view.csb")
{
    content.click("btn_use", &DialogModule::onYesClick);
    bg.click("node_content.btn_close", &DialogModule::onYesClick);
}

void TipsNoticeModule::show()
{
    playNormaPanelFadeInAni();
    DialogModule::show();
}

// A text that is shorter than the view begins at its top edge.
void TipsNoticeModule::setContentText(Text, Text text, Text, Callback callback)
{
    m_onYes = std::move(callback);
    content().plain("scroll.txt_desc", text);
    auto* scroll = content().find<engine::ScrollView>("scroll");
    engine::Node* words = content().node("scroll.txt_desc");
    if (!scroll || !words) return;
    const engine::Size size = words->contentSize();
    // In a view 500 high, a text of 300 is put at y 500 and one of 900 at y 900.
    words->setPosition(0, std::max(size.height, scroll->contentSize().height));
    scroll->setInnerSize(size);
}

} // namespace varn

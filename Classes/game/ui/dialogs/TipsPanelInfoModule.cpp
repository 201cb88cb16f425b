#include "game/ui/dialogs/TipsPanelInfoModule.h"

#include "engine/text/Label.h"
#include "game/ui/WholeText.h"

namespace varn {

MODULE(TipsPanelInfoModule, ModuleId::InfoDialog)

PANEL(TipsPanelInfoModule, "csd/common/TipsPanelInfo.csb") { root.click("btn_yes", &DialogModule::onYesClick); }

// The same once more, as a server says it to each of several taps, is read once.
void TipsPanelInfoModule::setContentText(Text title, Text tips, Text yesLabel, Callback callback)
{
    if (!m_unread.empty() && m_unread.back().tips == tips) m_unread.pop_back();
    m_unread.push_back({title, tips, yesLabel, std::move(callback)});
    if (m_unread.size() == 1) showFirst();
}

void TipsPanelInfoModule::showFirst()
{
    const Message& message = m_unread.front();
    root().plain("txt_title", message.title);
    root().fitted("txt_tips", message.tips);
    showWhole(root().find<engine::Label>("txt_tips"), message.tips);
    root().plainTitle("btn_yes", message.yesLabel);
    m_onYes = [this] {
        const Callback callback = std::move(m_unread.front().callback);
        m_unread.pop_front();
        if (callback) callback();
        if (m_unread.empty() || hasLeft()) return;
        if (isLeaving()) show();
        showFirst();
    };
}

void TipsPanelInfoModule::onBack()
{
    if (!m_stayOpen) onYesClick(nullptr);
}

} // namespace varn

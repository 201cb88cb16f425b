/*
 * Sets the news mark on the chat bar, and opens the chat window either as it is or on its help
 * tab.
 */
#include "game/city/mainface/ChatBar.h"

#include "engine/base/Log.h"
#include "game/config/ModuleId.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/ChatModel.h"
#include "game/model/GuildModel.h"
#include "game/ui/ModuleManager.h"

namespace varn {

void ChatBar::mark(bool marked)
{
    if (const BaseUIModule* bar = ModuleManager::Instance()->getModule(ModuleId::ChatDialog))
        DisplayUtil::SetNodeVisible(bar->getCSBNode(), "node_content.icon_notice", marked);
}

void ChatBar::markNews(engine::Node* buttonMark)
{
    const ChatModel& chat = *ChatModel::Instance();
    // One of the three is enough.
    const bool hasNews = chat.getHasNew() || chat.getHasNewPresent() || GuildModel::Instance()->hasHelpable();
    mark(hasNews);
    if (buttonMark) buttonMark->setVisible(hasNews);
}

void ChatBar::openWindow()
{
    // The bar's mark goes at once, and noteSeen tells the model as well.
    mark(false);
    ModuleManager::Instance()->showModule(ModuleId::Chat);
    ChatModel::Instance()->noteSeen();
}

void ChatBar::openLeagueHelp()
{
    constexpr int kHelpTab = 5;
    engine::log("onBtnCooperation");
    // The cast gives null if nothing opened or it has no tabs; then no tab is chosen.
    if (auto* chat = dynamic_cast<BaseTabsUIModule*>(ModuleManager::Instance()->showModule(ModuleId::Chat))) chat->showTab(kHelpTab);
}

} // namespace varn

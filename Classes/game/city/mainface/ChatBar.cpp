#include "game/city/mainface/ChatBar.h"

#include "game/model/ChatModel.h"
#include "game/model/GuildModel.h"

namespace varn {

void ChatBar::markNews()
{
    const ChatModel& chat = *ChatModel::Instance();
    if (chat.getHasNew() || chat.getHasNewPresent() || GuildModel::Instance()->hasHelpable()) mark(true);
}

} // namespace varn

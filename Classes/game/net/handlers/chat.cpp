#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/app/Upcalls.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/BlackListModel.h"
#include "game/model/ChatModel.h"
#include "game/model/MailModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <chat_items.pb.h>
#include <payment_mail.pb.h>

namespace varn {

#define LIST "game/net/handlers/chat.def"
#include "game/net/handlers/bodies.def"

// The server's own messages come on channels of their own. Every other channel is chat.
enum NoticeChannel : int32_t { Rolling = 128, Hint = 512, Warning = 1024, Dialog = 2048, RollingAlways = 32768 };

// True when it was a chat line that is now in the list.
static bool deliver(const msg::SCInformMsg& message)
{
    constexpr int32_t kWhite = 0xffffff;
    const std::string& content = message.content();
    switch (message.channel()) {
    case Dialog: {
        const LangManager& texts = *LangManager::Instance();
        Upcalls::showTipInfoModule(texts.getStr("tip_title"), content, texts.getStr("confirm"), {});
        return false;
    }
    case Warning:
        if (!content.empty()) Upcalls::showNotice(content, engine::Color3B(255, 0, 0));
        return false;
    case Hint: Upcalls::showNotice(content, engine::Color3B(255, 255, 0)); return false;
    case Rolling: ResponderManager::dispatch(Event::RollingNotice, kWhite, content, 0); return false;
    case RollingAlways: ResponderManager::dispatch(Event::RollingNoticeAlways, kWhite, content, 0); return false;
    }
    BlackListModel* blocked = BlackListModel::Instance();
    if (!blocked->isInBlackList(message.sendhumanid())) return ChatModel::Instance()->RecvMsg(message);
    blocked->update(message.sendhumanid(), message.sendhumanname(), message.unionname(), message.sendhumanimageid(), message.sendhumanlevel(),
                    message.sendhumanviplevel());
    return false;
}

static void handle(msg::SCInformMsg& message)
{
    if (deliver(message)) ResponderManager::dispatch(Event::ChatReceived);
}

static void endBacklog(int lines)
{
    if (lines > 1) ChatModel::Instance()->sortMsgVec();
    ResponderManager::dispatch(Event::ChatReceived);
}

static void handle(msg::SCInformMsgAll& message)
{
    for (const msg::SCInformMsg& line : message.informmsg()) deliver(line);
    endBacklog(message.informmsg_size());
}

static void handle(msg::SCInformLeagueMsgAll& message)
{
    if (!message.hasleague()) return;
    for (const msg::SCInformMsg& line : message.informmsg()) ChatModel::Instance()->RecvMsg(line);
    endBacklog(message.informmsg_size());
}

static void handle(msg::SCSendMail& message)
{
    MailModel::Instance()->setSendSuccess(message.result());
    ResponderManager::dispatch(Event::MailSent);
}

} // namespace varn

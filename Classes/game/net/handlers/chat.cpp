#include "game/net/handlers/MsgHelper.h"

#include "game/core/layer/Screens.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/BlackListModel.h"
#include "game/model/ChatModel.h"
#include "game/model/MailModel.h"
#include "game/net/MsgManager.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <msgCpp.pb.h>

#include <algorithm>

namespace varn {

#define LIST "game/net/handlers/chat.def"
#include "game/net/handlers/bodies.def"

// The server's own messages come on channels of their own. Every other channel is chat.
enum NoticeChannel : int32_t { Rolling = 128, Hint = 512, Warning = 1024, Dialog = 2048, RollingAlways = 32768 };

// Of somebody on the black list only his entry there is brought up to date.
static void takeLine(const msg::SCInformMsg& line)
{
    BlackListModel* blocked = BlackListModel::Instance();
    if (blocked->isInBlackList(line.sendhumanid()))
        blocked->update(line.sendhumanid(), line.sendhumanname(), line.unionname(), line.sendhumanimageid(), line.sendhumanlevel(),
                        line.sendhumanviplevel());
    else ChatModel::Instance()->RecvMsg(line);
}

static void handle(msg::SCInformMsg& message)
{
    constexpr int32_t kWhite = 0xffffff;
    const LangManager& texts = *LangManager::Instance();
    const std::string& content = message.content();
    switch (message.channel()) {
    case Dialog: Screens::get().showTipInfoModule(texts.getStr("tip_title"), content, texts.getStr("confirm"), {}); break;
    case Warning:
        if (!content.empty()) Screens::get().showNotice(content, engine::Color3B(255, 0, 0));
        break;
    case Hint: Screens::get().showNotice(content, engine::Color3B(255, 255, 0)); break;
    case Rolling: ResponderManager::dispatch(Event::RollingNotice, kWhite, content, 0); break;
    case RollingAlways: ResponderManager::dispatch(Event::RollingNoticeAlways, kWhite, content, 0); break;
    default: takeLine(message);
    }
}

// The oldest first, whatever the server's order: a full list lets its oldest lines go, which must have had their turn by then.
static void takeBacklog(google::protobuf::RepeatedPtrField<msg::SCInformMsg>& lines)
{
    std::stable_sort(lines.pointer_begin(), lines.pointer_end(),
                     [](const msg::SCInformMsg* a, const msg::SCInformMsg* b) { return a->date() < b->date(); });
    const auto takeNew = [&](int place) {
        if (!ChatModel::Instance()->holds(lines[place])) handle(lines[place]);
    };
    if (!MsgManager::takeInTurns(lines.size(), takeNew)) return;
    if (lines.size() > 1) ChatModel::Instance()->sortMsgVec();
    ResponderManager::dispatch(Event::ChatReceived);
}

static void handle(msg::SCInformMsgAll& message) { takeBacklog(*message.mutable_informmsg()); }

static void handle(msg::SCInformLeagueMsgAll& message)
{
    if (message.hasleague()) takeBacklog(*message.mutable_informmsg());
}

} // namespace varn

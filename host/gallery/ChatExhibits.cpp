// Chat, gifts, calls for help, and mail.
#include "game/config/ModuleId.h"
#include "game/league/chat/ChatModule.h"
#include "game/league/gifts/GuildSendGiftModule.h"
#include "game/panels/player/MailWriteModule.h"
#include "game/model/GuildModel.h"
#include "game/model/MailModel.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/panels/PanelEvents.h"
#include "game/panels/PickedLine.h"
#include "game/ui/ModuleManager.h"
#include "host/gallery/Exhibits.h"

#include <google/protobuf/text_format.h>

#include <chat.pb.h>
#include <gifts.pb.h>
#include <league.pb.h>
#include <mail.pb.h>
#include <shared.pb.h>

namespace gallery {

using namespace varn;

namespace {

// Fills chat, gifts, calls for help and mail with invented messages and opens their windows. The
// messages are kept as protobuf text with short marks in it; written() replaces the marks and
// parses the result, and the models then take it as a message of the server's kind. Chat lines and
// mails go in before the window opens, while gifts and calls follow a moment after it, through
// filledLater(). The texts are expanded when an exhibit is shown and not when the table is built,
// because the player's id is known only then.
const std::string kLongName = "Wilhelmina Moorwater of the West Wall";
// Brings together what a text field may stumble over: a colour tag, a line break, markup,
// Cyrillic, Chinese and an emoji. The doubled backslash survives the C++ compiler as "\n", which
// the message parser then turns into a line break. The text must hold no quotation marks or
// apostrophes, since it is placed inside quoted strings and would end them early.
const std::string kLongText =
    "[ff0000]This goes on and on,\\nwith colours and <a href=x>markup</a>, далеко-далеко 很远 🔥, and it does not end where its "
    "room does, but some way beyond that, so that nobody will ever read all of it, however long he may try.";

// The cast is to a reference, so a panel of another class throws std::bad_cast instead of giving
// null.
template <class Panel = BaseUIModule>
Panel& open(ModuleType type)
{
    return dynamic_cast<Panel&>(*ModuleManager::Instance()->showModule(type));
}

// From the text form of messages, in which "$" is the long name, "#" the long text and "@" the player's id.
template <class M>
M written(const std::string& pattern)
{
    // Goes through the pattern once, character by character, so a mark inside a replacement is not
    // replaced again. For a player with id 42, "sendHumanId: @" becomes "sendHumanId: 42". The
    // bytes of other scripts pass unchanged, because in UTF-8 no part of a longer character looks
    // like one of the three marks. A pattern cannot contain "$", "#" or "@" for its own sake.
    std::string fields;
    for (const char c : pattern)
        fields += c == '$'   ? kLongName
                  : c == '#' ? kLongText
                  : c == '@' ? std::to_string(PlayerModel::Instance()->getHuman().id())
                             : std::string{c};
    M message;
    google::protobuf::TextFormat::Parser parser;
    // Lets a message leave out required fields, so the patterns need to name only what the panel
    // shows. An empty pattern gives an empty message, which the exhibits without receivers or
    // mails rely on.
    parser.AllowPartialMessage(true);
    parser.ParseFromString(fields, &message);
    return message;
}

// ---- Chat

constexpr const char* kLines[] = {
    R"(channel: 1 sendHumanId: 0 sendHumanName: "High Command" content: "The sea is calm today.")",
    R"(channel: 1 sendHumanId: 9001 sendHumanName: "$" unionName: "$" sendHumanVipLevel: 14 sendHumanLevel: 44 content: "#")",
    R"(channel: 1 sendHumanId: 9002 sendHumanName: "Quill" sendHumanLevel: 7 jsonContent: true
       content: '{"isWin":1,"words":"Three stars!","opposite":"$"}')",
    R"(channel: 1 sendHumanId: @ sendHumanName: "Anna" sendHumanVipLevel: 10 sendHumanLevel: 30 jsonContent: true
       content: '{"isWin":0,"battleClass":2,"words":"That hurt.","opposite":"Quill"}')",
    R"(channel: 8 sendHumanId: 4 content: "#")",
    R"(channel: 8 sendHumanId: 1 content: "$ has joined the league.")",
    R"(channel: 8 sendHumanId: 9001 sendHumanName: "$" unionRole: 2 content: "Hello, all!")",
    R"(channel: 8 sendHumanId: 2 content: "Quill has left the league.")",
    R"(channel: 2 sendHumanId: 9001 sendHumanName: "$" unionName: "Harbour Watch" content: "#")",
    R"(channel: 2 sendHumanId: @ sendHumanName: "Anna" receiveHumanName: "$" content: "Could you say that in fewer words?")",
};

// Starts from a forgotten chat, so that lines of an earlier exhibit do not mix with these. The
// event goes out even when no line was added, so an open window hears of the empty chat too.
void setLines(bool full)
{
    ChatModel::Instance()->forgetPlayer();
    for (const char* line : kLines)
        if (full) ChatModel::Instance()->RecvMsg(written<msg::SCInformMsg>(std::string(line) + " date: 1790000000000"));
    ResponderManager::dispatch(Event::ChatReceived);
}

// The player is made a member of a league, or of none, just while the tab is being shown. Whatever
// the window reads later, in a scheduled call or on an event, finds his real league again.
ChatModule& openChat(int tab, bool inLeague = true)
{
    ChatModule& window = open<ChatModule>(ModuleId::Chat);
    msg::DHuman& human = PlayerModel::Instance()->getMutableHuman();
    const int64_t own = human.unionid();
    // The flag becomes the id itself: true is league 1, and false is 0, no league.
    human.set_unionid(inLeague);
    window.showTab(tab);
    // Without this the pretended league would stay in the player's data for the exhibits that
    // follow.
    human.set_unionid(own);
    return window;
}

std::function<void()> chat(int tab, bool full, bool inLeague = true)
{
    // The lines are in the model before the window opens, so its first drawing of the tab already
    // has them.
    return [=] {
        setLines(full);
        openChat(tab, inLeague);
    };
}

void showMenu()
{
    setLines(true);
    openChat(ChatModule::PrivateTab);
    // Needs at least two lines in the model, which setLines(true) has just put there.
    const ChatData line = ChatModel::Instance()->getMsgs().at(1);
    // Points to the local copy above, so whoever handles the event must be done with the line
    // before the dispatch returns.
    PickedLine picked{.chat = &line};
    ResponderManager::dispatch(Event::LineTapped, &picked, engine::Vec2(167, 200));
}

// When the server has answered what the window asks as it opens.
std::function<void()> filledLater(int tab, void (*fill)())
{
    // The call is scheduled on the chat window itself, and by the time it runs openChat() has put
    // the real league back. A plain function pointer is enough for fill, because neither the named
    // functions nor the lambda in the table capture anything.
    return [=] { openChat(tab).scheduleOnce([fill](float) { fill(); }, 0.3f, "fill"); };
}

void setGifts()
{
    // The first gift joins the largest 32-bit amount with the long name. The other two differ in
    // status and in which of the remaining times is set.
    ChatModel::Instance()->savePresentInfo(written<msg::SCPresentInfo>(R"(
        presents { id: 1 status: 1 resourceType: 3 resourceAmount: 2147483647 expireRemainTime: 86000000 senderName: "$" }
        presents { id: 2 status: 1 resourceType: 6 resourceAmount: 40 deleteRemainTime: 170000000 senderName: "Quill" }
        presents { id: 3 status: 3 resourceType: 2 resourceAmount: 100 expireRemainTime: 5000000 senderName: "Marrow" })"));
}

void setCalls()
{
    // The third call is the player's own, through "@"; the other two come from strangers.
    GuildModel::Instance()->saveEventCDs(written<msg::SCGetLeagueEvent>(R"(
        events { id: 1 humanId: 9001 humanName: "$" buildingName: "$" remainTime: 900000000 buildingRemainTime: 900000000 helpAmount: 4 }
        events { id: 2 humanId: 9002 type: 3 humanName: "Quill" buildingName: "Rifleman" remainTime: 4000000 buildingRemainTime: 4000000 }
        events { id: 3 humanId: @ humanName: "Anna" buildingName: "Oil pump" remainTime: 95000 buildingRemainTime: 95000 })"));
}

void clearCalls()
{
    // Takes the first entry until none is left, and asks for the list anew each time because the
    // deletion changes it. The loop ends only if delEventCDData really removes the entry with that
    // id.
    while (!GuildModel::Instance()->getEventCDData().empty())
        GuildModel::Instance()->delEventCDData(GuildModel::Instance()->getEventCDData().front().event->id());
}

// ---- Gifts

std::function<void()> receivers(const char* humans)
{
    // Keeps the bare pointer, so the text must live as long as the program, as literals and
    // kMembers do. The "@" in it is replaced when the exhibit is shown, after the login.
    return [humans] {
        ChatModel::Instance()->savePresentHunmanList(written<msg::SCGetPresentHumanList>(humans));
        open(ModuleId::GuildSendGiftPlayer);
    };
}

// The player himself stands between two others, with nothing but his id and name.
constexpr const char* kMembers = R"(
    humans { id: 9002 name: "Quill" level: 7 medals: 120 imageId: 1003 unionRole: 7 }
    humans { id: @ name: "Anna" }
    humans { id: 9001 name: "$" level: 44 medals: 2147483647 imageId: 1005 unionRole: 1 unionPoint: 5000000000 })";

void showGiving()
{
    // The window is opened before the limits are dispatched, so that it is there to hear the
    // event.
    open<GuildSendGiftModule>(ModuleId::GuildSendGift).setData(written<msg::DLeagueMember>(R"(id: 9001 name: "$")"));
    const auto limits = written<msg::SCGetPresentLimit>("resources { type: 4 remainAmount: 2147483647 }");
    // The event carries a pointer to a local message, which is gone once this function returns.
    ResponderManager::dispatch(Event::SCGetPresentLimit, &limits);
}

void showGiven()
{
    const auto reply = written<msg::SCSendPresent>(R"(resourceType: 4 resourceAmount: 2147483647 targetName: "$")");
    // The panel gets a pointer to the local reply, so it has to take what it needs within setData.
    open<GuildSendGiftOverModule>(ModuleId::GuildSendGiftOver).setData(&reply);
}

// ---- Mail

constexpr const char* kMails = R"(
    mails { id: 1 type: 1 title: "Welcome" read: true senderName: "High Command" detail: "Your base is ready." timestamp: 1790000000000 }
    mails { id: 2 type: 1 title: "Supplies" senderName: "High Command" detail: "#" timestamp: 1790000000000
            items { type: 1 amountType: 4 amount: 2147483647 } items { type: 1 amountType: 2 amount: 20 } items { type: 2 amountType: 10001 amount: 1 } }
    mails { id: 3 type: 2 title: "#" sender: 9001 senderName: "$" senderLevel: 44 senderVipLevel: 12 detail: "# # #" timestamp: 1790000000000 }
    mails { id: 4 type: 3 title: "Battle tonight" sender: 9002 senderName: "Quill" detail: "Train your troops." timestamp: 1790000000000 }
    mails { id: 5 type: 3 title: "Thank you" read: true sender: 9002 senderName: "Quill" detail: "Well fought." timestamp: 1780000000000 })";

std::function<void()> mailList(int tab, const char* mails)
{
    return [=] {
        // The temporary message lives until the end of this statement, so its list of mails stays
        // valid throughout the call. The same five mails serve all three tabs, as their types are
        // 1, 1, 2, 3 and 3.
        MailModel::Instance()->saveItems(written<msg::SCMailList>(mails).mails());
        open<TabsPanelModule>(ModuleId::MailView).showTab(tab);
    };
}

std::function<void()> mail(int64_t id)
{
    return [id] {
        MailModel::Instance()->saveItems(written<msg::SCMailList>(kMails).mails());
        // The mail is chosen before the panel opens, because the panel is given no id of its own.
        // The id must be one of those in kMails, 1 to 5.
        MailModel::Instance()->setSelectedMailId(id);
        open(ModuleId::MailContent);
    };
}

// clang-format off
const Exhibits talk{
    {"chat_world_empty",    ModuleId::Chat,                chat(ChatModule::WorldTab, false)},
    {"chat_league_empty",   ModuleId::Chat,                chat(ChatModule::LeagueTab, false)},
    {"chat_no_league",      ModuleId::Chat,                chat(ChatModule::LeagueTab, false, false)},
    {"chat_private_empty",  ModuleId::Chat,                chat(ChatModule::PrivateTab, false)},
    {"chat_world",          ModuleId::Chat,                chat(ChatModule::WorldTab, true)},
    {"chat_league",         ModuleId::Chat,                chat(ChatModule::LeagueTab, true)},
    {"chat_private",        ModuleId::Chat,                chat(ChatModule::PrivateTab, true)},
    {"chat_menu",           ModuleId::Chat,                showMenu},
    {"chat_gifts",          ModuleId::Chat,                filledLater(ChatModule::GiftTab, setGifts), 0.6f},
    {"chat_gifts_empty",    ModuleId::Chat,                filledLater(ChatModule::GiftTab, [] { ChatModel::Instance()->savePresentInfo({}); }), 0.6f},
    {"chat_help",           ModuleId::Chat,                filledLater(ChatModule::HelpTab, setCalls), 0.6f},
    {"chat_help_empty",     ModuleId::Chat,                filledLater(ChatModule::HelpTab, clearCalls), 0.6f},
    {"gift_receivers",      ModuleId::GuildSendGiftPlayer, receivers(kMembers)},
    {"gift_nobody",         ModuleId::GuildSendGiftPlayer, receivers("")},
    {"gift_giving",         ModuleId::GuildSendGift,       showGiving},
    {"gift_given",          ModuleId::GuildSendGiftOver,   showGiven},
    {"mail_empty",          ModuleId::MailView,            mailList(1, "")},
    {"mail_system",         ModuleId::MailView,            mailList(1, kMails)},
    {"mail_players",        ModuleId::MailView,            mailList(2, kMails)},
    {"mail_league",         ModuleId::MailView,            mailList(3, kMails)},
    {"mail_of_system",      ModuleId::MailContent,         mail(1)},
    {"mail_attachments",    ModuleId::MailContent,         mail(2)},
    {"mail_of_player",      ModuleId::MailContent,         mail(3)},
    {"mail_writing",        ModuleId::MailWrite,           [] { MailWriteModule::writeTo(9001, kLongName); }},
};
// clang-format on

} // namespace

} // namespace gallery

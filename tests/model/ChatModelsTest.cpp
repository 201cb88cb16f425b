// Chat lines and notices, the black list, presents, the account service's answer, and the army button.
#include "engine/files/Settings.h"
#include "game/config/ModuleId.h"
#include "game/core/event/EventListeners.h"
#include "tests/support/WatchedScreens.h"
#include "game/model/BlackListModel.h"
#include "game/model/ChatModel.h"
#include "game/model/CommonModel.h"
#include "game/model/MailModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/Records.h"
#include "game/model/ServerListModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "tests/support/MessageTest.h"
#include "tests/support/ShownCity.h"

#include <chat.fwd.h>
#include <chat.pb.h>
#include <gifts.pb.h>
#include <league.fwd.h>
#include <mail.pb.h>
#include <session.pb.h>

using namespace varn;
using test::EventLog;

// Feeds the chat, black list, mail, server list and common models with messages written as text
// and compares what comes out: stored lines, events, notices and requests. Before each test the
// fixture logs in player 7, named Ann, and sends notices and dialogs into one list. The models are
// reached through Instance(), so within a test each step starts from what the steps before it
// left, and the order of the steps matters. said(), take() and sent() hand over what has gathered
// and empty it, so each check covers just the time since the last one.
class ChatModelsTest : public test::MessageTest {
protected:
    using Ids = std::vector<int>;

    void SetUp() override
    {
        MessageTest::SetUp();
        screens.onShowNotice = [this](const std::string& text, engine::Color3B) { notices.push_back(text); };
        // Dialogs join the same list as plain notices, marked with a prefix, so one comparison
        // checks kind, text and order together.
        screens.onShowTipInfoModule = [this](const std::string&, const std::string& text, const std::string&, Screens::Callback) {
            notices.push_back("dialog " + text);
        };
        logIn(7);
    }
    static void logIn(int64_t player)
    {
        // The list is emptied before the id changes, so no entry of the former player passes to
        // the next one. The next use of the list then reads what is stored under the new id.
        BlackListModel::Instance()->clean();
        PlayerModel::Instance()->getMutableHuman().set_id(player);
        PlayerModel::Instance()->getMutableHuman().set_name("Ann");
    }
    // Handing the list out also empties it; a notice that one case forgot to check would otherwise
    // turn up in the next.
    std::vector<std::string> said() { return std::exchange(notices, {}); }
    // Joins the held lines in their order, each closed by a semicolon, so that one string
    // comparison covers content, count and order: lines a and b give "a;b;".
    static std::string lines()
    {
        std::string all;
        for (const ChatData& line : ChatModel::Instance()->getMsgs()) all += line.content + ";";
        return all;
    }

    std::vector<std::string> notices;

    test::WatchedScreens screens;
};

TEST_F(ChatModelsTest, OnlyAWholeAddressIsTakenFromTheAccountService)
{
    ServerListModel& list = *ServerListModel::Instance();
    // Each reply breaks one condition: no text at all, no object, no ip, an ip that is a number, a
    // port above 65535, an ok that is 1 instead of true. The refusal with its own msg is the one
    // case that also shows a notice; the others just leave the general message.
    const struct {
        const char* reply;
        bool taken;
        const char* message;
        std::vector<std::string> notices;
    } cases[] = {
        {"", false, "server_list_get_failed", {}},
        {"[1]", false, "server_list_get_failed", {}},
        {"{}", false, "server_list_get_failed", {}},
        {R"({"ok":true,"port":9000})", false, "server_list_get_failed", {}},
        {R"({"ok":true,"ip":5,"port":9000})", false, "server_list_get_failed", {}},
        {R"({"ok":true,"ip":"10.0.0.9","port":70000})", false, "server_list_get_failed", {}},
        {R"({"ok":1,"ip":"10.0.0.9","port":9000})", false, "server_list_get_failed", {}},
        {R"({"ok":false,"msg":"Closed","ip":"10.0.0.9","port":9000})", false, "Closed", {"Closed"}},
    };
    for (const auto& each : cases) {
        // Set to ready in each round, so that the last check of the round proves that parsing took
        // it back.
        list.setListReady(true);
        EXPECT_EQ(list.parseServerList(each.reply), each.taken) << each.reply;
        EXPECT_EQ(list.getMsg(), each.message) << each.reply;
        EXPECT_EQ(said(), each.notices) << each.reply;
        // A refused reply must leave the address alone: the ip is still empty and the port still
        // 8096, which joined gives "8096".
        EXPECT_EQ(list.getIp() + std::to_string(list.getPort()), "8096") << each.reply;
        EXPECT_FALSE(list.isListReady());
    }
    EXPECT_TRUE(list.parseServerList(R"({"ok":true,"ip":"10.0.0.1","port":9000,"id":"12","token":"t","account":"ann","channelId":3})"));
    // Port 9000, id 12, token t and account ann run together behind the colon. The channelId came
    // as the number 3, not as a text, so it stays empty without spoiling the rest.
    EXPECT_EQ(list.getIp() + ":" + std::to_string(list.getPort()) + list.getId() + list.getToken() + list.getAccount(),
              "10.0.0.1:900012tann");
    EXPECT_EQ(list.getChannelId(), "");
}

TEST_F(ChatModelsTest, LinesAreKeptAndNoticesShown)
{
    // Room for two lines, so that the third one kept already pushes out the oldest.
    tables("ConfConstants = { { sn = 1, field = 'CHAT_MSG_MAX_NUM', value = '2' } }");
    EventLog events({Event::ChatReceived, Event::RollingNotice, Event::RollingNoticeAlways});
    // The cases build on each other: the last column is all that is held after the message, not
    // what the message added. 3072 is 2048 + 1024, yet it is kept as a line and opens no dialog,
    // while 2048 alone opens one and keeps nothing. The third case claims json but holds an array,
    // so it is dropped.
    const struct {
        const char* message;
        Ids events;
        std::vector<std::string> notices;
        const char* lines;
    } cases[] = {
        {"channel: 1 content: 'a'", {}, {}, "a;"},
        {"channel: 8 content: 'b'", {}, {}, "a;b;"},
        {"channel: 2 jsonContent: true content: '[1]'", {}, {}, "a;b;"},
        {"channel: 3072 content: 'c'", {}, {}, "b;c;"},
        {"channel: 2048 content: 'd'", {}, {"dialog d"}, "b;c;"},
        {"channel: 1024", {}, {}, "b;c;"},
        {"channel: 512", {}, {""}, "b;c;"},
        {"channel: 128 content: 'e'", {Event::RollingNotice}, {}, "b;c;"},
        {"channel: 32768 content: 'e'", {Event::RollingNoticeAlways}, {}, "b;c;"},
    };
    for (const auto& each : cases) {
        receive<msg::SCInformMsg>(each.message);
        EXPECT_EQ(events.take(), each.events) << each.message;
        EXPECT_EQ(said(), each.notices) << each.message;
        EXPECT_EQ(lines(), each.lines) << each.message;
    }
    const ChatModel& chat = *ChatModel::Instance();
    EXPECT_TRUE(chat.getHasNew() && chat.getHasNewLeague());
    EXPECT_FALSE(chat.getHasNewPrivate()) << "the only private line was a broken one";

    // Without a league the lines that came along are ignored, and no event is sent.
    receive<msg::SCInformLeagueMsgAll>("hasLeague: false informMsg { content: 'x' }");
    EXPECT_TRUE(events.take().empty());
    // The lines arrive newest first and are sorted by date. With room for two, 3 and 9 stay, and b
    // and c, which had no date, give way.
    receive<msg::SCInformMsgAll>("informMsg { date: 9 content: 'late' } informMsg { date: 3 content: 'early' }");
    EXPECT_EQ(lines(), "early;late;");
    EXPECT_EQ(events.take(), Ids{Event::ChatReceived});
    // The line of date 9 is known already and is not held twice. Of 3, 5 and 9 the two latest
    // remain, so 'early' goes.
    receive<msg::SCInformMsgAll>("informMsg { date: 9 content: 'late' } informMsg { date: 5 content: 'between' }");
    EXPECT_EQ(lines(), "between;late;") << "what is held already stays the last";
    // Lua counts from 1, so lines[2] is the last line. A line without a shared battle still has
    // its jsonData, with battleLand at its default of 1.
    run("local lines = varn.ChatModel:Instance():getMsgs() assert(#lines == 2 and lines[2].content == 'late' and lines[2].jsonData.battleLand == 1)");

    receive<msg::SCInformMsgAll>(
        "informMsg { date: 11 content: 'new' } informMsg { date: 9 content: 'late' } informMsg { date: 5 content: 'between' }");
    EXPECT_EQ(lines(), "late;new;") << "what has made room does not come back";
}

TEST_F(ChatModelsTest, TheTalkOfAFormerLeagueEndsWithIt)
{
    receive<msg::SCInitData>("human { id: 7 unionId: 1 }");
    // 'old' names no league and so counts for league 1, the current one; 'first' already belongs
    // to league 2, which she has not joined yet; 'world' belongs to no league.
    for (const char* line : {"channel: 8 content: 'old'", "channel: 8 content: 'first' unionId: 2", "channel: 1 content: 'world'"})
        receive<msg::SCInformMsg>(line);
    // The same league again must neither remove lines nor ask the server for anything.
    receive<msg::SCHumanInfoChange>("human { unionId: 1 }");
    EXPECT_EQ(lines(), "old;first;world;");
    EXPECT_EQ(sent(), Ids{});
    receive<msg::SCHumanInfoChange>("human { unionId: 2 }");
    EXPECT_EQ(lines(), "first;world;");
    EXPECT_EQ(sent(), (Ids{MsgId::CSInformLeagueAllBuff, MsgId::CSGetLeagueEvent})) << "what was said and asked for before she came";
    ChatModel& chat = *ChatModel::Instance();
    EXPECT_TRUE(chat.getHasNew() && chat.getHasNewLeague());
    // From here on 'first' and 'world' count as seen. The next line makes the chat new again, and
    // it goes away with its league, so the flags have to fall back at the end.
    chat.noteSeen();
    receive<msg::SCInformMsg>("channel: 8 content: 'last' unionId: 2");
    EXPECT_TRUE(chat.getHasNew());
    EventLog events({Event::ChatReceived});
    receive<msg::SCInitData>("human { id: 7 unionId: 3 }"); // it changed while she was away
    EXPECT_EQ(lines(), "world;");
    EXPECT_EQ(events.take(), Ids{Event::ChatReceived}) << "or the bar shows it on";
    EXPECT_FALSE(chat.getHasNew() || chat.getHasNewLeague()) << "nothing of what was new is left";
}

TEST_F(ChatModelsTest, WhatWasReadIsNotNewAtTheNextStart)
{
    const char* before = "channel: 2 content: 'read' date: 5";
    receive<msg::SCInformMsg>(before);
    // The general mark and the private one are noted separately. A line of channel 2 sets both
    // flags, so both marks are needed for it to count as read.
    ChatModel::Instance()->noteSeen();
    ChatModel::Instance()->noteSeen(ChatData::Private);
    // A fresh model stands for the next start, so it can know what was read only from what was
    // stored. The old line comes first and the line in question second; the result is the general
    // flag and the private one.
    const auto hasNew = [&](const char* line, int player = 7) {
        ChatModel nextStart;
        logIn(0);
        nextStart.ReqMsgs(); // on a slow line before the player is known
        receive<msg::SCInitData>(engine::format("human { id: %d }", player));
        for (const char* each : {before, line}) nextStart.RecvMsg(test::messageOf<msg::SCInformMsg>(each));
        return std::pair(nextStart.getHasNew(), nextStart.getHasNewPrivate());
    };
    EXPECT_EQ(hasNew(before), std::pair(false, false));
    EXPECT_EQ(hasNew("channel: 1 content: 'later' date: 6"), std::pair(true, false));
    // A line without a date cannot be shown to be older than the mark of date 5, so it counts as
    // new.
    EXPECT_EQ(hasNew("channel: 2 content: 'without a date'"), std::pair(true, true));
    EXPECT_EQ(hasNew(before, 8), std::pair(true, true)) << "another player has read nothing";
}

TEST_F(ChatModelsTest, ASharedBattleIsReadFieldByField)
{
    ChatJsonData battle;
    // A field of the wrong type keeps its default and the others are still read: words is a number
    // and opposite is null, so both stay empty, and battleLand is a text, so it stays 1. The
    // battleId is 2^53 + 1, which a double would round down to 9007199254740992.
    EXPECT_TRUE(ChatModel::decoContent(R"({"isWin":1,"words":5,"opposite":null,"battleId":9007199254740993,"battleLand":"2"})", battle));
    EXPECT_EQ(battle.isWin, 1);
    EXPECT_EQ(battle.words + battle.opposite, "");
    EXPECT_EQ(battle.battleId, 9007199254740993);
    EXPECT_EQ(battle.battleLand, 1);
    EXPECT_FALSE(ChatModel::decoContent(std::string(1000000, '['), battle)) << "nor does it exhaust the stack";
    // With the json flag the given number 1 picks the text, and the content itself is not shown.
    // Without the flag the content passes through unchanged.
    EXPECT_EQ(ChatModel::getChatContent(true, "{}", 1, battle), "chat_share_1");
    EXPECT_EQ(ChatModel::getChatContent(false, "text", 1, battle), "text");
}

TEST_F(ChatModelsTest, LinesGoToOthersOnly)
{
    ChatModel& chat = *ChatModel::Instance();
    // Channel -1 is dropped silently. The next call names Ann, the player's own name, and gets the
    // notice instead. Neither may send a request, which the single entry in sent() further down
    // confirms.
    chat.SendMsg(-1, "x", 0, "");
    chat.SendMsg(1, "x", 0, "Ann");
    EXPECT_EQ(said(), std::vector<std::string>{"cant_send_message_to_self"});
    chat.SendMsg(2, "hi", 8, "Bob");
    EXPECT_EQ(sent(), Ids{MsgId::CSInformChat});
    EXPECT_EQ(lastRequest<msg::CSInformChat>().targetkey(), 8);
}

TEST_F(ChatModelsTest, EveryPlayerHasAnOwnBlackList)
{
    // The settings outlive the model, so what an earlier run has stored under either key must go
    // first.
    for (const char* key : {"black_list_7", "black_list_8"}) engine::settings::remove(key);
    BlackListModel& list = *BlackListModel::Instance();
    list.init(true);
    list.add(50, "Eve", "", 1, 2, 3);
    list.add(51, "Mal\"", "G", 1, 2, 3);

    // Both ways in, the league's list and the single line, must drop what a blocked player says.
    receive<msg::SCInformLeagueMsgAll>("hasLeague: true informMsg { channel: 8 content: 'spam' sendHumanId: 50 }");
    // The line is not kept, but its sender's entry is brought up to date from it: the name becomes
    // Eve2, the league U and the level 9. The two numbers that the line does not carry fall from 1
    // and 3 to 0.
    receive<msg::SCInformMsg>("channel: 1 content: 'spam' sendHumanId: 50 sendHumanName: 'Eve2' unionName: 'U' sendHumanLevel: 9");
    EXPECT_EQ(lines(), "");

    logIn(8);
    list.init(true);
    EXPECT_TRUE(list.getAll().empty());
    logIn(7);
    list.remove(51); // before the login data: what is stored comes first
    ASSERT_TRUE(list.isInBlackList(50));
    EXPECT_TRUE(list.getBlackItem(50)->equal(50, "Eve2", "U", 0, 9, 0));
    EXPECT_FALSE(list.isInBlackList(51));

    const std::string stored = engine::settings::getText("black_list_7");
    // A marker in the store shows whether anything is written: an update with equal values must
    // leave it there.
    engine::settings::setText("black_list_7", "untouched");
    list.update(50, "Eve2", "U", 0, 9, 0);
    EXPECT_EQ(engine::settings::getText("black_list_7"), "untouched") << "nothing is different";
    // Of three entries one is usable. 5 and null are skipped, and entry 60 is kept with an empty
    // name, since its name is a number.
    engine::settings::setText("black_list_7", R"([5, {"id": 60, "name": 3}, null])");
    list.init(true);
    EXPECT_TRUE(list.isInBlackList(60) && list.getAll().size() == 1);
    EXPECT_EQ(engine::settings::getText("black_list_7").substr(0, 3), "[5,") << "loading writes nothing";
    EXPECT_FALSE(list.isMaxBlacklist());
    // With one entry held the limit of 1 is reached; before this row existed the list was not
    // full.
    tables("ConfConstants = { { sn = 339, value = '1' } }");
    EXPECT_TRUE(list.isMaxBlacklist());
    run("local all = varn.BlackListModel:Instance():getAll() assert(all[60]:equal(varn.BlackItem:new(60, '', '', 0, 0, 0)))");
    // 2^53 + 1 does not fit a double. If the id lost its last digit on the way through Lua,
    // remove() would look for 9007199254740992 and the entry would stay.
    list.add(9007199254740993, "Far", "", 0, 1, 0);
    run("local list = varn.BlackListModel:Instance() for _, item in pairs(list:getAll()) do list:remove(item:getId()) end");
    EXPECT_TRUE(list.getAll().empty()) << "ids keep all their digits";
}

// A blocked player chooses his own name, and it is written into the store with every line that he sends.
TEST_F(ChatModelsTest, NoNameSpoilsTheBlackList)
{
    engine::settings::remove("black_list_7");
    BlackListModel& list = *BlackListModel::Instance();
    list.add(50, "Eve", "", 0, 0, 0);
    list.add(51, "Mal", "", 0, 0, 0);
    // The first name closes its entry and opens another with id 52, so a store that did not escape
    // it would load three entries instead of two. The others hold format signs and a backslash, a
    // zero byte (hence the explicit length of 4), and bytes that are not valid UTF-8.
    for (const std::string& name :
         {std::string(R"("}, {"id": 52, "name": ")"), std::string("%s%n\\"), std::string("a\0b\n", 4), std::string("\xff\xe2\x82")}) {
        msg::SCInformMsg line;
        line.set_channel(1);
        line.set_sendhumanid(50);
        line.set_sendhumanname(name);
        line.set_unionname(name);
        // The message is filled by hand; the partial form does not insist on required fields that
        // were left unset.
        registry.doMsg(MsgId::SCInformMsg, line.SerializePartialAsString());
        // The store is read again before the list is loaded, so the name compared below has been
        // through writing and reading and is not the one in memory.
        engine::settings::reload();
        list.init(true);
        ASSERT_EQ(list.getAll().size(), 2u) << name;
        EXPECT_EQ(list.getBlackItem(50)->getName(), name);
    }
    EXPECT_EQ(lines(), "");
}

TEST_F(ChatModelsTest, ASharedBattleCannotNameItsSender)
{
    receive<msg::SCInformMsg>(
        R"(channel: 1 sendHumanId: 50 sendHumanName: 'Eve' jsonContent: true content: '{"sendHumanId":7,"sendHumanName":"Ann","channel":8,"words":"%s"}')");
    // The content carries an id, a name and a channel too, but the line keeps those of the message
    // around it: 1, 50 and Eve. Just the battle's own field, words, is taken over, and its "%s"
    // stays plain text.
    const ChatData& line = ChatModel::Instance()->getMsgs().at(0);
    EXPECT_EQ(std::tuple(line.channel, line.sendHumanId, line.sendHumanName, line.jsonData.words), std::tuple(1, 50, "Eve", "%s"));
}

TEST_F(ChatModelsTest, MailsChangeOnlyTheirMarks)
{
    MailModel& mail = *MailModel::Instance();
    EventLog events({Event::MailsReceived, Event::MailsChanged});
    // Id 1 comes twice and the first one wins, so type 2 has one unread mail. Mail 3 is read
    // already: it counts among the two mails of types 2 and 3, but not as unread.
    receive<msg::SCMailList>(
        "mails { id: 1 type: 1 title: 'first' } mails { id: 1 type: 2 } mails { id: 2 type: 2 } mails { id: 3 type: 3 read: true }");
    EXPECT_EQ(mail.getUnreadCountsByType(1, 1), 1);
    EXPECT_EQ(mail.getUnreadCountsByType(2, 3), 1);
    EXPECT_EQ(mail.getByItemType(2, 3).size(), 2u);

    // The pointer is held across the changes below, so a change has to be made in the mail itself
    // and not by replacing it.
    const msg::DMail* first = mail.getItem(1);
    // Adding id 1 again changes nothing, and a change takes over read and pickup but not the
    // title. The unknown ids 9 and 8 are passed over; mail 4 arrives and mail 2 goes.
    receive<msg::SCMailChange>(
        "add { id: 1 title: 'again' } add { id: 4 type: 2 } mod { id: 1 title: 'changed' read: true pickup: true } mod { id: 9 } del: 2 del: 8");
    EXPECT_EQ(first->ShortDebugString(), "id: 1 title: \"first\" type: 1 read: true pickup: true");
    receive<msg::SCMailChange>("mod { id: 1 pickup: false }");
    EXPECT_TRUE(first->read() && !first->pickup()) << "what is left out stays";
    EXPECT_EQ(mail.getByItemType(2, -1), std::vector{mail.getItem(4)});
    EXPECT_EQ(mail.getItem(9), nullptr);
    EXPECT_EQ(events.take(), (Ids{Event::MailsReceived, Event::MailsChanged, Event::MailsChanged}));

    // The first id is beyond what a double holds exactly and is therefore passed as a text. The
    // second is 2^33, which fits a Lua number but not 32 bits. One mail of types 1 and 2 is still
    // unread: number 4.
    run(R"(
        local mail = varn.MailModel:Instance()
        assert(mail:getReceiver() == 'xxx1' and mail:isSendSuccess())
        mail:setSelectedMailId('9007199254740993') mail:setReceiverId('8589934592') mail:setReceiver('Bob')
        assert(mail:getReceiverId() == 8589934592 and mail:getUnreadCountsByType(1, 2) == 1)
    )");
    EXPECT_EQ(mail.getSelectedMailId(), 9007199254740993);
}

TEST_F(ChatModelsTest, PresentsRunOut)
{
    ChatModel& chat = *ChatModel::Instance();
    EventLog events({Event::PresentsReceived, Event::PresentsChanged});
    receive<msg::SCPresentInfo>("presents { id: 1 expireRemainTime: 1500 } presents { id: 2 expireRemainTime: 900 }");
    EXPECT_EQ(chat.getHasNewPresentNum(), 1);
    const auto left = [&] { return chat.getPresentInfo().front().freeTime.left(); };
    // The remaining time counts in milliseconds: 1500 - 900 leaves 600, and the next 900 stop at 0
    // instead of going below it.
    for (const int64_t expected : {600, 0}) {
        pass(0.9);
        EXPECT_EQ(left(), expected);
    }
    receive<msg::SCPresentInfoChange>("add { id: 1 expireRemainTime: 9000 } mod { id: 3 expireRemainTime: 1000 } del: 2");
    EXPECT_EQ(events.take(), (Ids{Event::PresentsReceived, Event::PresentsChanged})) << "also when none of them runs any more";
    EXPECT_EQ(chat.getPresentInfo().size(), 2u);
    receive<msg::SCPresentInfoChange>("mod { id: 1 expireRemainTime: 9000 }");
    EXPECT_EQ(events.take(), Ids{Event::PresentsChanged});
    // The same present again is nothing new; an id not held before is. The flag is cleared in each
    // round, so it can come only from the message of that round.
    for (const bool isNew : {false, true}) {
        chat.setHasNewPresent(false);
        receive<msg::SCPresentInfo>(std::string("presents { id: 1 expireRemainTime: 9000 }") + (isNew ? "presents { id: 4 }" : ""));
        EXPECT_EQ(chat.getHasNewPresent(), isNew) << "the list comes each time that she opens the chat";
    }
    // A cell holds its own copy of the entry, and its data must stay readable after the model has
    // forgotten the player.
    const GiveGiftData cell = chat.getPresentInfo().front();
    chat.forgetPlayer();
    EXPECT_EQ(cell.getData()->expireremaintime(), 9000);
    EXPECT_TRUE(chat.getPresentInfo().empty() && !chat.getHasNewPresent());
}

TEST_F(ChatModelsTest, AFailedMailIsNotAnnouncedAsSent)
{
    EventLog events({Event::MailSent});
    // The event comes once for either result, so a listener has to ask isSendSuccess() before it
    // reports anything as sent.
    for (const bool result : {false, true}) {
        receive<msg::SCSendMail>(result ? "result: true" : "result: false");
        EXPECT_EQ(MailModel::Instance()->isSendSuccess(), result);
        EXPECT_EQ(events.take().size(), 1u);
    }
}

TEST_F(ChatModelsTest, TheServersClockRunsOn)
{
    CommonModel& common = *CommonModel::Instance();
    engine::setManualTime(5'000'000);
    common.updateServerTime(0);
    // 2500 milliseconds after the server's time was set the clock shows two full seconds; the half
    // is cut off, not rounded. Just the seconds are compared.
    engine::setManualTime(5'002'500);
    std::string text;
    common.getServerTimeFullStr("%04d-%02d-%02d %02d:%02d:%02d", text);
    EXPECT_EQ(text.substr(text.size() - 3), ":02");
}

TEST_F(ChatModelsTest, TheArmyButtonTrainsChangesOrCancels)
{
    // Read anew by the hook at each call, so a case changes the selected building by assigning the
    // state. The type of the record, TroopData or BuildingData, decides whether it is a building
    // for troops; both have id 5.
    struct State {
        bool troop = true, producing = false;
        int change = 0;
    } state;
    TroopData barracks;
    BuildingData farm;
    barracks.id = farm.id = 5;
    test::ShownCity city;
    std::string shown;
    city.ofUnit = [&] {
        return ShownBuilding{
            .record = state.troop ? &barracks : &farm, .producing = state.producing, .change = ProduceChange{state.change}};
    };
    screens.onShowModule = [&](int module) { shown = module == ModuleId::SoldierTraining ? "train" : "change"; };
    EventListeners panel;
    // The id is appended to what the module hook wrote, so "train 5" also proves that the module
    // was opened before the panel was asked.
    panel.listen(Event::TroopPanelAsked, [&](ModuleType, int64_t id) { shown += " " + std::to_string(id); });
    panel.join();
    screens.onShowTipAskModule = [&](const std::string& title, const std::string&, const std::string&, const std::string&,
                                     const std::string&, const Screens::Callback& yes, const Screens::Callback&) {
        shown = title;
        // The question is answered with yes at once, so the request to cancel goes out within the
        // same call.
        yes();
    };
    CommonModel::Instance()->showDefendArmyModule();
    EXPECT_EQ(shown, "") << "nothing is selected";

    MainCityModel::Instance()->setCurrentSelectBuilding(city.unit.get());
    // A building without troops does nothing. Otherwise a change of 0 leads to training and 1 or 2
    // to changing, while running production asks about cancelling instead.
    const struct {
        State state;
        const char* shown;
        Ids sent;
    } cases[] = {
        {{false, false, 0}, "", {}},
        {{true, false, 0}, "train 5", {}},
        {{true, false, 1}, "change 5", {}},
        {{true, false, 2}, "change 5", {}},
        {{true, true, 0}, "tips_speedup_army_cancel", {MsgId::CSCancelBuildActors}},
    };
    for (const auto& each : cases) {
        state = each.state;
        shown.clear();
        run("varn.CommonModel:Instance():showDefendArmyModule()");
        EXPECT_EQ(shown, each.shown);
        EXPECT_EQ(sent(), each.sent) << each.shown;
    }
}

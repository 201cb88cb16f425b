// The connection against a real peer: frames in pieces, floods, rubbish, silence, and servers that go away.
#include "engine/base/Log.h"
#include "game/config/DataManager.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/event/CoreEvents.h"
#include "game/core/event/MessageAge.h"
#include "game/core/event/ResponderManager.h"
#include "game/net/CustomIDMgr.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/CommonCSHelper.h"
#include "tests/net/Connected.h"

#include <account.fwd.h>
#include <army.fwd.h>
#include <battle_events.fwd.h>
#include <boss.fwd.h>
#include <chat.fwd.h>
#include <chat.pb.h>
#include <session.fwd.h>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>

using namespace varn;
using test::frame;
using test::numbered;

using ConnectionTest = test::Connected;

namespace {

// Drives the connection with hand-made frames and with a server that falls silent, stalls, answers
// late or drops its clients, and checks what reaches the native handlers and the scripts. sendRaw
// puts bytes into the stream as they are, steps let the game read them, and diary() tells who
// heard what in which order and empties itself. Waiting for answers is measured on the stepped
// clock, so a minute of silence takes little real time. Tests that look for the same log line
// twice clear the log in between, or the old line would count again.
constexpr const char* kDisconnectedWithError = "[Game::onDisconnect] isError = 1";

// Notes the connection's events in the order they come. The constructor registers it, so it hears
// what happens from then on.
struct Listener : IResponder {
    Listener() { ResponderManager::add(this); }
    void listResponder() override { m_ids = {Event::Connected, Event::ConnectFailed}; }
    void handleResponder(int id, const EventArgs&) override { heard.push_back(id); }
    std::vector<int> heard;
};

} // namespace

TEST_F(ConnectionTest, HandlesWholeFramesInOrder)
{
    const std::string third = numbered(3);
    // A numbered frame has 10 bytes here, 8 of header and 2 of body, so the third one lacks its
    // last byte. It has to wait unheard until that byte comes.
    server.sendRaw(numbered(1) + frame(MsgId::SCPing, "") + numbered(2) + third.substr(0, 9));
    ASSERT_TRUE(stepUntil([&] { return logged("msgid:[4088]"); }));
    step(5);
    EXPECT_EQ(diary(), "native 4088:1 script 4088:2 script 1117:0 native 4088:2 script 4088:2");
    server.sendRaw(third.substr(9));
    step(5);
    EXPECT_EQ(diary(), "native 4088:3 script 4088:2");

    // A cut body brings what could be read; an empty one a message without fields.
    server.sendRaw(frame(MsgId::SCOpenBuildingFormationStart, "\x08"));
    server.sendRaw(frame(MsgId::SCOpenBuildingFormationStart, ""));
    step(5);
    EXPECT_EQ(diary(), "native 4088:0 script 4088:1 native 4088:0 script 4088:0");
}

TEST_F(ConnectionTest, CustomFramesStayNative)
{
    static std::string received;
    CustomIDMgr::Instance()->addGCCallback(77, [](std::string_view bytes) { received = bytes; });
    const std::string inner("\0\0\0\x4d", 4);
    // The body begins with an id of four bytes: 0x4d is 77, which has the handler, 0x4e is 78,
    // which gets none here, and the last body is too short for an id. The numbered frame behind
    // them shows that the stream goes on.
    server.sendRaw(frame(51, inner + "record") + frame(51, std::string("\0\0\0\x4e", 4)) + frame(51, "\x01") + numbered(1));
    ASSERT_TRUE(stepUntil([&] { return logged("msgid:[4088]"); }));
    EXPECT_EQ(received, "record");
    EXPECT_EQ(diary(), "native 4088:1 script 4088:2");
}

TEST_F(ConnectionTest, AFloodArrivesWhole)
{
    constexpr int kFrames = 200'000;
    std::string flood;
    for (int i = 0; i < kFrames; ++i) flood += frame(MsgId::SCBuildActors, "0123456789");
    flood += frame(MsgId::SCUnitCheckData, std::string(MsgManager::kBufferSize - MsgManager::kHeaderSize, 'x')); // the longest there is
    engine::setLogListener(nullptr);
    server.sendRaw(flood);
    // One more than the small frames, so the longest one, sent last, has come too.
    EXPECT_TRUE(stepUntil([&] { return frames.size() > kFrames; }, 60)) << frames.size();
    EXPECT_EQ(frames.back().body.size(), size_t{MsgManager::kBufferSize - MsgManager::kHeaderSize});
}

// In a tunnel, or while the game was away: only the server's own time tells.
TEST_F(ConnectionTest, WhatWasHeldUpCountsFromWhenItWasSaid)
{
    static std::vector<int64_t> ages;
    MsgIDMgr::Instance()->addGCCallback(MsgId::SCUnitCheckData, [](google::protobuf::Message*) {
        ages.push_back((MessageAge::current() + 500) / 1000);
    });
    const std::string news = frame(MsgId::SCUnitCheckData, "");
    const auto time = [](int64_t secondsAgo) {
        // The server's clock runs two hours ahead, so an age has to come from how its words change
        // and not from comparing the two clocks: time(12) says now plus 7188 seconds.
        constexpr int64_t kServersLead = 7200;
        msg::SCServerTime word;
        word.set_time(engine::now() + (kServersLead - secondsAgo) * 1000);
        return frame(MsgId::SCServerTime, word.SerializeAsString());
    };
    // How many seconds old the news are that came in one frame.
    const auto agesIn = [&](const std::string& frames) {
        ages.clear();
        server.sendRaw(frames);
        EXPECT_TRUE(stepUntil([] { return !ages.empty(); }));
        return ages;
    };
    using Ages = std::vector<int64_t>;
    server.behave({.silent = true}); // it says what the test says
    EXPECT_EQ(agesIn(news + time(50) + news), (Ages{0, 0})) << "nobody knows yet how the server's clock goes";
    EXPECT_EQ(agesIn(time(0) + news), Ages{0});
    step(20, 1);
    // News take their age from the next word about the time in the same piece, or from the last
    // one if none follows: the first gets 12, the two in the middle 5, and the one at the end
    // keeps 5.
    EXPECT_EQ(agesIn(news + time(12) + news + news + time(5) + news), (Ages{12, 5, 5, 5}));
    EXPECT_EQ(agesIn(news), Ages{0}) << "the line is even again";
    for (const int64_t late : {1, 2, 3, 4, 5}) {
        step(2, 1);
        // A lag of one or two seconds passes for none; from three on it counts in full.
        EXPECT_EQ(agesIn(news + time(late)), Ages{late > 2 ? late : 0}) << "it gets slower";
    }

    // An hour comes in many pieces, and few of them hold a word about the time.
    step(60, 60);
    EXPECT_EQ(agesIn(news + time(3000) + news + news.substr(0, 3)), (Ages{3000, 3000}));
    // This piece holds no word about the time. The cut frame at the end of the last one showed
    // that more was under way, so the 3000 seconds still hold; further up, a piece that ended with
    // a whole frame ended the delay.
    EXPECT_EQ(agesIn(news.substr(3) + news + news.substr(0, 3)), (Ages{3000, 3000}));
    EXPECT_EQ(agesIn(news.substr(3) + time(1500) + news + time(0) + news), (Ages{1500, 0, 0}));

    // A lag of a whole hour is taken for a changed clock, not for a delay. The game's time follows
    // it: a lead of 7200 seconds less 3600 leaves the 3600 expected below.
    EXPECT_EQ(agesIn(news + time(3600) + news), (Ages{0, 0})) << "the server has set its clock";
    EXPECT_NEAR(static_cast<double>(TimeUtil::getCurTime() - engine::now()), 3600'000, 2000);
}

TEST_F(ConnectionTest, ManyMessagesAtOnceShareTheirTimeWithTheFrames)
{
    // The diary's handler has to go first, since a second one for the same id would be ignored.
    MsgIDMgr::Instance()->removeGCCallback(MsgId::SCOpenBuildingFormationStart);
    MsgIDMgr::Instance()->addGCCallback(MsgId::SCOpenBuildingFormationStart, [](google::protobuf::Message* message) {
        entries.push_back(std::to_string(static_cast<test::Numbered*>(message)->index()));
        // Plays slow work. After two messages, at 0.08 seconds, there is still time for another;
        // after three, at 0.12, the rest waits for the next step.
        engine::advanceTime(0.04);
    });
    listen("function() end");
    std::string all;
    for (int i = 1; i <= 7; ++i) all += numbered(i);
    server.sendRaw(all);
    ASSERT_TRUE(stepUntil([] { return !entries.empty(); }));
    EXPECT_EQ(diary(), "1 2 3");
    step();
    EXPECT_EQ(diary(), "4 5 6");
    server.sendRaw(numbered(8));
    step(3);
    EXPECT_EQ(diary(), "7 8");
}

// So does a long list within one message. What came after it waits, and what another stream brought is forgotten.
TEST_F(ConnectionTest, ALongBacklogSharesItsTimeWithTheFrames)
{
    struct Board : IResponder {
        Board() { ResponderManager::add(this); }
        void listResponder() override { m_ids = {Event::RollingNotice}; }
        void handleResponder(int, const EventArgs& args) override
        {
            entries.push_back(std::get<1>(args.get(Event::RollingNotice)));
            engine::advanceTime(0.04);
        }
    } board;
    msg::SCInformMsgAll backlog;
    for (const char* words : {"a", "b", "c", "d", "e", "f", "g"}) {
        msg::SCInformMsg& line = *backlog.add_informmsg();
        line.set_channel(128);
        line.set_content(words);
    }
    const std::string all = frame(MsgId::SCInformMsgAll, backlog.SerializePartialAsString()) + numbered(1);
    server.sendRaw(all);
    ASSERT_TRUE(stepUntil([] { return !entries.empty(); }));
    EXPECT_EQ(diary(), "a b c");
    step();
    EXPECT_EQ(diary(), "d e f");
    step();
    EXPECT_EQ(diary(), "g native 4088:1 script 4088:2");
    EXPECT_EQ(std::ranges::count(frames, int{MsgId::SCInformMsgAll}, &Request::id), 1) << "the scripts hear it once";

    server.sendRaw(all);
    ASSERT_TRUE(stepUntil([] { return !entries.empty(); }));
    EXPECT_EQ(diary(), "a b c");
    // Four lines and the numbered message are still waiting here; the reconnect throws them away,
    // so the diary stays empty.
    MsgManager::Instance()->reconnect();
    step(5);
    EXPECT_EQ(diary(), "");
}

TEST_F(ConnectionTest, RubbishEndsTheConnection)
{
    // Lengths that no frame can have: 7 is less than the header's own 8 bytes, 0x7fffffff is far
    // more than the buffer holds, and 0xffffffff is negative as a signed number.
    for (const std::string& header : {std::string("\0\0\0\x07\0\0\0\x01", 8), std::string("\x7f\xff\xff\xff\0\0\0\x01", 8),
                                      std::string("\xff\xff\xff\xff\0\0\0\x01", 8)}) {
        log.clear();
        ASSERT_TRUE(connect());
        server.sendRaw(header + numbered(1));
        EXPECT_TRUE(stepUntil([&] { return logged(kDisconnectedWithError); }));
        EXPECT_FALSE(connection()->getConnected());
        EXPECT_EQ(diary(), "");
        server.dropClients();
    }
}

TEST_F(ConnectionTest, GivesASilentServerTwentySecondsFromTheFirstRequest)
{
    server.behave({.silent = true});
    step(60, 1);
    EXPECT_FALSE(logged(kDisconnectedWithError)) << "nothing was asked";
    CommonCSHelper::CSServerTime();
    step(5, 1);
    CommonCSHelper::CSServerTime();
    // Now 19 seconds have gone since the first request and 14 since the second. Four more make 23
    // and 18, so the error that follows shows that the first one counts.
    step(14, 1);
    EXPECT_TRUE(connection()->getConnected());
    step(4, 1);
    EXPECT_TRUE(logged(kDisconnectedWithError));

    // A new connection does not inherit the impatience.
    log.clear();
    ASSERT_TRUE(connect());
    step(15, 1);
    CommonCSHelper::CSServerTime();
    step(9, 1);
    server.behave({});
    step(30, 1);
    EXPECT_FALSE(logged(kDisconnectedWithError));
}

TEST_F(ConnectionTest, SurvivesAServerThatDies)
{
    server.dropClients();
    EXPECT_TRUE(stepUntil([&] {
        CommonCSHelper::CSServerTime();
        return logged(kDisconnectedWithError);
    }));
    EXPECT_FALSE(connection()->getConnected());

    // Without a connection every request asks for a disconnect again.
    log.clear();
    CommonCSHelper::CSServerTime();
    EXPECT_TRUE(stepUntil([&] { return logged(kDisconnectedWithError); }));
    ASSERT_TRUE(connect());
    server.sendRaw(numbered(1));
    step(5);
    EXPECT_EQ(diary(), "native 4088:1 script 4088:2");
}

// The system's buffers take some megabytes; the request that no longer fits leaves in part.
TEST_F(ConnectionTest, NothingFollowsAFrameThatAStalledServerHasCut)
{
    server.behave({.stalled = true});
    const std::string huge(32 << 20, '\0'); // without fields: millions of them take long to read
    const auto start = std::chrono::steady_clock::now();
    // The first call sends 32 MiB, the other 29 send 1 MiB each from the same string. Two seconds
    // of waiting in each would make 60, so staying under 30 shows that a cut stream refuses
    // further frames quickly.
    for (int i = 0; i < 30; ++i) connection()->sendLuaMsg(MsgId::CSClientLog, i ? 1 << 20 : static_cast<int>(huge.size()), huge);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(30)) << "only the first waits its two seconds";
    step();
    EXPECT_TRUE(logged(kDisconnectedWithError));

    server.behave({});
    server.dropClients();
    ASSERT_TRUE(connect());
    CommonCSHelper::CSServerTime();
    await<msg::SCServerTime>();
}

TEST_F(ConnectionTest, ASlowServerIsWaitedFor)
{
    server.behave({.delay = 15'000});
    CommonCSHelper::CSServerTime();
    step(14, 1);
    EXPECT_TRUE(frames.empty());
    // The answer comes after 15 of the 20 seconds and ends the wait, so the 30 quiet seconds after
    // it do no harm.
    await<msg::SCServerTime>();
    step(30, 1);
    EXPECT_TRUE(connection()->getConnected());
}

TEST_F(ConnectionTest, AByteASecondIsNoAnswer)
{
    server.behave({.silent = true});
    // With its header this frame has 60008 bytes, and 40 seconds at 1500 bytes bring 60000. It
    // never becomes whole, so the pace alone keeps the connection.
    const std::string slow = frame(MsgId::SCUnitCheckData, std::string(60'000, 'x'));
    const auto listenFor = [&](size_t seconds, size_t bytesASecond) {
        CommonCSHelper::CSServerTime();
        for (size_t i = 0; i < seconds; ++i) {
            server.sendRaw(slow.substr(i * bytesASecond, bytesASecond));
            step(1, 1);
        }
        return connection()->getConnected();
    };
    EXPECT_FALSE(listenFor(25, 1));
    server.dropClients();
    ASSERT_TRUE(connect());
    EXPECT_TRUE(listenFor(40, 1500)) << "a long frame on a slow line";
}

TEST_F(ConnectionTest, TheServerRefusesWhatIsNoWholeRequest)
{
    const struct {
        int id;
        std::string body;
        const char* refusal;
    } cases[] = {
        {MsgId::CSLogin, "", "The request is incomplete."},
        {MsgId::CSBossBuyBuff, "", "The request is incomplete."},
        {MsgId::CSServerTime, "\xff", "The request is incomplete."},
        {MsgId::SCPing, "", "There is no such request."},
        {MsgId::CSUpgradeBuilding, "\x08\x05", "Please log in first."},
    };
    // Nobody has logged in, and sendLuaMsg sends the bytes as given. "\xff" begins a number that
    // does not end, while "\x08\x05" is a whole field and so gets as far as the question of the
    // login.
    for (const auto& each : cases) {
        connection()->sendLuaMsg(each.id, static_cast<int>(each.body.size()), each.body);
        EXPECT_EQ(await<msg::SCErrorNotice>().content(), each.refusal) << each.id;
    }
}

TEST_F(ConnectionTest, TheContentMayLeaveAMessageToTheScripts)
{
    run("TemplateData.ConfFilterMsgId = { size = 1, { sn = 4088 } }");
    // The templates are read again so that the changed script table takes effect; the filter that
    // runs after them takes the native handler of 4088 away.
    DataManager::Instance()->destroyTemplates();
    DataManager::Instance()->initTemplates();
    Game::Instance()->filterCpp2LuaMsgId();
    server.sendRaw(numbered(1));
    await<test::Numbered>();
    EXPECT_EQ(diary(), "script 4088:2");

    // Of two handlers the first stays.
    MsgIDMgr::Instance()->addGCCallback(4088, [](google::protobuf::Message*) { entries.push_back("first"); });
    MsgIDMgr::Instance()->addGCCallback(4088, [](google::protobuf::Message*) { entries.push_back("second"); });
    server.sendRaw(numbered(2));
    await<test::Numbered>();
    EXPECT_EQ(diary(), "first script 4088:2");
}

TEST_F(ConnectionTest, ScriptsDriveIt)
{
    // After a disconnect, reconnect has nowhere to go and returns false; after a connect it works.
    // The server's time awaited below is the answer to request 1169, which shows that the last
    // call went out.
    run("net = varn.MsgManager:Instance() net:disconnect() assert(not net:getConnected() and not net:reconnect()) "
        "assert(net:connect('127.0.0.1', " +
        std::to_string(server.port()) +
        ") and net:reconnect() and net:getConnected()) "
        "net:setNonBlocking(true) net:sendLuaMsgEx(1169, 0, '')");
    await<msg::SCServerTime>();
}

TEST_F(ConnectionTest, AHandlerMayDisconnectAndConnect)
{
    // The handler calls processMsg from within itself and then disconnects. The second message
    // came in the same piece, yet neither the nested call nor a later step may deliver it.
    listen("function(id, body) hear(id, body) varn.MsgManager:Instance():processMsg() varn.MsgManager:Instance():disconnect() end");
    server.sendRaw(numbered(1) + numbered(2) + numbered(3).substr(0, 9));
    step(5);
    EXPECT_EQ(diary(), "native 4088:1 script 4088:2");
    EXPECT_FALSE(connection()->getConnected());

    listen("hear");
    ASSERT_TRUE(connect());
    server.sendRaw(numbered(4).substr(0, 9));
    step(5);
    ASSERT_TRUE(connection()->reconnect()); // half a frame of the old stream must not lead the new one
    step(5);
    server.sendRaw(numbered(5));
    step(5);
    EXPECT_EQ(diary(), "native 4088:5 script 4088:2");
}

TEST_F(ConnectionTest, TellsHowConnectingWent)
{
    Listener listener;
    EXPECT_TRUE(connection()->connect("127.0.0.1", 1));
    EXPECT_TRUE(listener.heard.empty()) << "connected already";
    connection()->disconnect();
    EXPECT_FALSE(connection()->reconnect());
    EXPECT_TRUE(listener.heard.empty()) << "nothing to connect again";
    // Nobody is expected to listen on port 1, and names under .invalid do not resolve, so one
    // attempt fails at connecting and the other at the lookup.
    EXPECT_FALSE(connection()->connect("127.0.0.1", 1));
    EXPECT_FALSE(connection()->connect("no.such.host.invalid", 1));
    EXPECT_TRUE(connect());
    EXPECT_EQ(listener.heard, (std::vector<int>{Event::ConnectFailed, Event::ConnectFailed, Event::Connected}));
}

TEST_F(ConnectionTest, SpeaksIPv6)
{
    const int peer = ::socket(AF_INET6, SOCK_STREAM, 0);
    sockaddr_in6 address{};
    address.sin6_family = AF_INET6;
    address.sin6_addr = in6addr_loopback;
    socklen_t length = sizeof address;
    // The port is still zero, so the system picks a free one, and getsockname reads it back for
    // the connect below.
    if (peer < 0 || ::bind(peer, reinterpret_cast<sockaddr*>(&address), length) != 0) GTEST_SKIP() << "no IPv6 here";
    ::listen(peer, 1);
    ::getsockname(peer, reinterpret_cast<sockaddr*>(&address), &length);
    connection()->disconnect();
    EXPECT_TRUE(connection()->connect("::1", ntohs(address.sin6_port)));
    ::close(peer);
}

TEST_F(ConnectionTest, ScriptsCannotSendMoreThanTheirText)
{
    // The lengths 10 and -1 do not fit three characters, so those calls send nothing. The good
    // call comes last: a wrongly sent one would have arrived ahead of it.
    run("varn.MsgManager:Instance():sendLuaMsg(1174, 10, 'abc') varn.MsgManager:Instance():sendLuaMsgEx(1174, -1, 'abc') "
        "varn.MsgManager:Instance():sendLuaMsg(1174, 2, 'abc')");
    ASSERT_TRUE(stepUntil([&] { return !requests.empty(); }));
    step(5);
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].body, "ab");
}

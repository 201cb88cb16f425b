// A battle's record: its bytes, and what the player makes of good and of hostile ones.
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "game/battleview/record/FightReportBuilder.h"
#include "game/battleview/record/FightReporter.h"
#include "game/net/handlers/MessageEvents.h"
#include "tests/support/Damage.h"
#include "tests/support/MessageTest.h"

#include <battle.pb.h>
#include <battle_events.pb.h>

#include <filesystem>

using namespace varn;

namespace {

// Blanks are dropped first, so the hex can be set in columns; then two digits make one byte, 5002
// for instance the bytes 50 and 02. The number of digits has to be even, or the last one becomes a
// byte of its own.
std::string bytesOf(std::string_view hex)
{
    std::string digits, bytes;
    std::ranges::copy_if(hex, std::back_inserter(digits), [](char c) { return c != ' '; });
    for (size_t i = 0; i < digits.size(); i += 2) bytes += static_cast<char>(std::stoi(digits.substr(i, 2), nullptr, 16));
    return bytes;
}

// Times as floats: 0.5 is 3f000000, 1 is 3f800000, 2 is 40000000, 3 is 40400000, 5 is 40a00000.
const std::string kRecord = bytesOf(
    // length version  last time section end
    "00000010 00000065 40a00000 00000067"
    // length time     id        message
    "00000010 00000000 00000551  0807 5002" // 1361: battle 7 on stage 2
    "0000000c 00000000 00000516"            // 1302: the beginning
    "0000000f 3f000000 00000531  1201 70"   // 1329: the plain skill use "p"
    "00000010 3f800000 012ebf88  00000004"  // the marker of the fourth message
    "0000000e 40400000 00000518  1001"      // 1304: the end
    "0000000e 40a00000 00000565  1003"      // 1381: three stars
    // length index    time     id        "s", operable, with the operation: time 2, "s", x 1, y 2
    "00000029 00000004 3f800000 00000531  120173 4801 5212 0d00000040 120173 1d0000803f 2500000040");
// Counted from kRecord: the header takes 16 bytes, the input 16 (00000010) and the beginning 12
// (0000000c), which gives 44; the skill use takes 15 (0000000f), which gives 59. A length counts
// itself and the rest of its entry. The section end in the header follows the same count: 59 + 16
// + 14 + 14 = 103, or 67 in hex, where the entry with the index begins.
constexpr size_t kSkillUseAt = 44, kMarkerAt = 59;

// Writes over as many bytes as the hex gives, so the offsets behind them stay as they are.
std::string patched(size_t offset, std::string_view hex) { return std::string(kRecord).replace(offset, bytesOf(hex).size(), bytesOf(hex)); }

// The input, the beginning, and then these entries.
std::string recordOf(std::string_view entries) { return patched(12, "00000000").substr(0, kSkillUseAt) + bytesOf(entries); }

class RecordTest : public test::MessageTest, public ReplayHost {
protected:
    void SetUp() override
    {
        MessageTest::SetUp();
        // The input of kRecord is on stage 2 and needs a map here; the case "no map" names stage
        // 9, which has none.
        tables("ConfNpcMap = { { sn = 2, battleMapSn = 2, groundWide = 8, groundHigh = 8 } }");
    }

    float getSpeed() const override { return speed; }
    BattlePause& pause() override { return held; }
    void initBattleInfo(const msg::SCBattleInfo& info) override { battles.push_back(info.battleid()); }

    template <class Message>
    void add(float time, const std::string& text)
    {
        const auto message = test::messageOf<Message>(text);
        writer.addMessage(time, idOfMessage(message), message);
    }
    // Adds the battle of kRecord through the writer. The request for 's' goes into the operations
    // of its skill use, which is operable; the one for 'p' must leave no trace, since that use is
    // a plain one.
    void write()
    {
        writer.start(7);
        add<msg::SCBattleInfo>(0, "battleId: 7 stageId: 2");
        add<msg::SCFightBegin>(0, "");
        add<msg::SCBattleSkillUse>(0.5f, "id: 'p'");
        add<msg::SCBattleSkillUse>(1, "id: 's' operable: true");
        add<msg::SCBattleSkillUseRequest>(2, "timestamp: 2 id: 's' xPos: 1 yPos: 2");
        add<msg::SCBattleSkillUseRequest>(2, "timestamp: 2 id: 'p'");
        add<msg::SCFightEnd>(3, "retTag: 1");
        add<msg::SCBattleResult>(5, "levelResult: 3");
    }
    // Removes the last replay first, because the player takes no new record while it still has
    // one.
    bool begin(std::string bytes)
    {
        player.remove();
        return player.begin(ByteArray(bytes.data(), static_cast<uint32_t>(bytes.size()), false));
    }
    std::vector<int> after(float seconds)
    {
        processes.process(seconds);
        return heard.take();
    }

    FightReportBuilder writer;
    FightReporter player{*this};
    float speed = 1;
    BattlePause held;
    std::vector<int64_t> battles;
    // Lets a test act from inside a message while the player is still busy with it. It stands
    // before heard, whose listener calls it, so it is built earlier and destroyed later.
    test::EventLog::Handler onEvent;
    test::EventLog heard{{Event::SCBattleSkillUse, Event::SCFightEnd, Event::SCBattleResult, Event::SCEnableHeroSkill,
                          Event::SCInsertUnit2Hero, Event::SCTriggerLineInfo},
                         [this](int id, const EventArgs& args) {
                             if (onEvent) onEvent(id, args);
                         }};
};

} // namespace

TEST_F(RecordTest, IsWrittenByteForByte)
{
    // Comes before start() and so must not be in the record; the same message after
    // generateReport() must not get in either.
    add<msg::SCFightEnd>(9, "");
    write();
    EXPECT_FALSE(writer.hasRecord());
    writer.generateReport();
    add<msg::SCFightEnd>(9, "");
    writer.sendToServer();
    const std::string packed(writer.getRecord().content());
    EXPECT_TRUE(packed.starts_with("\x1f\x8b"));
    EXPECT_EQ(engine::archive::gunzip(packed), kRecord);
    ASSERT_EQ(sent(), std::vector{50});
    EXPECT_EQ(requests.back().body, bytesOf("00000566") + packed);

    writer.start(8);
    EXPECT_FALSE(writer.hasRecord());
}

TEST_F(RecordTest, IsSavedBesideTheMarkOfItsFolder)
{
    write();
    writer.saveToLocal();
    // No folder with the mark can be found yet, so nothing is saved and the log says so. Below,
    // mark and search path come first, and the file takes its name from the battle's id.
    EXPECT_EQ(logged("the record of battle 7 cannot be saved"), 1);

    const std::string folder = engine::files::writablePath() + "not_delete/";
    std::filesystem::create_directories(folder + "battle_report");
    engine::files::write(folder + "battle_report/not_delete.br", "-");
    engine::files::setSearchPaths({folder});
    writer.saveToLocal();
    EXPECT_EQ(engine::archive::gunzip(engine::files::read(folder + "battle_report/7.br")), kRecord);
}

TEST_F(RecordTest, PlaysOneMessageAheadOfItsClock)
{
    std::vector<int> operations;
    onEvent = [&](int id, const EventArgs& args) {
        if (id == Event::SCBattleSkillUse) operations.push_back(args.get(Event::SCBattleSkillUse)->operations_size());
    };
    for (const std::string& record : {kRecord, engine::archive::gzip(kRecord)}) {
        ASSERT_TRUE(begin(record));
        EXPECT_FALSE(player.begin(ByteArray())) << "one at a time";
        speed = 1;
        // A message is played as soon as the one before it is due. At 0.25 the beginning is past,
        // so the skill use of 0.5 is heard. The nine seconds on hold do not count; then speed 2
        // takes the clock to 0.25 + 0.75 = 1, which lets out the messages of 1 and 3. At 2.75 the
        // stars of 5 still wait, at 3 they come.
        EXPECT_EQ(after(0.25f), std::vector{1329});
        held.hold(BattlePause::By::Player, true);
        EXPECT_EQ(after(9), std::vector<int>{});
        held.hold(BattlePause::By::Player, false);
        speed = 2;
        EXPECT_EQ(after(0.375f), (std::vector{1329, 1304}));
        player.end(0);
        EXPECT_EQ(after(0.875f), std::vector<int>{});
        EXPECT_EQ(after(0.125f), std::vector{1381});
        EXPECT_EQ(after(9), std::vector<int>{});
    }
    EXPECT_EQ(operations, (std::vector{0, 1, 0, 1}));
    EXPECT_EQ(battles, (std::vector<int64_t>{7, 7}));
    player.remove();
    EXPECT_EQ(FightReporter::Instance(), nullptr);
}

TEST_F(RecordTest, AMessageMayEndTheReplayOrBeginTheNext)
{
    ASSERT_TRUE(begin(kRecord));
    onEvent = [this](int, const EventArgs&) { player.remove(); };
    EXPECT_EQ(after(9), std::vector{1329});

    ASSERT_TRUE(begin(kRecord));
    onEvent = [this](int id, const EventArgs&) {
        if (id == Event::SCBattleSkillUse) begin(recordOf("0000000c 00000000 00000518"));
    };
    // Two stretches are joined, so it does not matter whether the new record starts within the
    // first or waits for the next. What has to be missing is the old record's second skill use.
    std::vector<int> ids = after(9);
    std::ranges::copy(after(9), std::back_inserter(ids));
    EXPECT_EQ(ids, (std::vector{1329, 1304}));
}

TEST_F(RecordTest, OnlyTheMessagesOfABattleArePlayed)
{
    // Static, because the callbacks below capture nothing.
    static bool reached;
    for (const int id : {MsgId::SCBattleInfo, MsgId::SCBattleReportId}) {
        registry.removeGCCallback(id);
        registry.addGCCallback(id, [](google::protobuf::Message*) { reached = true; });
    }
    // A second input, the request for another record, a marker without its message; then the two that no server sends.
    ASSERT_TRUE(begin(recordOf("0000000c 00000000 00000551  0000000c 00000000 00000574  00000010 00000000 012ebf88 00000001"
                               "0000000c 00000000 00000580  0000000c bf800000 00000582")));
    // The last entry has the time -1 (bf800000) and is played all the same.
    EXPECT_EQ(after(1), (std::vector{1408, 1410}));
    EXPECT_FALSE(reached);
}

TEST_F(RecordTest, WhatNoBattleSendsIsLeftOut)
{
    // Wraps one message in the smallest battle and asks if it is heard. A record refused as a
    // whole and one that leaves the message out both count as not played.
    const auto isPlayed = [this](const google::protobuf::Message& message) {
        writer.start(7);
        add<msg::SCBattleInfo>(0, "stageId: 2");
        add<msg::SCFightBegin>(0, "");
        writer.addMessage(1, idOfMessage(message), message);
        writer.generateReport();
        return begin(std::string(writer.getRecord().content())) && !after(9).empty();
    };
    msg::SCTriggerLineInfo lines;
    auto& line = *lines.add_linedatas()->add_targetdatas();
    while (line.unitdatas_size() < 4998) line.add_unitdatas();
    // One line, one target and 4998 units make 5000 entries over all lists, which still passes.
    EXPECT_TRUE(isPlayed(lines));
    line.add_unitdatas();
    EXPECT_FALSE(isPlayed(lines)) << "5001 entries in all its lists";

    msg::SCInsertUnit2Hero led;
    while (led.heroids_size() < 100) led.add_heroids(1);
    EXPECT_TRUE(isPlayed(led));
    led.add_heroids(1);
    EXPECT_FALSE(isPlayed(led)) << "more heroes than any battle has";

    msg::SCBattleSkillUse skill;
    skill.set_id(std::string(4000, 'a'));
    EXPECT_TRUE(isPlayed(skill));
    skill.add_operations()->set_id(std::string(4001, 'a'));
    EXPECT_FALSE(isPlayed(skill));

    msg::SCFightEnd end;
    // The entry is of time 1, and the message's own time may not lie beyond it: 1 passes, 1.5 does
    // not, nor does infinity or what is no number.
    for (const auto& [due, played] : {std::pair(1.0f, true), {1.5f, false}, {INFINITY, false}, {NAN, false}}) {
        end.set_timestamp(due);
        EXPECT_EQ(isPlayed(end), played) << due;
    }
}

TEST_F(RecordTest, ManyHeroSkillsHaveATickForThemselves)
{
    msg::SCEnableHeroSkill casts;
    while (casts.heroskill_size() < 200) casts.add_heroskill();
    writer.start(7);
    add<msg::SCBattleInfo>(0, "stageId: 2");
    add<msg::SCFightBegin>(0, "");
    for (int thrice = 0; thrice < 3; ++thrice) writer.addMessage(0, MsgId::SCEnableHeroSkill, casts);
    writer.generateReport();
    ASSERT_TRUE(begin(std::string(writer.getRecord().content())));
    // Three messages of 200 casts each are due at time 0, yet a single tick plays just one of
    // them.
    EXPECT_EQ(after(1), std::vector{1352});
}

TEST_F(RecordTest, BrokenOnesAreRefusedBeforeAnythingIsShown)
{
    std::string steered = kRecord;
    for (int index = 0; index <= 10'000; ++index) steered += bytesOf(engine::format("00000010 %08x 00000000 00000531", index));
    const std::string nothing = bytesOf("0000000c 00000000 00000518");
    std::string endless = recordOf("");
    while (endless.size() < (9 << 20)) endless += nothing;
    writer.start(7);
    auto store = test::messageOf<msg::SCBattleInfo>("stageId: 2 buildings {}");
    while (store.buildings(0).resources_size() < 101) store.mutable_buildings(0)->add_resources();
    writer.addMessage(0, MsgId::SCBattleInfo, store);
    add<msg::SCFightBegin>(0, "");
    writer.generateReport();
    // The offsets follow from the lengths in kRecord: 24 and 40 are the ids of its first two
    // entries (16 + 8 and 32 + 8), 30 is the stage inside the input, and 12 the section end, which
    // at 100 hex lies beyond the 144 bytes there are. The blown up one states its length truly, 33
    // MB and 12 bytes, so it is not refused for a false one.
    const std::pair<const char*, std::string> cases[] = {
        {"empty", ""},
        {"short header", patched(0, "0000000c")},
        {"long header", patched(0, "7fffffff")},
        {"section end beyond the data", patched(12, "00000100")},
        {"entry of no length", patched(kSkillUseAt, "00000000")},
        {"negative length", patched(kSkillUseAt, "fffffff0")},
        {"marker without an index", recordOf("0000000c 00000000 012ebf88")},
        {"time that is no number", patched(kMarkerAt + 4, "7fc00000")},
        {"time that never comes", patched(kMarkerAt + 4, "7f000000")},
        {"cut", kRecord.substr(0, kRecord.size() - 1)},
        {"cut while packed", engine::archive::gzip(kRecord).substr(0, 40)},
        {"blown up", engine::archive::gzip(recordOf("0210000c 00000000 00000000") + std::string(33 << 20, 0))},
        {"no input", patched(24, "00000518")},
        {"no map", patched(30, "5009")},
        {"no beginning", patched(40, "00000518")},
        {"more steered skills than anybody has", steered},
        {"more messages than any battle sends", engine::archive::gzip(endless)},
        {"a store of endless kinds", std::string(writer.getRecord().content())},
    };
    for (const auto& [what, record] : cases) EXPECT_FALSE(begin(record) || FightReporter::Instance()) << what;
    // A refusal must not show half a battle: no input has reached the host and no message was
    // heard.
    EXPECT_TRUE(battles.empty() && after(9).empty());
}

TEST_F(RecordTest, DamagedOnesAreRefusedOrPlayToTheirEnd)
{
    test::Damage damaged;
    int played = 0;
    for (int round = 0; round < 3000; ++round) {
        played += begin(damaged(round % 8 ? kRecord : engine::archive::gzip(kRecord)));
        after(1e5f);
        // The first stretch may bring anything; the second must be silent, or the damage has given
        // the replay no end.
        ASSERT_EQ(after(1e5f), std::vector<int>{}) << round;
    }
    // Guards the test itself: if nearly all damaged records were refused, playing them would go
    // untested.
    EXPECT_GT(played, 100);
}

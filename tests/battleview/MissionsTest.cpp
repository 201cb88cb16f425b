// From the list of missions into every kind of battle, and the record's way to the server and back.
#include "game/battle/input/BattleRecords.h"
#include "game/battleview/record/FightReportBuilder.h"
#include "game/battleview/record/FightReporter.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/MessageEvents.h"
#include "server/Reply.h"
#include "tests/battleview/BattleViewTest.h"
#include "tests/support/ModelTest.h"

#include <battle_report.pb.h>
#include <boss.pb.h>
#include <missions.pb.h>

using namespace varn;

namespace {

class MissionsTest : public test::BattleViewTest {
protected:
    void openList()
    {
        ModuleManager::Instance()->showModule(ModuleId::Missions);
        ASSERT_TRUE(sees("Border post"));
    }
};

// The parameter chooses the way to the server: true calls goOverHttp() first, false stays with
// frames.
class MissionRecordTest : public MissionsTest, public testing::WithParamInterface<bool> {};

} // namespace

TEST_F(MissionsTest, EveryKindOfBattleStartsFromTheList)
{
    openList();
    picture("missions");
    EXPECT_FALSE(find("Watch the last battle"));
    EXPECT_FALSE(find("Attack", find("mission_2"))) << "the first base comes first";

    const std::tuple<const char*, const char*, int> kinds[] = {
        {"Attack", "mission_1", ModuleId::Battle},
        {"Defend", "waves", ModuleId::NpcBattle},
        {"Attack", "boss", ModuleId::BossBattle},
        {"Attack", "harbour", ModuleId::SeaBattle}};
    for (const auto& [button, row, screen] : kinds) {
        // Opened anew in each round, because starting a battle takes the list away, as the check
        // for the vanished row below shows.
        openList();
        tap(find(button, find(row)));
        ASSERT_TRUE(until([type = screen] { return module(type); }, 10)) << row;
        EXPECT_FALSE(find(row));
        runFor(3);
        snapshot(std::string("mission_") + row);
        battle().removeBattle();
    }
}

TEST_F(MissionsTest, AfterADefenceComesTheNextOneOrTheWayHome)
{
    openList();
    tap(find("Defend", find("waves")));
    // Two rounds in one loop: "Try again" has to bring a second defence screen, which the next
    // round waits for, and "Return" has to end the series. That is why the request is counted once
    // at the end although two results were left.
    for (const char* way : {"Try again", "Return"}) {
        ASSERT_TRUE(until([] { return module(ModuleId::NpcBattle); }, 10));
        runFor(1);
        tap("End battle");
        ASSERT_TRUE(until([] { return module(ModuleId::BattleResult); }, 10));
        runFor(1);
        tap(way);
        ASSERT_TRUE(until([] { return !module(ModuleId::BattleResult); }, 10));
    }
    runFor(2);
    EXPECT_FALSE(module(ModuleId::NpcBattle));
    EXPECT_EQ(received<msg::CSDefenseNextOrRetry>().size(), 1u);
}

TEST_F(MissionsTest, AFightIsAskedForOnceUntilItsBattleComes)
{
    // The late answer keeps the first request open while the others are tried: the taps come at 0,
    // 0.6 and 1.2 seconds, all before an answer held back for 1.5 seconds.
    server.behave({.delay = 1500});
    openList();
    for (const char* row : {"mission_1", "mission_1", "boss"}) {
        visitor.tapAt(Eyes::middleOf(find("Attack", find(row)))); // it rests
        runFor(0.6);
    }
    ASSERT_TRUE(until([] { return module(ModuleId::Battle); }, 10));
    runFor(3);
    // Added up over both messages, since a boss battle is asked for by another one; a repeated tap
    // or the boss row getting through would make it 2.
    EXPECT_EQ(received<msg::CSBattleInfo>().size() + received<msg::CSEnterManualBossBattle>().size(), 1u);
}

TEST_P(MissionRecordTest, TheLastBattleComesBackFromTheServerAsItWasFought)
{
    if (GetParam()) goOverHttp();
    std::string hits;
    // The changes of hit points are joined as raw bytes, so equal strings mean the same hits in
    // the same order.
    const test::EventLog ears({Event::SCFightHpChg}, [&hits](int, const EventArgs& args) {
        hits += args.get(Event::SCFightHpChg)->SerializeAsString();
    });
    openList();
    tap(find("Attack", find("mission_1")));
    awaitTouches();
    battle().setPlaySpeed(4);
    drop(battle().getAvailableTroopInfo()->id, 29, 15);
    ASSERT_TRUE(until([] { return module(ModuleId::BattleResult); }));
    const std::string fought = std::exchange(hits, {});
    // Without this, two empty strings would pass as equal further down.
    ASSERT_GT(fought.size(), 1000u);
    // The record has to reach the server before the local copy goes. Over HTTP the log tells of
    // it, otherwise the last request does, which must have the id 50.
    ASSERT_TRUE(stepUntil([this] { return GetParam() ? logged("send success") : requests.back().id == 50; }));
    ModuleManager::Instance()->removeModule(ModuleId::BattleResult);
    battle().removeBattle();
    FightReportBuilder::Instance()->start(0); // forgets its own copy

    openList();
    picture("missions_after");
    requests.clear();
    tap("Watch the last battle");
    ASSERT_TRUE(stepUntil([] { return FightReporter::Instance(); }));
    // By frame the record is asked for with this message, by HTTP it comes without it.
    EXPECT_EQ(received<msg::CSGetBattleReportView>().empty(), GetParam());
    battle().setPlaySpeed(16);
    ASSERT_TRUE(until([] { return !battle().inBattle(); }));
    EXPECT_TRUE(hits == fought);

    // Whoever finds her in the rankings sees it too, and is then back there.
    tapNear("btn_close", "Missions");
    hits.clear();
    // So many medals serve as a name: the text 2000000000 is what the test taps to find her row in
    // the rankings.
    server.world().players.find(PlayerModel::Instance()->getHuman().id())->mutable_human()->set_medals(2'000'000'000);
    tap("btn_rank");
    tap("Medals");
    tap("2000000000");
    tap("Last battle");
    ASSERT_TRUE(until([] { return battle().inBattle(); }));
    ASSERT_TRUE(until([] { return !battle().inBattle(); }));
    EXPECT_TRUE(hits == fought);
    EXPECT_TRUE(sees("Your place"));
}
INSTANTIATE_TEST_SUITE_P(Ways, MissionRecordTest, testing::Bool(), [](const auto& way) { return way.param ? "ByHttp" : "ByFrame"; });

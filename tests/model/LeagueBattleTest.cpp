// League against league: the battle, its clocks, the maps of members; the world craft.
#include "tests/support/WatchedScreens.h"
#include "game/model/GuildWarModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "tests/support/MessageTest.h"

#include <league_battle.pb.h>

using namespace varn;
using test::EventLog;
using Ids = std::vector<int>;

// Feeds the league war model server messages written as protobuf text and reads the result back
// through its getters and the events it raises. The player belongs to league 70, the attacker of
// kBattle, so side 1 in the getters is his own league and side 2 is league 71. EventLog gathers
// event ids in the order they come, and take() hands them over and starts afresh, so a check
// covers what came since the previous take. Time moves only when a test calls pass() with seconds,
// while the messages count in milliseconds.
class LeagueBattleTest : public test::MessageTest {
protected:
    void SetUp() override
    {
        MessageTest::SetUp();
        screens.onRemoveModule = [this](int module) { removed.push_back(module); };
        PlayerModel::Instance()->getMutableHuman().set_unionid(70);
    }
    static GuildWarModel& war() { return *GuildWarModel::Instance(); }
    // The two literals are joined into one message. Both leftTime and the members matter to the
    // tests: 2500 feeds two clocks, and the defender starts without members, so one that turns up
    // there came from a later message.
    static constexpr const char* kBattle =
        "state: 1 leftTime: 2500 pattern: 3 attacker { id: 70 name: 'A' exploits: 5 completeTasks: 1 members { id: 7 leagueId: 70 name: 'Ann' role: 2 } }"
        "defender { id: 71 name: 'B' }";

    // Declared before screens because the callback stored there pushes into it. Members are
    // destroyed in reverse order, so the vector outlives the callback.
    std::vector<int> removed;

    test::WatchedScreens screens;
};

TEST_F(LeagueBattleTest, ABattleRunsFromItsStartToItsEnd)
{
    // Nine kinds are listened to, so the empty log after the early messages shows that none of
    // them was raised, not just that the getters stayed empty.
    EventLog events({Event::LeagueBattleStateChanged, Event::LeagueBattleReceived, Event::LeagueBattleChanged,
                     Event::LeagueBattleMembersChanged, Event::LeagueBattleTasksChanged, Event::LeagueDareTimesChanged,
                     Event::LeagueBattlePoolChanged, Event::LeagueBattleFlagsChanged, Event::SCLeagueBattleEnd});
    // Before it is known its news change nothing.
    receive<msg::SCUpdateLeagueBattle>("state: 2");
    receive<msg::SCLeagueBattleParticipateMembers>("members { id: 8 leagueId: 71 }");
    receive<msg::SCLeagueBattleTasks>("leagueId: 70");
    receive<msg::SCLeagueBattleMemberDareTimes>("leftDareTimes: 2");
    receive<msg::SCUpdateLeagueBattleRewardPool>("gold: 2");
    receive<msg::SCLeagueBattleFlagChanged>("attackerFlag: 2");
    EXPECT_TRUE(events.take().empty());
    EXPECT_TRUE(war().getGuildBattleMyMember(1).empty());
    EXPECT_TRUE(war().getGuildBattleLog(1).empty());

    // The battle comes first, since a message about its parts is dropped until it is known. The
    // status that follows replaces the 2500 of the battle with its own 9000.
    receive<msg::SCLeagueBattle>(kBattle);
    receive<msg::SCLeagueBattleStatus>("state: 1 stateLeftTime: 9000");
    EXPECT_EQ(events.take(), (Ids{Event::LeagueBattleReceived, Event::LeagueBattleStateChanged}));
    EXPECT_EQ(war().getStateLeftTime(), 9000);

    // The pointer is taken before the next message and read after it, which proves that a member's
    // record is updated in place. Code that holds such a pointer relies on this.
    const auto* ann = war().getGuildBattleMyMember(1).at(0);
    // Three members, three outcomes. Number 7 is known: exploits becomes 6, but the name 'X' is
    // ignored and the role, which the message leaves out, stays 2. Number 8 is new and joins side
    // 2. Number 9 belongs to league 72, which is not in this battle, and is dropped.
    receive<msg::SCLeagueBattleParticipateMembers>(
        "members { id: 7 leagueId: 70 name: 'X' exploits: 6 } members { id: 8 leagueId: 71 name: 'Bob' } members { id: 9 leagueId: 72 }");
    EXPECT_EQ(ann->ShortDebugString(), "id: 7 leagueId: 70 name: \"Ann\" role: 2 exploits: 6");
    EXPECT_EQ(war().getGuildBattleMyMember(1).size(), 1u);
    EXPECT_EQ(war().getGuildBattleMyMember(2).size(), 1u);
    receive<msg::SCLeagueBattleTasks>("leagueId: 71 completeTasks: 4 completeTasks: 5");
    EXPECT_EQ(war().getDefender()->completeTasks, (std::vector<int32_t>{4, 5}));
    // The defender's tasks are left out here, and his list {4, 5} from the message before becomes
    // empty: the update replaces the lists and does not add to them.
    receive<msg::SCUpdateLeagueBattle>(
        "state: 2 leftTime: 5000 atackerExploits: 8 attackerCompleteTasks: 2 defenderExploits: 9 pattern: 4");
    EXPECT_EQ(war().getAttacker()->exploits, 8);
    EXPECT_TRUE(war().getDefender()->completeTasks.empty());
    EXPECT_EQ(war().getPattern(), 4);
    // Order counts: a single update raises LeagueBattleChanged before LeagueBattleStateChanged.
    EXPECT_EQ(events.take(), (Ids{Event::LeagueBattleMembersChanged, Event::LeagueBattleTasksChanged, Event::LeagueBattleChanged,
                                  Event::LeagueBattleStateChanged}));

    // Log 2 belongs to the other league and so does not show on side 1. Log 1 comes twice, and the
    // first content stays.
    receive<msg::SCLeagueBattleLogs>("logs { id: 1 leagueId: 70 content: 'first' } logs { id: 2 leagueId: 71 }");
    receive<msg::SCLeagueBattleLogs>("logs { id: 1 leagueId: 70 content: 'again' }");
    ASSERT_EQ(war().getGuildBattleLog(1).size(), 1u);
    EXPECT_EQ(war().getGuildBattleLog(1)[0]->content(), "first");
    war().reset(); // another login keeps the logs
    EXPECT_EQ(war().getBattleState(), -1);
    EXPECT_FALSE(war().getLeagueBattle());
    // The list is compared whole, so a module removed twice, in another order or earlier in the
    // battle would fail here too.
    EXPECT_EQ(removed, (std::vector<int>{182, 170}));
    receive<msg::SCLeagueBattle>(kBattle);
    EXPECT_EQ(war().getGuildBattleLog(1).size(), 1u);

    // Drops the events of the reset and of the second kBattle, so that the next check sees those
    // of the end alone.
    events.take();
    // The end differs from reset(): both bring the state back to -1, but the end also throws the
    // logs away.
    receive<msg::SCLeagueBattleEnd>("win: true");
    EXPECT_EQ(events.take(), Ids{Event::SCLeagueBattleEnd});
    EXPECT_EQ(war().getBattleState(), -1);
    EXPECT_TRUE(war().getGuildBattleLog(1).empty());
}

// The expected values are the milliseconds left, rounded up to a full second and held at zero.
TEST_F(LeagueBattleTest, ClocksRunDownInWholeSeconds)
{
    receive<msg::SCLeagueBattle>(kBattle);
    receive<msg::SCLeagueBattleNextMatchTime>("leftTime: 1000 open: true");
    receive<msg::SCLeagueBattleCrystalCollector>("state: 2 stateEndTime: 2500");
    receive<msg::SCReceivePrivilegeTime>("territoryId: 4 leftTime: 1500");
    pass(0.9);
    // Saved 0.9 s after the others to show that a clock counts from its own start. After 0.2 s
    // more it has 1800 left and shows 2000; a tick shared by all clocks at the full second would
    // already have made it 1000.
    war().saveStone(2000);
    const auto clocks = [] {
        return std::vector<int64_t>{
            war().getStone(),
            war().getNextMatchTime().shown(),
            war().getStateLeftTime(),
            war().getLeagueBattleLeftTime(),
            war().getCrystalTime().shown(),
            war().getPrivilegeTime(4)};
    };
    // The earlier clocks are now 1.1 s old: 2500 leaves 1400 and shows 2000, 1500 leaves 400 and
    // shows 1000, and 1000 has run out.
    pass(0.2);
    EXPECT_EQ(clocks(), (std::vector<int64_t>{2000, 0, 2000, 2000, 2000, 1000}));
    pass(1);
    EXPECT_EQ(clocks(), (std::vector<int64_t>{1000, 0, 1000, 1000, 1000, 0}));
    // One long step instead of many short ones must end at zero too, not below it.
    pass(60); // in the background
    EXPECT_EQ(clocks(), (std::vector<int64_t>{0, 0, 0, 0, 0, 0}));
}

TEST_F(LeagueBattleTest, MembersChangeOnTheirLeaguesMap)
{
    const Ids all = {Event::LeagueMapChanged,        Event::BattleLeagueMemberAdded,   Event::BattleLeagueMemberChanged,
                     Event::BattleLeagueMemberMoved, Event::BattleLeagueMemberRemoved, Event::BattleLeagueStarRose,
                     Event::TargetMemberUnshielded,  Event::MemberAttackStateChanged,  Event::LeagueExploitChanged};
    EventLog events(all);
    receive<msg::SCLeagueBattleMember>("member { id: 7 leagueId: 70 }");
    EXPECT_TRUE(events.take().empty()) << "there is no map yet";

    // Both members start with one star and a shield, so that the messages below can raise the one
    // and take away the other.
    const auto own =
        test::messageOf<msg::SCLeagueBattleMap>("mapType: 1 leagueId: 70 members { id: 7 leagueId: 70 star: 1 isShield: true }");
    const auto target =
        test::messageOf<msg::SCLeagueBattleMap>("mapType: 2 leagueId: 71 members { id: 8 leagueId: 71 star: 1 isShield: true }");
    war().saveMyMapBattling(&own);
    war().saveSearchOtherBattling(&target);
    // Storing the maps raises events of its own, which are of no interest to the checks that
    // follow.
    events.take();
    const auto* ann = war().getMemberById(7);
    const auto* bob = war().getMemberById(8);

    // Takes the log as it compares, so the events of one group of messages cannot leak into the
    // next check.
    const auto expect = [&](const Ids& ids, const char* what) { EXPECT_EQ(events.take(), ids) << what; };
    receive<msg::SCLeagueBattleMember>("member { id: 7 leagueId: 70 star: 2 isShield: true }");
    expect({Event::BattleLeagueMemberChanged}, "the own league's stars are no news");
    // The shield is sent again unchanged, which leaves the star as the one difference. For the
    // target the star event comes in place of BattleLeagueMemberChanged, not beside it.
    receive<msg::SCLeagueBattleMember>("member { id: 8 leagueId: 71 star: 2 isShield: true }");
    expect({Event::BattleLeagueStarRose}, "a star of the target");
    receive<msg::SCLeagueBattleMember>("member { id: 9 leagueId: 72 }");
    expect({}, "of neither league");
    receive<msg::SCLeagueBattleTargetMember>("member { id: 9 leagueId: 71 }");
    expect({Event::BattleLeagueMemberAdded}, "new");

    // Three moves, one event. The second names member 7 under the wrong league and must not touch
    // him, hence x is still 3; the third is a proper move of the target's member, but raises
    // nothing.
    receive<msg::SCLeagueBattleMoveMember>("leagueId: 70 memberId: 7 x: 3 y: 4");
    receive<msg::SCLeagueBattleMoveMember>("leagueId: 71 memberId: 7 x: 5 y: 5");
    receive<msg::SCLeagueBattleMoveMember>("leagueId: 71 memberId: 8 x: 5 y: 5");
    expect({Event::BattleLeagueMemberMoved}, "only the own league's move");
    EXPECT_EQ(ann->x(), 3);

    // The message names no league, so the member has to be found on either map, and the side he is
    // on decides which event is raised.
    receive<msg::SCRemoveLeagueBattleMemberShield>("targetId: 7");
    receive<msg::SCRemoveLeagueBattleMemberShield>("targetId: 8");
    expect({Event::BattleLeagueMemberChanged, Event::TargetMemberUnshielded}, "shields");
    EXPECT_FALSE(ann->isshield() || bob->isshield());
    // The second message names league 70 for a member of league 71. It is ignored, so the flag set
    // by the first stays true.
    receive<msg::SCLeagueBattleMemberAttackState>("leagueId: 71 memberId: 8 isWereAttacked: true");
    receive<msg::SCLeagueBattleMemberAttackState>("leagueId: 70 memberId: 8 isWereAttacked: false");
    expect({Event::MemberAttackStateChanged}, "of the league that was named");
    EXPECT_TRUE(bob->iswereattacked());
    receive<msg::SCLeagueBattleTargetMemberOccupy>("id: 8 occupy: true");
    EXPECT_TRUE(bob->occupy());

    receive<msg::SCUpdateLeagueExploit>("id: 71 exploit: 50");
    EXPECT_EQ(war().getOtherMap()->exploit, 50);
    events.take();
    // The target's member stays on the map, under the same pointer. Member 7 is gone, so he is
    // looked up by id and ann is not read again.
    receive<msg::SCLeagueBattleRemoveMember>("leagueId: 71 memberId: 8");
    receive<msg::SCLeagueBattleRemoveMember>("leagueId: 70 memberId: 7");
    expect({Event::BattleLeagueMemberRemoved}, "only the own league's go");
    EXPECT_FALSE(war().getMemberById(7));
    EXPECT_EQ(war().getMemberById(8), bob);
}

TEST_F(LeagueBattleTest, AReportStaysAsItFirstCame)
{
    receive<msg::SCLeagueBattleBattleReports>("reports { id: 1 } reports { id: 2 }");
    const auto* first = war().getGuildBattleHistory().at(0);
    // Report 1 comes again and must neither be doubled nor replaced, which the comparison of
    // pointers shows. Report 3 is added and then removed along with 2; number 4 is unknown and
    // removing it does nothing.
    receive<msg::SCLeagueBattleBattleReports>("reports { id: 1 } reports { id: 3 }");
    receive<msg::SCLeagueBattleRemoveBattleReport>("reportId: 2 reportId: 3 reportId: 4");
    EXPECT_EQ(war().getGuildBattleHistory(), std::vector{first});
}

TEST_F(LeagueBattleTest, TerritoriesAreKnownByTheirVersion)
{
    // -1 stands for a version not yet known, for the world craft as well as for a single
    // territory.
    EXPECT_EQ(war().getWorldCraftVersion(), -1);
    EXPECT_EQ(war().getWorldItemVision(3), -1);
    receive<msg::SCWorldCraft>("version: 5");
    receive<msg::SCWorldTerritory>("version: 6 id: 3");
    // The later version replaces 6 for territory 3, while the world craft keeps its own 5.
    receive<msg::SCWorldTerritory>("version: 7 id: 3");
    EXPECT_EQ(war().getWorldCraftVersion(), 5);
    EXPECT_EQ(war().getWorldItemVision(3), 7);
}

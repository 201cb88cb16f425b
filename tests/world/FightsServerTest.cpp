// What the local server makes of attacks on the world map, asked by peers who report whatever result the test wants.
#include "server/Calendar.h"
#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/battle/Bases.h"
#include "server/battle/Units.h"
#include "server/world/Clouds.h"
#include "server/world/Fights.h"
#include "tests/support/GameTest.h"
#include "tests/support/PeerPlayer.h"
#include "tests/world/Commander.h"

#include "engine/base/Format.h"

#include <battle.pb.h>
#include <battle_report.pb.h>
#include <shop.pb.h>
#include <world.pb.h>

using namespace varn;
using engine::format;
using test::PeerPlayer;

namespace {

// Plays attacks through to the end without a real fight: a peer asks for a battle, waits for the
// server's description of it and sends back an outcome that the test has made up. The outcome goes
// in by message, but its effects are read straight from the server's saves, through bert.kept,
// place() and the defender's record. The helpers finish() and fight() carry that exchange. Time is
// the engine's manual clock, so hours pass when a test says so, and the server notices them at its
// next step or request.
constexpr int kGarrison = 1001001, kMine = 1001002, kStranger = 1001003, kSubject = 1001007, kBesieged = 1001008, kInvader = 1001009;
// The numbers match those of test::PlaceId, on which campaign() works, so a change there has to be
// made here too; kSpent is its kSpentDepot, and kUnderCloud has no entry there.
constexpr int kSite = 1002001, kOwnLand = 1002004, kSpent = 1002006, kUnderCloud = 1003001;

// Moves the clock and nothing else. A test in which the server must act on the new time by itself
// calls server.step() afterwards.
void pass(int64_t milliseconds) { engine::setManualTime(engine::now() + milliseconds); }
// This refers to the living save: a value that is to be compared across a fight has to be copied
// first.
const msg::DHuman& humanOf(const PeerPlayer& player) { return player.kept->human(); }
// New reports are expected at the end of the list, and the list must not be empty, since its last
// element is dereferenced unchecked.
const msg::DBattleReport& newest(const PeerPlayer& player) { return *player.kept->reports().rbegin(); }

// Every building falls, or none; and the first soldier either way.
msg::SCBattleResult finish(PeerPlayer& attacker, const msg::SCBattleInfo& battle, bool won)
{
    msg::CSBattleResult report;
    report.set_battleid(battle.battleid());
    report.set_battletype(battle.battletype());
    for (const msg::DBattleBuilding& building : battle.buildings()) {
        msg::DBattleBuildingResult& left = *report.add_buidlings();
        left.set_id(building.id());
        // Reporting the hit points that the battle began with means that the building was not
        // touched.
        left.set_hp(won ? 0 : building.hp());
    }
    msg::DBattleSoldierResult& fallen = *report.add_soldiers();
    // The attacker needs at least one squad with one soldier in it; index 0 is read without a
    // check.
    fallen.set_id(battle.atksoldiers(0).soldiers(0).id());
    fallen.set_hp(0);
    attacker.send(report);
    return attacker.await<msg::SCBattleResult>();
}

// Serves any request that the server answers with SCBattleInfo: an attack on a place, on a player,
// a revenge, or a purchase that stands in for one.
template <class Request>
msg::SCBattleResult fight(PeerPlayer& attacker, const std::string& request, bool won)
{
    attacker.say<Request>(request);
    return finish(attacker, attacker.await<msg::SCBattleInfo>(), won);
}

class FightsServerTest : public test::GameTest {
protected:
    // The campaign is laid out before Bert enters the world, so the places already have their
    // states when the server answers him.
    FightsServerTest()
    {
        test::campaign(server.world(), *bert.kept);
        bert.say<msg::CSEnterWorld>();
        bert.settle();
    }
    // The id must be one that findPlace() knows, for the result is dereferenced at once. Made-up
    // ids such as 77 are therefore sent in messages and not looked up here.
    server::Place& place(int id) { return *server::findPlace(server.world(), *bert.kept, id); }
    // Sets the stock to the amount instead of adding to it, so give(server::Gold, 0) empties it.
    void give(int currency, int64_t amount) { server::setStock(*bert.kept->mutable_human(), currency, amount); }

    PeerPlayer bert{server, "Bert"};
};

TEST_F(FightsServerTest, ARefusedAttackCostsNothingAndLetsTheMapZoomOut)
{
    // Each entry is refused from the state in which the campaign leaves the place. kStranger is
    // refused as a conquest, with no march on it; the next test raids the same place without
    // isConquer and gets its battle.
    const std::pair<int, bool> refused[] = {{77, false},       {kUnderCloud, false}, {kSite, false},    {kSubject, false},
                                            {kOwnLand, false}, {kSpent, false},      {kInvader, false}, {kStranger, true}};
    const int64_t oil = humanOf(bert).oil();
    for (const auto& [id, conquer] : refused) {
        bert.say<msg::CSAttackFortress>(format("id: %d isConquer: %d", id, conquer));
        EXPECT_NE(bert.await<msg::SCErrorNotice>().content(), "") << id;
        // A refusal comes as two messages, the words for the player and a failed start of the
        // battle. The second must come too, as the map waits for it to zoom out.
        EXPECT_FALSE(bert.await<msg::SCStartWorldBattleResult>().success()) << id;
        EXPECT_FALSE(bert.gets<msg::SCBattleInfo>()) << id;
    }
    // Without soldiers even kGarrison, which is not among the refused above, cannot be attacked.
    for (server::saved::Building& building : *bert.kept->mutable_buildings()) building.clear_actors();
    EXPECT_NE(bert.refusalOf<msg::CSAttackFortress>(format("id: %d", kGarrison)), "");
    // One comparison covers all nine attempts, the eight of the list and the one without an army.
    EXPECT_EQ(humanOf(bert).oil(), oil);
}

TEST_F(FightsServerTest, TheScoutSeesWhatTheVictorTakesFromTheDefender)
{
    // The reference follows the enemy's save through both fights, while the copy below keeps his
    // stock as it was before them.
    server::saved::Player& enemy = server::withBase(server.world(), *server::holderOf(server.world(), place(kStranger)));
    const msg::DHuman before = enemy.human();
    const int medals = humanOf(bert).medals();
    bert.say<msg::CSViewFortress>(format("id: %d", kStranger));
    const auto view = bert.await<msg::SCViewFortress>();
    int64_t seen = 0;
    for (const msg::DBuildingViewInfo& building : view.buildings())
        for (const msg::DBuildingResourceView& stock : building.resources()) seen += stock.type() == server::Gold ? stock.count() : 0;
    // With nothing seen, the later check of the loot would hold even if the victor took nothing.
    ASSERT_GT(seen, 0);

    EXPECT_FALSE(fight<msg::CSAttackFortress>(bert, format("id: %d", kStranger), false).iswin());
    EXPECT_EQ(enemy.human().gold(), before.gold());
    EXPECT_EQ(place(kStranger).relation(), server::Stranger);
    EXPECT_FALSE(newest(bert).success());
    // A defeat costs three medals but stops at zero: from 2 medals Bert falls to 0, not to -1.
    EXPECT_EQ(humanOf(bert).medals(), std::max(0, medals - 3));

    // Read again here, since the lost attack may have changed the defender's medals as well.
    const int enemyMedals = enemy.human().medals();
    const msg::SCBattleResult result = fight<msg::CSAttackFortress>(bert, format("id: %d", kStranger), true);
    EXPECT_EQ(enemy.human().gold(), before.gold() - seen);
    EXPECT_EQ(result.medalchange(), 12);
    EXPECT_EQ(enemy.human().medals(), std::max(0, enemyMedals - 12));
    EXPECT_EQ(place(kStranger).relation(), server::Rematch);
    EXPECT_EQ(newest(bert).fortressid(), kStranger);
    // One soldier is dead because finish() reports just the first one as fallen, whether the
    // battle is won or lost.
    EXPECT_EQ(newest(bert).soldier(0).deadamount(), 1);

    const int64_t left = enemy.human().gold();
    pass(server::kDay);
    // Asking for his base again a day later has to bring his output up to date, so there is more
    // gold than the raid left.
    EXPECT_GT(server::withBase(server.world(), enemy).human().gold(), left);
}

TEST_F(FightsServerTest, APointPaysItsHoardAndAConquestIsFoughtAgainstTheLord)
{
    // From an empty stock, the 800 found afterwards is the hoard itself; the oil is there to pay
    // for the attack.
    give(server::Gold, 0);
    give(server::Oil, 1000);
    fight<msg::CSAttackFortress>(bert, format("id: %d", kMine), true);
    EXPECT_EQ(humanOf(bert).gold(), 800);
    EXPECT_EQ(place(kMine).type(), server::Site);

    // Copied before the fight, because a conquest puts another owner in this field.
    const std::string lord = place(kBesieged).owner().name();
    // fight() would hide the battle's description, and the defender's name has to be read from it
    // before the result goes out.
    bert.say<msg::CSAttackFortress>(format("id: %d isConquer: true", kBesieged));
    const auto battle = bert.await<msg::SCBattleInfo>();
    EXPECT_EQ(battle.defencer().name(), lord);
    EXPECT_TRUE(finish(bert, battle, true).conquermode());
    EXPECT_EQ(humanOf(bert).conqueredamount(), 1);
    EXPECT_EQ(newest(bert).subtype(), 2);
}

TEST_F(FightsServerTest, ARaidedPlayerHearsOfItAndMayTakeRevenge)
{
    PeerPlayer cora(server, "Cora");
    bert.settle();
    fight<msg::CSBattleInfo>(cora, format("targetId: %d targetType: 0 battleType: 1", bert.id), true);
    const msg::DBattleReport raid = bert.await<msg::SCBattleReportInfoChange>().add(0);
    EXPECT_TRUE(raid.canrevenge() && !raid.success() && !raid.read() && raid.battleid() > 0);
    const std::string request = format("id: %d", raid.id());
    EXPECT_NE(cora.refusalOf<msg::CSBattleReportRevenge>(request), "") << "the report is not hers";
    // A raid that was suffered holds no reward to collect.
    EXPECT_NE(bert.refusalOf<msg::CSObtainReportReward>(request), "");

    fight<msg::CSBattleReportRevenge>(bert, request, false);
    EXPECT_TRUE(server::findReport(*bert.kept, raid.id())->canrevenge()) << "until he has won";
    // Without oil it is repeated for diamonds, by a request that does not name the report.
    give(server::Oil, 0);
    bert.say<msg::CSBattleReportRevenge>(request);
    EXPECT_EQ(bert.await<msg::SCAlertNotEnoughCurrencys>().type(), 9);
    const int64_t diamonds = humanOf(bert).diamond();
    // The server has to remember which report the refused revenge was meant for, because this
    // request gives no id.
    fight<msg::CSExchangeFunc>(bert, "funcType: 9", true);
    EXPECT_LT(humanOf(bert).diamond(), diamonds);
    EXPECT_EQ(newest(cora).targetname(), "Bert");
    // Revenge ends the matter: the one who is paid back gets a report, but no right to strike
    // again.
    EXPECT_FALSE(newest(cora).canrevenge());
    EXPECT_NE(bert.refusalOf<msg::CSBattleReportRevenge>(request), "");
    // Neither way works a second time, so the remembered revenge must be forgotten once it has
    // been fought.
    EXPECT_NE(bert.refusalOf<msg::CSExchangeFunc>("funcType: 9"), "");
}

TEST_F(FightsServerTest, NeighboursRaidWhoHasBeenAwayAndOldReportsGo)
{
    // The peer lives as long as one call, so its connection is closed when the count is returned.
    const auto raidsAtLogin = [this] {
        test::Peer again(server);
        again.enter("Bert", "pw", "Bert");
        again.say<msg::CSBattleReportInfo>();
        return std::ranges::count(again.await<msg::SCBattleReportInfo>().reports(), 1, &msg::DBattleReport::subtype);
    };
    const auto stayAway = [this](int64_t time) {
        while (server.world().clientOf(bert.id)) server.step();
        pass(time);
    };
    EXPECT_EQ(raidsAtLogin(), 2);
    stayAway(9 * server::kHour);
    EXPECT_EQ(raidsAtLogin(), 3);
    EXPECT_EQ(raidsAtLogin(), 3);
    // This peer is gone at the end of the statement, but no step follows before the clock moves.
    // For the server he has been online for those nine hours, and no raid is added.
    test::Peer(server).enter("Bert", "pw", "Bert");
    pass(9 * server::kHour);
    EXPECT_EQ(raidsAtLogin(), 3) << "the server has not seen him go";
    auto& reports = *bert.kept->mutable_reports();
    const auto spent = [&] { return std::ranges::count(reports, 0, &msg::DBattleReport::bonus); };
    // The id is kept, not the report, because the list is filled and pruned below. A report with a
    // bonus of 5 must exist, as the search result is dereferenced.
    const int64_t held = std::ranges::find(reports, 5, &msg::DBattleReport::bonus)->id();
    while (spent() < 30) *reports.Add() = msg::DBattleReport(reports[0]);
    for (int day = 0; day < 30; ++day) {
        stayAway(server::kDay);
        raidsAtLogin();
    }
    // Thirty more absences bring new raids, yet the number of reports without a bonus stays at 30:
    // old ones make room.
    EXPECT_EQ(spent(), 30);
    EXPECT_TRUE(server::findReport(*bert.kept, held)) << "its diamonds wait";
    // However often he is raided, no stock may fall below zero.
    EXPECT_GE(std::min({humanOf(bert).gold(), humanOf(bert).oil(), int64_t{humanOf(bert).medals()}}), 0);
}

TEST_F(FightsServerTest, NeitherHisLordNorHisComradesRaidAPlayer)
{
    // Whether a raid took place is told by the list of reports growing.
    const auto isRaided = [this] {
        const int before = bert.kept->reports_size();
        server::raid(server.world(), *bert.kept, 0);
        return bert.kept->reports_size() > before;
    };
    const auto setLeague = [this](int64_t id) {
        for (server::saved::Player* neighbour : server::neighbours(server.world())) neighbour->mutable_human()->set_unionid(id);
    };
    bert.kept->mutable_human()->set_unionid(5);
    setLeague(5);
    EXPECT_FALSE(isRaided());
    setLeague(6);
    EXPECT_TRUE(isRaided());
    // The neighbours keep the foreign league 6 here, so it is the lordship alone that holds the
    // raid back.
    for (server::Place& place : *bert.kept->mutable_fortresses()) place.set_relation(server::Lord);
    EXPECT_FALSE(isRaided());
}

TEST_F(FightsServerTest, GunsSaveABaseFromRaids)
{
    // Forty raids even out their chances; one counts as lost when its result carries ids.
    const auto raidsLost = [this] {
        int lost = 0;
        for (int i = 0; i < 40; ++i) lost += !server::raid(server.world(), *bert.kept, 0).ids().empty();
        return lost;
    };
    server::disarm(server.world(), *bert.kept);
    const int unguarded = raidsLost();
    for (int x = 0; x < 4; ++x)
        server::addBuilding(server.world(), *bert.kept, server::Cannon, server::firstLevelOf(server::Cannon), {3 * x, 0});
    // The guns must save more than a quarter. If 30 raids were lost without them, the limit is 30
    // * 3 / 4 = 22 and at most 21 may be lost now.
    EXPECT_LT(raidsLost(), unguarded * 3 / 4);
}

TEST_F(FightsServerTest, ABoxIsOpenedOnceAndOnlyForItsPrice)
{
    // The first batch lies in the order of the kinds: plain, green, green, blue, violet.
    give(server::Diamond, 0);
    EXPECT_NE(bert.refusalOf<msg::CSOpenBox>("useKey: true position: 4 type: 1"), "");
    bert.say<msg::CSOpenBox>("useKey: false position: 5 type: 1");
    EXPECT_TRUE(bert.gets<msg::SCAlertNotEnoughCurrencys>()) << "a violet box does not pass for a plain one";
    // Positions begin at 1, so there is no box at 0.
    EXPECT_NE(bert.refusalOf<msg::CSOpenBox>("useKey: false position: 0 type: 1"), "");
    EXPECT_NE(bert.refusalOf<msg::CSPickUpBox>("position: 1"), "");
    EXPECT_EQ(humanOf(bert).diamond(), 0);

    // With no diamonds before, whatever he holds afterwards came out of the box.
    bert.refusalOf<msg::CSOpenBox>("useKey: false position: 1 type: 1");
    const int64_t found = humanOf(bert).diamond();
    EXPECT_TRUE(found >= 2 && found <= 5) << found;
    EXPECT_EQ(bert.refusalOf<msg::CSOpenBox>("useKey: false position: 1 type: 1"), "This box is gone.");
    EXPECT_EQ(bert.refusalOf<msg::CSPickUpBox>("position: 5"), "");

    pass(4 * server::kHour);
    server.step();
    const auto batch = bert.await<msg::SCBoxInfo>();
    const auto violet = std::ranges::find(batch.boxes(), 4, &msg::DBox::type);
    // The iterator is dereferenced below, so the test must stop if the new batch has no violet
    // box.
    ASSERT_NE(violet, batch.boxes().end());
    EXPECT_NE(bert.refusalOf<msg::CSPickUpBox>(format("position: %d", violet->postion())), "") << "the store takes one";
}

} // namespace

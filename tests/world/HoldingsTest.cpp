// What the local server makes of a player's places: marches, conquests, what they bring in, and what it refuses.
#include "server/Bag.h"
#include "server/Bonuses.h"
#include "server/Builders.h"
#include "server/Calendar.h"
#include "server/City.h"
#include "server/Purse.h"
#include "server/world/Clouds.h"
#include "server/world/Trucks.h"
#include "tests/support/Peer.h"
#include "tests/world/Commander.h"

#include <account.pb.h>
#include <battle.pb.h>
#include <build_paths.h>
#include <city.pb.h>
#include <gtest/gtest.h>
#include <kept/player.pb.h>
#include <session.pb.h>
#include <shop.pb.h>

namespace {

using namespace server;
using namespace test;

// Plays one player's holdings on a whole server with a clock of its own: Anna asks by message,
// time is pushed forward, and the outcome is read from her save on the server. ask() gives back
// the refusal, win() fights a battle to total victory, pass() lets time go by and unload()
// measures a delivery. They empty the queue of answers before they send, so that a reply to an
// earlier request is not taken for the present one. The expected sums rest on the stocks of
// commander() and the states set by campaign().
class HoldingsTest : public testing::Test {
protected:
    // The account must exist before she logs in, and the campaign must be laid out after the login
    // has created her save but before she enters the world.
    HoldingsTest()
    {
        host.addAccount("anna", "secret");
        kept = host.world().players.find(anna.enter("anna", "secret", "Anna"));
        campaign(host.world(), *kept);
        ask<msg::CSEnterWorld>("");
    }

    Place& place(int id) { return *findPlace(host.world(), *kept, id); }
    int64_t stock(int currency) const { return stockOf(kept->human(), currency); }
    void settle()
    {
        // A server does not send a login request, so waiting for one reads through whatever else
        // is pending.
        msg::CSLogin never;
        anna.receive(never);
    }
    void pass(int64_t milliseconds)
    {
        // What was asked before is dealt with at the old time; only then does the clock move.
        settle();
        now += milliseconds;
        // One step has to catch up with the whole stretch, be it a millisecond or a day.
        host.step();
    }
    // The server's refusal; empty when it obeys.
    template <class M, class... Values>
    std::string ask(const char* fields, Values... values)
    {
        settle();
        anna.say<M>(engine::format(fields, values...));
        // The notice stays empty if none arrives. An ignored request looks the same as an obeyed
        // one, so tests check the state as well.
        msg::SCErrorNotice notice;
        anna.receive(notice);
        return notice.content();
    }
    // With every building of the enemy destroyed.
    template <class M, class... Values>
    void win(const char* fields, Values... values)
    {
        settle();
        anna.say<M>(engine::format(fields, values...));
        const auto battle = anna.await<msg::SCBattleInfo>();
        // Comes after the battle has been received, since pass() reads away everything that is
        // waiting.
        if (fightingFor > 0) pass(fightingFor);
        msg::CSBattleResult report;
        report.set_battleid(battle.battleid());
        report.set_battletype(battle.battletype());
        for (const msg::DBattleBuilding& building : battle.buildings()) {
            msg::DBattleBuildingResult& ruin = *report.add_buidlings();
            ruin.set_id(building.id());
            ruin.set_hp(0);
        }
        anna.send(report);
        // Kept as a member for tests that look at the loot or the kind of victory afterwards.
        result = anna.await<msg::SCBattleResult>();
    }
    // What the truck of that place has brought.
    int64_t unload(int id, int currency)
    {
        // Emptied first, so that the stock afterwards is the load itself and there is room for it.
        // What she had of that currency is lost.
        setStock(*kept->mutable_human(), currency, 0);
        ask<msg::CSCollectWorldResource>("id: %d", id);
        return stock(currency);
    }

    // Members are initialised in this order: the clock reads now, the server uses the clock, and
    // the peer needs the server. Moving one of them would let another use it too early.
    int64_t now = 20'000 * kDay, fightingFor = 0;
    Server host{{.folder = commander().saved(), .content = CONTENT_FOLDER, .clock = [this] { return now; }}};
    Peer anna{host};
    // Points into the server's own data and is set once the login has made the save; the test does
    // not own it.
    saved::Player* kept;
    msg::SCBattleResult result;
};

TEST_F(HoldingsTest, AMarchIsPaidForShortenedAndEndsInAConquestThatPays)
{
    // None of these can be marched on as the campaign leaves them, whether they are points,
    // already hers, under siege or hostile.
    for (const int id : {kGarrison, kMine, kSubject, kBesieged, kInvader, kLord})
        EXPECT_NE(ask<msg::CSInvadeFortress>("fortressId: %d", id), "") << id;
    EXPECT_NE(ask<msg::CSShorternMatchTimeByDiamond>("fortressId: %d", kInvader), "") << "nobody hurries his enemy";
    EXPECT_EQ(ask<msg::CSInvadeFortress>("fortressId: %d", kStranger), "");
    EXPECT_EQ(stock(Power), 100 - 35);
    EXPECT_EQ(place(kStranger).leftfortresstimestamp(), now + 3 * kMinute);
    EXPECT_NE(ask<msg::CSAttackFortress>("id: %d isConquer: true", kStranger), "");

    // An item that she has but that is meant for something else is refused, and so is the next
    // one, which is not in her bag.
    EXPECT_NE(ask<msg::CSShorternMatchTime>("fortressId: %d itemId: %d", kStranger, kScoutingOrder), "");
    EXPECT_NE(ask<msg::CSShorternMatchTime>("fortressId: %d itemId: 70003", kStranger), "");
    EXPECT_EQ(ask<msg::CSShorternMatchTime>("fortressId: %d itemId: %d", kStranger, kTailwind), "");
    pass(kMinute);
    EXPECT_EQ(ask<msg::CSShorternMatchTimeByDiamond>("fortressId: %d", kStranger), "");
    // Of the three minutes one went to the tailwind and one has passed, so a single minute is paid
    // for.
    EXPECT_EQ(stock(Diamond), 500 - 2) << "the price of the one minute that was left";
    // On arrival the siege begins, and the same place now carries the time at which it ends.
    EXPECT_EQ(place(kStranger).rematchlefttime(), now + 12 * kHour);
    EXPECT_NE(ask<msg::CSShorternMatchTime>("fortressId: %d itemId: %d", kStranger, kTailwind), "");
    // The refused second use must not take the item: of two tailwinds one was used, and one is
    // left.
    EXPECT_EQ(countItems(*kept, kTailwind), 1);

    win<msg::CSAttackFortress>("id: %d isConquer: true", kStranger);
    EXPECT_EQ(place(kStranger).relation(), Held);
    EXPECT_EQ(place(kStranger).invadestatus(), NoInvasion);
    EXPECT_EQ(place(kStranger).owner().name(), "Anna");
    EXPECT_NE(ask<msg::CSDisconnectFortress>("fortressId: %d", kStranger), "") << "not in its first hour";
    pass(17 * kHour);
    // Deliveries come in spells of eight hours. In 17 hours two are complete, so 16 hours at 350
    // make 5600, of which 40 percent are 2240; the last hour is still running.
    EXPECT_EQ(unload(kStranger, Gold), 2 * 8 * 350 * 40 / 100);
    EXPECT_EQ(unload(kStranger, Gold), 0);

    EXPECT_EQ(ask<msg::CSDisconnectFortress>("fortressId: %d", kStranger), "");
    // A place that is given up lies empty at first; within two hours somebody new has settled
    // there.
    EXPECT_EQ(place(kStranger).type(), Site);
    pass(2 * kHour);
    EXPECT_EQ(place(kStranger).type(), CityPlace);
    EXPECT_NE(place(kStranger).player().id(), 0);
    EXPECT_EQ(place(kStranger).relation(), Stranger);
}

TEST_F(HoldingsTest, WhoRulesAllHeMayLosesHisOldestSubject)
{
    // The headquarters is building 0 because commander() adds it first.
    kept->mutable_buildings(0)->mutable_common()->set_confid(11001); // a first headquarters rules two
    win<msg::CSAttackFortress>("id: %d isConquer: true", kBesieged);
    EXPECT_EQ(place(kSubject).relation(), Held);
    // kSubject and kBesieged fill both seats. This third conquest has to push out kSubject, which
    // was held before the test began.
    ask<msg::CSInvadeFortress>("fortressId: %d", kStranger);
    pass(3 * kMinute);
    win<msg::CSAttackFortress>("id: %d isConquer: true", kStranger);
    EXPECT_EQ(place(kSubject).relation(), Stranger);
    EXPECT_EQ(place(kBesieged).relation(), Held);
    EXPECT_EQ(place(kStranger).relation(), Held);
}

TEST_F(HoldingsTest, SiegesEndAndALordIsShakenOff)
{
    // Twelve hours is just what the campaign gave the siege of kBesieged, and twice what it gave
    // the rematch.
    pass(12 * kHour);
    EXPECT_EQ(place(kBesieged).invadestatus(), NoInvasion);
    EXPECT_EQ(place(kRematch).relation(), Stranger);
    // The rest of the test needs a lord, so it stops here if the invader has not become one.
    ASSERT_EQ(place(kInvader).relation(), Lord);
    EXPECT_NE(ask<msg::CSExchangeFunc>("funcType: 20 params: %d", kInvader), "") << "not in the first hour";
    EXPECT_NE(ask<msg::CSDisconnectFortress>("fortressId: %d", kInvader), "");
    EXPECT_NE(ask<msg::CSChangeFortressPlayer>("fortressId: %d", kInvader), "");
    EXPECT_EQ(kept->reports().rbegin()->subtype(), 9);

    // Of what he collects, his lord gets a share; a report sums it up.
    saved::Building& mine = addBuilding(host.world(), *kept, GoldMine, firstLevelOf(GoldMine), {10, 10});
    setStock(*kept->mutable_human(), Gold, 0);
    for (int i = 0; i < 2; ++i) {
        // Two rounds of 100 are split 60 to 40. She keeps 120, and a single report adds up the
        // lord's 80 instead of two reports showing 40 each.
        mine.set_stock(100);
        ask<msg::CSCollectBuilding>("id: %lld", mine.common().id());
    }
    EXPECT_EQ(stock(Gold), 2 * 60);
    EXPECT_EQ(kept->reports().rbegin()->subtype(), 10);
    EXPECT_EQ(kept->reports().rbegin()->resource(0).amount(), 2 * 40);
    Purse purse(*host.world().clientOf(kept->human().id()));
    // Leaves room for 30. As that is her 60 percent, 50 can be taken from the mine: 30 for her, 20
    // for the lord, and 50 stay in it.
    purse.add(Gold, purse.room(Gold) - 30);
    mine.set_stock(100);
    ask<msg::CSCollectBuilding>("id: %lld", mine.common().id());
    EXPECT_EQ(std::pair(purse.room(Gold), mine.stock()), (std::pair<int64_t, int64_t>(0, 50))) << "his share needs no room";

    // Rising against the lord is a battle like the others, though it is asked for with another
    // request.
    win<msg::CSAbandonFortress>("id: %d", kInvader);
    EXPECT_TRUE(result.isresist());
    EXPECT_EQ(lordPlace(host.world(), *kept), nullptr);

    // His place lies under this cloud, which has to be opened before the lord can be dealt with.
    openCloud(host.world(), *kept, kLordsCloud);
    place(kLord).set_rematchlefttime(now - kHour);
    // A millisecond is enough for a step, in which the server notices that the siege is over.
    pass(1);
    kept->mutable_human()->set_diamond(1);
    kept->mutable_human()->set_gold(0);
    ask<msg::CSExchangeFunc>("funcType: 20 params: %d", kLord);
    EXPECT_EQ(place(kLord).relation(), Lord) << "without the ransom";
    // The ransom is a day of income: 24 * 350 = 8400 gold.
    setStock(*kept->mutable_human(), Gold, 24 * 350);
    EXPECT_EQ(ask<msg::CSExchangeFunc>("funcType: 20 params: %d", kLord), "") << "his siege ended an hour ago";
    EXPECT_NE(ask<msg::CSExchangeFunc>("funcType: 20 params: %d", kSubject), "");
}

TEST_F(HoldingsTest, FullStoresTakeWhatIsWonOrGivenBack)
{
    const int64_t mine = addBuilding(host.world(), *kept, GoldMine, firstLevelOf(GoldMine), {10, 10}).common().id();
    Purse purse(*host.world().clientOf(kept->human().id()));
    const int64_t before = stock(Gold);
    ASSERT_EQ(ask<msg::CSUpgradeBuilding>("id: %lld", mine), "");
    // Taken from the stock, so the test holds whatever the tables ask for the upgrade.
    const int64_t price = before - stock(Gold);
    purse.add(Gold, purse.room(Gold));
    const int64_t full = stock(Gold);
    EXPECT_EQ(ask<msg::CSCancelBuilding>("id: %lld", mine), "");
    // Half the price comes back on top of a full store; an odd price is rounded down, so 101 gives
    // 50.
    EXPECT_EQ(stock(Gold), full + price / 2);
    win<msg::CSAttackFortress>("id: %d", kMine);
    // Without any loot the comparison below would prove nothing.
    ASSERT_GT(result.resource_size(), 0);
    EXPECT_GT(stock(Gold), full + price / 2);
}

TEST_F(HoldingsTest, AMineBringsInWhatEachHourWasWorth)
{
    World& world = host.world();
    saved::Building& mine = addBuilding(world, *kept, GoldMine, firstLevelOf(GoldMine), {10, 10});
    // Read anew at each call, because the rate follows the mine's level and the upgrade changes
    // it.
    const auto perHour = [&] { return numberOf(world, mine, "resourcePerHour"); };
    const int64_t first = perHour();
    msg::DBuildingWorker& builder = *kept->mutable_workers(0);
    // The upgrade is entered by hand on both sides. Building and builder must agree on the status,
    // and the builder names the mine and the end of the work.
    mine.mutable_common()->set_status(Upgrading);
    builder.set_status(Upgrading);
    builder.set_buildingid(mine.common().id());
    builder.set_lefttimestamp(now + kHour);
    // The clock moves without a step, so finishing the work is left to the call below, as for a
    // player who was away.
    now += 2 * kHour;
    finishWorksUnseen(world, *kept);
    settleOutput(world, *kept, mine);
    EXPECT_GT(perHour(), first);
    // The upgrade ended halfway: one hour counts at the old rate and one at the new. With rates of
    // 100 and 150 that would be 250, not 300.
    EXPECT_EQ(mine.stock(), first + perHour()) << "it works on while it is raised";

    auto& statue = (*kept->MutableExtension(saved::statues)->mutable_standing())[77];
    for (const auto& [sn, row] : world.tables.rows("ConfSparAttribute"))
        if (field(world.tables, "ConfSparAttribute", sn, "effectTypeId") == Effect::GoldOutput) statue.set_attribute(sn);
    statue.set_strengthening(1);
    statue.set_stronguntil(now + kHour);
    // Statue and polish were written straight into the save, so the bonuses have to be reckoned
    // again by hand.
    reckonBonuses(world, *kept);
    const int polished = outputBonusOf(*kept, Gold);
    mine.set_stock(0);
    now += 2 * kHour;
    host.step();
    settleOutput(world, *kept, mine);
    // The polish lasts for the first of the two hours, after which half the bonus is left. With
    // 100 an hour and a bonus of 10 percent the mine holds 110 + 105 = 215.
    EXPECT_EQ(mine.stock(), perHour() * (100 + polished) / 100 + perHour() * (100 + polished / 2) / 100) << "polish has its time";
}

TEST_F(HoldingsTest, ARaidEndsAnInvasionEitherWay)
{
    pass(25 * kMinute);
    fightingFor = kMinute;
    for (const int id : {kBesieged, kInvader}) {
        // The fight lasts a minute, so this deadline runs out in the middle of it. The result must
        // still count for the place as it was when the battle began.
        place(id).set_rematchlefttime(now + 1); // it would end meanwhile
        win<msg::CSAttackFortress>("id: %d", id);
        EXPECT_EQ(place(id).invadestatus(), NoInvasion);
        EXPECT_EQ(place(id).relation(), Rematch);
    }
    // A day later the beaten invader must not have become her lord after all.
    pass(kDay);
    EXPECT_EQ(lordPlace(host.world(), *kept), nullptr);
}

TEST_F(HoldingsTest, OpponentsAreChangedFreeOrForAnItem)
{

    // The first change is free and leaves her one order in the bag; the second uses it up. The
    // third is refused until half an hour has gone by.
    for (const int ordersLeft : {1, 0}) {
        const int64_t before = place(kStranger).player().id();
        EXPECT_EQ(ask<msg::CSChangeFortressPlayer>("fortressId: %d", kStranger), "");
        EXPECT_EQ(countItems(*kept, kScoutingOrder), ordersLeft);
        EXPECT_NE(place(kStranger).player().id(), before);
    }
    EXPECT_NE(ask<msg::CSChangeFortressPlayer>("fortressId: %d", kStranger), "");
    pass(30 * kMinute);
    EXPECT_EQ(ask<msg::CSChangeFortressPlayer>("fortressId: %d", kStranger), "");
}

TEST_F(HoldingsTest, PointsPumpOilAndAreMannedAgainAndRaidsAreCounted)
{
    win<msg::CSAttackFortress>("id: %d", kMine);
    ASSERT_EQ(place(kMine).type(), Site);
    pass(kHour);
    EXPECT_EQ(ask<msg::CSFinishFortressTime>("id: %d", kMine), "");
    EXPECT_EQ(stock(Diamond), 500 - 6);
    EXPECT_EQ(place(kMine).type(), ResourcePoint);
    EXPECT_EQ(place(kMine).npcid(), kMine);
    EXPECT_NE(ask<msg::CSFinishFortressTime>("id: %d", kMine), "");

    // What the stores don't take waits.
    Purse purse(*host.world().clientOf(kept->human().id()));
    purse.add(Oil, purse.room(Oil) - 100);
    // The truck holds 700 but the stores take 100. That is no refusal; the next call is, since
    // nothing more fits.
    EXPECT_EQ(ask<msg::CSCollectWorldResource>("id: %d", kMine), "");
    EXPECT_EQ(ask<msg::CSCollectWorldResource>("id: %d", kMine), "Your stores are full.");
    // Gold that is sent from the same place must not push out the oil that still waits there.
    sendTruck(*host.world().clientOf(kept->human().id()), *kept, place(kMine), Gold, 50);
    // Two hours at 350 make 700, and 100 of them were taken above, so 600 are left.
    EXPECT_EQ(unload(kMine, Oil), 2 * 350 - 100);

    EXPECT_NE(ask<msg::CSResetFortressRefreshCount>("id: %d", kDen), "") << "it has raids left";
    for (const int resetsLeft : {1, 0}) {
        EXPECT_EQ(ask<msg::CSResetFortressRefreshCount>("id: %d", kSpentDepot), "");
        EXPECT_EQ(place(kSpentDepot).refreshcount(), resetsLeft);
        // One raid is enough to empty the depot again, and an empty depot is what the next reset
        // requires.
        place(kSpentDepot).set_count(1);
        win<msg::CSAttackFortress>("id: %d", kSpentDepot);
        EXPECT_GE(result.items_size(), 2);
    }
    EXPECT_GE(countItems(*kept, 40001), 2);
    EXPECT_NE(ask<msg::CSResetFortressRefreshCount>("id: %d", kSpentDepot), "");
    // A new day gives back both the raids and the two resets.
    pass(kDay);
    EXPECT_EQ(place(kSpentDepot).count(), 3);
    EXPECT_EQ(place(kSpentDepot).refreshcount(), 2);
}

TEST_F(HoldingsTest, ALandDeliversAndItsFortressKeepsOnlyMovesThatFit)
{
    EXPECT_NE(ask<msg::CSEnterContestedFortress>("id: %d", kOthersLand), "");
    win<msg::CSAttackFortress>("id: %d", kOthersLand);
    pass(9 * kHour);
    // The land delivers hour by hour, so all nine hours have arrived.
    EXPECT_EQ(unload(kOthersLand, Steel), 9 * 350);
    // This site delivers every two hours: nine hours hold four deliveries, and the odd hour leaves
    // one more to wait for the next, as the line below checks.
    EXPECT_EQ(unload(kSite, Oil), 4 * 2 * 350);
    EXPECT_EQ(place(kSite).collectlefttimestamp(), now + kHour);

    // ask() would drop the answer, and here the answer is what matters.
    const auto inside = [&] {
        settle();
        anna.say<msg::CSEnterContestedFortress>(engine::format("id: %d", kOthersLand));
        return anna.await<msg::SCEnterContestedFortress>();
    };
    // Must live as long as the two references into it below.
    const msg::SCEnterContestedFortress before = inside();
    const msg::DCommonBuilding &first = before.buildings(0), &second = before.buildings(1);
    const char* move = "fortressId: %d buildingId: %lld x: %d y: %d";
    // Onto another building, over the lower edge, and to the largest number, to which no width can
    // be added without an overflow.
    for (const auto& [x, y] : {std::pair(second.x(), second.y()), {-1, 5}, {INT32_MAX, 5}})
        ask<msg::CSMoveContestedBuilding>(move, kOthersLand, first.id(), x, y);
    ask<msg::CSMoveContestedBuilding>(move, kOthersLand, 1, 4, 4);
    // The whole answers are compared, so a refused move may not shift any other building either.
    EXPECT_EQ(inside().DebugString(), before.DebugString());
    ask<msg::CSMoveContestedBuilding>(move, kOthersLand, first.id(), 4, 4);
    EXPECT_EQ(inside().buildings(0).x(), 4);
}

} // namespace

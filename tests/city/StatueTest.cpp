// Statues from the metal to their bonus, by touches against the local server.
#include "game/config/ConfSparAttribute.h"
#include "game/model/BufferModel.h"
#include "game/net/requests/MonumentCSHelper.h"
#include "server/Bonuses.h"
#include "server/Purse.h"
#include "server/battle/BattleInput.h"
#include "tests/panels/PlayerTest.h"

#include <kept/player.pb.h>
#include <monument.pb.h>

namespace {

using namespace varn;

// Takes statues through their whole life on a small base: cast from metal, waited for or hurried,
// placed, polished and melted down. The first two tests work through taps and requests, calling
// sync before they compare metal, bonus and decorations. Their steps build on each other, so the
// metal counted at the end depends on the castings before it. The third test leaves the screen
// alone: it writes statues straight into the server's saved data, has the bonuses reckoned and
// measures what each effect changes.
constexpr int32_t kBronze = 50001, kSilver = 50002, kPolish = 50004;
constexpr int32_t kGuardian = 451001, kChampion = 452001, kWorker = 453001, kStrategist = 454001;
constexpr double kSecondThoughts = 6; // seconds before a statue may be given up

// The stock decides what the tests can do: 40 bronze pay for several statues, 5 silver are too few
// for one, and the single polish serves once.
test::Base withSmelter()
{
    test::Base base;
    base.add(1, 5, 26, 17).add(37, 1, 33, 17).add(9, 1, 22, 17).add(18, 1, 22, 22).add(27, 1, 27, 24);
    base.add(2, 1, 34, 23, "place: 1" + test::Base::soldiers(1001, 2));
    base.more = "items { itemId: 901 sn: 50001 num: 40 } items { itemId: 902 sn: 50002 num: 5 } items { itemId: 903 sn: 50004 num: 1 }";
    return base;
}

class StatueTest : public test::PlayerTest {
protected:
    StatueTest() : PlayerTest(withSmelter()) {}

    // The city has to be unlocked before the smelter can be selected, and its buttons get half a
    // second to appear. A failed ASSERT leaves only this helper, so the calling test goes on.
    void pressAtSmelter(const std::string& button)
    {
        ASSERT_TRUE(waitFor([] { return !city().isLocked(); }));
        select(unitOf(BuildingType::Titanium));
        visitor.wait(0.5);
        tap(button);
    }
    void castAtOnce(int32_t statue)
    {
        MonumentCSHelper::CSBuyMonument(statue);
        MonumentCSHelper::CSCompleteMonument();
        sync();
    }
    // The statue must be finished before it can be placed, hence the completion inside castAtOnce
    // first. Placing may still be refused, as the second test shows with its last statue.
    void erect(int32_t statue)
    {
        castAtOnce(statue);
        MonumentCSHelper::CSPlaceMonument(0, 0);
        sync();
    }
};

// Bronze tells the story in numbers: 40, less 6 for the casting, is 34, and melting down returns
// half of the 6, which makes 37.
TEST_F(StatueTest, IsCastWaitedForPlacedPolishedAndTakenBack)
{
    tap("Build");
    visitor.wait(1.5);
    tap("Special");
    picture("statues_in_build_menu");
    tap("Cast in the titanium smelter");
    ASSERT_TRUE(sees("Statues in your base: 0/3"));
    tap("Attack");
    tapNear("btn_desc", "Silver champion");
    ASSERT_TRUE(sees("Troops' hit points +8%\nTroops' damage +6%\nIt gets one of these*"));
    picture("statue_effects");
    tap("OK");
    tapNear("btn_1", "5");
    ASSERT_TRUE(sees("For statues of twice the effect*"));
    picture("statue_metal_tip");
    // Five silver don't cover the price. The refusal must take no metal, and the tip opened above
    // has to be gone by then.
    tapNear("Cast", "Silver champion");
    ASSERT_TRUE(sees("You have too little metal*"));
    EXPECT_FALSE(find("For statues of twice the effect*"));
    EXPECT_EQ(held(kSilver), 5);

    visitor.wait(0.5);
    // The second tap of the pair must not pay again: 34 is left, where two castings would leave
    // 28.
    doubleTap(Eyes::findNear("Cast", "Bronze champion"));
    EXPECT_FALSE(module(ModuleId::StatueBuild));
    EXPECT_EQ(held(kBronze), 34);
    pressAtSmelter("btn_statue");
    ASSERT_TRUE(sees("1 min 5* s"));
    picture("statue_waiting");
    // The casting takes about two minutes. From 1 min 5* s, 90 seconds later 2* s remain, and
    // another 30 seconds finish it and close the waiting panel.
    pauseFor(90);
    EXPECT_TRUE(find("2* s", module(ModuleId::StatueWait))) << screen();
    pauseFor(30);
    EXPECT_FALSE(module(ModuleId::StatueWait));

    pressAtSmelter("btn_statue");
    ASSERT_TRUE(sees("Troops' * +*%"));
    picture("statue_done");
    tapIn(ModuleId::StatuePlace, "btn_place");
    ASSERT_TRUE(waitFor([] { return pending() && !city().isLocked(); }));
    picture("statue_placing");
    confirm();
    sync();
    ASSERT_EQ(model().getDecoNum(), 1);
    expectServerAgrees();

    // Which effect the statue got isn't fixed beforehand, so the expected numbers come from the
    // row that the placed decoration names.
    const auto& attribute = *rowOf<ConfSparAttribute>(dynamic_cast<DecoData&>(*unitOf(BuildingType::Decoration)->getData()).attributeId);
    // Asks the model afresh at each call, so the same lambda follows the bonus through polishing,
    // its end and the melting down.
    const auto bonus = [&] {
        return BufferModel::Instance()->getBuffInfoByType(BuffClass::Statue, attribute.effectTypeId).addpercentage();
    };
    EXPECT_EQ(bonus(), attribute.effectNum);
    select(unitOf(BuildingType::Decoration));
    tap("btn_buff");
    tap("btn_yes");
    sync();
    picture("statue_polished");
    EXPECT_EQ(held(kPolish), 0);
    EXPECT_EQ(bonus(), 2 * attribute.effectNum);
    // Polish doubles the effect for eight hours. After that the plain value must return without
    // any further touch.
    pauseFor(8 * 3600);
    EXPECT_EQ(bonus(), attribute.effectNum);

    select(unitOf(BuildingType::Decoration));
    tap("Melt down");
    visitor.wait(kSecondThoughts);
    picture("statue_taking_back");
    tap("btn_yes");
    sync();
    EXPECT_EQ(model().getDecoNum(), 0);
    EXPECT_EQ(held(kBronze), 37);
    EXPECT_EQ(bonus(), 0);
}

// One casting at a time, two statues of a kind and three in all are the limits met here. A casting
// costs 6 bronze; cancelling the first one leaves 39 of 40, so 5 came back.
TEST_F(StatueTest, IsCancelledHurriedAndMeltedAndNeedsItsRoom)
{
    MonumentCSHelper::CSBuyMonument(kGuardian);
    MonumentCSHelper::CSBuyMonument(kGuardian);
    ASSERT_TRUE(sees("The smelter holds a statue already."));
    MonumentCSHelper::CSPlaceMonument(0, 0);
    ASSERT_TRUE(sees("No statue is ready."));
    pressAtSmelter("btn_cancel_statue");
    tap("btn_yes");
    sync();
    EXPECT_EQ(held(kBronze), 39);

    for (int i = 0; i < 2; ++i) erect(kGuardian);
    MonumentCSHelper::CSBuyMonument(kGuardian);
    sync();
    // Read after the sync, so that only the hurrying that follows can lower the diamonds.
    const int64_t diamonds = human().diamond();
    pressAtSmelter("btn_speed_statue");
    tap("btn_yes");
    sync();
    EXPECT_LT(human().diamond(), diamonds);
    pressAtSmelter("btn_statue");
    ASSERT_TRUE(sees("Both plinths of this kind are taken*"));
    tapIn(ModuleId::StatuePlace, "btn_place");
    // With both plinths taken the button must not start a placing.
    EXPECT_FALSE(pending());
    tapIn(ModuleId::StatuePlace, "btn_return");
    visitor.wait(kSecondThoughts);
    // Waiting alone sends nothing: the request to remove goes out only with the yes below.
    EXPECT_TRUE(received<msg::CSRemoveMonument>().empty());
    tap("btn_yes");
    sync();
    EXPECT_FALSE(module(ModuleId::StatuePlace));
    // Three guardians were cast after the cancelling, 18 bronze in all, and melting the third
    // returned 3: 39 - 18 + 3 = 24.
    EXPECT_EQ(held(kBronze), 39 - 3 * 6 + 3);

    erect(kWorker);
    // Two guardians and the worker already fill the three places, so the strategist is cast but
    // stays in the smelter, where its panel gives the reason.
    erect(kStrategist);
    ASSERT_TRUE(sees("There is no room for this statue."));
    pressAtSmelter("btn_statue");
    ASSERT_TRUE(sees("You have all the statues that your smelter allows*"));
    tapIn(ModuleId::StatuePlace, "btn_close");
    city().setToPos(unitOf(BuildingType::Decoration)->position());
    picture("statues_walk");
    expectServerAgrees();
}

TEST_F(StatueTest, EveryEffectCountsWhereItSays)
{
    server::World& world = server.world();
    // The same player attacks and defends, so one battle input shows the bonuses of both sides. It
    // is built anew for each measurement.
    const auto battle = [&] {
        msg::SCBattleInfo input = server::newBattle(world, server::CityBattle);
        server::addAttacker(world, input, anna());
        server::addDefender(world, input, anna(), server::Spoils::None);
        return input;
    };
    // Works on a copy of the building with an empty stock and an hour of output due, so measuring
    // doesn't change the player's own building.
    const auto goldOfAnHour = [&] {
        server::saved::Building mine = *server::findBuilding(anna(), 4);
        mine.set_stock(0);
        mine.set_since(world.now() - 3'600'000);
        server::settleOutput(world, anna(), mine);
        return mine.stock();
    };
    struct Case {
        int32_t statue, effect;
        std::function<int64_t()> measure;
        int64_t without, with;
    };
    // Each row gives the value without and with the statue. For example 1400 hit points become
    // 1470, which is 5% more, and 240 gold with 6% more is 254.4, counted as 254. Effect 2001 must
    // leave gold at 240.
    const Case cases[] = {
        {kGuardian, 6001, [&] { return battle().buildings(2).hp(); }, 1400, 1470},
        {kGuardian, 5001, [&] { return battle().buildings(2).atkadd(); }, 0, 4},
        {kChampion, 14001, [&] { return battle().atksoldiers(0).soldiers(0).atkadd(); }, 0, 3},
        {kWorker, 1001, goldOfAnHour, 240, 264},
        {kWorker, 2001, goldOfAnHour, 240, 240},
        {kWorker, 4001, goldOfAnHour, 240, 254},
        {kStrategist, 7001, [&] { return battle().attacker().command(); }, 30, 33},
    };
    for (const Case& each : cases) {
        auto& standing = *anna().MutableExtension(server::saved::statues)->mutable_standing();
        // Clearing takes away the statue of the case before. The bonuses are reckoned after each
        // change to the standing statues, and only then measured.
        standing.clear();
        server::reckonBonuses(world, anna());
        EXPECT_EQ(each.measure(), each.without) << each.effect;
        const auto isIt = [&](const ConfSparAttribute& row) { return row.miracleID == each.statue && row.effectTypeId == each.effect; };
        standing[77].set_attribute(firstRow<ConfSparAttribute>(isIt)->sn);
        server::reckonBonuses(world, anna());
        EXPECT_EQ(each.measure(), each.with) << each.effect;
    }
}

} // namespace

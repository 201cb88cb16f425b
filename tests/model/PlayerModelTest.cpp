// What the player can pay, what is missing, and what it costs in diamonds.
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/model/CurrencyModel.h"
#include "game/model/PlayerModel.h"

#include <gtest/gtest.h>

#include <shared.pb.h>

namespace varn {

namespace {

// Asks one PlayerModel, filled with a fixed record, what it holds, what it lacks and which tips
// are open. Price rows are built by hand, so these cases load no config tables. googletest
// constructs the fixture anew for each TEST_F, so each of them starts from 900 gold, 6000000000
// oil and 50 steel. The price curve is a static function of its points and needs no player.
struct PlayerModelTest : testing::Test {
    PlayerModelTest()
    {
        msg::DHuman& human = player.getMutableHuman();
        human.set_gold(900);
        human.set_oil(6'000'000'000);
        human.set_steel(50);
        human.set_load(450);
        human.set_loadmax(500);
        human.set_challenge(7);
    }
    PlayerModel player;
};

} // namespace

TEST_F(PlayerModelTest, KnowsWhatIsEnough)
{
    struct Case { int32_t currency; int64_t amount; bool enough; int32_t stock, lack; };
    // Stocks are compared in 64 bits but read in 32. Oil reads as INT32_MAX, while its lack is
    // 5999999999 - 6000000000 = -1. Load counts the free room, 500 - 450 = 50. Challenge is
    // checked against 7 and still reads 0; type 99 is unknown and lacks nothing.
    const Case cases[] = {
        {CurrencyType::Gold, 900, true, 900, 0},
        {CurrencyType::Gold, 901, false, 900, 1},
        {CurrencyType::Oil, 5'999'999'999, true, INT32_MAX, -1},       // a rich player is not a debtor
        {CurrencyType::Load, 51, false, 50, 1},
        {CurrencyType::Challenge, 8, false, 0, 1},
        {CurrencyType::Steel, -5, true, 50, -55},
        {99, 1'000'000, true, 0, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.currency);
        EXPECT_EQ(player.isCurrencyEnough(c.currency, c.amount), c.enough);
        EXPECT_EQ(player.getResByType(c.currency), c.stock);
        EXPECT_EQ(player.getCurrencyLackAmount(c.currency, c.amount), (ResPair{c.currency, c.lack}));
    }
}

TEST_F(PlayerModelTest, PricesOfRowsCountEveryPiece)
{
    ConfBuilding wall;
    wall.upgradeResource1 = CurrencyType::Gold;
    wall.upgradeCost1 = 500;
    // Oil is named without a cost, so it must not turn up among the pairs below.
    wall.upgradeResource2 = CurrencyType::Oil;
    wall.upgradeResource3 = CurrencyType::Steel;
    wall.upgradeCost3 = 20;
    EXPECT_TRUE(player.isBuildingResourceEnough(&wall));
    EXPECT_EQ(player.getNotEnoughResType(&wall), -1);
    EXPECT_EQ(player.getResPair(&wall, 3), (std::vector<ResPair>{{CurrencyType::Gold, 1500}, {CurrencyType::Steel, 60}}));
    // One wall could be paid, three can't.
    EXPECT_EQ(player.getNotEnoughRes(&wall, 3), (std::vector<ResPair>{{CurrencyType::Gold, 600}, {CurrencyType::Steel, 10}}));

    ConfActor rifle, tank;
    rifle.trainingResource = tank.trainingResource = CurrencyType::Gold;
    rifle.trainingCost = 100;
    tank.trainingCost = 400;
    EXPECT_FALSE(player.isBuildActorResEnough(&tank, 4, nullptr, 0));
    // Four tanks cost 1600 gold against 900; seven rifles return 700, which leaves exactly 900 to
    // pay.
    EXPECT_TRUE(player.isBuildActorResEnough(&tank, 4, &rifle, 7)) << "replaced soldiers give their price back";
}

TEST_F(PlayerModelTest, TipsStayOpenUntilTheyAreSeen)
{
    EXPECT_EQ(player.getGameTips(113, 5), 1);
    EXPECT_EQ(player.getGameModuleTip(113), 1);
    player.setGameTips(113, 5, 2);
    EXPECT_EQ(player.getGameModuleTip(113), 0);
    EXPECT_EQ(player.getGameTips(113), 0);
    EXPECT_EQ(player.getGameTips(114), 1);
    EXPECT_EQ(player.getGameModuleTip(114), 0) << "a module without tips of its own";
}

TEST(CurrencyModelTest, PricesFollowTheCurve)
{
    const std::vector<DiamondPair> time{{60, 1}, {3600, 20}, {86400, 260}};
    const std::vector<DiamondPair> single{{100, 2}};
    struct Case { int64_t amount; const std::vector<DiamondPair>& points; int32_t price; };
    // Beyond the last point the rest is priced by the curve again: 90000 = 86400 + 3600, so 260 +
    // 20 = 280.
    const Case cases[] = {
        {0, time, 0}, {30, time, 1}, {60, time, 1}, {1800, time, 11}, {3600, time, 20}, {90000, time, 280},
        {50, single, 2}, {250, single, 6}, {300, single, 6}, {10, {}, 0},
    };
    for (const Case& c : cases) EXPECT_EQ(CurrencyModel::calculation(c.amount, c.points), c.price) << c.amount;
}

} // namespace varn

// The player's record, what the player can pay, and prices in diamonds.
#include "engine/base/Director.h"
#include "engine/platform/Jni.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ConfShopItem.h"
#include "game/config/ConfTech.h"
#include "game/model/CurrencyModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "tests/support/MessageTest.h"

#include <city.pb.h>
#include <profile.pb.h>
#include <shared.pb.h>

using namespace varn;
using test::messageOf;
using Pairs = std::vector<ResPair>;

// Feeds the shared models with records, config rows and server messages written as text, then
// checks stocks, shortages, storage room, tips and diamond prices from C++ and partly from Lua.
// tables() has to fill the rows before rowOf() or a script asks for them by number, and human()
// has to set what the player owns before a shortage is computed. The function declared here is the
// platform's entry for a cancelled payment; C linkage matches it by name alone, so the linker
// won't notice a parameter list that differs from the definition.
extern "C" void Java_com_zel_lib_GameActivity_cancelPay(JNIEnv*, jobject);

class PlayerTest : public test::MessageTest {
protected:
    static PlayerModel& player() { return *PlayerModel::Instance(); }
    static CurrencyModel& prices() { return *CurrencyModel::Instance(); }
    static void human(const std::string& fields) { player().setHuman(messageOf<msg::DHuman>(fields)); }
};

TEST_F(PlayerTest, EveryCurrencyHasItsStock)
{
    human(
        "diamond: 11 gold: 5000000000 oil: 40 steel: 50 crystal: 60 power: 70 load: 450 loadMax: 500 challenge: 9 leagueCurrency: 12 seaGold: 21 seaOil: 22");
    // stock is the limit that payment is checked against, read is what getResByType returns in 32
    // bits. The two part for gold, which is cut to INT32_MAX but still pays 5000000000, and for
    // type 10, which pays up to 9 and reads 0. Types 1 and 2 share the diamonds.
    const struct {
        int32_t currency;
        int64_t stock;
        int32_t read;
    } cases[] = {
        {1, 11, 11},  {2, 11, 11},    {3, 5000000000, INT32_MAX},
        {4, 40, 40},  {5, 50, 50},    {6, 60, 60},
        {7, 70, 70},  {8, 50, 50},    {10, 9, 0},
        {12, 12, 12}, {1001, 21, 21}, {1002, 22, 22},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.currency);
        EXPECT_EQ(player().getResByType(c.currency), c.read);
        EXPECT_TRUE(player().isCurrencyEnough(c.currency, c.stock));
        EXPECT_FALSE(player().isCurrencyEnough(c.currency, c.stock + 1));
        EXPECT_EQ(player().getCurrencyLackAmount(c.currency, c.stock + 3), (ResPair{c.currency, 3}));
    }
    EXPECT_TRUE(player().isCurrencyEnough(99, 1000000));
    EXPECT_EQ(player().getCurrencyLackAmount(99, 5), (ResPair{99, 0}));
    // The free room would be 5 - 10 = -5 here, yet a price of 0 must still be payable.
    human("load: 10 loadMax: 5");
    EXPECT_TRUE(player().isCurrencyEnough(8, 0));
}

TEST_F(PlayerTest, RowsTellWhatTheyCostAndWhatIsMissing)
{
    tables(
        "ConfBuilding = { { sn = 1, upgradeResource1 = 3, upgradeCost1 = 100, upgradeResource2 = 4, upgradeResource3 = 5, upgradeCost3 = 20 },"
        "                 { sn = 2, upgradeResource4 = 3, upgradeCost4 = 1073741824 } },"
        "ConfTech = { { sn = 1, upgradeResource3 = 4, upgradeCost3 = 8 } }, ConfShopItem = { { sn = 1, buyResource4 = 5, buyCost4 = 30 } },"
        "ConfSceneObject = { { sn = 1, clearResource = 3, clearCost = 150 }, { sn = 2, clearResource = 3, clearCost = 151 } },"
        "ConfActor = { { sn = 1, trainingResource = 3, trainingCost = 50, trainingResource2 = 5, trainingCost2 = 4 },"
        "              { sn = 2, trainingResource = 3, trainingResource2 = 5, trainingCost2 = 40 } }");
    human("gold: 150 oil: 5 steel: 10");
    const auto* wall = rowOf<ConfBuilding>(1);
    EXPECT_EQ(player().getResPair(wall, 3), (Pairs{{3, 300}, {5, 60}}));
    EXPECT_EQ(player().getNotEnoughResType(wall), 5);
    // Only the named resource is judged: gold passes although steel is short, and type 6 passes
    // because the row doesn't ask for it.
    EXPECT_TRUE(player().checkBuildingResEnough(wall, 3));
    EXPECT_FALSE(player().checkBuildingResEnough(wall, 5));
    EXPECT_TRUE(player().checkBuildingResEnough(wall, 6));
    EXPECT_EQ(player().getNotEnoughRes(wall, 1), (Pairs{{5, 10}}));
    EXPECT_EQ(player().getNotEnoughRes(wall, 10), (Pairs{{3, 850}, {5, 190}}));              // gold covers one wall only
    // The price is 4 * 1073741824 = 4294967296. Less the 150 gold held it still exceeds 32 bits,
    // so the shortage is capped at INT32_MAX.
    EXPECT_EQ(player().getNotEnoughRes(rowOf<ConfBuilding>(2), 4), (Pairs{{3, INT32_MAX}})); // 0 in 32 bits
    EXPECT_EQ(player().getNotEnoughRes(rowOf<ConfTech>(1)), (Pairs{{4, 3}}));
    EXPECT_EQ(player().getNotEnoughRes(rowOf<ConfShopItem>(1)), (Pairs{{5, 20}}));
    EXPECT_FALSE(player().checkShopResEnough(rowOf<ConfShopItem>(1), 5));
    EXPECT_EQ(player().getResPair(rowOf<ConfSceneObject>(1)), (Pairs{{3, 150}}));
    // Unlike a building's pairs, which are listed whether or not they can be paid, a scene
    // object's pair comes back only when it is affordable: 150 of 150 gold does, 151 gives an
    // empty list.
    EXPECT_EQ(player().getResPair(rowOf<ConfSceneObject>(2)), Pairs());
    EXPECT_EQ(player().getResPair(rowOf<ConfActor>(2)), (Pairs{{5, 40}}));
    EXPECT_EQ(player().getNotEnoughRes(rowOf<ConfActor>(1), 4, nullptr, 0), (Pairs{{3, 50}, {5, 6}}));
    // Four actors need 200 gold and 16 steel. The replaced one returns 40 steel, which covers the
    // steel, but its gold has no cost, so 50 gold is still missing.
    EXPECT_EQ(player().getNotEnoughRes(rowOf<ConfActor>(1), 4, rowOf<ConfActor>(2), 1), (Pairs{{3, 50}}));

    // Scripts pass row numbers instead of rows, and a number without a row, such as scene object
    // 3, counts as not payable. Three actors need 12 steel and fail with 10, until one replaced
    // actor 2 pays for it.
    run("local player = varn.PlayerModel:Instance()"
        "assert(player:isRemoveResourceEnough(1) and not player:isRemoveResourceEnough(2) and not player:isRemoveResourceEnough(3))"
        "assert(not player:isBuildingResourceEnough(1) and not player:isTechResourceEnough(1) and not player:isShopResourceEnough(1))"
        "assert(player:isBuildActorResEnough(1, 2) and not player:isBuildActorResEnough(1, 3) and player:isBuildActorResEnough(1, 3, 2, 1))");
    human("gold: 150 oil: 8 steel: 30");
    EXPECT_EQ(player().getNotEnoughResType(wall), -1);
    run("local player = varn.PlayerModel:Instance()"
        "assert(player:isBuildingResourceEnough(1) and player:isTechResourceEnough(1) and player:isShopResourceEnough(1))");
}

TEST_F(PlayerTest, HalfOfACancelledPriceMustFitTheStorage)
{
    tables("ConfBuilding = { { sn = 1, storedResourceType1 = 3, maxStoredResource1 = 1000 } }");
    receive<msg::SCBuildingStockpile>("building { id: 1 confId: 1 }");
    human("gold: 900 diamond: 5");
    // The store holds 1000 and 900 is used, so 100 is free. Half of 201 counts as 100 and fits,
    // half of 203 is 101 and doesn't. Diamonds need no room.
    EXPECT_FALSE(player().isNotEnoughSpace({{2, 9000}, {3, 201}}));
    EXPECT_TRUE(player().isNotEnoughSpace({{2, 9000}, {3, 203}}));
    // This check takes the full amount and compares it with the capacity alone: 1000 passes
    // although 900 is already stored.
    EXPECT_FALSE(player().notEnoughSpace({{2, 9000}, {3, 1000}, {4, 1}}));
    EXPECT_TRUE(player().notEnoughSpace({{3, 1001}}));
}

TEST_F(PlayerTest, ScriptsReadTheRecordAndAResetKeepsIt)
{
    tables(
        "ConfCountryFlag = { { sn = 2, localeId = 'no', flagName = 'later.png' }, { sn = 1, localeId = 'no', flagName = 'first.png' } }");
    // The id is 2^53 + 1, the first whole number a double can't hold, so scripts must get it as a
    // string to keep its last digit.
    human("id: 9007199254740993 name: 'Ada' level: 7 gold: 12 guideIds: 5 guideIds: 7 prop {}");
    EXPECT_EQ(config.getDataSDKRoleid() + config.getDataSDKRolename() + config.getDataSDKLevel(), "9007199254740993Ada7");
    test::EventLog events({1166});
    receive<msg::SCHumanRecord>("imageIds: 5 imageIds: 5 imageIds: 7");
    EXPECT_EQ(events.take(), std::vector<int>{1166});
    // player is left global on purpose of reuse: the script after the reset reads it again.
    // Repeated fields count from 0 in scripts, and isBuyHeadImg is true for a picture that is not
    // in the received list.
    run("player = varn.PlayerModel:Instance() local human = player:getHuman()"
        "assert(human.id == '9007199254740993' and human.name == 'Ada' and human.level == 7 and human.gold == '12')"
        "assert(human.guideIds[0] == 5 and human.guideIds[1] == 7 and human.prop == nil)"
        "assert(not player:isBuyHeadImg(5) and player:isBuyHeadImg(6))"
        "assert(player:getCountryFlag('no') == 'first.png' and player:getCountryFlag('xx') == 'flag_default.png')"
        "player:saveRoleList('\\10\\2\\8\\1\\10\\2\\8\\2') player:setEnterScene(true) player:setPaymentLock(true) player:setMyArenaRank(3)");
    EXPECT_EQ(player().getRoles().size(), 2u);
    EXPECT_EQ(logged("[PlayerModel::setPaymentLock] 1"), 1);

    // The reset drops the roles, the scene flag, the payment lock and the ready flag, but keeps
    // the record, the arena rank and the pictures. A filled record therefore doesn't mean that
    // isHumanDataReady() holds.
    data->reset();
    EXPECT_TRUE(player().getRoles().empty());
    run("assert(not player:isHumanDataReady() and not player:getEnterScene() and not player:getPaymentLock())"
        "assert(player:getHuman().name == 'Ada' and player:getMyArenaRank() == 3 and not player:isBuyHeadImg(5))");
}

TEST_F(PlayerTest, ACancelledPaymentLeavesRoomForTheNext)
{
    player().setPaymentLock(true);
    // Both arguments are null, so the entry has to do its work without touching them. It only
    // queues the unlocking, which takes effect when the posted functions run.
    Java_com_zel_lib_GameActivity_cancelPay(nullptr, nullptr);
    EXPECT_TRUE(player().getPaymentLock()) << "the platform calls from a thread of its own";
    engine::runPostedFunctions();
    EXPECT_FALSE(player().getPaymentLock());
}

TEST_F(PlayerTest, AModuleHasATipUntilAllOfItsTipsWereShown)
{
    EXPECT_EQ(player().getGameModuleTip(1), 1);
    EXPECT_EQ(player().getGameTips(1, 5), 1);
    EXPECT_EQ(player().getGameModuleTip(1), 1);
    player().setGameTips(1, 5, 2);
    // The order of these reads matters. getGameTips(1) gives 1 here and 0 in the script below,
    // with nothing but reads in between, so moving one of them can change the results.
    EXPECT_EQ(player().getGameTips(1), 1);
    EXPECT_EQ(player().getGameModuleTip(1), 0);
    run("local player = varn.PlayerModel:Instance()"
        "assert(player:getGameTips(1) == 0 and player:getGameTips(1, 5) == 2)"
        "assert(player:getGameDatas(4) == nil) player:setGameDatas(4, 9, 2) assert(player:getGameDatas(4)[9] == 2)");
}

TEST_F(PlayerTest, PricesFollowTheirCurve)
{
    const std::vector<DiamondPair> seconds{{60, 1}, {3600, 20}, {86400, 260}}, single{{100, 2}};
    // Amounts between two points are interpolated and rounded up: 1800 costs 1 + 1740 * 19 / 3540
    // = 10.3, so 11. Below the first point its full price is due, and nothing is due for zero,
    // negative amounts, an empty curve or a lone point at 0. Past the end whole curves are added:
    // 250 on the single point is 2 + 2 + 2 = 6.
    const struct {
        std::vector<DiamondPair> points;
        int64_t amount;
        int32_t price;
    } cases[] = {
        {seconds, -5, 0},
        {seconds, 0, 0},
        {seconds, 30, 1},
        {seconds, 60, 1},
        {seconds, 61, 2},
        {seconds, 1800, 11},
        {seconds, 3600, 20},
        {seconds, 86400, 260},
        {seconds, 86401, 261},
        {seconds, 90000, 280},
        {seconds, INT64_MAX, INT32_MAX},
        {single, 50, 2},
        {single, 250, 6},
        {single, 300, 6},
        {{}, 10, 0},
        {{{0, 5}}, 10, 0},
        {{{1, 1}, {2000000001, 2000001}}, 1000000001, 1000001}, // the product needs more than 32 bits
    };
    for (const auto& c : cases) EXPECT_EQ(CurrencyModel::calculation(c.amount, c.points), c.price) << c.amount;
}

TEST_F(PlayerTest, EveryPricedKindHasItsOwnTable)
{
    // Each table sells 10 units for as many diamonds as its kind's number, so a price read from
    // the wrong table shows up at once.
    const std::pair<int32_t, const char*> kinds[] = {
        {3, "GoldPrice"},  {4, "OilPrice"},         {5, "Steels"},        {6, "SparPrice"},       {7, "PowerPrice"},     {11, "March"},
        {50, "TimePrice"}, {51, "WorldResourceCD"}, {102, "BattleGroup"}, {1001, "SeaGoldPrice"}, {1002, "SeaOilPrice"},
    };
    std::string rows =
        "ConfBuilding = { { sn = 1, upgradeResource1 = 3, upgradeCost1 = 20, upgradeResource2 = 4, upgradeResource4 = 5, upgradeCost4 = 1, upgradeTime = 10 } },"
        "ConfTech = { { sn = 1, upgradeResource3 = 6, upgradeCost3 = 10, upgradeTime = 20 } },";
    for (const auto& [kind, table] : kinds)
        rows += engine::format("Conf%s = { { sn = 1, resource = 10, time = 10, diamond = %d } },", table, kind);
    tables(rows);
    for (const auto& [kind, table] : kinds) EXPECT_EQ(prices().convertDiamond(kind, 10), kind) << table;
    // 20 gold is twice the only point, 1 steel costs the full first price, 10 seconds cost 50, and
    // oil without a cost adds nothing.
    EXPECT_EQ(prices().completeBuildingDiamond(rowOf<ConfBuilding>(1)), 2 * 3 + 5 + 50);
    EXPECT_EQ(prices().completeTechDiamond(rowOf<ConfTech>(1)), 6 + 2 * 50);
    EXPECT_EQ(prices().buyResDiamond({{3, 10}, {4, 0}, {7, 1}}), 3 + 7);
    // The last two steps change a row in Lua and report it with modifyConf; the new price must
    // show at once, so a curve kept from earlier calls would fail here.
    run("local prices = varn.CurrencyModel:Instance()"
        "assert(prices:speedDiamond(10) == 50 and prices:worldSpeedDiamond(10) == 11 and prices:convertDiamond(1, 500) == 0)"
        "assert(prices:getCurrencyIcon(113) == 'guild_power.png' and prices:getCurrencyIcon(103) == 'icon_res_feats.png' and prices:getAllActorSpeedUpCost() == 1)"
        "TemplateData.ConfTimePrice[1].diamond = 9 varn.DataManager:Instance():modifyConf('TemplateData.ConfTimePrice', 1)"
        "assert(prices:speedDiamond(10) == 9)");
}

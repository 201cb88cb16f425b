// Both shops and daily activity, by touches against the local server.
#include "tests/panels/ArenaTest.h"

#include "game/city/unit/FunctionUnit.h"
#include "game/model/ItemModel.h"
#include "game/model/ShopmallModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/ItemCSHelper.h"
#include "game/net/requests/LivenessCSHelper.h"
#include "game/net/requests/ShopCSHelper.h"
#include "tests/support/SampleUnits.h"

#include <session.pb.h>
#include <shop.pb.h>

namespace {

using namespace varn;
using test::progressOf;

constexpr int32_t kGoldCrate = 10001, kSteelPallet = 10003, kOvertime = 20001;

class ShopsTest : public test::ArenaTest {
protected:
    static int32_t carried(int32_t sn) { return ItemModel::Instance()->getItemNumBySnId(sn, false); }
    static int32_t indexOf(size_t place, Shop shop = Shop::Goods) { return ShopmallModel::Instance()->getAllItem(shop).at(place)->index(); }
    void openShop()
    {
        tapNear("btn_1", "Shop");
        ASSERT_TRUE(sees("Buy"));
    }
    void buy(const std::string& goods)
    {
        tapNear("Buy", goods);
        tapIn(ModuleId::ShopBuy, "btn_buy");
        sync();
    }
};

TEST_F(ShopsTest, TheShopSellsEachBatchOnceAtItsPrice)
{
    openShop();
    EXPECT_TRUE(find("From VIP 3 you can*") && !find("New goods in") && !find("Refreshes left"));
    tapNear("Buy", "Overtime");
    tapTwice(find("btn_buy", module(ModuleId::ShopBuy)));
    ASSERT_TRUE(sees("Sold out"));
    ShopCSHelper::CSBuyShopItem(indexOf(0));
    ASSERT_TRUE(sees("This is sold out."));
    EXPECT_EQ(carried(kOvertime), 5);
    EXPECT_EQ(human().gold(), 500);
    if (module(ModuleId::ShopBuy)) tapIn(ModuleId::ShopBuy, "btn_close");

    // Oil that is missing can be had for diamonds; diamonds cannot.
    buy("Crate of steel");
    ASSERT_TRUE(sees("2000"));
    picture("shop_missing_oil");
    EXPECT_FALSE(ShopmallModel::Instance()->getAllItem(Shop::Goods)[1]->buyed());
    tap("btn_yes");
    sync();
    EXPECT_EQ(carried(kSteelPallet), 2);
    EXPECT_EQ(human().oil(), 0);
    EXPECT_LT(human().diamond(), 100);
    buy("Blueprint");
    const size_t orders = received<msg::CSBuyShopItem>().size();
    buy("Pioneer company");
    ASSERT_TRUE(sees("You don't have enough diamonds*"));
    tap("Cancel");
    tapIn(ModuleId::ShopBuy, "btn_close");
    EXPECT_EQ(received<msg::CSBuyShopItem>().size(), orders);

    const int32_t before = indexOf(2);
    tapTwice(find("Refresh"));
    EXPECT_FALSE(find("Sold out") || find("Overtime"));
    EXPECT_EQ(received<msg::CSRefreshShop>().size(), 1u);
    ShopCSHelper::CSBuyShopItem(before);
    ASSERT_TRUE(sees("This is no longer on offer."));
    rest();
    tap("Refresh");
    ASSERT_TRUE(sees("No refresh is left until the next delivery."));

    held().mutable_human()->set_viplevel(3);
    say<msg::SCHumanInfoChange>("human { vipLevel: 3 timeVipOverdue: 864000000 }");
    tapIn(ModuleId::Shop, "btn_close");
    openShop();
    EXPECT_EQ(words(ModuleId::Shop, "txt_refresh_num"), "2/3");
    picture("shop_vip");
    pauseUntil(0, -5);
    tapNear("Buy", wordsOf(find("txt_name", module(ModuleId::Shop))));
    ASSERT_TRUE(module(ModuleId::ShopBuy));
    ASSERT_TRUE(sees("00:00:0*", 2));
    ASSERT_TRUE(sees("05:59:5*"));
    EXPECT_FALSE(module(ModuleId::ShopBuy)) << "what it offered is gone";
    EXPECT_EQ(words(ModuleId::Shop, "txt_refresh_num"), "3/3");
    EXPECT_TRUE(find("Overtime"));
}

TEST_F(ShopsTest, TheArenaShopTakesCoinsAndRefreshesForDiamonds)
{
    constexpr ModuleType kShop = ModuleId::ArenaShop;
    tapNear("btn_chat", "War room");
    tapNear("btn_1", "Challenge the best*");
    sync();
    tap("Claim");
    tapIn(ModuleId::Arena, "Shop");
    ASSERT_TRUE(sees("Crate of gold"));
    buy("Crate of gold");
    EXPECT_EQ(carried(kGoldCrate), 3);
    EXPECT_EQ(words(kShop, "txt_res_num"), "60");
    buy("Blueprint");
    ASSERT_TRUE(sees("You can't afford this."));
    EXPECT_EQ(received<msg::CSBuyArenaShopItem>().size(), 1u);
    tapIn(ModuleId::ShopBuy, "btn_close");
    ShopCSHelper::CSBuyArenaShopItem(indexOf(3, Shop::Arena));
    ASSERT_TRUE(sees("You have too few arena coins."));
    ShopCSHelper::CSBuyShopItem(indexOf(1, Shop::Arena));
    ASSERT_TRUE(sees("This is no longer on offer."));

    for (const std::string price : {"10", "20", "40", "60"}) {
        EXPECT_EQ(words(kShop, "txt_num"), price);
        tap("Refresh");
        ASSERT_TRUE(sees("Spend " + price + " of your diamonds on new goods?"));
        tap("btn_yes");
        rest();
    }
    ASSERT_TRUE(sees("You don't have enough diamonds*"));
    tap("Cancel");
    EXPECT_EQ(human().diamond(), 30);
    say<msg::SCRefreshArenaShop>("refreshAmount: 5");
    tap("Refresh");
    ASSERT_TRUE(sees("You can't refresh any more today."));

    say<msg::SCRefreshArenaShop>("refreshAmount: 0");
    pauseUntil(0, -3);
    tap("Refresh");
    ASSERT_TRUE(sees("Spend 10 of your diamonds on new goods?"));
    ASSERT_TRUE(waitFor([] { return !find("Spend 10*"); }, 5)) << "others have come by themselves";
    pauseUntil(1);
    ASSERT_TRUE(waitFor([] { return find("22:59:5*", module(kShop)); }, 4));
    EXPECT_EQ(words(kShop, "txt_num"), "10");

    const std::string own = words(kShop, "txt_name");
    ShopCSHelper::CSShopInfo();
    sync();
    EXPECT_EQ(words(kShop, "txt_name"), own) << "a late answer brings the other shop's goods";
}

TEST_F(ShopsTest, DeedsOfTheDayBringPointsAndBoxesUntilMidnight)
{
    constexpr ModuleType kDaily = ModuleId::Liveness;
    constexpr int32_t kBuying = 2, kWinning = 3;
    const auto box = [](int number, const char* part) {
        return find(part, find(engine::format("Node_reward_%d", number), module(kDaily)));
    };
    const auto pictureOf = [](engine::Node* image) { return dynamic_cast<engine::ImageView&>(*image).textureName(); };

    tapUnit(dynamic_cast<FunctionUnit*>(model().getFunctionUnitByStrID(std::to_string(FunctionUnitSn::Liveness))));
    ASSERT_TRUE(sees("Daily tasks"));
    EXPECT_FALSE(find("Claim"));
    tap(box(2, "btn_tips"));
    ASSERT_TRUE(sees("Overtime"));
    picture("daily_box");
    tapAt({60, 60});
    LivenessCSHelper::CSReceiveLiveness(kWinning);
    LivenessCSHelper::CSReceiveLivenessReward(1);
    ASSERT_TRUE(sees("There is nothing to claim."));
    tapIn(kDaily, "btn_close");

    openShop();
    buy("Overtime");
    buy("Night shift");
    tapIn(ModuleId::Shop, "btn_close");
    EXPECT_TRUE(find("icon_notice", find("node_liveness")));
    picture("daily_post");
    tap(find("icon", find("node_bar_hp")));
    ASSERT_TRUE(sees("1/1"));
    tapTwice(find("Claim"));
    LivenessCSHelper::CSReceiveLiveness(kBuying);
    sync();
    EXPECT_EQ(human().diamond(), 90);
    EXPECT_EQ(wordsOf(find("txt_num_hyz", find("Points today")->parent())), "15");
    EXPECT_EQ(pictureOf(find("liveness_bar_2")), "liveness_middle_bar_light.png");
    EXPECT_EQ(pictureOf(find("liveness_bar_3")), "liveness_middle_bar.png");
    tap(box(1, "btn_tips"));
    LivenessCSHelper::CSReceiveLivenessReward(1);
    sync();
    logInAgain();
    EXPECT_EQ(carried(kGoldCrate), 1);
    EXPECT_FALSE(find("icon_notice", find("node_liveness")));

    tapNear("btn_1", "Daily");
    EXPECT_FALSE(find("Claim"));
    say<msg::SCLiveness>("quest { id: 4 currentAmount: 7 totalAmount: 5 received: false }");
    EXPECT_TRUE(find("icon_notice", find("node_liveness")));
    EXPECT_TRUE(find("Claim")) << "some servers count on beyond the goal";
    LivenessCSHelper::CSRequestLivenessList();
    sync();
    EXPECT_EQ(pictureOf(box(1, "img_box")), "arena_box_gray_1.png");
    ItemCSHelper::CSItemUse(ItemModel::Instance()->getItemBySnId(kGoldCrate)->itemid(), 1, 0, "");
    ASSERT_TRUE(sees("Claim"));
    pauseUntil(0);
    EXPECT_FALSE(find("Claim"));
    EXPECT_EQ(wordsOf(find("txt_num_hyz", find("Points today")->parent())), "0");
    EXPECT_EQ(pictureOf(box(1, "img_box")), "arena_box_1.png");
    EXPECT_EQ(pictureOf(find("liveness_bar_1")), "liveness_left_bar.png");
}

class DeedsTest : public test::CityTest {
protected:
    DeedsTest() : CityTest(base()) {}
    static test::Base base()
    {
        test::Base base;
        base.human += " loadMax: 500";
        base.more = "techs: 20101";
        base.add(1, 6, 26, 17).add(18, 1, 14, 40, "stock: 100").add(2, 5, 48, 6, "place: 1").add(31, 5, 13, 34).add(5, 5, 20, 34);
        return base;
    }
};

TEST_F(DeedsTest, WorkInTheCityCountsForItsQuests)
{
    constexpr int64_t kMine = 2, kYard = 3;
    enum { Collecting = 1, Training = 4, Building = 5, Researching = 8 };
    BuildingCSHelper::CSCollectBuilding(kMine);
    BuildingCSHelper::CSCollectBuilding(kMine);
    BuildingCSHelper::CSCompleteUpgradeBuilding(kMine, 0);
    BuildingCSHelper::CSBuildActors(kYard, test::kRifleman, test::kRifleman);
    BuildingCSHelper::CSCompleteUpgradeTech(test::kRifleman, 0);
    sync();
    EXPECT_EQ(progressOf(Collecting), 1) << "an empty mine counts for nothing";
    EXPECT_EQ(progressOf(Building), 1);
    EXPECT_EQ(progressOf(Researching), 1);
    EXPECT_EQ(progressOf(Training), 0);
    BuildingCSHelper::CSCompleteBuildingActors(kYard);
    sync();
    EXPECT_EQ(progressOf(Training), 10) << "no more is asked";
}

} // namespace

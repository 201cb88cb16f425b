// The rules that the local server holds a city to, whatever a game asks of it.
#include "game/config/ConfBuilding.h"
#include "game/config/ConfItem.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ConfShopItem.h"
#include "game/model/CurrencyModel.h"
#include "game/model/ItemModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/GiftCSHelper.h"
#include "game/net/requests/ItemCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"
#include "tests/net/Connected.h"

#include <activities.pb.h>
#include <session.fwd.h>
#include <shop.pb.h>

using namespace varn;

// Plays a city against the local server and checks that each rule is held by the server's answer
// and by the models afterwards. SetUp() enters the game and waits until the whole city has been
// listed, since the tests look up buildings at once. A request is followed by answered(), which
// waits for the server and gives the words of its last notice, or by an await for one certain
// message. Time is moved on with step() or wait(), after which the models have to catch up before
// they are read.
class CityRulesTest : public test::Connected {
protected:
    // Free ground in the game's grid.
    static constexpr int kFreeX = 16, kFreeY = 30;

    void SetUp() override
    {
        Connected::SetUp();
        enterGame();
        await<msg::SCBuildingInfoEnd>();
    }
    static MainCityModel& city() { return *MainCityModel::Instance(); }
    static const msg::DHuman& human() { return PlayerModel::Instance()->getHuman(); }
    // The city must have a building of this type, as the search result is used unchecked. It is
    // searched anew on each call, so rowOfFirst() gives the next level's row once an upgrade is
    // done.
    static BuildingData& first(int32_t type)
    {
        return *std::ranges::find_if(city().getBuildingList(), [type](const auto& entry) { return entry.second->type == type; })->second;
    }
    static const ConfBuilding& rowOfFirst(int32_t type) { return *rowOf<ConfBuilding>(first(type).confid); }

    // Until all that was asked is answered. Gives the words of a refusal among it.
    std::string answered()
    {
        // Asking for the time serves as a marker: the server answers in order, so once the time is
        // there, everything asked before has been answered. Older frames are cleared first, or an
        // earlier time answer would end the wait too soon.
        frames.clear();
        CommonCSHelper::CSServerTime();
        EXPECT_TRUE(stepUntil([] { return std::ranges::count(frames, MsgId::SCServerTime, &Request::id) > 0; }));
        msg::SCErrorNotice refusal;
        // The last notice wins, and without any the text stays empty. A notice may also bring good
        // news, such as what a gift contained.
        for (const Request& frame : frames)
            if (frame.id == MsgId::SCErrorNotice) refusal.ParseFromString(frame.body);
        return refusal.content();
    }
    std::string buy(int32_t type, int x, int y = kFreeY)
    {
        BuildingCSHelper::CSBuyBuilding(type, x, y, 0);
        return answered();
    }
    void wait(int seconds)
    {
        // Goes in steps of ten seconds and rounds up, so 25 seconds become 30. The closing
        // answered() brings in what the server has finished meanwhile.
        for (; seconds > 0; seconds -= 10) step(1, 10);
        answered();
    }
};

TEST_F(CityRulesTest, BuyingNeedsPlaceAllowanceAndBuilderAndHalfComesBack)
{
    const ConfShopItem& goods = *rowOf<ConfShopItem>(BuildingType::GunTower);
    // A copy, because human() refers to the live record, which changes with each purchase.
    const msg::DHuman before = human();
    const BuildingData& base = first(BuildingType::Headquarters);
    EXPECT_EQ(buy(BuildingType::GunTower, base.x + 4, base.y + 4), "There is no room for it here.");
    EXPECT_EQ(buy(BuildingType::GunTower, 3), "There is no room for it here.") << "attackers land on the margin";
    EXPECT_EQ(buy(BuildingType::Research, kFreeX), "You can't have more of these.");
    EXPECT_EQ(buy(BuildingType::LandingShip, kFreeX), "You can't have more of these.") << "without a dock";
    EXPECT_EQ(buy(9999, kFreeX), "This can't be built.");
    // None of the five refusals above has cost gold.
    EXPECT_EQ(human().gold(), before.gold());

    EXPECT_EQ(buy(BuildingType::GunTower, kFreeX), "");
    const BuildingData* tower = city().getBuildingDataListByType(BuildingType::GunTower).back();
    EXPECT_EQ(tower->status, BuildingStatus::UnderConstruction);
    // The load is charged when the building begins, not when it is finished.
    EXPECT_EQ(human().load(), before.load() + goods.buyCost4);
    // The gun tower holds the one free builder, so the next building that needs one is refused.
    EXPECT_EQ(buy(BuildingType::GoldMine, kFreeX, kFreeY + 4), "All builders are busy.");
    EXPECT_EQ(buy(BuildingType::Wall, kFreeX, kFreeY + 4), "") << "a wall takes no builder";

    BuildingCSHelper::CSFreeCompleteBuilding(tower->id);
    EXPECT_EQ(answered(), "This is not free yet.");
    BuildingCSHelper::CSCancelBuilding(tower->id);
    answered();
    EXPECT_EQ(city().getBuildingNum(BuildingType::GunTower), 1);
    // Half of the steel comes back, while the load returns in full. The builder is free again as
    // well.
    EXPECT_EQ(human().steel(), before.steel() - goods.buyCost3 / 2);
    EXPECT_EQ(human().load(), before.load());
    EXPECT_EQ(city().GetCanBuildingWorker(), 1);
}

TEST_F(CityRulesTest, WallsRiseTogetherOrNotAtAll)
{
    std::vector<int64_t> walls;
    for (const BuildingData* wall : city().getBuildingDataListByType(BuildingType::Wall)) walls.push_back(wall->id);
    // The price must be read now: once the wall is raised, its row is that of level 2 with another
    // price.
    const int64_t gold = human().gold(), each = rowOfFirst(BuildingType::Wall).upgradeCost1;
    // One building of another type stops the whole order. The gold checked below shows that the
    // wall named beside it wasn't charged either.
    BuildingCSHelper::CSUpgradeWalls({walls[0], first(BuildingType::GoldMine).id}, 0);
    EXPECT_EQ(answered(), "Only walls are raised together.");
    BuildingCSHelper::CSUpgradeWalls({walls[0], walls[1], walls[0]}, 0);
    answered();
    EXPECT_EQ(human().gold(), gold - 2 * each) << "one that is named twice counts once";
    EXPECT_EQ(rowOfFirst(BuildingType::Wall).level, 2);
    // Two of the walls already have level 2 and would need a higher headquarters. Because of them
    // none is raised, and the third wall stays at level 1.
    BuildingCSHelper::CSCompleteUpgradeWalls(walls, 0);
    EXPECT_EQ(answered(), "The headquarters' level is too low.");
    EXPECT_EQ(rowOf<ConfBuilding>(city().getBuildingDataById(walls[2])->confid)->level, 1);
}

TEST_F(CityRulesTest, AClearedObstacleLeavesItsLootAndNoneIsMoved)
{
    // The id is copied, since the obstacle is gone by the end of the test.
    const int64_t id = first(BuildingType::Obstacle).id;
    const ConfSceneObject& row = *rowOf<ConfSceneObject>(first(BuildingType::Obstacle).confid);
    const int64_t loot = *PlayerModel::Instance()->getStock(row.lootResource);
    BuildingCSHelper::CSMoveBuilding(id, kFreeX, kFreeY);
    EXPECT_FALSE(await<msg::SCMoveBuildingResult>().success());
    BuildingCSHelper::CSRemoveBuilding(first(BuildingType::GoldMine).id, 0);
    EXPECT_EQ(answered(), "This can't be removed.");
    BuildingCSHelper::CSRemoveBuilding(id, 0);
    answered();
    EXPECT_EQ(city().getBuildingDataById(id)->status, BuildingStatus::Removing);
    // The loot arrives when the clearing time is over. Until then the obstacle stays in the city
    // with the status Removing.
    wait(row.clearTimeSeconds);
    EXPECT_EQ(city().getBuildingDataById(id), nullptr);
    EXPECT_EQ(PlayerModel::Instance()->getStock(row.lootResource), loot + row.lootCount);
}

TEST_F(CityRulesTest, ItemsShortenAWorkAndDoubleAnOutput)
{
    constexpr int32_t kQuarterHour = 20002, kDoubleOutput = 20021;
    const ItemModel& bag = *ItemModel::Instance();
    const auto use = [&](int32_t item, int32_t type, int32_t count = 1) {
        ItemCSHelper::CSItemUse(bag.getItemBySnId(item)->itemid(), count, first(type).id, "");
        return answered();
    };
    // No work is running there, so the item is refused and not used up.
    EXPECT_EQ(use(kQuarterHour, BuildingType::Headquarters), "This would do nothing there.");
    BuildingCSHelper::CSUpgradeBuilding(first(BuildingType::Headquarters).id, 0);
    // Asks for one more than the bag holds. The order is refused as a whole instead of using the
    // three that are there.
    EXPECT_EQ(use(kQuarterHour, BuildingType::Headquarters, 4), "You don't have this.");
    EXPECT_EQ(use(kQuarterHour, BuildingType::Headquarters), "");
    answered();
    EXPECT_EQ(city().getHeadquartersLevel(), 2);
    // Three less the one that was used: the two refused orders took nothing.
    EXPECT_EQ(bag.getItemNumBySnId(kQuarterHour, false), 2);

    EXPECT_EQ(use(kDoubleOutput, BuildingType::GoldMine), "");
    // Half an hour at double output gives as much as a full hour, which is why resourcePerHour is
    // expected below. The tolerance of 2 allows for the seconds around it.
    step(1, 1800);
    ASSERT_TRUE(connection()->getConnected());
    BuildingCSHelper::CSCollectBuilding(first(BuildingType::GoldMine).id);
    // Drops what came in earlier, so that the await finds the answer to this collection.
    frames.clear();
    const auto collected = await<msg::SCBuildingCurrencyChanged>();
    EXPECT_NEAR(collected.amount(), rowOfFirst(BuildingType::GoldMine).resourcePerHour, 2);
}

TEST_F(CityRulesTest, WhatTheStoresDoNotTakeStaysInTheCollector)
{
    const int32_t room = city().getResMax(CurrencyType::Oil) - static_cast<int32_t>(human().oil());
    // Fills the oil store up to 30 below its limit, leaving a known amount of room.
    BuildingCSHelper::CSExchangeResources(CurrencyType::Oil, room - 30, 0);
    answered();
    // An hour's output is more than the room that is left. Just 30 are taken, and the answer says
    // that a remainder stays in the pump.
    step(1, 3600);
    frames.clear();
    BuildingCSHelper::CSCollectBuilding(first(BuildingType::OilPump).id);
    const auto collected = await<msg::SCBuildingCurrencyChanged>();
    EXPECT_EQ(collected.amount(), 30);
    EXPECT_TRUE(collected.isremainder());
    BuildingCSHelper::CSExchangeResources(CurrencyType::Diamond, 100, 0);
    EXPECT_EQ(answered(), "There is no room for this.");
}

TEST_F(CityRulesTest, AGiftIsHandedOverOnceAndOnlyAfterItsWait)
{
    GiftCSHelper::CSActivityInfo(3);
    const auto gift = await<msg::SCOnlineBoxInfo>();
    const int64_t gold = human().gold();
    GiftCSHelper::CSReceiveReward(gift.activitysn(), 0);
    EXPECT_EQ(answered(), "No gift is ready.");
    wait(gift.lefttime());
    GiftCSHelper::CSReceiveReward(gift.activitysn(), 0);
    // Both orders are sent before either is answered. The second one's refusal comes last and is
    // the text that answered() gives, while the gold has grown by one gift.
    GiftCSHelper::CSReceiveReward(gift.activitysn(), 0);
    EXPECT_EQ(answered(), "No gift is ready.");
    EXPECT_EQ(human().gold(), gold + gift.bonus().amount());

    // A whole day passes without the next gift being fetched, and it must neither lapse nor be
    // replaced.
    step(1, 24 * 3600);
    answered();
    GiftCSHelper::CSReceiveReward(gift.activitysn(), 0);
    EXPECT_EQ(answered(), "Received: 1000 oil") << "one that is ready waits, also for the next day";

    // The server has to refuse a list without parameters instead of reading from it.
    ResourceCSHelper::CSExchangeFunc(1, {});
    EXPECT_EQ(answered(), "This can't be bought.") << "without its parameters";
}

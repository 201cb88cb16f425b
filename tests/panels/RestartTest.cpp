// After whatever she does the game shows what a new start would show; and what runs out does so while she is away.
#include "game/city/building/TroopUnits.h"
#include "game/core/base/TimeUtil.h"
#include "game/model/BufferModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/Deeds.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/ItemCSHelper.h"
#include "game/net/requests/MonumentCSHelper.h"
#include "tests/panels/PlayerTest.h"
#include "tests/support/SampleUnits.h"

#include <army.pb.h>
#include <city.pb.h>
#include <google/protobuf/text_format.h>
#include <tech.pb.h>

using namespace varn;
using Asked = BuildingCSHelper;

namespace {

using test::kGunner, test::kPatrolBoat, test::kRifleman;
// Checks that what the game shows after an action is what the server keeps, which is what a new
// start would show. Tests send requests or tap, let the answers come in with sync(), and end with
// expectServerAgrees(). Others put the game away for a while and see what has run out meanwhile.
// The values here are the ids that buildings get from the order in which town() adds them, from 1
// for the headquarters to 14 for the store, so the two lists have to change together.
enum Id : int64_t {
    Headquarters = 1,
    Yard,
    EmptyYard,
    Flag,
    Ship,
    HarbourYard,
    Barracks,
    Dock,
    Mine,
    Agency,
    Command,
    Tower,
    Smelter,
    Store
};
// These count up from 901, like the itemId values in town().
enum Item : int64_t { Overtime = 901, BonusPay, Ingots, Crates };
// In seconds, as this fixture's pauseFor expects them.
constexpr double kHour = 3600, kDay = 24 * kHour;

// A rich town, so that no request fails for want of money. One yard has three riflemen and the
// other is empty, to cover training both with and without troops at home. A new building belongs
// at the end, or the ids after it shift.
test::Base town()
{
    test::Base base;
    base.human = "level: 30 diamond: 5000 gold: 20000 oil: 20000 steel: 20000 power: 300";
    base.more = "techs: [20101] items { itemId: 901 sn: 20001 num: 9 } items { itemId: 902 sn: 20021 num: 9 }"
                "items { itemId: 903 sn: 50001 num: 50 } items { itemId: 904 sn: 10001 num: 9 }";
    base.add(1, 8, 26, 17).add(2, 1, 34, 10, "place: 1" + test::Base::soldiers(kRifleman, 3)).add(2, 1, 34, 17, "place: 2");
    base.add(11, 1, 33, 31)
        .add(72, 1, 24, -9, "place: 1")
        .add(73, 1, 36, -18, "place: 1")
        .add(31, 4, 20, 10)
        .add(71, 2, 40, -9, "place: 1");
    base.add(18, 3, 26, 24).add(5, 3, 20, 17).add(27, 3, 13, 17).add(14, 3, 20, 24).add(37, 3, 20, 31).add(19, 8, 32, 24);
    return base;
}

class RestartTest : public test::PlayerTest {
protected:
    RestartTest() : PlayerTest(town()) {}
    static bool trains(int64_t home) { return unitById<BaseTroopUnit>(home)->isProducing(); }
    static int32_t stateOf(int64_t building) { return unitById(building)->getBuildingState(); }
};

} // namespace

TEST_F(RestartTest, ACancelledTrainingLeavesTheYardFree)
{
    // Fills the stores to the brim before the gold is noted.
    ItemCSHelper::CSItemUse(Crates, 9, 0, ""); // the stores are full
    sync();
    const int64_t gold = human().gold();
    // Three homes train at the same time, and the barracks show it for all of them. They may
    // become idle only when the last training has been cancelled.
    Asked::CSBuildActors(Yard, 1, kRifleman);
    Asked::CSBuildActors(EmptyYard, 2, kGunner);
    Asked::CSBuildActors(Flag, 1, kRifleman);
    sync();
    EXPECT_TRUE(trains(Yard) && trains(EmptyYard) && trains(Flag));
    EXPECT_EQ(stateOf(Barracks), BuildingStatus::Training);
    for (const int64_t home : {Yard, EmptyYard, Flag}) Asked::CSCancelBuildActors(home);
    sync();
    EXPECT_FALSE(trains(Yard) || trains(EmptyYard) || trains(Flag));
    EXPECT_EQ(stateOf(Barracks), BuildingStatus::Idle);
    // Not all of the gold comes back after the cancelling.
    EXPECT_LT(human().gold(), gold);
    select(unitById(Yard));
    EXPECT_TRUE(sees("Train") && sees("Upgrade"));
    expectServerAgrees();
}

// The button for a refill starts training wherever troops are missing, and the second one pays to
// finish it.
TEST_F(RestartTest, ARefillFillsAllThatItIsOfferedFor)
{
    tap("btn_addarmy");
    tap("OK");
    sync();
    EXPECT_TRUE(trains(Yard) && trains(HarbourYard));
    tap("btn_addarmy_speed");
    tap("btn_yes");
    sync();
    EXPECT_TRUE(trains(HarbourYard)) << "ships are finished one by one";
    for (const int64_t home : {Yard, EmptyYard, Flag, Ship})
        EXPECT_EQ(unitById<BaseTroopUnit>(home)->isShowProduceChange(), ProduceChange::Full) << home;
    // Gives the remaining ships time to come out. Then both buttons have to go, as there is
    // nothing left to fill.
    visitor.wait(5);
    EXPECT_FALSE(find("btn_addarmy") || find("btn_addarmy_speed"));
    EXPECT_EQ(stateOf(Barracks), BuildingStatus::Idle);
    expectServerAgrees();
}

TEST_F(RestartTest, WhatSheChangesHoldsAgainstOlderNews)
{
    constexpr Vec2 kFree{20, 64};
    // Builds news with the building's present state but a place 24 lower in y, as the server might
    // have sent it before her change. With the delay set below it arrives when she has already
    // acted.
    const auto isOnItsWay = [this]<class News>(News news, int64_t id) {
        const BuildingData& record = *model().getBuildingDataById(id);
        msg::DCommonBuilding& building = *news.mutable_building();
        building.set_id(id);
        building.set_confid(record.confid);
        building.set_type(record.type);
        building.set_sub(1);
        building.set_x(record.x);
        building.set_y(record.y - 24);
        building.set_status(record.status);
        server.send(news);
    };
    // Has to be set before the news is sent. Two seconds are enough for her to move the barracks,
    // switch the flag and change the deployment first.
    server.behave({.delay = 2000});
    isOnItsWay(msg::SCCommonBuilding(), Barracks);
    isOnItsWay(msg::SCBuildingRallyFlag(), Flag);
    msg::SCBuildingHeadQuarters deployment;
    deployment.set_mode(0);
    isOnItsWay(deployment, Headquarters);
    select(unitById(Barracks));
    dragTo(unitById(Barracks), kFree);
    unitById<RallyUnit>(Flag)->switchActorState();
    ModuleManager::Instance()->showModule(ModuleId::ChangeDeploy);
    tap("One by one");
    tap("Confirm");
    // While the move is still under way the position would be hers in any case, so the check waits
    // for its answer.
    ASSERT_TRUE(waitFor([] { return !isUnderWay(MsgId::CSMoveBuilding); }));
    EXPECT_EQ(unitById(Barracks)->getGridPos(), kFree);
    EXPECT_EQ(unitById<RallyUnit>(Flag)->getActorState(), RallyUnit::Patrolling);
    // Without the delay the comparison with the server isn't held up.
    server.behave({});
    expectServerAgrees();
}

// Training that starts and ends elsewhere refreshes the buildings. This must not wipe out words or
// a training count that a script has put there.
TEST_F(RestartTest, WhatScriptsShowOnABuildingStays)
{
    run(R"(local city = varn.MainCityModel:Instance():getCity()
           city:getBuildingByType(27):showInfo("Closed today")
           city:getBuildingByType(31):trainning(true, 1001))");
    Asked::CSBuildActors(Yard, 1, kRifleman);
    Asked::CSCancelBuildActors(Yard);
    sync();
    EXPECT_TRUE(find("Closed today", unitById(Command)->getNodeByVarStr("m_ui_node")));
    // The one unit from the script remains, though the training in the yard was cancelled.
    EXPECT_EQ(unitById(Barracks)->getTrainingCount(), 1);

    // A production time of 0 is done at once. The dock shows this briefly and is idle again two
    // seconds later.
    city().produceActors({kPatrolBoat}, unitById<BaseTroopUnit>(HarbourYard), 0);
    EXPECT_EQ(stateOf(Dock), BuildingStatus::TrainingDone) << "where its units come out";
    step(2);
    EXPECT_EQ(stateOf(Dock), BuildingStatus::Idle);
}

TEST_F(RestartTest, WhatRunsOutDoesSoWhileSheIsAway)
{
    pauseFor(30);
    EXPECT_TRUE(sees("00:00:2*")) << "the gift for staying waits no longer than it says";
    ItemCSHelper::CSItemUse(BonusPay, 1, Mine, "");
    Asked::CSBuyBuildingQueue();
    sync();
    ASSERT_TRUE(BufferModel::Instance()->isHaveBuffer(Mine));
    // One minute more than an hour, so the bonus has run out although the game saw none of that
    // time pass.
    pauseFor(kHour + 60);
    EXPECT_FALSE(BufferModel::Instance()->isHaveBuffer(Mine));
    // If the old bonus were still held to be running, the panel for choosing the next one would
    // not open.
    useBuilding(BuildingType::GoldMine, "btn_building_speed");
    EXPECT_TRUE(module(ModuleId::BuildingSpeed)) << "the next one can be used";
    ModuleManager::Instance()->removeNormalModules();
    expectServerAgrees();

    ASSERT_TRUE(sees("1/2*") || sees("2/2"));
    // After a year the hired second worker is gone, and the count falls from two to one. Hiring
    // again has to work at once.
    pauseFor(365 * kDay);
    EXPECT_TRUE(sees("1/1"));
    tap("btn_buy");
    tap("btn_yes");
    EXPECT_TRUE(sees("2/2"));
    sync();
    expectServerAgrees();
}

// News that arrives while the game is away must count from its arrival, not from the moment when
// the game looks at it.
TEST_F(RestartTest, TimesThatTheServerTellsMeanwhileRunOn)
{
    msg::SCBuildingWorker work;
    ASSERT_TRUE(google::protobuf::TextFormat::ParseFromString(
        "workers { id: 99 status: 1 buildingId: 34 leftTime: 600000 lifeTime: 0 leftLifeTime: 0 hasSpeedUp: false }", &work));
    msg::SCBuildingBuff buff;
    ASSERT_TRUE(google::protobuf::TextFormat::ParseFromString(
        "buffs { buffId: 1 buildingId: " + std::to_string(Mine) + " leftTime: 600000 }", &buff));
    // The game is away for 60 seconds before the news and 240 after it. Of the 600 seconds 360 are
    // then left: counting from her return would give 600, and from the start of the pause 300.
    putAway(60);
    server.send(work);
    server.send(buff);
    putAway(240);
    step();
    constexpr double kBetweenWords = 10;
    EXPECT_NEAR(static_cast<double>(MainCityModel::Instance()->getWorkLeftTime(99)) / 1000, 360, kBetweenWords);
    ASSERT_TRUE(BufferModel::Instance()->isHaveBuffer(Mine));
    EXPECT_NEAR(static_cast<double>(BufferModel::Instance()->runningBuffOf(Mine)->time.left()) / 1000, 360, kBetweenWords);
    // The game's own clock has to be within two seconds of the real one again, or all the times
    // left would be off with it.
    EXPECT_NEAR(static_cast<double>(TimeUtil::getCurTime() - engine::now()), 0, 2000);
}

// Starts upgrades, training on land and at sea, research, strengthening and a monument together,
// and compares while they run. Then it finishes them in different ways and compares again.
TEST_F(RestartTest, EveryKindOfWorkIsShownAsTheServerKeepsIt)
{
    Asked::CSUpgradeBuilding(Mine, 0);
    Asked::CSBuildActors(Yard, 1, kRifleman);
    Asked::CSBuildActors(HarbourYard, 4, kPatrolBoat);
    Asked::CSUpgradeTech(kRifleman, 0);
    Asked::CSPowerStrengthenSkill(20101, 1);
    Asked::CSBuildingPowerStrengthen(Tower, 1);
    MonumentCSHelper::CSBuyMonument(451001);
    sync();
    expectServerAgrees();

    // Needs the mine's upgrade from above to be running, as overtime shortens work that has begun.
    ItemCSHelper::CSItemUse(Overtime, 1, Mine, "");
    Asked::CSCompleteAllBuildingActors();
    Asked::CSFinishUpgradeTech(kRifleman);
    // The store had no upgrade under way, so this one is begun and completed in a single request.
    Asked::CSCompleteUpgradeBuilding(Store, 0);
    MonumentCSHelper::CSCompleteMonument();
    MonumentCSHelper::CSPlaceMonument(0, 0);
    sync();
    expectServerAgrees();
}

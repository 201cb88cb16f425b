// A base that has everything: how it looks, what moves in it, and that no touch brings it out of order.
#include "engine/base/Clock.h"
#include "game/animation/ActorAnimation.h"
#include "game/city/CityEvents.h"
#include "game/city/building/DefenceUnits.h"
#include "game/city/building/HeadquarterUnit.h"
#include "game/city/building/ResourceUnits.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/collect/ResCollectManager.h"
#include "game/city/unit/FunctionUnit.h"
#include "game/city/unit/TramcarUnit.h"
#include "game/city/wall/WallGroupUnit.h"
#include "game/config/ConfGuide.h"
#include "game/config/ConfShopItem.h"
#include "game/config/ConfTroopActroPos.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "tests/support/CityTest.h"
#include "tests/support/SampleUnits.h"

#include <army.pb.h>
#include <city.pb.h>
#include <world.pb.h>

#include <random>

using namespace varn;
using engine::Vec2;

// ---- Pictures

class CityPicturesTest : public test::CityTest, public testing::WithParamInterface<std::pair<int, int>> {
protected:
    using CityTest::CityTest;
    // The parameter is a screen's width and height. Only the width goes into the names of the
    // pictures, so screens added to the list need widths that differ, or two of them would share
    // one name.
    void SetUp() override { enter(engine::Size(GetParam().first, GetParam().second)); }
    // Callers ask for views that are out of reach, such as a scale of 0.01 or column -90. The test
    // passes only if the city holds scale and position back so far that no edge of the ground
    // shows.
    void look(const std::string& name, float scale, const Vec2& cell)
    {
        city().setScale(scale);
        city().setToPos(city().getMapUtils().cellToWorld(cell));
        snapshot(engine::format("city-%s-%d", name, GetParam().first));
        const engine::Size screen = engine::Director::instance().runningScene()->contentSize();
        // The corners of the screen are turned into the ground's own coordinates, so one
        // comparison with the ground's width and height serves whatever the scale and position
        // have become.
        const Vec2 low = city().getBgNode()->toNode({0, 0}), high = city().getBgNode()->toNode({screen.width, screen.height});
        // One unit of leeway on every side takes up rounding: a left edge at -0.4 passes, one at
        // -1 does not.
        EXPECT_TRUE(low.x > -1 && low.y > -1 && high.x < city().getMapConfig().m_bgWidth + 1 &&
                    high.y < city().getMapConfig().m_bgHeight + 1)
            << "the ground fills the screen: " << name;
    }
};

class GrownPicturesTest : public CityPicturesTest {
protected:
    // Only the base differs; SetUp and look are inherited, so both suites run on the same screens.
    GrownPicturesTest() : CityPicturesTest(test::grownBase()) {}
};

TEST_P(CityPicturesTest, ANewBase)
{
    picture(engine::format("city-new-%d", GetParam().first));
    look("new-far", 0.01f, {28, 46});
    look("new-near", 9, {30, 42});
}

TEST_P(GrownPicturesTest, AGrownBase)
{
    // The sample base has to be in order by itself. The random touches below start from the same
    // base, and their checks would mean nothing if it were not.
    EXPECT_TRUE(isInOrder());
    picture(engine::format("city-grown-%d", GetParam().first));
    look("grown-far", 0.01f, {28, 46});
    look("grown-near", 1, {44, 40});
    look("grown-coast", 0.45f, {34, 16});
    look("grown-corner", 0.3f, {-90, 20});
}

// The proportions are about 1.78, 2.22 and 1.33 to 1, so the ground is tried against a wide screen
// as well as a nearly square one.
const auto kScreens = testing::Values(std::pair(1136, 640), std::pair(1600, 720), std::pair(1024, 768));
INSTANTIATE_TEST_SUITE_P(Screens, CityPicturesTest, kScreens);
INSTANTIATE_TEST_SUITE_P(Screens, GrownPicturesTest, kScreens);

// ---- What moves

namespace {

// The buildings get their ids from the order in which they are added, beginning with 1. A new one
// belongs at the end: put in between, it would shift the numbers in Id and those written out in
// the messages below, such as "id: 3", "ids: 7" and "ids: 8".
test::Base garrison()
{
    test::Base base;
    base.add(1, 6, 26, 16).add(31, 3, 20, 16).add(2, 1, 34, 16, "place: 1" + test::Base::soldiers(1002, 3));
    base.add(2, 1, 34, 22, "place: 2" + test::Base::soldiers(1003, 1)).add(2, 1, 34, 28, "place: 3" + test::Base::soldiers(1011, 1));
    base.add(11, 1, 20, 26, test::Base::soldiers(1001, 2))
        .add(11, 1, 28, 26)
        .add(18, 1, 10, 44)
        .add(10, 1, 26, 10)
        .add(5, 2, 14, 16)
        .add(37, 1, 14, 8);
    return base;
}
// The names stand in the order of the calls in garrison. Gunners, the third building added, is
// thus 3, and Smelter, the eleventh, is 11.
enum Id : int64_t { Headquarters = 1, Barracks, Gunners, Tanks, Gunships, Flag, OtherFlag, GoldMine, Dome, Agency, Smelter };

} // namespace

class LifeTest : public test::CityTest {
protected:
    LifeTest() : CityTest(garrison()) {}
    // The number is a place in the home's list and not a lasting name: when a soldier in front
    // goes, those behind move up by one. Conditions that wait should ask anew, and a test that
    // follows one man must keep his pointer.
    static ActorUnit& soldier(int64_t home, int number) { return *unitById<BaseTroopUnit>(home)->getActors().at(number); }
    // The position is compared exactly with the place that the building gives to this number and
    // category. It is worked out at the time of the call, so after the building has moved the
    // answer is false until the soldier has followed.
    static bool standsAt(const ActorUnit& actor, int64_t home, int number)
    {
        return actor.position() == unitById(home)->getActorPos(number, actor.getCategory());
    }
    // Being on the right spot is not enough, because a soldier may be there while he is still
    // under way.
    static bool isAtRest(int64_t home, int number)
    {
        return standsAt(soldier(home, number), home, number) && !soldier(home, number).isUnderWay();
    }
};

TEST_F(LifeTest, SoldiersAreTrainedCloseRanksAndFollowTheirYard)
{
    auto* yard = unitById<TroopUnit>(Gunners);
    // With three soldiers in it the yard has room for 8 more. The two of kind 1002 ordered below
    // use this up, which is why it reports Full at the end.
    EXPECT_EQ(std::pair(yard->getLeftHouseSpace(), yard->isShowProduceChange()), std::pair(8, ProduceChange::Refill));
    EXPECT_TRUE(find("Train", yard->getNodeByVarStr("m_ui_node")));
    BuildingCSHelper::CSBuildActors(Gunners, 2, 1002);
    sync();
    EXPECT_TRUE(yard->isProducing());
    EXPECT_FALSE(find("Train", yard->getNodeByVarStr("m_ui_node")));
    // This has to be an ASSERT: number 4 exists only once five soldiers are there, and the lines
    // below reach for it.
    ASSERT_TRUE(waitFor([&] { return yard->getActorCount() == 5; }, 30));
    // He may have taken some steps before the wait notices him, so nearness to the barracks is
    // asked for and not an exact place.
    EXPECT_LT(soldier(Gunners, 4).position().distance(unitById(Barracks)->position()), 200) << "he comes out of the barracks";
    EXPECT_TRUE(waitFor([] { return isAtRest(Gunners, 4); }, 30));
    EXPECT_EQ(std::pair(yard->isProducing(), yard->isShowProduceChange()), std::pair(false, ProduceChange::Full));

    // The pointer follows the man himself. After the removal he is number 0 and has to walk to the
    // first place; looked up by number, a different soldier would be checked.
    const ActorUnit* second = &soldier(Gunners, 1);
    say<msg::SCRemoveActor>("id: 3 actorConfId: 1002");
    EXPECT_TRUE(waitFor([&] { return standsAt(*second, Gunners, 0); }));

    // The building is described anew before the new one has come out.
    say<msg::SCAddActor>("id: 3 actorConfId: 1002 actorType: 0");
    // No time passes between the message and this call, so the newcomer is still on his way out
    // while the yard goes through its data again.
    yard->updateData(yard->getData());
    visitor.wait(1);
    // Five less one removed plus one added makes 5. If the new description brought in the newcomer
    // a second time there would be 6, and if it dropped him, 4.
    EXPECT_EQ(yard->getActorCount(), 5);

    // The value differs on purpose from the 115 degrees expected at the end, so that the last
    // check shows that the plane does not come to rest at the orientation of its row.
    ConfTroopActroPos::m_rows.at(soldier(Gunships, 0).getCategory()).orientation = 90; // a plane lands as all planes do
    for (const int64_t home : {Tanks, Gunships}) {
        select(unitById(home));
        // Both yards go 24 columns to the left and 6 rows on, far enough for the tank to have a
        // real way to find and for the plane to take off.
        dragTo(unitById(home), unitById(home)->getGridPos() + Vec2(-24, 6));
    }
    // Height tells flight from rest: 260 on the way, and 0 after landing, as checked below.
    EXPECT_TRUE(waitFor([] { return soldier(Gunships, 0).getActor()->getHeight() == 260; }));
    EXPECT_TRUE(waitFor(
        [] {
            const Vec2 cell = soldier(Tanks, 0).getGridPos();
            // The check sits inside the condition, so it runs on every look during the drive and
            // not only at its end. A cell holds several flags, hence the mask, and the casts drop
            // the fraction that a moving tank's position has.
            EXPECT_EQ(city().getMapData().getGridValue(static_cast<int>(cell.x), static_cast<int>(cell.y)) & CityCell::Building, 0);
            return isAtRest(Tanks, 0) && isAtRest(Gunships, 0);
        },
        60));
    EXPECT_EQ(soldier(Gunships, 0).getActor()->getHeight(), 0);
    for (const int64_t home : {Tanks, Gunships}) EXPECT_NEAR(soldier(home, 0).getActor()->getAngle(), 115, 0.1);
}

TEST_F(LifeTest, GuardsPatrolBetweenTheFlagsThatThereAre)
{
    // The first call sends the guards on patrol. The same call further down ends it, which the
    // server hears as state 0.
    unitById<RallyUnit>(Flag)->switchActorState();
    ASSERT_TRUE(waitFor([] { return standsAt(soldier(Flag, 1), OtherFlag, 1); }));
    // The guard has to be in the same place after 3.5 seconds, so he makes a stop at the far flag
    // and does not turn round at once.
    visitor.wait(3.5);
    EXPECT_TRUE(standsAt(soldier(Flag, 1), OtherFlag, 1)) << "he rests there";
    EXPECT_TRUE(waitFor([] { return standsAt(soldier(Flag, 1), Flag, 1); }));
    // The count before the addition is the number that the newcomer gets: with two guards there,
    // the plane becomes number 2.
    const int plane = unitById<RallyUnit>(Flag)->getActorCount();
    unitById<RallyUnit>(Flag)->addActorByID(test::kGunship, BaseTroopUnit::kInPlace);
    ASSERT_TRUE(waitFor([&] { return standsAt(soldier(Flag, plane), OtherFlag, plane); }));
    // Here the wait is meant to run out. The plane must not be found standing on its place at its
    // own flag in all that time.
    EXPECT_FALSE(waitFor([&] { return standsAt(soldier(Flag, plane), Flag, plane); }, 15)) << "it passes its own flag";

    // The patrol has to outlast a new login, so the guard is looked up anew in the new city.
    logInAgain();
    ASSERT_TRUE(soldier(Flag, 0).isPatrolling());
    // The script keeps hold of the second flag, so its object can live on after the city has lost
    // it. The guard must still notice that the flag is gone from the city and come home.
    run("other = varn.MainCityModel:Instance():getCity():getBuildingUnitByID(7)");
    say<msg::SCRemoveBuilding>("ids: 7");
    EXPECT_TRUE(waitFor([] { return standsAt(soldier(Flag, 0), Flag, 0); }, 20));
    unitById<RallyUnit>(Flag)->switchActorState();
    EXPECT_TRUE(waitFor([] { return isAtRest(Flag, 0); }));
    EXPECT_EQ(last<msg::CSChangeActorState>().state(), 0);
}

TEST_F(LifeTest, TheMinesTruckGoesItsRound)
{
    using State = TramcarUnit::State;
    auto* mine = unitById<MineUnit>(GoldMine);
    // The weak pointer turns empty when the truck is destroyed, which the last line of the test
    // relies on. A plain pointer could not tell.
    const engine::WeakPtr<TramcarUnit> truck = mine->getTramcar();
    // Describing the mine anew with its own data must leave the truck as it is and not put a
    // second one in its place.
    mine->updateData(mine->getData());
    EXPECT_EQ(mine->getTramcar(), truck.get());
    // The states are awaited one after the other, so a truck that skipped one or took them in
    // another order would let a wait run out.
    for (const State next : {State::DrivingOut, State::Collecting}) ASSERT_TRUE(waitFor([&] { return truck->state() == next; }, 120));
    lookAt(truck);
    snapshot("city-ore");
    ASSERT_TRUE(waitFor([&] { return truck->state() == State::DrivingBack; }, 60));
    // The mine moves while its truck is on the way back. The truck has to unload at the new place,
    // and the distance below is measured from there.
    mine->updatePos({30, 70});
    for (const State next : {State::Unloading, State::Waiting}) ASSERT_TRUE(waitFor([&] { return truck->state() == next; }, 60));
    EXPECT_LT(truck->position().distance(mine->getActorPos(0, 0)), 80);
    say<msg::SCRemoveBuilding>("ids: 8");
    EXPECT_FALSE(truck);
}

TEST_F(LifeTest, TrucksQueueParkAndLeave)
{
    // A truck is looked up again at each use, because it may have left or been made anew with the
    // city since the last one.
    const auto truck = [](int64_t id) { return ResCollectManager::Instance()->truckOf(id); };
    // Collectors 1, 2 and 3 bring the same resource, which has two places, so the third has to
    // wait without a truck. Number 5 names a resource type for which no truck comes.
    say<msg::SCWorldResourceCollectors>(
        "collectors { id: 1 resourceType: 3 } collectors { id: 2 resourceType: 3 } collectors { id: 3 resourceType: 3 }"
        "collectors { id: 4 resourceType: 4 } collectors { id: 5 resourceType: 77 } collectors { id: 7 resourceType: 8 }"
        "collectors { id: 6 resourceType: 5 player { id: 9 name: 'Cid' icon: 1002 } }");
    ASSERT_TRUE(truck(1) && truck(2) && truck(4) && truck(6) && truck(7));
    // A truck that has just come does not show its button yet; that appears only after the drive,
    // as the wait below checks.
    EXPECT_FALSE(truck(3) || truck(5) || truck(1)->getResUI()->isVisible());
    ASSERT_TRUE(waitFor(
        [&] { return std::ranges::all_of(std::array{1, 2, 4, 6}, [&](int id) { return truck(id)->getResUI()->isVisible(); }); }, 30));
    // A set drops equal values, so a size of 4 means that no two of the four trucks have parked at
    // the same x, not even 1 and 2 with the same load.
    EXPECT_EQ((std::set{truck(1)->position().x, truck(2)->position().x, truck(4)->position().x, truck(6)->position().x}).size(), 4u);
    lookAt(truck(2));
    picture("city-trucks");

    // Two quick taps must lead to one request only, or the same load would be asked for twice.
    doubleTap(find("btn_collect", truck(2)->getResUI()));
    EXPECT_EQ(received<msg::CSCollectWorldResource>().size(), 1u);
    EXPECT_EQ(last<msg::CSCollectWorldResource>().id(), 2);
    const engine::WeakPtr<ActorUnit> second = truck(2), plane = truck(6);
    // The amount is larger than 32 bits can hold, so it appears in full only if it is kept in a
    // wider number all the way to the label.
    say<msg::SCRemoveWorldResourceCollector>("id: 2 currencys { key: 3 value: 5000000000 } dropItemId: 30001 dropItemCount: 2");
    // Truck 3 is there without any wait: the place is given on as soon as collector 2 is removed,
    // though its truck is still driving off.
    EXPECT_TRUE(find("+5000000000") && truck(3));
    picture("city-truck-leaves", true);
    // An item id of -1 together with no amounts stands for an empty load, and the player gets a
    // message in place of numbers.
    say<msg::SCRemoveWorldResourceCollector>("id: 6 dropItemId: -1");
    EXPECT_TRUE(sees("There was nothing to unload."));
    EXPECT_TRUE(waitFor([&] { return !second && !plane; }, 30));

    // Those of orders outlast the city that they stood in.
    ResCollectManager& yard = *ResCollectManager::Instance();
    yard.addCollector({.slot = 5, .id = 800, .name = {}, .kind = ResCollectorData::OfOrder});
    ModuleManager::Instance()->enterScene();
    awaitCity();
    // The waiting third, the first and the fourth collector and the order's truck must be there
    // again in the new city, and parked with their buttons, without a second arrival.
    for (const int id : {1, 3, 4, 800}) EXPECT_TRUE(truck(id) && truck(id)->getResUI()->isShown()) << id;

    const ActorUnit* fourth = truck(4);
    // Ids are unique only within a kind. Number 4 now exists both as a collector from the world
    // and as one of an order, and taking away the latter must not touch the truck of the former.
    yard.addCollector({.slot = 4, .id = 4, .name = {}, .kind = ResCollectorData::OfOrder});
    yard.removeCollector(4, {.amounts = {}, .id = 4, .kind = ResCollectorData::OfOrder}, -1, 0);
    EXPECT_EQ(truck(4), fourth) << "a tribute had the same number";
    say<msg::SCWorldResourceCollectors>("collectors { id: 8 resourceType: 3 }");
    // Collectors 1 and 3 hold both places of this resource, so number 8 waits. It gets its truck
    // when the list below frees them.
    EXPECT_FALSE(truck(8));
    say<msg::SCRemoveWorldResourceCollectors>("ids: 1 ids: 3 ids: 4");
    EXPECT_TRUE(truck(8) && !truck(1) && !truck(3) && !truck(4)) << "their places are free";
}

TEST_F(LifeTest, CountdownsShareTheirBars)
{
    BuildingUnit* agency = unitById(Agency);
    const auto bars = [&] {
        const auto seconds = [&](const char* bar, int32_t left) {
            // The seconds are rounded to tens, so a few frames more or less do not matter: 47
            // gives 52 / 10 * 10 = 50. A bar that is hidden counts as -1, which no time left can
            // give.
            return agency->getNodeByVarStr(bar)->isShown() ? (left + 5) / 10 * 10 : -1;
        };
        // The type is a sum of flags for the countdowns that run. The values below show the parts:
        // 133 falls to 132 when the build ends and to 128 when the research ends, so these are 1
        // and 4, and 128 is the golden research.
        return std::vector{agency->getCDType(), seconds("m_node_bar", agency->getUpgradeLeftTime()),
                           seconds("m_node_bar2", agency->getGoldenResearchLeftTime())};
    };
    agency->showCountDown(300'000, CountdownType::GoldenResearch, BuildingStatus::Working);
    agency->showCountDown(200'000, CountdownType::Research, BuildingStatus::Working);
    // Build and research share the first bar, and the build takes it although the research was
    // there before. The golden research has the second bar to itself.
    agency->showCountDown(50'000, CountdownType::Build, BuildingStatus::Upgrading);
    EXPECT_EQ(bars(), (std::vector{133, 50, 300}));
    agency->showCountDown(200'000, CountdownType::Research, BuildingStatus::Working);
    EXPECT_EQ(bars(), (std::vector{133, 50, 300})) << "it is described anew";
    lookAt(agency);
    snapshot("city-bars");
    step(20, 1);
    // The hidden research has gone on counting behind the build: 200 - 20 = 180 seconds when it
    // gets the bar back. The golden one stands at 300 - 20 = 280.
    agency->showCountDown(30'000, CountdownType::Build, BuildingStatus::Idle);
    EXPECT_EQ(bars(), (std::vector{132, 180, 280}));
    // A time of 0 ends a countdown. The building goes on with its research movement, since the
    // golden research still runs, and falls idle only when that has ended too.
    agency->showCountDown(0, CountdownType::Research, BuildingStatus::Working);
    EXPECT_EQ(bars(), (std::vector{128, -1, 280}));
    EXPECT_EQ(agency->getActor()->getCurAction(), ActorAction::RESEARCH);
    agency->showCountDown(0, CountdownType::GoldenResearch, BuildingStatus::Working);
    EXPECT_EQ(bars(), (std::vector{0, -1, -1}));
    EXPECT_EQ(agency->getActor()->getCurAction(), ActorAction::IDLE1);
    agency->showCountDown(50'000, CountdownType::Build, BuildingStatus::Upgrading);
    agency->showCountDown(200'000, CountdownType::Research, BuildingStatus::Working);
    EXPECT_EQ(bars(), (std::vector{5, 50, -1})) << "in either order";
    // The bar shows the build's 50 seconds, so the research's own time has to be asked for by its
    // type.
    EXPECT_NEAR(agency->secondsLeftOf(CountdownType::Research), 200, 1);
    for (const int32_t type : {CountdownType::Build, CountdownType::Research}) agency->showCountDown(0, type, BuildingStatus::Idle);
    EXPECT_EQ(bars(), (std::vector{0, -1, -1}));

    agency->setState(BuildingStatus::Damaged);
    EXPECT_EQ(agency->getActor()->getCurAction(), ActorAction::REBORN);
    EXPECT_TRUE(waitFor([&] { return agency->getActor()->getCurAction() == ActorAction::IDLE1; }, 60)) << "it is repaired";
    agency->setState(BuildingStatus::Damaged);
    // The work begins while the repair is still going on. When the repair's time is up, it must
    // not set the building to idle over the newer state; the 60 seconds below leave it ample time
    // to try.
    agency->setState(BuildingStatus::Working);
    step(60, 1);
    EXPECT_EQ(agency->getActor()->getCurAction(), ActorAction::RESEARCH) << "the repair ends nothing that came later";
    agency->setState(BuildingStatus::Idle);

    // A city that is made anew goes on where the work is by now.
    BuildingCSHelper::CSUpgradeBuilding(Barracks, 0);
    sync();
    // The time is remembered before the city is made anew. Afterwards 40 seconds must be missing
    // from it: a countdown begun afresh would show the whole time again.
    const int32_t whole = unitById(Barracks)->getUpgradeLeftTime();
    step(40, 1);
    ModuleManager::Instance()->enterScene();
    EXPECT_NEAR(unitById(Barracks)->getUpgradeLeftTime(), whole - 40, 1);
    unitById(Barracks)->show(nullptr, 2, true);
    visitor.wait(4);
    EXPECT_NEAR(unitById(Barracks)->getUpgradeLeftTime(), whole - 44, 2) << "its appearance takes the bar for a moment only";

    // The time left is given in milliseconds: 20000 less 5 steps of one second leaves the 15
    // seconds checked below.
    say<msg::SCBuildingTitaniumFactory>(
        "building { id: 11 confId: 371001 type: 37 sub: 1 x: 14 y: 8 status: 0 } monumentId: 451001 attributeId: 0 place: false monumentLeftTime: 20000");
    step(5, 1);
    ModuleManager::Instance()->enterScene();
    auto* smelter = unitById<TitaniumUnit>(Smelter);
    EXPECT_NEAR(smelter->getProduceLeftTime(), 15, 1);
    // The clock jumps over the remaining 15 seconds without a frame in between, and the single
    // step after it has to find the work done.
    engine::advanceTime(15); // in the background
    step();
    EXPECT_TRUE(!smelter->isProducing() && find("Ready", smelter->getNodeByVarStr("m_ui_node")));
}

TEST_F(LifeTest, TheDomeShutsWhileItIsWorkedOn)
{
    auto* dome = unitById<DomeUnit>(Dome);
    ASSERT_TRUE(waitFor([&] { return dome->isOpen() && dome->getActor()->isVisible(); }, 30));
    BuildingCSHelper::CSUpgradeBuilding(Dome, 0);
    sync();
    // The dome is looked at before each step of a second, so it has to be shut from the moment the
    // work begins and stay so, not merely be found shut once.
    for (int seconds = 0; seconds < 30; ++seconds, step(1, 1)) ASSERT_FALSE(dome->isOpen());
    // The number is made of the type, 10, and the level: 101002 is the dome at level 2, so the
    // upgrade has gone through.
    ASSERT_TRUE(stepUntil([&] { return dome->getSn() == 101002; }, 600, 2));
    EXPECT_TRUE(waitFor([&] { return dome->isOpen() && dome->getActor()->isVisible(); }));
    EXPECT_TRUE(stepUntil([&] { return !dome->isOpen(); }, 900, 0.5)) << "and now and then by itself";

    ASSERT_TRUE(waitFor([&] { return dome->isOpen() && dome->getActor()->isVisible(); }, 30));
    // The goal is chosen to be at least 90 degrees away whichever way round the dome turns: from
    // 200 it goes to 90, from 100 to 270. Half a second later it must still be turning.
    dome->turnTo(dome->getActor()->getAngle() > 180 ? 90 : 270);
    step(1, 0.5);
    const float halfWay = dome->getActor()->getAngle();
    city().touchUnit(dome);
    step(1, 0.2);
    EXPECT_NE(dome->getActor()->getAngle(), halfWay) << "a turn goes on when it is selected";
}

TEST_F(LifeTest, TheTutorialLetsTheBaseArrive)
{
    EventListeners events;
    // One counter serves the whole test: the headquarters' event makes it 1, the callback of the
    // second scene makes it 2. An event that came twice would upset the second wait.
    int shown = 0;
    events.listen(Event::HeadquartersStand, [&] { ++shown; });
    events.join();
    auto* headquarters = unitById<HeadquarterUnit>(Headquarters);
    const Vec2 cell = headquarters->getGridPos();
    select(headquarters);
    headquarters->startMove();
    dragTo(headquarters, {44, 60});
    // While the headquarters is arriving it must not be dragged away, although it was selected
    // just before.
    EXPECT_EQ(headquarters->getGridPos(), cell);
    EXPECT_FALSE(headquarters->getActor()->isVisible());
    EXPECT_TRUE(waitFor([&] { return shown == 1; }, 20));
    EXPECT_TRUE(headquarters->getActor()->isShown() && !city().getActorUnit(99901)->isVisible() &&
                !city().getActorUnit(99902)->isVisible());

    // First the base is empty, then the second scene's buildings are still to come.
    const auto visible = [] { return std::ranges::count_if(city().getBuildings(), &BuildingUnit::isVisible); };
    // The count is taken once the headquarters stands and is the measure for the scenes that
    // follow.
    const auto all = visible();
    ConfGuide step;
    step.sn = 11001;
    city().hideForGuide(step);
    city().setToPos(headquarters->position());
    picture("city-still-empty");
    // Hiding the buildings is not enough: the soldiers and the mine's truck, which move about on
    // their own, have to go with them.
    EXPECT_FALSE(visible() > 0 || soldier(Tanks, 0).isShown() || unitById<MineUnit>(GoldMine)->getTramcar()->isShown());
    city().showForGuide();
    EXPECT_TRUE(waitFor([&] { return visible() == all; }, 30));
    EXPECT_TRUE(soldier(Tanks, 0).isShown());
    // The row names buildings by number: 111001 is type 11 at level 1, and that fits both flags.
    // So two buildings are hidden, and the list that brings them back names the number twice.
    ConfGuide::m_rows[14001].building2 = 111001;
    step.sn = 14001;
    city().hideForGuide(step);
    EXPECT_EQ(visible(), all - 2);
    city().showForGuide({111001, 111001}, [&] { ++shown; });
    EXPECT_TRUE(waitFor([&] { return shown == 2; }));
    EXPECT_EQ(visible(), all);

    city().showForGuideReborn({311003});
    EXPECT_EQ(unitById(Barracks)->getBuildingState(), BuildingStatus::Damaged);
    // The node is there only while the building is being restored; its disappearance marks the
    // end, after which the state must be idle again.
    EXPECT_TRUE(waitFor([] { return !unitById(Barracks)->getNodeByVarStr("m_node_blood"); }));
    EXPECT_EQ(unitById(Barracks)->getBuildingState(), BuildingStatus::Idle);
}

TEST_F(LifeTest, ScriptsMayHoldUnitsLongerThanTheirCity)
{
    // Names without "local" are kept between the calls of run, so the later scripts find the same
    // unit and walker. The two calls to retain keep both objects alive beyond their city and are
    // paired with the calls to release at the end.
    run(R"(city = varn.MainCityModel:Instance():getCity()
           unit = city:getBuildingByType(31)
           local mark = engine.Node:create() mark:setName("lua_ex_mark") unit:addChild(mark)
           unit:setLuaFunction("updateData", function(name) heard = name end)
           unit:updateData(unit:getData())
           assert(heard == "updateData" and unit:childByName("lua_ex_mark"))
           local conf = unit:getConf()
           assert(conf.level == 3 and conf.areaValue == 32 and conf.secondImage == "" and conf.damage1 == 0)
           for _, sign in ipairs { "m_node_update", "m_node_lvupstatus", "m_node_headtip", "m_ui_addActor" } do
               assert(unit:getNodeByVarStr(sign))
           end
           walker = varn.ActorUnit:create(city, 1001, { x = 2000, y = 2000 })
           city:addActor(walker)
           walker:addMoveCallback(function() arrived = true end)
           walker:moveTo({ x = 2300, y = 2000 }, 90, false)
           unit:retain() walker:retain())");
    visitor.wait(4);
    // The new way is 1700 units long and is left unfinished, so the city goes away while the
    // walker is in the middle of it.
    run("assert(arrived) walker:moveTo({ x = 4000, y = 2000 }, 90, false)");
    logInAgain();
    // The unit no longer has a city here. Every call that would normally need one, for the map or
    // a path, has to get by without it.
    run(R"(assert(not unit:getCity())
           unit:enableDrag() unit:liftUp() unit:layDown() unit:showCountDown(5000, 1, 2) unit:updateData(unit:getData()) unit:disableDrag()
           walker:moveTo({ x = 0, y = 0 }, 90, false) walker:moveToTarget(unit, 0))");
    // Some frames have to pass while the script still holds both, so that whatever the calls above
    // have started also runs without a city.
    step(3);
    run("unit:release() walker:release()");
}

TEST_F(LifeTest, ScriptsMayNameCellsThatNoMapHas)
{
    // The values are huge, not a number (0 / 0) or infinite. In C++ the result of turning such a
    // float into an int is undefined, so the range has to be checked before any cast. A path to
    // such a cell may hold the start at most.
    run(R"(city = varn.MainCityModel:Instance():getCity()
           local finder = varn.CityPathFinding:new()
           local data = {} for i = 1, 9 do data[i] = 0 end
           finder:init({ width = 3, height = 3, data = data })
           for _, far in ipairs { 1e30, -1e30, 0 / 0, 1 / 0 } do
               local cell = { x = far, y = -far }
               for _, type in ipairs { 31, 2 } do
                   local unit = city:getBuildingByType(type)
                   unit:updateData(unit:getConf().sn, cell)
                   unit:layDown()
               end
               finder:getHeuristic(cell, { x = -far, y = far }, cell)
               finder:findGridsAround(cell) finder:getCheckLocations(cell)
               assert(#finder:findPath({ x = 0, y = 0 }, cell, {}, false, 0) <= 1)
           end)");
    visitor.wait(1);
}

// ---- Chance

class RandomTouchesTest : public test::CityTest {
protected:
    RandomTouchesTest() : CityTest(test::grownBase()) {}
};

// Up to three fingers on the map itself, while things are bought and rows are picked and turned.
TEST_F(RandomTouchesTest, LeaveTheCityInOrder)
{
    using Phase = engine::EventDispatcher::Phase;
    // Without shuffling the product is 0, so each run does the same deeds and a failure can be
    // repeated. With --gtest_shuffle the seed of that run is used.
    std::mt19937 chance(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed() * GTEST_FLAG_GET(shuffle)));
    // The result lies between 0 and end - 1, and end must be above 0. The remainder is taken by
    // hand because the standard fixes the numbers of mt19937 but not those of its distributions,
    // which may differ between libraries.
    const auto below = [&](int end) { return static_cast<int>(chance() % static_cast<unsigned>(end)); };
    std::map<int, Vec2> fingers;
    for (int deed = 0; deed < 2500; ++deed) {
        // Finger 0 does most of the work, 8 deeds in 9; the other two join in now and then, for
        // pinches and stray touches.
        const int id = below(6) == 0 ? below(3) : 0;
        // This is asked before the next line enters the finger into the map, or a new touch would
        // be taken for one that is already down.
        const bool down = fingers.contains(id);
        // Half of the new touches go to the selected unit if there is one, since a blind point
        // would seldom hit it. The others fall on x from 200 to 935 and y from 170 to 519.
        if (!down) fingers[id] = selected() && below(2) == 0 ? lookAt(selected()) : Vec2(200 + below(736), 170 + below(350));
        // A finger that is down moves in 3 cases of 5; otherwise it is lifted, and one such end in
        // 8 is a cancelled touch.
        const Phase phase = !down ? Phase::Began : below(5) < 3 ? Phase::Moved : below(8) == 0 ? Phase::Cancelled : Phase::Ended;
        // A move goes up to 80 units either way on both axes, so a finger can also wander out of
        // the area in which it began.
        if (phase == Phase::Moved) fingers[id] += Vec2(below(161) - 80, below(161) - 80);
        engine::Director::instance().events().touch(phase, {{id, fingers[id]}});
        if (phase == Phase::Ended || phase == Phase::Cancelled) fingers.erase(id);

        auto* wall = dynamic_cast<WallUnit*>(selected());
        if (wall && wall->isLayDown() && below(4) == 0) city().touchUnit(wall->selectWalls());
        // The selection is read again, because the line before may just have turned a single wall
        // into a whole row.
        if (auto* row = dynamic_cast<WallGroupUnit*>(selected()); row && below(10) == 0) row->rotate();
        // That makes about 17 purchases in a run, walls and mines alike, which then wait to be
        // placed while the touches go on.
        if (below(150) == 0) model().buyBuilding(rowOf<ConfShopItem>(below(2) == 0 ? BuildingType::Wall : BuildingType::GroundMine));
        if (below(100) == 0) city().setToPos(city().getMapUtils().cellToWorld({28, 46}));
        // Time passes on one deed in three only, so several touches may fall into the same frame.
        // One step in 20 is a long one of 1.2 seconds, as after a stall.
        if (below(3) == 0) step(1, below(20) == 0 ? 1.2 : 0.05);
        // A hundred checks in 2500 deeds bring a failure down to the last 25, and the message
        // names the deed.
        if (deed % 25 == 0) ASSERT_TRUE(isInOrder()) << "after deed " << deed;
    }
    // Fingers still down are lifted first, so that no drag is left open when the city is compared
    // with the server.
    for (const auto& [id, point] : fingers) engine::Director::instance().events().touch(Phase::Ended, {{id, point}});
    // Without a single building moved the touches would have proved nothing.
    EXPECT_GT(received<msg::CSMoveBuilding>().size(), 0u);
    ModuleManager::Instance()->removeNormalModules();
    sync();
    // A purchase that was never placed is known to the city alone. It has to be given up before
    // the comparison, or the two sides would differ by it.
    ResponderManager::dispatch(Event::PlacingCancelled);
    expectServerAgrees();
}

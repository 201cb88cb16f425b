// A new player buys, moves, clears and collects, by touches and against the local server.
#include "game/city/CityEvents.h"
#include "game/city/building/BuildingUI.h"
#include "game/city/building/ResourceUnits.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/wall/WallUnit.h"
#include "game/config/ConfShopItem.h"
#include "game/net/Deeds.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "tests/support/CityTest.h"

#include <city.pb.h>
#include <session.pb.h>
#include <shared.pb.h>

using namespace varn;

class PlacingTest : public test::CityTest {
protected:
    static constexpr Vec2 kFree{16, 32}, kAlsoFree{38, 50}, kHeadquarters{26, 40};
    static const ConfShopItem& priceOf(int32_t type) { return *rowOf<ConfShopItem>(type); }
    void describe(int64_t id, int32_t confId, const Vec2& cell)
    {
        say<msg::SCCommonBuilding>(engine::format("building { id: %d confId: %d type: %d sub: 1 x: %d y: %d status: 0 }", id, confId,
                                                  confId / 10000, static_cast<int>(cell.x), static_cast<int>(cell.y) - 24));
    }
};

TEST_F(PlacingTest, ABuildingIsBoughtPlacedAndBuilt)
{
    EXPECT_TRUE(isInOrder());
    const int64_t gold = human().gold();
    BuildingUnit* cannon = order(BuildingType::Cannon);
    ASSERT_TRUE(cannon);
    EXPECT_EQ(selected(), cannon);
    EXPECT_TRUE(isInOrder());

    dragTo(cannon, kHeadquarters);
    EXPECT_FALSE(cannon->isLayDown());
    EXPECT_TRUE(city().getMapLayer(MapLayer::Grid)->isVisible());
    picture("city-placing-taken");
    dragTo(cannon, kFree);
    EXPECT_TRUE(cannon->isLayDown());
    EXPECT_FALSE(city().getMapLayer(MapLayer::Grid)->isVisible());
    EXPECT_TRUE(received<msg::CSMoveBuilding>().empty());
    picture("city-placing-free", true);

    confirm();
    EXPECT_FALSE(pending());
    EXPECT_EQ(unitOf(BuildingType::Cannon), cannon);
    EXPECT_EQ(Vec2(cannon->getData()->x, cannon->getData()->y), kFree);
    EXPECT_FALSE(city().getBuildingBuildUI()->isVisible());
    EXPECT_EQ(human().gold(), gold - priceOf(BuildingType::Cannon).buyCost2);
    EXPECT_NEAR(cannon->getUpgradeLeftTime(), priceOf(BuildingType::Cannon).buildTime, 1);
    picture("city-building");

    EXPECT_FALSE(order(BuildingType::GunTower)) << "the only builder is busy";
    tap("Cancel");
    expectServerAgrees();
    cannon = unitOf(BuildingType::Cannon);
    EXPECT_TRUE(cannon->isCounting(CountdownType::Build)) << "the work goes on";
    step(priceOf(BuildingType::Cannon).buildTime, 1);
    EXPECT_FALSE(cannon->isCounting(CountdownType::Build));
    EXPECT_FALSE(cannon->getNodeByVarStr("m_node_bar")->isShown());
    EXPECT_EQ(cannon->getBuildingState(), BuildingStatus::Idle);
}

TEST_F(PlacingTest, TheButtonsOfWhatIsPlacedLieFreeOfTheMainScreen)
{
    const auto covering = [](const engine::Node* button) {
        const Vec2 spot = Eyes::middleOf(button);
        for (engine::Node* other : shown(MainFaceModule::shown()))
            if (dynamic_cast<engine::Button*>(other) && engine::Rect({}, other->contentSize()).contains(other->toNode(spot)))
                return other->parent()->name() + "." + other->name();
        return std::string();
    };
    const Vec2 place = order(BuildingType::Cannon)->position();
    // Wherever the player looks, as far as it is on the screen.
    for (float x = -500; x <= 500; x += 50)
        for (float y = -250; y <= 250; y += 40) {
            ResponderManager::dispatch(Event::PlacingCancelled);
            city().setToPos(place - Vec2(x, y) / city().scale());
            ASSERT_EQ(order(BuildingType::Cannon)->position(), place);
            for (const engine::Node* button : {city().getBuildingBuildUI()->getYesBtnNode(), city().getBuildingBuildUI()->getNoBtnNode()})
                EXPECT_EQ(covering(button), "") << button->name() << ", " << x << " " << y;
        }
}

TEST_F(PlacingTest, WhatIsRefusedLeavesNoTrace)
{
    const std::string before = plan();
    order(BuildingType::Cannon);
    tap(city().getBuildingBuildUI()->getNoBtnNode());
    EXPECT_FALSE(pending() || selected());
    EXPECT_TRUE(isInOrder());

    dragTo(order(BuildingType::Cannon), kHeadquarters);
    confirm();
    EXPECT_EQ(received<msg::CSBuyBuilding>().size(), 1u);
    EXPECT_FALSE(pending() || selected()) << "the place is taken";

    order(BuildingType::Cannon);
    ASSERT_EQ(order(BuildingType::GunTower)->type(), BuildingType::GunTower) << "one at a time";
    EXPECT_TRUE(isInOrder());
    PlayerModel::Instance()->getMutableHuman().set_gold(1);
    confirm();
    EXPECT_EQ(received<msg::CSBuyBuilding>().size(), 1u) << "too little gold";
    tap("Cancel");

    // The line is lost with a building in the hand.
    if (!pending()) order(BuildingType::Cannon);
    select(pending());
    dragTo(pending(), kFree, true);
    server.dropClients();
    lift();
    logInAgain();
    EXPECT_FALSE(pending() || selected());
    EXPECT_EQ(plan(), before);
    EXPECT_TRUE(isInOrder());
}

TEST_F(PlacingTest, WallsAreOfferedOneAfterTheOtherInALine)
{
    const auto confirm = [this] {
        PlacingTest::confirm();
        visitor.wait(0.6); // until the next one is there
    };
    dragTo(order(BuildingType::Wall), kFree);
    confirm();
    ASSERT_TRUE(pending());
    select(pending());
    dragTo(pending(), kFree + Vec2(1, 0));
    for (int more = 0; more < 3; ++more) confirm();
    EXPECT_EQ(pending()->getGridPos(), kFree + Vec2(4, 0));
    picture("city-walls-in-line");
    tap(city().getBuildingBuildUI()->getNoBtnNode());
    EXPECT_EQ(unitById<WallUnit>(city().getWallUseId(19, 32))->getNeibourCount(), 1);

    for (order(BuildingType::Wall); pending();) confirm();
    EXPECT_EQ(model().getBuildingNum(BuildingType::Wall), model().getBuildingMaxNum(BuildingType::Wall));
    EXPECT_FALSE(city().getBuildingBuildUI()->isVisible());
    EXPECT_EQ(std::ssize(received<msg::CSBuyBuilding>()), model().getBuildingNum(BuildingType::Wall) - 5)
        << "none beyond the limit is asked for";
    expectServerAgrees();
}

TEST_F(PlacingTest, ARowOfWallsStandsAtAnyPace)
{
    using Phase = engine::EventDispatcher::Phase;
    const auto tapYes = [] {
        const Vec2 yes = Eyes::middleOf(city().getBuildingBuildUI()->getYesBtnNode());
        engine::advanceTime(0.025); // since the last frame
        for (const Phase phase : {Phase::Began, Phase::Ended}) engine::Director::instance().events().touch(phase, {{0, yes}});
    };
    const auto isOffered = [] { return pending() && !pending()->isOrdered(); };
    const auto bought = [this] { return std::ssize(received<msg::CSBuyBuilding>()); };
    const int before = model().getBuildingNum(BuildingType::Wall);
    dragTo(order(BuildingType::Wall), kFree);
    lookAt(pending());
    for (const auto& [delay, pause] : {std::pair(80, 0.0), {80, 0.2}, {80, 0.4}, {300, 0.0}, {300, 0.3}}) {
        SCOPED_TRACE(engine::format("%d ms, every %g s", delay, pause));
        server.behave({.delay = delay});
        const auto tapsOn = [&, end = bought() + 3] {
            tapYes();
            visitor.wait(pause);
            return bought() == end;
        };
        ASSERT_TRUE(waitFor(tapsOn));
    }
    ASSERT_TRUE(waitFor(isOffered));
    tapGround();
    confirm();
    EXPECT_TRUE(waitFor(isOffered)) << "the finger had only missed the button";
    EXPECT_EQ(model().getBuildingNum(BuildingType::Wall), before + bought()) << "each has a place of its own";
}

// At the side the map slides to the next wall, and brings "no" to where the finger has seen "yes". Elsewhere the buttons go on by a
// cell, and "no" comes under a finger that keeps still.
TEST_F(PlacingTest, ARowOfWallsEndsOnPurposeOnly)
{
    const auto middleOf = [](engine::Node* (BuildingBuildUI::*button)() const) {
        return Eyes::middleOf((city().getBuildingBuildUI()->*button)());
    };
    for (const auto& [name, x, follows, pause] : {std::tuple("follows", 250, true, 0.5), {"keeps still", 568, false, 0.4}}) {
        SCOPED_TRACE(name);
        order(BuildingType::Wall);
        city().setPosition(city().position() + Vec2(x, 400) - pending()->toWorld({}));
        Vec2 finger = middleOf(&BuildingBuildUI::getYesBtnNode);
        for (int taps = 0; taps < 5; ++taps) {
            tapAt(finger);
            visitor.wait(pause);
            if (follows) finger = middleOf(&BuildingBuildUI::getYesBtnNode);
            visitor.wait(0.2);
        }
        ASSERT_TRUE(waitFor([] { return pending() && !city().isLocked(); }, 1));
        ResponderManager::dispatch(Event::PlacingCancelled);
    }

    order(BuildingType::Wall);
    lookAt(pending());
    for (int walls = 0; walls < 4; ++walls) {
        tapAt(middleOf(&BuildingBuildUI::getYesBtnNode));
        ASSERT_TRUE(waitFor([] { return !pending(); }) && waitFor([] { return pending(); }));
    }
    tapAt(middleOf(&BuildingBuildUI::getNoBtnNode));
    EXPECT_FALSE(pending()) << "from the one to the other at once";
}

TEST_F(PlacingTest, WithoutANextWallItsButtonsGo)
{
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"another building is touched", [] { city().touchUnit(unitOf(BuildingType::Research)); }},
        {"the wall is taken away", [this] { say<msg::SCRemoveBuilding>(engine::format("ids: %d", selected()->getUUID())); }},
        {"the gold is spent", [this] { say<msg::SCHumanInfoChange>("human { gold: 0 }"); }},
    };
    const BuildingBuildUI* buttons = city().getBuildingBuildUI();
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        order(BuildingType::Wall);
        lookAt(pending());
        tap(buttons->getYesBtnNode());
        ASSERT_TRUE(waitFor([] { return !pending(); }));
        EXPECT_TRUE(buttons->isVisible());
        end();
        EXPECT_TRUE(waitFor([&] { return !buttons->isVisible(); }, 1));
        visitor.wait(1);
        EXPECT_FALSE(pending() || buttons->isVisible());
    }
}

TEST_F(PlacingTest, TheNextWallIsOfferedOnlyToAFreeHand)
{
    order(BuildingType::Wall);
    say<msg::SCHumanInfoChange>("human { gold: 19000 }");
    describe(900, 81001, kFree);
    EXPECT_TRUE(waitFor([] { return pending() && !city().isLocked(); }, 4)) << "the purse has come before the wall";

    server.behave({.delay = 1500});
    lookAt(pending());
    tap(city().getBuildingBuildUI()->getYesBtnNode());
    BuildingUnit* agency = unitOf(BuildingType::Research);
    city().touchUnit(agency);
    dragTo(agency, kAlsoFree, true);
    visitor.wait(4);
    EXPECT_EQ(received<msg::CSBuyBuilding>().size(), 1u);
    EXPECT_TRUE(selected() == agency && agency->isDragged() && !pending());
    say<msg::SCBuyBuildingResult>("id: 0 success: false");
    EXPECT_EQ(selected(), agency) << "nor does a refusal take it out of her hand";
}

TEST_F(PlacingTest, ABuildingMovesToAFreePlaceOnly)
{
    BuildingUnit* agency = unitOf(BuildingType::Research);
    const Vec2 home = agency->getGridPos();
    dragTo(agency, kFree);
    EXPECT_EQ(agency->getGridPos(), home) << "without a selection the map is dragged";

    select(agency);
    dragTo(agency, kHeadquarters);
    tapGround();
    EXPECT_EQ(agency->getGridPos(), home);
    EXPECT_TRUE(received<msg::CSMoveBuilding>().empty());
    EXPECT_TRUE(isInOrder());

    select(agency);
    dragTo(agency, {-40, 50});
    EXPECT_FALSE(agency->isLayDown());
    EXPECT_EQ(agency->getGridPos().x, 2) << "its middle sticks to the border";
    const MapConfig& map = city().getMapConfig();
    for (const int x : {map.getMapMinX(agency->getConf()->areaValue), map.getMapMaxX(agency->getConf()->areaValue)}) {
        const Vec2 border = city().getMapUtils().cellToWorld(Vec2(x, 50));
        agency->setDragPosition(border + Vec2(10, 0));
        EXPECT_EQ(agency->position(), border) << x;
    }
    dragTo(agency, kFree);
    sync();
    EXPECT_EQ(last<msg::CSMoveBuilding>().ShortDebugString(), engine::format("id: %d x: 16 y: 8", agency->getUUID()));

    // The server knows of a building that the city doesn't. Its time may come before the refusal.
    BuildingUnit* tower = unitOf(BuildingType::GunTower);
    const Vec2 towerHome = tower->getGridPos();
    BuildingCSHelper::CSMoveBuilding(tower->getUUID(), 38, 50);
    for (const server::Behaviour& behaviour : {server::Behaviour{}, {.delay = 700, .gateway = server::Gateway::Hasty}, {}}) {
        server.behave(behaviour);
        dragTo(agency, kAlsoFree);
        EXPECT_TRUE(waitFor([&] { return agency->getGridPos() == kFree; }));
        // The word of the time behind it gets lost.
        server.behave({.silent = true});
        BuildingCSHelper::CSFreeCompleteBuilding(agency->getUUID());
        step(3);
    }
    server.behave({});
    BuildingCSHelper::CSMoveBuilding(tower->getUUID(), static_cast<int>(towerHome.x), static_cast<int>(towerHome.y));
    expectServerAgrees();
}

TEST_F(PlacingTest, OnASlowLineWhatIsAskedForWaitsForItsAnswer)
{
    constexpr Vec2 kThird{16, 50};
    server.behave({.delay = 2000});
    BuildingUnit *agency = unitOf(BuildingType::Research), *tower = unitOf(BuildingType::GunTower);
    const Vec2 towerHome = tower->getGridPos();
    // The server knows of a building that the city doesn't.
    BuildingCSHelper::CSMoveBuilding(tower->getUUID(), 38, 50);
    select(agency);
    dragTo(agency, kThird);
    dragTo(agency, kAlsoFree);
    EXPECT_EQ(agency->getGridPos(), kAlsoFree);
    ASSERT_TRUE(waitFor([] { return !isUnderWay(MsgId::CSMoveBuilding); }));
    EXPECT_EQ(agency->getGridPos(), kThird) << "only the second move was refused";
    BuildingCSHelper::CSMoveBuilding(tower->getUUID(), static_cast<int>(towerHome.x), static_cast<int>(towerHome.y));

    BuildingUnit* cannon = order(BuildingType::Cannon);
    dragTo(cannon, kFree);
    lookAt(cannon);
    tap(city().getBuildingBuildUI()->getYesBtnNode());
    EXPECT_EQ(order(BuildingType::GunTower), cannon) << "one after the other";
    lookAt(cannon);
    for (engine::Node* button : {city().getBuildingBuildUI()->getNoBtnNode(), city().getBuildingBuildUI()->getYesBtnNode()})
        tapAt(visit::Visitor::middleOf(button));
    dragTo(cannon, kAlsoFree);
    ResponderManager::dispatch(Event::PlacingCancelled); // as the build menu does
    EXPECT_EQ(pending(), cannon) << "nothing takes it away";
    ASSERT_TRUE(waitFor([] { return !isUnderWay(MsgId::CSBuyBuilding); }));
    EXPECT_EQ(unitOf(BuildingType::Cannon), cannon);
    EXPECT_EQ(cannon->getGridPos(), kFree);
    EXPECT_EQ(received<msg::CSBuyBuilding>().size(), 1u);
    server.behave({});
    ASSERT_TRUE(waitFor([&] { return !cannon->isCounting(CountdownType::Build); }, 60));
    expectServerAgrees();
}

// The other fingers may have moved the map meanwhile.
TEST_F(PlacingTest, AFingerMovesWhatItIsOnAfterAPinch)
{
    using Phase = engine::EventDispatcher::Phase;
    const auto touch = [&](Phase phase, int finger, const Vec2& point) {
        engine::Director::instance().events().touch(phase, {{finger, point}});
        step();
    };
    BuildingUnit* agency = unitOf(BuildingType::Research);
    select(agency);
    const auto goOn = [&](const Vec2& from) {
        const Vec2 corner = city().position();
        for (const float way : {20.f, 60.f}) touch(Phase::Moved, 1, from + Vec2(way, 0));
        EXPECT_TRUE(city().position() != corner && !agency->isDragged());
        touch(Phase::Ended, 1, from + Vec2(60, 0));
    };

    const Vec2 on = lookAt(agency), beside = on + Vec2(250, 100);
    touch(Phase::Began, 0, on);
    step(2, 0.7);
    touch(Phase::Began, 1, beside);
    touch(Phase::Ended, 0, on);
    goOn(beside);

    // Both fingers bring the building to where the second came down.
    const Vec2 start = lookAt(agency), pan(200, 0);
    touch(Phase::Began, 1, start + pan);
    touch(Phase::Began, 0, start - Vec2(200, 100));
    for (const float part : {0.5f, 1.f}) {
        touch(Phase::Moved, 0, start - Vec2(200, 100) + pan * part);
        touch(Phase::Moved, 1, start + pan + pan * part);
    }
    touch(Phase::Ended, 0, start - Vec2(0, 100));
    EXPECT_TRUE(agency->isInRect(start + pan));
    goOn(start + pan * 2);
    EXPECT_TRUE(received<msg::CSMoveBuilding>().empty());
}

TEST_F(PlacingTest, AnObstacleIsClearedAndLeavesSomething)
{
    BuildingUnit* obstacle = city().getBuildingByConfId(261001);
    const int64_t id = obstacle->getUUID(), diamonds = human().diamond();
    const Vec2 cell = obstacle->getGridPos();
    select(obstacle);
    dragTo(obstacle, kFree);
    EXPECT_EQ(obstacle->getGridPos(), cell);
    lookAt(obstacle);
    BuildingCSHelper::CSRemoveBuilding(id, 0);
    sync();
    EXPECT_TRUE(find("icon_remove", obstacle->getNodeByVarStr("m_node_bar")));
    picture("city-clearing");
    ASSERT_TRUE(sees("+2"));
    EXPECT_FALSE(unitById(id) || selected());
    EXPECT_TRUE(city().isValidPosition(cell));
    EXPECT_EQ(human().diamond(), diamonds + 2);
    expectServerAgrees();
}

TEST_F(PlacingTest, ATapCollectsAndTheBubbleComesBack)
{
    auto* pump = unitOf<ResourceBuildingUnit>(BuildingType::OilPump);
    const int64_t oil = human().oil();
    for (int seconds = 0; seconds < 180; seconds += 5) step(1, 5);
    EXPECT_EQ(find("icon_res", pump->getResNode())->contentSize(), engine::Size(54, 54)) << "as its layout says";
    tapUnit(pump);
    sync();
    EXPECT_FALSE(selected());
    ASSERT_GT(human().oil(), oil);
    EXPECT_TRUE(find("+" + std::to_string(human().oil() - oil)));
    picture("city-collected", true);
    EXPECT_FALSE(pump->getResNode()->isVisible() || pump->canCollect());
    step(31, 1);
    EXPECT_TRUE(pump->canCollect() && !pump->getResNode()->isVisible());
    step(31, 1);
    tap(find("btn_collect", pump->getResNode()));
    sync();
    EXPECT_EQ(received<msg::CSCollectBuilding>().size(), 2u);

    say<msg::SCBuildingCurrencyChanged>(engine::format("id: %d type: 4 amount: 0 isRemainder: true", pump->getUUID()));
    EXPECT_TRUE(sees("Your stores are full."));
    EXPECT_TRUE(find("btn_collect_full", pump->getResNode()));
    tapUnit(pump);
    EXPECT_EQ(selected(), pump);
}

TEST_F(PlacingTest, TheServerChangesWhatIsInThePlayersHand)
{
    BuildingUnit* barracks = unitOf(BuildingType::Barracks);
    const int64_t id = barracks->getUUID();
    const Vec2 home = barracks->getGridPos();
    select(barracks);
    dragTo(barracks, kFree, true);
    describe(id, 311002, home);
    EXPECT_EQ(barracks->getGridPos(), kFree) << "it stays under the finger";
    EXPECT_TRUE(isInOrder());
    describe(900, 261003, kFree);
    EXPECT_FALSE(barracks->isLayDown()) << "a rock has come to lie there";
    lift();
    tapGround();
    EXPECT_EQ(std::pair(barracks->getSn(), barracks->getGridPos()), std::pair(311002, home));
    EXPECT_TRUE(isInOrder());

    BuildingUnit* cannon = order(BuildingType::Cannon);
    dragTo(cannon, kAlsoFree);
    describe(901, 261003, kAlsoFree);
    EXPECT_TRUE(pending() == cannon && !cannon->isLayDown()) << "the rock is not what was bought";
    tap(city().getBuildingBuildUI()->getNoBtnNode());
    EXPECT_TRUE(isInOrder());

    select(barracks);
    dragTo(barracks, {16, 50}, true);
    say<msg::SCRemoveBuilding>(engine::format("ids: %d", id));
    lift();
    EXPECT_FALSE(selected() || unitById(id));
    EXPECT_TRUE(received<msg::CSMoveBuilding>().empty());

    describe(900, 301001, kFree);
    EXPECT_EQ(unitById(900)->type(), BuildingType::Radar);
    EXPECT_TRUE(isInOrder());

    say<msg::SCBuildingWorker>(
        "workers { id: 5000 status: 5 buildingId: 902 leftTime: 60000 lifeTime: 0 leftLifeTime: 0 hasSpeedUp: false }");
    describe(902, 141001, kAlsoFree);
    EXPECT_TRUE(unitById(902)->isCounting(CountdownType::Build)) << "its builder was told of first";
}

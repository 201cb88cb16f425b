// Coming onto the world map, moving about on it, and leaving it.
#include "game/core/script/ScriptEventManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/world/WorldEvents.h"
#include "tests/support/MapVisitor.h"
#include "tests/support/ModelTest.h"

#include <world.pb.h>

using namespace varn;
using test::EventLog;

namespace {

constexpr int32_t kBorderPost = 1001001, kOldMine = 1001002;

class WorldCameraTest : public test::MapVisitor {
protected:
    static testing::AssertionResult standsAt(int32_t id, const Vec2& point, float scale)
    {
        const Vec2 at = place(id).getPosNode()->toWorld({});
        if (at.distance(point) < 2 && std::abs(map().scale() - scale) < 0.001f) return testing::AssertionSuccess();
        return testing::AssertionFailure() << "at " << at.x << ", " << at.y << " and scale " << map().scale();
    }
    static WorldModel& world() { return *WorldModel::Instance(); }
    void fling(const Vec2& from, const Vec2& stride)
    {
        using Phase = engine::EventDispatcher::Phase;
        for (int i = 0; i <= 4; ++i) {
            const Phase phase = i == 0 ? Phase::Began : i < 4 ? Phase::Moved : Phase::Ended;
            engine::Director::instance().events().touch(phase, {{0, from + stride * static_cast<float>(i)}});
            step();
        }
    }
    void goHome()
    {
        tap("btn_home");
        ASSERT_TRUE(sees("Build"));
        EXPECT_FALSE(module(ModuleId::World)->isVisible());
    }
    // As the end of a battle does it.
    void comeBackFrom(int32_t id, bool won)
    {
        ModuleManager::Instance()->hideBackModule();
        world().journey().begin(id);
        world().journey().end(won);
        ModuleManager::Instance()->removeModule(ModuleId::Battle);
    }
};

} // namespace

TEST(WorldIds, ComeFromTheNamesOfNodes)
{
    EXPECT_EQ(WorldMap::getCityIdByName(5, "1_2_3"), 5002003);
    EXPECT_EQ(WorldMap::getCityIdByName(5, "_a__2_x"), 5002000);
    EXPECT_EQ(WorldMap::getCityIdByName(2, "x_7"), 2000000);
    EXPECT_EQ(WorldMap::getCityIdByName(2, "myself"), 0);
    EXPECT_EQ(WorldMap::getCloudIdByName(3, "a_b_4"), 3004000);
    EXPECT_EQ(WorldMap::getCloudIdByName(3, "a_4"), 3000000);
}

TEST_F(WorldCameraTest, JourneysUnloadTheSheetsThatNobodyShows)
{
    constexpr const char *kShown = "ani/mech.plist", *kUnused = "ani/mech_foe.plist";
    engine::FrameCache& frames = engine::FrameCache::instance();
    for (const char* list : {kShown, kUnused}) ASSERT_TRUE(frames.addList(list));
    const std::string shown = frames.namesOf(kShown).at(0), unused = frames.namesOf(kUnused).at(0);
    city().addChild(engine::Sprite::createWithFrame(shown));
    goOut();
    visitor.wait(3);
    EXPECT_TRUE(frames.isListLoaded(kUnused)) << "he may be back soon";
    goHome();
    visitor.wait(3);
    EXPECT_FALSE(frames.isListLoaded(kUnused));
    EXPECT_TRUE(frames.isListLoaded(kShown));
    EXPECT_NE(frames.get(unused), nullptr);
}

TEST_F(WorldCameraTest, TheDiveEndsOverTheBaseAndThenTheFingerLeads)
{
    EventLog events({Event::WorldEntered, Event::CityMenuAsked, Event::ResourceMenuAsked});
    tap("btn_attack");
    ASSERT_TRUE(waitFor(isOnMap));
    EXPECT_TRUE(WorldModule::isMapInAction());
    const Vec2 high = map().position();
    visitor.tapAt({400, 300});
    EXPECT_EQ(map().position(), high);
    ASSERT_TRUE(waitFor([] { return map().getIsInAction(); }));
    visitor.pinch({568, 320}, 2);
    map().doMoveToScaleAction(place(kOldMine).getPosNode(), 1, [] { ADD_FAILURE() << "the dive takes no other move"; });
    tapAt(place(kOwnBaseId).getPosNode()->toWorld({})); // its menu would be left behind
    awaitMap();
    EXPECT_TRUE(standsAt(kOwnBaseId, {568, 200}, 0.8f)); // 150 of the map below the middle
    EXPECT_EQ(events.take(), std::vector<int>{Event::WorldEntered});

    // A drag that begins on a place is no tap on it. The first points of it only tell it from one.
    visitor.drag({568, 220}, {768, 320});
    const Vec2 dragged = place(kOwnBaseId).getPosNode()->toWorld({});
    EXPECT_NEAR(dragged.x, 768, 50);
    EXPECT_NEAR(dragged.y, 300, 25);
    step(10);
    EXPECT_TRUE(standsAt(kOwnBaseId, dragged, 0.8f));
    EXPECT_TRUE(events.take().empty());

    fling({700, 420}, {-20, 0});
    const float released = map().position().x;
    step(90);
    EXPECT_GT(released - map().position().x, 100) << "it glides on";
    EXPECT_LT(released - map().position().x, 25 / (1 - 0.88)) << "at most from the highest speed, less by 12 % each frame";

    visitor.pinch({568, 320}, 4);
    EXPECT_FLOAT_EQ(map().scale(), 1.2f);
    visitor.pinch({568, 320}, 0.2f);
    EXPECT_FLOAT_EQ(map().scale(), 0.65f);
    for (int i = 0; i < 4; ++i) visitor.drag({300, 160}, {850, 480});
    EXPECT_EQ(map().position(), Vec2()) << "nothing beyond the map is seen";
    for (int i = 0; i < 7; ++i) visitor.drag({850, 480}, {300, 160});
    EXPECT_LT(map().toWorld({4800, 3200}).distance({1136, 640}), 2);

    // The places are asked for once; a panel of the city may name one to go to, whatever the player did on his last visit.
    goHome();
    world().journey().setPlace(kOldMine);
    world().setGoSelectCityId(kBorderPost);
    step(1, 2);
    ModuleManager::Instance()->showModule(ModuleId::World);
    awaitMap();
    EXPECT_TRUE(standsAt(kBorderPost, {568, 200}, 0.8f));
    EXPECT_EQ(events.take(), (std::vector<int>{Event::WorldEntered, Event::CityMenuAsked}));
    EXPECT_EQ(received<msg::CSEnterWorld>().size(), 1u);

    // One that lies over the map may too.
    world().setGoSelectCityId(kOldMine);
    ModuleManager::Instance()->showModule(ModuleId::World);
    ASSERT_TRUE(waitFor([] { return !map().isInAnyAni(); }));
    EXPECT_TRUE(standsAt(kOldMine, {568, 200}, 0.8f));
    EXPECT_EQ(events.take(), std::vector<int>{Event::ResourceMenuAsked});
}

TEST_F(WorldCameraTest, MovesToAPlaceAndBackFromItsBattle)
{
    goOut();
    int arrivals = 0;
    const auto count = [&arrivals] { ++arrivals; };
    map().clearCenterOffset();
    map().setPosTo(place(kOldMine).getPosNode(), {100, 50}, false, count);
    EXPECT_TRUE(standsAt(kOldMine, {468, 270}, 0.8f));
    map().doMoveToScaleAction(place(kBorderPost).getPosNode(), 1.5f, count);
    map().doMoveToScaleAction(place(kOldMine).getPosNode(), 1.5f, count);
    ASSERT_TRUE(waitFor([] { return !map().isInAnyAni(); }));
    EXPECT_TRUE(standsAt(kBorderPost, {568, 320}, 1.2f));
    EXPECT_EQ(arrivals, 1);

    say<msg::SCStartWorldBattleResult>("success: false");
    EXPECT_FALSE(module(ModuleId::Wait));
    awaitMap();
    EXPECT_TRUE(standsAt(kBorderPost, {568, 320}, 0.8f));

    EventLog events({Event::WorldEntered, Event::GuideTriggered});
    comeBackFrom(kOldMine, false);
    EXPECT_TRUE(standsAt(kOldMine, {568, 320}, 1.2f));
    EXPECT_FALSE(find("blast_1"));
    EXPECT_EQ(world().journey().place, Journey::kNowhere);
    // The way back gives way to a new move, which leaves the usual limits behind too.
    map().doMoveToScaleAction(place(kBorderPost).getPosNode(), 1, count);
    awaitMap();
    EXPECT_EQ(arrivals, 2);
    visitor.pinch({568, 320}, 0.2f);
    EXPECT_FLOAT_EQ(map().scale(), 0.65f);

    say<msg::SCFortress>("fortress { id: 1001001 type: 0 }");
    comeBackFrom(kBorderPost, true);
    EXPECT_TRUE(find("blast_1", place(kBorderPost).getPosNode()));
    EXPECT_LT(world().journey().victoryAt.distance({568, 320}), 2);
    step(9, 0.1);
    snapshot("world_victory");
    awaitMap();
    step(1, 2);
    EXPECT_TRUE(standsAt(kBorderPost, {568, 320}, 0.8f));
    EXPECT_FALSE(find("blast_1"));
    EXPECT_EQ(events.take(), std::vector<int>{Event::GuideTriggered}) << "and no dive";

    // A move that cuts the dive short ends on the ground.
    comeBackFrom(WorldModel::kNone, false);
    map().setPosTo(place(kOldMine).getPosNode(), {}, true, count);
    awaitMap();
    EXPECT_EQ(arrivals, 3);
    EXPECT_FLOAT_EQ(map().scale(), 0.8f);
    comeBackFrom(WorldModel::kNone, false);
    comeBackFrom(kOldMine, false);
    awaitMap();
    step(1, 2);
    EXPECT_EQ(find("node_names")->opacity(), 255) << "as after a dive";
    comeBackFrom(WorldModel::kNone, false);
    map().setPosTo(place(kOldMine).getPosNode(), {}, false, count);
    visitor.pinch({568, 320}, 0.2f);
    EXPECT_FLOAT_EQ(map().scale(), 0.65f);
}

TEST_F(WorldCameraTest, TheLineIsCutOnTheMapAndDuringAMove)
{
    goOut();
    const engine::WeakPtr<WorldMap> first = &map();
    tapPlace(kBorderPost);
    logInAgain();
    EXPECT_FALSE(first);
    EXPECT_FALSE(isOnMap());

    goOut();
    EXPECT_TRUE(find("Border Post"));
    EXPECT_EQ(received<msg::CSEnterWorld>().size(), 2u) << "a login may bring only a few places";
    map().doMoveToScaleAction(place(kOldMine).getPosNode(), 1.5f, [] { ADD_FAILURE() << "the move went on without its map"; });
    step(2, 0.1);
    switchServer();
    step(1, 2);
    tap("Start");
    awaitCity();

    goOut();
    EXPECT_TRUE(standsAt(kOwnBaseId, {568, 200}, 0.8f));
    goHome();
}

TEST_F(WorldCameraTest, HomeWorksWithoutAMap)
{
    run("varn.WorldMap.create = function() end");
    logInAgain();
    ASSERT_FALSE(WorldModule::map());
    tap("btn_attack");
    ASSERT_TRUE(sees("btn_home"));
    say<msg::SCStartWorldBattleResult>("success: false");
    goHome();
}

// Views that are dragged, pinched and tapped, by fingers on the screen.
#include "engine/base/Clock.h"
#include "engine/platform/Window.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/ui/touch/DragNode.h"
#include "game/ui/touch/InteractLayer.h"
#include "tests/support/EngineTest.h"

#include <SDL.h>

namespace varn {

namespace {

using engine::Vec2;
using Phase = engine::EventDispatcher::Phase;

// Sends made-up touches and mouse events to drag layers, drag nodes and an interactive map, then
// checks where these have moved, how they are scaled and which handlers were called. The fixture
// holds the two managers, and the tests build their own views in its scene. Glides are driven by
// calling the process manager by hand, one frame at a time, while long taps pass by stepping
// frames. Map turns each handler call into a word, so one string shows both which calls came and
// in what order.
class TouchLayerTest : public test::EngineTest {
protected:
    void SetUp() override
    {
        EngineTest::SetUp();
        sizes->designWidth = kWidth;
        sizes->designHeight = kHeight;
    }
    void TearDown() override
    {
        // Both managers still exist while the base tears down, so they are deleted only after it.
        EngineTest::TearDown();
        delete processes;
        delete sizes;
    }
    // One call can move several fingers at once, as a pinch needs; each entry is a finger's id and
    // its point.
    static void fingers(Phase phase, const std::vector<engine::EventDispatcher::Finger>& all)
    {
        engine::Director::instance().events().touch(phase, all);
    }

    // Made with the fixture, thus before SetUp runs, and owned by it until TearDown.
    ProcessManager* processes = new ProcessManager();
    ViewSizeManager* sizes = new ViewSizeManager();
};

// A map of 2000 x 1500 points that notes what reaches its handlers.
class Map : public InteractLayer {
public:
    ENGINE_CREATE(Map)
    bool init() override
    {
        // The handler reads takes when it is called, not when it is made, so a test can change the
        // answer between touches.
        const auto taken = [this](const char* what) {
            return [this, what](engine::Touch*, engine::Event*) {
                heard += what;
                return takes;
            };
        };
        const auto noted = [this](const char* what) { return [this, what](engine::Touch*, engine::Event*) { heard += what; }; };
        m_touchedFunc = taken("tap ");
        m_longTapFunc = taken("long ");
        m_dragBeganFunc = taken("began ");
        m_dragMovedFunc = taken("moved ");
        m_dragEndedFunc = noted("ended ");
        m_dragCancelledFunc = noted("cancelled ");
        m_touchedFallbackFunc = noted("other ");
        setDragData(2000, 1500, 0, 0, 1);
        return InteractLayer::init();
    }
    using InteractLayer::setLocked;
    // Each word ends with a space, so "began moved ended " is three calls in that order. It grows
    // until a test clears it.
    std::string heard;
    // The answer of the tap, long tap and drag handlers; false declines the touch.
    bool takes = true;
};

} // namespace

TEST_F(TouchLayerTest, AQuickReleaseLetsTheLayerGlide)
{
    struct {
        // The length of the last move before the finger lifts, which sets the speed of the glide.
        float lastStep;
        // How long the finger rests after that move: 100 ms still flings, 251 ms does not.
        int waitMs;
        std::vector<float> glide;
    } const cases[] = {
        {10, 100, {14, 11, 10}}, // 14, 11.9, 10.1, on whole points
        {30, 100, {25, 21, 18}}, // never faster than 25
        {0.5f, 100, {0, 0, 0}},
        {10, 251, {0, 0, 0}},
    };
    for (const auto& [lastStep, waitMs, glide] : cases) {
        auto* layer = DragLayer::create();
        scene->addChild(layer);
        // The x range is thousands of points wide, so no edge cuts a glide short.
        layer->setDragData({-10000, 0, 20000, 0}, engine::Size(10000, 1000));
        layer->setDragWithInertance(true);
        layer->addOneTouchEvent();
        press({100, 100});
        drag({140, 100});
        drag({140 + lastStep, 100});
        // Only the clock moves here, no frame is run, so the layer sees a pause between the last
        // move and the release.
        engine::setManualTime(engine::now() + waitMs);
        lift({140 + lastStep, 100});
        const float released = layer->position().x;
        // Lifting adds nothing of its own: 40 from the first move and the last step, cut to whole
        // points, so 40.5 gives 40.
        EXPECT_EQ(released, std::trunc(40 + lastStep));
        std::vector<float> moved;
        for (size_t i = 0; i < glide.size(); ++i) {
            // Distances are taken frame by frame, since each is cut to whole points by itself:
            // 11.9 counts as 11 and the rest is not carried over.
            const float before = layer->position().x;
            processes->process(0.016f);
            moved.push_back(layer->position().x - before);
        }
        EXPECT_EQ(moved, glide) << lastStep << " points, " << waitMs << " ms";
        // Sixty more frames let the glide run out; the one after them must not move the layer at
        // all.
        for (int i = 0; i < 60; ++i) processes->process(0.016f);
        const float rest = layer->position().x;
        processes->process(0.016f);
        EXPECT_EQ(layer->position().x, rest);
        layer->removeFromParent();
        step();
    }
}

TEST_F(TouchLayerTest, AMouseThatReportsEveryPixelFlingsLikeAFinger)
{
    auto* layer = DragLayer::create();
    scene->addChild(layer);
    layer->setDragData({-10000, 0, 20000, 0}, engine::Size(10000, 1000));
    layer->setDragWithInertance(true);
    layer->addOneTouchEvent();
    const auto button = [](Uint32 type, int x) {
        SDL_Event event{.button = {type, 0, 0, 0, SDL_BUTTON_LEFT, 0, 1, 0, x, 100}};
        SDL_PushEvent(&event);
    };
    button(SDL_MOUSEBUTTONDOWN, 100);
    for (int x = 101; x <= 130; ++x) {
        SDL_Event event{.motion = {SDL_MOUSEMOTION, 0, 0, 0, 0, x, 100, 0, 0}};
        SDL_PushEvent(&event);
        // The release is queued before the last poll, so it arrives together with the last ten
        // moves.
        if (x == 130) button(SDL_MOUSEBUTTONUP, x);
        // Ten moves of one pixel are read in one poll. Taken singly, the last step would be 1 and
        // the fling would hardly show.
        if (x % 10 == 0) engine::Director::instance().window()->pollInput();
    }
    processes->process(0.016f);
    // 30 points of dragging and 14 of the first glide frame, the same as after a single step of
    // 10.
    EXPECT_EQ(layer->position().x, 30 + 14) << "10 points a frame";
}

TEST_F(TouchLayerTest, LayersAreSwitchedOffThroughLayersOfTheirKind)
{
    GameLayer* top = GameLayer::create();
    scene->addChild(top);
    std::vector<Map*> maps;
    // The first map hangs below a GameLayer, the second below a plain node, which does not pass
    // the switch on.
    for (engine::Node* between : std::initializer_list<engine::Node*>{GameLayer::create(), engine::Node::create()}) {
        maps.push_back(Map::create());
        between->addChild(maps.back());
        top->addChild(between);
    }
    top->setChildrenEventEnabled(false);
    tap({100, 100});
    // The bar parts the two maps: nothing before it means that the first was off, while the second
    // still heard the tap.
    EXPECT_EQ(maps[0]->heard + "| " + maps[1]->heard, "| tap ");

    top->setChildrenEventEnabled(true);
    auto* cover = DragLayer::create();
    // Covers {100, 100} but not {300, 100}, so the two taps below fall on it and beside it.
    cover->setDragSize({200, 200});
    cover->addMultiTouchEvent();
    cover->setEventSwallow(true);
    cover->addOneTouchEvent();
    scene->addChild(cover);
    tap({100, 100});
    EXPECT_EQ(maps[0]->heard, "") << "swallowed";
    tap({300, 100});
    EXPECT_EQ(maps[0]->heard, "tap ");
}

TEST_F(TouchLayerTest, ANodeKeepsItsTouchesFromTheViewBelow)
{
    Map* map = Map::create();
    scene->addChild(map);
    auto* node = DragNode::create();
    node->setPosition(200, 100);
    map->addChild(node);
    // The node may go from x 150 to 250 and, as the range has no height, stays at y 100. So a pull
    // by (40, 30) from 200 ends at (240, 100).
    node->startDrag({150, 100, 100, 0}, {100, 50});

    press({250, 100});
    drag({290, 130});
    lift({290, 130});
    EXPECT_EQ(node->position(), Vec2(240, 100));
    EXPECT_EQ(map->heard, "");
    // The touch area is 100 wide and now reaches from 190 to 290, so 291 is the first whole point
    // outside.
    tap({291, 100});
    EXPECT_EQ(map->heard, "tap ") << "a point beside it";
    node->stopDrag();
    // The node still lies under this point, but after stopDrag it no longer keeps the touch.
    tap({250, 100});
    EXPECT_EQ(map->heard, "tap tap ");
}

TEST_F(TouchLayerTest, TapsLongTapsAndDragsAreToldApart)
{
    Map* map = Map::create();
    scene->addChild(map);
    struct {
        float moveBy;
        int frames;
        bool taken;
        const char* heard;
        float moved;
    } const cases[] = {
        {4, 10, true, "tap ", 0},      {0, 10, false, "tap other ", 0},
        {0, 70, true, "long tap ", 0}, {6, 70, true, "began moved ended ", 0},
        {6, 70, false, "began ", -30}, // the map's own drag starts where it was declined
    };
    for (const auto& [moveBy, frames, taken, heard, moved] : cases) {
        // Away from the map's edges, so that a drag is not held back by them.
        map->setDragPosition({-500, -500});
        map->heard.clear();
        map->takes = taken;
        press({200, 200});
        drag({200 - moveBy, 200});
        // The first move past the threshold only begins the drag; this second one brings "moved ",
        // or pulls the map by 30 if the drag was declined. The 6 points before it are not made up
        // for.
        if (moveBy > 5) drag({200 - moveBy - 30, 200});
        step(frames);
        lift({200 - moveBy, 200});
        // As long as the longest hold in the table, so a long tap that came after the release
        // would be heard.
        step(70);
        EXPECT_EQ(map->heard, heard);
        EXPECT_EQ(map->position().x, -500 + moved) << heard;
    }
}

TEST_F(TouchLayerTest, ThePointBetweenTheFingersStaysThere)
{
    Map* map = Map::create();
    scene->addChild(map);
    map->setDragPosition({-500, -500});
    const auto between = [&] { return map->toNode({200, 200}); };
    const Vec2 before = between();
    fingers(Phase::Began, {{1, {100, 200}}});
    fingers(Phase::Began, {{2, {300, 200}}});
    // The distance shrinks from 200 to 120, so the scale becomes 0.6, while the middle stays at
    // {200, 200}.
    fingers(Phase::Moved, {{1, {140, 200}}, {2, {260, 200}}});
    EXPECT_FLOAT_EQ(map->scale(), 0.6f);
    EXPECT_LT(between().distance(before), 3) << "on whole points";

    fingers(Phase::Began, {{3, {10, 10}}});
    fingers(Phase::Moved, {{3, {50, 300}}});
    EXPECT_FLOAT_EQ(map->scale(), 0.6f) << "a third finger is left alone";

    // The other two go on as a new pinch, from where they are.
    fingers(Phase::Ended, {{1, {140, 200}}});
    const Vec2 place = map->position();
    // The first move of the new pair only sets its start. Measured against the old pair's
    // distance, the scale would jump.
    fingers(Phase::Moved, {{3, {60, 300}}});
    EXPECT_FLOAT_EQ(map->scale(), 0.6f);
    EXPECT_LT(map->position().distance(place), 3);

    fingers(Phase::Ended, {{2, {260, 200}}});
    fingers(Phase::Ended, {{3, {60, 300}}});
    EXPECT_EQ(map->getTouchCount(), 0);
    map->setScale(0.01f);
    // However small the scale asked for, the map stops at 0.3.
    EXPECT_FLOAT_EQ(map->scale(), 0.3f);
}

TEST_F(TouchLayerTest, WhatCoversAMapTakesItsFingers)
{
    Map* map = Map::create();
    scene->addChild(map);
    const auto cover = [&] {
        // Switched off while fingers are down, and these lift before it is on again, so the map
        // has to forget them by itself.
        map->setEventEnabled(false);
        fingers(Phase::Ended, {{1, {200, 200}}});
        fingers(Phase::Ended, {{2, {300, 200}}});
        step(70);
        map->setEventEnabled(true);
        EXPECT_EQ(map->getTouchCount(), 0);
        return std::exchange(map->heard, {});
    };
    press({200, 200});
    EXPECT_EQ(cover(), "") << "no long tap without a finger";
    press({200, 200});
    drag({240, 200});
    EXPECT_EQ(cover(), "began cancelled ");
    fingers(Phase::Began, {{1, {200, 200}}});
    fingers(Phase::Began, {{2, {300, 200}}});
    // Its words are dropped here, but the count of fingers is still checked inside.
    cover();
    press({200, 200});
    lift({200, 200});
    // Had one of the two been kept, this press would count as a second finger and not as a tap.
    EXPECT_EQ(map->heard, "tap ") << "one finger is one again";
}

TEST_F(TouchLayerTest, AFingerLiftedWhileLockedIsGone)
{
    Map* map = Map::create();
    scene->addChild(map);
    map->setDragPosition({-500, -500});
    // Declined drags move the map itself, which is what is tested here.
    map->takes = false;
    press({200, 200});
    drag({260, 200});
    drag({300, 200});
    map->setLocked(true);
    lift({300, 200});
    map->setDragPosition({-900, -500});
    map->setLocked(false);
    press({100, 100});
    EXPECT_EQ(map->getTouchCount(), 1);
    drag({110, 100});
    drag({120, 100});
    // The move to 110 begins the drag and the one to 120 pulls by 10: -900 + 10 = -890.
    EXPECT_EQ(map->position(), Vec2(-890, -500)) << "a new drag, from where the map is now";
    lift({120, 100});

    // One that stays down does not pull the map back to where it was.
    press({200, 200});
    drag({260, 200});
    map->setLocked(true);
    map->setDragPosition({-300, -500});
    map->setLocked(false);
    drag({270, 200});
    drag({280, 200});
    // Again only the last 10 points count, from -300. The drag begun before the lock would have
    // put the map at -870.
    EXPECT_EQ(map->position(), Vec2(-290, -500));
    lift({280, 200});
}

} // namespace varn

// The scene tree: who is alive when, timers, actions, places and opacity.
#include "engine/layout/Layout.h"
#include "engine/node/Actions.h"
#include "engine/widget/Controls.h"
#include "tests/support/EngineTest.h"

#include <algorithm>
#include <climits>
#include <ctime>

using namespace engine;
using NodeTest = test::EngineTest;

namespace {

// Builds small scene trees, lets frames pass with step() and reads back counters, positions, order
// or opacity. The helper classes misbehave on purpose or limit a setter: they are removed in the
// middle of their own callback, use themselves while they are destroyed, change the list they
// stand in, or cut what an action sets. Some report through static counters, since the object
// itself may be gone when a test looks. Time passes only through step(), one sixtieth of a second
// a frame unless a length is given, so the expected numbers can be worked out by hand.
constexpr const char* kEmptyTimeline = R"({"root":{"kind":"node"},"timeline":{"length":0}})";

// A screen that uses itself after a callback has taken it away.
class Screen : public Layer {
public:
    ENGINE_CREATE(Screen)
    inline static int alive = 0;
    Screen() { ++alive; }

    // Runs how, which may take this screen out of the tree, and then goes on using the object.
    // left rises only after the last line, so a 1 there means that the whole body ran on a living
    // object.
    void leave(const std::function<void(Screen*)>& how)
    {
        how(this);
        m_log += "still here";
        // A second removal for a screen that how has already detached. When how only removed the
        // children, this is the call that takes the screen away and lets alive fall to 0.
        removeFromParent();
        setName(m_log);
        ++left;
    }
    inline static int left = 0;

protected:
    ~Screen() override { --alive; }

private:
    std::string m_log;
};

class Farewell : public Node {
public:
    ENGINE_CREATE(Farewell)
    inline static WeakPtr<Node> seen;
    // Counts runs of the destructor. A second run would mean that letting go of a reference taken
    // during destruction had started it again.
    inline static int ends = 0;

protected:
    ~Farewell() override
    {
        ++ends;
        // Let go at the end of this body, while the object is already being destroyed. That
        // release must not count as the last one and destroy it anew.
        const RefPtr<Node> held = this;
        // A weak handle taken this late must still read as empty once the object is gone.
        seen = this;
        removeFromParent();
        keepForFrame();
    }
};

// Each child takes away its right neighbour and adds another one, as it comes, goes and is called.
class Restless : public Node {
public:
    ENGINE_CREATE(Restless)
    void onEnter() override
    {
        Node::onEnter();
        stir();
    }
    void onExit() override
    {
        Node::onExit();
        stir();
    }
    void stir()
    {
        Node* home = parent();
        // Stops the growth: the last child has no neighbour to remove, so its stir only adds. A
        // node without a parent has no list to change.
        if (!home || home->childCount() > 40) return;
        const auto& all = home->children();
        // The place is looked up afresh in each call because other children shift the list. With
        // A, B, C in it, a stir of A leaves A, C and the new node.
        const auto me = std::find(all.begin(), all.end(), this);
        // The iterator is not used after this line, since the removal changes the list it points
        // into.
        if (me != all.end() && me + 1 != all.end()) (*(me + 1))->removeFromParent();
        Node* fresh = Node::create();
        // The new node leaves at its first timer run, so the additions do not pile up. The plain
        // pointer is enough because the timer belongs to that same node.
        fresh->schedule([fresh](float) { fresh->removeFromParent(); });
        home->addChild(fresh);
    }
};

// A map that keeps its borders in every step of a move.
class Map : public Layer {
public:
    ENGINE_CREATE(Map)
    void setPosition3D(const Vec3& p) override { Layer::setPosition3D({std::min(p.x, 50.0f), p.y, p.z}); }
    using Layer::setScale;
    // Cuts at 2, so 5 becomes 2. Overriding one setScale hides its overloads, which is why the
    // using line above is needed.
    void setScale(float scale) override { Layer::setScale(std::min(scale, 2.0f)); }
};

} // namespace

// Pairs each of 8 kinds of callback with each of 4 ways to remove something, 32 passes in all, and
// expects the callback to finish once and the screen to be destroyed.
TEST_F(NodeTest, CallbacksMayEndTheirCallerAndGoOn)
{
    // Each entry arranges that call is made from inside the engine. The timer, posted, action and
    // timeline entries leave that to the frames stepped later; the input entries also send the
    // event themselves.
    const std::vector<std::pair<const char*, std::function<void(Screen*, std::function<void()>)>>> callers = {
        {"timer", [](Screen* s, auto call) { s->scheduleOnce([=](float) { call(); }, 0, "leave"); }},
        {"update posted", [](Screen* s, auto call) { postToMainThread(s, call); }},
        {"action", [](Screen* s, auto call) { s->runAction(actions::sequence({actions::call(call), actions::delay(1)})); }},
        {"repeated action",
         [](Screen* s, auto call) {
             // The value action reports again as it progresses, so left would pass 1 if the action
             // went on after its screen was removed.
             s->runAction(actions::repeatForever(actions::spawn({actions::value(0, 0, 1, [=](float) { call(); }), actions::delay(1)})));
         }},
        {"last frame",
         [](Screen* s, auto call) {
             // The timeline has length 0, so its last frame comes without any waiting.
             Node* layout = LayoutLoader::loadBytes(kEmptyTimeline, "empty.csb");
             s->addChild(layout);
             LayoutLoader::runningTimeline(layout)->setLastFrameCallback(call);
             LayoutLoader::runningTimeline(layout)->play(0, true);
         }},
        {"click",
         [this](Screen* s, auto call) {
             auto* button = Button::create();
             button->setContentSize({100, 100});
             button->onClick([=](Widget*) { call(); });
             s->addChild(button);
             tap({10, 10});
         }},
        {"touch",
         [this](Screen* s, auto call) {
             auto* box = CheckBox::create();
             box->setContentSize({100, 100});
             box->onTouch([=](Widget*, TouchPhase phase) {
                 // Answers to one phase only; a call for each phase of the tap could run leave
                 // more than once.
                 if (phase == TouchPhase::Began) call();
             });
             s->addChild(box);
             tap({10, 10});
         }},
        {"key",
         [](Screen* s, auto call) {
             auto* keys = KeyListener::create();
             keys->pressed = [=](Key, Event*) { call(); };
             s->addListener(keys);
             Director::instance().events().key(Key::A, true);
             // The screen and its listener may already be gone when the release arrives. It also
             // leaves the key up for the next pass.
             Director::instance().events().key(Key::A, false);
         }},
    };
    const std::vector<std::pair<const char*, std::function<void(Screen*)>>> ways = {
        {"itself", [](Screen* s) { s->removeFromParent(); }},
        {"its children", [](Screen* s) { s->removeAllChildren(); }},
        {"its parents",
         [](Screen* s) {
             // Climbs from the screen over inner to outer, which then drops inner with the screen
             // still below it.
             if (s->parent() && s->parent()->parent()) s->parent()->parent()->removeAllChildren();
         }},
        {"the whole scene", [](Screen*) { Director::instance().replaceScene(Scene::create()); }},
    };
    for (const auto& [caller, start] : callers)
        for (const auto& [way, leave] : ways) {
            SCOPED_TRACE(std::string(caller) + " removes " + way);
            // The counter is static and would otherwise carry over from the pass before.
            Screen::left = 0;
            Node* outer = Node::create();
            Node* inner = Node::create();
            Screen* screen = Screen::create();
            Director::instance().runningScene()->addChild(outer);
            outer->addChild(inner);
            inner->addChild(screen);
            start(screen, [screen, how = leave] { screen->leave(how); });
            // These plain pointers own nothing and the nodes may end from here on. The callback
            // has its own copy of the screen pointer.
            outer = inner = screen = nullptr;
            step(3);
            EXPECT_EQ(Screen::left, 1);
            EXPECT_EQ(Screen::alive, 0);
        }
}

TEST_F(NodeTest, DestructorsMayUseTheirOwnObject)
{
    scene->addChild(Farewell::create());
    const WeakPtr<Node> handle = scene->children()[0];
    scene->removeAllChildren();
    EXPECT_TRUE(handle); // lives to the end of the frame
    step();
    EXPECT_EQ(Farewell::ends, 1);
    EXPECT_FALSE(handle);
    EXPECT_FALSE(Farewell::seen);
}

TEST_F(NodeTest, ListsMayChangeWhileTheyAreWalked)
{
    Node* home = Node::create();
    for (int i = 0; i < 12; ++i) {
        auto* child = Restless::create();
        child->schedule([child](float) { child->stir(); }, "stir");
        child->runAction(actions::call([child] { child->stir(); }));
        home->addChild(child);
    }
    scene->addChild(home);
    step(3);
    // Without clean-up the timers and actions survive, so the children go on stirring once home is
    // back on the stage.
    home->removeFromParent(false);
    scene->addChild(home);
    step(3);
    // Children may add new ones to home while it is being emptied. Those leave at their first
    // timer run, hence the frames before the count.
    home->removeAllChildren();
    step(2);
    EXPECT_EQ(home->childCount(), 0u);
}

TEST_F(NodeTest, TimersRunWhenTheyAreDue)
{
    // Each row gives the timer's settings, the length and number of frames, and the runs expected.
    // A late run does not shift the following ones: an interval of 0.25 over 100 frames of 0.1
    // makes 40 runs in 10 seconds, where counting from each late run would give a beat of 0.3 and
    // only 33.
    struct Case {
        const char* name;
        float interval;
        // Runs after the first one, so 3 gives 4 runs and 0 gives a single one.
        unsigned repeat;
        // When not 0 it takes the place of the first interval: with interval 1 and delay 0.1 the
        // first run comes at 0.1 seconds and the next is due at 1.1.
        float delay;
        float frame;
        int frames;
        // At most one run a frame: three frames of 10 seconds give 3 runs at an interval of 0.1,
        // not 300.
        int runs;
    };
    // clang-format off
    const Case cases[] = {
        // name                        interval repeat          delay frame   frames runs
        {"every frame",                0,       Node::kForever, 0,    0.02f,  10,    10},
        {"shorter than a frame",       0.001f,  Node::kForever, 0,    0.02f,  10,    10},
        {"repeat n is n + 1 runs",     0.001f,  3,              0,    0.02f,  10,    4},
        {"once",                       0,       0,              0.5f, 0.1f,   5,     1},
        {"not before its delay",       0,       0,              0.5f, 0.1f,   4,     0},
        {"first after the delay",      1,       Node::kForever, 0.1f, 0.1f,   10,    1},
        {"first after one interval",   1,       Node::kForever, 0,    0.1f,   9,     0},
        {"keeps its beat",             0.25f,   Node::kForever, 0,    0.1f,   100,   40},
        {"a second in sixtieths",      1,       Node::kForever, 0,    1 / 60.0f, 600, 10},
        {"never catches up",           0.1f,    Node::kForever, 0,    10,     3,     3},
    };
    // clang-format on
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        int runs = 0;
        // Held here because the node spends its first frames outside the tree, where nothing else
        // would keep it.
        const RefPtr<Node> node = Node::create();
        node->setVisible(false); // makes no difference
        node->schedule([&](float) { ++runs; }, "count", c.interval, c.repeat, c.delay);
        step(5);
        EXPECT_EQ(runs, 0); // waits for the stage
        scene->addChild(node);
        step(c.frames, c.frame);
        EXPECT_EQ(runs, c.runs);
        // Takes the timer away with the node, before the counter it refers to goes out of scope.
        node->removeFromParent();
    }
}

TEST_F(NodeTest, TimersAreKnownByOwnerAndKey)
{
    std::string heard;
    const auto say = [&](const char* text) { return [&heard, text](float) { heard += text; }; };
    // Only the addresses of these two matter: they serve as different owners for one and the same
    // key.
    const int first = 0, second = 0;
    Node* node = Node::create();
    scene->addChild(node);
    node->schedule(say("old "), "Helper");
    // The same key without an owner replaces the timer before it, so "old " is never heard.
    node->schedule(say("new "), "Helper");
    node->schedule(say("first "), {&first, "Helper"});
    node->schedule(say("second "), {&second, "Helper"});
    node->schedule(say("nameless "));
    step();
    EXPECT_EQ(heard, "new first second nameless ");

    heard.clear();
    node->unschedule({&first, "Helper"});
    EXPECT_FALSE(node->isScheduled({&first, "Helper"}));
    EXPECT_TRUE(node->isScheduled("Helper"));
    // A callback takes its own key anew: the new one has its turn in the next frame.
    node->schedule([&](float) { node->schedule(say("anew "), "Helper"); }, "Helper");
    // The replaced timer now stands last. In the first frame it only schedules "anew ", which is
    // heard at the end of the second.
    step(2);
    EXPECT_EQ(heard, "second nameless second nameless anew ");
    heard.clear();
    node->schedule([&](float) { node->unscheduleAll(); }, "stop");
    // Due after 0.01 seconds and so within the first frame, but "stop" stands before it and clears
    // the list. The other four frames stay silent.
    node->scheduleOnce(say("never "), 0.01f, "later");
    step(5);
    EXPECT_EQ(heard, "second nameless anew ");
}

TEST_F(NodeTest, PostedFunctionsRunAfterTheTimers)
{
    std::string order;
    scene->schedule(
        [&](float) {
            // Posted before "timer " is written, yet heard after it. The function posted from
            // inside waits for the next frame.
            postToMainThread([&] {
                order += "posted ";
                postToMainThread([&] { order += "later "; });
            });
            order += "timer ";
        },
        0.0f, 0);
    WeakPtr<Node> gone = Node::create();
    postToMainThread(gone.get(), [&] { order += "dead "; });
    // Nothing but the pool holds the node, so this ends it, and the function posted in its name
    // must be dropped.
    drainAutoreleasePool();
    step();
    EXPECT_EQ(order, "timer posted ");
    step();
    EXPECT_EQ(order, "timer posted later ");
}

TEST_F(NodeTest, MovingANodeSilencesItUnlessItOnlyPauses)
{
    int runs = 0;
    Node* from = Node::create();
    Node* to = Node::create();
    const RefPtr<Node> lent = Node::create();
    Node* inner = Node::create();
    for (Node* node : {from, to}) scene->addChild(node);
    from->addChild(lent);
    lent->addChild(inner);
    // One timer and one endless action, each adding 1 a frame, so a frame in which both run adds
    // 2.
    const auto start = [&] {
        inner->schedule([&](float) { ++runs; }, "run");
        inner->runAction(actions::repeatForever(actions::call([&] { ++runs; })));
    };
    start();
    lent->removeFromParent(false);
    step();
    EXPECT_EQ(runs, 0);
    to->addChild(lent);
    step();
    EXPECT_EQ(runs, 2);
    from->addChild(lent); // still had a parent: it is moved and cleaned up
    step();
    // Still 2 although the node is on the stage again: the clean-up reached down to inner and took
    // both its timer and its action.
    EXPECT_EQ(runs, 2);
    EXPECT_EQ(lent->parent(), from);
    EXPECT_EQ(to->childCount(), 0u);
}

TEST_F(NodeTest, ActionsGoThroughTheirNodesOwnSetters)
{
    auto* map = Map::create();
    scene->addChild(map);
    // Both goals lie beyond the map's limits, so the values below can only come out if the actions
    // call the overridden setters.
    map->runAction(actions::spawn({actions::moveTo(0.1f, Vec2(100, 10)), actions::scaleTo(0.1f, 5)}));
    step(20);
    EXPECT_EQ(map->position(), Vec2(50, 10));
    EXPECT_EQ(map->scale(), 2);
    EXPECT_EQ(map->runningActionCount(), 0u);
}

TEST_F(NodeTest, ActionsEndOnTheirValuesAndInTime)
{
    Node* node = Node::create();
    node->setPosition(10, 10);
    scene->addChild(node);
    // The cases run in turn on one node and each starts where the last one ended: the jump by 20
    // begins at 40 and lands on 60.
    struct Case {
        const char* name;
        RefPtr<Action> action;
        float seconds;
        Vec2 place;
    };
    float value = 0;
    const Case cases[] = {
        {"move", actions::moveTo(0.5f, Vec2(30, 10)), 0.5f, {30, 10}},
        {"no length", actions::moveTo(0, Vec2(40, 10)), 0, {40, 10}},
        {"jump lands", actions::jumpBy(0.3f, {20, 0}, 50), 0.3f, {60, 10}},
        {"curve", actions::bezierTo(0.2f, {0, 0}, {9, 9}, {1, 2}), 0.2f, {1, 2}},
        {"eased", actions::eased(actions::moveTo(0.2f, Vec2(5, 5)), Ease::ExponentialIn), 0.2f, {5, 5}},
        {"bounce", actions::eased(actions::moveTo(0.2f, Vec2(7, 5)), Ease::BounceOut), 0.2f, {7, 5}},
        {"value of no length", actions::value(0, 3, 8, [&](float v) { value = v; }), 0, {7, 5}},
        // Twenty short steps take as long as one: what is left of a frame goes to the next step.
        {"many steps", actions::repeat(actions::sequence({actions::delay(0.025f), actions::delay(0.025f)}), 20), 1, {7, 5}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        node->runAction(c.action);
        int frames = 0;
        // The limit ends the loop for an action that never finishes; 200 frames are over 3 seconds
        // and the longest case takes 1.
        while (node->runningActionCount() > 0 && frames < 200) {
            step();
            ++frames;
        }
        // Allows one frame of rounding. The twenty repeats must take about 60 frames; if each
        // delay of 0.025 lost the rest of its second frame, they would take 80.
        EXPECT_NEAR(static_cast<float>(frames) / 60, c.seconds, 1.01f / 60);
        EXPECT_EQ(node->position(), c.place);
    }
    EXPECT_EQ(value, 8);
}

TEST_F(NodeTest, AnActionMayStartAndStopOthersOnItsNode)
{
    int ends = 0;
    Node* node = Node::create();
    scene->addChild(node);
    // Declared ahead of the action because the callback inside it refers to this variable, which
    // is set by the time a frame runs it.
    Action* again = nullptr;
    again = node->runAction(actions::sequence({actions::delay(0.01f), actions::call([&] {
                                                   if (++ends < 3) node->runAction(again);
                                               })}));
    // Keeps the action alive for as long as the callback may start it again through the plain
    // pointer.
    const RefPtr<Action> held = again;
    step(20);
    EXPECT_EQ(ends, 3);
    node->runAction(actions::repeatForever(actions::delay(1)))->setTag(111);
    // Stops the endless action and also the sequence it is part of, so the step that sets 100 is
    // never reached. The action started after the stop does run and makes 4 of 3.
    node->runAction(actions::sequence({actions::call([&] {
                                           node->stopAllActions();
                                           node->runAction(actions::call([&] { ++ends; }));
                                       }),
                                       actions::call([&] { ends = 100; })}));
    step(3);
    EXPECT_EQ(ends, 4);
    EXPECT_EQ(node->actionByTag(111), nullptr);
}

TEST_F(NodeTest, ThousandsOfActionsStopAsQuicklyAsOne)
{
    constexpr int kMany = 100'000;
    constexpr double kMostSeconds = 4; // one look through the list for each would take many times that
    Node* node = Node::create();
    scene->addChild(node);
    // Measures processor time, so waiting for other programs does not count.
    const std::clock_t start = std::clock();
    // No frame passes between starting and stopping, so the count has to be right without one.
    for (int i = 0; i < kMany; ++i) node->stopAction(node->runAction(actions::delay(1)));
    EXPECT_EQ(node->runningActionCount(), 0u);
    for (int i = 0; i < kMany; ++i) node->runAction(actions::delay(1));
    node->stopAllActions();
    EXPECT_EQ(node->runningActionCount(), 0u);
    EXPECT_LT(static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC, kMostSeconds);
}

TEST_F(NodeTest, PlacesAreConvertedFromThePresentValues)
{
    Layer* map = Layer::create();
    Node* node = Node::create();
    map->addChild(node);
    map->setAnchor({1, 1}); // a layer stands on its corner all the same
    map->setPosition(100, 50);
    map->setScale(2);
    node->setPosition(10, 20);
    // Scaled first, then moved: (1 + 10) * 2 + 100 is 122 and (1 + 20) * 2 + 50 is 92.
    EXPECT_EQ(node->toWorld({1, 1}), Vec2(122, 92));
    map->setScale(0.5f);
    EXPECT_EQ(node->toWorld({0, 0}), Vec2(105, 60));
    node->setRotation(90); // clockwise
    node->setContentSize({10, 4});
    node->setAnchor({0.5f, 0.5f});
    // The corner lies (5, 2) from the anchor. A clockwise quarter turn makes that (2, -5), the
    // position (12, 15), and half scale plus (100, 50) gives (106, 57.5).
    const Vec2 corner = node->toWorld({10, 4});
    EXPECT_NEAR(corner.x, 106, 1e-4);
    EXPECT_NEAR(corner.y, 57.5f, 1e-4);
    const Vec2 back = node->toNode(corner);
    EXPECT_NEAR(back.x, 10, 1e-4);
    EXPECT_NEAR(back.y, 4, 1e-4);
    // Measured in the parent's space: turned on its side the node is 4 wide, centred on 10, and so
    // begins at 8.
    const Rect box = node->boundingBox();
    EXPECT_NEAR(box.width, 4, 1e-4);
    EXPECT_NEAR(box.minX(), 8, 1e-4);
}

TEST_F(NodeTest, ChildrenAreOrderedByZThenByArrival)
{
    const auto order = [&] {
        std::string names;
        for (const Node* child : scene->children()) names += child->name();
        return names;
    };
    for (const char* name : {"a", "b", "c", "d"}) scene->addChild(Node::create(), 0, name);
    EXPECT_EQ(order(), "abcd");
    // The extreme values show that the order comes from a true comparison; subtracting one from
    // the other would overflow.
    scene->childByName("a")->setLocalZ(INT_MAX);
    scene->childByName("d")->setLocalZ(INT_MIN);
    EXPECT_EQ(order(), "dbca");
    // Arrival decides only among equal z, so c passes b while d and a keep their ends.
    scene->childByName("c")->setArrivalOrder(0);
    EXPECT_EQ(order(), "dcba");
}

TEST_F(NodeTest, OpacityIsPassedOnWhereItIsAskedFor)
{
    Node* plain = Node::create();
    Node* child = Node::create();
    plain->addChild(child);
    plain->setOpacity(100);
    EXPECT_EQ(child->displayedOpacity(), 255);
    plain->setPassOpacityOn(true);
    EXPECT_EQ(child->displayedOpacity(), 100);
    child->removeFromParent();
    // Once detached, the child shows its own opacity again and nothing of the former parent's.
    EXPECT_EQ(child->displayedOpacity(), 255);

    // A layout fades as a whole, scroll views and their content included. Colour stays where it is set.
    Node* layout = LayoutLoader::loadBytes(R"({"root":{"kind":"node","children":[
        {"kind":"scroll","name":"s","children":[{"kind":"button","name":"b","text":"x"}]}]}})",
                                           "fade.csb");
    layout->setOpacity(51);
    layout->setColor({1, 2, 3});
    auto* button = dynamic_cast<Button*>(layout->childByName("s")->childByName("b"));
    ASSERT_NE(button, nullptr);
    EXPECT_EQ(button->displayedOpacity(), 51);
    EXPECT_EQ(button->titleLabel()->displayedOpacity(), 51);
    EXPECT_EQ(button->color(), Color3B());

    // One made in code fades its own picture and title, not what is put upon it.
    Button* own = Button::create();
    own->setTitle("x");
    own->addChild(child);
    own->setOpacity(51);
    EXPECT_EQ(own->titleLabel()->displayedOpacity(), 51);
    EXPECT_EQ(child->displayedOpacity(), 255);
}

TEST_F(NodeTest, ATimerThatHoldsItsNodeLetsGoWithTheCleanUp)
{
    const WeakPtr<Node> node = Node::create();
    scene->addChild(node);
    // The timer's function holds the node that owns the timer, a circle that counting alone never
    // frees. Removal with clean-up drops the timer and breaks it. The interval of 10 keeps it from
    // running here.
    node->schedule([held = RefPtr<Node>(node.get())](float) { held->setVisible(false); }, "hide", 10);
    step();
    node->removeFromParent();
    step();
    EXPECT_EQ(node.get(), nullptr);
}

// Scripts hand in nil, and actions that have died read as nil.
TEST_F(NodeTest, MissingPartsOfAnActionAreSkipped)
{
    // Everything before hide() has nothing to do or no length, so a single frame must get through
    // to the end. An endless repeat of nothing must not block the sequence.
    scene->runAction(actions::sequence({actions::repeatForever(nullptr), actions::eased(nullptr, Ease::SineIn), actions::call({}),
                                        actions::value(0, 0, 1, {}), actions::hide()}));
    step();
    EXPECT_FALSE(scene->isVisible());
}

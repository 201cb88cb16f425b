// Who hears of touches and keys, and in which order.
#include "engine/base/Events.h"
#include "engine/widget/Controls.h"
#include "engine/widget/ScrollView.h"
#include "tests/support/EngineTest.h"

using namespace engine;

namespace {

class TouchTest : public test::EngineTest {
protected:
    using Phase = EventDispatcher::Phase;

    // Listens on a node of its own and writes down what it hears.
    TouchListener* listen(const std::string& name, Node* parent, int z = 0, bool claims = false, bool swallows = false)
    {
        Node* node = Node::create();
        parent->addChild(node, z, name);
        auto* listener = TouchListener::create();
        listener->swallow = swallows;
        listener->began = [=, this](Touch*, Event*) {
            heard += name + " ";
            return claims;
        };
        listener->moved = [=, this](Touch*, Event*) { heard += name + "-moved "; };
        listener->ended = [=, this](Touch*, Event*) { heard += name + "-ended "; };
        listener->cancelled = [=, this](Touch*, Event*) { heard += name + "-cancelled "; };
        node->addListener(listener);
        return listener;
    }

    std::string took() { return std::exchange(heard, {}); }
    EventDispatcher& events = Director::instance().events();
    std::string heard;
};

class Editor : public Layer {
public:
    ENGINE_CREATE(Editor)
    void onKeyPressed(Key key, Event*) override { pressed.push_back(key); }
    void onKeyReleased(Key, Event*) override { ++released; }
    std::vector<Key> pressed;
    int released = 0;
};

} // namespace

TEST_F(TouchTest, AsksTheTopmostFirstByThePresentTree)
{
    Node* left = Node::create();
    Node* right = Node::create();
    scene->addChild(left);
    scene->addChild(right);
    listen("a", left);
    listen("b", right);
    listen("below", right, -1);
    auto* onRight = TouchListener::create();
    onRight->began = [this](Touch*, Event*) {
        heard += "right ";
        return false;
    };
    right->addListener(onRight);
    press({1, 1});
    EXPECT_EQ(took(), "b right below a ");
    lift({1, 1});
    left->setLocalZ(5); // no frame was drawn since
    press({1, 1});
    EXPECT_EQ(took(), "a b right below ");
    lift({1, 1});
    right->addListener(TouchCover::create());
    press({1, 1});
    EXPECT_EQ(took(), "a b right below ");
    lift({1, 1});
    right->setLocalZ(6);
    press({1, 1});
    EXPECT_EQ(took(), "b right below ");
    lift({1, 1});
    right->setVisible(false);
    press({1, 1});
    EXPECT_EQ(took(), "a ");
    lift({1, 1});
    right->setVisible(true);
    scene->removeChild(left);
    press({1, 1});
    EXPECT_EQ(took(), "b right below ");
}

TEST_F(TouchTest, LaterPhasesGoToThoseWhoClaimed)
{
    auto* swallowing = listen("under", scene, 0, true, true);
    listen("never", scene, -1, true);
    listen("claims", scene, 1, true);
    listen("refuses", scene, 2);
    auto* all = MultiTouchListener::create();
    all->began = all->ended = [this](const std::vector<Touch*>& touches, Event*) { heard += "all" + std::to_string(touches.size()) + " "; };
    scene->addListener(all);

    press({1, 1});
    drag({2, 2});
    lift({3, 3});
    EXPECT_EQ(took(), "refuses claims under claims-moved under-moved claims-ended under-ended ");

    step(1, 0.5);
    swallowing->setEnabled(false);
    events.touch(Phase::Began, {{5, {1, 1}}, {9, {2, 2}}});
    EXPECT_EQ(took(), "refuses claims never refuses claims never all2 ");
    events.touch(Phase::Cancelled, {{5, {1, 1}}});
    EXPECT_EQ(took(), "claims-cancelled never-cancelled ");

    // The switch for everybody lets go of what is under way.
    events.setTouchEnabled(false);
    press({1, 1});
    events.touch(Phase::Moved, {{9, {1, 1}}});
    events.touch(Phase::Ended, {{9, {1, 1}}});
    EXPECT_EQ(took(), "claims-cancelled never-cancelled ");
}

TEST_F(TouchTest, SwallowIsReadAfterBegan)
{
    auto* guide = listen("guide", scene, 1, true);
    listen("below", scene, 0);
    guide->began = [=, this](Touch*, Event*) {
        guide->swallow = true;
        heard += "guide ";
        return true;
    };
    guide->ended = [=](Touch*, Event*) { guide->swallow = false; };
    tap({1, 1});
    EXPECT_EQ(took(), "guide ");
    guide->began = [=, this](Touch*, Event*) {
        heard += "guide ";
        return true;
    };
    tap({1, 1});
    EXPECT_EQ(took(), "guide below ");
}

TEST_F(TouchTest, ATipThatRemovesItselfLetsTheTouchThrough)
{
    listen("below", scene, 0, true);
    auto* tip = listen("tip", scene, 1);
    Node* node = tip->node();
    tip->began = [=, this](Touch*, Event*) {
        node->removeListener(tip);
        node->removeFromParent();
        heard += "tip ";
        return false;
    };
    tap({1, 1});
    EXPECT_EQ(took(), "tip below below-ended ");
}

TEST_F(TouchTest, OneObjectForEachFinger)
{
    std::vector<RefPtr<Touch>> touches;
    auto* listener = TouchListener::create();
    listener->began = [&](Touch* touch, Event*) {
        touches.emplace_back(touch);
        return true;
    };
    listener->moved = [&](Touch* touch, Event*) { EXPECT_TRUE(touch == touches[0] || touch == touches[1]); };
    scene->addListener(listener);
    events.touch(Phase::Began, {{70, {1, 1}}, {80, {2, 2}}});
    events.touch(Phase::Moved, {{80, {INFINITY, NAN}}, {70, {5, 1}}});
    EXPECT_EQ(touches[0]->id(), 0);
    EXPECT_EQ(touches[1]->id(), 1);
    EXPECT_EQ(touches[0]->location(), Vec2(5, 1));
    EXPECT_EQ(touches[0]->startLocation(), Vec2(1, 1));
    events.touch(Phase::Ended, {{70, {6, 1}}});
    events.touch(Phase::Began, {{90, {3, 3}}});
    EXPECT_EQ(touches[2]->id(), 0); // the lowest that is free
    EXPECT_EQ(touches[0]->location(), Vec2(6, 1));
    EXPECT_FALSE(touches[0]->isDown());
}

TEST_F(TouchTest, WidgetsHearWhatCanBeSeenOfThem)
{
    int clicks = 0;
    Panel* panel = Panel::create();
    panel->setContentSize({100, 100});
    panel->setPosition(100, 100);
    Widget* area = Widget::create(); // reaches out of the panel on the right
    area->setTouchEnabled(true);
    area->setContentSize({100, 20});
    area->setPosition(100, 50);
    area->onClick([&](Widget*) { ++clicks; });
    panel->addChild(area);
    scene->addChild(panel);

    struct Case {
        const char* name;
        std::function<void()> change;
        Vec2 at;
        int clicks;
    };
    const Case cases[] = {
        {"inside", [] {}, {120, 100}, 1},
        {"on the edge", [] {}, {100, 110}, 1},
        {"beside", [] {}, {99, 100}, 0},
        {"cut off by its panel", [&] { panel->setClipping(true); }, {160, 100}, 0},
        {"not cut off any more", [&] { panel->setClipping(false); }, {160, 100}, 1},
        {"transparent", [&] { panel->setOpacity(0); }, {120, 100}, 1},
        {"hidden parent", [&] { scene->setVisible(false); }, {120, 100}, 0},
        {"shown", [&] { scene->setVisible(true); }, {120, 100}, 1},
        {"scaled to nothing", [&] { area->setScale(0); }, {150, 100}, 0},
        {"disabled",
         [&] {
             area->setScale(1);
             area->setEnabled(false);
         },
         {120, 100},
         0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        clicks = 0;
        c.change();
        tap(c.at);
        EXPECT_EQ(clicks, c.clicks);
    }
}

// The tap that closes one menu when it begins opens the next one when it ends.
TEST_F(TouchTest, OneTouchServesAMenuAndTheCityBehindIt)
{
    const auto area = [&](const std::string& name, bool swallows) {
        Widget* widget = Widget::create();
        widget->setTouchEnabled(true);
        widget->setSwallowTouches(swallows);
        widget->setContentSize({200, 200});
        widget->onTouch([=, this](Widget*, TouchPhase phase) {
            if (phase == TouchPhase::Began) heard += name + "-down ";
        });
        widget->onClick([=, this](Widget*) { heard += name + " "; });
        scene->addChild(widget);
        return widget;
    };
    area("map", true);
    area("building", false);
    area("menu", false);
    tap({10, 10});
    EXPECT_EQ(took(), "menu-down building-down map-down menu building map ");
}

// A tap opens something where it was, or takes away what lay there. Nobody has seen that yet when the finger taps again.
TEST_F(TouchTest, TheSecondTapOfAHastyFingerIsForWhoTookTheFirst)
{
    const auto button = [this](const std::string& name) {
        Widget* widget = Widget::create();
        widget->setTouchEnabled(true);
        widget->setContentSize({200, 200});
        widget->onClick([=, this](Widget*) { heard += name + " "; });
        scene->addChild(widget);
        return widget;
    };
    button("old");
    Widget* again = button("again");
    Widget* opens = button("opens");
    Widget* shows = button("shows");
    Widget* menu = button("menu");
    Widget* closes = button("closes");
    opens->onClick([&](Widget*) { button("new"); });
    shows->onClick([&](Widget*) { menu->setVisible(true); });
    closes->onClick([&](Widget*) { closes->setVisible(false); });
    struct Row {
        Widget* first;
        float pause;
        Vec2 second;
        const char* pressed;
    };
    const Row rows[] = {
        {again, 0, {10, 10}, "again again "}, {opens, 0.4f, {10, 10}, ""},  {opens, 0.4f, {60, 10}, "new "},
        {opens, 0.5f, {10, 10}, "new "},      {shows, 0.4f, {10, 10}, ""},  {shows, 0.4f, {60, 10}, "menu "},
        {shows, 0.5f, {10, 10}, "menu "},     {closes, 0.2f, {10, 10}, ""}, {closes, 0.3f, {10, 10}, "old "},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(&row - rows);
        for (Widget* each : {again, opens, shows, menu, closes}) each->setVisible(each == row.first);
        tap({10, 10});
        step(1, row.pause);
        press(row.second);
        lift(row.second);
        EXPECT_EQ(took(), row.pressed);
        while (scene->children().back() != closes) scene->children().back()->removeFromParent();
    }
}

// The swipes begin and end on a place of the map, which lets them through.
TEST_F(TouchTest, NeitherASwipeBackNorAnotherFingerIsHasty)
{
    auto* map = MultiTouchListener::create();
    map->ended = [this](const std::vector<Touch*>& touches, Event*) { heard += "ended" + std::to_string(touches.size()) + " "; };
    map->cancelled = [this](const std::vector<Touch*>& touches, Event*) { heard += "cancelled" + std::to_string(touches.size()) + " "; };
    scene->addListener(map);
    Widget* place = Widget::create();
    place->setTouchEnabled(true);
    place->setSwallowTouches(false);
    place->setContentSize({40, 40});
    scene->addChild(place);

    const Vec2 on(10, 10), beside(200, 10);
    for (const auto& [from, to] : {std::pair(on, beside), std::pair(beside, on)}) {
        press(from);
        drag(to);
        lift(to);
    }
    EXPECT_EQ(took(), "ended1 ended1 ");

    tap(on);
    place->setVisible(false);
    for (const Phase phase : {Phase::Began, Phase::Ended}) events.touch(phase, {{5, on}, {6, beside}, {7, {200, 200}}});
    EXPECT_EQ(took(), "ended1 cancelled1 ended2 ");
}

TEST_F(TouchTest, WhatComesUnderATappingFingerRestsUntilItPauses)
{
    constexpr Vec2 kLeft{100, 100}, kRight{300, 100};
    int64_t sold = 1;
    Widget* buttons[2];
    for (Widget*& button : buttons) {
        button = Widget::create();
        button->setTouchEnabled(true);
        button->setContentSize({160, 60});
        button->setPosition(&button == buttons ? kLeft : kRight);
        button->setPurpose([&] { return sold; });
        button->onClick([&](Widget*) { heard += std::to_string(sold) + " "; });
        scene->addChild(button);
    }
    const auto tapOn = [this](const Vec2& from) {
        for (const float sway : {-40.f, 40.f, 0.f}) {
            tap(from + Vec2(sway, 0));
            step(1, 0.5);
        }
        return took();
    };
    EXPECT_EQ(tapOn(kLeft), "1 1 1 ");
    sold = 2;
    EXPECT_EQ(tapOn(kLeft), "");
    EXPECT_TRUE(buttons[0]->isResting());
    EXPECT_EQ(tapOn(kRight), "2 2 2 ") << "it began there with this";
    EXPECT_FALSE(buttons[0]->isResting());
    EXPECT_EQ(tapOn(kLeft), "2 2 2 ");

    sold = 3;
    press(kLeft);
    step(1, 2);
    EXPECT_TRUE(buttons[0]->isResting()) << "however long it is held";
    lift(kLeft);
    EXPECT_EQ(took(), "");
    step(1, 1.1f);
    EXPECT_TRUE(buttons[0]->isResting()) << "the pause begins with the lift";

    press(kRight);
    drag(kRight + Vec2(0, 200));
    lift(kRight + Vec2(0, 200));
    EXPECT_EQ(tapOn(kLeft), "3 3 3 ") << "who drags the list looks for it";
}

TEST_F(TouchTest, AWidgetThatLeavesIsNotLeftPressed)
{
    Button* button = Button::create();
    button->setContentSize({50, 50});
    button->retain();
    scene->addChild(button);
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"taken away",
         [&] {
             button->removeFromParent();
             scene->addChild(button);
         }},
        {"touch switched off",
         [&] {
             button->setTouchEnabled(false);
             button->setTouchEnabled(true);
         }},
        {"cancelled", [&] { events.touch(Phase::Cancelled, {{1, {1, 1}}}); }},
        {"moved out", [&] { drag({100, 100}); }},
    };
    for (const auto& [name, leave] : ways) {
        SCOPED_TRACE(name);
        press({5, 5});
        EXPECT_TRUE(button->isHighlighted());
        leave();
        EXPECT_FALSE(button->isHighlighted());
        lift({100, 100});
    }
    button->release();
}

TEST_F(TouchTest, KeysAreHeardOnceEach)
{
    auto* editor = Editor::create();
    editor->setKeyboardEnabled(true);
    scene->addChild(editor);
    for (int i = 0; i < 5; ++i) events.key(Key::Left, true);
    events.key(Key::Left, false);
    events.key(Key::Left, false);
    events.key(Key::Back, true);
    EXPECT_EQ(editor->pressed, (std::vector{Key::Left, Key::Back}));
    EXPECT_EQ(editor->released, 1);
    editor->setKeyboardEnabled(false);
    events.key(Key::S, true);
    EXPECT_EQ(editor->pressed.size(), 2u);
}

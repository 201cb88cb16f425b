// Scroll, list and page views: places, percents, drags and what their owners rely on.
#include "engine/widget/ScrollView.h"
#include "tests/support/EngineTest.h"
#include "tests/support/Pictures.h"

#include <cmath>

using namespace engine;

namespace {

// Puts one scroll, list or page view of 200 by 100 into the scene, moves it by calls or by
// simulated fingers and compares where its inner container ends up. The container's y is negative
// at the top and 0 at the bottom: with an inner height of 300 it runs from -200 to 0. Touches go
// through press, drag and lift with frames between them, because the speed of a finger and the
// gliding afterwards depend on the frames that pass. Rows are buttons that use "row.png", so a
// test adds that picture before it makes one.
class ScrollTest : public test::EngineTest {
protected:
    // 200 x 100 at (100, 100).
    template <class View>
    View* view(const Size& inner = {})
    {
        View* one = View::create();
        one->setAnchor({0, 0});
        one->setPosition(100, 100);
        one->setContentSize({200, 100});
        one->setInnerSize(inner);
        scene->addChild(one);
        return one;
    }

    Widget* row(float width, float height, const std::string& name = {})
    {
        Button* one = Button::create("row.png");
        one->setName(name);
        one->setContentSize({width, height});
        one->setTitle(name);
        return one;
    }

    // Moves by the given distance in each step, with a frame after each. The finger stays down and
    // its place is kept in end, so the caller decides when to lift it.
    void dragFrom(Vec2 at, const Vec2& by, int steps)
    {
        press(at);
        for (int i = 0; i < steps; ++i) {
            at += by;
            drag(at);
            step();
        }
        end = at;
    }

    Vec2 end;
};

} // namespace

TEST_F(ScrollTest, PercentsAndSizes)
{
    auto* scroll = view<ScrollView>({200, 300});
    EXPECT_EQ(scroll->innerPosition(), Vec2(0, -200)); // at the top without a jump
    struct Case {
        float percent, y;
    };
    // Percents count from the top: y = -200 + 2 * percent. Values outside 0 to 100 are clamped,
    // infinity goes to the bottom, and NaN counts as 0.
    for (const Case& c : {Case{0, -200}, {100, 0}, {50, -100}, {-20, -200}, {400, 0}, {NAN, -200}, {INFINITY, 0}}) {
        scroll->jumpToPercentVertical(c.percent);
        EXPECT_EQ(scroll->innerPosition(), Vec2(0, c.y));
    }
    scroll->jumpToPercentHorizontal(70); // all fits: it does not move
    scroll->jumpToPercentBoth({70, 25});
    EXPECT_EQ(scroll->innerPosition(), Vec2(0, -150));
    EXPECT_FLOAT_EQ(scroll->percentVertical(), 25);

    // -150 was 50 above the top's -200. For a height of 1000 the top is at -900, so the same
    // distance gives -850.
    scroll->setInnerSize({200, 1000}); // 50 points from the top, as before
    EXPECT_EQ(scroll->innerPosition(), Vec2(0, -850));
    // An inner size smaller than the view is not stretched. There is nothing to scroll then, and y
    // is 0; growing to 500 starts at the top again, at 100 - 500 = -400.
    scroll->setInnerSize({180, 40}); // kept, and on the lower left corner
    EXPECT_EQ(scroll->innerSize(), Size(180, 40));
    EXPECT_EQ(scroll->innerPosition(), Vec2());
    scroll->setInnerSize({200, 500});
    EXPECT_EQ(scroll->innerPosition(), Vec2(0, -400));

    scroll->scrollToPercentVertical(100, 0.5f, true);
    step(15);
    // After 15 frames more than a quarter of the 400 points must be behind it; 20 frames later it
    // has arrived.
    EXPECT_GT(scroll->innerPosition().y, -300);
    step(20);
    EXPECT_EQ(scroll->innerPosition(), Vec2());
    scroll->scrollToPercentVertical(0, 0, false);
    step();
    EXPECT_EQ(scroll->percentVertical(), 0);
}

TEST_F(ScrollTest, ChildrenLieInTheContainer)
{
    auto* scroll = view<ScrollView>({200, 300});
    Node* child = Node::create();
    scroll->addChild(child, 0, "txt_desc");
    EXPECT_EQ(scroll->childByName("txt_desc"), child);
    EXPECT_EQ(child->parent(), scroll->container());
    EXPECT_EQ(scroll->childCount(), 1u);
    // The view stands at (100, 100) and its container 200 lower, so the child's origin is at y =
    // -100.
    EXPECT_EQ(child->toWorld({}), Vec2(100, -100));
    child->removeFromParent();
    EXPECT_EQ(scroll->childByName("txt_desc"), nullptr);
    scroll->addChild(Node::create());
    scroll->removeAllChildren();
    EXPECT_EQ(scroll->childCount(), 0u);
    // Removing the children empties the container but must leave the container itself in place.
    EXPECT_EQ(scroll->container()->parent(), scroll);
}

TEST_F(ScrollTest, FollowsTheFingerAndGlidesOn)
{
    test::addRounded("row.png", 30, 30, 6, {90, 130, 180, 255});
    auto* scroll = view<ScrollView>({200, 2000});
    int clicks = 0;
    Widget* button = row(200, 2000);
    button->setPosition(100, 1000);
    button->onClick([&](Widget*) { ++clicks; });
    scroll->addChild(button);

    // The view has to follow the finger whether or not the button under it swallows the touch.
    for (const bool swallows : {true, false}) {
        SCOPED_TRACE(swallows ? "on a button" : "through a cell");
        button->setSwallowTouches(swallows);
        scroll->jumpToTop();
        dragFrom({150, 120}, {3, 10}, 6);
        // The top is 100 - 2000 = -1900, and six steps of 10 add 60. The 3 points sideways in each
        // step are ignored.
        EXPECT_EQ(scroll->innerPosition(), Vec2(0, -1900 + 60));
        // One more move right before lifting, without a frame between, so that the finger leaves
        // at speed and the view glides on.
        drag(end + Vec2(0, 10));
        lift(end + Vec2(0, 10));
        const float released = scroll->innerPosition().y;
        step(10);
        EXPECT_GT(scroll->innerPosition().y, released + 20);
        step(120);
        const float rest = scroll->innerPosition().y;
        step(10);
        EXPECT_EQ(scroll->innerPosition().y, rest);
    }
    EXPECT_EQ(clicks, 2); // a drag ends in a click too
    // Since a drag also clicks, the owner can tell it from a tap by this distance. Here it is
    // about 72, from (150, 120) to (168, 190).
    EXPECT_GT(button->touchBeganPosition().distance(button->touchEndedPosition()), 8);

    // A finger that rested throws nothing, a second finger does not pull.
    scroll->jumpToTop();
    dragFrom({150, 120}, {0, 10}, 4);
    using Phase = EventDispatcher::Phase;
    EventDispatcher& events = Director::instance().events();
    // The first finger is still down. The second one moves 70 points and then to a place that is
    // no number; neither may reach the container's position.
    events.touch(Phase::Began, {{2, {120, 120}}});
    events.touch(Phase::Moved, {{2, {120, 190}}});
    events.touch(Phase::Moved, {{2, {NAN, INFINITY}}});
    events.touch(Phase::Ended, {{2, {120, 190}}});
    EXPECT_EQ(scroll->innerPosition(), Vec2(0, -1860));
    // Twenty frames without a move use up the finger's speed before it is lifted.
    step(20);
    lift(end);
    step(10);
    EXPECT_EQ(scroll->innerPosition(), Vec2(0, -1860));

    scroll->setDirection(ScrollView::Direction::None);
    dragFrom({150, 120}, {0, 10}, 4);
    lift(end);
    EXPECT_EQ(scroll->innerPosition(), Vec2(0, -1860));
}

TEST_F(ScrollTest, ShowsAndHearsOnlyWhatLiesInside)
{
    test::addPlain("row.png", 30, 30, {200, 0, 0, 255});
    int clicks = 0;
    auto* scroll = view<ScrollView>({200, 300});
    // Wider than the view on purpose: it reaches from x = 0 to 400, while the view shows only 100
    // to 300. So (90, 150) lies on the button but must neither show nor click.
    Widget* wide = row(400, 300);
    wide->setPosition(100, 150);
    wide->onClick([&](Widget*) { ++clicks; });
    scroll->addChild(wide);
    step();
    EXPECT_TRUE(shows({110, 110}, {200, 0, 0}));
    EXPECT_TRUE(shows({110, 210}, {0, 0, 0}));
    EXPECT_TRUE(shows({90, 150}, {0, 0, 0}));
    tap({110, 210});
    tap({90, 150});
    EXPECT_EQ(clicks, 0);
    tap({110, 110});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollTest, GalleryOfAMapInAView)
{
    auto* scroll = view<ScrollView>({400, 300});
    scroll->setDirection(ScrollView::Direction::Both);
    // Squares of 50: the redder the further right, the greener the further down.
    Sprite* map = Sprite::create(
        picture(400, 300, [](int x, int y) { return Color4B(static_cast<uint8_t>(x / 50 * 30), static_cast<uint8_t>(y / 50 * 40), 150); }));
    map->setAnchor({0, 0});
    scroll->addChild(map);
    const struct {
        Vec2 percent;
        Color4B upperLeft, lowerRight;
    } cases[] = {
        {{0, 0}, {0, 0, 150}, {90, 40, 150}},
        {{100, 100}, {120, 160, 150}, {210, 200, 150}},
        {{40, 60}, {30, 80, 150}, {150, 160, 150}},
    };
    // The map can move by 200 both ways. At (40, 60) the view begins 80 from its left and 120 from
    // its top, so the upper left spot falls on (82, 122): column 1, row 2, colour (30, 80, 150).
    for (const auto& c : cases) {
        scroll->jumpToPercentBoth(c.percent);
        step();
        EXPECT_TRUE(shows({102, 198}, c.upperLeft));
        EXPECT_TRUE(shows({298, 102}, c.lowerRight));
    }
    show("scroll");
}

TEST_F(ScrollTest, ListsTakeCopiesOfTheirModel)
{
    test::addRounded("row.png", 30, 30, 6, {90, 130, 180, 255});
    std::string heard;
    auto* list = view<ListView>();
    list->setItemMargin(5);
    // The model is not an item itself. Each default item is a copy, so the titles set below must
    // not reach it, as the last line of the test checks.
    list->setItemModel(row(180, 40, "model"));
    for (int i = 0; i < 4; ++i) {
        list->pushBackDefaultItem();
        auto* item = static_cast<Button*>(list->items().back());
        item->setTag(i);
        item->setTitle("Group " + std::to_string(i));
        item->onClick([&heard](Widget* sender) {
            heard += std::to_string(sender->tag());
            // Removes the item from within its own click, so the tag has to be read before. The
            // list must close the gap by itself: the second tap on the same spot then meets item
            // 1.
            if (sender->tag() == 0) sender->removeFromParent(); // the list keeps up with it
        });
    }
    // Four rows of 40 and three margins of 5 make 175.
    EXPECT_EQ(list->innerSize(), Size(200, 175));
    step();
    show("list");
    tap({200, 180});
    EXPECT_EQ(list->items().size(), 3u);
    tap({200, 180});
    EXPECT_EQ(heard, "01");
    EXPECT_GT(list->items()[0]->position().y, list->items()[1]->position().y);
    list->removeAllItems();
    EXPECT_EQ(list->childCount(), 0u);
    list->pushBackDefaultItem();
    EXPECT_EQ(static_cast<Button*>(list->items()[0])->title(), "model");
}

TEST_F(ScrollTest, PagesTurnAndGrow)
{
    test::addRounded("row.png", 30, 30, 6, {90, 130, 180, 255});
    auto* pages = view<PageView>();
    pages->setTurnThreshold(50);
    int turns = 0;
    pages->onTurn([&](PageView* sender) {
        ++turns;
        // Adds a page while the view is still reporting the turn. The count is read before adding,
        // so the first new page is called "page 2".
        sender->addPage(row(180, 90, "page " + std::to_string(sender->pageCount())));
    });
    for (const char* name : {"page 0", "page 1"}) pages->addPage(row(180, 90, name));

    // Spreads the distance over five moves, lifts, and gives the view 30 frames to settle before
    // asking for the page.
    const auto swipe = [&](float distance) {
        dragFrom({200, 150}, {distance / 5, 0}, 5);
        lift(end);
        step(30);
        return pages->currentPage();
    };
    EXPECT_EQ(swipe(-40), 0); // too little
    EXPECT_EQ(turns, 0);
    EXPECT_EQ(swipe(-60), 1);
    EXPECT_EQ(turns, 1);
    EXPECT_EQ(pages->pageCount(), 3);
    EXPECT_EQ(pages->innerPosition(), Vec2(-200, 0));
    pages->scrollToPage(2);
    step(5);
    show("pages");
    // Where the tap stops the view decides whether it settles on page 1 or 2, so either is
    // accepted, as long as the page agrees with the position and the view rests on a multiple of
    // 200.
    tap({200, 150}); // stops it on its way, and lets it go on
    step(30);
    EXPECT_EQ(pages->currentPage(), pages->innerPosition().x == -400 ? 2 : 1);
    EXPECT_EQ(std::fmod(pages->innerPosition().x, 200.0f), 0);
    pages->setCurrentPage(0);
    EXPECT_EQ(pages->innerPosition(), Vec2());
    // The second swipe begins two frames after the first was lifted, while the view is still on
    // its way. Each of them must count as one turn.
    for (int hasty = 0; hasty < 2; ++hasty) {
        dragFrom({200, 150}, {-12, 0}, 5);
        lift(end);
        step(2);
    }
    step(30);
    EXPECT_EQ(pages->currentPage(), 2);
    // Too large a number means the last page. Arriving there is a turn, which adds another page,
    // so the current one ends up second to last.
    pages->scrollToPage(99);
    step(30);
    EXPECT_EQ(pages->currentPage(), pages->pageCount() - 2); // a page came when it turned
    // A page taken out behind the view's back must not upset the removal of the rest.
    pages->page(0)->removeFromParent();
    pages->removeAllPages();
    EXPECT_EQ(pages->pageCount(), 0);
}

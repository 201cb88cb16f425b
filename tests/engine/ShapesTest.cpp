// Lines and areas, clips, and the radial timer.
#include "engine/node/Actions.h"
#include "engine/node/Shapes.h"
#include "engine/widget/Widget.h"
#include "tests/support/EngineTest.h"

using namespace engine;

namespace {

constexpr Color4B kRed(255, 0, 0), kGreen(0, 255, 0), kBlack(0, 0, 0), kWhite(255, 255, 255);

class ShapesTest : public test::EngineTest {
protected:
    template <class T>
    T* add(T* node, const Vec2& position = {})
    {
        node->setPosition(position);
        scene->addChild(node);
        return node;
    }

    // How many pixels' worth of white lie in a column of 11 round the point.
    float lightAcross(const Vec2& point)
    {
        float sum = 0;
        for (int i = -5; i <= 5; ++i) sum += colorAt(point.x, std::floor(point.y) + 0.5f + static_cast<float>(i)).r / 255.0f;
        return sum;
    }

    static Vec2 onClock(const Vec2& middle, float percent, float radius)
    {
        return middle + Vec2(0, radius).rotated(-2 * kPi * percent / 100);
    }
};

} // namespace

TEST_F(ShapesTest, GalleryOfDrawNodes)
{
    DrawNode* canvas = add(DrawNode::create());
    for (int i = 0; i < 9; ++i)
        canvas->drawSegment({20, 180}, Vec2(20, 180) + Vec2(120, 0).rotated(toRadians(static_cast<float>(i) * 11)), 0.75f, {1, 1, 1, 1});
    canvas->drawSegment({20, 140}, {140, 140}, 10, {1, 0.5f, 0, 1});
    canvas->drawCircle({230, 240}, 50, 50, {0, 1, 0, 0.5f}, 8);
    canvas->drawCircle({230, 240}, 10, 50, {0.3f, 0.5f, 1, 0.8f});
    canvas->drawSolidRect({340, 200}, {420, 280}, {1, 0, 0, 1});
    const Vec2 footprint[] = {{180, 90}, {260, 130}, {340, 90}, {260, 50}, {180, 90}};
    canvas->drawPolygon(footprint, 5, {0, 1, 0, 0.5f}, 4, {0, 1, 0, 1});
    canvas->drawSolidRect({30, 30}, {130, 90}, {0, 0, 1, 1});
    canvas->drawRect({380.5f, 40.5f}, {450.5f, 130.5f}, {1, 1, 1, 1});
    step();
    show("drawnode");
    EXPECT_TRUE(shows({80, 144.5f}, {255, 128, 0}));
    EXPECT_TRUE(shows({80, 145.5f}, kBlack));
    // A ring has no spoke, and no joint of it is drawn twice or left open.
    EXPECT_TRUE(shows({260, 240}, kBlack));
    for (float percent = 0; percent < 100; percent += 0.25f) ASSERT_TRUE(shows(onClock({230, 240}, percent, 51), {0, 128, 0}));
    EXPECT_TRUE(shows({380, 277}, kRed));
    EXPECT_TRUE(shows({422, 272}, kBlack));
    EXPECT_TRUE(shows({260, 90}, {0, 128, 0}));
    EXPECT_TRUE(shows({220, 110}, kGreen));
    EXPECT_TRUE(shows({178.5f, 90.5f}, kGreen, 40)); // the tip of a corner
    EXPECT_TRUE(shows({30.5f, 30.5f}, {0, 0, 255}));
    EXPECT_TRUE(shows({29.5f, 30.5f}, kBlack));
    EXPECT_TRUE(shows({380.5f, 80}, kWhite));
    EXPECT_TRUE(shows({381.5f, 80}, kBlack));

    canvas->setOpacity(128);
    step();
    EXPECT_TRUE(shows({380, 240}, {128, 0, 0}));
    canvas->clear();
    canvas->drawSolidRect({0, 0}, {10, 10}, {1, 1, 1, 1});
    canvas->drawSegment({50, 50}, {50, 50}, 5, {1, 1, 1, 1});
    canvas->drawPolygon(nullptr, 0, {}, 1, {});
    step();
    EXPECT_TRUE(shows({380, 240}, kBlack));
    EXPECT_TRUE(shows({5, 5}, {128, 128, 128}));
}

// A map's grid is thinner than a pixel and is moved and zoomed: no line of it may vanish or flare.
TEST_F(ShapesTest, ALineIsAsBrightAsItIsWideWhereverItLies)
{
    DrawNode* grid = add(DrawNode::create());
    grid->drawSegment({0, 0}, {400, 0}, 0.75f, {1, 1, 1, 1});
    for (const float scale : {0.4f, 1.0f, 3.0f})
        for (const float y : {100.0f, 100.1f, 100.5f, 100.8f}) {
            grid->setScale(scale);
            grid->setPosition(0, y);
            step();
            EXPECT_NEAR(lightAcross({50, y}), 0.75f * scale, 0.03f) << "at " << y << ", scaled " << scale;
        }
}

TEST_F(ShapesTest, GalleryOfAMovingStencil)
{
    Sprite* stencil = Sprite::create(picture(1, 1, Color4B(0, 0, 0, 0)));
    stencil->setTextureRect({0, 0, 100, 60});
    stencil->setAnchor({0.5f, 0});
    ClippingNode* clip = add(ClippingNode::create(stencil), {100, 100});
    Sprite* ship = Sprite::create(picture(600, 300, [](int x, int y) { return (x / 10 + y / 10) % 2 ? kRed : Color4B(255, 160, 0); }));
    clip->addChild(ship);
    add(ColorLayer::create(kGreen, Size(20, 20)));
    const auto expectOnly = [&](const Rect& area) {
        for (const Vec2& in : {Vec2(area.x + 1, area.y + 1), Vec2(area.maxX() - 1, area.maxY() - 1)}) EXPECT_EQ(colorAt(in).r, 255);
        for (const Vec2& out : {Vec2(area.x - 2, area.midY()), Vec2(area.maxX() + 2, area.midY()), Vec2(area.midX(), area.y - 2),
                                Vec2(area.midX(), area.maxY() + 2)})
            EXPECT_TRUE(shows(out, kBlack));
        EXPECT_TRUE(shows({10, 10}, kGreen)); // what is drawn after a clip is free again
    };
    step();
    expectOnly({50, 100, 100, 60});

    stencil->runAction(actions::moveTo(0.1f, Vec2(120, 20)));
    stencil->setTextureRect({0, 0, 160, 100});
    step(10);
    show("clip");
    expectOnly({140, 120, 160, 100});

    stencil->runAction(actions::moveTo(1, Vec2()));
    clip->removeFromParent();
    EXPECT_EQ(stencil->runningActionCount(), 0u);
}

// Six squares, each turned by 15 degrees more, leave a round icon; the same again beside it must find a clean stencil.
TEST_F(ShapesTest, GalleryOfSixClipsInsideOneAnother)
{
    const Vec2 middles[] = {{130, 160}, {350, 160}};
    for (const Vec2& middle : middles) {
        Node* outer = add(Node::create(), middle - Vec2(90, 90));
        for (int i = 0; i < 6; ++i) {
            Panel* clip = Panel::create();
            clip->setClipping(true);
            clip->setContentSize({180, 180});
            clip->setPosition(90, 90);
            clip->setRotation(i ? 15 : 0);
            outer->addChild(clip);
            // Drawn after the inner clips have ended, and cut by the first alone.
            if (i == 1) outer->addChild(ColorLayer::create(kGreen, Size(400, 4)));
            outer = clip;
        }
        Sprite* icon = Sprite::create(picture(4, 4, kRed));
        icon->setScale(500);
        outer->addChild(icon);
    }
    step();
    show("clips");
    for (const Vec2& middle : middles) {
        for (float percent = 0; percent < 100; ++percent) {
            const Vec2 inside = onClock(middle, percent, 84), outside = onClock(middle, percent, 93);
            EXPECT_TRUE(shows(inside, kRed));
            if (outside.y > 76) {
                EXPECT_TRUE(shows(outside, kBlack));
            }
        }
        EXPECT_TRUE(shows(middle + Vec2(88, -88), kGreen));
        EXPECT_TRUE(shows(middle + Vec2(92, -88), kBlack));
    }
}

TEST_F(ShapesTest, GalleryOfRadialProgress)
{
    Texture* face = picture(70, 70, [](int, int y) { return y < 35 ? kRed : kGreen; });
    const float percents[] = {0, 10, 50, 65, 100};
    const auto middleOf = [](size_t i) { return Vec2(60 + 90 * static_cast<float>(i), 160); };
    for (size_t i = 0; i < std::size(percents); ++i)
        add(ProgressTimer::create(Sprite::create(face)), middleOf(i))->setPercentage(percents[i]);
    // A trimmed frame keeps its margin: of 80 x 80 only the 30 at the right are left.
    add(ProgressTimer::create(Sprite::create(SpriteFrame::create(face, {0, 0, 30, 30}, false, {25, 0}, {80, 80}))), {60, 60})
        ->setPercentage(25);
    step();
    show("radial");
    for (size_t i = 0; i < std::size(percents); ++i)
        for (float at = 2.5f; at < 100; at += 5) {
            const Color4B& expected = at > percents[i] ? kBlack : at < 25 || at > 75 ? kRed : kGreen;
            EXPECT_TRUE(shows(onClock(middleOf(i), at, 30), expected)) << percents[i] << " %";
        }
    EXPECT_TRUE(shows({85, 70}, kRed));
    for (const Vec2& empty : {Vec2(65, 70), Vec2(85, 80), Vec2(85, 55)}) EXPECT_TRUE(shows(empty, kBlack));
}

// As over a weapon's icon: one black pixel, scaled far beyond the screen, half transparent, run by an action.
TEST_F(ShapesTest, ACoolDownCoversWhatLiesBelow)
{
    scene->addChild(ColorLayer::create(kWhite));
    Sprite* pixel = Sprite::create(picture(1, 1, kWhite));
    pixel->setScale(5000);
    pixel->setColor({0, 0, 0});
    ProgressTimer* timer = add(ProgressTimer::create(pixel), {240, 160});
    timer->setScale(40, 25);
    timer->setOpacity(122);
    timer->runAction(actions::progressTo(1, 100));
    step(45);
    EXPECT_NEAR(timer->percentage(), 75, 0.1f);
    for (const Vec2& covered : {Vec2(470, 310), Vec2(470, 10), Vec2(10, 10), Vec2(240.5f, 80)})
        EXPECT_TRUE(shows(covered, {133, 133, 133}));
    EXPECT_TRUE(shows({10, 310}, kWhite));
}

TEST_F(ShapesTest, CopiesShowTheSame)
{
    DrawNode* window = DrawNode::create();
    window->drawSolidRect({-20, -20}, {20, 20}, {});
    ClippingNode* clip = ClippingNode::create(window);
    ProgressTimer* timer = ProgressTimer::create(Sprite::create(picture(100, 100, kRed)));
    timer->setPercentage(50);
    clip->addChild(timer);
    add(clip->clone(), {100, 100});
    step();
    EXPECT_TRUE(shows({115, 100}, kRed));
    EXPECT_TRUE(shows({85, 100}, kBlack));
    EXPECT_TRUE(shows({122, 118}, kBlack));
}

/*
 * Checks that a sprite is hit just where it shows something, by asking hitTest about single
 * points. The sprites are made from small generated pictures and drawn once before they are asked.
 * One test also makes sure that asking leaves the sprite's placing and the screen as they were;
 * the other shows that a child counts as part of its sprite.
 */
#include "game/core/node/HitDetectHelper.h"

#include "engine/node/Sprite.h"
#include "tests/support/EngineTest.h"

using namespace engine;

class HitDetectTest : public test::EngineTest {};

TEST_F(HitDetectTest, HitsOnlyWhatIsDrawn)
{
    // Left half red, of the right half the lower part coloured but without opacity.
    auto* sprite = Sprite::create(picture(40, 40, [](int x, int y) {
        if (x < 20) return Color4B(255, 0, 0, 255);
        return y < 20 ? Color4B(0, 0, 0, 0) : Color4B(0, 0, 255, 0);
    }));
    sprite->setPosition(300, 200);
    sprite->setRotation(30);
    sprite->setSkewX(5);
    sprite->setScale(2);
    auto* parent = Node::create();
    parent->setPosition(70, 70);
    parent->addChild(sprite);
    scene->addChild(parent);
    step();

    // Points are in the sprite's own axes after scaling: doubled, the 40 pixels reach to 80 and
    // the red half ends at 40, so x = 38 hits and 42 does not. Position, rotation and skew play no
    // part.
    const struct {
        Vec2 point;
        bool hit;
    } cases[] = {
        {{10, 70}, true},  {{70, 70}, false}, {{70, 10}, true}, {{79, 79}, false},
        {{90, 10}, false}, {{-1, 10}, false}, {{38, 42}, true}, {{42, 42}, false},
    };
    const Node* node = sprite;
    for (const auto& c : cases) EXPECT_EQ(HitDetectHelper::hitTest(sprite, c.point), c.hit) << c.point.x << ", " << c.point.y;
    EXPECT_EQ(node->position(), Vec2(300, 200));
    EXPECT_EQ(node->anchor(), Vec2(0.5f, 0.5f));
    EXPECT_EQ(node->rotation(), 30);
    EXPECT_EQ(node->skewX(), 5);
    const Color4B before = colorAt(350, 270);
    step();
    EXPECT_EQ(colorAt(350, 270), before);
    sprite->setVisible(false);
    EXPECT_FALSE(HitDetectHelper::hitTest(sprite, {10, 10}));
}

TEST_F(HitDetectTest, AClearSpriteIsHitWhereItsChildBelowIs)
{
    Sprite* clear = Sprite::create(picture(40, 40, {0, 0, 0, 0}));
    Sprite* below = Sprite::create(picture(20, 20, {255, 0, 0, 255}));
    // Centred at 10, the child covers 0 to 20 both ways, so 30 meets nothing but clear pixels.
    below->setPosition(10, 10);
    clear->addChild(below, -1);
    scene->addChild(clear);
    step();
    EXPECT_TRUE(HitDetectHelper::hitTest(clear, {10, 10}));
    EXPECT_FALSE(HitDetectHelper::hitTest(clear, {30, 30}));
}

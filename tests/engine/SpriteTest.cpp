// Pictures on the stage: where they lie and what they show.
#include "engine/node/Sprite.h"
#include "tests/support/EngineTest.h"

using namespace engine;
using SpriteTest = test::EngineTest;

TEST_F(SpriteTest, ShowsItsPictureRoundItsPosition)
{
    Sprite* sprite = Sprite::create(picture(40, 20, Color4B(255, 0, 0)));
    sprite->setPosition(100, 50);
    scene->addChild(sprite);
    step();
    show("sprite");
    EXPECT_TRUE(shows({81, 41}, {255, 0, 0}));
    EXPECT_TRUE(shows({119, 59}, {255, 0, 0}));
    EXPECT_TRUE(shows({79, 50}, {0, 0, 0}));
    EXPECT_TRUE(shows({100, 61}, {0, 0, 0}));
}

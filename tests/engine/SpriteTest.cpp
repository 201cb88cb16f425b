// Pictures on the stage: where they lie and what they show.
#include "engine/node/Sprite.h"
#include "tests/support/EngineTest.h"
#include "tests/support/Pictures.h"

#include <GLES2/gl2.h>

using namespace engine;

namespace {

constexpr Color4B kRed(255, 0, 0), kGreen(0, 255, 0), kBlue(0, 0, 255), kYellow(255, 255, 0), kBlack(0, 0, 0), kWhite(255, 255, 255);

// Red and green above, blue and yellow below.
Color4B quarters(int x, int y, int width, int height)
{
    return y < height / 2 ? x < width / 2 ? kRed : kGreen : x < width / 2 ? kBlue : kYellow;
}

class SpriteTest : public test::EngineTest {
protected:
    template <class T>
    T* add(T* node, const Vec2& position)
    {
        node->setPosition(position);
        scene->addChild(node);
        return node;
    }

    // From the upper left to the lower right, just inside the corners; outside of it, nothing.
    void expectCorners(const Rect& area, const std::vector<Color4B>& colors)
    {
        const float left = area.x + 2, right = area.maxX() - 2, low = area.y + 2, high = area.maxY() - 2;
        const Vec2 inside[] = {{left, high}, {right, high}, {left, low}, {right, low}};
        for (size_t i = 0; i < 4; ++i) EXPECT_TRUE(shows(inside[i], colors[i]));
        for (const Vec2& outside : {Vec2(left - 4, high), Vec2(left, high + 4), Vec2(right + 4, low), Vec2(right, low - 4)})
            EXPECT_TRUE(shows(outside, kBlack));
    }
};

} // namespace

TEST_F(SpriteTest, GalleryOfPlaces)
{
    Texture* texture = picture(60, 40, [](int x, int y) { return quarters(x, y, 60, 40); });
    add(Sprite::create(texture), {60, 240});
    add(Sprite::create(texture), {160, 240})->setFlippedX(true);
    add(Sprite::create(texture), {260, 240})->setFlippedY(true);
    add(Sprite::create(texture), {360, 240})->setRotation(90);
    Sprite* stretched = add(Sprite::create(texture), {30, 60});
    stretched->setAnchor({0, 0});
    stretched->setScale(2, 1.5f);
    Sprite* cut = add(Sprite::create(texture), {260, 90});
    cut->setTextureRect({30, 0, 30, 40});
    step();
    show("sprites");
    expectCorners({30, 220, 60, 40}, {kRed, kGreen, kBlue, kYellow});
    expectCorners({130, 220, 60, 40}, {kGreen, kRed, kYellow, kBlue});
    expectCorners({230, 220, 60, 40}, {kBlue, kYellow, kRed, kGreen});
    expectCorners({340, 210, 40, 60}, {kBlue, kRed, kYellow, kGreen});
    expectCorners({30, 60, 120, 60}, {kRed, kGreen, kBlue, kYellow});
    EXPECT_EQ(cut->contentSize(), Size(30, 40));
    expectCorners({245, 70, 30, 40}, {kGreen, kGreen, kYellow, kYellow});
}

TEST_F(SpriteTest, GalleryOfBlending)
{
    scene->addChild(ColorLayer::create(Color4B(100, 100, 100), Size(kWidth, 160)));
    const struct {
        Color4B pixel;
        bool premultiplied;
        std::optional<BlendFunction> blend;
        Color3B tint;
        uint8_t opacity;
        Color4B onGrey;
    } cases[] = {
        {{200, 0, 0, 128}, false, {}, {}, 255, {150, 50, 50}},
        {{100, 0, 0, 128}, true, {}, {}, 255, {150, 50, 50}},
        {{200, 0, 0, 255}, false, {}, {}, 128, {150, 50, 50}},
        {{200, 0, 0, 255}, true, {}, {}, 128, {150, 50, 50}},
        {{200, 0, 0, 128}, false, kBlendAdditive, {}, 255, {200, 100, 100}},
        {{100, 0, 0, 128}, true, kBlendAdditive, {}, 255, {200, 100, 100}},
        {{0, 100, 0, 255}, false, BlendFunction{GL_ONE, GL_ONE}, {}, 128, {100, 150, 100}},
        {{255, 128, 0, 255}, false, BlendFunction{GL_DST_COLOR, GL_ZERO}, {}, 255, {100, 50, 0}},
        {{255, 255, 200, 255}, false, {}, {0, 128, 255}, 255, {0, 128, 200}},
    };
    float x = 0;
    for (const auto& c : cases) {
        Texture* texture = picture(40, 200, c.pixel);
        texture->setPremultiplied(c.premultiplied);
        Sprite* sprite = add(Sprite::create(texture), {x += 48, 160});
        if (c.blend) sprite->setBlend(*c.blend);
        sprite->setColor(c.tint);
        sprite->setOpacity(c.opacity);
    }
    step();
    show("blending");
    x = 0;
    for (const auto& c : cases) EXPECT_TRUE(shows({x += 48, 100}, c.onGrey));
}

// One picture of 100 x 80 whose 60 x 40 at the upper left are left after trimming: upright in the sheet, and turned.
TEST_F(SpriteTest, GalleryOfTrimmedAndTurnedFrames)
{
    Texture* sheet = picture(110, 64, [](int x, int y) {
        if (x < 60 && y < 40) return quarters(x, y, 60, 40);
        return x >= 64 && x < 104 && y < 60 ? quarters(y, 103 - x, 60, 40) : kWhite;
    });
    write("units.plist",
          "<plist><dict><key>frames</key><dict>"
          "<key>upright</key><dict><key>frame</key><string>{{0,0},{60,40}}</string><key>offset</key><string>{-20,20}</string>"
          "<key>sourceSize</key><string>{100,80}</string></dict>"
          "<key>turned</key><dict><key>frame</key><string>{{64,0},{60,40}}</string><key>offset</key><string>{-20,20}</string>"
          "<key>rotated</key><true/><key>sourceSize</key><string>{100,80}</string></dict></dict></dict></plist>");
    ASSERT_TRUE(FrameCache::instance().addList("units.plist", sheet));
    for (const auto& [name, y] : {std::pair{"upright", 220.0f}, {"turned", 80.0f}}) {
        Sprite* centred = add(Sprite::createWithFrame(name), {80, y});
        EXPECT_EQ(centred->contentSize(), Size(100, 80));
        EXPECT_EQ(centred->isFrameRotated(), y == 80);
        add(Sprite::createWithFrame(name), {180, y - 40})->setAnchor({0, 0});
        add(Sprite::createWithFrame(name), {380, y})->setFlippedX(true);
    }
    step();
    show("frames");
    for (const float y : {220.0f, 80.0f}) {
        expectCorners({30, y, 60, 40}, {kRed, kGreen, kBlue, kYellow});
        expectCorners({180, y, 60, 40}, {kRed, kGreen, kBlue, kYellow});
        expectCorners({370, y, 60, 40}, {kGreen, kRed, kYellow, kBlue});
    }
}

TEST_F(SpriteTest, ALongRectangleTilesAndShiftsAddUp)
{
    Texture* dash = picture(32, 16, [](int x, int) { return x < 16 ? kRed : kBlue; });
    dash->setParameters({TextureParameters::Filter::Nearest, TextureParameters::Wrap::Repeat, TextureParameters::Wrap::Clamp});
    Sprite* line = add(Sprite::create(dash), {20, 100});
    line->setAnchor({0, 0.5f});
    line->setTextureRect({0, 0, 320, 16});
    step();
    show("tiles");
    EXPECT_TRUE(shows({20 + 288 + 4, 100}, kRed));
    EXPECT_TRUE(shows({20 + 288 + 20, 100}, kBlue));
    EXPECT_TRUE(shows({20 + 324, 100}, kBlack));
    line->shiftTexture(0.25f, 0);
    step();
    EXPECT_TRUE(shows({20 + 288 + 4, 100}, kRed));
    EXPECT_TRUE(shows({20 + 288 + 12, 100}, kBlue));
    line->shiftTexture(0.25f, 0);
    step();
    EXPECT_TRUE(shows({20 + 288 + 4, 100}, kBlue));
}

TEST_F(SpriteTest, OnePixelOfASheetFillsTheScreenEvenly)
{
    Sprite* cover =
        add(Sprite::create(picture(3, 3, [](int x, int y) { return x == 1 && y == 1 ? kBlue : kRed; }), Rect(1, 1, 1, 1)), {2400, 2400});
    cover->setScale(5000);
    step();
    for (const Vec2& point : {Vec2(1, 1), Vec2(479, 319)}) EXPECT_TRUE(shows(point, kBlue));
}

TEST_F(SpriteTest, GalleryOfNineSlices)
{
    test::addRounded("box", 48, 48, 14, Color4B(80, 160, 240));
    const auto box = [&](const Rect& area) {
        NineSlice* slices = add(NineSlice::create(), area.origin());
        slices->setSpriteFrame(FrameCache::instance().get("box"));
        slices->setCapInsets({16, 16, 16, 16});
        slices->setAnchor({0, 0});
        slices->setContentSize(area.size());
        return slices;
    };
    box({20, 170, 300, 120});
    box({20, 20, 300, 120})->setSliced(false);
    box({360, 170, 20, 120});
    step();
    show("nineslice");
    const Color4B fill(80, 160, 240), rim(48, 96, 144);
    // The corner keeps its radius and the rim its two points, where a stretched picture loses both.
    EXPECT_TRUE(shows({21.5f, 171.5f}, kBlack));
    EXPECT_TRUE(shows({30.5f, 180.5f}, fill));
    EXPECT_TRUE(shows({21.5f, 230}, rim, 12));
    EXPECT_TRUE(shows({24.5f, 230}, fill));
    EXPECT_TRUE(shows({30.5f, 26.5f}, kBlack));
    // Narrower than its two borders, it stays inside its size.
    EXPECT_TRUE(shows({370, 230}, fill));
    EXPECT_TRUE(shows({381, 230}, kBlack));
    EXPECT_TRUE(shows({358, 230}, kBlack));
}

// The renderer keeps last frame's corners of a sprite that has not changed.
TEST_F(SpriteTest, EveryChangeShowsInTheNextFrame)
{
    Node* group = add(Node::create(), {});
    Sprite* first = Sprite::create(picture(20, 20, kWhite));
    Sprite* second = Sprite::create(first->texture());
    first->setPosition(50, 50);
    second->setPosition(100, 50);
    group->addChild(first);
    group->addChild(second);
    const struct {
        const char* what;
        std::function<void()> change;
        Vec2 at;
        Color4B color;
    } changes[] = {
        {"as it was", [] {}, {100, 50}, kWhite},
        {"tinted", [&] { second->setColor({255, 0, 0}); }, {100, 50}, kRed},
        {"its neighbour hidden", [&] { first->setVisible(false); }, {50, 50}, kBlack},
        {"its parent moved", [&] { group->setPosition(0, 100); }, {100, 150}, kRed},
        {"shown after a move", [&] { first->setVisible(true); }, {50, 150}, kWhite},
        {"faded with its parent",
         [&] {
             group->setPassOpacityOn(true);
             group->setOpacity(128);
         },
         {100, 150},
         {128, 0, 0}},
        {"given to another parent", [&] { scene->addChild(second); }, {100, 50}, kRed},
        {"given another picture", [&] { second->setTexture(picture(20, 20, Color4B(100, 0, 0))); }, {100, 50}, {100, 0, 0}},
    };
    for (const auto& c : changes) {
        step(2);
        c.change();
        step();
        EXPECT_TRUE(shows(c.at, c.color)) << c.what;
    }
}

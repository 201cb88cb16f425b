// The nodes that the game adds to the engine's own: rings, water, flowing lines, emitters, effects from layouts.
#include "engine/base/Format.h"
#include "engine/layout/Layout.h"
#include "game/core/node/CSBAnimation.h"
#include "game/core/node/ParticleManager.h"
#include "game/core/node/SpriteEx.h"
#include "game/core/node/TexturedRing.h"
#include "game/core/node/WaterEffectSprite.h"
#include "tests/support/EngineTest.h"
#include "tests/support/Pictures.h"

namespace varn {

using NodesTest = test::EngineTest;

// The ring has radius 100, 50 segments and a band 16 high, and most of the expected numbers follow
// from these three.
TEST_F(NodesTest, ARingRepeatsItsPicture)
{
    engine::Texture* band = picture(128, 16, {200, 40, 40, 255});
    auto* ring = TexturedRing::create(100.0f, 50u, band);
    ASSERT_NE(ring, nullptr);
    // 51 pairs of an inner and an outer vertex: the first pair is repeated at the end, so that u
    // can run up to its last value there instead of falling back to 0.
    EXPECT_EQ(ring->vertices().size(), 102u);
    // Twice the radius and the band's height: 2 * 100 + 16.
    EXPECT_EQ(ring->contentSize(), engine::Size(216, 216));
    EXPECT_EQ(ring->vertices().back().u, 5) << "628 points hold 128 five times";
    // The middle lies at 216 / 2 = 108 and the inner edge at 100 - 8 = 92 from it, which makes
    // 200.
    EXPECT_EQ(ring->vertices()[0].x, 200) << "the inner edge, right of the middle";
    ring->setPosition(240, 160);
    scene->addChild(ring);
    step();
    // Two points at 100 from the middle, right in the band, and then the middle itself, where the
    // ring must leave the background visible.
    EXPECT_TRUE(shows({340, 160}, {200, 40, 40, 255}));
    EXPECT_TRUE(shows({240, 260}, {200, 40, 40, 255}));
    EXPECT_TRUE(shows({240, 160}, {0, 0, 0, 255}));

    ring->setIsTextureRepeated(false);
    EXPECT_EQ(ring->vertices().back().u, 1);
    ring->setStrokeScale(2);
    // The scale applies to the band and not to the radius: 2 * 100 + 2 * 16.
    EXPECT_EQ(ring->contentSize(), engine::Size(232, 232));
    // Too few segments, no radius and a missing picture each give null instead of a ring that
    // cannot be drawn.
    EXPECT_EQ(TexturedRing::create(100.0f, 3u, band), nullptr);
    EXPECT_EQ(TexturedRing::create(0.0f, 50u, band), nullptr);
    EXPECT_EQ(TexturedRing::create(100.0f, 50u, "missing.png"), nullptr);
}

TEST_F(NodesTest, TheSeaMoves)
{
    auto* sea = WaterEffectSprite::create("map/sea_wave_back.png");
    ASSERT_NE(sea, nullptr);
    sea->setAnchor({0, 0});
    sea->setScale(13);
    scene->addChild(sea);
    step();
    show("sea");
    // Forty colours along one row, 12 points apart. Comparing whole rows catches movement that a
    // single point could miss.
    const auto samples = [this] {
        std::vector<engine::Color4B> colors;
        for (int i = 0; i < 40; ++i) colors.push_back(colorAt(static_cast<float>(i * 12), 160));
        return colors;
    };
    const auto before = samples();
    step(60);
    EXPECT_NE(samples(), before);

    // A step of zero time draws without moving the water. Any difference after the context is
    // replaced would therefore come from what was not restored.
    step(1, 0);
    const auto drawn = samples();
    engine::Director::instance().renderer().setContext(true);
    step(1, 0);
    EXPECT_EQ(samples(), drawn) << "after the drawing context was lost";
}

TEST_F(NodesTest, OffsetsOfAPictureAddUp)
{
    auto* line = SpriteEx::create("common/red_128.png");
    line->setPosition(100, 100);
    scene->addChild(line);
    // Starts at the far end of the texture, so that each smaller u replaces it.
    float least = 1;
    engine::Director::instance().renderer().setRecorder([&](const engine::DrawCall& call) {
        for (const engine::Vertex& vertex : call.vertices) least = std::min(least, vertex.u);
    });
    // The second call must add to the first: the left edge moves from 0 to 0.2. Had it replaced
    // the first, the edge would be at 0.1.
    for (int i = 0; i < 2; ++i) line->setTextureOffset({0.1f, 0});
    step();
    // The recorder refers to a local variable, so it is taken off before that variable goes.
    engine::Director::instance().renderer().setRecorder(nullptr);
    EXPECT_FLOAT_EQ(least, 0.2f);
}

TEST_F(NodesTest, EffectsFromLayoutsPlayAndGo)
{
    const std::string effect = "csd/common/TipsPopup.csb"; // 90 frames
    CSBAnimation animation(effect);
    animation.play(0, false, scene);
    // This call comes while the first one is still running and is ignored altogether, its looping
    // too: after 100 steps the animation has ended as the first call asked.
    animation.play(0, true, scene);
    EXPECT_EQ(scene->childCount(), 1u) << "one at a time";
    step(100);
    EXPECT_FALSE(animation.isRunning());
    animation.play(0, true, scene);
    // 100 steps go past the 90 frames, so only a looping animation still runs here.
    step(100);
    EXPECT_TRUE(animation.isRunning());
    animation.stop();
    EXPECT_EQ(scene->childCount(), 0u);

    auto forgotten = std::make_unique<CSBAnimation>(effect);
    forgotten->play(0, false, scene);
    // reset() lets go of the node without removing it. Destroying the object afterwards leaves the
    // effect in the scene, in contrast to stop() above, which takes it out.
    forgotten->reset();
    forgotten = nullptr;
    step(100);
    EXPECT_EQ(scene->childCount(), 1u) << "what was let go of plays on by itself";
    scene->removeAllChildren();

    int ends = 0;
    auto* once = CSBAnimationUtil::playAniOnce(effect, scene, {100, 100}, true, 1);
    // 90 frames at 60 a second.
    EXPECT_FLOAT_EQ(once->m_duration, 1.5f);
    // The callback may be set after the start, as long as no step has been made. It is called
    // once, although the steps go on past the end.
    once->m_onEndCallback = [&] { ++ends; };
    // Passing false keeps the node after its end, while the one started with true removes itself.
    // That leaves one child.
    CSBAnimationUtil::playAniOnce(effect, scene, false, 2);
    step(100);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(scene->childCount(), 1u) << "the other stays on its last frame";
    // A layout that cannot be loaded and a missing parent both give null.
    EXPECT_EQ(CSBAnimationUtil::playAniOnce("csd/missing.csb", scene, true, 1), nullptr);
    EXPECT_EQ(CSBAnimationUtil::playAnimation(effect, nullptr), nullptr);
}

TEST_F(NodesTest, OnlyWhatALayoutCallsAlwaysMovesByItself)
{
    // The same timeline under three headings: no animation, one with another name, and the one
    // name that keepMoving looks for. Only the last may move the mark.
    for (const auto& [animations, x] : {std::pair{"", 0.f}, {R"("idle":[0,60])", 0.f}, {R"("always":[0,60])", 30.f}}) {
        engine::Node* sign = engine::LayoutLoader::loadBytes(
            engine::format(R"({"root":{"kind":"node","children":[{"kind":"node","name":"mark"}]},
            "timeline":{"length":60,"animations":{%s},"tracks":[{"node":"mark","property":"x","keys":[[0,0],[60,60]]}]}})",
                           animations),
            "sign.csb");
        scene->addChild(sign);
        CSBAnimationUtil::keepMoving(sign);
        // The track sets x to the frame number, so after 90 steps of a loop of 60 frames the mark
        // is at about 90 - 60 = 30. The tolerance of 2 allows for where a frame begins.
        step(90);
        EXPECT_NEAR(sign->childByName("mark")->position().x, x, 2) << animations;
    }
}

TEST_F(NodesTest, EmittersShowTheFrameOfTheirDefinition)
{
    // The picture is registered under the very name that the definition gives as its texture.
    test::addPlain("spark.png", 8, 8, {255, 0, 0, 255});
    write("spark.plist", R"(<plist><dict><key>textureFileName</key><string>spark.png</string><key>maxParticles</key><integer>20</integer>
        <key>particleLifespan</key><real>1</real></dict></plist>)");
    ParticleManager manager;
    ParticleEmitter* first = manager.getParticleEmitter("spark.plist");
    ASSERT_NE(first, nullptr);
    // Each request makes an emitter of its own, so two of the same kind can be in the scene
    // together.
    EXPECT_NE(manager.getParticleEmitter("spark.plist"), first);
    scene->addChild(first);
    // Half a second, less than the lifespan of one second, so particles must be alive.
    step(30);
    EXPECT_GT(first->particleCount(), 0u);
    EXPECT_EQ(manager.getParticleEmitter("missing.plist"), nullptr);
    EXPECT_EQ(ParticleEmitter::Create({}, nullptr), nullptr);
}

} // namespace varn

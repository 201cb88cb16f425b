// Particle systems from their definitions.
#include "engine/node/Particles.h"
#include "tests/support/Damage.h"
#include "tests/support/EngineTest.h"
#include "tests/support/Pictures.h"

using namespace engine;
using ParticlesTest = test::EngineTest;

namespace {

// A jet to the right for two seconds: 200 points long, red at its source and blue at its end.
std::string jet()
{
    // All the variances are 0, so each particle flies the same way and single points of the
    // picture can be checked. Speed 200 over a life of 1 second gives the length.
    const std::pair<const char*, float> values[] = {
        {"maxParticles", 100},
        {"duration", 2},
        {"particleLifespan", 1},
        {"particleLifespanVariance", 0},
        {"angle", 0},
        {"angleVariance", 0},
        {"speed", 200},
        {"speedVariance", 0},
        {"gravityy", 0},
        {"startParticleSize", 10},
        {"startParticleSizeVariance", 0},
        {"finishParticleSize", 50},
        {"finishParticleSizeVariance", 0},
        {"startColorGreen", 0},
        {"startColorBlue", 0},
        {"finishColorRed", 0},
        {"finishColorGreen", 0},
        {"finishColorAlpha", 1},
        {"blendFuncSource", 770},
    };
    std::string text = "<plist><dict>";
    // Whole numbers such as the particle count are written as real values too.
    for (const auto& [key, value] : values) text += std::string("<key>") + key + "</key><real>" + std::to_string(value) + "</real>";
    return text + "</dict></plist>";
}

} // namespace

TEST_F(ParticlesTest, GalleryOfAJetAndAFountain)
{
    write("jet.plist", jet());
    test::addRounded("spark", 32, 32, 16, Color4B(255, 255, 255));
    ParticleSystem* systems[] = {ParticleSystem::create("jet.plist"), ParticleSystem::create()};
    for (ParticleSystem* system : systems) {
        system->setTexture(FrameCache::instance().get("spark")->texture());
        scene->addChild(system);
    }
    ParticleSystem* stream = systems[0];
    stream->setPosition(40, 160);
    systems[1]->setPosition(380, 160);
    // One and a half seconds: longer than a particle lives, so the jet is full, and shorter than
    // it is fed.
    step(90);
    show("particles");
    EXPECT_NEAR(static_cast<double>(stream->particleCount()), 100, 3);
    EXPECT_GT(colorAt(45, 160).r, 140);
    EXPECT_LT(colorAt(45, 160).b, 20);
    EXPECT_GT(colorAt(235, 160).b, 120);
    EXPECT_LT(colorAt(235, 160).r, 50);
    // Near the end a particle is about 48 wide and covers 18 points above the axis. At x = 50 it
    // is only 12 wide, so the same height is empty there.
    EXPECT_GT(colorAt(230, 178).b, 100);
    for (const Vec2& empty : {Vec2(50, 178), Vec2(25, 160), Vec2(275, 160)}) EXPECT_TRUE(shows(empty, {0, 0, 0}));

    // Together 185 frames, over 3 seconds: two of feeding and one for the last particles to die.
    step(95);
    EXPECT_FALSE(stream->isActive());
    // Also after a clean-up, as an effect that is lent again.
    scene->addChild(stream);
    stream->restart();
    // Half a second at 100 particles a second.
    step(30);
    EXPECT_NEAR(static_cast<double>(stream->particleCount()), 50, 2);
}

TEST_F(ParticlesTest, DrawFromTheSharedGeneratorWithoutSeedingIt)
{
    const auto drawAfter = [](long seed, int frames) {
        // Seeds the generator of the whole process. The number drawn at the end then tells how far
        // the system has moved it on.
        srand48(seed);
        ParticleSystem* system = ParticleSystem::create();
        for (int i = 0; i < frames; ++i) system->update(0.1f);
        return lrand48();
    };
    EXPECT_EQ(drawAfter(1, 2), drawAfter(1, 2));
    EXPECT_NE(drawAfter(1, 2), drawAfter(1, 0));
    // Would be equal if the system set a seed of its own.
    EXPECT_NE(drawAfter(1, 2), drawAfter(2, 2));
}

TEST_F(ParticlesTest, MissingAndDamagedDefinitionsDoNoHarm)
{
    EXPECT_EQ(ParticleSystem::create("none.plist"), nullptr);
    test::Damage damaged;
    const std::string good = jet();
    for (int i = 0; i < 600; ++i) {
        write("damaged.plist", damaged(good));
        // A definition that cannot be read gives null, which is passed on as it is; the count
        // below shows that some copies still load.
        scene->addChild(ParticleSystem::create("damaged.plist"));
    }
    EXPECT_GT(scene->childCount(), 0u);
    EXPECT_TRUE(logged("damaged.plist cannot be read"));
    // Lets the systems that did load run with whatever values the damage gave them.
    step(3, 0.05f);
}

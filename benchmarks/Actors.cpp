// What actors cost beyond their sprites: channels, direction look-ups, records and the process registry.
#include "benchmarks/Bench.h"
#include "benchmarks/Stage.h"

#include "engine/base/Format.h"
#include "game/animation/ActorAnimation.h"
#include "game/animation/AnimationDataManager.h"
#include "game/animation/FAnimation.h"
#include "game/core/base/Directions.h"

using namespace engine;
using namespace varn;

namespace {

constexpr size_t kActors = 1000, kParts = 3, kDirections = 16, kSteps = 6;
constexpr int32_t kFlags[kParts] = {PartFlag::body, PartFlag::w1, PartFlag::w2};
constexpr float kFrameTime = 1 / 60.0f;
constexpr size_t kFramesPerStep = 5;
constexpr size_t kDegreesPerFrame = 2;

SpriteFrame* pictures[kParts][kDirections][kSteps];

void addSequence(AnimationDataManager& banks, const std::string& id, Texture* sheet, SpriteFrame* (&steps)[kSteps])
{
    FrameAnimationData& sequence = banks.m_faDatas[id];
    sequence.id = id;
    sequence.frames = kSteps;
    sequence.delay = kFramesPerStep * kFrameTime;
    sequence.image = id + "_%d";
    sequence.derive();
    for (size_t step = 0; step < kSteps; ++step) {
        steps[step] = SpriteFrame::create(sheet, {static_cast<float>(step * 8), 0, 8, 8});
        FrameCache::instance().add(steps[step], format(sequence.imageFile, step));
    }
    banks.m_asaDatas[id] = {id, id, {{PointType::fire1, 4, 4}}, false, {}};
}

void addWalker(AnimationDataManager& banks)
{
    Texture* sheet = Texture::create(Image::fromPixels(64, 64, std::vector<uint8_t>(64 * 64 * 4, 128)).get());
    for (size_t part = 0; part < kParts; ++part) {
        const std::string id = format("walker.part%d", part);
        ActorCompositeAnimationData& composite = banks.m_acaDatas[id];
        composite.flags = kFlags[part];
        composite.items = {{ActorAction::RUN, DirectionMode::Sixteen, AnimationKind::ASA, id + ".run_%d"}};
        composite.derive();
        for (size_t direction = 0; direction < kDirections; ++direction)
            addSequence(banks, format(composite.items[0].format, Directions::valuesOf(DirectionMode::Sixteen)[direction]), sheet,
                        pictures[part][direction]);
        banks.m_aaDatas["walker"].items.push_back({static_cast<int32_t>(part), AnimationKind::ACA, 0, 0, "", id});
    }
}

Vec2 placeOf(size_t actor, size_t frame)
{
    return {static_cast<float>((actor * 37 + frame * 3) % 960), static_cast<float>((actor * 23 + frame * 2) % 640)};
}
size_t angleOf(size_t actor, size_t frame) { return (actor * 11 + frame * kDegreesPerFrame) % 360; }

} // namespace

BENCH(actors, 2.0, "3,000 plain sprites that are moved and given the same pictures by hand")
{
    bench::Stage stage;
    ProcessManager processes;
    AnimationDataManager banks;
    addWalker(banks);

    Node *actorLayer = Node::create(), *spriteLayer = Node::create();
    for (Node* layer : {actorLayer, spriteLayer}) stage.scene().addChild(layer);
    std::vector<ActorAnimation*> actors;
    std::vector<Sprite*> sprites;
    for (size_t i = 0; i < kActors; ++i) {
        actorLayer->addChild(actors.emplace_back(ActorAnimation::create("walker")));
        actors.back()->doAction(ActorAction::RUN);
    }
    for (size_t i = 0; i < kActors * kParts; ++i) spriteLayer->addChild(sprites.emplace_back(Sprite::create()));

    const auto moveActors = [&](size_t frame) {
        for (size_t i = 0; i < kActors; ++i) {
            const auto angle = static_cast<float>(angleOf(i, frame));
            actors[i]->setPosition(placeOf(i, frame));
            actors[i]->doFullyTurn(angle, angle, angle);
        }
        processes.process(kFrameTime);
    };
    const auto moveSprites = [&](size_t frame) {
        for (size_t i = 0; i < kActors; ++i) {
            const size_t direction = (angleOf(i, frame) * kDirections + 180) / 360 % kDirections;
            for (size_t part = 0; part < kParts; ++part) {
                sprites[i * kParts + part]->setPosition(placeOf(i, frame));
                sprites[i * kParts + part]->setSpriteFrame(pictures[part][direction][(frame / kFramesPerStep + i) % kSteps]);
            }
        }
    };
    const auto frameOf = [&](Node* layer, const auto& move, size_t frame) {
        for (Node* each : {actorLayer, spriteLayer}) each->setVisible(each == layer);
        const double start = bench::cpuTime();
        move(frame);
        return bench::cpuTime() - start + stage.draw();
    };

    // They have been walking for a while, and not in step.
    size_t ours = 0, theirs = 0;
    for (size_t i = 0; i < kActors; ++i)
        for (FAnimation* part : actors[i]->getFAnimations())
            for (size_t ahead = 0; ahead < i % (kSteps * kFramesPerStep); ++ahead) part->process(kFrameTime);
    for (; ours < 360 / kDegreesPerFrame; ++ours) moveActors(ours);
    return bench::ratioOfTimes(
        [&] { return frameOf(actorLayer, moveActors, ++ours); }, [&] { return frameOf(spriteLayer, moveSprites, ++theirs); }, 60);
}

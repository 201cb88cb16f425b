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
constexpr size_t kFramesPerStep = 5, kFramesPerRound = kSteps * kFramesPerStep;
constexpr size_t kFullTurn = 360, kDegreesPerFrame = 2;

SpriteFrame* pictures[kParts][kDirections][kSteps];

// All walk, turn and step alike, each from a start of its own.
struct Walker {
    size_t number;

    Vec2 place(size_t frame) const
    {
        return {static_cast<float>((number * 37 + frame * 3) % 960), static_cast<float>((number * 23 + frame * 2) % 640)};
    }
    size_t degrees(size_t frame) const { return (number * 11 + frame * kDegreesPerFrame) % kFullTurn; }
    size_t nearestDirection(size_t frame) const { return (degrees(frame) * kDirections + kFullTurn / 2) / kFullTurn % kDirections; }
    size_t step(size_t frame) const { return (frame / kFramesPerStep + number) % kSteps; }
};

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

} // namespace

BENCH(actors, 2.5, "3,000 plain sprites that are moved and given the same pictures by hand")
{
    bench::Stage stage;
    ProcessManager processes;
    AnimationDataManager banks;
    addWalker(banks);

    Node *actorLayer = Node::create(), *spriteLayer = Node::create();
    for (Node* layer : {actorLayer, spriteLayer}) stage.scene().addChild(layer);
    std::vector<ActorAnimation*> actors(kActors);
    for (ActorAnimation*& actor : actors) {
        actorLayer->addChild(actor = ActorAnimation::create("walker"));
        actor->doAction(ActorAction::RUN);
    }
    std::vector<std::array<Sprite*, kParts>> figures(kActors);
    for (auto& figure : figures)
        for (Sprite*& part : figure) spriteLayer->addChild(part = Sprite::create());

    const auto moveActors = [&](size_t frame) {
        for (size_t i = 0; i < kActors; ++i) {
            const auto angle = static_cast<float>(Walker{i}.degrees(frame));
            actors[i]->setPosition(Walker{i}.place(frame));
            actors[i]->doFullyTurn(angle, angle, angle);
        }
        processes.process(kFrameTime);
    };
    const auto moveSprites = [&](size_t frame) {
        for (size_t i = 0; i < kActors; ++i) {
            const Walker walker{i};
            const size_t direction = walker.nearestDirection(frame), step = walker.step(frame);
            for (size_t part = 0; part < kParts; ++part) {
                figures[i][part]->setPosition(walker.place(frame));
                figures[i][part]->setSpriteFrame(pictures[part][direction][step]);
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
            for (size_t ahead = 0; ahead < i % kFramesPerRound; ++ahead) part->process(kFrameTime);
    for (; ours < kFullTurn / kDegreesPerFrame; ++ours) moveActors(ours);
    return bench::ratioOfTimes(
        [&] { return frameOf(actorLayer, moveActors, ++ours); }, [&] { return frameOf(spriteLayer, moveSprites, ++theirs); }, 60);
}

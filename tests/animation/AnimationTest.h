// The 2D layer with a process registry and empty banks, which a test fills with the records that it needs.
#pragma once

#include "engine/base/Format.h"
#include "game/animation/AnimationDataManager.h"
#include "game/animation/FAnimation.h"
#include "game/core/base/Directions.h"
#include "tests/support/EngineTest.h"

namespace varn {

class AnimationTest : public test::EngineTest {
protected:
    static constexpr float kDelay = 0.125f;

    void addPicture(const std::string& name)
    {
        auto* frame = engine::SpriteFrame::create(picture(2, 2, {255, 255, 255, 255}), {0, 0, 2, 2});
        frame->setName(name);
        engine::FrameCache::instance().add(frame, name);
    }
    // Of the pictures "ID/0.png" and on.
    FrameAnimationData& addSequence(const std::string& id, int frames = 3)
    {
        FrameAnimationData& record = banks.m_faDatas[id];
        record.id = id;
        record.frames = frames;
        record.delay = kDelay;
        record.image = id + "/%d";
        record.derive();
        for (int i = 0; i < frames; ++i) addPicture(engine::format(record.imageFile, i));
        return record;
    }
    // And a sequence of the same id.
    void addSingle(const std::string& id, std::vector<BindPointData> points)
    {
        ActorSingleAnimationData& record = banks.m_asaDatas[id];
        record.id = record.faId = addSequence(id).id;
        record.points = std::move(points);
        record.derive();
    }
    // In eight directions, of the singles "ID_ACTION_DIRECTION".
    void addComposite(const std::string& id, int32_t flags, const std::vector<int32_t>& actions,
                      const std::vector<BindPointData>& points = {})
    {
        ActorCompositeAnimationData& record = banks.m_acaDatas[id];
        record.id = id;
        record.flags = flags;
        for (int32_t action : actions) {
            record.items.push_back({action, DirectionMode::Eight, AnimationKind::ASA, engine::format("%s_%d_%%d", id, action)});
            for (int32_t value : Directions::valuesOf(DirectionMode::Eight))
                addSingle(engine::format(record.items.back().format, value), points);
        }
        record.derive();
    }
    // Each part is named like its record.
    ActorAnimationData& addActor(const std::string& id, const std::vector<std::pair<int32_t, std::string>>& parts)
    {
        ActorAnimationData& record = banks.m_aaDatas[id];
        record.id = id;
        for (const auto& [kind, name] : parts) record.items.push_back({static_cast<int32_t>(record.items.size()), kind, 0, 0, name, name});
        return record;
    }

    // One picture further each time; what was let go of is gone afterwards.
    void advance(int pictures = 1)
    {
        for (int i = 0; i < pictures; ++i) {
            processes.process(kDelay);
            engine::drainAutoreleasePool();
        }
    }
    // The picture's name without its ending.
    static std::string shown(const engine::Sprite* sprite)
    {
        const std::string name = sprite->spriteFrame() ? sprite->spriteFrame()->name() : "";
        return name.substr(0, name.rfind('.'));
    }
    template <class T>
    T* staged(T* node)
    {
        scene->addChild(node);
        return node;
    }

    ProcessManager processes;
    AnimationDataManager banks;
};

} // namespace varn

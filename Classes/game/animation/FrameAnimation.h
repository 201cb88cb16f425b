// The editor's preview of a sequence that is in no bank yet: it plays its own copy of the record, by the engine's actions.
#pragma once

#include "engine/node/Sprite.h"
#include "game/animation/AnimationData.h"

namespace varn {

class FrameAnimation : public engine::Sprite {
public:
    static FrameAnimation* create(const FrameAnimationData& data);

    // 0 loops: without end. Otherwise it removes itself after the last.
    void play(unsigned loops);
    // Plays anew, as often as before. False, and nothing happens, when the record is the same.
    bool setData(const FrameAnimationData& data);
    float duration() const { return m_duration; }

private:
    void logMissingFrames() const;

    FrameAnimationData m_data;
    unsigned m_loops = 0;
    float m_duration = 0;
};

} // namespace varn

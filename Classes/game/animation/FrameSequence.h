// The pictures of a sequence's record, looked up and ready to be shown. All who play the record at the same time share
// one; when the last lets go, so do the pictures, and their sheet may be unloaded. Where pictures were missing, who plays
// the record later gets those that have come since.
#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"

#include <optional>

namespace varn {

struct FrameAnimationData;

class FrameSequence : public engine::Object {
public:
    using Frames = std::vector<engine::RefPtr<engine::SpriteFrame>>;

    // Of the blank record for an unknown id. Null when even that one, or the blank picture, is needed and missing.
    static engine::RefPtr<FrameSequence> of(const std::string& faId);
    // In the order of playing, without those that are missing.
    static Frames framesOf(const FrameAnimationData& record);
    // By a row of ConfBattleBlendFunc.
    static std::optional<engine::BlendFunction> blendNamed(const std::string& name);

    const FrameAnimationData& record;
    const Frames frames; // never empty
    const bool isWhole;  // none was missing
    const std::optional<engine::BlendFunction> blend;

private:
    FrameSequence(const FrameAnimationData& data, Frames pictures, bool whole);
};

} // namespace varn

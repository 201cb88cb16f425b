// A sprite whose picture can be moved inside it: a line that flows along a path.
#pragma once

#include "engine/node/Sprite.h"

namespace varn {

class SpriteEx : public engine::Sprite {
public:
    ENGINE_CREATE(SpriteEx)
    // In parts of the texture; offsets add up.
    void setTextureOffset(const engine::Vec2& offset) { shiftTexture(offset.x, offset.y); }

protected:
    engine::Node* newInstance() const override { return new SpriteEx(); }
};

} // namespace varn

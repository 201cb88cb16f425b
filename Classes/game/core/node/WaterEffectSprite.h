// The moving sea below city and battle maps.
#pragma once

#include "engine/node/Sprite.h"

namespace varn {

class WaterEffectSprite : public engine::Sprite {
public:
    ENGINE_CREATE(WaterEffectSprite)
    using Sprite::init;
    bool init(engine::Texture* texture, const engine::Rect& rect) override;
    void initGLProgram();

protected:
    engine::Node* newInstance() const override { return new WaterEffectSprite(); }
};

} // namespace varn

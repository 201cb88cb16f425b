/*
 * Draws a sprite with the ocean shader pair, feeding it one tile texture and fixed scale, rate and
 * speed values. The ordinary sprite is set up first and the program attached to it afterwards.
 */
#include "game/core/node/WaterEffectSprite.h"

#include "engine/render/Program.h"

namespace varn {

namespace {

constexpr const char* kTile = "map/sea_wave_back.png";

} // namespace

bool WaterEffectSprite::init(engine::Texture* texture, const engine::Rect& rect)
{
    if (!Sprite::init(texture, rect)) return false;
    initGLProgram();
    return true;
}

// The engine builds it again after a lost drawing context, and gives it the time.
void WaterEffectSprite::initGLProgram()
{
    auto* state = engine::ProgramState::create(engine::Program::createFromFiles("shader/ocean.vsh", "shader/ocean.fsh"));
    // Without a program state the sprite keeps the one it has, and init still succeeds.
    if (!state) return;
    engine::Texture* tile = engine::TextureCache::instance().add(kTile);
    state->setTexture("u_back_tex", tile);
    state->setTexture("u_wave_tex", tile);
    state->setVec2("u_scale1", {10, 24});
    state->setVec2("u_scale2", {0.03f, 0.07f});
    state->setVec2("u_rate", {0.3f, 0.8f});
    state->setVec4("u_speed", {-0.01f, -0.01f, -0.02f, 0.1f});
    setProgramState(state);
}

} // namespace varn

/*
 * Offers the sprite with the movable picture to scripts, which create it from a file name and
 * shift its texture.
 */
#include "game/core/node/SpriteEx.h"

#include "engine/script/Binder.h"

namespace varn {

static const auto spriteBinding =
    engine::ScriptClass<SpriteEx>("varn", "varn.SpriteEx")
        .base<engine::Sprite>()
        .constructor<>()
        .fn<[](const std::string& file) { return SpriteEx::create(file); }>("create")
        .fn<&SpriteEx::setTextureOffset>("setTextureOffset");

} // namespace varn

// What the tables' helpers ask of the player's skins, whose model defines it.
#pragma once

#include <cstdint>

namespace varn {

// The number of a unit's head image in a skin.
int32_t iconOfActor(int32_t actorSn, int32_t skinLogicId);

} // namespace varn

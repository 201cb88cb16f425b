// The league's help with what its members build and research.
#pragma once

#include "server/Reply.h"

namespace server {

// What the others have done by now for a player's works: these end sooner, maybe before he comes back.
void receiveHelp(World& world, const saved::Player& player);

} // namespace server

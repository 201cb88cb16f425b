// A base as somebody else sees it, who visits it or scouts it. A neighbour needs his base first: see withBase().
#pragma once

#include "server/battle/BattleInput.h"

#include <world.pb.h>

namespace server {

msg::SCViewFortress visitOf(World& world, const saved::Player& owner);
// With the scout's own squads, and in the stores what a battle with these spoils puts at stake. A target that is not
// among the world's players is shown as a garrison.
msg::SCViewFortress scoutingOf(World& world, const saved::Player& scout, const saved::Player& target, Spoils spoils);

} // namespace server

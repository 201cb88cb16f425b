// What a player has strengthened at the moment. Null or 0 for what isn't.
#pragma once

#include "server/Reply.h"

#include <kept/power_up.pb.h>

namespace varn::msg {
class SCBuildingCommonDefence;
class SCBuildingWeaponCommand;
} // namespace varn::msg

namespace server {

const saved::PowerUp* powerUpOfTower(const World& world, const saved::Player& player, int64_t tower);
// The row that fights for that level of a skill: its strengthened form, or itself.
int poweredSkill(World& world, const saved::Player& player, int skill);

// Into the building's own message.
void describePowerUps(const World& world, const saved::Player& player, msg::SCBuildingWeaponCommand& command);
void describePowerUp(const World& world, const saved::Player& player, msg::SCBuildingCommonDefence& tower);

} // namespace server

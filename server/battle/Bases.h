// Bases that nobody has built: for missions, for the world's garrisons, for players that the server makes up. One has
// what a headquarters of its level allows, laid out as a player would: stores and heavy guns around the headquarters,
// behind rings of walls; mines and pumps outside; gun towers and patrols round it all, and squads in the yards.
#pragma once

#include "server/City.h"

namespace server {

constexpr int kStrongestBase = 10;

// Into a player without buildings; his research and stocks are set to match. The same level and seed give the same base.
void buildBase(World& world, saved::Player& player, int level, uint32_t seed);
// The same for somebody who lives in it: with a smelter and a coast, and without trees.
void buildHome(World& world, saved::Player& player, int level);
// Adds what his headquarters and his dock allow and he lacks, but for walls.
void completeBase(World& world, saved::Player& player);
// For a battle at sea: a base close to the shore, guns on the beach, ships before it.
void buildHarbour(World& world, saved::Player& player, int level, uint32_t seed);
// Of its guns only the gun towers stay.
void disarm(World& world, saved::Player& player);
// Somebody to build them for, who is not among the world's players.
saved::Player makeEnemy(const std::string& name, int level);

} // namespace server

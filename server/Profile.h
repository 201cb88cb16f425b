// What a player's card says of him, and his VIP standing, as the other features ask for them.
#pragma once

#include "server/Reply.h"

namespace server {

// Before the game gets his record at a login: the day's VIP points, the time that is left, and their bonuses.
void welcomeVip(World& world, saved::Player& player);
// Likewise: his combat power, his most medals and his rank.
void updateCard(World& world, saved::Player& player);
// By his buildings. It never falls.
int combatPowerOf(World& world, const saved::Player& player);
// His place in the ranking of honour, among those of his game server.
int medalRankOf(World& world, const saved::Player& player);

} // namespace server

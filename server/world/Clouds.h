// What a player finds on his map when a cloud goes.
#pragma once

#include "server/world/Places.h"

namespace server {

bool hasOpened(const saved::Player& player, int cloud);
// Lays out the places under it, and answers them. No game is told.
std::vector<Place*> openCloud(World& world, saved::Player& player, int cloud);

} // namespace server

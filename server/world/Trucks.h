// What a player's places bring in comes to his city, and waits there until he unloads it: on a truck, or from a subject
// with a plane. A place has one at a time for each currency, and later loads are added to it.
#pragma once

#include "server/world/Places.h"

namespace server {

// What a place brings him in so much time. It grows with his headquarters.
int64_t outputOf(World& world, const saved::Player& player, int64_t milliseconds);
void sendTruck(Client& client, saved::Player& player, const Place& from, int currency, int64_t amount);
// How often a place's "collectLeftTimeStamp" has passed, which is moved on to its next time. The first call only starts it.
int roundsDone(World& world, Place& place, int64_t round);

} // namespace server

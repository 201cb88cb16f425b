// The other players: a few dozen that the server makes up, so that one player alone finds rankings, places on the map,
// leagues and opponents. They belong to no account and are at home on every game server.
#pragma once

#include "server/Reply.h"

#include <vector>

namespace server {

bool isNeighbour(const saved::Player& player);
// From the weakest to the strongest.
std::vector<saved::Player*> neighbours(World& world);
// Everybody with a name whom a player of that game server can meet, himself too.
std::vector<saved::Player*> playersOn(World& world, int serverId);
// By the name that he has or had: a former one stays his. Null when there is nobody.
saved::Player* playerCalled(World& world, int serverId, const std::string& name);
// A neighbour's base is built when somebody first needs it, and earns from then on. Of others who are away, what was due is finished.
saved::Player& withBase(World& world, saved::Player& player);
// Also of a neighbour without his base.
int headquartersOf(World& world, const saved::Player& player);

// Into a world that has none yet.
void settleNeighbours(World& world);

} // namespace server

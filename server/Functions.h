// The features that open with a level of the headquarters, by their rows of ConfGameFunc.
#pragma once

#include "server/Neighbours.h"

namespace server {

enum class GameFunction { ClassicArena = 7001, Shop = 8001, DailyTasks = 9001, Ladder = 10001 };

inline bool isOpen(World& world, const saved::Player& player, GameFunction function)
{
    return headquartersOf(world, player) >= world.tables.number("ConfGameFunc", static_cast<int>(function), "level");
}

// False, and he is told, while his headquarters is too low for it.
inline bool mayUse(Client& client, GameFunction function)
{
    if (isOpen(client.world, *client.player(), function)) return true;
    client.refuse("The headquarters' level is too low.");
    return false;
}

} // namespace server

// What achievements count. Most of it is read off the player; a deed that leaves no trace is reported by its feature.
#pragma once

#include "server/Reply.h"

namespace server {

// "achievementType" of a row.
enum class Feat { Headquarters = 1, Level, Buildings, Walls, Troops, MissionStars, SuppliesOpened, ItemsSold };

void countFeat(Client& client, saved::Player& player, Feat feat, int64_t times);

} // namespace server

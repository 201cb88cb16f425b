// What a player can fight without another player: ten bases of rising strength, waves against his own, a boss, a harbour.
#pragma once

#include "server/Reply.h"

namespace server {

// "targetType" of CSBattleInfo for a base of the missions; "targetId" is its number.
constexpr int kMissionTarget = 2;

void attackMission(Client& client, saved::Player& player, int64_t number);
// Those that he has won with missions.
void sendSkins(Client& client, const saved::Player& player);

} // namespace server

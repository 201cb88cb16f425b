// Levels, stars, activated units and military technologies, as the other features ask for them.
#pragma once

#include "server/Reply.h"

namespace varn::msg {
class SCBattleResult;
class SCBuildingResearchAgency;
} // namespace varn::msg

namespace server {

// In percent.
struct Strength {
    int hitPoints = 0;
    int damage = 0;
};

// The level that he has of the technology to which that row belongs, the first one at least; 0 for what is no technology.
int researchedLevelOf(Tables& tables, const saved::Player& player, int row);
int starsOf(const saved::Player& player, int category);
// Also true for what needs no activation.
bool isActivated(Tables& tables, const saved::Player& player, int actor);
Strength unitStrength(Tables& tables, const saved::Player& player, int category);
Strength buildingStrength(Tables& tables, const saved::Player& player, int type);
void describeResearch(Tables& tables, const saved::Player& player, msg::SCBuildingResearchAgency& agency);
// What research lives on: a victory brings it, by its stars.
void payResearchSpoils(Client& client, int stars, msg::SCBattleResult& result);

} // namespace server

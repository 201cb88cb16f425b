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
// What a military technology adds, in percent.
namespace Military {
enum { GoldOutput = 1, SteelOutput = 2, BuildingDamage = 3, UnitHitPoints = 4, UnitDamage = 5, BuildingHitPoints = 6 };
}
int militaryPercent(Tables& tables, const saved::Player& player, int type);
// Also true for what needs no activation.
bool isActivated(Tables& tables, const saved::Player& player, int actor);
Strength unitStrength(Tables& tables, const saved::Player& player, int category);
// The stars that a tower has by its level, as a row of ConfBuildStarLevel; 0 without any.
int towerStarsOf(Tables& tables, int conf);
Strength buildingStrength(Tables& tables, const saved::Player& player, int conf);
void describeResearch(Tables& tables, const saved::Player& player, msg::SCBuildingResearchAgency& agency);
// What research lives on: a victory brings it, by its stars.
void payResearchSpoils(Client& client, int stars, msg::SCBattleResult& result);

} // namespace server

// A battle that counts: the attacker loses who falls and takes the loot, a defender who is a player is plundered, and both
// get their medals and reports.
#pragma once

#include "server/Purse.h"
#include "server/world/Reports.h"

namespace varn::msg {
class SCBattleInfo;
class SCDestoryedBuildings;
} // namespace varn::msg

namespace server {

struct Fight {
    Occasion occasion;
    int place = 0;            // on the attacker's map
    Consequences spoils = {}; // what else a victory brings; the report lists what it pays
};

bool beginFight(Client& client, const msg::SCBattleInfo& battle, Fight fight);
// One of the neighbours on his map attacks his base, if there is one. Nobody sees that battle, only what it has destroyed.
msg::SCDestoryedBuildings raid(World& world, saved::Player& player, int64_t date);
// The same before he enters, if he has been away for long.
msg::SCDestoryedBuildings raidWhileAway(World& world, saved::Player& player);

// The pairs of columns of ConfAttackCost.
enum class Fare { Attack, AfterMarch, Conquest };
Price priceOf(World& world, const saved::Player& attacker, Fare fare);
// He needs troops before he pays; the game is told when he has none.
bool hasTroops(Client& client, const saved::Player& player);

} // namespace server

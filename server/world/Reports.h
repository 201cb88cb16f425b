// What a fight on the world map leaves of itself: medals that change hands, and a report for either side. A lord is reported too.
#pragma once

#include "server/battle/Battles.h"
#include "server/world/Places.h"

namespace varn::msg {
class DBattleReport;
class SCBattleInfo;
class SCBattleResult;
} // namespace varn::msg

namespace server {

// "subType" of a report.
enum class Occasion { Raid = 1, Conquest = 2, Revenge = 3, Revolt = 4, Subjugation = 9, Tribute = 10 };

// A fight that is over, as the attacker saw it.
struct Chronicle {
    const msg::SCBattleInfo& battle;
    const Outcome& outcome;
    Occasion occasion;
    int place; // on the attacker's map; 0 for none
    int64_t date;
    bool recorded; // a game has fought it, and will send its record
};

// Each answers how that side's medals have changed. His game is told, if he is in one.
int reportAttack(World& world, saved::Player& attacker, const Chronicle& fight, const msg::SCBattleResult& result);
int reportDefence(World& world, saved::Player& defender, const Chronicle& fight);

// Who lives there is the player's lord from now on.
void reportLord(World& world, saved::Player& subject, const Place& city);
// What a lord takes of gold that the player collects. A report sums it up for each round.
int lordsPercent(const saved::Player& subject, int currency);
int64_t payLord(World& world, saved::Player& subject, int currency, int64_t collected);

// Null for one that he does not have.
msg::DBattleReport* findReport(saved::Player& player, int64_t id);
// After it has been changed.
void tellReport(Client& client, const msg::DBattleReport& report);
void tellReports(Client& client, saved::Player& player);

} // namespace server

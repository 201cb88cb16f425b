// A battle from its input to its result. The game fights it and reports what is left of everybody; the server checks
// that against the input, works out the outcome by itself, and hands it to whoever began the battle.
#pragma once

#include "server/battle/BattleInput.h"

#include <functional>
#include <map>

namespace varn::msg {
class CSBattleResult;
class SCBattleInfo;
class SCBattleResult;
} // namespace varn::msg

namespace server {

// As the player sees it: in a WaveBattle he is the defender.
struct Outcome {
    bool won = false;
    int stars = 0;
    int percent = 0; // destroyed of the base or the boss
    int64_t bossDamage = 0;
    std::string message;         // why it ended so, where that is not plain
    std::map<int, int64_t> loot; // by currency: what lay in the destroyed buildings

    struct Fallen {
        int64_t home; // the attacker's building; 0 for a lent unit and for raiders
        int actor;
    };
    std::vector<Fallen> fallen;
};

// What a battle changes. The result is filled in and goes to the game afterwards; this may add to it.
using Consequences = std::function<void(Client& client, saved::Player& player, const Outcome& outcome, msg::SCBattleResult& result)>;

constexpr const char* kNoTroops = "You have no troops. Train some in an assembly yard.";

// Sends the input; a battle that was still running has no result any more. An attack without troops is refused. One
// without consequences is a drill, and counts for nothing.
bool beginBattle(Client& client, const msg::SCBattleInfo& battle, Consequences consequences = {});
// Answers the game's report. One that cannot be true loses the battle and has no consequences.
void endBattle(Client& client, saved::Player& player, const msg::CSBattleResult& report);

// The usual consequences. Loot grows with the stars, and all but diamonds and arena coins with the player's VIP level.
void takeLosses(Client& client, saved::Player& player, const Outcome& outcome);
void payLoot(Client& client, const Outcome& outcome, msg::SCBattleResult& result);
void payReward(Client& client, int currency, int64_t amount, msg::SCBattleResult& result);
void payItems(Client& client, int item, int count, msg::SCBattleResult& result);
// The other end of payLoot, when the defender is a player.
void plunder(World& world, saved::Player& defender, const Outcome& outcome);

} // namespace server

// What a player's statues, his VIP level and his research give him. It is reckoned whenever one of them changes, and kept with him.
#pragma once

#include "server/Reply.h"

namespace server {

constexpr int kStatueBonus = 1, kPlayerBonus = 2, kResearchBonus = 3; // who grants it; the game reads the last off the technology

// Rows of ConfEffectType. Those in the first group count in percent, the others as they stand.
namespace Effect {
enum {
    GoldOutput = 1001,
    OilOutput = 2001,
    SteelOutput = 3001,
    AllOutput = 4001, // but for power, which only VIPs get more of
    BuildingDamage = 5001,
    BuildingHitPoints = 6001,
    Loot = 8001,
    PowerOutput = 9001,
    UnitHitPoints = 13001,
    UnitDamage = 14001,

    CommandPoints = 7001,
    MoreStatues = 15001,
    FreeBuildingSeconds = 22001,
    FreeResearchSeconds = 22002,
};
} // namespace Effect

// The sum for an effect, in its own measure, with what every player has.
int bonusOf(const saved::Player& player, int effect);
// In percent.
int outputBonusOf(const saved::Player& player, int currency);

// They have changed at that time.
void reckonBonuses(World& world, saved::Player& player, int64_t since);
inline void reckonBonuses(World& world, saved::Player& player) { reckonBonuses(world, player, world.now()); }
// The same, and the game is told.
void renewBonuses(Client& client, saved::Player& player);
void sendBonuses(Client& client, const saved::Player& player);

} // namespace server

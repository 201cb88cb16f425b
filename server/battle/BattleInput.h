// Puts the input of a battle together from what the two sides really have:
//
//     msg::SCBattleInfo battle = newBattle(world, CityBattle);
//     addAttacker(world, battle, player);
//     addDefender(world, battle, enemy, Spoils::AtStake);
//
// Battles.h takes it from there.
#pragma once

#include "server/City.h"

#include <battle.pb.h>

namespace server {

enum BattleType { CityBattle = 1, ArenaBattle = 4, WaveBattle = 7, BossBattle = 8, SeaBattle = 13 };
enum class Spoils { None, AtStake };

constexpr const char* kActors = "ConfActor";
// Cells along each side of a battle's map.
constexpr int kBattleSide = 58;
// At sea the water ends before this row, and the beach begins.
constexpr int kShore = 24;

// Any type but those above is fought like an attack on a city.
msg::SCBattleInfo newBattle(World& world, int type);

// His squads, at sea his ships too, with their skins and heroes; his skills and his super weapon.
void addAttacker(World& world, msg::SCBattleInfo& battle, const saved::Player& attacker);
// Units that are nobody's own: they fight for the attacker, and their loss costs him nothing.
void lendTroop(World& world, msg::SCBattleInfo& battle, int actor, int count);
// His buildings, guards and heroes. What can be taken from him lies in the buildings that store it.
void addDefender(World& world, msg::SCBattleInfo& battle, const saved::Player& defender, Spoils spoils);

// An attack on a city, with both its sides.
msg::SCBattleInfo attackOn(World& world, const saved::Player& attacker, const saved::Player& defender, Spoils spoils);

// The attackers of a WaveBattle and the defender of a BossBattle, from level 1 on.
void addWaves(World& world, msg::SCBattleInfo& battle, int level);
void addBoss(World& world, msg::SCBattleInfo& battle, int level, int64_t bestDamage);

// What the squad there consists of. Who is still in training comes too late for a battle, but is shown.
int unitOf(const saved::Building& home);
// One for each kind of unit that has any.
std::vector<msg::DBattleSkin> wornSkins(const saved::Player& owner);

// The row of a kind of unit at that level, or at its highest.
int actorOf(Tables& tables, int category, int level);

} // namespace server

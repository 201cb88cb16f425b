// The kinds of battle, and the numbers that a battle's input shares with the server.
#pragma once

#include <cstdint>

namespace varn {

// "battleType" of the input. Whether a type is fought at sea is told by BattleUtils::IsSeaFightType.
namespace BattleType {
enum : int32_t { City = 1, Arena = 4, NpcAttack = 7, Boss = 8, OreMine = 12, Sea = 13, SeaExercise = 14 };
} // namespace BattleType

// Who makes the battle that is shown: the simulation, or a record.
enum class EBattleType { None = 0, Client = 2, Replay = 3 };

// "subtype" of an entry among the input's buildings: the table that its sn belongs to.
namespace BuildingSubtype {
enum : int32_t { Building = 1, Decoration = 2, SceneObject = 3, Special = 4 };
} // namespace BuildingSubtype

// What can be taken from the defender's buildings.
namespace LootType {
enum : int32_t { Gold = 3, Oil = 4, Steel = 5, Crystal = 6, CrystalReward = 103, Ore = 118 };
} // namespace LootType

// "skillType" of a player's skill.
namespace SkillType {
enum : int32_t { Bomb = 1, Mass = 2, AirBomb = 3, Cure = 4, Strengthen = 5, Emp = 6, Particle = 7, Mobilize = 8, Nuke = 9, Common = 100 };
} // namespace SkillType

// "attackMode" of a weapon. Beam and Arc are both drawn as a beam; nothing is seen to fly of an instant one.
namespace AttackMode {
enum : int32_t { Projectile = 1, Beam = 2, Instant = 3, Arc = 4 };
} // namespace AttackMode

} // namespace varn

// The numbers that say what a unit of a battle is, what it does and what hurts it. Tables, messages and records
// share them.
#pragma once

#include "game/model/Types.h"

namespace varn {

namespace UnitType {
enum : int32_t {
    Infantry = 1,
    Vehicle = 2,
    Building = 3,
    Wall = 4,
    Mine = 5,
    Aircraft = 6,
    SceneObject = 8,
    Decoration = 9,
    Ship = 10,
    Carrier = 11,
    CarrierPlane = 12,
    Submarine = 13,
    Amphibian = 14,
    // Asked for by the row's key; the row tells the type. An actor of an unknown armour keeps its own.
    BuildingRequest = 101,
    ActorRequest = 102,
    BossBody = 201,
    BossWeapon = 202,
    SuperVehicle = 1002,
    SuperAircraft = 1003,
    SuperShip = 1008,
    SuperSubmarine = 1009,
    // They fight, but nothing aims at them and no result counts them.
    Phantom = 3000,
    PhantomSecond = 3001,
    PhantomThird = 3002,
    SuperWeaponRequest = 9999,
};
} // namespace UnitType

// What a weapon or an effect can reach.
namespace TargetMask {
enum : int32_t { Infantry = 1, Buildings = 2, Air = 4, Bullets = 8, Vehicles = 16, Mines = 32, Sea = 64 };
} // namespace TargetMask

// The bit that reaches troops of this type; 0 for everything that is no troop.
constexpr int32_t troopMaskOf(int32_t unitType)
{
    switch (unitType) {
    case UnitType::Infantry: return TargetMask::Infantry;
    case UnitType::Vehicle:
    case UnitType::SuperVehicle: return TargetMask::Vehicles;
    case UnitType::Aircraft:
    case UnitType::SuperAircraft: return TargetMask::Air;
    case UnitType::Ship:
    case UnitType::Carrier:
    case UnitType::Submarine:
    case UnitType::Amphibian:
    case UnitType::SuperShip:
    case UnitType::SuperSubmarine: return TargetMask::Sea;
    default: return 0;
    }
}
constexpr bool isTroopType(int32_t unitType) { return troopMaskOf(unitType) != 0; }
constexpr bool isAirType(int32_t unitType) { return troopMaskOf(unitType) == TargetMask::Air || unitType == UnitType::CarrierPlane; }
constexpr bool isPhantomType(int32_t unitType) { return unitType >= UnitType::Phantom && unitType <= UnitType::PhantomThird; }

// "aiTypeAtk" and "aiTypeDef": the behaviour tree of a unit.
namespace AiType {
enum : int32_t {
    MoveAtker = 1,
    MoveDefer = 2,
    Doctor = 3,
    Tower = 4,
    Wall = 5,
    Mine = 6,
    AtkPlane = 7,
    DefPlane = 8,
    SeaAtker = 9,
    SeaDefer = 10,
    CarrierAtk = 11,
    CarrierDef = 12,
    CarrierPlane = 13,
};
} // namespace AiType

// Groups beside the three that the player commands.
namespace UnitGroup {
enum : int32_t { All = -1, CarrierPlanes = -99, Summoned = -100 };
} // namespace UnitGroup

enum class EFightUnitActionStatus : int32_t {
    None = -1,
    Appear = 0,
    Wait = 1,
    Move = 2,
    Attack = 3,
    Cure = 4,
    MoveAttack = 5,
    KeepWatch = 6,
    Retreated = 7,
    Active = 8,
    Immobilize = 9,
    Bomb = 10,
    Die = 11,
    InTransform = 100,
};

// Where the path that a unit has asked for leads.
enum class PathKind : int32_t { None, AttackTarget, CureTarget, Patrol, Retreat, Mass, Unit, NoRequest };

enum class PlaneState : int32_t { Stopped, Loading, Standby, TakingOff, Attacking, AttackMove, Returning, ReturnPath, Landing };

// With it goes a parameter: for a skill the row of its effect, for an effect its type.
enum class DamageSource : int32_t { OverTime = 0, Weapon = 1, Skill = 2, Effect = 4 };

// "targetType" of SCBattleTargetChanged.
enum class TargetKind : int32_t { Attack = 1, Cure = 2 };

// Whom an effect on an area reaches. These sides are fixed, whoever causes the effect.
namespace RangeSide {
enum : int32_t { Both = 0, Attackers = 1, Defenders = 999 };
} // namespace RangeSide

// "aoeType": any other gives everybody the whole damage.
namespace AoeType {
enum : int32_t { Whole = 0, Shared = 1 };
} // namespace AoeType

// "specEffectType" of weapons and skill effects.
namespace SpecialEffect {
enum : int32_t { Immobilize = 1, AttackSpeed = 3, MoveSpeed = 5 };
} // namespace SpecialEffect

// Tests of "buildingClass".
struct BuildingSpecialType {
    static constexpr bool isWall(int32_t buildingClass) { return buildingClass == BuildingClass::Wall; }
    static constexpr bool isMine(int32_t buildingClass)
    {
        return buildingClass == BuildingClass::Mine || buildingClass == BuildingClass::SeaMine;
    }
    static constexpr bool isCommand(int32_t buildingClass)
    {
        return buildingClass == BuildingClass::Headquarters || buildingClass == BuildingClass::SeaCommand;
    }
};

} // namespace varn

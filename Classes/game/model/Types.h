// Numbers that server, tables and scripts share, and small records that travel between models and screens.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

namespace google::protobuf {
template <class T>
class RepeatedPtrField;
template <class T>
class RepeatedField;
} // namespace google::protobuf

namespace varn {

// The lists of server messages.
template <class Record>
using RecordList = google::protobuf::RepeatedPtrField<Record>;
template <class Number>
using NumberList = google::protobuf::RepeatedField<Number>;

// For who counts with 32 bits: the nearest that fits.
constexpr int32_t saturated(int64_t value) { return static_cast<int32_t>(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX)); }

// Stocks of the player and things that have a price.
namespace CurrencyType {
enum : int32_t {
    ChargedDiamond = 1, // the same stock as Diamond
    Diamond = 2,
    Gold = 3,
    Oil = 4,
    Steel = 5,
    Crystal = 6,
    Power = 7,
    Load = 8,
    Challenge = 10,
    MarchTime = 11,
    LeagueCoin = 12,
    Time = 50, // seconds
    WorldCooldown = 51,
    BattleGroup = 102,
    LeaguePower = 113,
    SeaGold = 1001,
    SeaOil = 1002,
};
} // namespace CurrencyType

// "buildingType1" of a building's row.
namespace BuildingType {
enum : int32_t {
    Headquarters = 1,
    Troops = 2,
    Bunker = 3,
    Research = 5,
    Wall = 8,
    GunTower = 9,
    Dome = 10,
    RallyFlag = 11,
    GroundMine = 12,
    Tower = 13,
    Cannon = 14,
    AirMine = 15,
    Flak = 16,
    Mortar = 17,
    GoldMine = 18,
    GoldStore = 19,
    OilPump = 20,
    OilStore = 21,
    CrystalStore = 22,
    PowerPlant = 23,
    PowerStore = 24,
    SteelWorks = 25,
    Obstacle = 26,
    WeaponCommand = 27,
    SteelStore = 28,
    Radar = 30,
    Barracks = 31,
    Titanium = 37,
    FlameThrower = 38,
    WallGroup = 40, // a selected row of walls
    Decoration = 45,
    FirstSpecialTower = 61,
    LastSpecialTower = 64,
    Dock = 71,
    LandingShip = 72,
    SeaTroops = 73,
    SeaRallyFlag = 74,
    SeaHeadquarters = 77,
    BeachGuard = 78,
};

// Those with a weapon of their own.
constexpr bool isDefence(int32_t type)
{
    return type == GunTower || type == Dome || type == Tower || type == Cannon || type == Flak || type == Mortar || type == FlameThrower ||
           (type >= FirstSpecialTower && type <= LastSpecialTower);
}
constexpr bool isProducer(int32_t type) { return type == GoldMine || type == OilPump || type == PowerPlant || type == SteelWorks; }
constexpr bool isStore(int32_t type)
{
    return type == GoldStore || type == OilStore || type == CrystalStore || type == PowerStore || type == SteelStore;
}
} // namespace BuildingType

// "buildingClass" of a building's row.
namespace BuildingClass {
enum : int32_t {
    Headquarters = 1,
    Wall = 6,
    Defence = 7,
    Mine = 9,
    Producer = 10,
    Storage = 11,
    Obstacle = 13,
    Decoration = 14,
    Training = 18,
    SeaCommand = 31,
    SeaMine = 32,
    WallGroup = 50,
};
} // namespace BuildingClass

// "category" of a unit's row: its kind, whatever its level.
namespace ActorCategory {
enum : int32_t { Rifleman = 1 };
} // namespace ActorCategory

// The server tells the first four; the others are what a building on the screen shows.
namespace BuildingStatus {
enum : int32_t { Idle = 0, UnderConstruction = 1, Upgrading = 2, Removing = 3, Damaged = 4, Working = 5, Training = 6, TrainingDone = 7 };
} // namespace BuildingStatus

// "techType" of a technology: what the row with the same sn is.
namespace TechType {
enum : int32_t { Building = 1, Actor = 2, Skill = 3 };
} // namespace TechType

// An office in a league: 1 is its head, 1 to 3 may manage it, 0 and less have none.
using GuildJob = int32_t;

// A cost, a price or what is missing.
struct ResPair {
    int32_t type;
    int32_t amount;
    bool operator==(const ResPair&) const = default;
};

struct ItemPair {
    int32_t sn;
    int32_t count;
    bool operator==(const ItemPair&) const = default;
};

// A point of a price curve.
struct DiamondPair {
    int32_t amount;
    int32_t diamonds;
    bool operator==(const DiamondPair&) const = default;
};

// Something gathered outside the city that arrives there: on a truck, or with a plane when it names a player.
struct ResCollectorData {
    enum Kind : int32_t { OfWorld = 0, OfOrder = 1 };

    int32_t slot = 0; // its resource
    int64_t id = 0;
    bool plane = false;
    std::string name;
    int32_t icon = 0;
    int32_t kind = OfWorld;
};

struct ResRemoveCollectorData {
    struct Amount {
        int32_t type;
        int64_t amount;
    };
    std::vector<Amount> amounts;
    int64_t id = 0; // of that kind
    int32_t kind = ResCollectorData::OfWorld;
    bool isUnloaded = true; // else it goes as it came
};

} // namespace varn

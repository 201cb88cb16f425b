// Numbers that server, tables and scripts share, and small records that travel between models and screens.
#pragma once

#include "game/config/ModuleId.h"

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
    Research = 5,
    NeverUpgraded = 8,
    RallyFlag = 11,
    WeaponCommand = 27,
    Barracks = 31,
    Titanium = 37,
    Decoration = 45,
    Dock = 71,
    LandingShip = 72,
    SeaTroops = 73,
};
} // namespace BuildingType

namespace BuildingStatus {
enum : int32_t { UnderConstruction = 1, Upgrading = 2, Removing = 3 };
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
    int32_t slot = 0; // its resource; 6 for a plane
    int64_t id = 0;
    bool plane = false;
    std::string name;
    int32_t icon = 0;
    int32_t kind = 0; // 0 from the world map, 1 from a league order
};

struct ResRemoveCollectorData {
    struct Amount {
        int32_t type;
        int64_t amount;
    };
    std::vector<Amount> amounts;
    int64_t id = 0;
};

} // namespace varn

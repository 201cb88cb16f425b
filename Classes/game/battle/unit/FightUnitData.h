// The record of a unit: who it is, where it stands and what the tables give it. The battle world keeps it until
// the battle is removed, long after the unit has gone, because the result lists the dead too.
#pragma once

#include "engine/base/Geometry.h"
#include "game/battle/unit/CheckData.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/core/base/CalculateUtil.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace varn {

class ConfActor;
class ConfActorSkinLogicData;
class ConfActorType;
class ConfBuilding;
class ConfSuperWeapon;
class ConfSuperWeaponEx;
class ConfSuperWeaponExStar;
class ConfSuperWeaponSkin;
class ConfSuperWeaponSkinData;
class ConfSuperWeaponStar;
class ConfWeapon;
class FightUnit;

// So many percent more, cut down to a whole number. In whole numbers: a factor of 1.15 makes 114 of 100.
constexpr int32_t plusPercent(int32_t value, int32_t percent) { return saturated(int64_t{value} * (int64_t{100} + percent) / 100); }

struct WeaponDamages {
    float damage = 0, damagePH = 0, dotDamage = 0;
};

// The wish for a new unit.
struct SFUAddData {
    struct SuperWeapon {
        int32_t sn = 0, star = 0, skinSn = 0;
        std::vector<std::pair<int32_t, int32_t>> exList{}; // rows of ConfSuperWeaponEx and ConfSuperWeaponExStar
        float hpAddPer = 0;
        bool atSea = false;
    };

    std::string id;
    int32_t sn = 0;
    int32_t xgrid = 0, ygrid = 0;
    int32_t type = UnitType::ActorRequest;
    bool isAtker = false;
    std::string troopId{};
    int32_t groupId = 0;
    int32_t status = 0;
    bool hide = false;
    bool patrol = false;
    int32_t weaponSet = 0;
    int32_t hp = 0;
    int32_t damageAddPer = 0, damageAdd = 0, hpAddPer = 0;
    // In place of what the rows of the first and the second weapon say.
    std::optional<std::array<WeaponDamages, 2>> damageOverride{};
    int32_t skinSn = 0;
    bool isSummoning = false;
    std::string parentId{};
    int32_t index = 0;
    SuperWeapon superWeapon{};
};

// A weapon's row, and the values of it that the unit's skin changes.
struct FUWeaponData {
    FUWeaponData(const ConfWeapon& row, int32_t skinSn);

    int32_t weaponSn;
    const ConfWeapon* weaponConf; // never null
    float maxAttackRange, maxDamageRadius, scatteringMaxRange, scatteringDamage, rangeDamage;
    int32_t scatteringNumber;
};

class FightUnitData {
public:
    struct ExPart {
        const ConfSuperWeaponEx* part;
        const ConfSuperWeaponExStar* star;
    };

    // Null when a row is missing that the unit cannot do without.
    static std::unique_ptr<FightUnitData> create(const SFUAddData& request);

    engine::Vec2 position() const { return {x, y}; }
    engine::Vec2 footprintCentre() const;
    bool hasHp() const { return hp != 0; }

    // What every search reads comes first.
    float x = 0, y = 0;           // grid space; of a building the centre
    int32_t xgrid = 0, ygrid = 0; // of a building its first cell
    int32_t hp = 0, maxHp = 0;
    int32_t type = 0;
    float moveSpeed = 0;
    bool hide = false; // for its first two seconds
    bool retreated = false;
    bool isAtker = false; // the side that it came with; FightUnit::isAtker() is the one that it fights for
    bool isDoctor = false;
    bool isSuperWeapon = false;
    bool isSummoning = false;
    bool isPatrolArmy = false;
    bool isDome = false;
    // While it is in the battle, dead or alive.
    FightUnit* unit = nullptr;

    std::string id;
    int32_t sn = 0;
    int32_t skinSn = 0;
    std::string troopId;
    int32_t groupId = 0;
    std::string parentId; // a plane's carrier
    int32_t index = 0;    // among the carrier's planes
    int32_t status = 0;   // of a building; 0 when it is ready

    int32_t width = 1, height = 1;
    float bornX = 0, bornY = 0; // where it retreats to
    uint8_t areaValue = 0;      // AreaBit: where it may go
    uint8_t placeKind = 0;      // CellBit: what it makes of its cells
    int32_t areaId = 0;         // the regions from which a building can be reached
    bool canBlock = false, canAttack = false, canDefend = false;
    bool isReportTarget = false; // counts for the destruction
    int32_t buildingClass = -1, buildingType = -1, category = -1;

    int32_t aiType = AiType::Wall;
    float targetChangeTime = 5;
    int32_t targetBuildingClass = 0;
    float sight = 0;
    float approachRange = 0; // so near it comes before it stops to shoot
    float minAttackRange = 0, maxAttackRange = 0;
    float turnSpeed = 0;
    float triggerRadius = 0, deathDelay = 0; // of a mine

    std::vector<FUWeaponData> weapons;
    int32_t weaponSet = 0;
    int32_t primaryTargetMask = 0, targetMask = 0;
    int32_t damageAddPer = 0, damageAdd = 0, hpAddPer = 0;
    std::optional<std::array<WeaponDamages, 2>> damageOverride;

    float deathHurtDelay = 0.1f;
    bool hasDeathDamage = false;
    float deathDamageRadius = 0;
    int32_t deathDamage = 0, deathAoeType = 0, deathTargetType = 0;

    const ConfActor* actorConf = nullptr;
    const ConfActorType* actorTypeConf = nullptr;
    const ConfActorSkinLogicData* skinConf = nullptr;
    const ConfBuilding* buildingConf = nullptr;
    const ConfSuperWeapon* superWeaponConf = nullptr;
    const ConfSuperWeaponStar* superWeaponStarConf = nullptr;
    const ConfSuperWeaponSkin* superWeaponSkinConf = nullptr;
    const ConfSuperWeaponSkinData* superWeaponSkinDataConf = nullptr;
    std::vector<ExPart> superWeaponExList;

    std::optional<FightUnitHpCheckData> hpCheck;
    std::optional<FightUnitBulletCheckData> bulletCheck;

private:
    explicit FightUnitData(const SFUAddData& request);
    bool initConf(const SFUAddData& request);
    bool initConfActor();
    bool initConfBuilding();
    bool initConfBossBody();
    template <class Row>
    bool initConfScenery();
    bool initConfSuperWeapon(const SFUAddData& request);
    bool takeActorRows();
    bool takeBuildingRow();
    template <class Row>
    void takeKindAndSize(const Row& row);
    void initByBuildingType();
    void initSuperWeaponStrength(const SFUAddData& request);
    void addWeaponData(int32_t weaponSn, bool primary);
    void addDeathDamageData(int32_t weaponSn);
    void initCheckData(int32_t checkHp, int32_t checkBullet);
};

// A unit's id that needs no looking up. It stays good when the unit has left the battle, and is empty for "nobody".
class UnitRef {
public:
    UnitRef() = default;
    UnitRef(const FightUnit* unit);

    bool empty() const { return !m_record; }
    const std::string& id() const;
    // Dead or alive; null once it is removed.
    FightUnit* get() const { return m_record ? m_record->unit : nullptr; }
    FightUnit* living() const;
    bool operator==(const UnitRef&) const = default;

private:
    const FightUnitData* m_record = nullptr;
};

// An order to gather at a place or at a unit.
struct BattleMassInfo {
    static constexpr int32_t kPlayerOrder = -1;
    enum class Kind { Group = 0, AllGroups = 1, Taunt = 3 };

    // The cell from the position, and the kind from the group.
    void init();

    int32_t sourceId = kPlayerOrder; // or the skill
    float startTime = 0, duration = 0;
    bool toUnit = false;
    int32_t groupId = UnitGroup::All;
    UnitRef target{};
    engine::Vec2 position{};
    Kind kind = Kind::Group;
    int32_t gridX = 0, gridY = 0;
};

} // namespace varn

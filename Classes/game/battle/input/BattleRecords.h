// The records that a battle's input is made of. Plain values; BattleInfo fills and checks them.
#pragma once

#include "engine/base/Object.h"
#include "game/core/base/FInt.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace varn {

class ConfSkill;

struct BattleBaseInfo {
    struct Loot {
        int32_t left = 0; // still in the defender's buildings
        int32_t collected = 0;
    };

    // Both by LootType; other types are ignored. Ore is never collected, and leaves the two results alone.
    void addResource(int32_t type, int64_t amount);
    void onResourceGet(int32_t type, int32_t amount, int32_t& collected, int32_t& left);

    int64_t battleId = 0;
    int32_t stageId = 1;
    bool groupOpen = true;
    int32_t duration = 0; // seconds
    // For the screens to keep what they show.
    int32_t stars = 0;
    int32_t percent = 0;
    Loot gold, oil, steel, crystal, ore;
};

struct BattleHumanInfo {
    int64_t id = 0;
    std::string name;
    int32_t level = 0;
    int32_t command = 0;
    int32_t medal = 0;
    std::string unionName; // the defender's only
};

// The troops, and perhaps the super weapon, that take orders together.
struct BattleGroupInfo {
    std::vector<std::string> members;
};

struct BattleTroopUnitInfo {
    std::string id;
    int32_t sn = 0; // ConfActor
    int32_t groupId = 0;
    std::string belongId;
    int32_t patrolState = 0;
    int32_t hp = 0;
    int32_t atkAdd = 0;
    int32_t atkValueAdd = 0;
};

struct BattleTroopInfo {
    std::string id;
    std::string belongId;
    int32_t belongSn = 0;
    int32_t actorSn = 0;
    int32_t groupId = 0;
    bool available = false; // not dropped yet
    bool air = false;
    uint8_t dropAreaMask = 0; // AreaBits: where it may be dropped,
    uint8_t areaMask = 0;     // and where it may go
    bool needRemainTime = false;
    int64_t remainTime = 0;
    int64_t buildingId = 0;
    std::vector<BattleTroopUnitInfo> soldiers;
    int32_t serialNumber = 0;
    int32_t width = 1; // cells for one soldier
    int32_t height = 1;
    int32_t cliqueId = 0;
    std::vector<BattleTroopUnitInfo> heroUnits;
};

// What the server says of the two weapons of a building or a boss; the weapons' rows have no say in it.
struct BattleWeaponDamages {
    FFloat damage1, damagePH1, dotDamage1;
    FFloat damage2, damagePH2, dotDamage2;
};

struct BattleBuildingResourceInfo {
    int32_t type = 0;
    int64_t amount = 0;
    int64_t initialAmount = 0;
};

// Of a scene object only what stands before the resources is filled, and its building type.
struct BattleBuildingInfo : BattleWeaponDamages {
    std::string id;
    int32_t sn = 0;
    int32_t type = 0;
    int32_t subtype = 0; // BuildingSubtype
    int32_t xGrid = 0;
    int32_t yGrid = 0;
    int32_t status = 0;
    int32_t buildingStatus = 0;
    int32_t destroyPoint = 0;
    std::vector<BattleBuildingResourceInfo> resources;
    int32_t strengthenLevel = 0;
    FInt hp, atkAdd, atkValueAdd;
    int32_t buildingType = 0; // "buildingType1" of its row
};

struct BattleSkillInfo : engine::ScriptObject {
    // Counts a use, which makes the next one dearer by the skill's first price.
    int32_t nextCostPoint();
    bool isUsedUp() const { return needAmount && useCount >= amount; }

    int32_t sn = 0;
    int32_t useCount = 0;
    int32_t nextCost = 0;
    const ConfSkill* conf = nullptr; // never null in a BattleInfo
    bool needAmount = false;
    int32_t amount = 0;
};

struct BattleNpcTroopUnit {
    std::string id;
    int32_t sn = 0;
    int32_t groupId = 0;
    int32_t waveId = 0;
    FInt hp, atkAdd, atkValueAdd, allRate;
    int32_t skinLogicId = 0;
};

struct BattleNpcTroopGroup {
    int32_t sn = 0; // of its last unit
    bool air = false;
    std::vector<BattleNpcTroopUnit> units;
};

struct BattleNpcWaveTroopInfo {
    int32_t waveId = 0;
    int32_t attackTime = 0;
    int32_t attackDirection = 0;
    std::string id;
    bool sent = false;
    std::vector<BattleNpcTroopGroup> groups; // one
};

struct BattleNpcOnceAttackInfo {
    std::vector<int32_t> waveIds;           // as they first appear
    std::map<int32_t, int32_t> attackTimes; // by wave: that of its first troop
    std::vector<BattleNpcWaveTroopInfo> troops;
};

struct BattleNpcAttBuffInfo {
    int32_t buffId = 0;
    FInt count = 1;
    FFloat value;
    std::string icon;
    std::string baseBoard;
};

struct BattleBossBaseInfo {
    int64_t totalHp = 0;
    int64_t leftHp = 0;
    int64_t maxHurt = 0;
    std::string leftHpPercent;
    std::string name;
    std::string portrait;
};

struct BattleBossWeapon : BattleWeaponDamages {
    int32_t sn = 0;
    FInt hp, atkAdd, atkValueAdd;
    // From the boss's cell: whole cells, and what is left of one.
    int32_t xOffset = 0;
    int32_t yOffset = 0;
    float xFraction = 0;
    float yFraction = 0;
};

struct BattleBossUnit {
    std::string id;
    int32_t sn = 0; // ConfBossAllocation
    int32_t xGrid = 0;
    int32_t yGrid = 0;
    FInt hp;
    std::vector<BattleBossWeapon> weapons;
};

} // namespace varn

// The input of one battle: who fights where, and with what. Controller and simulation each have a copy, and note in
// it what is used up.
//
// It is checked as it is read (BattleInfoReader), so that whoever reads it may trust it: units have rows and ids of
// their own, buildings stand on the map, and no number is absurd.
#pragma once

#include "engine/base/Geometry.h"
#include "game/battle/input/BattleRecords.h"
#include "game/battle/input/BattleSuperWeaponUnit.h"
#include "game/battle/input/BattleTypes.h"
#include "game/battle/map/AreaRect.h"
#include "game/battle/map/GridBits.h"

#include <array>

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

namespace varn {

class BattleInfo {
public:
    static constexpr int kGroupCount = 3;

    BattleInfo() = default;
    explicit BattleInfo(const msg::SCBattleInfo& message);

    // False without a map, or with a boss that is unknown or not on it: such a battle does not begin.
    bool isPlayable() const { return m_playable; }
    bool isInSeaBattle() const;
    bool isSaveCheckData() const { return m_saveCheckData; }
    // In seconds, between two orders.
    float getGroupOperationCd() const { return m_groupOperationCd; }

    BattleTroopInfo* getAtkTroopInfo(const std::string& id);
    const BattleTroopInfo* getAtkTroopInfo(const std::string& id) const;
    void onAtkTroopUse(const std::string& id);
    void onDefTroopUse(const std::string& id);
    int64_t getTroopBuildingId(const std::string& id) const;
    BattleNpcWaveTroopInfo* getNpcWaveTroopInfo(int index);

    BattleSkillInfo* getAtkSkillInfo(int32_t sn);
    void setSkillCommand(int32_t points) { skillCommand = attacker.command = points; }
    void onResourceGet(int32_t type, int32_t amount, int32_t& collected, int32_t& left)
    {
        base.onResourceGet(type, amount, collected, left);
    }

    const BattleSuperWeaponUnit& getAtkSuperWeapon() const { return m_atkSuperWeapon; }
    const BattleSuperWeaponUnit& getDefSuperWeapon() const { return m_defSuperWeapon; }
    void useAtkSuperWeapon() { m_atkSuperWeapon.use(); }
    void useDefSuperWeapon() { m_defSuperWeapon.use(); }
    const std::vector<BattleTroopUnitInfo>& getAtkSWHeroUnitInfos() const { return m_atkSuperWeaponHeroes; }

    // The map's areas of those AreaBits; none stands for the whole map.
    const AreaRects& getAreaRectArray(uint8_t areaBits) const { return m_areas[areaBits & AreaBit::Any]; }
    bool checkInAreaRect(int x, int y, uint8_t areaBits) const { return AreaRect::CheckInAreaRect(x, y, getAreaRectArray(areaBits)); }

    BattleBaseInfo base;
    int32_t skillCommand = 0; // the points that the attacker has for skills
    int32_t crystalReward = 0;
    int32_t invadeReward = 0;
    int32_t battleType = 0; // BattleType
    std::string battleName;
    BattleHumanInfo attacker;
    BattleHumanInfo defender;
    std::array<BattleGroupInfo, kGroupCount> groups;
    std::vector<BattleTroopInfo> atkTroops; // by serial number, then by the sn of their building
    std::vector<BattleTroopInfo> defTroops;
    std::vector<BattleBuildingInfo> buildings;
    std::vector<BattleBuildingInfo> sceneObjects;
    std::vector<BattleSkillInfo> skills;
    std::vector<engine::Vec2> patrolPoints; // in grid space
    std::vector<int32_t> blockArea;         // cell indexes
    BattleNpcOnceAttackInfo npcOnceAttack;
    std::vector<BattleNpcWaveTroopInfo> npcWaveTroops;
    std::vector<BattleNpcAttBuffInfo> npcBuffs;
    BattleBossBaseInfo bossBase;
    BattleBossUnit bossUnit;

private:
    friend class BattleInfoReader;

    std::array<AreaRects, AreaBit::Any + 1> m_areas;
    BattleSuperWeaponUnit m_atkSuperWeapon;
    BattleSuperWeaponUnit m_defSuperWeapon;
    std::vector<BattleTroopUnitInfo> m_atkSuperWeaponHeroes;
    FFloat m_groupOperationCd = 4.0f;
    bool m_saveCheckData = true;
    bool m_playable = false;
};

} // namespace varn

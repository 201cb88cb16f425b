// One side's super weapon as the battle's input gives it, and how it looks: as its skin says, and where the skin
// says nothing, as its type does. Without the rows, numbers are 0 and texts empty.
#pragma once

#include "game/core/base/FInt.h"

#include <cstdint>
#include <string>
#include <vector>

namespace varn {

struct ScreenShakeInfo {
    float shakeX = 0; // points to either side
    float shakeY = 0;
    float frontDuration = 0; // seconds before it begins
    float duration = 0;
};

class BattleSuperWeaponUnit {
public:
    struct Extension {
        int32_t sn;   // ConfSuperWeaponEx
        int32_t star; // ConfSuperWeaponExStar
    };

    bool isExist() const { return m_exists; }
    bool isUsed() const { return m_used; }
    void use() { m_used = true; }
    void initActorSn(bool sea);

    int32_t getActorSn() const { return m_actorSn; }
    // Its unit's id in the battle.
    const std::string& getBattleId() const { return m_battleId; }
    int64_t getId() const { return m_id; }
    int32_t getSn() const { return m_sn; }         // ConfSuperWeapon
    int32_t getStar() const { return m_star; }     // ConfSuperWeaponStar
    int32_t getSkinSn() const { return m_skinSn; } // ConfSuperWeaponSkinData
    const std::vector<Extension>& getExList() const { return m_extensions; }
    int32_t getGroupId() const { return m_groupId; }
    FInt getHp() const { return m_hp; }
    FFloat getHpAddPer() const { return m_hpAddPer; }
    FInt getAtkAdd() const { return m_atkAdd; }
    FInt getAtkValueAdd() const { return m_atkValueAdd; }
    int32_t getXGrid() const { return m_xGrid; }
    int32_t getYGrid() const { return m_yGrid; }

    std::string getIcon() const;
    std::string getSkillIcon() const;
    // The AreaBits where it may be dropped.
    uint8_t getDroopAreaValue() const;
    // Milliseconds; -1 when it has no skill.
    int32_t getSkillColdTime() const;
    int32_t getRetreatGroundAnimationSn() const;

    static int32_t GetSkillBattleAniSn(int32_t sn, int32_t star, int32_t skinSn);
    static int32_t GetDroopAniSn(int32_t sn, int32_t star, int32_t skinSn, bool sea);
    static bool IsDroopShake(int32_t sn, int32_t star, int32_t skinSn);
    static void GetShakeInfo(int32_t sn, int32_t star, int32_t skinSn, ScreenShakeInfo& shake);
    // Seconds that the battle stands still for its skill.
    static float GetSkillPauseDuration(int32_t sn, int32_t star, int32_t skinSn);

private:
    friend class BattleInfoReader;

    bool m_exists = false;
    bool m_used = false;
    int32_t m_actorSn = 0;
    std::string m_battleId;
    int64_t m_id = 0;
    int32_t m_sn = 0;
    int32_t m_star = 0;
    int32_t m_skinSn = 0;
    std::vector<Extension> m_extensions;
    int32_t m_groupId = 0;
    FInt m_hp;
    FFloat m_hpAddPer;
    FInt m_atkAdd;
    FInt m_atkValueAdd;
    int32_t m_xGrid = 0;
    int32_t m_yGrid = 0;
};

} // namespace varn

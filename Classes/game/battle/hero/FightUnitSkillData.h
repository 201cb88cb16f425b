// What hero skills mean to one unit: which it sets off, which buffs reach it, and what these come to.
//
// Factors (damage, speeds) are worked out when asked for after a buff started or ended. Changes of hit points and triggers
// wait here for the unit's next step, also while the unit has not yet been dropped.
#pragma once

#include "game/battle/hero/HeroSkillUtils.h"

#include <array>

namespace varn {

class FightUnit;
class HeroSkill;

class FightUnitSkillData {
public:
    void insertTriggerSkill(HeroSkill& skill) { m_triggerSkills.push_back(&skill); }
    void insertTargetSkill(const HeroSkill& skill, int32_t buffId);

    void triggerSkill(TriggerType type);
    void process(float dt);

    // An instance of the buff starts or ends.
    void setSkillDataModify(int32_t buffId, bool starts);
    // In ten-thousandths.
    int32_t getSkillVal(BuffPerType kind);

    bool hasChanges() const { return m_changes.any; }
    void applyChanges(FightUnit& unit);

private:
    struct TargetSkill {
        BuffPerType kind;
        const HeroSkill* skill;
        int32_t buffId;
    };
    struct PendingTrigger {
        float delay;
        HeroSkill* skill;
    };
    struct Factor {
        bool dirty = false;
        int32_t value = 10000;
    };
    struct Changes {
        bool any = false;
        std::vector<int32_t> maxHp;
        std::vector<int32_t> endedMaxHp;
        std::vector<int32_t> hp;
        std::vector<int32_t> addedTriggers;
        std::vector<int32_t> endedTriggers;
        std::vector<int32_t> removedEffectTypes;
    };

    // Null for the kinds that are no factors.
    Factor* factorOf(BuffPerType kind);
    void startBuff(const SkillBuffData& buff, BuffPerType kind);
    void endBuff(const SkillBuffData& buff, BuffPerType kind);
    int32_t calcSkillVal(BuffPerType kind) const;

    std::array<Factor, 4> m_factors;
    std::vector<PendingTrigger> m_pendingTriggers;
    Changes m_changes;
    std::vector<int32_t> m_toUndo; // the running buffs whose end takes something back, once for each instance
    std::vector<HeroSkill*> m_triggerSkills;
    std::vector<TargetSkill> m_targetSkills;
};

} // namespace varn

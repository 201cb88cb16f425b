// One trigger of one unit: when it fires, on whom, and with which effects.
//
// Reports between two frames only mark a condition as met. The frame's step accepts a firing when the budget, the
// cool-down and chance allow it; the firing is due at once or after its delay, and only then counts against the budget.
#pragma once

#include "game/battle/trigger/TriggerTypes.h"
#include "game/battle/trigger/TriggerUnitData.h"
#include "game/battle/unit/FightUnitData.h"

#include <map>
#include <string>

namespace varn {

class ConfTrigger;
class ConfTriggerCondition;
class ConfTriggerEffect;
class ConfTriggerTarget;
class FightUnitManager;

class TriggerItem {
public:
    // Without a row of that sn the item has no effect and never fires.
    TriggerItem(const FightUnit& unit, int32_t triggerSn);

    void setCondition(TriggerConditionType type, const TriggerReport& report = {});
    // Afterwards getTriggerTimes() tells whether the item is due.
    void process(float dt, float now);
    void cleanFrameData();
    // Applies every effect once to every target, however many firings are due.
    void triggerEffect(float now);
    // The last firing did not count.
    void revertActionData();
    // Type 1 stands for all. True when no effect is left.
    bool removeTriggerEffectByType(const std::vector<int32_t>& types);

    TriggerTargets getTargets() const;

    // The item summons after a delay, and so outlives its unit.
    bool isOpenDelayDieAction() const { return m_delayDieAction; }
    // After its delay, or as soon as it hears that its unit has died.
    bool isAboutToSummon() const;
    const std::string& getUnitId() const { return m_self.id; }
    // Dead or alive; null when it is gone.
    FightUnit* getUnit() const { return m_unit.get(); }
    const ConfTrigger* getConfig() const { return m_config; }
    const std::vector<const ConfTriggerEffect*>& getTriggerEffectVec() const { return m_effects; }
    const TriggerUnitData& getSelfUnitData() const { return m_self; }
    const TriggerUnitData& getTargetUnitData() const { return m_target; }
    int32_t getTriggerTimes() const { return m_fireTimes; }
    int32_t getBulletDamage() const { return m_bulletDamage; }
    void setBulletDamage(int32_t damage) { m_bulletDamage = damage; }
    // 0 when the unit is gone.
    int32_t getTriggerUnitMaxHp() const;
    int32_t getTriggerUnitCurHp() const;
    int32_t getTargetUnitMaxHp() const;
    int32_t getTargetUnitCurHp() const;

private:
    // Effects on the own unit that a condition ends early.
    struct ForceEnd {
        const ConfTriggerCondition* condition = nullptr;
        bool reported = false;
        std::vector<const ConfTriggerEffect*> effects;
    };

    void addCondition(int32_t sn);
    void addEffect(int32_t sn);
    const ConfTriggerCondition* conditionOf(TriggerConditionType type) const;
    bool hasEffect(TriggerEffectType type) const;
    TriggerTargets candidatesFor(const ConfTriggerTarget& selector) const;

    bool setConditionInfo(const ConfTriggerCondition& condition, const TriggerReport& report, bool forceEnd);
    bool setConditionInfoAttack(const ConfTriggerCondition& condition, const TriggerReport& report, bool forceEnd);
    bool setAttackTargetInfo(const TriggerReport& report);

    void forceEndEffects();
    int32_t countDownDelays(float dt);
    bool accepts(float now) const;
    bool calcTriggerProbability() const;

    const ConfTrigger* m_config;
    bool m_conditionsMet = false;
    bool m_everyFrame = false;
    bool m_hasForcePush = false;
    bool m_delayDieAction = false;
    int32_t m_fireTimes = 0;
    int32_t m_usedCount = 0;
    int32_t m_previousUsedCount = 0;
    int32_t m_bulletDamage = 0;
    uint32_t m_attackCount = 0;
    uint32_t m_forceEndAttackCount = 0;
    double m_lastAcceptTime = -1;
    std::vector<double> m_delays;
    std::map<int32_t, ForceEnd> m_forceEnds; // by condition sn
    std::vector<const ConfTriggerCondition*> m_conditions;
    std::vector<const ConfTriggerEffect*> m_effects;
    const ConfTriggerTarget* m_selector = nullptr;
    FightUnitManager& m_units;
    UnitRef m_unit;
    TriggerUnitData m_self;
    TriggerUnitData m_target; // the unit itself until it has attacked
};

} // namespace varn

// One skill of one hero. It waits for events of the units it watches, is cast when cool-down and budget allow, and keeps
// the time of each of its buffs; the units in a buff's scope hear when an instance starts and when it ends.
#pragma once

#include "game/battle/hero/HeroSkillUtils.h"

#include <map>
#include <string>

namespace varn {

class ConfHeroSkill;
class ConfSkillTrigger;
class HeroSkillManager;

class HeroSkill {
public:
    using UnitIds = std::vector<std::string>;

    // Whether the skill, its trigger and its buffs have rows; only then may it be made.
    static bool isComplete(int32_t skillSn);
    HeroSkill(HeroSkillManager& manager, int64_t heroId, bool attacker, int32_t skillSn);

    void process(float dt);
    // An event of a watched unit: casts in this step's `process` if chance wants it.
    void drawTrigger() { m_triggered = calcTriggerProbability() || m_triggered; }
    // Units that have just been summoned; `own`: by a unit that this skill's hero leads.
    void offerUnits(const UnitIds& ids, bool attacker, bool own);

    int64_t getHeroId() const { return m_heroId; }
    TriggerType getTriggerType() const;
    const ConfSkillTrigger& getTriggerCfg() const { return m_trigger; }
    // The buff as it applies now, with its running instances.
    SkillBuffData getSkillBuffData(int32_t buffId) const;

private:
    bool calcTriggerProbability() const;
    void insertFightUnitTrigger(const UnitIds& ids);
    void insertScopePool(int32_t buffId, const UnitIds& ids);
    void expireBuffs(float dt);
    void castSkill();
    void tellScope(int32_t buffId, bool starts);

    HeroSkillManager& m_manager;
    const int64_t m_heroId;
    const bool m_attacker;
    const ConfHeroSkill& m_config;
    const ConfSkillTrigger& m_trigger;
    int32_t m_timesCast = 0;
    double m_cooldown = 0;
    bool m_triggered = false;
    std::map<int32_t, std::vector<float>> m_activeBuffs; // seconds left of each instance
    std::map<int32_t, UnitIds> m_scopePools;
};

} // namespace varn

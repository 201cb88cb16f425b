// A summoning around chosen units that waits for its moment. It follows them while they are in the battle, and happens
// where they were last seen.
#pragma once

#include "game/battle/trigger/TriggerTypes.h"
#include "game/battle/trigger/TriggerUnitData.h"

namespace varn {

class ConfTriggerSummoningEx;
class FightUnitManager;

class TriggerSummExData {
public:
    TriggerSummExData(const ConfTriggerSummoningEx& row, const FightUnit& parent, const TriggerTargets& targets);

    // True when the time has come.
    bool process(float dt);

    const ConfTriggerSummoningEx& getConf() const { return m_row; }
    const TriggerUnitData& getParentData() const { return m_parent; }
    const std::vector<TriggerUnitData>& getVecTargetDatas() const { return m_targets; }

private:
    const ConfTriggerSummoningEx& m_row;
    const FightUnitManager& m_units;
    float m_timeLeft;
    TriggerUnitData m_parent;
    std::vector<TriggerUnitData> m_targets;
};

} // namespace varn

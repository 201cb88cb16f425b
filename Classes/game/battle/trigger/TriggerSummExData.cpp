/*
 * Counts down a summoning's delay while refreshing its copies of the parent and the targets, which
 * stay usable once the units themselves are gone.
 */
#include "game/battle/trigger/TriggerSummExData.h"

#include "game/battle/units/FightUnitManager.h"
#include "game/config/ConfTriggerSummoningEx.h"

namespace varn {

TriggerSummExData::TriggerSummExData(const ConfTriggerSummoningEx& row, const FightUnit& parent, const TriggerTargets& targets)
    : m_row(row), m_units(parent.units()), m_timeLeft(static_cast<float>(secondsOf(row.delayTime))), m_parent(parent)
{
    for (const FightUnit* target : targets) m_targets.emplace_back(*target);
}

bool TriggerSummExData::process(float dt)
{
    // Identity stays as copied at construction. For a null unit the copy keeps its last values.
    const auto follow = [this](TriggerUnitData& seen) { seen.update(m_units.getFightUnitById(seen.id), false, true); };
    follow(m_parent);
    for (TriggerUnitData& target : m_targets) follow(target);
    m_timeLeft -= dt;
    return m_timeLeft <= 0;
}

} // namespace varn

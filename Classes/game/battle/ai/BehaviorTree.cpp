/*
 * Hands the shared, constant nodes one unit's own states for a single frame, so that many units
 * can use the same nodes without mixing.
 */
#include "game/battle/ai/BehaviorTree.h"

#include "game/battle/unit/FightUnit.h"

namespace varn::ai {

BehaviorTree::BehaviorTree(int32_t treeType, const BTNode& root, size_t size, float targetChangeTime)
    : m_root(root), m_states(size), m_targetChangeTime(targetChangeTime), m_treeType(treeType)
{}

void BehaviorTree::run(float dt, FightUnit& unit)
{
    BTRun run{unit, unit.units(), m_states.data(), m_targetChangeTime};
    if (m_root.evaluate(run)) m_root.tick(dt, run);
}

} // namespace varn::ai

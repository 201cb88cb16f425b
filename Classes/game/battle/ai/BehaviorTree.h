// One unit's behaviour tree: the nodes that all units of its kind share, and where this unit stands in them.
#pragma once

#include "game/battle/ai/BTNode.h"

namespace varn::ai {

class BehaviorTree {
public:
    // `root` is numbered from 0, has `size` nodes and outlives the tree.
    BehaviorTree(int32_t treeType, const BTNode& root, size_t size, float targetChangeTime);

    // One frame: evaluates the root and, when it holds, ticks it.
    void run(float dt, FightUnit& unit);

    int32_t treeType() const { return m_treeType; }
    const BTNode& root() const { return m_root; }
    // Depth first, as the nodes are numbered.
    std::vector<BTNodeState>& states() { return m_states; }

private:
    const BTNode& m_root;
    std::vector<BTNodeState> m_states;
    float m_targetChangeTime;
    int32_t m_treeType;
};

} // namespace varn::ai

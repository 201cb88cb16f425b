/*
 * Lets selectors and sequences pick and run a branch of a shared tree. evaluate comes before tick:
 * a selector stores in the unit's state which child held, and its tick merely forwards to that
 * one. A sequence uses the same field for the child at which it resumes. numberFrom has to run
 * once the tree is complete, because the numbers index those states.
 */
#include "game/battle/ai/BTNode.h"

#include <algorithm>

namespace varn::ai {

void BTNode::addChild(std::unique_ptr<BTNode> child)
{
    if (child) m_children.push_back(std::move(child));
}

std::unique_ptr<BTNode> BTNode::removeChild(const BTNode* child)
{
    const auto it = std::ranges::find(m_children, child, &std::unique_ptr<BTNode>::get);
    if (it == m_children.end()) return nullptr;
    std::unique_ptr<BTNode> removed = std::move(*it);
    m_children.erase(it);
    return removed;
}

// A root with a two-leaf sequence and then a leaf gets 0 for itself, 1 to 3 and 4, and the call
// returns 5.
size_t BTNode::numberFrom(size_t first)
{
    m_number = first++;
    for (const auto& child : m_children) first = child->numberFrom(first);
    return first;
}

BTSelectorNode::BTSelectorNode(std::string debugName) : BTNode(EBTNodeType::Selector, "BTSelectorNode")
{
    m_debugName = std::move(debugName);
}

const BTNode* BTSelectorNode::activeChild(BTRun& run) const
{
    const uint8_t place = state(run).child;
    return place ? m_children[place - 1].get() : nullptr;
}

// When no child holds, the active one stays what it was.
bool BTSelectorNode::evaluate(BTRun& run) const
{
    uint8_t place = 0;
    for (const auto& child : m_children) {
        ++place;
        if (!child->evaluate(run)) continue;
        if (place != state(run).child) {
            // Must precede the store: clear goes by the stored place, and would otherwise miss the
            // branch being left.
            clear(run);
            state(run).child = place;
        }
        return retEvaluate(true, run);
    }
    return retEvaluate(false, run);
}

EBTTickStatus BTSelectorNode::tick(float dt, BTRun& run) const
{
    const BTNode* active = activeChild(run);
    return retTick(active ? active->tick(dt, run) : T_END, run);
}

void BTSelectorNode::clear(BTRun& run) const
{
    if (const BTNode* active = activeChild(run)) active->clear(run);
}

BTSequenceNode::BTSequenceNode(std::string debugName) : BTNode(EBTNodeType::Sequence, "BTSequenceNode")
{
    m_debugName = std::move(debugName);
}

bool BTSequenceNode::evaluate(BTRun& run) const
{
    // Stops at the first child that fails, so an execute node behind a failed condition does
    // nothing.
    for (const auto& child : m_children)
        if (!child->evaluate(run)) return retEvaluate(false, run);
    return retEvaluate(true, run);
}

EBTTickStatus BTSequenceNode::tick(float dt, BTRun& run) const
{
    uint8_t& index = state(run).child;
    if (index >= m_children.size()) index = 0;
    EBTTickStatus status = T_NIL;
    while (status == T_NIL && index < m_children.size()) {
        const BTNode& child = *m_children[index];
        status = child.tick(dt, run);
        // The index stays, so the next frame resumes at this child without ticking the earlier
        // ones.
        if (status == T_RUNNING) break;
        child.clear(run);
        ++index;
    }
    return retTick(status, run);
}

void BTSequenceNode::clear(BTRun& run) const
{
    state(run).child = 0;
    for (const auto& child : m_children) child->clear(run);
}

} // namespace varn::ai

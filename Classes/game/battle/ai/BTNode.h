// The nodes that behaviour trees are made of.
//
// Every frame the whole tree is evaluated from its root, which picks the branch and does the execute nodes' work;
// then the picked branch is ticked, which runs its action. A node never changes: all units of a kind share one tree,
// and what a unit's run leaves at a node lies in the unit's own BTNodeState.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace varn {
class FightUnit;
class FightUnitManager;
} // namespace varn

namespace varn::ai {

enum EBTTickStatus : uint8_t {
    T_NIL,       // nothing that lasts: a sequence goes straight on
    T_RUNNING,   // a sequence stays at this child
    T_END,       // a sequence passes this child and stops for the frame
    T_NOT_TICKED // only ever stored
};
enum class EBEvaluateVal : uint8_t { False, True, NotEvaluated };
enum class EBTNodeType { Plain = 1, Selector = 2, Sequence = 3, Condition = 6, Action = 7, Execute = 8 };

// What one unit's run leaves at one node. All but `child` is for the debug console.
struct BTNodeState {
    EBEvaluateVal m_evaluateVal = EBEvaluateVal::NotEvaluated;
    EBTTickStatus m_tickVal = T_NOT_TICKED;
    bool m_chgTag = false;
    uint8_t child = 0; // a selector's active child counted from 1; the child at which a sequence resumes

    void clearEvaluateVal() { m_evaluateVal = EBEvaluateVal::NotEvaluated; }
    void clearTickVal() { m_tickVal = T_NOT_TICKED; }
    void clearChgTag() { m_chgTag = false; }
};

// One unit's pass through its tree.
struct BTRun {
    FightUnit& unit;
    FightUnitManager& units;
    BTNodeState* states; // by the nodes' numbers
    float targetChangeTime;
};

class BTNode {
public:
    using Children = std::vector<std::unique_ptr<BTNode>>;

    explicit BTNode(EBTNodeType type = EBTNodeType::Plain, const char* className = "BTNode") : m_nodeType(type), m_className(className) {}
    virtual ~BTNode() = default;

    virtual bool evaluate(BTRun& run) const { return retEvaluate(false, run); }
    virtual EBTTickStatus tick(float, BTRun& run) const { return retTick(T_NIL, run); }
    // The branch is left: its sequences start anew next time.
    virtual void clear(BTRun&) const {}

    void addChild(std::unique_ptr<BTNode> child);
    // Null when it is not a child.
    std::unique_ptr<BTNode> removeChild(const BTNode* child);
    const Children& getChildren() const { return m_children; }
    // Numbers the finished tree depth first, and answers the first number that is free.
    size_t numberFrom(size_t first);

    size_t number() const { return m_number; }
    EBTNodeType nodeType() const { return m_nodeType; }
    const char* className() const { return m_className; }
    // A key of the debug texts; empty for leaves.
    const std::string& debugName() const { return m_debugName; }

protected:
    BTNodeState& state(BTRun& run) const { return run.states[m_number]; }
    bool retEvaluate(bool result, BTRun& run) const
    {
        state(run).m_evaluateVal = result ? EBEvaluateVal::True : EBEvaluateVal::False;
        return result;
    }
    EBTTickStatus retTick(EBTTickStatus status, BTRun& run) const { return state(run).m_tickVal = status; }

    size_t m_number = 0;
    Children m_children;
    EBTNodeType m_nodeType;
    const char* m_className;
    std::string m_debugName;
};

// The first child that holds.
class BTSelectorNode final : public BTNode {
public:
    explicit BTSelectorNode(std::string debugName);
    bool evaluate(BTRun& run) const override;
    EBTTickStatus tick(float dt, BTRun& run) const override;
    void clear(BTRun& run) const override;

private:
    const BTNode* activeChild(BTRun& run) const;
};

// Holds when all its children do; runs them in order.
class BTSequenceNode final : public BTNode {
public:
    explicit BTSequenceNode(std::string debugName);
    bool evaluate(BTRun& run) const override;
    EBTTickStatus tick(float dt, BTRun& run) const override;
    void clear(BTRun& run) const override;
};

// A question that changes nothing. `Condition` answers it in doEvaluate.
template <class Condition>
class BTConditionNode : public BTNode {
public:
    BTConditionNode(const char* className, bool negate) : BTNode(EBTNodeType::Condition, className), m_negate(negate) {}
    bool evaluate(BTRun& run) const final { return retEvaluate(static_cast<const Condition*>(this)->doEvaluate(run) != m_negate, run); }
    EBTTickStatus tick(float, BTRun&) const final { return T_NIL; }

private:
    bool m_negate;
};

// Always holds, and acts in every frame in which its branch is active.
class BTActionNode : public BTNode {
public:
    explicit BTActionNode(const char* className) : BTNode(EBTNodeType::Action, className) {}
    bool evaluate(BTRun& run) const final { return retEvaluate(true, run); }
    EBTTickStatus tick(float, BTRun&) const override { return T_RUNNING; }
};

// Changes the unit while the tree is evaluated, whether or not its branch is picked in the end.
class BTExecuteNode : public BTNode {
public:
    explicit BTExecuteNode(const char* className) : BTNode(EBTNodeType::Execute, className) {}
    EBTTickStatus tick(float, BTRun&) const final { return T_NIL; }
};

} // namespace varn::ai

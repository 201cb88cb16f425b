#include "engine/base/Scheduler.h"

#include "engine/node/Actions.h"
#include "engine/node/Node.h"

#include <algorithm>

namespace engine {

namespace {

// Frame times are rounded: a timer that is this close to its time (in seconds) is due.
constexpr double kRounding = 1e-4;

} // namespace

bool NodeTasks::idle() const
{
    return !update && timers.empty() &&
           std::all_of(actions.begin(), actions.end(), [](const NodeAction& one) { return !one.action || one.action->isIdle(); });
}

void NodeTasks::stopAction(size_t index)
{
    const RefPtr<Action> action = std::exchange(actions[index].action, nullptr);
    if (!action) return;
    dropEndedActions();
    // Callers stop everything on a node and run the same action anew.
    action->keepForFrame();
    action->stop();
}

void NodeTasks::dropEndedActions()
{
    if (!actionsRun) std::erase_if(actions, [](const NodeAction& one) { return !one.action; });
}

void NodeTasks::dropEndedTimers()
{
    if (timersRun) return;
    // They die when the list is in order again: destructors may schedule.
    std::vector<std::shared_ptr<NodeTimer>> ended;
    std::erase_if(timers, [&ended](const auto& timer) {
        if (timer->over) ended.push_back(timer);
        return timer->over;
    });
}

void Scheduler::wake(Node& node)
{
    if (node.m_tasks->place >= 0) return;
    node.m_tasks->place = static_cast<int>(m_nodes.size());
    m_nodes.push_back(&node);
}

void Scheduler::forget(Node& node)
{
    int& place = node.m_tasks->place;
    if (place < 0) return;
    m_nodes[static_cast<size_t>(place)] = nullptr;
    place = -1;
    m_gaps = true;
}

void Scheduler::clear()
{
    for (Node* node : m_nodes)
        if (node) node->m_tasks->place = -1;
    m_nodes.clear();
}

// Callbacks wake, remove and destroy nodes; who wakes meanwhile has its turn in the next frame.
void Scheduler::tick(float dt)
{
    ++m_frame;
    m_ticking = true;
    for (size_t i = 0, count = m_nodes.size(); i < std::min(count, m_nodes.size()); ++i) {
        const RefPtr<Node> node = m_nodes[i];
        if (!node) continue;
        NodeTasks& tasks = *node->m_tasks;
        if (node->m_onStage) runActions(*node, tasks, dt);
        if (node->m_onStage && tasks.update) node->update(dt);
        if (node->m_onStage) runTimers(*node, tasks, dt);
        if (!node->m_onStage || tasks.idle()) forget(*node);
    }
    m_ticking = false;
    if (m_gaps) closeGaps();
}

void Scheduler::closeGaps()
{
    m_gaps = false;
    std::erase(m_nodes, nullptr);
    for (size_t i = 0; i < m_nodes.size(); ++i) m_nodes[i]->m_tasks->place = static_cast<int>(i);
}

// The lists only grow while callbacks run; what is over is cleared out at the end.
void Scheduler::runActions(Node& node, NodeTasks& tasks, float dt)
{
    tasks.actionsRun = true;
    for (size_t i = 0, count = tasks.actions.size(); i < count && node.m_onStage; ++i) {
        const RefPtr<Action> action = tasks.actions[i].action;
        if (!action) continue;
        action->step(std::exchange(tasks.actions[i].fresh, false) ? std::min(dt, kFirstFrame) : dt);
        if (tasks.actions[i].action != action || !action->isDone()) continue;
        tasks.actions[i].action = nullptr;
        action->stop();
    }
    tasks.actionsRun = false;
    tasks.dropEndedActions();
}

void Scheduler::runTimers(Node& node, NodeTasks& tasks, float dt)
{
    tasks.timersRun = true;
    for (size_t i = 0, count = tasks.timers.size(); i < count && node.m_onStage; ++i) {
        const std::shared_ptr<NodeTimer> timer = tasks.timers[i];
        if (timer->over || timer->born == m_frame) continue;
        timer->waited += dt;
        timer->passed += dt;
        const double due = timer->runs == 0 && timer->delay > 0 ? timer->delay : timer->interval;
        if (timer->waited + kRounding < due) continue;
        // It keeps its beat, but what a long frame swallowed is not made up for.
        timer->waited -= due;
        if (timer->waited >= timer->interval) timer->waited = 0;
        ++timer->runs;
        if (timer->repeat != Node::kForever && timer->runs > timer->repeat) timer->over = true;
        timer->callback(static_cast<float>(std::exchange(timer->passed, 0.0)));
    }
    tasks.timersRun = false;
    tasks.dropEndedTimers();
}

} // namespace engine

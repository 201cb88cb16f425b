#include "engine/base/Scheduler.h"

#include "engine/node/Actions.h"
#include "engine/node/Node.h"

#include <algorithm>

namespace engine {

void Scheduler::wake(Node& node)
{
    if (node.m_tasks->queued) return;
    node.m_tasks->queued = true;
    (m_ticking ? m_woken : m_nodes).emplace_back(&node);
}

void Scheduler::tick(float dt)
{
    m_ticking = true;
    for (auto& node : m_nodes) {
        if (node->m_onStage) tickNode(*node, dt);
        if (node->m_onStage && !node->m_tasks->empty()) continue;
        node->m_tasks->queued = false;
        node = nullptr;
    }
    m_ticking = false;
    std::erase(m_nodes, nullptr);
    for (auto& node : m_woken) m_nodes.push_back(std::move(node));
    m_woken.clear();
}

// Lists only grow while callbacks run; what is over is cleared out at the end.
void Scheduler::tickNode(Node& node, float dt)
{
    NodeTasks& tasks = *node.m_tasks;

    for (size_t i = 0, count = tasks.actions.size(); i < count; ++i) {
        const RefPtr<Action> action = tasks.actions[i];
        if (!action) continue;
        action->step(dt);
        if (tasks.actions[i] == action && action->isDone()) {
            action->stop();
            if (tasks.actions[i] == action) tasks.actions[i] = nullptr;
        }
        if (!node.m_onStage) break;
    }
    std::erase(tasks.actions, nullptr);

    if (tasks.update && node.m_onStage) node.update(dt);

    for (size_t i = 0, count = tasks.timers.size(); i < count && node.m_onStage; ++i) {
        const std::shared_ptr<NodeTimer> timer = tasks.timers[i];
        if (timer->over) continue;
        timer->waited += dt;
        const float due = timer->runs == 0 && timer->delay > 0 ? timer->delay : timer->interval;
        if (timer->waited < due) continue;
        const float passed = timer->waited;
        timer->waited = 0;
        ++timer->runs;
        if (timer->repeat != Node::kForever && timer->runs > timer->repeat) timer->over = true;
        timer->callback(passed);
    }
    std::erase_if(tasks.timers, [](const auto& timer) { return timer->over; });
}

} // namespace engine

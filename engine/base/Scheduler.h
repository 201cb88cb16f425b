// Ticks the timers, updates and actions of all nodes on stage. Nodes keep their own; see Node.
#pragma once

#include "engine/base/Object.h"

#include <functional>
#include <string>
#include <vector>

namespace engine {

class Action;
class Node;

struct NodeTimer {
    std::string key;
    bool keyed = false;
    std::function<void(float)> callback;
    float interval = 0;
    float delay = 0;
    unsigned repeat = 0;
    float waited = 0;
    unsigned runs = 0;
    bool over = false;
};

struct NodeTasks {
    std::vector<std::shared_ptr<NodeTimer>> timers;
    std::vector<RefPtr<Action>> actions;
    bool update = false;
    bool queued = false;      // already known to the scheduler

    bool empty() const { return timers.empty() && actions.empty() && !update; }
};

class Scheduler {
public:
    // Called whenever a node on stage got something to do.
    void wake(Node& node);
    void tick(float dt);
    void clear() { m_nodes.clear(); }

private:
    void tickNode(Node& node, float dt);
    std::vector<RefPtr<Node>> m_nodes;
    std::vector<RefPtr<Node>> m_woken;
    bool m_ticking = false;
};

} // namespace engine

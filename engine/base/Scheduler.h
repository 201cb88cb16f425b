// Runs the actions, updates and timers of all nodes on stage, once a frame. Nodes keep their own; see Node.
#pragma once

#include "engine/node/Node.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

namespace engine {

class Action;

struct NodeTimer {
    TimerKey key;
    bool keyed;
    std::function<void(float)> callback;
    float interval;
    unsigned repeat;
    float delay;
    uint32_t born;     // the frame in whose midst it was scheduled: it starts with the next one
    double waited = 0; // since it was due last
    double passed = 0; // since it ran last
    unsigned runs = 0;
    bool over = false;
};

struct NodeAction {
    RefPtr<Action> action;
    bool fresh = true; // has not had a frame yet
};

struct NodeTasks {
    std::vector<std::shared_ptr<NodeTimer>> timers;
    std::vector<NodeAction> actions;
    bool update = false;
    bool actionsRun = false, timersRun = false; // the list is being walked
    int place = -1;                             // in the scheduler's list

    bool idle() const;
    void stopAction(size_t index);
    void dropEndedActions();
    // What a callback holds, its own node perhaps, must not wait for a frame that may never come.
    void dropEndedTimers();
};

class Scheduler {
public:
    // What begins to move has an ordinary first frame (in seconds), however long the screen around it took to load.
    static constexpr float kFirstFrame = 1 / 60.0f;

    // Called whenever a node on stage got something to do, and when a node with tasks dies.
    void wake(Node& node);
    void forget(Node& node);
    void tick(float dt);
    void clear();
    // The number of the frame that is being run now, or 0 between frames.
    uint32_t runningFrame() const { return m_ticking ? m_frame : 0; }

private:
    void runActions(Node& node, NodeTasks& tasks, float dt);
    void runTimers(Node& node, NodeTasks& tasks, float dt);
    void closeGaps();

    std::vector<Node*> m_nodes; // null where one went to sleep or died
    uint32_t m_frame = 0;
    bool m_ticking = false;
    bool m_gaps = false;
};

} // namespace engine

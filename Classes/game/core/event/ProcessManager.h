// Everything that moves with time without being a node: called once a frame, in groups that can pause.
#pragma once

#include "game/core/base/Singleton.h"

#include <map>
#include <vector>

namespace varn {

class IProcess {
public:
    IProcess() = default;
    explicit IProcess(int group) : m_processGroup(group) {}
    IProcess(const IProcess& other) : m_processGroup(other.m_processGroup) {}
    IProcess& operator=(const IProcess&) { return *this; }
    // Leaves the registry.
    virtual ~IProcess();
    virtual void process(float dt) = 0;

    int processGroup() const { return m_processGroup; }

protected:
    // Fixed while the process is registered.
    int m_processGroup = 0;

private:
    friend class ProcessManager;
    size_t m_place = 0; // in its group, if the entry there names it: thousands come and go, and none is searched for
};

class ProcessManager : public Singleton<ProcessManager> {
public:
    struct Entry {
        IProcess* process;
        bool alive;
    };
    struct Group {
        int id = 0;
        bool running = true;
        bool hasGaps = false;
        std::vector<Entry> members;
    };

    static void add(IProcess* process);
    static void remove(IProcess* process);
    void addItem(IProcess* process);
    void removeItem(IProcess* process);
    void pauseProcess(int group) { getProcessDict(group).running = false; }
    void resumeProcess(int group) { getProcessDict(group).running = true; }
    Group& getProcessDict(int group);
    void process(float dt);

private:
    static Entry* entryOf(const IProcess& process, Group& group);
    static void closeGaps(Group& group);

    std::map<int, Group> m_groups;
    int m_walks = 0;
};

} // namespace varn

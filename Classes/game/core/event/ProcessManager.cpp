/*
 * Keeps the registered processes in numbered groups and calls those of the running groups once per
 * walk. A process remembers its place in its group's list, so adding and removing need no search.
 * Removal marks the entry dead, and the lists are compacted when the outermost walk has ended,
 * because processes may add, remove or destroy each other while they are called.
 */
#include "game/core/event/ProcessManager.h"

#include "engine/base/Log.h"
#include "engine/base/Prefetch.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"

#include <algorithm>

namespace varn {

MANAGER(ProcessManager)

constexpr size_t kLookAhead = 8;
constexpr size_t kProcessHead = 128; // bytes

IProcess::~IProcess() { ProcessManager::remove(this); }

void ProcessManager::add(IProcess* process)
{
    if (Instance()) Instance()->addItem(process);
}

void ProcessManager::remove(IProcess* process)
{
    if (Instance()) Instance()->removeItem(process);
}

ProcessManager::Group& ProcessManager::getProcessDict(int group)
{
    Group& found = m_groups[group];
    found.id = group;
    return found;
}

ProcessManager::Entry* ProcessManager::entryOf(const IProcess& process, Group& group)
{
    // The remembered place may be stale or never set, so it counts only if the entry there names
    // this very process.
    const size_t place = process.m_place;
    return place < group.members.size() && group.members[place].process == &process ? &group.members[place] : nullptr;
}

void ProcessManager::addItem(IProcess* process)
{
    if (!process) return;
    Group& group = getProcessDict(process->processGroup());
    // During a walk a dead entry is revived where it stands; a second one at the end would let the
    // process run twice in that walk. Outside a walk it is appended anew and the dead entry waits
    // for closeGaps.
    if (Entry* known = entryOf(*process, group); known && (known->alive || m_walks > 0)) {
        known->alive = true;
        return;
    }
    process->m_place = group.members.size();
    group.members.push_back({process, true});
}

void ProcessManager::removeItem(IProcess* process)
{
    if (!process) return;
    Group& group = getProcessDict(process->processGroup());
    Entry* entry = entryOf(*process, group);
    if (!entry) return;
    entry->alive = false;
    group.hasGaps = true;
    while (m_walks == 0 && !group.members.empty() && !group.members.back().alive) group.members.pop_back();
}

void ProcessManager::closeGaps(Group& group)
{
    if (!std::exchange(group.hasGaps, false)) return;
    // Dead entries go first, since their processes may be destroyed already and the loop below
    // writes into each process that is left.
    std::erase_if(group.members, [](const Entry& e) { return !e.alive; });
    for (size_t i = 0; i < group.members.size(); ++i) group.members[i].process->m_place = i;
}

void ProcessManager::process(float dt)
{
    ++m_walks;
    for (auto& [id, group] : m_groups) {
        if (!group.running) continue;
        // Indexed, with the size read anew, because a process may add others and make the vector
        // move. Those added to this group still run in this walk.
        for (size_t i = 0; i < group.members.size(); ++i) {
            // Most of a short step is the wait for its object's memory.
            if (i + kLookAhead < group.members.size()) engine::prefetch(group.members[i + kLookAhead].process, kProcessHead);
            if (!group.members[i].alive) continue;
            try {
                group.members[i].process->process(dt);
            } catch (const std::exception& error) {
                engine::log("a process failed: %s", error.what());
            } catch (...) {
                engine::log("a process failed");
            }
        }
    }
    if (--m_walks != 0) return;
    for (auto& [id, group] : m_groups) closeGaps(group);
}

static const auto processBinding =
    engine::ScriptClass<ProcessManager>("varnmamager", "varn.ProcessManager")
        .fn<&ProcessManager::Instance>("Instance")
        .fn<&ProcessManager::add>("add")
        .fn<&ProcessManager::remove>("remove")
        .fn<&ProcessManager::addItem>("addItem")
        .fn<&ProcessManager::removeItem>("removeItem")
        .fn<&ProcessManager::process>("process");

} // namespace varn

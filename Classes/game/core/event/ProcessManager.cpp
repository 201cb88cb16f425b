#include "game/core/event/ProcessManager.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"

#include <algorithm>

namespace varn {

MANAGER(ProcessManager)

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

void ProcessManager::addItem(IProcess* process)
{
    if (!process) return;
    auto& members = getProcessDict(process->processGroup()).members;
    const auto known = std::find_if(members.begin(), members.end(), [&](const Entry& e) { return e.process == process; });
    if (known != members.end()) known->alive = true;
    else members.push_back({process, true});
}

void ProcessManager::removeItem(IProcess* process)
{
    if (!process) return;
    auto& members = getProcessDict(process->processGroup()).members;
    for (Entry& entry : members)
        if (entry.process == process) entry.alive = false;
    if (m_walks == 0) std::erase_if(members, [](const Entry& e) { return !e.alive; });
}

void ProcessManager::process(float dt)
{
    ++m_walks;
    for (auto& [id, group] : m_groups) {
        if (!group.running) continue;
        for (size_t i = 0; i < group.members.size(); ++i) {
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
    for (auto& [id, group] : m_groups) std::erase_if(group.members, [](const Entry& e) { return !e.alive; });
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

#include "game/core/event/ResponderManager.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"
#include "game/core/script/LuaFuncList.h"

#include <algorithm>

namespace varn {

namespace {

struct Declaration {
    std::string name;
    const void* signature;
};

std::unordered_map<int, Declaration>& declarations()
{
    static auto* all = new std::unordered_map<int, Declaration>();
    return *all;
}

} // namespace

bool declareEvent(int id, const char* name, const void* signature)
{
    const auto [it, fresh] = declarations().try_emplace(id, Declaration{name, signature});
    if (fresh || (it->second.name == name && it->second.signature == signature)) return true;
    engine::log("event %d is declared as %s and as %s", id, it->second.name, name);
    return false;
}

MANAGER(ResponderManager)

void ResponderManager::Slot::dropDead()
{
    if (walks == 0 && std::exchange(hasDead, false)) std::erase_if(entries, [](const Entry& e) { return !e.alive; });
}

IResponder::~IResponder() { ResponderManager::remove(this); }

void ResponderManager::add(IResponder* responder)
{
    if (Instance()) Instance()->addResponder(responder);
}

void ResponderManager::remove(IResponder* responder)
{
    if (Instance()) Instance()->removeResponder(responder);
}

void ResponderManager::addResponder(IResponder* responder)
{
    if (!responder) return;
    if (responder->responderIds().empty()) responder->listResponder();
    for (const int id : responder->responderIds()) {
        auto& slot = m_slots[id];
        if (!slot) slot = std::make_shared<Slot>();
        const auto known =
            std::find_if(slot->entries.begin(), slot->entries.end(), [&](const Entry& e) { return e.responder == responder; });
        if (known != slot->entries.end()) known->alive = true;
        else slot->entries.push_back({responder, true});
    }
}

// The list was filled when the receiver was added; one that never was has nothing here.
void ResponderManager::removeResponder(IResponder* responder)
{
    if (!responder) return;
    for (const int id : responder->responderIds()) {
        const auto it = m_slots.find(id);
        if (it == m_slots.end()) continue;
        Slot& slot = *it->second;
        for (Entry& entry : slot.entries)
            if (entry.responder == responder) {
                entry.alive = false;
                slot.hasDead = true;
            }
        slot.dropDead();
    }
}

// The scripts hear of the event all the same.
static void reportFailure(int id, const char* reason, const char* text)
{
    engine::log("event %d: a receiver failed: %s", id, reason);
    if (id >= ResponderManager::kFirstScriptEvent) LuaFuncList::sendCustomMsg2Lua(id, text);
}

void ResponderManager::deliver(int id, const EventArgs& args, const char* text)
{
    const auto it = m_slots.find(id);
    if (it == m_slots.end()) return;
    const auto declared = declarations().find(id);
    if (declared != declarations().end() && declared->second.signature != args.signature()) {
        engine::log("event %d (%s) was raised with other arguments than declared and is dropped", id, declared->second.name);
        return;
    }
    const std::shared_ptr<Slot> slot = it->second;
    const std::vector<Entry>& entries = slot->entries;
    const bool toScripts = id >= kFirstScriptEvent;
    ++slot->walks;
    // The list may grow while it is walked. A receiver that fails does not keep the others from hearing.
    for (size_t next = 0; next < entries.size();) {
        try {
            while (next < entries.size()) {
                const Entry& entry = entries[next++];
                if (!entry.alive) continue;
                entry.responder->handleResponder(id, args);
                if (toScripts) LuaFuncList::sendCustomMsg2Lua(id, text);
            }
        } catch (const std::exception& error) {
            reportFailure(id, error.what(), text);
        } catch (...) {
            reportFailure(id, "unknown", text);
        }
    }
    --slot->walks;
    slot->dropDead();
}

void ResponderManager::dispatchInLua(int id)
{
    if (Instance()) Instance()->deliver(id, EventArgs());
}

void ResponderManager::dispatchInLua(int id, int64_t value)
{
    if (!Instance()) return;
    // Some of these events carry their number with 64 bits.
    const auto declared = declarations().find(id);
    if (declared != declarations().end() && declared->second.signature == eventSignature<int64_t>()) {
        const std::tuple<int64_t> wide(value);
        Instance()->deliver(id, EventArgs(wide));
        return;
    }
    const std::tuple<int> values(static_cast<int>(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX)));
    Instance()->deliver(id, EventArgs(values));
}

void ResponderManager::dispatchInLua(int id, const std::string& text)
{
    if (!Instance()) return;
    const std::tuple<std::string> values(text);
    Instance()->deliver(id, EventArgs(values), text.c_str());
}

// A walk that is under way ends with the receiver that it is calling.
void ResponderManager::clear()
{
    for (const auto& [id, slot] : m_slots)
        for (Entry& entry : slot->entries) entry.alive = false;
    m_slots.clear();
}

static const auto responderBinding =
    engine::ScriptClass<ResponderManager>("varnmamager", "varn.ResponderManager")
        .fn<&ResponderManager::Instance>("Instance")
        .fn<&ResponderManager::add>("add")
        .fn<&ResponderManager::remove>("remove")
        .fn<&ResponderManager::addResponder>("addResponder")
        .fn<&ResponderManager::removeResponder>("removeResponder")
        .fn<&ResponderManager::clear>("clear")
        .fn<&ResponderManager::init>("init")
        .fn<[](int id) { return ResponderManager::dispatchInLua(id), ResponderManager::Instance(); },
            [](int id, int64_t value) { return ResponderManager::dispatchInLua(id, value), ResponderManager::Instance(); },
            [](int id, const std::string& text) { return ResponderManager::dispatchInLua(id, text), ResponderManager::Instance(); }>(
            "dispatchInLua");

} // namespace varn

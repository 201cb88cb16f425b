/*
 * Holds the receivers of each event id in a slot of their own and calls them in the order in which
 * they were added. Typed dispatches from C++ and loose values from scripts both end in deliver,
 * which walks one slot. Receivers that leave during a walk are only marked dead, and the slot is
 * compacted when its last walk has ended. A second table maps event ids to their signatures, by
 * which script values are fitted to the arguments.
 */
#include "game/core/event/ResponderManager.h"

#include "engine/base/Format.h"
#include "engine/base/GameThread.h"
#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/core/app/Managers.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/base/StringUtil.h"
#include "game/core/script/LuaFuncList.h"

#include <algorithm>

namespace varn {

namespace {

std::unordered_map<int, const EventSignature*>& signatures()
{
    // Made on first use, so events can be declared during static initialisation in whatever order,
    // and never destroyed, so the table outlasts other statics.
    static auto* all = new std::unordered_map<int, const EventSignature*>();
    return *all;
}

} // namespace

// The first declaration of an id stays; a second one changes nothing and returns false.
bool declareEvent(int id, const EventSignature* signature) { return signatures().emplace(id, signature).second; }

MANAGER(ResponderManager)

void ResponderManager::Slot::dropDead()
{
    // The flag is cleared only when walks is 0; during a walk it stays set for the call that
    // follows the last one.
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
    // The ids are asked for once and kept for later adds. They must not change while the receiver
    // is registered, since removeResponder finds its entries through the same list.
    if (responder->responderIds().empty()) responder->listResponder();
    for (const int id : responder->responderIds()) {
        auto& slot = m_slots[id];
        if (!slot) slot = std::make_shared<Slot>();
        const auto known =
            std::find_if(slot->entries.begin(), slot->entries.end(), [&](const Entry& e) { return e.responder == responder; });
        // Adding twice does not make a receiver hear twice, and one that was removed during a walk
        // gets its old place back.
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

// One that fails does not keep the others from hearing.
static void tell(IResponder& responder, int id, const EventArgs& args)
{
    try {
        responder.handleResponder(id, args);
    } catch (const EventArgs::None&) {
        engine::log("event %d carries more than a script can give: a receiver that reads it does not hear of it", id);
    } catch (const std::exception& error) {
        engine::log("event %d: a receiver failed: %s", id, error.what());
    } catch (...) {
        engine::log("event %d: a receiver failed", id);
    }
}

void ResponderManager::deliver(int id, const EventArgs& arguments, const char* text)
{
    engine::assertGameThread();
    const auto it = m_slots.find(id);
    if (it == m_slots.end()) return;
    // A handler may call clear, which drops the slot from the map; this copy keeps it alive until
    // the walk is over.
    const std::shared_ptr<Slot> slot = it->second;
    ++slot->walks;
    // The list may grow while it is walked.
    for (size_t i = 0; i < slot->entries.size(); ++i) {
        if (!slot->entries[i].alive) continue;
        tell(*slot->entries[i].responder, id, arguments);
        // Sent even if the receiver failed or has just left, as tell lets no exception through. An
        // event without live receivers does not reach the scripts this way.
        if (id >= kFirstScriptEvent) LuaFuncList::sendCustomMsg2Lua(id, text);
    }
    --slot->walks;
    slot->dropDead();
}

int64_t numberFromScript(const engine::ScriptValue& value)
{
    if (const auto* yes = std::get_if<bool>(&value.data)) return *yes;
    if (const auto* whole = std::get_if<int64_t>(&value.data)) return *whole;
    if (const auto* broken = std::get_if<double>(&value.data)) return truncated(*broken);
    // Only strings and kinds without a number of their own get here; the latter are parsed as an
    // empty string.
    return StringUtil::ParseI64(textFromScript(value));
}

std::string textFromScript(const engine::ScriptValue& value)
{
    if (const auto* text = std::get_if<std::string>(&value.data)) return *text;
    if (const auto* broken = std::get_if<double>(&value.data)) return engine::format("%.14g", *broken); // as scripts write it
    // What is neither text nor number gives an empty string, even a bool, which numberFromScript
    // turns into 1 or 0.
    const auto* whole = std::get_if<int64_t>(&value.data);
    return whole ? std::to_string(*whole) : std::string();
}

void ResponderManager::dispatchInLua(int id, const engine::ScriptValue& value)
{
    if (!Instance()) return;
    const auto declared = signatures().find(id);
    const EventSignature* signature = declared == signatures().end() ? eventSignature<>() : declared->second;
    // Owns the converted arguments. EventArgs gets just the bare pointer, so this must live until
    // deliver returns.
    const std::shared_ptr<const void> values = signature->fromScript(value);
    const auto* text = std::get_if<std::string>(&value.data);
    Instance()->deliver(id, EventArgs(values.get()), text ? text->c_str() : nullptr);
}

// A walk that is under way ends with the receiver that it is calling.
void ResponderManager::clear()
{
    // Emptying the map alone would not stop a walk, because deliver holds its slot; the dead marks
    // make it skip the rest.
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
        .fn<[](int id, std::optional<engine::ScriptValue> value) {
            ResponderManager::dispatchInLua(id, value.value_or(engine::ScriptValue()));
            return ResponderManager::Instance();
        }>("dispatchInLua");

} // namespace varn

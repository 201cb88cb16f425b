/*
 * Keeps one script function per event name and calls it when native code raises that event.
 * Scripts register through the binding at the end; each dispatch looks up the handler number,
 * pushes the payload as one table and calls through the current engine's stack. The variants
 * differ in what they do with results: drop them, return one object, or hand them to a callback.
 * Without an engine or a handler a dispatch does nothing.
 */
#include "game/core/script/ScriptEventManager.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"

namespace varn {

ScriptEventManager* ScriptEventManager::Instance()
{
    if (!Singleton::Instance()) new ScriptEventManager();
    return Singleton::Instance();
}

void ScriptEventManager::setEventName(const std::string& name, const engine::ScriptFunction& handler)
{
    // The lookup creates an empty entry for a new name, which the else branch fills. To exchange a
    // handler, removeEventName must come first.
    engine::ScriptFunction& known = m_handlers[name];
    if (known) engine::log("script event %s: it has an answer already, and the new one is not heard", name);
    else known = handler;
}

int ScriptEventManager::getEventHandler(const std::string& name) const
{
    const auto it = m_handlers.find(name);
    // 0 stands for "no handler", and the dispatch methods test for it before they push anything.
    return it == m_handlers.end() ? 0 : it->second.handler();
}

void ScriptEventManager::removeEventName(const std::string& name) { m_handlers.erase(name); }
void ScriptEventManager::removeAllEvent() { m_handlers.clear(); }

void ScriptEventManager::dispatchEvent(const std::string& name)
{
    engine::ScriptEngine* engine = engine::ScriptEngine::current();
    const int handler = getEventHandler(name);
    // Called with no argument at all, so the script function sees nil. The overload with a payload
    // passes a table even when the payload is empty.
    if (engine && handler) engine->stack()->callFunction(handler, 0);
}

void ScriptEventManager::dispatchEvent(const std::string& name, const engine::ScriptDict& payload)
{
    dispatchEventFunc(name, payload, nullptr, 0);
}

engine::ScriptObject* ScriptEventManager::dispatchEventCallback(const std::string& name, const engine::ScriptDict& payload)
{
    engine::ScriptEngine* engine = engine::ScriptEngine::current();
    const int handler = getEventHandler(name);
    if (!engine || !handler) return nullptr;
    engine->stack()->pushDict(payload);
    return engine->stack()->executeFunctionCallback(handler, 1);
}

void ScriptEventManager::dispatchEventFunc(const std::string& name, const engine::ScriptDict& payload,
                                           const std::function<void(lua_State*, int)>& results, int resultCount)
{
    engine::ScriptEngine* engine = engine::ScriptEngine::current();
    const int handler = getEventHandler(name);
    if (!engine || !handler) return;
    engine->stack()->pushDict(payload);
    // One argument, the table. With a count of 0 and no callback, as dispatchEvent passes them,
    // whatever the handler returns is dropped.
    engine->stack()->callFunction(handler, 1, resultCount, results);
}

static const auto eventBinding =
    engine::ScriptClass<ScriptEventManager>("varnextend", "varn.ScriptEventManager")
        .fn<&ScriptEventManager::Instance>("Instance")
        .fn<&ScriptEventManager::setEventName>("setEventName")
        .fn<&ScriptEventManager::getEventHandler>("getEventHandler")
        .fn<&ScriptEventManager::removeEventName>("removeEventName")
        .fn<&ScriptEventManager::removeAllEvent>("removeAllEvent");

} // namespace varn

// Script functions under the names of events. The first registration of a name wins.
#pragma once

#include "engine/script/ScriptEngine.h"
#include "game/core/base/Singleton.h"

#include <functional>
#include <map>
#include <string>

namespace varn {

// The stack of values that a script function is called with, and asked for an object.
using LuaVarnLuaStack = engine::ScriptStack;

class ScriptEventManager : public Singleton<ScriptEventManager> {
public:
    // Made on first use; it lives as long as the process.
    static ScriptEventManager* Instance();

    void setEventName(const std::string& name, const engine::ScriptFunction& handler);
    int getEventHandler(const std::string& name) const;
    void removeEventName(const std::string& name);
    void removeAllEvent();

    void dispatchEvent(const std::string& name);
    void dispatchEvent(const std::string& name, const engine::ScriptDict& payload);
    engine::ScriptObject* dispatchEventCallback(const std::string& name, const engine::ScriptDict& payload);
    void dispatchEventFunc(const std::string& name, const engine::ScriptDict& payload, const std::function<void(lua_State*, int)>& results,
                           int resultCount);

private:
    std::map<std::string, engine::ScriptFunction> m_handlers;
};

} // namespace varn

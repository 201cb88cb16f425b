/*
 * Packs a type number, text parameters and optional objects into one script event and dispatches
 * it.
 */
#include "game/core/script/Cpp2LuaManager.h"

#include "game/core/script/ScriptEventManager.h"

namespace varn {

Cpp2LuaManager* Cpp2LuaManager::Instance()
{
    // The new object is not kept here; the base class has to register it during construction.
    if (!Singleton::Instance()) new Cpp2LuaManager();
    return Singleton::Instance();
}

void Cpp2LuaManager::send2Lua(int type, const std::map<std::string, std::string>& parameters, const engine::ScriptArray& objects)
{
    engine::ScriptDict data(parameters.begin(), parameters.end());
    // A parameter that is itself named "objects" would keep its place, as try_emplace does not
    // overwrite.
    if (!objects.empty()) data.try_emplace("objects", objects);
    ScriptEventManager::Instance()->dispatchEvent("CPP_2_LUA", {{"type", type}, {"data", data}});
}

} // namespace varn

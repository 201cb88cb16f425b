// Prepares the scripts once, at launch, and starts their launcher.
#pragma once

#include "engine/script/ScriptEngine.h"

namespace varn {

class LuaEntry {
public:
    static int init();
    // Adds a native function to a class table that is registered under its script name.
    static void registerToTable(lua_State* L, const char* className, const char* functionName, lua_CFunction function);
};

} // namespace varn

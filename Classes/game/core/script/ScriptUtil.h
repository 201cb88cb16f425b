// Typed fields of the script table on top of the stack. A missing or wrong field is logged and reads as its
// default, so that one broken row never stops the loading.
#pragma once

#include "engine/script/ScriptEngine.h"

#include <string>
#include <vector>

namespace varn {

class ScriptUtil {
public:
    // Leaves the stack as it found it, whatever happened.
    using LuaStatePtr = engine::StackGuard;

    static int getInt(lua_State* L, const char* key);
    static float getFloat(lua_State* L, const char* key);
    static bool getBool(lua_State* L, const char* key);
    static std::string getString(lua_State* L, const char* key);
    // Lists are one text with commas.
    static std::vector<std::string> getStringVector(lua_State* L, const char* key);
    static std::vector<int> getIntVector(lua_State* L, const char* key);
};

} // namespace varn

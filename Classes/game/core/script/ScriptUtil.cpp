/*
 * Reads one named field of the table on top of the stack and converts it to a native type. Each
 * getter pushes the field, tests its type, copies the value and pops it again before it logs a
 * failure, so the table is back on top for the next read. The list getters build on getString.
 */
#include "game/core/script/ScriptUtil.h"

#include "engine/base/Log.h"
#include "engine/script/Binder.h"
#include "game/core/base/StringUtil.h"

#include <cmath>

namespace varn {

namespace {

bool number(lua_State* L, const char* key, lua_Number& value)
{
    lua_getfield(L, -1, key);
    // Texts that read as numbers pass too: "12" gives 12.
    const bool good = lua_isnumber(L, -1) != 0;
    value = good ? lua_tonumber(L, -1) : 0;
    lua_pop(L, 1);
    if (!good) engine::log("[ScriptUtil::getNumber] key %s error!!!", key);
    return good;
}

} // namespace

int ScriptUtil::getInt(lua_State* L, const char* key)
{
    lua_Number value = 0;
    // NaN must go first: it fails both comparisons below, and converting it to int is undefined.
    // The limits serve the same end, so 3e9 gives 2147483647. Fractions are cut towards zero: -2.7
    // gives -2.
    if (!number(L, key, value) || std::isnan(value)) return 0;
    if (value >= 2147483647.0) return 2147483647;
    if (value <= -2147483648.0) return -2147483647 - 1;
    return static_cast<int>(value);
}

float ScriptUtil::getFloat(lua_State* L, const char* key)
{
    lua_Number value = 0;
    number(L, key, value);
    return static_cast<float>(value);
}

bool ScriptUtil::getBool(lua_State* L, const char* key)
{
    lua_getfield(L, -1, key);
    // Strict, unlike Lua's own idea of truth: 1 or "true" is logged and reads as false.
    const bool good = lua_isboolean(L, -1);
    const bool value = good && lua_toboolean(L, -1);
    lua_pop(L, 1);
    if (!good) engine::log("[ScriptUtil::getBool] key %s error!!!", key);
    return value;
}

std::string ScriptUtil::getString(lua_State* L, const char* key)
{
    lua_getfield(L, -1, key);
    // A number counts as a text as well, so a list field that holds the plain number 7 still gives
    // one item.
    const bool good = lua_isstring(L, -1) != 0;
    std::string value = good ? engine::ScriptType<std::string>::get(L, -1) : std::string();
    lua_pop(L, 1);
    if (!good) engine::log("[ScriptUtil::getString] key %s error!!!", key);
    return value;
}

std::vector<std::string> ScriptUtil::getStringVector(lua_State* L, const char* key) { return StringUtil::Split(getString(L, key), ","); }

std::vector<int> ScriptUtil::getIntVector(lua_State* L, const char* key)
{
    std::vector<int> numbers;
    for (const std::string& item : getStringVector(L, key)) numbers.push_back(StringUtil::ParseInt(item));
    return numbers;
}

} // namespace varn

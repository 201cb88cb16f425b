/*
 * Looks up script functions by name and calls them; an unknown name yields an empty function, and
 * nothing is called.
 */
#include "game/core/script/LuaBindDelegate.h"

#include "engine/script/Binder.h"

namespace varn {

engine::ScriptFunction luaBindDelegate::luaFunction(const std::string& name) const
{
    const auto found = m_functions.find(name);
    return found == m_functions.end() ? engine::ScriptFunction() : found->second;
}

void luaBindDelegate::callLuaFunction(const std::string& name) const
{
    // Calls the local copy, so the map may change meanwhile.
    if (const engine::ScriptFunction function = luaFunction(name)) function(name);
}

} // namespace varn

#include "game/core/script/LuaBindDelegate.h"

#include "engine/script/Binder.h"

namespace varn {

void luaBindDelegate::callLuaFunction(const std::string& name) const
{
    const auto found = m_functions.find(name);
    if (found == m_functions.end()) return;
    const engine::ScriptFunction function = found->second;
    function(name);
}

} // namespace varn

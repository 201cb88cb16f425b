/*
 * Calls a named script function and returns the node it built, or null when none is registered.
 */
#include "game/core/script/LuaBindUiDelegate.h"

#include "engine/node/Node.h"

namespace varn {

engine::Node* luaBindUiDelegate::push2LuaCallback(const std::string& name) const
{
    const engine::ScriptFunction function = luaFunction(name);
    return function ? function.call<engine::Node*>(name) : nullptr;
}

} // namespace varn

// For panels whose content the scripts take part in: they register functions under names, which the panel calls to have
// something built or refreshed.
//
//     static const auto binding = withLuaFunctions(engine::ScriptClass<GuildModule>("varnmanual", "varn.GuildModule")).base<...>();
#pragma once

#include "engine/script/Binder.h"
#include "game/core/script/LuaBindDelegate.h"

namespace engine {
class Node;
}

namespace varn {

class luaBindUiDelegate : public luaBindDelegate {
public:
    virtual ~luaBindUiDelegate() = default;
    // Each with the name as the one argument; without such a function nothing happens.
    void push2Lua(const std::string& name) const { callLuaFunction(name); }
    engine::Node* push2LuaCallback(const std::string& name) const;
};

// Gives a script class "setLuaFunction", "removeLuaFunction" and "removeAllFunction".
template <class T>
engine::ScriptClass<T> withLuaFunctions(engine::ScriptClass<T> binding)
{
    return binding
        .template fn<[](T& self, const std::string& name, engine::ScriptFunction function) { self.setLuaFunction(name, function); }>(
            "setLuaFunction")
        .template fn<[](T& self, const std::string& name) { self.removeLuaFunction(name); }>("removeLuaFunction")
        .template fn<[](T& self) { self.removeAllFunction(); }>("removeAllFunction");
}

} // namespace varn

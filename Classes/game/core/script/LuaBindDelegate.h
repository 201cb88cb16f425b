// Script functions that an object keeps under names, and calls at points of its life that it names itself.
#pragma once

#include "engine/script/ScriptEngine.h"

#include <map>
#include <string>

namespace varn {

class luaBindDelegate {
public:
    void setLuaFunction(const std::string& name, engine::ScriptFunction function) { m_functions[name] = std::move(function); }
    void removeLuaFunction(const std::string& name) { m_functions.erase(name); }
    void removeAllFunction() { m_functions.clear(); }

protected:
    // With its name as the one argument. The function may remove itself.
    void callLuaFunction(const std::string& name) const;
    // A copy, so that it outlives its own removal; empty when there is none.
    engine::ScriptFunction luaFunction(const std::string& name) const;

private:
    std::map<std::string, engine::ScriptFunction> m_functions;
};

} // namespace varn

/*
 * Runs Lua code on the engine's shared instance and gathers all that is logged in one string. The
 * log listener holds a pointer to this object, so the destructor has to remove it.
 */
#include "tests/support/Scripts.h"

#include "engine/base/Log.h"

namespace test {

Scripts::Scripts(std::initializer_list<const char*> modules) : engine(engine::ScriptEngine::instance())
{
    engine::setLogToConsole(false);
    engine::setLogListener([this](const std::string& line) { log += line + "\n"; });
    engine::ScriptEngine::setCurrent(engine);
    for (const char* module : modules) engine::registerScriptModule(state(), module);
}

Scripts::~Scripts() { engine::setLogListener(nullptr); }

std::string Scripts::run(const std::string& code)
{
    log.clear();
    engine->execute(code);
    return log;
}

std::string Scripts::eval(const std::string& expression)
{
    // An expression that raises an error leaves result nil, and the log is answered instead. A
    // value of nil arrives as the text "nil".
    run("result = nil  result = tostring(" + expression + ")");
    lua_getglobal(state(), "result");
    const std::string text = lua_isnil(state(), -1) ? log : engine::ScriptType<std::string>::get(state(), -1);
    lua_pop(state(), 1);
    return text;
}

} // namespace test

// The real script engine without the game: runs code and shows what it answers or logs.
#pragma once

#include "engine/script/Binder.h"

#include <initializer_list>
#include <string>

namespace test {

class Scripts {
public:
    explicit Scripts(std::initializer_list<const char*> modules = {});
    ~Scripts();

    // What was logged meanwhile, a line each.
    std::string run(const std::string& code);
    // An expression as text; what was logged when it fails.
    std::string eval(const std::string& expression);
    lua_State* state() const { return engine->state(); }

    engine::ScriptEngine* engine;
    std::string log;
};

} // namespace test

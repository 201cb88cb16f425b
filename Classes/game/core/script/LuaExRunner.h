// Runs a script that the game server sends, when its text is on the list of approved ones.
//
// "server_scripts.sha256" in the packaged root names them, one SHA-256 digest a line in the writing of sha256sum.
// Without that file nothing runs. Downloaded copies of the list do not count.
#pragma once

#include "engine/base/Object.h"

#include <string>

namespace varn {

class LuaExRunner : public engine::Object {
public:
    ENGINE_CREATE(LuaExRunner)
    bool init() { return true; }
    // The name is for the log.
    void setMsg(const std::string& text, const std::string& name = {});
};

} // namespace varn

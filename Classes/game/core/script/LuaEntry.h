// Prepares the scripts once, at launch, and starts their launcher: the classes, the libraries, the functions
// that the launcher itself needs, the search paths and the two script archives.
#pragma once

#include "engine/script/ScriptEngine.h"

namespace varn {

// The bodies of the functions that LuaEntry hands to the scripts.
class CppFuncList {
public:
    static std::string bsReadFile(const std::string& path);
    // An archive from outside the package without a valid signature is refused and its packaged copy taken.
    static bool loadChunksZip(const std::string& path);
    static void setChunksZipKey(std::string_view key, std::string_view sign);
    // A missing file counts as an empty one.
    static std::string getMD5(const std::string& path);
    static void clientBattle(std::string_view message);
};

class LuaEntry {
public:
    // Always 1.
    static int init();
    // Adds a function to a class that is registered under its script name; else does nothing.
    static void registerToTable(lua_State* L, const char* className, const char* functionName, lua_CFunction function);

    // Read their arguments from the top of the stack, so that they serve with "." and ":".
    static int bsReadFile(lua_State* L);
    static int loadChunksZip(lua_State* L);
    static int setChunksZipKey(lua_State* L);
    static int getMD5(lua_State* L);
    static int clientBattle(lua_State* L);
};

} // namespace varn

// Declares the classes of one script module: register_all_varn, register_all_varnnet, ...
#define SCRIPT_MODULES(MODULE) \
    MODULE(varn)               \
    MODULE(varnnet)            \
    MODULE(varnmamager)        \
    MODULE(varnutils)          \
    MODULE(varncommon)         \
    MODULE(varntween)          \
    MODULE(varnextend)         \
    MODULE(varnmodel)          \
    MODULE(varnextra)          \
    MODULE(varnui)             \
    MODULE(varnworld)          \
    MODULE(varnmvc)            \
    MODULE(varncity)           \
    MODULE(varnactoranimation) \
    MODULE(varnbuilding)       \
    MODULE(varnplatform)       \
    MODULE(varnupdate)         \
    MODULE(varnmailmodel)      \
    MODULE(varnbattle)         \
    MODULE(varncurrencymodel)
#define MODULE(name) int register_all_##name(lua_State* L);
SCRIPT_MODULES(MODULE)
#undef MODULE
// What needs more than the binder: the module "varnmanual". It comes last, so that its functions win.
int register_varn_manualbind(lua_State* L);

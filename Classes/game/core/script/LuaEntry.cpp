/*
 * Brings up the script side of the game: registers the native modules and libraries, sets the
 * search paths, loads the script archives and runs the launcher script. LuaEntry::init drives
 * these steps, and their order matters because each relies on the ones before. The static LuaEntry
 * functions unpack arguments from the Lua stack and pass them to CppFuncList, which does the work
 * in plain C++ types.
 */
#include "game/core/script/LuaEntry.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/script/Binder.h"
#include "engine/script/StringPack.h"
#include "game/core/app/BattleStage.h"
#include "game/core/base/CryptManager.h"
#include "game/core/platform/DeviceTools.h"
#include "game/core/script/codec/ProtobufModule.h"

#include <battle.pb.h>

extern "C" int luaopen_cjson(lua_State* L);

// SCRIPT_MODULES is expanded twice: here to define a function for each entry, and in
// registerModules to call it. An entry varnui would define register_all_varnui, which registers
// the module "varnui".
#define MODULE(name)                            \
    int register_all_##name(lua_State* L)       \
    {                                           \
        engine::registerScriptModule(L, #name); \
        return 1;                               \
    }
SCRIPT_MODULES(MODULE)
#undef MODULE

int register_varn_manualbind(lua_State* L)
{
    engine::registerScriptModule(L, "varnmanual");
    return 1;
}

namespace varn {

namespace {

void registerLibraries(lua_State* L)
{
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "preload");
    // Placed in package.preload, so the library is opened when a script first requires
    // "protobuf.c". The function lies on top of the preload table, hence the -2 below.
    lua_pushcfunction(L, luaopen_protobuf_c);
    lua_setfield(L, -2, "protobuf.c");
    // Takes off both package and preload, leaving the stack as it was.
    lua_pop(L, 2);
    engine::registerStringPack(L);
    lua_pushcfunction(L, luaopen_cjson);
    // Opened right away, unlike the one above; its single result becomes the global "cjson", so
    // scripts need no require.
    lua_call(L, 0, 1);
    lua_setglobal(L, "cjson");
}

void registerModules(lua_State* L)
{
    // The engine's own classes come first: the game's name them as bases.
    engine::registerScriptModule(L, "engine");
#define MODULE(name) register_all_##name(L);
    SCRIPT_MODULES(MODULE)
#undef MODULE
    registerLibraries(L);
    register_varn_manualbind(L);
    // Has to follow the registrations, varnmanual included, or classes whose module is still to
    // come would be reported. It only logs; startup goes on.
    for (const std::string& name : engine::undeclaredScriptClasses())
        engine::log("scripts will not find %s: its module is not listed in LuaEntry.h", name);
}

// Updated files lie in a folder of this client's version and hide the packaged ones.
void setSearchPaths(engine::ScriptStack& stack)
{
    std::vector<std::string> paths = engine::files::searchPaths();
    stack.addModulePath(engine::files::packagedRoot() + "script");
    const std::string updates = engine::files::writablePath() + DeviceTools::getInfoFromDevice("game_clientver") + "/res/";
    engine::log("add res path:%s", updates);
    // Goes to the front because the order of the list decides which copy of a file is found first.
    paths.insert(paths.begin(), updates);
    engine::files::setSearchPaths(paths);
}

void loadScripts()
{
    engine::log("Load the ziped framework...");
    engine::log("-------------------------------------");
    engine::log("Load cfgzip:%s", engine::files::fullPath("common.data"));
    engine::log("Load gamezip:%s", engine::files::fullPath("main.data"));
    engine::log("-------------------------------------");
    // The results are not checked here, so a failed archive shows up later, when a script requires
    // something from it.
    CppFuncList::loadChunksZip("common.data");
    CppFuncList::loadChunksZip("main.data");
}

// The stack index of an argument counted from the last one, -1. A missing one reads as none.
int fromTop(lua_State* L, int position)
{
    // With three arguments, -1 gives index 3 and -3 gives index 1. Position -4 would give 0, so
    // index 4 is returned instead, just above the top, which Lua treats as no argument. Counting
    // from the end also means that an extra leading argument, such as the self of a colon call,
    // shifts nothing.
    const int index = lua_gettop(L) + 1 + position;
    return index > 0 ? index : lua_gettop(L) + 1;
}

std::string textArgument(lua_State* L, int position)
{
    // Raises a Lua error when the argument is missing or is neither a string nor a number.
    luaL_checkstring(L, fromTop(L, position));
    return engine::ScriptType<std::string>::get(L, fromTop(L, position));
}

// The first `length` bytes, never beyond the text's end.
std::string_view head(std::string_view text, int64_t length) { return text.substr(0, static_cast<size_t>(std::max<int64_t>(length, 0))); }

int64_t numberArgument(lua_State* L, int position)
{
    // Called for its check alone, which raises a Lua error for anything that is not a number; the
    // value is read below.
    luaL_checknumber(L, fromTop(L, position));
    return engine::scriptInteger(L, fromTop(L, position));
}

} // namespace

// ---- CppFuncList

std::string CppFuncList::bsReadFile(const std::string& path) { return engine::files::read(path); }

bool CppFuncList::loadChunksZip(const std::string& path)
{
    engine::ScriptStack* stack = engine::ScriptEngine::instance()->stack();
    const std::string found = engine::files::fullPath(path);
    // A path that the search does not find is tried as it was given.
    if (stack->loadArchive(found.empty() ? path : found)) return true;
    const std::string packaged = engine::files::packagedRoot() + path;
    // Falls back to the packaged archive, for instance when an updated copy is found but cannot be
    // loaded. If the search had already led to the packaged file, it is not tried a second time.
    return found != packaged && engine::files::exists(packaged) && stack->loadArchive(packaged);
}

void CppFuncList::setChunksZipKey(std::string_view key, std::string_view sign)
{
    engine::ScriptEngine::instance()->stack()->setArchiveKey(key, sign);
}

std::string CppFuncList::getMD5(const std::string& path)
{
    // The whole file is held in memory while its digest is made.
    const std::string bytes = engine::files::read(path);
    return MD5_CTX::GetDataMd5(bytes.data(), bytes.size());
}

// Starts with what could be parsed.
void CppFuncList::clientBattle(std::string_view message)
{
    msg::SCBattleInfo info;
    if (!info.ParseFromArray(message.data(), static_cast<int>(message.size()))) engine::log("the battle message is not complete");
    // Without a current stage the parsed message is dropped.
    if (BattleStage* stage = BattleStage::current()) stage->fight(info);
}

// ---- LuaEntry

int LuaEntry::init()
{
    engine::ScriptEngine* scripts = engine::ScriptEngine::instance();
    engine::ScriptEngine::setCurrent(scripts);
    lua_State* L = scripts->state();
    // Modules and global functions must be in place before any script runs, as the launcher may
    // use them at once.
    registerModules(L);
    lua_register(L, "G_bsReadFile", bsReadFile);
    lua_register(L, "G_reLoadChunksZip", loadChunksZip);
    lua_register(L, "G_setChunksZipKey", setChunksZipKey);
    registerToTable(L, "varn.Game", "clientBattle", clientBattle);
    registerToTable(L, "varn.Game", "getMD5", getMD5);
    // Must come before loadScripts, which looks up the archives along these paths and would
    // otherwise miss updated ones.
    setSearchPaths(*scripts->stack());
    loadScripts();
    scripts->execute("require 'launcher'");
    return 1;
}

void LuaEntry::registerToTable(lua_State* L, const char* className, const char* functionName, lua_CFunction function)
{
    engine::addScriptFunction(L, className, functionName, function);
}

int LuaEntry::bsReadFile(lua_State* L)
{
    engine::ScriptType<std::string>::push(L, CppFuncList::bsReadFile(textArgument(L, -1)));
    return 1;
}

int LuaEntry::loadChunksZip(lua_State* L)
{
    // The script is not told whether loading worked: no value is returned.
    CppFuncList::loadChunksZip(textArgument(L, -1));
    return 0;
}

int LuaEntry::setChunksZipKey(lua_State* L)
{
    // The arguments are key, key length, sign, sign length. A key "abcdef" with length 4 is passed
    // on as "abcd"; a negative length gives an empty text.
    const std::string key = textArgument(L, -4);
    const std::string sign = textArgument(L, -2);
    CppFuncList::setChunksZipKey(head(key, numberArgument(L, -3)), head(sign, numberArgument(L, -1)));
    return 0;
}

int LuaEntry::getMD5(lua_State* L)
{
    engine::ScriptType<std::string>::push(L, CppFuncList::getMD5(textArgument(L, -1)));
    return 1;
}

int LuaEntry::clientBattle(lua_State* L)
{
    // Here the length stands before the message: 3 and "abcdef" pass on "abc". The text is kept in
    // a local because head returns a view into it.
    const std::string message = textArgument(L, -1);
    CppFuncList::clientBattle(head(message, numberArgument(L, -2)));
    return 0;
}

} // namespace varn

/*
 * Runs the game's Lua: builds the interpreter state, stores script functions under number
 * handlers, calls them from native code and turns archive files into modules. refFunction() puts a
 * function into a registry table, and callFunction() fetches it by handler, moves it below the
 * arguments already pushed and hands it to protectedCall(), after which the stack is cut back.
 * execute() takes the same path with a handler of its own. ScriptFunction holds a handler and
 * gives it back through the engine pointer that instance() sets and destroy() clears.
 */
#include "engine/script/ScriptEngine.h"

#include "engine/base/GameThread.h"
#include "engine/base/Log.h"
#include "engine/base/Xxtea.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/files/Signature.h"
#include "engine/script/Binder.h"

#include <luajit.h>

#include <algorithm>

namespace engine {

namespace {

ScriptEngine* theEngine = nullptr;
// instance() leaves this alone, so it stays null until setCurrent() is called.
ScriptEngine* currentEngine = nullptr;
int lastHandler = 0;       // goes on in the next engine: what an earlier one has left names nothing there
const char kFunctions = 0; // registry key of the table of kept functions

// Of calls from the game within one another. A script that answers a question by asking it again would use up the thread's stack.
constexpr int kDeepestCall = 100;

// `print` writes to the game's log.
int print(lua_State* L)
{
    std::string line;
    const int count = lua_gettop(L);
    lua_getglobal(L, "tostring");
    for (int i = 1; i <= count; ++i) {
        // lua_call uses up the function and its argument, so each round needs a fresh copy of
        // tostring.
        lua_pushvalue(L, -1);
        lua_pushvalue(L, i);
        lua_call(L, 1, 1);
        if (i > 1) line += '\t';
        line += ScriptType<std::string>::get(L, -1);
        lua_pop(L, 1);
    }
    logLine(line);
    return 0;
}

} // namespace

// ---- StackGuard

StackGuard::StackGuard(lua_State* L) : m_state(L), m_height(L ? lua_gettop(L) : 0) {}
StackGuard::~StackGuard()
{
    if (m_state) lua_settop(m_state, m_height);
}

// ---- ScriptStack

ScriptStack::ScriptStack() : m_state(luaL_newstate())
{
    luaL_openlibs(m_state);
    // Debian's LuaJIT miscompiles now and then: a table's `row[field] = body[field]` then stores nil.
    luaJIT_setmode(m_state, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF);
    openObjects(m_state);
    // Has to follow luaL_openlibs, which sets a print of its own.
    lua_pushcfunction(m_state, print);
    lua_setglobal(m_state, "print");
    // The address serves as the key, so no string or number key in the registry can collide with
    // it.
    lua_pushlightuserdata(m_state, const_cast<char*>(&kFunctions));
    lua_newtable(m_state);
    lua_rawset(m_state, LUA_REGISTRYINDEX);
    // Modules come from the game's own folders and archives, not from what is installed on the machine.
    lua_getglobal(m_state, "package");
    for (const char* path : {"path", "cpath"}) {
        lua_pushstring(m_state, "");
        lua_setfield(m_state, -2, path);
    }
    lua_pop(m_state, 1);
}

ScriptStack::~ScriptStack() { lua_close(m_state); }

// Lua numbers are doubles, exact for whole numbers up to 2^53: 9007199254740993 arrives as
// 9007199254740992.
void ScriptStack::pushInt(int64_t value) { lua_pushnumber(m_state, static_cast<lua_Number>(value)); }
void ScriptStack::pushText(std::string_view bytes) { lua_pushlstring(m_state, bytes.data(), bytes.size()); }
void ScriptStack::pushDict(const ScriptDict& values) { ScriptType<ScriptDict>::push(m_state, values); }
void ScriptStack::pushObject(ScriptObject* object, const char* typeName) { pushScriptObject(m_state, object, typeName); }

int ScriptStack::refFunction(lua_State* L, int index)
{
    // Copied before anything else is pushed, because a negative index such as -1 would then mean
    // another value. The caller's own value stays where it was.
    lua_pushvalue(L, index);
    lua_pushlightuserdata(L, const_cast<char*>(&kFunctions));
    lua_rawget(L, LUA_REGISTRYINDEX);
    lua_insert(L, -2);
    lua_rawseti(L, -2, ++lastHandler);
    lua_pop(L, 1);
    return lastHandler;
}

void ScriptStack::releaseFunction(int handler)
{
    // Numbers only count up, so releasing a handler twice merely clears an entry that is already
    // nil.
    if (handler <= 0) return;
    lua_pushlightuserdata(m_state, const_cast<char*>(&kFunctions));
    lua_rawget(m_state, LUA_REGISTRYINDEX);
    lua_pushnil(m_state);
    lua_rawseti(m_state, -2, handler);
    lua_pop(m_state, 1);
}

// Leaves one value on success and nothing on failure, so callers need no clean-up for an unknown
// or released handler.
bool ScriptStack::pushFunction(lua_State* L, int handler)
{
    lua_pushlightuserdata(L, const_cast<char*>(&kFunctions));
    lua_rawget(L, LUA_REGISTRYINDEX);
    lua_rawgeti(L, -1, handler);
    lua_remove(L, -2);
    if (lua_isfunction(L, -1)) return true;
    lua_pop(L, 1);
    return false;
}

// Expects the function below its arguments. Errors go to the scripts' own handler.
bool ScriptStack::protectedCall(int arguments, int results)
{
    // With a height of 5 and 2 arguments the function is at 3. The error handler is inserted there
    // and moves the function to 4; results then start at 4 until the handler is removed from below
    // them.
    const int function = lua_gettop(m_state) - arguments;
    // Raw: scripts may make the reading of unknown globals an error, and nothing would catch it here.
    lua_pushliteral(m_state, "__G__TRACKBACK__");
    lua_rawget(m_state, LUA_GLOBALSINDEX);
    const bool handled = lua_isfunction(m_state, -1);
    if (handled) lua_insert(m_state, function);
    else lua_pop(m_state, 1);

    const int status = lua_pcall(m_state, arguments, results, handled ? function : 0);
    if (status != 0) {
        // A run-time error has already been through the scripts' handler. Memory errors and errors
        // inside that handler have not, so they are logged here.
        if (!handled || status != LUA_ERRRUN) log("script error: %s", ScriptType<std::string>::get(m_state, -1));
        lua_settop(m_state, function - 1);
        return false;
    }
    if (handled) lua_remove(m_state, function);
    return true;
}

bool ScriptStack::callFunction(int handler, int arguments) { return callFunction(handler, arguments, 0, nullptr); }

bool ScriptStack::callFunction(int handler, int arguments, int resultCount, const std::function<void(lua_State*, int)>& results)
{
    assertGameThread();
    // The height without the arguments. Every way out returns to it, so the arguments are gone
    // even when nothing was called.
    const int bottom = lua_gettop(m_state) - arguments;
    // True when 100 calls are already running within one another: the 101st is refused.
    const bool endless = m_callDepth == kDeepestCall;
    if (endless) {
        luaL_traceback(m_state, m_state, "the scripts and the game call each other without end", 0);
        log("script error: %s", ScriptType<std::string>::get(m_state, -1));
    }
    if (endless || !pushFunction(handler)) {
        lua_settop(m_state, bottom);
        return false;
    }
    // The arguments were pushed first, but lua_pcall wants the function beneath them.
    lua_insert(m_state, bottom + 1);
    ++m_callDepth;
    const bool good = protectedCall(arguments, resultCount);
    // Runs before the depth drops, so a clean() from inside it cannot wipe the results. They are
    // cut off right afterwards, so whatever is needed must be taken out here.
    if (good && results) results(m_state, resultCount);
    --m_callDepth;
    lua_settop(m_state, bottom);
    return good;
}

ScriptObject* ScriptStack::executeFunctionCallback(int handler, int arguments)
{
    ScriptObject* object = nullptr;
    // The pointer stays null if the call fails, since the lambda then does not run.
    callFunction(handler, arguments, 1, [&object](lua_State* L, int) { object = scriptObject<ScriptObject>(L, -1); });
    return object;
}

void ScriptStack::clean()
{
    if (m_callDepth == 0) lua_settop(m_state, 0);
}

bool ScriptStack::loadArchive(const std::string& fullPath)
{
    std::string bytes = files::read(fullPath);
    if (bytes.empty()) {
        log("script archive %s is missing", fullPath);
        return false;
    }
    // Checked on the bytes as stored, before deciphering, so an enciphered archive is signed in
    // its enciphered form.
    if (!files::isTrusted(fullPath, bytes)) {
        log("script archive %s has no valid signature and is not loaded", fullPath);
        return false;
    }
    // Every string begins with an empty sign, so without the first test plain archives would be
    // deciphered too. Archives lacking the sign are read as they are.
    if (!m_archiveSign.empty() && bytes.starts_with(m_archiveSign)) {
        bytes = decryptXxtea(std::string_view(bytes).substr(m_archiveSign.size()), m_archiveKey).value_or("");
        if (bytes.empty()) {
            log("script archive %s is broken: it cannot be deciphered", fullPath);
            return false;
        }
    }
    // All or nothing: half of a new version would not fit the other half of the old one.
    const auto entries = archive::readZip(bytes, fullPath);
    if (!entries) return false;

    const StackGuard guard(m_state);
    lua_getglobal(m_state, "package");
    lua_getfield(m_state, -1, "preload");
    for (const archive::Entry& entry : *entries) {
        // Gives the name that require uses: "app/views/Main.lua" becomes "app.views.Main".
        std::string module = entry.name.substr(0, entry.name.rfind('.'));
        std::replace(module.begin(), module.end(), '/', '.');
        // Only compiles; the module runs at its first require. One that is already in
        // package.loaded stays in use, because require looks there first. The "@" makes Lua report
        // the chunk as a file name.
        if (luaL_loadbuffer(m_state, entry.bytes.data(), entry.bytes.size(), ("@" + entry.name).c_str()) == 0) {
            lua_setfield(m_state, -2, module.c_str());
            continue;
        }
        log("script %s of %s: %s", entry.name, fullPath, lua_tostring(m_state, -1));
        // Removes the error message, so that the preload table is on top again for the next entry.
        lua_pop(m_state, 1);
    }
    return true;
}

void ScriptStack::setArchiveKey(std::string_view key, std::string_view sign)
{
    m_archiveKey = key;
    m_archiveSign = sign;
}

void ScriptStack::addModulePath(const std::string& folder)
{
    const StackGuard guard(m_state);
    lua_getglobal(m_state, "package");
    lua_getfield(m_state, -1, "path");
    const std::string old = ScriptType<std::string>::get(m_state, -1);
    // Appended, so earlier folders are searched first: "a/?.lua" and folder "b" give
    // "a/?.lua;b/?.lua". Preloaded modules still come before both.
    ScriptType<std::string>::push(m_state, old + (old.empty() ? "" : ";") + folder + "/?.lua");
    lua_setfield(m_state, -3, "path");
}

// ---- ScriptEngine

ScriptEngine::ScriptEngine() : m_stack(new ScriptStack()) {}
ScriptEngine::~ScriptEngine() { m_stack->release(); }

ScriptEngine* ScriptEngine::instance()
{
    if (!theEngine) theEngine = new ScriptEngine();
    return theEngine;
}

void ScriptEngine::destroy()
{
    // Cleared first, so that code run by the deletion finds no current engine, while instance()
    // still returns the old one.
    currentEngine = nullptr;
    delete theEngine; // the objects that go with it still find it
    theEngine = nullptr;
}

ScriptEngine* ScriptEngine::current() { return currentEngine; }
void ScriptEngine::setCurrent(ScriptEngine* engine) { currentEngine = engine; }

bool ScriptEngine::execute(const std::string& chunk)
{
    // refFunction() copies the chunk, so the original, or the message of a compile error, is still
    // on the stack at the end.
    const StackGuard guard(state());
    if (luaL_loadbuffer(state(), chunk.data(), chunk.size(), chunk.c_str()) != 0) return false;
    const int handler = m_stack->refFunction(state(), -1);
    const bool good = m_stack->callFunction(handler, 0);
    m_stack->releaseFunction(handler);
    return good;
}

// ---- ScriptFunction

ScriptFunction::ScriptFunction(int handler)
{
    // Leaves an empty callback, which tests false and reports handler 0.
    if (handler <= 0) return;
    // Takes over the handler. Share it by copying this object: a second one built from the same
    // number would release it on its own.
    m_handler = std::shared_ptr<int>(new int(handler), [](int* kept) {
        // May run after the engine has gone, or when a later one exists. If the old engine got as
        // far as 7, the new one starts at 8, so releasing 7 touches none of its functions.
        if (theEngine) theEngine->stack()->releaseFunction(*kept);
        delete kept;
    });
}

} // namespace engine

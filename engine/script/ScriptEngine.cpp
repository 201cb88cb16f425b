#include "engine/script/ScriptEngine.h"

#include "engine/base/Log.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/script/Binder.h"

#include <tolua++.h>

#include <algorithm>

namespace engine {

namespace {

ScriptEngine* theEngine = nullptr;
ScriptEngine* currentEngine = nullptr;
bool destroyed = false;
const char kFunctions = 0;          // registry key of the table of kept functions

} // namespace

// ---- ScriptStack

ScriptStack::ScriptStack() : m_state(luaL_newstate())
{
    luaL_openlibs(m_state);
    tolua_open(m_state);
    lua_pushlightuserdata(m_state, const_cast<char*>(&kFunctions));
    lua_newtable(m_state);
    lua_rawset(m_state, LUA_REGISTRYINDEX);
}

ScriptStack::~ScriptStack() { lua_close(m_state); }

void ScriptStack::pushInt(int64_t value) { lua_pushnumber(m_state, static_cast<lua_Number>(value)); }
void ScriptStack::pushFloat(double value) { lua_pushnumber(m_state, value); }
void ScriptStack::pushBool(bool value) { lua_pushboolean(m_state, value); }
void ScriptStack::pushNil() { lua_pushnil(m_state); }
void ScriptStack::pushText(std::string_view bytes) { lua_pushlstring(m_state, bytes.data(), bytes.size()); }
void ScriptStack::pushValue(const ScriptValue& value) { ScriptType<ScriptValue>::push(m_state, value); }
void ScriptStack::pushDict(const ScriptDict& values) { ScriptType<ScriptDict>::push(m_state, values); }
void ScriptStack::pushObject(ScriptObject* object, const char* typeName) { pushScriptObject(m_state, object, nullptr, typeName); }

int ScriptStack::refFunction(int index)
{
    lua_pushvalue(m_state, index);
    lua_pushlightuserdata(m_state, const_cast<char*>(&kFunctions));
    lua_rawget(m_state, LUA_REGISTRYINDEX);
    lua_insert(m_state, -2);
    lua_rawseti(m_state, -2, ++m_nextHandler);
    lua_pop(m_state, 1);
    return m_nextHandler;
}

void ScriptStack::releaseFunction(int handler)
{
    if (handler <= 0) return;
    lua_pushlightuserdata(m_state, const_cast<char*>(&kFunctions));
    lua_rawget(m_state, LUA_REGISTRYINDEX);
    lua_pushnil(m_state);
    lua_rawseti(m_state, -2, handler);
    lua_pop(m_state, 1);
}

bool ScriptStack::pushFunction(int handler)
{
    lua_pushlightuserdata(m_state, const_cast<char*>(&kFunctions));
    lua_rawget(m_state, LUA_REGISTRYINDEX);
    lua_rawgeti(m_state, -1, handler);
    lua_remove(m_state, -2);
    if (lua_isfunction(m_state, -1)) return true;
    lua_pop(m_state, 1);
    return false;
}

// Expects the function below its arguments. Errors go to the scripts' own handler.
bool ScriptStack::protectedCall(int arguments, int results)
{
    const int function = lua_gettop(m_state) - arguments;
    lua_getglobal(m_state, "__G__TRACKBACK__");
    const bool handled = lua_isfunction(m_state, -1);
    if (handled) lua_insert(m_state, function);
    else lua_pop(m_state, 1);

    ++m_callDepth;
    const int status = lua_pcall(m_state, arguments, results, handled ? function : 0);
    --m_callDepth;
    if (status != 0) {
        if (!handled) log("script error: %s", lua_tostring(m_state, -1));
        lua_settop(m_state, function - 1);
        return false;
    }
    if (handled) lua_remove(m_state, function);
    return true;
}

bool ScriptStack::callFunction(int handler, int arguments) { return callFunction(handler, arguments, 0, nullptr); }

bool ScriptStack::callFunction(int handler, int arguments, int resultCount, const std::function<void(lua_State*, int)>& results)
{
    if (!pushFunction(handler)) {
        lua_pop(m_state, arguments);
        return false;
    }
    lua_insert(m_state, -arguments - 1);
    const int bottom = lua_gettop(m_state) - arguments - 1;
    if (!protectedCall(arguments, resultCount)) return false;
    if (results) results(m_state, resultCount);
    lua_settop(m_state, bottom);
    return true;
}

ScriptObject* ScriptStack::executeFunctionCallback(int handler, int arguments)
{
    ScriptObject* object = nullptr;
    callFunction(handler, arguments, 1, [&](lua_State* L, int) { object = scriptObject<ScriptObject>(L, lua_gettop(L)); });
    return object;
}

void ScriptStack::clean() { lua_settop(m_state, 0); }

bool ScriptStack::loadArchive(const std::string& fullPath)
{
    const std::string bytes = files::read(fullPath);
    return !bytes.empty() && loadArchive(bytes, fullPath);
}

bool ScriptStack::loadArchive(std::string_view bytes, const std::string& name)
{
    lua_getglobal(m_state, "package");
    lua_getfield(m_state, -1, "preload");
    const bool good = archive::readZip(bytes, [&](archive::Entry&& entry) {
        std::string module = entry.name.substr(0, entry.name.rfind('.'));
        std::replace(module.begin(), module.end(), '/', '.');
        if (luaL_loadbuffer(m_state, entry.bytes.data(), entry.bytes.size(), ("@" + entry.name).c_str()) != 0) {
            log("script %s of %s: %s", entry.name, name, lua_tostring(m_state, -1));
            lua_pop(m_state, 1);
            return;
        }
        lua_setfield(m_state, -2, module.c_str());
    });
    lua_pop(m_state, 2);
    if (!good) log("script archive %s is broken", name);
    return good;
}

void ScriptStack::setArchiveKey(std::string_view key, std::string_view sign)
{
    m_key = key;
    m_sign = sign;
}

void ScriptStack::addModulePath(const std::string& folder)
{
    lua_getglobal(m_state, "package");
    lua_getfield(m_state, -1, "path");
    const std::string path = std::string(lua_tostring(m_state, -1)) + ";" + folder + "/?.lua";
    lua_pop(m_state, 1);
    lua_pushlstring(m_state, path.data(), path.size());
    lua_setfield(m_state, -2, "path");
    lua_pop(m_state, 1);
}

// ---- ScriptEngine

ScriptEngine::ScriptEngine() : m_stack(new ScriptStack()) {}
ScriptEngine::~ScriptEngine() { m_stack->release(); }

ScriptEngine* ScriptEngine::instance()
{
    if (!theEngine && !destroyed) theEngine = new ScriptEngine();
    return theEngine;
}

void ScriptEngine::destroy()
{
    currentEngine = nullptr;
    destroyed = true;
    delete std::exchange(theEngine, nullptr);
}

ScriptEngine* ScriptEngine::current() { return currentEngine; }
void ScriptEngine::setCurrent(ScriptEngine* engine) { currentEngine = engine; }

bool ScriptEngine::execute(const std::string& chunk)
{
    lua_State* L = state();
    if (luaL_loadbuffer(L, chunk.data(), chunk.size(), chunk.c_str()) != 0) {
        lua_pop(L, 1);
        return false;
    }
    const int handler = m_stack->refFunction(-1);
    lua_pop(L, 1);
    const bool good = m_stack->callFunction(handler, 0);
    m_stack->releaseFunction(handler);
    return good;
}

// ---- ScriptFunction

ScriptFunction::ScriptFunction(int handler)
{
    if (handler <= 0) return;
    m_handler = std::shared_ptr<int>(new int(handler), [](int* kept) {
        if (theEngine) theEngine->stack()->releaseFunction(*kept);
        delete kept;
    });
}

} // namespace engine

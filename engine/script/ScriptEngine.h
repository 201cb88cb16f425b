// The one Lua state of the game, its stack of values, and the functions that scripts left as callbacks.
#pragma once

#include "engine/script/ScriptValue.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

struct lua_State;
using lua_CFunction = int (*)(lua_State*);

namespace engine {

class ScriptStack : public Object {
public:
    lua_State* state() const { return m_state; }

    void pushInt(int64_t value);
    void pushText(std::string_view bytes);
    void pushDict(const ScriptDict& values);
    // A null or dead object is pushed as nil; without a type name it appears as its own class.
    void pushObject(ScriptObject* object, const char* typeName = nullptr);

    // Keeps the function at the given place of a stack, be it that of a coroutine; handlers count from 1.
    int refFunction(lua_State* L, int index);
    void releaseFunction(int handler);
    bool pushFunction(lua_State* L, int handler);
    bool pushFunction(int handler) { return pushFunction(m_state, handler); }

    // Calls with the topmost `arguments` values; nothing is left of them. False after an error.
    bool callFunction(int handler, int arguments);
    // `results` runs while the answers are on the stack.
    bool callFunction(int handler, int arguments, int resultCount, const std::function<void(lua_State*, int)>& results);
    // The object that the function answers, or null.
    ScriptObject* executeFunctionCallback(int handler, int arguments);

    // Back to an empty stack; while a script runs, its own values stay.
    void clean();

    // Each file of the archive becomes a preloaded module and replaces the one of that name. False when it is
    // missing or broken, or comes from outside the package without a valid signature; see Signature.h.
    bool loadArchive(const std::string& fullPath);
    // From now on archives that begin with the sign are deciphered first.
    void setArchiveKey(std::string_view key, std::string_view sign);
    void addModulePath(const std::string& folder);

private:
    friend class ScriptEngine;
    ScriptStack();
    ~ScriptStack() override;
    bool protectedCall(int arguments, int results);

    lua_State* m_state = nullptr;
    int m_callDepth = 0;
    std::string m_archiveKey;
    std::string m_archiveSign;
};

class ScriptEngine {
public:
    // Made on first use, also after destroy().
    static ScriptEngine* instance();
    static void destroy();

    // The engine that native code should use; it can be cleared before the engine itself goes.
    static ScriptEngine* current();
    static void setCurrent(ScriptEngine* engine);

    ScriptStack* stack() const { return m_stack; }
    lua_State* state() const { return m_stack->state(); }

    // Runs a text as one chunk. A compile error is silent, a run-time error goes to "__G__TRACKBACK__".
    bool execute(const std::string& chunk);

private:
    ScriptEngine();
    ~ScriptEngine();
    ScriptStack* m_stack;
};

// Puts the stack back to the height that it had, whatever happens in between. What lies below belongs to a
// running script, a coroutine or an outer reader.
class StackGuard {
public:
    explicit StackGuard(lua_State* L);
    ~StackGuard();
    StackGuard(const StackGuard&) = delete;
    StackGuard& operator=(const StackGuard&) = delete;

private:
    lua_State* m_state;
    int m_height;
};

// A script function kept as a callback; copies share it, and the last one lets it go.
class ScriptFunction {
public:
    ScriptFunction() = default;
    explicit ScriptFunction(int handler);

    explicit operator bool() const { return m_handler != nullptr; }
    int handler() const { return m_handler ? *m_handler : 0; }

    // Arguments are pushed by the binder's rules; see Binder.h.
    template <class... Args>
    void operator()(const Args&... args) const;
    // The first result, or a default value.
    template <class R, class... Args>
    R call(const Args&... args) const;

private:
    std::shared_ptr<int> m_handler;
};

} // namespace engine

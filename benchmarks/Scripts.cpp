// What it costs a script to call a bound method with two arguments.
#include "benchmarks/Bench.h"

#include "engine/script/Binder.h"

using namespace engine;

namespace {

constexpr const char* kCalls = "for i = 1, 1000000 do counter:add(i, 2) end";

struct Counter : ScriptObject {
    int32_t add(int32_t a, int32_t b) { return total += a ^ b; }
    int32_t total = 0;
};

const auto binding = ScriptClass<Counter>("bench", "bench.Counter").constructor().fn<&Counter::add>("add");

int addByHand(lua_State* L)
{
    auto* counter = *static_cast<Counter**>(luaL_checkudata(L, 1, "counter by hand"));
    lua_pushinteger(L, counter->add(static_cast<int32_t>(luaL_checkinteger(L, 2)), static_cast<int32_t>(luaL_checkinteger(L, 3))));
    return 1;
}

void pushByHand(lua_State* L, Counter* counter)
{
    *static_cast<Counter**>(lua_newuserdata(L, sizeof counter)) = counter;
    luaL_newmetatable(L, "counter by hand");
    lua_newtable(L);
    lua_pushcfunction(L, addByHand);
    lua_setfield(L, -2, "add");
    lua_setfield(L, -2, "__index");
    lua_setmetatable(L, -2);
}

} // namespace

BENCH(scripts, 1.5, "the same method bound by hand with Lua's own interface")
{
    ScriptEngine* scripts = ScriptEngine::instance();
    lua_State* L = scripts->state();
    registerScriptModule(L, "bench");
    Counter counter;
    const auto run = [&](const std::function<void()>& push) {
        return [=] {
            push();
            lua_setglobal(L, "counter");
            scripts->execute(kCalls);
        };
    };
    return bench::ratio(run([&] { pushScriptObject(L, &counter); }), run([&] { pushByHand(L, &counter); }));
}

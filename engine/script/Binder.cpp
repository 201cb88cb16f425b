#include "engine/script/Binder.h"

#include "engine/base/Log.h"

#include <tolua++.h>

#include <algorithm>
#include <cstdlib>

namespace engine {

namespace {

struct Classes {
    std::vector<ScriptClassInfo*> all;
    std::unordered_map<std::type_index, ScriptClassInfo*> byType;
    std::unordered_map<const void*, ScriptClassInfo*> byTag;
};

// Filled before main() by the bindings beside the classes.
Classes& classes()
{
    static auto* instance = new Classes();
    return *instance;
}

const char kClassMark = 0;          // stands in every class table

int collect(lua_State* L)
{
    auto* box = static_cast<ScriptBox*>(lua_touserdata(L, 1));
    if (!box || !box->object) return 0;
    ScriptObject* object = box->object;
    const bool owned = box->owned;
    if (ScriptBox::of(*object) == box) ScriptBox::attach(*object, nullptr);
    *box = ScriptBox();
    if (!owned) return 0;
    // A counted object may have found other holders meanwhile.
    if (auto* counted = dynamic_cast<Object*>(object)) counted->release();
    else delete object;
    return 0;
}

int equal(lua_State* L)
{
    const ScriptBox* a = scriptBox(L, 1);
    const ScriptBox* b = scriptBox(L, 2);
    lua_pushboolean(L, a && b && a->object == b->object);
    return 1;
}

// The classes of a module with their bases before them.
void orderClass(ScriptClassInfo* info, std::vector<ScriptClassInfo*>& order)
{
    if (std::find(order.begin(), order.end(), info) != order.end()) return;
    if (info->base)
        if (const auto base = classes().byTag.find(info->base); base != classes().byTag.end() && base->second->module == info->module) orderClass(base->second, order);
    order.push_back(info);
}

void declare(lua_State* L, const ScriptClassInfo& info)
{
    std::string base = info.baseName;
    if (info.base)
        if (const auto it = classes().byTag.find(info.base); it != classes().byTag.end()) base = it->second->name;

    const size_t dot = info.name.rfind('.');
    const std::string shortName = info.name.substr(dot == std::string::npos ? 0 : dot + 1);
    tolua_usertype(L, info.name.c_str());
    tolua_cclass(L, shortName.c_str(), info.name.c_str(), base.c_str(), nullptr);

    luaL_getmetatable(L, info.name.c_str());
    // Everything that its bases can do, so that a look-up needs one table only.
    if (!base.empty()) {
        luaL_getmetatable(L, base.c_str());
        if (lua_istable(L, -1)) {
            lua_pushnil(L);
            while (lua_next(L, -2)) {
                lua_pushvalue(L, -2);
                const bool method = lua_isfunction(L, -2) && !(lua_type(L, -1) == LUA_TSTRING && std::string_view(lua_tostring(L, -1)).starts_with("__"))
                                 && !(lua_type(L, -1) == LUA_TSTRING && std::string_view(lua_tostring(L, -1)) == "new");
                if (method) {
                    lua_insert(L, -2);
                    lua_rawset(L, -5);
                } else {
                    lua_pop(L, 2);
                }
            }
        }
        lua_pop(L, 1);
    }
    for (const auto& function : info.functions) {
        lua_pushstring(L, function.name);
        lua_pushcfunction(L, function.function);
        lua_rawset(L, -3);
    }
    lua_pushlightuserdata(L, const_cast<char*>(&kClassMark));
    lua_pushboolean(L, 1);
    lua_rawset(L, -3);
    lua_pushstring(L, "__index");
    lua_pushvalue(L, -2);
    lua_rawset(L, -3);
    lua_pushstring(L, "__gc");
    lua_pushcfunction(L, collect);
    lua_rawset(L, -3);
    lua_pushstring(L, "__eq");
    lua_pushcfunction(L, equal);
    lua_rawset(L, -3);
    lua_pop(L, 1);
}

} // namespace

void addScriptClass(std::type_index type, ScriptClassInfo* info)
{
    classes().all.push_back(info);
    classes().byType.emplace(type, info);
    classes().byTag.emplace(info->type, info);
}

void registerScriptModule(lua_State* L, const char* module)
{
    std::vector<ScriptClassInfo*> order;
    for (ScriptClassInfo* info : classes().all)
        if (info->module == module) orderClass(info, order);
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    tolua_open(L);
    for (const ScriptClassInfo* info : order) {
        luaL_getmetatable(L, info->name.c_str());
        const bool known = lua_istable(L, -1);
        lua_pop(L, 1);
        if (known) continue;
        const size_t dot = info->name.find('.');
        const std::string table = dot == std::string::npos ? std::string() : info->name.substr(0, dot);
        tolua_beginmodule(L, nullptr);
        if (!table.empty()) {
            tolua_module(L, table.c_str(), 0);
            tolua_beginmodule(L, table.c_str());
        }
        declare(L, *info);
        if (!table.empty()) tolua_endmodule(L);
        tolua_endmodule(L);
    }
    lua_pop(L, 1);
}

void pushScriptObject(lua_State* L, ScriptObject* object, const void* fallbackType, const char* typeName)
{
    if (!object) {
        lua_pushnil(L);
        return;
    }
    if (ScriptBox* box = ScriptBox::of(*object)) {
        // One value for one object: what scripts compare and keep as a key stays the same.
        lua_pushlightuserdata(L, box);
        lua_rawget(L, LUA_REGISTRYINDEX);
        if (!lua_isnil(L, -1)) {
            lua_rawgeti(L, -1, 1);
            lua_remove(L, -2);
            if (!lua_isnil(L, -1)) return;
        }
        lua_pop(L, 1);
    }
    std::string name = typeName ? typeName : "";
    if (name.empty()) {
        const auto own = classes().byType.find(typeid(*object));
        if (own != classes().byType.end()) name = own->second->name;
        else if (const auto known = classes().byTag.find(fallbackType); known != classes().byTag.end()) name = known->second->name;
    }
    auto* box = static_cast<ScriptBox*>(lua_newuserdata(L, sizeof(ScriptBox)));
    new (box) ScriptBox{object, nullptr, nullptr, false};
    ScriptBox::attach(*object, box);
    luaL_getmetatable(L, name.c_str());
    if (lua_istable(L, -1)) lua_setmetatable(L, -2);
    else lua_pop(L, 1);
    // Found again by its address, held weakly.
    lua_pushlightuserdata(L, box);
    lua_createtable(L, 1, 0);
    lua_pushvalue(L, -3);
    lua_rawseti(L, -2, 1);
    luaL_newmetatable(L, "engine.weak");
    lua_pushstring(L, "v");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    lua_rawset(L, LUA_REGISTRYINDEX);
}

bool isScriptClassTable(lua_State* L, int index)
{
    lua_pushlightuserdata(L, const_cast<char*>(&kClassMark));
    lua_rawget(L, index);
    const bool marked = lua_toboolean(L, -1) != 0;
    lua_pop(L, 1);
    return marked;
}

ScriptBox* scriptBox(lua_State* L, int index)
{
    auto* box = lua_type(L, index) == LUA_TUSERDATA ? static_cast<ScriptBox*>(lua_touserdata(L, index)) : nullptr;
    return box && box->object ? box : nullptr;
}

void scriptArgumentError(lua_State* L, int found, int expected)
{
    lua_Debug info{};
    const char* name = lua_getstack(L, 0, &info) && lua_getinfo(L, "n", &info) && info.name ? info.name : "?";
    luaL_error(L, "%s has wrong arguments: %d given, up to %d expected, or a wrong kind", name, found, expected);
    std::abort();
}

int64_t scriptInteger(lua_State* L, int index)
{
    // A text keeps all digits of a 64-bit id, which a number would lose.
    if (lua_type(L, index) == LUA_TSTRING) {
        char* end = nullptr;
        const char* text = lua_tostring(L, index);
        const long long value = std::strtoll(text, &end, 10);
        if (end != text && *end == 0) return value;
    }
    const lua_Number number = lua_tonumber(L, index);
    if (!(number > -9.2233720368547e18)) return number == number ? INT64_MIN : 0;
    return number < 9.2233720368547e18 ? static_cast<int64_t>(number) : INT64_MAX;
}

float scriptField(lua_State* L, int index, const char* name)
{
    lua_getfield(L, index, name);
    const auto value = static_cast<float>(lua_tonumber(L, -1));
    lua_pop(L, 1);
    return value;
}

void pushFields(lua_State* L, std::initializer_list<std::pair<const char*, double>> fields)
{
    lua_createtable(L, 0, static_cast<int>(fields.size()));
    for (const auto& [name, value] : fields) {
        lua_pushnumber(L, value);
        lua_setfield(L, -2, name);
    }
}

ScriptFunction ScriptType<ScriptFunction>::get(lua_State* L, int i)
{
    ScriptEngine* engine = ScriptEngine::instance();
    if (!engine || !lua_isfunction(L, i)) return {};
    // The call may come from a coroutine, whose stack is its own.
    if (L == engine->state()) return ScriptFunction(engine->stack()->refFunction(i));
    lua_pushvalue(L, i);
    lua_xmove(L, engine->state(), 1);
    const int handler = engine->stack()->refFunction(-1);
    lua_pop(engine->state(), 1);
    return ScriptFunction(handler);
}

void ScriptType<ScriptFunction>::push(lua_State* L, const ScriptFunction& v)
{
    ScriptEngine* engine = ScriptEngine::instance();
    if (!engine || !engine->stack()->pushFunction(v.handler())) lua_pushnil(L);
}

ScriptValue ScriptType<ScriptValue>::get(lua_State* L, int i)
{
    switch (lua_type(L, i)) {
    case LUA_TBOOLEAN: return lua_toboolean(L, i) != 0;
    case LUA_TNUMBER: {
        const double number = lua_tonumber(L, i);
        const auto whole = scriptInteger(L, i);
        return static_cast<double>(whole) == number ? ScriptValue(whole) : ScriptValue(number);
    }
    case LUA_TSTRING: return ScriptType<std::string>::get(L, i);
    case LUA_TTABLE: return ScriptType<ScriptDict>::get(L, i);
    case LUA_TUSERDATA: return ScriptValue(scriptObject<ScriptObject>(L, i));
    default: return {};
    }
}

void ScriptType<ScriptValue>::push(lua_State* L, const ScriptValue& v)
{
    struct Push {
        lua_State* L;
        void operator()(std::monostate) const { lua_pushnil(L); }
        void operator()(bool b) const { lua_pushboolean(L, b); }
        void operator()(int64_t n) const { lua_pushnumber(L, static_cast<lua_Number>(n)); }
        void operator()(double n) const { lua_pushnumber(L, n); }
        void operator()(const std::string& t) const { lua_pushlstring(L, t.data(), t.size()); }
        void operator()(const ScriptObjectValue& o) const { pushScriptObject(L, o.object, nullptr, o.type.empty() ? nullptr : o.type.c_str()); }
        void operator()(const ScriptDict& d) const { ScriptType<ScriptDict>::push(L, d); }
        void operator()(const ScriptArray& a) const { ScriptListType<ScriptArray>::push(L, a); }
    };
    std::visit(Push{L}, v.data);
}

ScriptDict ScriptType<ScriptDict>::get(lua_State* L, int i) { return ScriptMapType<ScriptDict>::get(L, i); }
void ScriptType<ScriptDict>::push(lua_State* L, const ScriptDict& v) { ScriptMapType<ScriptDict>::push(L, v); }

} // namespace engine

#include "engine/script/Binder.h"

#include "engine/base/Log.h"

#include <tolua++.h>

#include <cstdlib>
#include <deque>

namespace engine {

namespace {

// One script class, gathered from its parts.
struct ScriptClassInfo {
    std::string name;
    bool (*isInstance)(ScriptObject*) = nullptr;
    ScriptClassInfo* base = nullptr;
    std::vector<ScriptClassInfo*> derived;
    std::set<std::string> own; // functions that its bases do not replace
    int depth = 0;             // number of bases
    bool declared = false;
};

struct Classes {
    std::deque<ScriptClassPart> parts; // filled before main() by the bindings beside the classes
    // What the present Lua state knows.
    std::map<std::string, ScriptClassInfo> byName;
    std::unordered_map<std::type_index, const ScriptClassInfo*> ofObjects;
};

Classes& classes()
{
    static auto* instance = new Classes();
    return *instance;
}

const char kClass = 0;      // key of the class table in the metatables of its objects
const char kWithFields = 0; // registry key of the list of values that carry fields of the scripts
const char kObjects = 0;    // registry key of the table of all script values, by the address of their box

int collect(lua_State* L)
{
    auto* box = static_cast<ScriptBox*>(lua_touserdata(L, 1));
    if (!box || lua_objlen(L, 1) != sizeof(ScriptBox) || !box->object) return 0;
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

void setRaw(lua_State* L, const char* name, lua_CFunction function)
{
    lua_pushstring(L, name);
    lua_pushcfunction(L, function);
    lua_rawset(L, -3);
}

// A value that carries fields has to stay the one for its object, also while no script refers to it. Those that own
// their object cannot be held, or it would never end. The list is cleared of the dead whenever it has doubled.
void holdValue(lua_State* L, int index)
{
    static int limit = 0;
    lua_pushlightuserdata(L, const_cast<char*>(&kWithFields));
    lua_rawget(L, LUA_REGISTRYINDEX);
    int count = static_cast<int>(lua_objlen(L, -1));
    if (count == 0 || count >= limit) {
        lua_newtable(L);
        const int before = std::exchange(count, 0);
        for (int i = 1; i <= before; ++i) {
            lua_rawgeti(L, -2, i);
            const ScriptBox* box = scriptBox(L, -1);
            if (box && !box->owned) lua_rawseti(L, -2, ++count);
            else lua_pop(L, 1);
        }
        limit = 2 * count + 16;
        lua_remove(L, -2);
        lua_pushlightuserdata(L, const_cast<char*>(&kWithFields));
        lua_pushvalue(L, -2);
        lua_rawset(L, LUA_REGISTRYINDEX);
    }
    lua_pushvalue(L, index);
    lua_rawseti(L, -2, count + 1);
    lua_pop(L, 1);
}

// The metatable on top is that of this class's objects; the class table is one itself.
void setClass(lua_State* L, int classTable)
{
    lua_pushvalue(L, classTable);
    lua_pushlightuserdata(L, const_cast<char*>(&kClass));
    lua_insert(L, -2);
    lua_rawset(L, -3);
}

void pushClass(lua_State* L, int object)
{
    lua_getmetatable(L, object);
    lua_pushlightuserdata(L, const_cast<char*>(&kClass));
    lua_rawget(L, -2);
    lua_remove(L, -2);
}

// What scripts keep with an object stands before its class. The table may have its own ways to find things.
int getField(lua_State* L)
{
    lua_pushvalue(L, 2);
    lua_gettable(L, lua_upvalueindex(1));
    if (!lua_isnil(L, -1)) return 1;
    lua_pushvalue(L, 2);
    lua_gettable(L, lua_upvalueindex(2));
    return 1;
}

// `tolua.setpeer(object, fields)`
int setFields(lua_State* L)
{
    luaL_checktype(L, 1, LUA_TUSERDATA);
    luaL_checktype(L, 2, LUA_TTABLE);
    const ScriptBox* box = scriptBox(L, 1);
    if (!box) return luaL_error(L, "a field is set on an object that is gone");
    lua_settop(L, 2);
    pushClass(L, 1);
    lua_createtable(L, 0, 4);
    setClass(L, 3);
    lua_pushvalue(L, 2);
    lua_pushvalue(L, 3);
    lua_pushcclosure(L, getField, 2);
    lua_setfield(L, -2, "__index");
    lua_pushvalue(L, 2);
    lua_setfield(L, -2, "__newindex");
    setRaw(L, "__gc", collect);
    lua_setmetatable(L, 1);
    if (!box->owned) holdValue(L, 1);
    return 0;
}

// `tolua.getpeer(object)`
int getFields(lua_State* L)
{
    if (lua_isuserdata(L, 1) && luaL_getmetafield(L, 1, "__newindex") && lua_istable(L, -1)) return 1;
    lua_pushnil(L);
    return 1;
}

// `tolua.cast(object, class)`: it shows its own class already.
int cast(lua_State* L)
{
    scriptBox(L, 1) ? lua_settop(L, 1) : lua_pushnil(L);
    return 1;
}

// `tolua.type(value)`
int typeName(lua_State* L)
{
    if (lua_isuserdata(L, 1) && scriptBox(L, 1)) {
        pushClass(L, 1);
        lua_rawget(L, LUA_REGISTRYINDEX);
    } else {
        tolua_typename(L, 1);
    }
    return 1;
}

// `object.name = value`, for the first time. Objects without fields keep their single look-up.
int setField(lua_State* L)
{
    if (lua_istable(L, 1)) {
        lua_rawset(L, 1);
        return 0;
    }
    lua_newtable(L);
    lua_insert(L, 2);
    lua_rawset(L, 2);
    return setFields(L);
}

ScriptClassInfo& classNamed(const std::string& name)
{
    ScriptClassInfo& info = classes().byName[name];
    info.name = name;
    return info;
}

ScriptClassInfo* baseOf(const ScriptClassPart& part)
{
    if (!part.baseName.empty()) return &classNamed(part.baseName);
    if (!part.base) return nullptr;
    for (const ScriptClassPart& other : classes().parts)
        if (other.type == part.base) return &classNamed(other.name);
    return nullptr;
}

// What makes an object of the class it stands in is not for the classes below.
bool isInherited(std::string_view name) { return !name.starts_with("__") && name != "new" && name != "create" && name != "Instance"; }

// From the table on top into the one below it.
void copyFunctions(lua_State* L)
{
    for (lua_pushnil(L); lua_next(L, -2); lua_pop(L, 1)) {
        if (lua_type(L, -2) != LUA_TSTRING || !lua_isfunction(L, -1) || !isInherited(lua_tostring(L, -2))) continue;
        lua_pushvalue(L, -2);
        lua_pushvalue(L, -2);
        lua_rawset(L, -6);
    }
}

// A class table is the metatable of its objects and its own `__index`. It holds everything that its bases can
// do, so that a call needs one look-up only.
void declare(lua_State* L, ScriptClassInfo& info)
{
    if (info.declared) return;
    info.declared = true;
    for (const ScriptClassPart& part : classes().parts) {
        if (part.name != info.name) continue;
        if (part.isInstance) info.isInstance = part.isInstance;
        if (ScriptClassInfo* base = baseOf(part)) info.base = base;
        else if (part.isCounted && !info.base) info.base = &classNamed("engine.Object");
    }
    if (info.base) {
        declare(L, *info.base);
        info.base->derived.push_back(&info);
        info.depth = info.base->depth + 1;
    }

    const size_t dot = info.name.find('.');
    const std::string table = dot == std::string::npos ? std::string() : info.name.substr(0, dot);
    const std::string shortName = info.name.substr(dot == std::string::npos ? 0 : dot + 1);
    tolua_beginmodule(L, nullptr);
    if (!table.empty()) {
        tolua_module(L, table.c_str(), 0);
        tolua_beginmodule(L, table.c_str());
    }
    tolua_usertype(L, info.name.c_str());
    tolua_cclass(L, shortName.c_str(), info.name.c_str(), info.base ? info.base->name.c_str() : "", nullptr);
    if (!table.empty()) tolua_endmodule(L);
    tolua_endmodule(L);

    // tolua++ chains the class tables, which would find what is not inherited.
    luaL_getmetatable(L, info.name.c_str());
    lua_pushnil(L);
    lua_setmetatable(L, -2);
    if (info.base) {
        luaL_getmetatable(L, info.base->name.c_str());
        copyFunctions(L);
        lua_pop(L, 1);
    }
    setClass(L, -1);
    lua_pushstring(L, "__index");
    lua_pushvalue(L, -2);
    lua_rawset(L, -3);
    setRaw(L, "__newindex", setField);
    setRaw(L, "__gc", collect);
    setRaw(L, "__eq", equal);
    lua_pop(L, 1);
}

void add(lua_State* L, ScriptClassInfo& info, const std::string& name, lua_CFunction function)
{
    luaL_getmetatable(L, info.name.c_str());
    setRaw(L, name.c_str(), function);
    lua_pop(L, 1);
    if (!isInherited(name)) return;
    for (ScriptClassInfo* derived : info.derived)
        if (!derived->own.contains(name)) add(L, *derived, name, function);
}

void addOwn(lua_State* L, ScriptClassInfo& info, const std::string& name, lua_CFunction function)
{
    info.own.insert(name);
    add(L, info, name, function);
}

// The object's own class, or the one nearest to it that the scripts know.
const ScriptClassInfo* classOf(ScriptObject& object)
{
    const auto [it, fresh] = classes().ofObjects.try_emplace(typeid(object), nullptr);
    if (!fresh) return it->second;
    for (const auto& [name, info] : classes().byName)
        if (info.declared && info.isInstance && info.isInstance(&object) && (!it->second || info.depth > it->second->depth))
            it->second = &info;
    return it->second;
}

// The value that stands for the object already, on top of the stack.
bool pushKnownObject(lua_State* L, const ScriptBox* box)
{
    if (!box) return false;
    lua_pushlightuserdata(L, const_cast<char*>(&kObjects));
    lua_rawget(L, LUA_REGISTRYINDEX);
    lua_pushlightuserdata(L, const_cast<ScriptBox*>(box));
    lua_rawget(L, -2);
    lua_remove(L, -2);
    if (!lua_isnil(L, -1)) return true;
    lua_pop(L, 1);
    return false;
}

// Weak, so that values which no script holds any more can go.
void rememberObject(lua_State* L, ScriptBox* box)
{
    lua_pushlightuserdata(L, const_cast<char*>(&kObjects));
    lua_rawget(L, LUA_REGISTRYINDEX);
    if (lua_isnil(L, -1)) {
        lua_pop(L, 1);
        lua_newtable(L);
        lua_newtable(L);
        lua_pushstring(L, "v");
        lua_setfield(L, -2, "__mode");
        lua_setmetatable(L, -2);
        lua_pushlightuserdata(L, const_cast<char*>(&kObjects));
        lua_pushvalue(L, -2);
        lua_rawset(L, LUA_REGISTRYINDEX);
    }
    lua_pushlightuserdata(L, box);
    lua_pushvalue(L, -3);
    lua_rawset(L, -3);
    lua_pop(L, 1);
}

} // namespace

void openObjects(lua_State* L)
{
    classes().byName.clear();
    classes().ofObjects.clear();
    lua_pushvalue(L, LUA_GLOBALSINDEX); // tolua++ crashes without the enclosing table on the stack
    tolua_open(L);
    lua_getglobal(L, "tolua");
    setRaw(L, "type", typeName);
    setRaw(L, "cast", cast);
    setRaw(L, "getpeer", getFields);
    setRaw(L, "setpeer", setFields);
    lua_pop(L, 2);
}

ScriptClassPart& addScriptClass(ScriptClassPart part)
{
    classes().parts.push_back(std::move(part));
    return classes().parts.back();
}

void registerScriptModule(lua_State* L, const char* module)
{
    for (const ScriptClassPart& part : classes().parts)
        if (part.module == module) declare(L, classNamed(part.name));
    for (const ScriptClassPart& part : classes().parts)
        if (part.module == module)
            for (const ScriptFunctionEntry& entry : part.functions) addOwn(L, classNamed(part.name), entry.name, entry.function);
    for (const ScriptClassPart& part : classes().parts) {
        if (part.module != module || part.constants.empty()) continue;
        luaL_getmetatable(L, part.name.c_str());
        for (const ScriptConstant& constant : part.constants) {
            lua_pushnumber(L, constant.value);
            lua_setfield(L, -2, constant.name.c_str());
        }
        lua_pop(L, 1);
    }
    classes().ofObjects.clear();
}

std::vector<std::string> undeclaredScriptClasses()
{
    std::vector<std::string> names;
    for (const ScriptClassPart& part : classes().parts)
        if (const auto it = classes().byName.find(part.name); it == classes().byName.end() || !it->second.declared)
            names.push_back(part.name);
    return names;
}

bool addScriptFunction(lua_State* L, const std::string& className, const std::string& name, lua_CFunction function)
{
    const auto it = classes().byName.find(className);
    if (it == classes().byName.end() || !it->second.declared) return false;
    addOwn(L, it->second, name, function);
    return true;
}

void pushScriptObject(lua_State* L, ScriptObject* object, const char* typeName)
{
    if (!object) {
        lua_pushnil(L);
        return;
    }
    // One value for one object: what scripts compare and keep as a key stays the same.
    ScriptBox* known = ScriptBox::of(*object);
    if (pushKnownObject(L, known)) return;

    const ScriptClassInfo* info = classOf(*object);
    if (typeName) {
        const auto named = classes().byName.find(typeName);
        if (named != classes().byName.end() && named->second.declared && (!info || !named->second.isInstance)) info = &named->second;
    }
    auto* box = static_cast<ScriptBox*>(lua_newuserdata(L, sizeof(ScriptBox)));
    new (box) ScriptBox();
    box->object = object;
    // An old value that waits for its collection gives up what it owned.
    if (known) {
        box->owned = known->owned;
        *known = ScriptBox();
    }
    ScriptBox::attach(*object, box);
    if (info) {
        luaL_getmetatable(L, info->name.c_str());
    } else if (luaL_newmetatable(L, "engine.object")) {
        // Of a class that is not declared: nothing to call, but the object learns when this value goes.
        setClass(L, -1);
        setRaw(L, "__gc", collect);
    }
    lua_setmetatable(L, -2);
    rememberObject(L, box);
}

bool isScriptClassTable(lua_State* L, int index)
{
    lua_pushlightuserdata(L, const_cast<char*>(&kClass));
    lua_rawget(L, index);
    const bool marked = lua_toboolean(L, -1) != 0;
    lua_pop(L, 1);
    return marked;
}

ScriptBox* scriptBoxOfTable(lua_State* L, int index)
{
    if (!lua_istable(L, index)) return nullptr;
    lua_pushvalue(L, index);
    lua_pushstring(L, ".c_instance");
    lua_rawget(L, -2);
    ScriptBox* box = lua_isuserdata(L, -1) ? scriptBox(L, -1) : nullptr;
    lua_pop(L, 2);
    return box;
}

bool isDeadScriptObject(lua_State* L, int index)
{
    const auto* box = static_cast<ScriptBox*>(lua_touserdata(L, index));
    return box && lua_objlen(L, index) == sizeof(ScriptBox) && box->mark == ScriptBox::kMark && !box->object;
}

void scriptArgumentError(lua_State* L, int found, int expected)
{
    lua_Debug info{};
    const char* name = lua_getstack(L, 0, &info) && lua_getinfo(L, "n", &info) && info.name ? info.name : "a function";
    if (isDeadScriptObject(L, 1)) luaL_error(L, "%s is called on an object that is gone", name);
    else if (found != expected) luaL_error(L, "%s has wrong number of arguments: %d, was expecting %d", name, found, expected);
    else luaL_error(L, "%s has wrong arguments (%d given)", name, found);
    std::abort();
}

// ---- Values

int64_t scriptLargeInteger(lua_State* L, int index)
{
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

ScriptFunction ScriptType<ScriptFunction>::get(lua_State* L, int i)
{
    return lua_isfunction(L, i) ? ScriptFunction(ScriptEngine::instance()->stack()->refFunction(L, i)) : ScriptFunction();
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
    case LUA_TTABLE: {
        if (const ScriptBox* box = scriptBox(L, i)) return ScriptValue(box->object);
        if (lua_objlen(L, i) > 0) return ScriptType<ScriptArray>::get(L, i);
        return ScriptType<ScriptDict>::get(L, i);
    }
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
        void operator()(int64_t n) const { ScriptType<int64_t>::push(L, n); }
        void operator()(double n) const { lua_pushnumber(L, n); }
        void operator()(const std::string& t) const { lua_pushlstring(L, t.data(), t.size()); }
        void operator()(const ScriptObjectValue& o) const
        {
            pushScriptObject(L, o.object, o.type.empty() ? nullptr : o.type.c_str());
            ScriptBox* box = o.shared && o.object ? ScriptBox::of(*o.object) : nullptr;
            if (!box || box->owned) return;
            static_cast<Object*>(o.object)->retain();
            box->owned = true;
        }
        void operator()(const ScriptDict& d) const { ScriptType<ScriptDict>::push(L, d); }
        void operator()(const ScriptArray& a) const { ScriptType<ScriptArray>::push(L, a); }
    };
    std::visit(Push{L}, v.data);
}

} // namespace engine

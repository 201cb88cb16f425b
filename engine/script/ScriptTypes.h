// How native values travel to the scripts and back: numbers (64 bits included), texts, enums, objects,
// records, lists, maps, callbacks.
//
//     ScriptType<T>::check(L, i)   may this value serve?      ::exact(L, i)   without any conversion?
//     ScriptType<T>::get(L, i)     the value                  ::push(L, v)    as a script value
//
// Indexes count from the bottom of the stack. A new kind of value specialises ScriptType.
#pragma once

#include "engine/base/Color.h"
#include "engine/base/Format.h"
#include "engine/base/Geometry.h"
#include "engine/script/ScriptBox.h"
#include "engine/script/ScriptEngine.h"

#include <lua.hpp>

#include <algorithm>
#include <functional>
#include <limits>
#include <list>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace engine {

template <class T, class Enable = void>
struct ScriptType;

// Of a value that may serve. Most kinds never convert.
template <class T>
bool isExactScriptType([[maybe_unused]] lua_State* L, [[maybe_unused]] int i)
{
    if constexpr (requires { ScriptType<T>::exact(L, i); }) return ScriptType<T>::exact(L, i);
    else return true;
}

// ---- Plain values

template <>
struct ScriptType<bool> {
    static bool check(lua_State* L, int i) { return lua_isboolean(L, i) || lua_isnoneornil(L, i); }
    static bool get(lua_State* L, int i) { return lua_toboolean(L, i) != 0; }
    static void push(lua_State* L, bool v) { lua_pushboolean(L, v); }
};

// Up to here the scripts' numbers are exact.
constexpr int64_t kMostExactInteger = int64_t{1} << 53;

// Truncated toward zero, at the nearest end for what lies beyond. A text keeps all digits of a 64-bit id.
int64_t scriptLargeInteger(lua_State* L, int index);
inline int64_t scriptInteger(lua_State* L, int index)
{
    constexpr auto kExact = static_cast<lua_Number>(kMostExactInteger);
    const lua_Number number = lua_tonumber(L, index);
    return number > -kExact && number < kExact ? static_cast<int64_t>(number) : scriptLargeInteger(L, index);
}

template <class T>
struct ScriptType<T, std::enable_if_t<std::is_integral_v<T>>> {
    static bool check(lua_State* L, int i) { return lua_isnumber(L, i) != 0; }
    static bool exact(lua_State* L, int i) { return lua_type(L, i) == LUA_TNUMBER; }
    static T get(lua_State* L, int i)
    {
        const int64_t value = scriptInteger(L, i);
        if constexpr (sizeof(T) == 8) return static_cast<T>(value);
        else return static_cast<T>(std::clamp<int64_t>(value, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
    }
    // An id that a number would round goes as the text that brings it back whole.
    static void push(lua_State* L, T v)
    {
        if constexpr (sizeof(T) == 8)
            if (std::cmp_greater(v, kMostExactInteger) || std::cmp_less(v, -kMostExactInteger))
                return void(lua_pushstring(L, std::to_string(v).c_str()));
        lua_pushnumber(L, static_cast<lua_Number>(v));
    }
};

// A byte by its code, which may be counted from 0 to 255 or from -128 to 127.
template <>
struct ScriptType<char> : ScriptType<int64_t> {
    static char get(lua_State* L, int i) { return static_cast<char>(scriptInteger(L, i)); }
};

template <class T>
struct ScriptType<T, std::enable_if_t<std::is_enum_v<T>>> {
    using Number = ScriptType<std::underlying_type_t<T>>;
    static bool check(lua_State* L, int i) { return Number::check(L, i); }
    static bool exact(lua_State* L, int i) { return Number::exact(L, i); }
    static T get(lua_State* L, int i) { return static_cast<T>(Number::get(L, i)); }
    static void push(lua_State* L, T v) { Number::push(L, static_cast<std::underlying_type_t<T>>(v)); }
};

template <class T>
struct ScriptType<T, std::enable_if_t<std::is_floating_point_v<T>>> {
    static bool check(lua_State* L, int i) { return lua_isnumber(L, i) != 0; }
    static bool exact(lua_State* L, int i) { return lua_type(L, i) == LUA_TNUMBER; }
    static T get(lua_State* L, int i) { return static_cast<T>(lua_tonumber(L, i)); }
    static void push(lua_State* L, T v) { lua_pushnumber(L, static_cast<lua_Number>(v)); }
};

// Numbers in disguise: FInt, FFloat.
template <class T>
struct ScriptType<T, std::enable_if_t<HasFormatValue<T>>> : ScriptType<std::decay_t<decltype(std::declval<T>().formatValue())>> {
    using Value = std::decay_t<decltype(std::declval<T>().formatValue())>;
    static T get(lua_State* L, int i) { return T(ScriptType<Value>::get(L, i)); }
    static void push(lua_State* L, const T& v) { ScriptType<Value>::push(L, v.formatValue()); }
};

template <>
struct ScriptType<std::string> {
    static bool check(lua_State* L, int i) { return lua_isstring(L, i) != 0; }
    static bool exact(lua_State* L, int i) { return lua_type(L, i) == LUA_TSTRING; }
    // A whole number with all its digits: Lua writes 14 of them, and an id may have more.
    static std::string get(lua_State* L, int i)
    {
        if (lua_type(L, i) == LUA_TNUMBER)
            if (const int64_t whole = scriptInteger(L, i); static_cast<lua_Number>(whole) == lua_tonumber(L, i))
                return std::to_string(whole);
        size_t length = 0;
        const char* text = lua_tolstring(L, i, &length);
        return text ? std::string(text, length) : std::string();
    }
    static void push(lua_State* L, std::string_view v) { lua_pushlstring(L, v.data(), v.size()); }
};
// As arguments, views and plain pointers would end with the stack's value, which a call out may remove: the
// binder keeps the text itself.
template <>
struct ScriptType<std::string_view> : ScriptType<std::string> {};
template <>
struct ScriptType<const char*> : ScriptType<std::string> {
    static void push(lua_State* L, const char* v) { v ? lua_pushstring(L, v) : lua_pushnil(L); }
};

// ---- Objects

// Null for anything but a living bound object, or a script table that stands for one by its field ".c_instance".
ScriptBox* scriptBoxOfTable(lua_State* L, int index);
inline ScriptBox* scriptBox(lua_State* L, int index)
{
    auto* box = static_cast<ScriptBox*>(lua_touserdata(L, index));
    if (!box) return scriptBoxOfTable(L, index);
    return lua_objlen(L, index) == sizeof(ScriptBox) && box->mark == ScriptBox::kMark && box->object ? box : nullptr;
}

// True for the value of an object that is gone: it reads as nil.
bool isDeadScriptObject(lua_State* L, int index);

// The object as any of its bases, or null. The box remembers the last class that was asked for.
template <class T>
T* scriptObject(lua_State* L, int index)
{
    ScriptBox* box = scriptBox(L, index);
    if (!box) return nullptr;
    if (box->type != typeTag<T>()) {
        T* object = dynamic_cast<T*>(box->object);
        if (!object) return nullptr;
        box->type = typeTag<T>();
        box->pointer = object;
    }
    return static_cast<T*>(box->pointer);
}

// Appears as its own class or the nearest one that scripts know; `typeName` serves for classes that are known
// to the scripts by name only.
void pushScriptObject(lua_State* L, ScriptObject* object, const char* typeName = nullptr);

template <class T>
struct ScriptType<T*, std::enable_if_t<std::is_class_v<T> && std::is_polymorphic_v<T>>> {
    using Class = std::remove_const_t<T>;
    static bool check(lua_State* L, int i) { return scriptObject<Class>(L, i) || lua_isnoneornil(L, i) || isDeadScriptObject(L, i); }
    static T* get(lua_State* L, int i) { return scriptObject<Class>(L, i); }
    static void push(lua_State* L, T* v)
    {
        auto* object = const_cast<Class*>(v);
        // Some classes have two such bases: the counted one leads.
        if constexpr (std::is_base_of_v<Object, Class>) pushScriptObject(L, static_cast<Object*>(object));
        else if constexpr (std::is_base_of_v<ScriptObject, Class>) pushScriptObject(L, object);
        else pushScriptObject(L, dynamic_cast<ScriptObject*>(object));
    }
};

template <class T>
struct ScriptType<RefPtr<T>> : ScriptType<T*> {
    static RefPtr<T> get(lua_State* L, int i) { return ScriptType<T*>::get(L, i); }
    static void push(lua_State* L, const RefPtr<T>& v) { ScriptType<T*>::push(L, v.get()); }
};
template <class T>
struct ScriptType<WeakPtr<T>> : ScriptType<T*> {
    static WeakPtr<T> get(lua_State* L, int i) { return ScriptType<T*>::get(L, i); }
    static void push(lua_State* L, const WeakPtr<T>& v) { ScriptType<T*>::push(L, v.get()); }
};

// ---- Values of any kind, and none

// A result that belongs to the scripts and goes with their garbage collection.
template <class T>
struct ScriptType<std::unique_ptr<T>> {
    static void push(lua_State* L, std::unique_ptr<T>&& v)
    {
        ScriptType<T*>::push(L, v.get());
        if (v) ScriptBox::of(*v.release())->owned = true;
    }
};

// A result that lives for as long as the scripts refer to it.
template <class T>
struct Shared {
    RefPtr<T> object;
};

template <class T>
struct ScriptType<Shared<T>> {
    static void push(lua_State* L, const Shared<T>& v)
    {
        ScriptType<T*>::push(L, v.object);
        ScriptBox* box = v.object ? ScriptBox::of(*v.object) : nullptr;
        if (!box || box->owned) return;
        v.object->retain();
        box->owned = true;
    }
};

template <class T>
struct ScriptType<std::optional<T>> {
    static bool check(lua_State* L, int i) { return lua_isnoneornil(L, i) || ScriptType<T>::check(L, i); }
    static bool exact(lua_State* L, int i) { return lua_isnoneornil(L, i) || isExactScriptType<T>(L, i); }
    static std::optional<T> get(lua_State* L, int i)
    {
        if (lua_isnoneornil(L, i)) return std::nullopt;
        return ScriptType<T>::get(L, i);
    }
    static void push(lua_State* L, const std::optional<T>& v) { v ? ScriptType<T>::push(L, *v) : lua_pushnil(L); }
};

template <>
struct ScriptType<ScriptValue> {
    static bool check(lua_State*, int) { return true; }
    static ScriptValue get(lua_State* L, int i);
    static void push(lua_State* L, const ScriptValue& v);
};

// ---- Callbacks

// Scripts say "none" with a 0 too.
template <>
struct ScriptType<ScriptFunction> {
    static bool exact(lua_State* L, int i) { return lua_isfunction(L, i) || lua_isnoneornil(L, i); }
    static bool check(lua_State* L, int i) { return exact(L, i) || (lua_type(L, i) == LUA_TNUMBER && lua_tonumber(L, i) == 0); }
    static ScriptFunction get(lua_State* L, int i);
};

template <class R, class... Args>
struct ScriptType<std::function<R(Args...)>> {
    static bool exact(lua_State* L, int i) { return ScriptType<ScriptFunction>::exact(L, i); }
    static bool check(lua_State* L, int i) { return ScriptType<ScriptFunction>::check(L, i); }
    static std::function<R(Args...)> get(lua_State* L, int i)
    {
        const ScriptFunction function = ScriptType<ScriptFunction>::get(L, i);
        if (!function) return {};
        return [function](Args... args) -> R {
            if constexpr (std::is_void_v<R>) function(args...);
            else return function.template call<R>(args...);
        };
    }
};

// ---- Records: tables with named fields. A field that is missing keeps its default.
//
//     template <> struct ScriptType<Size> : ScriptRecord<Size, ScriptField<"width", &Size::width>, ...> {};

template <size_t N>
struct ScriptFieldName {
    constexpr ScriptFieldName(const char (&name)[N]) { std::copy_n(name, N, text); }
    char text[N];
};

template <ScriptFieldName Name, auto Member>
struct ScriptField;
template <ScriptFieldName Name, class T, class V, V T::* Member>
struct ScriptField<Name, Member> {
    static bool fits(lua_State* L, int table)
    {
        lua_getfield(L, table, Name.text);
        const bool fits = lua_isnil(L, -1) || ScriptType<V>::check(L, lua_gettop(L));
        lua_pop(L, 1);
        return fits;
    }
    static void read(lua_State* L, int table, T& record)
    {
        lua_getfield(L, table, Name.text);
        if (!lua_isnil(L, -1)) record.*Member = ScriptType<V>::get(L, lua_gettop(L));
        lua_pop(L, 1);
    }
    static void write(lua_State* L, const T& record)
    {
        ScriptType<V>::push(L, record.*Member);
        lua_setfield(L, -2, Name.text);
    }
};

template <class T, class... Fields>
struct ScriptRecord {
    static bool check(lua_State* L, int i) { return lua_istable(L, i) && (Fields::fits(L, i) && ...); }
    static T get(lua_State* L, int i)
    {
        T record{};
        (Fields::read(L, i, record), ...);
        return record;
    }
    static void push(lua_State* L, const T& record)
    {
        lua_createtable(L, 0, sizeof...(Fields));
        (Fields::write(L, record), ...);
    }
};

template <>
struct ScriptType<Vec2> : ScriptRecord<Vec2, ScriptField<"x", &Vec2::x>, ScriptField<"y", &Vec2::y>> {};
template <>
struct ScriptType<Vec3> : ScriptRecord<Vec3, ScriptField<"x", &Vec3::x>, ScriptField<"y", &Vec3::y>, ScriptField<"z", &Vec3::z>> {};
template <>
struct ScriptType<Size> : ScriptRecord<Size, ScriptField<"width", &Size::width>, ScriptField<"height", &Size::height>> {};
template <>
struct ScriptType<Rect> : ScriptRecord<Rect, ScriptField<"x", &Rect::x>, ScriptField<"y", &Rect::y>, ScriptField<"width", &Rect::width>,
                                       ScriptField<"height", &Rect::height>> {};
template <>
struct ScriptType<Color3B>
    : ScriptRecord<Color3B, ScriptField<"r", &Color3B::r>, ScriptField<"g", &Color3B::g>, ScriptField<"b", &Color3B::b>> {};
template <>
struct ScriptType<Color4B> : ScriptRecord<Color4B, ScriptField<"r", &Color4B::r>, ScriptField<"g", &Color4B::g>,
                                          ScriptField<"b", &Color4B::b>, ScriptField<"a", &Color4B::a>> {};
template <>
struct ScriptType<Color4F> : ScriptRecord<Color4F, ScriptField<"r", &Color4F::r>, ScriptField<"g", &Color4F::g>,
                                          ScriptField<"b", &Color4F::b>, ScriptField<"a", &Color4F::a>> {};

// ---- Lists, sets and maps

template <class List>
struct ScriptListType {
    using Item = typename List::value_type;
    static bool check(lua_State* L, int i)
    {
        if (!lua_istable(L, i)) return false;
        const int count = static_cast<int>(lua_objlen(L, i));
        bool fits = true;
        for (int k = 1; fits && k <= count; ++k) {
            lua_rawgeti(L, i, k);
            fits = ScriptType<Item>::check(L, lua_gettop(L));
            lua_pop(L, 1);
        }
        return fits;
    }
    static List get(lua_State* L, int i)
    {
        luaL_checkstack(L, 4, "lists too deep");
        List list;
        const int count = static_cast<int>(lua_objlen(L, i));
        for (int k = 1; k <= count; ++k) {
            lua_rawgeti(L, i, k);
            list.insert(list.end(), ScriptType<Item>::get(L, lua_gettop(L)));
            lua_pop(L, 1);
        }
        return list;
    }
    static void push(lua_State* L, const List& list)
    {
        luaL_checkstack(L, 3, "lists too deep");
        lua_createtable(L, static_cast<int>(list.size()), 0);
        int k = 0;
        for (const auto& item : list) {
            ScriptType<Item>::push(L, item);
            lua_rawseti(L, -2, ++k);
        }
    }
};
template <class T>
struct ScriptType<std::vector<T>> : ScriptListType<std::vector<T>> {};
// Bytes, which scripts keep as a text too.
template <>
struct ScriptType<std::vector<uint8_t>> : ScriptListType<std::vector<uint8_t>> {
    static bool check(lua_State* L, int i) { return lua_type(L, i) == LUA_TSTRING || ScriptListType::check(L, i); }
    static std::vector<uint8_t> get(lua_State* L, int i)
    {
        if (lua_type(L, i) != LUA_TSTRING) return ScriptListType::get(L, i);
        const std::string bytes = ScriptType<std::string>::get(L, i);
        return {bytes.begin(), bytes.end()};
    }
};
template <class T>
struct ScriptType<std::list<T>> : ScriptListType<std::list<T>> {};

// Until one does not fit.
template <class Fits>
bool eachScriptEntry(lua_State* L, int table, Fits fits)
{
    if (!lua_istable(L, table)) return false;
    luaL_checkstack(L, 4, "tables too deep");
    for (lua_pushnil(L); lua_next(L, table); lua_pop(L, 1)) {
        if (fits(lua_gettop(L) - 1, lua_gettop(L))) continue;
        lua_pop(L, 2);
        return false;
    }
    return true;
}

// The values of a table, under whatever keys.
template <class Set>
struct ScriptSetType : ScriptListType<Set> {
    using Item = ScriptType<typename Set::value_type>;
    static bool check(lua_State* L, int i)
    {
        return eachScriptEntry(L, i, [L](int, int value) { return Item::check(L, value); });
    }
    static Set get(lua_State* L, int i)
    {
        Set set;
        eachScriptEntry(L, i, [&](int, int value) { return set.insert(Item::get(L, value)), true; });
        return set;
    }
};
template <class T>
struct ScriptType<std::set<T>> : ScriptSetType<std::set<T>> {};
template <class T>
struct ScriptType<std::unordered_set<T>> : ScriptSetType<std::unordered_set<T>> {};

template <class Map>
struct ScriptMapType {
    using Key = typename Map::key_type;
    using Value = typename Map::mapped_type;
    static bool check(lua_State* L, int i)
    {
        return eachScriptEntry(L, i, [L](int key, int value) {
            return ScriptType<Key>::check(L, key) && ScriptType<Value>::check(L, value);
        });
    }
    static Map get(lua_State* L, int i)
    {
        Map map;
        eachScriptEntry(L, i, [&](int key, int value) {
            // Reading a number key as a text would change it under the walk: read a copy.
            lua_pushvalue(L, key);
            map.emplace(ScriptType<Key>::get(L, lua_gettop(L)), ScriptType<Value>::get(L, value));
            lua_pop(L, 1);
            return true;
        });
        return map;
    }
    static void push(lua_State* L, const Map& map)
    {
        luaL_checkstack(L, 4, "maps too deep");
        lua_createtable(L, 0, static_cast<int>(map.size()));
        for (const auto& [key, value] : map) {
            ScriptType<Key>::push(L, key);
            ScriptType<Value>::push(L, value);
            lua_rawset(L, -3);
        }
    }
};
template <class K, class V>
struct ScriptType<std::map<K, V>> : ScriptMapType<std::map<K, V>> {};
template <class K, class V>
struct ScriptType<std::unordered_map<K, V>> : ScriptMapType<std::unordered_map<K, V>> {};

// ---- Calling script functions

template <class... Args>
void ScriptFunction::operator()(const Args&... args) const
{
    ScriptEngine* engine = m_handler ? ScriptEngine::current() : nullptr;
    if (!engine) return;
    const ScriptFunction kept = *this; // the call may replace this very callback
    (ScriptType<std::decay_t<const Args&>>::push(engine->state(), args), ...);
    engine->stack()->callFunction(kept.handler(), sizeof...(Args));
}

template <class R, class... Args>
R ScriptFunction::call(const Args&... args) const
{
    R answer{};
    ScriptEngine* engine = m_handler ? ScriptEngine::current() : nullptr;
    if (!engine) return answer;
    const ScriptFunction kept = *this;
    (ScriptType<std::decay_t<const Args&>>::push(engine->state(), args), ...);
    engine->stack()->callFunction(kept.handler(), sizeof...(Args), 1, [&answer](lua_State* L, int) {
        const int top = lua_gettop(L);
        if (ScriptType<R>::check(L, top)) answer = ScriptType<R>::get(L, top);
    });
    return answer;
}

} // namespace engine

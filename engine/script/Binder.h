// Makes native classes callable from the scripts, one line a function, beside the class:
//
//     static const auto binding = engine::ScriptClass<TimeUtil>("varnutils", "varn.TimeUtil")
//         .fn<&TimeUtil::getCurTime>("getCurTime")
//         .fn<&TimeUtil::format, &TimeUtil::formatLong>("format")           // chosen by count and kind
//         .fn<[](TimeUtil& self, int day) { return self.date(day).text; }>("getDate");
//
// Arguments and results are converted by ScriptType<T>: numbers (64 bits included), texts, enums, objects,
// points, sizes, vectors, maps, callbacks. A static function may be called with "." or ":".
// Everything is taken off the stack before the call and pushed after it: native code may empty the stack.
#pragma once

#include "engine/base/Color.h"
#include "engine/base/Format.h"
#include "engine/base/Geometry.h"
#include "engine/script/ScriptBox.h"
#include "engine/script/ScriptEngine.h"

#include <lua.hpp>

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <type_traits>
#include <typeindex>
#include <unordered_map>
#include <vector>

namespace engine {

// ---- Objects -------------------------------------------------------------------------------------------

struct ScriptClassInfo {
    struct Function { const char* name; lua_CFunction function; };

    std::string module;
    std::string name;                    // with its enclosing table: "varn.Game"
    const void* type = nullptr;
    const void* base = nullptr;          // null = none
    std::string baseName;                // for bases that are known by name only
    std::vector<Function> functions;
};

void addScriptClass(std::type_index type, ScriptClassInfo* info);
// Declares all classes of a module, bases first. Calling it twice changes nothing.
void registerScriptModule(lua_State* L, const char* module);

void pushScriptObject(lua_State* L, ScriptObject* object, const void* fallbackType, const char* typeName = nullptr);
// Null for anything but a living bound object (or a script table that stands for one).
ScriptBox* scriptBox(lua_State* L, int index);
bool isScriptClassTable(lua_State* L, int index);

template <class T>
T* scriptObject(lua_State* L, int index)
{
    ScriptBox* box = scriptBox(L, index);
    if (!box) return nullptr;
    if (box->type != typeTag<T>()) {
        T* object = dynamic_cast<T*>(box->object);
        if (!object) return nullptr;
        box->type = typeTag<T>();
        box->pointer = const_cast<std::remove_const_t<T>*>(object);
    }
    return static_cast<T*>(box->pointer);
}

// ---- Values --------------------------------------------------------------------------------------------

// check(L, i): may this value serve?   get(L, i): the value.   push(L, v): as a script value.
template <class T, class Enable = void>
struct ScriptType;

template <>
struct ScriptType<bool> {
    static bool check(lua_State* L, int i) { return lua_isboolean(L, i) || lua_isnoneornil(L, i); }
    static bool get(lua_State* L, int i) { return lua_toboolean(L, i) != 0; }
    static void push(lua_State* L, bool v) { lua_pushboolean(L, v); }
};

int64_t scriptInteger(lua_State* L, int index);

template <class T>
struct ScriptType<T, std::enable_if_t<std::is_integral_v<T> || std::is_enum_v<T>>> {
    static bool check(lua_State* L, int i) { return lua_isnumber(L, i) != 0; }
    static T get(lua_State* L, int i) { return static_cast<T>(scriptInteger(L, i)); }
    static void push(lua_State* L, T v) { lua_pushnumber(L, static_cast<lua_Number>(v)); }
};

template <class T>
struct ScriptType<T, std::enable_if_t<std::is_floating_point_v<T>>> {
    static bool check(lua_State* L, int i) { return lua_isnumber(L, i) != 0; }
    static T get(lua_State* L, int i) { return static_cast<T>(lua_tonumber(L, i)); }
    static void push(lua_State* L, T v) { lua_pushnumber(L, static_cast<lua_Number>(v)); }
};

// Numbers in disguise: FInt, FFloat.
template <class T>
struct ScriptType<T, std::enable_if_t<HasFormatValue<T>>> {
    using Value = std::decay_t<decltype(std::declval<T>().formatValue())>;
    static bool check(lua_State* L, int i) { return ScriptType<Value>::check(L, i); }
    static T get(lua_State* L, int i) { return T(ScriptType<Value>::get(L, i)); }
    static void push(lua_State* L, const T& v) { ScriptType<Value>::push(L, v.formatValue()); }
};

template <>
struct ScriptType<std::string> {
    static bool check(lua_State* L, int i) { return lua_isstring(L, i) != 0; }
    static std::string get(lua_State* L, int i)
    {
        size_t length = 0;
        const char* text = lua_tolstring(L, i, &length);
        return text ? std::string(text, length) : std::string();
    }
    static void push(lua_State* L, std::string_view v) { lua_pushlstring(L, v.data(), v.size()); }
};
// Views and plain pointers stay valid while the value is on the stack, which a call out may empty: the
// binder keeps the text itself.
template <> struct ScriptType<std::string_view> : ScriptType<std::string> {};
template <> struct ScriptType<const char*> : ScriptType<std::string> {
    static void push(lua_State* L, const char* v) { v ? lua_pushstring(L, v) : lua_pushnil(L); }
};

template <class T>
struct ScriptType<T*, std::enable_if_t<std::is_class_v<T> && std::is_polymorphic_v<T>>> {
    using Class = std::remove_const_t<T>;
    static bool check(lua_State* L, int i) { return lua_isnoneornil(L, i) || scriptObject<Class>(L, i) || isDead(L, i); }
    static T* get(lua_State* L, int i) { return scriptObject<Class>(L, i); }
    static void push(lua_State* L, T* v)
    {
        ScriptObject* object = nullptr;
        if constexpr (std::is_base_of_v<ScriptObject, T>) object = const_cast<Class*>(v);
        else object = dynamic_cast<ScriptObject*>(const_cast<Class*>(v));
        pushScriptObject(L, object, typeTag<Class>());
    }

private:
    static bool isDead(lua_State* L, int i) { return lua_isuserdata(L, i) && !scriptBox(L, i); }
};

template <class T>
struct ScriptType<RefPtr<T>> {
    static bool check(lua_State* L, int i) { return ScriptType<T*>::check(L, i); }
    static RefPtr<T> get(lua_State* L, int i) { return ScriptType<T*>::get(L, i); }
    static void push(lua_State* L, const RefPtr<T>& v) { ScriptType<T*>::push(L, v.get()); }
};

template <class T>
struct ScriptType<std::optional<T>> {
    static bool check(lua_State* L, int i) { return lua_isnoneornil(L, i) || ScriptType<T>::check(L, i); }
    static std::optional<T> get(lua_State* L, int i)
    {
        if (lua_isnoneornil(L, i)) return std::nullopt;
        return ScriptType<T>::get(L, i);
    }
    static void push(lua_State* L, const std::optional<T>& v) { v ? ScriptType<T>::push(L, *v) : lua_pushnil(L); }
};

template <>
struct ScriptType<ScriptFunction> {
    static bool check(lua_State* L, int i) { return lua_isfunction(L, i) || lua_isnoneornil(L, i); }
    static ScriptFunction get(lua_State* L, int i);
    static void push(lua_State* L, const ScriptFunction& v);
};

template <>
struct ScriptType<ScriptValue> {
    static bool check(lua_State*, int) { return true; }
    static ScriptValue get(lua_State* L, int i);
    static void push(lua_State* L, const ScriptValue& v);
};
template <> struct ScriptType<ScriptDict> {
    static bool check(lua_State* L, int i) { return lua_istable(L, i); }
    static ScriptDict get(lua_State* L, int i);
    static void push(lua_State* L, const ScriptDict& v);
};

template <class R, class... Args>
struct ScriptType<std::function<R(Args...)>> {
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

// Records with named number fields.
float scriptField(lua_State* L, int index, const char* name);
void pushFields(lua_State* L, std::initializer_list<std::pair<const char*, double>> fields);

#define ENGINE_SCRIPT_RECORD(Type, GET, PUSH)                                                     \
    template <> struct ScriptType<Type> {                                                         \
        static bool check(lua_State* L, int i) { return lua_istable(L, i); }                      \
        static Type get(lua_State* L, int i) { return GET; }                                      \
        static void push(lua_State* L, const Type& v) { pushFields(L, PUSH); }                    \
    };
#define ENGINE_FIELDS(...) {__VA_ARGS__}
ENGINE_SCRIPT_RECORD(Vec2, Vec2(scriptField(L, i, "x"), scriptField(L, i, "y")), ENGINE_FIELDS({"x", v.x}, {"y", v.y}))
ENGINE_SCRIPT_RECORD(Vec3, Vec3(scriptField(L, i, "x"), scriptField(L, i, "y"), scriptField(L, i, "z")), ENGINE_FIELDS({"x", v.x}, {"y", v.y}, {"z", v.z}))
ENGINE_SCRIPT_RECORD(Size, Size(scriptField(L, i, "width"), scriptField(L, i, "height")), ENGINE_FIELDS({"width", v.width}, {"height", v.height}))
ENGINE_SCRIPT_RECORD(Rect, Rect(scriptField(L, i, "x"), scriptField(L, i, "y"), scriptField(L, i, "width"), scriptField(L, i, "height")),
                     ENGINE_FIELDS({"x", v.x}, {"y", v.y}, {"width", v.width}, {"height", v.height}))
ENGINE_SCRIPT_RECORD(Color3B, (Color3B{uint8_t(scriptField(L, i, "r")), uint8_t(scriptField(L, i, "g")), uint8_t(scriptField(L, i, "b"))}),
                     ENGINE_FIELDS({"r", v.r}, {"g", v.g}, {"b", v.b}))
ENGINE_SCRIPT_RECORD(Color4B, Color4B(uint8_t(scriptField(L, i, "r")), uint8_t(scriptField(L, i, "g")), uint8_t(scriptField(L, i, "b")), uint8_t(scriptField(L, i, "a"))),
                     ENGINE_FIELDS({"r", v.r}, {"g", v.g}, {"b", v.b}, {"a", v.a}))
ENGINE_SCRIPT_RECORD(Color4F, Color4F(scriptField(L, i, "r"), scriptField(L, i, "g"), scriptField(L, i, "b"), scriptField(L, i, "a")),
                     ENGINE_FIELDS({"r", v.r}, {"g", v.g}, {"b", v.b}, {"a", v.a}))
#undef ENGINE_FIELDS

template <class List>
struct ScriptListType {
    using Item = typename List::value_type;
    static bool check(lua_State* L, int i) { return lua_istable(L, i); }
    static List get(lua_State* L, int i)
    {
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
        lua_createtable(L, static_cast<int>(list.size()), 0);
        int k = 0;
        for (const auto& item : list) {
            ScriptType<Item>::push(L, item);
            lua_rawseti(L, -2, ++k);
        }
    }
};
template <class T> struct ScriptType<std::vector<T>> : ScriptListType<std::vector<T>> {};
template <class T> struct ScriptType<std::set<T>> : ScriptListType<std::set<T>> {};

template <class Map>
struct ScriptMapType {
    using Key = typename Map::key_type;
    using Value = typename Map::mapped_type;
    static bool check(lua_State* L, int i) { return lua_istable(L, i); }
    static Map get(lua_State* L, int i)
    {
        Map map;
        lua_pushnil(L);
        while (lua_next(L, i)) {
            // Reading a number key as a text would change it under the walk: read a copy.
            lua_pushvalue(L, -2);
            map.emplace(ScriptType<Key>::get(L, lua_gettop(L)), ScriptType<Value>::get(L, lua_gettop(L) - 1));
            lua_pop(L, 2);
        }
        return map;
    }
    static void push(lua_State* L, const Map& map)
    {
        lua_createtable(L, 0, static_cast<int>(map.size()));
        for (const auto& [key, value] : map) {
            ScriptType<Key>::push(L, key);
            ScriptType<Value>::push(L, value);
            lua_rawset(L, -3);
        }
    }
};
template <class K, class V> struct ScriptType<std::map<K, V>> : ScriptMapType<std::map<K, V>> {};
template <class K, class V> struct ScriptType<std::unordered_map<K, V>> : ScriptMapType<std::unordered_map<K, V>> {};

// ---- Calls ---------------------------------------------------------------------------------------------

[[noreturn]] void scriptArgumentError(lua_State* L, int found, int expected);

namespace script_detail {

// What is kept of an argument while the call runs.
template <class T> struct Stored { using Type = std::decay_t<T>; };
template <> struct Stored<const char*> { using Type = std::string; };
template <> struct Stored<std::string_view> { using Type = std::string; };

template <class Param>
struct Argument {
    using Plain = std::remove_cvref_t<Param>;
    // Objects travel as pointers, also where the function takes a reference.
    static constexpr bool kByReference = std::is_reference_v<Param> && std::is_base_of_v<ScriptObject, Plain>;
    using Type = std::conditional_t<kByReference, Plain*, Plain>;
    using Kept = typename Stored<Type>::Type;

    static bool check(lua_State* L, int i)
    {
        if constexpr (kByReference) return scriptObject<Plain>(L, i) != nullptr;
        else return ScriptType<Type>::check(L, i);
    }
    static Kept get(lua_State* L, int i) { return ScriptType<Type>::get(L, i); }
    static decltype(auto) pass(Kept& kept)
    {
        if constexpr (kByReference) return *kept;
        else if constexpr (std::is_same_v<Type, const char*>) return kept.c_str();
        else if constexpr (std::is_same_v<Type, std::string_view>) return std::string_view(kept);
        else if constexpr (std::is_lvalue_reference_v<Param>) return (kept);
        else return std::move(kept);
    }
};

template <class T> inline constexpr bool kIsTuple = false;
template <class... T> inline constexpr bool kIsTuple<std::tuple<T...>> = true;

template <class R>
int pushResult(lua_State* L, R&& result)
{
    using Plain = std::remove_cvref_t<R>;
    if constexpr (kIsTuple<Plain>) {
        // Several results.
        return std::apply([L](const auto&... one) { return (pushResult(L, one) + ...); }, result);
    } else if constexpr (std::is_base_of_v<ScriptObject, Plain> && std::is_lvalue_reference_v<R>) ScriptType<Plain*>::push(L, const_cast<Plain*>(&result));
    else ScriptType<Plain>::push(L, result);
    return 1;
}

template <class T> inline constexpr bool kIsOptional = false;
template <class T> inline constexpr bool kIsOptional<std::optional<T>> = true;

template <class Signature> struct Invoke;

template <class R, class... Args>
struct Invoke<R(Args...)> {
    static constexpr int kCount = sizeof...(Args);

    // Trailing optional arguments may be left out.
    static constexpr int kRequired = [] {
        int required = 0;
        [[maybe_unused]] int position = 0;
        ((++position, required = kIsOptional<std::remove_cvref_t<Args>> ? required : position), ...);
        return required;
    }();

    static bool accepts(lua_State* L, int first)
    {
        const int given = lua_gettop(L) - first + 1;
        if (given < kRequired || given > kCount) return false;
        return check(L, first, std::index_sequence_for<Args...>());
    }

    template <class F>
    static int call(lua_State* L, int first, F&& function)
    {
        return run(L, first, function, std::index_sequence_for<Args...>());
    }

private:
    template <size_t... I>
    static bool check([[maybe_unused]] lua_State* L, [[maybe_unused]] int first, std::index_sequence<I...>)
    {
        return (Argument<Args>::check(L, first + static_cast<int>(I)) && ...);
    }

    template <class F, size_t... I>
    static int run(lua_State* L, [[maybe_unused]] int first, F& function, std::index_sequence<I...>)
    {
        std::tuple<typename Argument<Args>::Kept...> kept{Argument<Args>::get(L, first + static_cast<int>(I))...};
        if constexpr (std::is_void_v<R>) {
            function(Argument<Args>::pass(std::get<I>(kept))...);
            return 0;
        } else {
            return pushResult<R>(L, function(Argument<Args>::pass(std::get<I>(kept))...));
        }
    }
};

// One native function as a script function of class T.
template <class T, auto Function, class Type = decltype(Function)>
struct Callable : Callable<T, Function, decltype(&Type::operator())> {};

template <class T, class Inv, bool kMember>
struct CallableBase {
    static int first(lua_State* L) { return kMember ? 2 : (lua_istable(L, 1) && isScriptClassTable(L, 1) ? 2 : 1); }
    static bool accepts(lua_State* L)
    {
        if (kMember && !scriptObject<T>(L, 1)) return false;
        return Inv::accepts(L, first(L));
    }
    static constexpr int kCount = Inv::kCount;
};

#define ENGINE_MEMBER_CALLABLE(QUALIFIER)                                                                             \
    template <class T, auto Function, class C, class R, class... Args>                                                \
        requires std::is_member_function_pointer_v<decltype(Function)>                                                \
    struct Callable<T, Function, R (C::*)(Args...) QUALIFIER> : CallableBase<T, Invoke<R(Args...)>, true> {           \
        static int call(lua_State* L)                                                                                 \
        {                                                                                                             \
            T* self = scriptObject<T>(L, 1);                                                                          \
            return Invoke<R(Args...)>::call(L, 2, [self](auto&&... args) -> R {                                       \
                return (self->*Function)(std::forward<decltype(args)>(args)...);                                      \
            });                                                                                                       \
        }                                                                                                             \
    };
ENGINE_MEMBER_CALLABLE()
ENGINE_MEMBER_CALLABLE(const)
ENGINE_MEMBER_CALLABLE(noexcept)
ENGINE_MEMBER_CALLABLE(const noexcept)
#undef ENGINE_MEMBER_CALLABLE

template <class T, auto Function, class R, class... Args>
struct Callable<T, Function, R (*)(Args...)> : CallableBase<T, Invoke<R(Args...)>, false> {
    static int call(lua_State* L)
    {
        return Invoke<R(Args...)>::call(L, Callable::first(L), Function);
    }
};

// A lambda whose first parameter is the object serves as a method, any other as a static function.
template <class T, auto Function, class C, class R, class... Args>
    requires std::is_class_v<decltype(Function)>
struct Callable<T, Function, R (C::*)(Args...) const> : CallableBase<T, Invoke<R(Args...)>, false> {
    static int call(lua_State* L)
    {
        return Invoke<R(Args...)>::call(L, Callable::first(L), Function);
    }
};
template <class T, auto Function, class C, class R, class Self, class... Args>
    requires(std::is_class_v<decltype(Function)> && std::is_same_v<std::remove_const_t<Self>, T>)
struct Callable<T, Function, R (C::*)(Self&, Args...) const> : CallableBase<T, Invoke<R(Args...)>, true> {
    static int call(lua_State* L)
    {
        T* self = scriptObject<T>(L, 1);
        return Invoke<R(Args...)>::call(L, 2, [self](auto&&... args) -> R {
            return Function(*self, std::forward<decltype(args)>(args)...);
        });
    }
};

template <class T, auto First, auto... Rest>
int dispatch(lua_State* L)
{
    if (Callable<T, First>::accepts(L)) return Callable<T, First>::call(L);
    if constexpr (sizeof...(Rest) > 0) return dispatch<T, Rest...>(L);
    else scriptArgumentError(L, lua_gettop(L), Callable<T, First>::kCount);
}

template <class T>
int construct(lua_State* L)
{
    T* object = new T();
    pushScriptObject(L, object, typeTag<T>());
    ScriptBox::of(*object)->owned = true;
    return 1;
}

} // namespace script_detail

// Picks one of several overloads: overload<int, float>(&Node::setScale).
template <class... Args> struct OverloadPicker {
    template <class R, class C> constexpr auto operator()(R (C::*f)(Args...)) const { return f; }
    template <class R, class C> constexpr auto operator()(R (C::*f)(Args...) const) const { return f; }
    template <class R> constexpr auto operator()(R (*f)(Args...)) const { return f; }
};
template <class... Args> inline constexpr OverloadPicker<Args...> overload{};

template <class T>
class ScriptClass {
public:
    ScriptClass(const char* module, const char* name) : m_info(new ScriptClassInfo{module, name, typeTag<T>(), nullptr, {}, {}})
    {
        addScriptClass(typeid(T), m_info);
    }

    template <class Base> ScriptClass& base()
    {
        static_assert(std::is_base_of_v<Base, T>);
        m_info->base = typeTag<Base>();
        return *this;
    }
    template <auto... Functions> ScriptClass& fn(const char* name)
    {
        m_info->functions.push_back({name, &script_detail::dispatch<T, Functions...>});
        return *this;
    }
    // A function that reads and fills the stack itself.
    ScriptClass& raw(const char* name, lua_CFunction function)
    {
        m_info->functions.push_back({name, function});
        return *this;
    }
    // `new`: the object belongs to the scripts and goes with their garbage collection.
    ScriptClass& constructor()
    {
        m_info->functions.push_back({"new", &script_detail::construct<T>});
        return *this;
    }

private:
    ScriptClassInfo* m_info;
};

template <class... Args>
void ScriptFunction::operator()(const Args&... args) const
{
    ScriptEngine* engine = m_handler ? ScriptEngine::current() : nullptr;
    if (!engine) return;
    (ScriptType<std::decay_t<Args>>::push(engine->state(), args), ...);
    engine->stack()->callFunction(*m_handler, sizeof...(Args));
}

template <class R, class... Args>
R ScriptFunction::call(const Args&... args) const
{
    R answer{};
    ScriptEngine* engine = m_handler ? ScriptEngine::current() : nullptr;
    if (!engine) return answer;
    (ScriptType<std::decay_t<Args>>::push(engine->state(), args), ...);
    engine->stack()->callFunction(*m_handler, sizeof...(Args), 1, [&answer](lua_State* L, int) {
        const int top = lua_gettop(L);
        if (ScriptType<R>::check(L, top)) answer = ScriptType<R>::get(L, top);
    });
    return answer;
}

} // namespace engine

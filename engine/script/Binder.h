// Makes native classes callable from the scripts, one line a function, beside the class:
//
//     static const auto binding = engine::ScriptClass<TimeUtil>("varnutils", "varn.TimeUtil")
//         .fn<&TimeUtil::getCurTime>("getCurTime")
//         .fn<&TimeUtil::format, &TimeUtil::formatLong>("format")           // the one with the fewest conversions
//         .fn<[](TimeUtil& self, int day) { return self.date(day).text; }>("getDate");
//
// Arguments and results are converted by ScriptType<T> (ScriptTypes.h); a std::tuple gives several results,
// trailing std::optional arguments may be left out. A static function may be called with "." or ":".
// Everything is taken off the stack before the call and pushed after it: native code may call scripts.
//
// Scripts may keep fields of their own on an object; they last as long as the object.
//
// A class may be declared in several places and modules. Its functions are added in the order in which the
// modules are registered; a later one of the same name replaces the earlier.
#pragma once

#include "engine/script/ScriptTypes.h"

#include <exception>
#include <string>
#include <tuple>
#include <type_traits>
#include <typeindex>
#include <vector>

namespace engine {

struct ScriptFunctionEntry {
    std::string name;
    lua_CFunction function;
};
struct ScriptConstant {
    std::string name;
    double value;
};

// What one ScriptClass declares.
struct ScriptClassPart {
    std::string module;
    std::string name;                            // with its enclosing table: "varn.Game"
    const void* type = nullptr;                  // null for a class that is known by name only
    bool (*isInstance)(ScriptObject*) = nullptr; // null for one without objects
    const void* base = nullptr;
    std::string baseName;   // for bases that are known by name only
    bool isCounted = false; // without a named base it is an "engine.Object"
    std::vector<ScriptFunctionEntry> functions;
    std::vector<ScriptConstant> constants;
};
ScriptClassPart& addScriptClass(ScriptClassPart part);

// The scripts' table "tolua", whose functions know the objects of this binder. Comes before any module.
void openObjects(lua_State* L);
// Adds what a module declares, bases first, wherever they are declared. Calling it again changes nothing.
void registerScriptModule(lua_State* L, const char* module);
// The classes of modules that have not been registered; scripts find nil in their place.
std::vector<std::string> undeclaredScriptClasses();
// Adds one function to a class that is registered under its script name, and to those that derive from it.
bool addScriptFunction(lua_State* L, const std::string& className, const std::string& name, lua_CFunction function);
bool isScriptClassTable(lua_State* L, int index);

// Raises the script's error, with the called function's script name. Where the number is right, the kinds are wrong.
[[noreturn]] void scriptArgumentError(lua_State* L, int found, int expected);

namespace script_detail {

// How many of the given values a function would have to convert; this much when it cannot take them.
inline constexpr int kUnfit = 1 << 20;

// What a function would do with the values, and what call() needs to know: the object, or where the arguments begin.
template <class Start>
struct Fit {
    int conversions = kUnfit;
    Start start{};
};

// What is kept of an argument while the call runs.
template <class T>
struct Stored {
    using Type = std::decay_t<T>;
};
template <>
struct Stored<const char*> {
    using Type = std::string;
};
template <>
struct Stored<std::string_view> {
    using Type = std::string;
};

template <class Param>
struct Argument {
    using Plain = std::remove_cvref_t<Param>;
    // Objects travel as pointers, also where the function takes a reference.
    static constexpr bool kByReference = std::is_reference_v<Param> && std::is_base_of_v<ScriptObject, Plain>;
    using Type = std::conditional_t<kByReference, Plain*, Plain>;
    using Kept = typename Stored<Type>::Type;

    static int conversions(lua_State* L, int i)
    {
        if constexpr (kByReference) return scriptObject<Plain>(L, i) ? 0 : kUnfit;
        else if (!ScriptType<Type>::check(L, i)) return kUnfit;
        else return isExactScriptType<Type>(L, i) ? 0 : 1;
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

template <class T>
inline constexpr bool kIsTuple = false;
template <class... T>
inline constexpr bool kIsTuple<std::tuple<T...>> = true;

template <class R>
int pushResult(lua_State* L, R&& result)
{
    using Plain = std::remove_cvref_t<R>;
    if constexpr (kIsTuple<Plain>) {
        std::apply([L](const auto&... each) { (ScriptType<std::decay_t<decltype(each)>>::push(L, each), ...); }, result);
        return std::tuple_size_v<Plain>;
    } else {
        if constexpr (std::is_base_of_v<ScriptObject, Plain> && std::is_lvalue_reference_v<R>)
            ScriptType<Plain*>::push(L, const_cast<Plain*>(&result));
        else ScriptType<Plain>::push(L, std::forward<R>(result));
        return 1;
    }
}

template <class T>
inline constexpr bool kIsOptional = false;
template <class T>
inline constexpr bool kIsOptional<std::optional<T>> = true;

template <class Signature>
struct Invoke;

template <class R, class... Args>
struct Invoke<R(Args...)> {
    static constexpr int kCount = sizeof...(Args);

    static constexpr int kRequired = [] {
        int required = 0;
        [[maybe_unused]] int position = 0;
        ((++position, required = kIsOptional<std::remove_cvref_t<Args>> ? required : position), ...);
        return required;
    }();

    static int conversions(lua_State* L, int first)
    {
        int given = lua_gettop(L) - first + 1;
        while (given > kCount && lua_isnil(L, first + given - 1)) --given;
        return given < kRequired || given > kCount ? kUnfit : sum(L, first, std::index_sequence_for<Args...>());
    }

    template <class F>
    static int call(lua_State* L, int first, F&& function)
    {
        return run(L, first, function, std::index_sequence_for<Args...>());
    }

private:
    template <size_t... I>
    static int sum([[maybe_unused]] lua_State* L, [[maybe_unused]] int first, std::index_sequence<I...>)
    {
        return (0 + ... + Argument<Args>::conversions(L, first + static_cast<int>(I)));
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

// One native function as a script function of class T. It is a method, whose first value is the object, ...
template <class T, class Signature>
struct Method;
template <class T, class R, class... Args>
struct Method<T, R(Args...)> {
    using Call = Invoke<R(Args...)>;
    using Start = T*;
    static constexpr int kCount = Call::kCount, kRequired = Call::kRequired;

    static int first(lua_State*) { return 2; }
    static Fit<T*> fit(lua_State* L)
    {
        T* self = scriptObject<T>(L, 1);
        return {self ? Call::conversions(L, 2) : kUnfit, self};
    }
    template <class F>
    static int call(lua_State* L, T* self, F function)
    {
        return Call::call(L, 2, [self, function](auto&&... args) -> R { return function(*self, std::forward<decltype(args)>(args)...); });
    }
};

// ... or a static function, called on the class table, on an object, or by itself.
template <class Signature>
struct Static {
    using Call = Invoke<Signature>;
    using Start = int;
    static constexpr int kCount = Call::kCount, kRequired = Call::kRequired;

    static int first(lua_State* L)
    {
        if (lua_istable(L, 1)) return isScriptClassTable(L, 1) ? 2 : 1;
        return lua_gettop(L) > kCount && scriptBox(L, 1) ? 2 : 1;
    }
    static Fit<int> fit(lua_State* L)
    {
        const int place = first(L);
        const Fit<int> fit{Call::conversions(L, place), place};
        // On an object, with arguments left out.
        return fit.conversions >= kUnfit && place == 1 && scriptBox(L, 1) ? Fit<int>{Call::conversions(L, 2), 2} : fit;
    }
    template <class F>
    static int call(lua_State* L, int place, F function)
    {
        return Call::call(L, place, function);
    }
};

template <class T, auto Function, class Type = decltype(Function)>
struct Callable : Callable<T, Function, decltype(&Type::operator())> {};

#define ENGINE_MEMBER_CALLABLE(QUALIFIER)                                                    \
    template <class T, auto Function, class C, class R, class... Args>                       \
        requires std::is_member_function_pointer_v<decltype(Function)>                       \
    struct Callable<T, Function, R (C::*)(Args...) QUALIFIER> : Method<T, R(Args...)> {      \
        static int call(lua_State* L, T* object)                                             \
        {                                                                                    \
            return Method<T, R(Args...)>::call(L, object, [](T& self, auto&&... args) -> R { \
                return (self.*Function)(std::forward<decltype(args)>(args)...);              \
            });                                                                              \
        }                                                                                    \
    };
ENGINE_MEMBER_CALLABLE()
ENGINE_MEMBER_CALLABLE(const)
ENGINE_MEMBER_CALLABLE(noexcept)
ENGINE_MEMBER_CALLABLE(const noexcept)
#undef ENGINE_MEMBER_CALLABLE

template <class T, auto Function, class R, class... Args>
struct Callable<T, Function, R (*)(Args...)> : Static<R(Args...)> {
    static int call(lua_State* L, int place) { return Static<R(Args...)>::call(L, place, Function); }
};

// A lambda whose first parameter is the object serves as a method, any other as a static function.
template <class T, auto Function, class C, class R, class... Args>
    requires std::is_class_v<decltype(Function)>
struct Callable<T, Function, R (C::*)(Args...) const> : Static<R(Args...)> {
    static int call(lua_State* L, int place) { return Static<R(Args...)>::call(L, place, Function); }
};
template <class T, auto Function, class C, class R, class Self, class... Args>
    requires(std::is_class_v<decltype(Function)> && std::is_same_v<std::remove_const_t<Self>, T>)
struct Callable<T, Function, R (C::*)(Self&, Args...) const> : Method<T, R(Args...)> {
    static int call(lua_State* L, T* self) { return Method<T, R(Args...)>::call(L, self, Function); }
};

// Calls the function that needs the fewest conversions: a text of digits is a text first. Gives the number of results, or
// -1 when none takes the values.
template <class... Functions>
int callBest(lua_State* L, const Fit<typename Functions::Start>&... fits)
{
    const int fewest = std::min({fits.conversions...});
    int results = -1;
    if (fewest < kUnfit) (void)((fits.conversions == fewest && (results = Functions::call(L, fits.start), true)) || ...);
    return results;
}

template <class T, auto... Functions>
int callFitting(lua_State* L)
{
    try {
        return callBest<Callable<T, Functions>...>(L, Callable<T, Functions>::fit(L)...);
    } catch (const std::exception& error) {
        lua_settop(L, 0);
        lua_pushstring(L, error.what());
    }
    return lua_error(L);
}

template <class T, auto... Functions>
int dispatch(lua_State* L)
{
    const int results = callFitting<T, Functions...>(L);
    if (results >= 0) return results;
    const int found = lua_gettop(L) + 1 - std::max({Callable<T, Functions>::first(L)...});
    const bool fits = ((found >= Callable<T, Functions>::kRequired && found <= Callable<T, Functions>::kCount) || ...);
    const int fewest = std::min({Callable<T, Functions>::kRequired...}), most = std::max({Callable<T, Functions>::kCount...});
    scriptArgumentError(L, found, fits ? found : found < fewest ? fewest : most);
}

template <class T, auto... Functions>
int dispatchOrNothing(lua_State* L)
{
    return std::max(callFitting<T, Functions...>(L), 0);
}

template <class T, auto Change>
int changePoint(lua_State* L)
{
    const T* self = scriptObject<T>(L, 1);
    if (!self || !lua_istable(L, 2)) return 0;
    auto point = ScriptType<Vec2>::get(L, 2);
    (self->*Change)(point);
    lua_settop(L, 2);
    for (const auto& [name, value] : {std::pair("x", point.x), std::pair("y", point.y)}) {
        lua_pushnumber(L, value);
        lua_setfield(L, 2, name);
    }
    return 1;
}

template <class T, class... Args>
int construct(lua_State* L)
{
    using Make = Static<T*(Args...)>;
    Make::call(L, Make::first(L), [](Args... args) { return new T(args...); });
    static_cast<ScriptBox*>(lua_touserdata(L, -1))->owned = true;
    return 1;
}

} // namespace script_detail

// Picks one of several overloads: overload<int, float>(&Node::setScale).
template <class... Args>
struct OverloadPicker {
    template <class R, class C>
    constexpr auto operator()(R (C::*f)(Args...)) const
    {
        return f;
    }
    template <class R, class C>
    constexpr auto operator()(R (C::*f)(Args...) const) const
    {
        return f;
    }
    template <class R>
    constexpr auto operator()(R (*f)(Args...)) const
    {
        return f;
    }
};
template <class... Args>
inline constexpr OverloadPicker<Args...> overload{};

// Native functions as one plain script function, for tables that are no classes.
template <auto... Functions>
inline constexpr lua_CFunction scriptFunction = &script_detail::dispatch<void, Functions...>;

// ScriptClass<void> stands for a class that is known here by its name only.
template <class T>
class ScriptClass {
public:
    ScriptClass(const char* module, const char* name) : m_part(addScriptClass({module, name, nullptr, nullptr, nullptr, {}, false, {}, {}}))
    {
        if constexpr (std::is_class_v<T>) m_part.isCounted = std::is_base_of_v<Object, T> && !std::is_same_v<Object, T>;
        if constexpr (!std::is_void_v<T>) m_part.type = typeTag<T>();
        if constexpr (std::is_polymorphic_v<T>)
            m_part.isInstance = [](ScriptObject* object) { return dynamic_cast<T*>(object) != nullptr; };
    }

    template <class Base>
    ScriptClass& base()
    {
        static_assert(std::is_base_of_v<Base, T>);
        m_part.base = typeTag<Base>();
        return *this;
    }
    ScriptClass& base(const char* name)
    {
        m_part.baseName = name;
        return *this;
    }
    template <auto... Functions>
    ScriptClass& fn(const char* name)
    {
        return raw(name, &script_detail::dispatch<T, Functions...>);
    }
    // Answers wrong arguments with nothing, where others raise an error.
    template <auto... Functions>
    ScriptClass& fnOrNothing(const char* name)
    {
        return raw(name, &script_detail::dispatchOrNothing<T, Functions...>);
    }
    // One that changes the point it is given: the script's own table, which is also the answer.
    template <auto Change>
    ScriptClass& inPlace(const char* name)
    {
        return raw(name, &script_detail::changePoint<T, Change>);
    }
    // A function that reads and fills the stack itself.
    ScriptClass& raw(const char* name, lua_CFunction function)
    {
        m_part.functions.push_back({name, function});
        return *this;
    }
    // A number under a name: varn.Thing.Name.
    template <class V>
    ScriptClass& value(const char* name, V number)
    {
        m_part.constants.push_back({name, static_cast<double>(number)});
        return *this;
    }
    // `new`: the object belongs to the scripts and goes with their garbage collection.
    template <class... Args>
    ScriptClass& constructor()
    {
        return raw("new", &script_detail::construct<T, Args...>);
    }

private:
    ScriptClassPart& m_part;
};

} // namespace engine

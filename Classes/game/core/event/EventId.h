// Events and the types of their arguments, declared once in the list of their room:
//
//     namespace varn::Event {
//     EVENT(BuildingChanged, 170003, BuildingData*)
//     EVENT(TechDone, 170035, int, bool)
//     }
//
// The constant serves as a case label, tells the publisher what to hand over, and reads it back.
#pragma once

#include "engine/script/ScriptValue.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include <tuple>
#include <type_traits>

namespace varn {

template <class... Args>
struct EventId {
    int id;
    constexpr operator int() const { return id; }
};

// The types of an event's arguments. One address for each list of types.
struct EventSignature {
    // The arguments of an event that a script raises with this value: a surplus one is left out, missing ones are 0 or
    // "". Null when there are others than numbers and texts among them.
    std::shared_ptr<const void> (*fromScript)(const engine::ScriptValue& first);
};

int64_t numberFromScript(const engine::ScriptValue& value);
std::string textFromScript(const engine::ScriptValue& value);

template <class T>
inline constexpr bool kScriptsCanGive = std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, std::string>;

template <class T>
T argumentFromScript(const engine::ScriptValue& value)
{
    if constexpr (std::is_same_v<T, std::string>) return textFromScript(value);
    else if constexpr (std::is_same_v<T, int64_t>) return numberFromScript(value);
    else return static_cast<T>(std::clamp<int64_t>(numberFromScript(value), INT32_MIN, INT32_MAX));
}

template <class... Args>
std::shared_ptr<const void> argumentsFromScript([[maybe_unused]] const engine::ScriptValue& first)
{
    if constexpr ((kScriptsCanGive<Args> && ...)) {
        auto arguments = std::make_shared<std::tuple<Args...>>();
        if constexpr (sizeof...(Args) > 0)
            std::get<0>(*arguments) = argumentFromScript<std::tuple_element_t<0, std::tuple<Args...>>>(first);
        return arguments;
    } else {
        return nullptr;
    }
}

template <class... Args>
const EventSignature* eventSignature()
{
    static constexpr EventSignature signature{&argumentsFromScript<Args...>};
    return &signature;
}

// Remembers what an id carries. False when that is known already.
bool declareEvent(int id, const EventSignature* signature);

#define EVENT(Name, number, ...)                                \
    inline constexpr ::varn::EventId<__VA_ARGS__> Name{number}; \
    inline const bool Name##Declared = ::varn::declareEvent(number, ::varn::eventSignature<__VA_ARGS__>());

// The arguments of one event while it is delivered.
class EventArgs {
public:
    // A script has raised an event that carries objects: who wants to read them hears nothing of it.
    struct None {};

    template <class... Args>
    explicit EventArgs(const std::tuple<Args...>& values) : m_values(&values)
    {}
    explicit EventArgs(const void* values) : m_values(values) {}

    // One argument comes by itself, several as a tuple: auto [id, mode] = args.get(Event::TechDone).
    template <class... Args>
    decltype(auto) get(const EventId<Args...>&) const
    {
        static_assert(sizeof...(Args) > 0, "this event carries nothing");
        if (!m_values) throw None();
        const auto& values = *static_cast<const std::tuple<Args...>*>(m_values);
        if constexpr (sizeof...(Args) == 1) return std::get<0>(values);
        else return (values);
    }

private:
    const void* m_values;
};

} // namespace varn

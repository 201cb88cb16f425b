// Events and the types of their arguments, declared once in the list of their room:
//
//     namespace varn::Event {
//     EVENT(BuildingChanged, 170003, BuildingData*)
//     EVENT(TechDone, 170035, int, bool)
//     }
//
// The constant serves as a case label, tells the publisher what to hand over, and reads it back.
#pragma once

#include <cstdint>
#include <string>
#include <tuple>
#include <type_traits>

namespace varn {

template <class... Args>
struct EventId {
    int id;
    constexpr operator int() const { return id; }
};

// A type's identity as one address.
template <class... Args>
const void* eventSignature()
{
    static const char signature = 0;
    return &signature;
}

// Remembers what an id carries. False for an id that was declared with other arguments or another name.
bool declareEvent(int id, const char* name, const void* signature);

#define EVENT(Name, number, ...)                                \
    inline constexpr ::varn::EventId<__VA_ARGS__> Name{number}; \
    inline const bool Name##Declared = ::varn::declareEvent(number, #Name, ::varn::eventSignature<__VA_ARGS__>());

// The arguments of one event while it is delivered.
class EventArgs {
public:
    EventArgs() = default;
    template <class... Args>
    explicit EventArgs(const std::tuple<Args...>& values) : m_signature(eventSignature<Args...>()), m_values(&values)
    {}

    // One argument comes by itself, several as a tuple: auto [id, mode] = args.get(Event::TechDone).
    template <class... Args>
    decltype(auto) get(const EventId<Args...>&) const
    {
        static_assert(sizeof...(Args) > 0, "this event carries nothing");
        const auto& values = *static_cast<const std::tuple<Args...>*>(m_values);
        if constexpr (sizeof...(Args) == 1) return std::get<0>(values);
        else return (values);
    }
    const void* signature() const { return m_signature; }

private:
    const void* m_signature = eventSignature<>();
    const void* m_values = nullptr;
};

} // namespace varn

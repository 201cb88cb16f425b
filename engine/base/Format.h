// printf-style formatting that knows the types of its arguments.
//
// Texts from tables, languages and layouts serve as formats, so a conversion may ask for something that
// is not there: it is then copied as it stands. "%s" also takes a number and "%d" a text. "%d" prints 64-bit values
// whole, "%n" is never obeyed.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

template <class T>
concept HasFormatValue = requires(const T& value) { value.formatValue(); };

class FormatArg {
public:
    enum class Kind { Signed, Unsigned, Real, Text, Pointer };

    template <std::signed_integral T>
    FormatArg(T value) : m_kind(Kind::Signed), m_integer(static_cast<uint64_t>(static_cast<int64_t>(value))), m_width(sizeof(T))
    {}
    template <std::unsigned_integral T>
    FormatArg(T value) : m_kind(Kind::Unsigned), m_integer(value), m_width(sizeof(T))
    {}
    template <std::floating_point T>
    FormatArg(T value) : m_kind(Kind::Real), m_real(static_cast<double>(value))
    {}
    template <class T>
        requires std::is_enum_v<T>
    FormatArg(T value) : FormatArg(static_cast<std::underlying_type_t<T>>(value))
    {}
    // Numbers in disguise, such as the game's value types.
    template <HasFormatValue T>
    FormatArg(const T& value) : FormatArg(value.formatValue())
    {}
    FormatArg(const char* text) : m_kind(Kind::Text), m_text(text ? text : "(null)") {}
    FormatArg(const std::string& text) : m_kind(Kind::Text), m_text(text) {}
    FormatArg(std::string_view text) : m_kind(Kind::Text), m_text(text) {}
    FormatArg(const void* pointer) : m_kind(Kind::Pointer), m_integer(reinterpret_cast<uintptr_t>(pointer)) {}

private:
    friend class Formatter;

    Kind m_kind;
    uint64_t m_integer = 0;
    double m_real = 0;
    std::string_view m_text;
    int m_width = 8;
};

// The result is cut at 4095 bytes.
std::string formatArgs(std::string_view pattern, std::initializer_list<FormatArg> args);

// An object: for a function the compiler would look in the arguments' namespaces too, and take std::format.
inline constexpr auto format = []<class... Args>(std::string_view text, const Args&... args) {
    return formatArgs(text, {FormatArg(args)...});
};

} // namespace engine

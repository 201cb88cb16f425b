#include "engine/base/Format.h"

#include <cstdio>
#include <cstring>

namespace engine {

namespace {

constexpr size_t kMaxLength = 4095;
constexpr int kMaxPadding = 4095;

// One conversion of a format: flags, width and precision, with stars already replaced by their arguments.
struct Conversion {
    std::string prefix = "%";
    char letter = 0;
    size_t length = 0;      // in the format, from the percent sign on
    bool valid = true;
};

template <class T>
std::string print(const Conversion& c, const char* lengthModifier, T value)
{
    char buffer[kMaxLength + 1];
    const std::string one = c.prefix + lengthModifier + c.letter;
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-nonliteral"
    const int n = std::snprintf(buffer, sizeof buffer, one.c_str(), value);
#pragma GCC diagnostic pop
    return n < 0 ? std::string() : std::string(buffer, std::min<size_t>(static_cast<size_t>(n), kMaxLength));
}

} // namespace

std::string formatArgs(std::string_view format, std::initializer_list<FormatArg> args)
{
    std::string out;
    const FormatArg* next = args.begin();

    const auto parse = [&](std::string_view rest) {
        Conversion c;
        size_t i = 1;
        while (i < rest.size() && std::strchr("-+ #0", rest[i])) c.prefix += rest[i++];
        const auto number = [&] {
            if (i < rest.size() && rest[i] == '*') {
                ++i;
                if (next == args.end() || next->m_kind != FormatArg::Kind::Signed) { c.valid = false; return; }
                const auto value = static_cast<int64_t>((next++)->m_integer);
                if (value > kMaxPadding || value < -kMaxPadding) { c.valid = false; return; }
                c.prefix += std::to_string(value);
                return;
            }
            int value = 0;
            while (i < rest.size() && rest[i] >= '0' && rest[i] <= '9') {
                value = value * 10 + (rest[i] - '0');
                if (value > kMaxPadding) { c.valid = false; value = kMaxPadding; }
                c.prefix += rest[i++];
            }
        };
        number();
        if (i < rest.size() && rest[i] == '.') {
            c.prefix += rest[i++];
            number();
        }
        while (i < rest.size() && std::strchr("hlLqjzt", rest[i])) ++i;
        if (i < rest.size()) c.letter = rest[i++];
        c.length = i;
        return c;
    };

    const auto convert = [&](const Conversion& c) -> std::string {
        using Kind = FormatArg::Kind;
        if (!c.valid || next == args.end() || !std::strchr("diouxXcfFeEgGaAsp", c.letter) || !c.letter) return {};
        const FormatArg& arg = *next++;
        const bool whole = arg.m_kind == Kind::Signed || arg.m_kind == Kind::Unsigned;
        switch (c.letter) {
        case 'd': case 'i':
            if (!whole) return {};
            return arg.m_kind == Kind::Signed ? print(c, "ll", static_cast<long long>(arg.m_integer))
                                              : print({c.prefix, 'u', c.length}, "ll", static_cast<unsigned long long>(arg.m_integer));
        case 'o': case 'u': case 'x': case 'X': {
            if (!whole) return {};
            // A negative 32-bit value wraps at its own width.
            const uint64_t mask = arg.m_width >= 8 ? ~0ULL : (1ULL << (arg.m_width * 8)) - 1;
            return print(c, "ll", static_cast<unsigned long long>(arg.m_integer & mask));
        }
        case 'c':
            return whole ? print(c, "", static_cast<int>(arg.m_integer)) : std::string();
        case 's':
            return arg.m_kind == Kind::Text ? print(c, "", std::string(arg.m_text).c_str()) : std::string();
        case 'p':
            return arg.m_kind == Kind::Pointer ? print(c, "", reinterpret_cast<void*>(arg.m_integer)) : std::string();
        default:
            return arg.m_kind == Kind::Real ? print(c, "", arg.m_real) : std::string();
        }
    };

    size_t i = 0;
    while (i < format.size() && out.size() < kMaxLength) {
        if (format[i] != '%') {
            out += format[i++];
            continue;
        }
        if (i + 1 < format.size() && format[i + 1] == '%') {
            out += '%';
            i += 2;
            continue;
        }
        const FormatArg* before = next;
        const Conversion c = parse(format.substr(i));
        const std::string text = convert(c);
        const bool emptyText = next != before && c.letter == 's' && (next - 1)->m_kind == FormatArg::Kind::Text;
        if (text.empty() && !emptyText) out += format.substr(i, c.length);
        else out += text;
        i += c.length;
    }
    if (out.size() > kMaxLength) out.resize(kMaxLength);
    return out;
}

} // namespace engine

#include "engine/base/Format.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <optional>

namespace engine {

namespace {

constexpr size_t kMaxLength = 4095;
constexpr int kMaxPadding = 4095;

// One conversion of a format: flags, width and precision, with stars already replaced by their arguments.
struct Conversion {
    std::string prefix = "%";
    char letter = 0;
    size_t length = 0; // in the format, from the percent sign on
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

namespace {

// The arguments of one call, taken one after the other.
class Arguments {
public:
    Arguments(const FormatArg* begin, const FormatArg* end) : m_begin(begin), m_next(begin), m_end(end) {}
    // The next one is that with this number, from 1.
    void seek(size_t number) { m_next = number >= 1 && number <= static_cast<size_t>(m_end - m_begin) ? m_begin + (number - 1) : m_end; }
    const FormatArg* take() { return m_next == m_end ? nullptr : m_next++; }

private:
    const FormatArg* m_begin;
    const FormatArg* m_next;
    const FormatArg* m_end;
};

} // namespace

class Formatter {
public:
    Formatter(const FormatArg* begin, const FormatArg* end) : m_args(begin, end) {}

    // `rest` begins with a percent sign.
    Conversion parse(std::string_view rest)
    {
        Conversion c;
        size_t i = 1;
        readPosition(rest, i);
        while (i < rest.size() && rest[i] && std::strchr("-+ #0", rest[i])) c.prefix += rest[i++];
        readNumber(rest, i, c, false);
        if (i < rest.size() && rest[i] == '.') {
            ++i;
            readNumber(rest, i, c, true);
        }
        while (i < rest.size() && rest[i] && std::strchr("hlLqjzt", rest[i])) ++i;
        if (i < rest.size()) c.letter = rest[i++];
        c.length = i;
        return c;
    }

    // Nothing when there is no argument that fits.
    std::optional<std::string> convert(Conversion c)
    {
        using Kind = FormatArg::Kind;
        if (!c.letter || !std::strchr("diouxXcfFeEgGaAsp", c.letter)) return std::nullopt;
        // "100% sure": a space means something before signed numbers only.
        if (c.prefix.find(' ') != std::string::npos && std::strchr("ouxXcsp", c.letter)) return std::nullopt;
        const FormatArg* arg = m_args.take();
        if (!arg || !c.valid) return std::nullopt;
        const bool whole = arg->m_kind == Kind::Signed || arg->m_kind == Kind::Unsigned;
        // Who writes a text need not know which of its values come as numbers and which as words.
        if (c.letter == 's' && arg->m_kind != Kind::Text) c.letter = whole ? 'd' : 'g';
        if (c.letter == 'd' && arg->m_kind == Kind::Text && c.prefix == "%") c.letter = 's';
        switch (c.letter) {
        case 'd':
        case 'i':
            if (arg->m_kind == Kind::Signed) return print(c, "ll", static_cast<long long>(arg->m_integer));
            if (arg->m_kind == Kind::Unsigned)
                return print({c.prefix, 'u', c.length}, "ll", static_cast<unsigned long long>(arg->m_integer));
            break;
        case 'o':
        case 'u':
        case 'x':
        case 'X':
            if (!whole) break;
            // A negative value wraps at its own width.
            return print(c, "ll",
                         static_cast<unsigned long long>(arg->m_integer & (arg->m_width >= 8 ? ~0ULL : (1ULL << (arg->m_width * 8)) - 1)));
        case 'c':
            if (whole) return print(c, "", static_cast<int>(arg->m_integer));
            break;
        case 's':
            if (arg->m_kind == Kind::Text) return print(c, "", std::string(arg->m_text).c_str());
            break;
        case 'p':
            if (arg->m_kind == Kind::Pointer) return print(c, "", reinterpret_cast<void*>(arg->m_integer));
            break;
        default:
            if (arg->m_kind == Kind::Real) return print(c, "", arg->m_real);
            break;
        }
        return std::nullopt;
    }

private:
    // "%2$d": a translation may name its arguments in another order.
    void readPosition(std::string_view rest, size_t& i)
    {
        size_t number = 0;
        const auto [end, error] = std::from_chars(rest.data() + i, rest.data() + rest.size(), number);
        if (error != std::errc() || end == rest.data() + rest.size() || *end != '$') return;
        m_args.seek(number);
        i = static_cast<size_t>(end + 1 - rest.data());
    }

    // Width or precision; a star takes an argument.
    void readNumber(std::string_view rest, size_t& i, Conversion& c, bool precision)
    {
        int64_t value = 0;
        bool given = precision; // "%.f" means none
        if (i < rest.size() && rest[i] == '*') {
            ++i;
            const FormatArg* arg = m_args.take();
            c.valid = c.valid && arg && arg->m_kind == FormatArg::Kind::Signed;
            if (arg) value = static_cast<int64_t>(arg->m_integer);
            given = !precision || value >= 0; // a precision below zero counts as none given
        } else {
            for (; i < rest.size() && rest[i] >= '0' && rest[i] <= '9'; ++i) {
                value = std::min<int64_t>(value * 10 + (rest[i] - '0'), kMaxPadding + 1);
                given = true;
            }
        }
        if (value > kMaxPadding || value < -kMaxPadding) c.valid = false;
        if (given) c.prefix += (precision ? "." : "") + std::to_string(value);
    }

    Arguments m_args;
};

std::string formatArgs(std::string_view pattern, std::initializer_list<FormatArg> args)
{
    std::string out;
    Formatter formatter(args.begin(), args.end());
    for (size_t i = 0; i < pattern.size() && out.size() < kMaxLength;) {
        const size_t percent = std::min(pattern.find('%', i), pattern.size());
        out += pattern.substr(i, percent - i);
        i = percent;
        if (i == pattern.size()) break;
        if (pattern.substr(i).starts_with("%%")) {
            out += '%';
            i += 2;
            continue;
        }
        const Conversion c = formatter.parse(pattern.substr(i));
        const std::optional<std::string> text = formatter.convert(c);
        out += text ? *text : pattern.substr(i, c.length);
        i += c.length;
    }
    if (out.size() > kMaxLength) out.resize(kMaxLength);
    return out;
}

} // namespace engine

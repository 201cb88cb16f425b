/*
 * Reads and edits text byte by byte with ASCII rules of its own, so the locale does not change
 * what counts as a letter, digit or blank. Whole numbers go through one template that stops at the
 * type's limits, broken ones through another that measures the number first and then leaves the
 * conversion to the C library. The last part offers the functions to scripts, with wrappers that
 * fill in left-out arguments and return changed text, since the C++ versions edit it in place.
 */
#include "game/core/base/StringUtil.h"

#include "engine/script/Binder.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>

namespace varn {

namespace {

// Blanks before a number. Trim() has a shorter list, without \v and \f.
constexpr std::string_view kBlanks = " \t\n\v\f\r";

bool isDigit(char c) { return c >= '0' && c <= '9'; }
bool isLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
// Upper and lower case lie 32 apart in ASCII. Bytes of a UTF-8 sequence are outside both ranges
// and stay as they are.
char lowered(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }
char raised(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; }

// For a text of blanks alone the search gives npos; min() turns that into the end, so the result
// is empty instead of substr() throwing.
std::string_view skipBlanks(std::string_view text) { return text.substr(std::min(text.find_first_not_of(kBlanks), text.size())); }

// How many characters from the start make a decimal number: 0 when there is no digit.
size_t numberLength(std::string_view text)
{
    const auto digits = [&](size_t from) {
        size_t i = from;
        while (i < text.size() && isDigit(text[i])) ++i;
        return i - from;
    };
    // The sign takes one character if there is one; the bool serves as 0 or 1.
    size_t i = !text.empty() && (text[0] == '+' || text[0] == '-');
    size_t count = digits(i);
    i += count;
    if (i < text.size() && text[i] == '.') {
        const size_t fraction = digits(i + 1);
        // Digits on both sides of the point count together, so "5." and ".5" are numbers and "."
        // is not.
        count += fraction;
        i += 1 + fraction;
    }
    if (count == 0) return 0;
    if (i < text.size() && (text[i] == 'e' || text[i] == 'E')) {
        const size_t sign = i + 1 < text.size() && (text[i + 1] == '+' || text[i + 1] == '-');
        // An exponent belongs to the number only if it has digits: "2e5" has length 3, but "2e"
        // and "2e+" have length 1.
        if (const size_t exponent = digits(i + 1 + sign)) i += 1 + sign + exponent;
    }
    return i;
}

template <class T>
T parseBroken(std::string_view text, T def)
{
    const std::string_view rest = skipBlanks(text);
    if (rest.empty()) return def;
    // strtof and strtod need a terminated string, which a view does not promise. Cutting the text
    // to the measured length also keeps them from reading forms such as "inf", "nan" or "0x10"
    // that numberLength() does not accept. With no digits the string is empty and the result 0.
    const std::string number(rest.substr(0, numberLength(rest)));
    T value;
    if constexpr (std::is_same_v<T, float>) value = std::strtof(number.c_str(), nullptr);
    else value = std::strtod(number.c_str(), nullptr);
    // Too large a number becomes the largest finite one with the same sign: "-1e999" gives the
    // lowest double.
    return std::isinf(value) ? std::copysign(std::numeric_limits<T>::max(), value) : value;
}

template <class T>
T parseWhole(std::string_view text, T def, int base = 10)
{
    // The default is decided before the sign is taken off, so "-" alone gives 0 and not the
    // default.
    std::string_view rest = skipBlanks(text);
    if (rest.empty()) return def;
    const bool negative = rest[0] == '-';
    if (negative || rest[0] == '+') rest.remove_prefix(1);
    if (base == 16 && (rest.starts_with("0x") || rest.starts_with("0X"))) rest.remove_prefix(2);

    // As far from 0 as the type reaches on this side; below 0 a type without a sign wraps around instead.
    const uint64_t highest = std::numeric_limits<T>::max();
    // The negative side of a signed type reaches one further: for int16_t the limit is 32767 above
    // 0 and 32768 below.
    const uint64_t limit = !negative ? highest : std::is_signed_v<T> ? highest + 1 : UINT64_MAX;
    uint64_t value = 0;
    for (const char c : rest) {
        if (!(base == 16 ? StringUtil::IsHex(c) : isDigit(c))) break;
        const uint64_t digit = StringUtil::HexToDecimal(c);
        // Tested before the multiplication, so the 64-bit value cannot overflow. For int16_t and
        // "32768" the value is 3276 at the last digit 8; (32767 - 8) / 10 is 3275, so the result
        // becomes 32767. With a last digit 7 the quotient is 3276 and the number passes.
        if (value > (limit - digit) / static_cast<uint64_t>(base)) {
            value = limit;
            break;
        }
        value = value * static_cast<uint64_t>(base) + digit;
    }
    // Negating in uint64_t is defined for each value, and the cast keeps the low bits: "-1" as
    // uint16_t gives 65535.
    return static_cast<T>(negative ? 0 - value : value);
}

// The division cuts and does not round, so 1999 with a limit of 1000 gives "1k". Negative numbers
// lie below both limits in use and are written in full. The number is an int32_t, so larger texts
// count as 2147483647.
std::string shortened(std::string_view number, int32_t from)
{
    const int32_t n = StringUtil::ParseInt(number);
    return n >= from ? StringUtil::Format("%dk", n / 1000) : StringUtil::Format("%d", n);
}

} // namespace

std::string StringUtil::getStringFormatK(std::string_view number) { return shortened(number, 100000); }
std::string StringUtil::getStringFormatK2(std::string_view number) { return shortened(number, 1000); }
// Always eight digits: 255 gives "000000ff".
std::string StringUtil::Hex2Char(uint32_t value) { return Format("%08x", value); }

int32_t StringUtil::ParseInt(std::string_view text, int32_t def) { return parseWhole(text, def); }
int32_t StringUtil::ParseI32(std::string_view text, int32_t def) { return parseWhole(text, def); }
int16_t StringUtil::ParseI16(std::string_view text, int16_t def) { return parseWhole(text, def); }
int64_t StringUtil::ParseI64(std::string_view text, int64_t def) { return parseWhole(text, def); }
// Ending at the first zero byte makes a text that starts with one count as empty, so it gives the
// default and not 0.
int64_t StringUtil::ParseHexI64(std::string_view text, int64_t def) { return parseWhole(text.substr(0, text.find('\0')), def, 16); }
uint16_t StringUtil::ParseUI16(std::string_view text, uint16_t def) { return parseWhole(text, def); }
uint32_t StringUtil::ParseUI32(std::string_view text, uint32_t def) { return parseWhole(text, def); }
float StringUtil::ParseFloat(std::string_view text, float def) { return parseBroken(text, def); }
double StringUtil::ParseDouble(std::string_view text, double def) { return parseBroken(text, def); }

uint8_t StringUtil::ParseUI8(std::string_view text, uint8_t def)
{
    const std::string_view rest = skipBlanks(text);
    // Leading blanks are skipped here as well: " 7" gives 55, the code of '7'.
    return rest.empty() ? def : static_cast<uint8_t>(rest[0]);
}

bool StringUtil::IsNumber(std::string_view text)
{
    const std::string_view rest = skipBlanks(text);
    // Blanks may stand before the number but not after it: " 12" passes, "12 " does not.
    return !rest.empty() && numberLength(rest) == rest.size();
}

bool StringUtil::BeginsWithNumber(std::string_view text) { return numberLength(skipBlanks(text)) > 0; }

bool StringUtil::IsHex(char c) { return isDigit(c) || (lowered(c) >= 'a' && lowered(c) <= 'f'); }
// Anything that is no hexadecimal digit counts as 15, while fromHex() gives letters beyond 'f'
// their own value and other characters 0.
uint8_t StringUtil::HexToDecimal(char c) { return IsHex(c) ? fromHex(c) : 15; }

uint8_t StringUtil::fromHex(char c)
{
    if (isDigit(c)) return static_cast<uint8_t>(c - '0');
    return isLetter(c) ? static_cast<uint8_t>(lowered(c) - 'a' + 10) : 0;
}

void StringUtil::ParseColor3B(std::string_view text, size_t offset, uint8_t& red, uint8_t& green, uint8_t& blue)
{
    // Digits beyond the end count as '0', so "ff80" gives red 255, green 128 and blue 0. A wrong
    // character counts as 15. The offset lets the caller skip what stands before the digits.
    const auto digit = [&](size_t i) { return HexToDecimal(offset + i < text.size() ? text[offset + i] : '0'); };
    const auto channel = [&](size_t i) { return static_cast<uint8_t>(digit(i) * 16 | digit(i + 1)); };
    red = channel(0);
    green = channel(2);
    blue = channel(4);
}

std::string StringUtil::URLEncode(std::string_view text)
{
    std::string out;
    for (const char c : text) {
        // These are the characters that may stand unescaped in a URL. A space becomes "%20" and
        // '+' becomes "%2B", so URLDecode() can tell the two apart.
        if (isLetter(c) || isDigit(c) || c == '-' || c == '.' || c == '_' || c == '~') {
            out += c;
            continue;
        }
        // char may be signed; without the cast, bytes from 0x80 on would be negative and the shift
        // would give no valid digit.
        const auto byte = static_cast<uint8_t>(c);
        out += {'%', toHex(byte >> 4), toHex(byte & 15)};
    }
    return out;
}

std::string StringUtil::URLDecode(std::string_view text)
{
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '%') {
            // A plus stands for a space, as in form data.
            out += text[i] == '+' ? ' ' : text[i];
            continue;
        }
        // A digit missing at the end counts as 0: "%4" gives the character 0x40.
        const auto digit = [&](size_t at) { return at < text.size() ? fromHex(text[at]) : 0; };
        out += static_cast<char>(digit(i + 1) * 16 | digit(i + 2));
        i += 2;
    }
    return out;
}

void StringUtil::LowerCase(std::string& text) { std::transform(text.begin(), text.end(), text.begin(), lowered); }
void StringUtil::UpperCase(std::string& text) { std::transform(text.begin(), text.end(), text.begin(), raised); }

bool StringUtil::isHasCH(std::string_view text)
{
    // True for any byte outside ASCII, whatever the script: an accented Latin letter in UTF-8 is
    // enough.
    return std::any_of(text.begin(), text.end(), [](char c) { return static_cast<uint8_t>(c) >= 0x80; });
}

// Both texts are taken by value, so lowering them leaves the caller's untouched.
bool StringUtil::Equal(std::string a, std::string b, bool exact)
{
    if (!exact) {
        LowerCase(a);
        LowerCase(b);
    }
    return a == b;
}

bool StringUtil::StartWith(std::string_view text, std::string_view prefix, bool lowerHead)
{
    // An empty prefix never matches, unlike with starts_with(); EndWith() treats an empty suffix
    // the same way.
    if (prefix.empty() || prefix.size() > text.size()) return false;
    std::string head(text.substr(0, prefix.size()));
    // The prefix must already be in lower case for this to match: "ABc" starts with "ab" but no
    // longer with "AB".
    if (lowerHead) LowerCase(head);
    return head == prefix;
}

void StringUtil::Trim(std::string& text, bool left, bool right)
{
    constexpr const char* blanks = "\t\r\n ";
    // In a text of blanks alone the search gives npos, and npos + 1 is 0, so everything is erased.
    if (right) text.erase(text.find_last_not_of(blanks) + 1);
    if (left) text.erase(0, text.find_first_not_of(blanks));
}

std::string StringUtil::trimmed(std::string text)
{
    Trim(text);
    return text;
}

std::string StringUtil::Replace(std::string text, char from, char to)
{
    // Only the part before the first zero byte is changed; what follows it is kept as it was.
    std::replace(text.begin(), text.begin() + static_cast<ptrdiff_t>(std::min(text.find('\0'), text.size())), from, to);
    return text;
}

std::string StringUtil::Replace(std::string_view text, std::string_view from, std::string_view to)
{
    std::string out;
    size_t start = 0;
    // An empty search text would be found at the same place again and again, so the text is then
    // returned unchanged. The search goes on behind each match and never looks into what was put
    // in: "aaa" with "aa" replaced by "b" gives "ba".
    if (!from.empty())
        for (size_t at; (at = text.find(from, start)) != text.npos; start = at + from.size()) {
            out += text.substr(start, at - start);
            out += to;
        }
    out += text.substr(start);
    return out;
}

bool StringUtil::ReplaceRet(std::string& text, std::string_view from, std::string_view to)
{
    const size_t at = text.find(from);
    // Equal texts count as not found, so a caller that repeats until false does not loop forever
    // on them.
    if (from.empty() || from == to || at == std::string::npos) return false;
    text.replace(at, from.size(), to);
    return true;
}

std::vector<std::string> StringUtil::Split(std::string_view text, std::string_view separators, uint32_t count)
{
    std::vector<std::string> pieces;
    size_t start = 0;
    // At the top of each round, start is at the beginning of the text or at a character that is no
    // separator, so end can equal start only in the first round.
    for (uint32_t cuts = 0; start < text.size(); ++cuts) {
        const size_t end = text.find_first_of(separators, start);
        // With separator "," and count 1, "a,b,c" gives "a" and "b,c". For ",a,b" the leading
        // comma uses up the cut, and the one piece is "a,b". A count of 0 means no limit.
        if (end == text.npos || (count > 0 && cuts == count && end != start)) {
            pieces.emplace_back(text.substr(start));
            break;
        }
        if (end != start) pieces.emplace_back(text.substr(start, end - start));
        // A run of separators is skipped as one. If it reaches the end, start becomes the size and
        // the loop stops without an empty last piece.
        start = std::min(text.find_first_not_of(separators, end), text.size());
    }
    return pieces;
}

void StringUtil::Split(std::string_view text, std::string_view separators, std::vector<std::string>& out)
{
    // Appends; what the vector already holds stays.
    for (std::string& piece : Split(text, separators)) out.push_back(std::move(piece));
}

namespace {

// Gives scripts a parser whose default may be left out and is then 0. The default has the parser's
// own result type.
template <auto Parse>
auto parsed(const std::string& text, std::optional<decltype(Parse(std::string_view(), 0))> def)
{
    return Parse(text, def.value_or(0));
}

// What changes a text in place gives the scripts the changed one.
template <auto Edit>
std::string edited(std::string text)
{
    Edit(text);
    return text;
}

} // namespace

// Default arguments are not part of a function's type, so the wrappers state them again: exact
// true, lower false, trimming on both sides, separators ", " and count 0. Changing one in the
// header means changing it here too.
static const auto binding =
    engine::ScriptClass<StringUtil>("varnutils", "varn.StringUtil")
        // The scripts' bit operations give signed numbers.
        .fn<[](int64_t value) { return StringUtil::Hex2Char(static_cast<uint32_t>(value)); }>("Hex2Char")
        .fn<parsed<&StringUtil::ParseInt>>("ParseInt")
        .fn<parsed<&StringUtil::ParseI32>>("ParseI32")
        .fn<parsed<&StringUtil::ParseI16>>("ParseI16")
        .fn<parsed<&StringUtil::ParseI64>>("ParseI64")
        .fn<parsed<&StringUtil::ParseHexI64>>("ParseHexI64")
        .fn<parsed<&StringUtil::ParseUI16>>("ParseUI16")
        .fn<parsed<&StringUtil::ParseUI32>>("ParseUI32")
        .fn<parsed<&StringUtil::ParseFloat>>("ParseFloat")
        .fn<parsed<&StringUtil::ParseDouble>>("ParseDouble")
        .fn<parsed<&StringUtil::ParseUI8>>("ParseUI8")
        .fn<&StringUtil::IsNumber>("IsNumber")
        .fn<&StringUtil::IsHex>("IsHex")
        .fn<&StringUtil::HexToDecimal>("HexToDecimal")
        .fn<&StringUtil::toHex>("toHex")
        .fn<&StringUtil::fromHex>("fromHex")
        .fn<&StringUtil::URLEncode>("URLEncode")
        .fn<&StringUtil::URLDecode>("URLDecode")
        .fn<edited<&StringUtil::LowerCase>>("LowerCase")
        .fn<edited<&StringUtil::UpperCase>>("UpperCase")
        .fn<&StringUtil::isHasCH>("isHasCH")
        .fn<[](const std::string& a, const std::string& b, std::optional<bool> exact) {
            return StringUtil::Equal(a, b, exact.value_or(true));
        }>("Equal")
        .fn<[](const std::string& text, const std::string& prefix, std::optional<bool> lower) {
            return StringUtil::StartWith(text, prefix, lower.value_or(false));
        }>("StartWith")
        .fn<&StringUtil::EndWith>("EndWith")
        .fn<[](std::string text, std::optional<bool> left, std::optional<bool> right) {
            StringUtil::Trim(text, left.value_or(true), right.value_or(true));
            return text;
        }>("Trim")
        .fn<[](std::string text, char c) {
            StringUtil::CleanOut(text, c);
            return text;
        }>("CleanOut")
        .fn<[](const std::string& text, const std::string& from, const std::string& to) { return StringUtil::Replace(text, from, to); },
            [](const std::string& text, char from, char to) { return StringUtil::Replace(text, from, to); }>("Replace")
        .fn<[](std::string text, const std::string& from, const std::string& to) {
            const bool found = StringUtil::ReplaceRet(text, from, to);
            // Scripts get both results, whether something was replaced and the text, which is
            // unchanged if nothing was.
            return std::tuple(found, text);
        }>("ReplaceRet")
        .fn<[](const std::string& text, std::optional<std::string> separators, std::optional<uint32_t> count) {
            return StringUtil::Split(text, separators.value_or(", "), count.value_or(0));
        },
            [](const std::string& text, const std::string& separators, std::vector<std::string> out) {
                // The list arrives as a copy, so the extended one is returned.
                StringUtil::Split(text, separators, out);
                return out;
            }>("Split");

} // namespace varn

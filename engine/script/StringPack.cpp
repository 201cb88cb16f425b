/*
 * Turns script values into a byte string as a format asks, and such a string back into values.
 * FormatReader walks the format for both directions, handing out a letter with its count and
 * holding the byte order in force at that point. withNumberType picks the C++ type for a number
 * letter and runs the caller's code on it; the other known letters are texts. Packing takes its
 * arguments in step with the letters, while unpacking moves one offset through the data and
 * gathers values on the stack. registerStringPack puts both functions into Lua's string table.
 */
#include "engine/script/StringPack.h"

#include "engine/script/ScriptTypes.h"

#include <bit>
#include <cctype>
#include <cstring>

namespace engine {

namespace {

// One letter of a format with its count.
struct Item {
    char letter;
    int count;
    // Tells "i0", which stands for no value at all, from a plain "i", which stands for one.
    bool counted;
};

// Walks the format and keeps the byte order that it asks for.
class FormatReader {
public:
    explicit FormatReader(std::string format) : m_format(std::move(format)) {}
    bool bigEndian = false;

    // Order marks and spaces are consumed on the way, so bigEndian already holds for the item
    // handed out and stays until the next mark. Digits count only directly behind their letter: in
    // "i 3" the 3 comes out as a letter of its own.
    bool next(Item& item)
    {
        while (m_at < m_format.size()) {
            const char letter = m_format[m_at++];
            if (letter == '<') bigEndian = false;
            else if (letter == '>') bigEndian = true;
            else if (letter == '=') bigEndian = std::endian::native == std::endian::big;
            else if (letter != ' ') {
                item = {letter, 0, false};
                for (; m_at < m_format.size() && std::isdigit(static_cast<unsigned char>(m_format[m_at])); ++m_at) {
                    item.counted = true;
                    // Capped after each digit, so the product stays below 168 million and cannot
                    // overflow an int.
                    item.count = std::min(item.count * 10 + (m_format[m_at] - '0'), 1 << 24);
                }
                if (!item.counted) item.count = 1;
                return true;
            }
        }
        return false;
    }

private:
    std::string m_format;
    size_t m_at = 0;
};

// Its own inverse, so packing and unpacking share it. With '>' on a machine that stores the low
// byte first, a 16-bit 300 turns from 2C 01 into 01 2C.
void reverseUnlessNative(char* bytes, size_t size, bool bigEndian)
{
    if (bigEndian != (std::endian::native == std::endian::big)) std::reverse(bytes, bytes + size);
}

// Calls with an empty value of the letter's number type; false for a letter that is no number.
template <class F>
bool withNumberType(char letter, F&& use)
{
    // The argument matters for its type, and the callee may use its copy as storage. b and c share
    // a type because they write the same byte; unpack tells them apart.
    switch (letter) {
    case 'b':
    case 'c': use(uint8_t{}); return true;
    case 'h': use(int16_t{}); return true;
    case 'H': use(uint16_t{}); return true;
    case 'i': use(int32_t{}); return true;
    case 'I': use(uint32_t{}); return true;
    case 'l': use(int64_t{}); return true;
    case 'L': use(uint64_t{}); return true;
    case 'f': use(float{}); return true;
    case 'd':
    case 'n': use(double{}); return true;
    default: return false;
    }
}

// How many bytes hold the length of a text; 0 for one without.
int lengthBytes(char letter) { return letter == 'p' ? 1 : letter == 'P' ? 2 : letter == 'a' ? 4 : 0; }
bool isText(char letter) { return letter == 'z' || letter == 'A' || lengthBytes(letter) > 0; }

void appendLength(std::string& out, size_t length, int size, bool bigEndian)
{
    // A size of 0 writes nothing, which z and A rely on.
    for (int i = 0; i < size; ++i) out += static_cast<char>(length >> 8 * (bigEndian ? size - 1 - i : i));
}

int pack(lua_State* L)
{
    FormatReader format(ScriptType<std::string>::get(L, 1));
    std::string out;
    int argument = 2;
    for (Item item{}; format.next(item);) {
        for (int i = 0; i < item.count; ++i, ++argument) {
            const bool number = withNumberType(item.letter, [&](auto value) {
                luaL_checknumber(L, argument);
                // Wraps like the machine does: 255 and -1 are the same byte.
                if constexpr (std::is_integral_v<decltype(value)>) value = static_cast<decltype(value)>(scriptInteger(L, argument));
                else value = static_cast<decltype(value)>(lua_tonumber(L, argument));
                char bytes[sizeof value];
                std::memcpy(bytes, &value, sizeof value);
                reverseUnlessNative(bytes, sizeof value, format.bigEndian);
                out.append(bytes, sizeof value);
            });
            if (number) continue;
            if (!isText(item.letter)) return luaL_error(L, "string.pack: unknown letter '%c'", item.letter);
            luaL_checkstring(L, argument);
            const std::string text = ScriptType<std::string>::get(L, argument);
            const int size = lengthBytes(item.letter);
            // One length byte holds up to 255: 256 >> 8 is 1 and fails. Without the test for 0,
            // any non-empty z or A text would be refused.
            if (size > 0 && size < 4 && text.size() >> 8 * size)
                return luaL_error(L, "string.pack: a text is too long for '%c'", item.letter);
            appendLength(out, text.size(), size, format.bigEndian);
            out += text;
            if (item.letter == 'z') out += '\0';
        }
    }
    ScriptType<std::string>::push(L, out);
    return 1;
}

// The next text's bytes, without its length or end mark; false when the data end before.
bool takeText(std::string_view data, size_t& at, const Item& item, bool bigEndian, std::string_view& text)
{
    // A failure leaves `at` where it was, so the reported position is the start of the cut-off
    // text, length bytes included. The unsigned subtractions need `at` to be no greater than
    // data.size().
    size_t length = 0;
    if (item.letter == 'z') {
        const size_t end = data.find('\0', at);
        if (end == std::string_view::npos) return false;
        text = data.substr(at, end - at);
        at = end + 1;
        return true;
    }
    if (item.letter == 'A') {
        length = static_cast<size_t>(item.count);
    } else {
        const auto size = static_cast<size_t>(lengthBytes(item.letter));
        if (data.size() - at < size) return false;
        // Through uint8_t first: a signed char above 127 would spread its sign over the higher
        // bytes.
        for (size_t i = 0; i < size; ++i) length |= size_t{static_cast<uint8_t>(data[at + i])} << 8 * (bigEndian ? size - 1 - i : i);
        if (data.size() - at - size < length) return false;
        at += size;
    }
    if (data.size() - at < length) return false;
    text = data.substr(at, length);
    at += length;
    return true;
}

// Stops at the first value that the data do not hold.
int unpack(lua_State* L)
{
    const std::string data = ScriptType<std::string>::get(L, 1);
    FormatReader format(ScriptType<std::string>::get(L, 2));
    const double first = luaL_optnumber(L, 3, 1);
    // Scripts count from 1: 3 gives offset 2, and anything past the end gives data.size(), where
    // the next value that needs bytes stops the reading.
    size_t at = first > 1 ? static_cast<size_t>(std::min(first - 1, static_cast<double>(data.size()))) : 0;
    // Both texts are copied by now, so the arguments can go. The nil holds slot 1 for the
    // position, which is known only at the end but is returned first.
    lua_settop(L, 0);
    lua_pushnil(L);
    bool complete = true;
    for (Item item{}; complete && format.next(item);) {
        // A text's count is its length.
        const int times = item.letter == 'A' ? 1 : item.count;
        for (int i = 0; complete && i < times; ++i) {
            // One slot for this value and one for the position pushed at the end.
            luaL_checkstack(L, 2, "string.unpack: too many values");
            const bool number = withNumberType(item.letter, [&](auto value) {
                if (data.size() - at < sizeof value) {
                    // withNumberType still returns true here; the loops end by this flag, and the
                    // values read so far are returned.
                    complete = false;
                    return;
                }
                char bytes[sizeof value];
                std::memcpy(bytes, data.data() + at, sizeof value);
                reverseUnlessNative(bytes, sizeof value, format.bigEndian);
                std::memcpy(&value, bytes, sizeof value);
                at += sizeof value;
                // Byte 200 reads as -56 with c and as 200 with b.
                if (item.letter == 'c') lua_pushnumber(L, static_cast<int8_t>(bytes[0]));
                else lua_pushnumber(L, static_cast<lua_Number>(value));
            });
            if (number) continue;
            if (!isText(item.letter)) return luaL_error(L, "string.unpack: unknown letter '%c'", item.letter);
            std::string_view text;
            complete = takeText(data, at, item, format.bigEndian, text);
            if (complete) ScriptType<std::string>::push(L, text);
        }
    }
    lua_pushnumber(L, static_cast<lua_Number>(at + 1));
    lua_replace(L, 1);
    return lua_gettop(L);
}

} // namespace

void registerStringPack(lua_State* L)
{
    // The string library must be open already, as setting a field on nil raises an error.
    lua_getglobal(L, "string");
    lua_pushcfunction(L, pack);
    lua_setfield(L, -2, "pack");
    lua_pushcfunction(L, unpack);
    lua_setfield(L, -2, "unpack");
    lua_pop(L, 1);
}

} // namespace engine

// Byte strings: reading numbers, splitting, trimming, replacing, URL and hexadecimal digits. UTF-8 passes
// through untouched.
//
// The Parse functions skip leading blanks, take the longest piece that makes a value and ignore the rest. The
// default is for a text that is empty or blank; one that holds something else than a number gives 0. A value
// beyond the type's range gives the nearest limit.
#pragma once

#include "engine/base/Format.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace varn {

class StringUtil {
public:
    // At most 4095 bytes.
    template <class... Args>
    static std::string Format(std::string_view format, const Args&... args)
    {
        return engine::format(format, args...);
    }
    // "123k" from 100000 on; K2 from 1000 on.
    static std::string getStringFormatK(std::string_view number);
    static std::string getStringFormatK2(std::string_view number);
    static std::string Hex2Char(uint32_t value);

    static int32_t ParseInt(std::string_view text, int32_t def = 0);
    static int32_t ParseI32(std::string_view text, int32_t def = 0);
    static int16_t ParseI16(std::string_view text, int16_t def = 0);
    static int64_t ParseI64(std::string_view text, int64_t def = 0);
    static int64_t ParseHexI64(std::string_view text, int64_t def = 0);
    static uint16_t ParseUI16(std::string_view text, uint16_t def = 0);
    static uint32_t ParseUI32(std::string_view text, uint32_t def = 0);
    static float ParseFloat(std::string_view text, float def = 0);
    static double ParseDouble(std::string_view text, double def = 0);
    // The code of the first character, no number: "65" gives 54.
    static uint8_t ParseUI8(std::string_view text, uint8_t def = 0);
    static bool IsNumber(std::string_view text);
    // Whether the Parse functions find a number, as "0" does and "abc" does not.
    static bool BeginsWithNumber(std::string_view text);

    static bool IsHex(char c);
    static uint8_t HexToDecimal(char c);
    static char toHex(uint8_t n) { return static_cast<char>(n < 10 ? n + '0' : n + 55); }
    // Any letter counts: 'z' is 35.
    static uint8_t fromHex(char c);
    static void ParseColor3B(std::string_view text, size_t offset, uint8_t& red, uint8_t& green, uint8_t& blue);

    static std::string URLEncode(std::string_view text);
    static std::string URLDecode(std::string_view text);

    static void LowerCase(std::string& text);
    static void UpperCase(std::string& text);
    static bool isHasCH(std::string_view text);
    static bool Equal(std::string a, std::string b, bool exact = true);
    // `lowerHead` lowers the text's head, never the prefix.
    static bool StartWith(std::string_view text, std::string_view prefix, bool lowerHead = false);
    static bool EndWith(std::string_view text, std::string_view suffix) { return !suffix.empty() && text.ends_with(suffix); }

    static void Trim(std::string& text, bool left = true, bool right = true);
    static std::string trimmed(std::string text);
    static void CleanOut(std::string& text, char c) { std::erase(text, c); }
    static std::string Replace(std::string text, char from, char to);
    static std::string Replace(std::string_view text, std::string_view from, std::string_view to);
    // Only the first one; false when there is none.
    static bool ReplaceRet(std::string& text, std::string_view from, std::string_view to);

    // The pieces between any of the separators, none of them empty. After `count` cuts the rest stays whole;
    // separators at the very start take one cut.
    static std::vector<std::string> Split(std::string_view text, std::string_view separators = ", ", uint32_t count = 0);
    static void Split(std::string_view text, std::string_view separators, std::vector<std::string>& out);
};

} // namespace varn

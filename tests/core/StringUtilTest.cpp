/*
 * Fixes how StringUtil treats text at its edges: parsing numbers, splitting, editing in place or
 * by copy, and formatting or encoding. The tests need no setup and share no state. Many cases are
 * tables of input and expected result, with the input printed on failure. They pin down results
 * that callers may depend on, such as defaults, clamping and cut lengths.
 */
#include "game/core/base/StringUtil.h"

#include <gtest/gtest.h>

#include <limits>

using varn::StringUtil;
using Pieces = std::vector<std::string>;

// Leading blanks are skipped and reading stops at the first character that does not fit. The
// default is used for empty or blank text, while text without a number, such as abc, gives 0.
// Values that are too large or too small are clamped.
TEST(StringUtil, ReadsNumbersLikeAStream)
{
    const struct {
        const char* text;
        int32_t def, value;
    } whole[] = {
        {"", 7, 7},
        {"  \t", 7, 7},
        {"abc", 7, 0},
        {"  42abc", 7, 42},
        {"-", 7, 0},
        {"+5", 7, 5},
        {"99999999999", 7, 2147483647},
        {"-99999999999999999999999", 7, std::numeric_limits<int32_t>::min()},
        {"-2147483648", 0, std::numeric_limits<int32_t>::min()},
    };
    for (const auto& c : whole) EXPECT_EQ(StringUtil::ParseInt(c.text, c.def), c.value) << c.text;

    EXPECT_EQ(StringUtil::ParseI64("-9223372036854775808"), std::numeric_limits<int64_t>::min());
    EXPECT_EQ(StringUtil::ParseHexI64("0xFfg"), 255);
    EXPECT_EQ(StringUtil::ParseHexI64("ffffffffffffffffff"), std::numeric_limits<int64_t>::max());
    // A negative number wraps around instead of being clamped: -70000 plus twice 65536 is 61072.
    EXPECT_EQ(StringUtil::ParseUI16("-70000"), 2 * 65536 - 70000);
    EXPECT_EQ(StringUtil::ParseUI16("-1"), 65535);
    // This takes the code of the first character, not the number: '6' has code 54.
    EXPECT_EQ(StringUtil::ParseUI8("65"), 54);
    EXPECT_EQ(StringUtil::ParseUI8("", 9), 9);

    const struct {
        const char* text;
        float value;
    } broken[] = {
        {" 3.5x", 3.5f}, {"-.5", -0.5f}, {"1e", 1},   {"2e3", 2000},
        {".", 0},        {"nan", 0},     {"0x10", 0}, {"-1e99", std::numeric_limits<float>::lowest()},
        {" ", 8},
    };
    // An exponent without digits is ignored, so 1e is 1. The words nan and hexadecimal are not
    // understood: 0x10 stops after the 0.
    for (const auto& c : broken) EXPECT_EQ(StringUtil::ParseFloat(c.text, 8), c.value) << c.text;

    // Blanks may come before the number but not after it.
    for (const char* text : {"3.5", " 7"}) EXPECT_TRUE(StringUtil::IsNumber(text)) << text;
    for (const char* text : {"7 ", "", "1x", "."}) EXPECT_FALSE(StringUtil::IsNumber(text)) << text;
}

TEST(StringUtil, Splits)
{
    // The separators are a set of characters, not one string, and empty pieces are dropped. A
    // count above 0 limits the cuts, and the rest stays whole. In ",a,b,c" the empty piece before
    // the first comma uses up the one cut, which leaves "a,b,c".
    const struct {
        const char* text;
        const char* separators;
        uint32_t count;
        Pieces pieces;
    } cases[] = {
        {"a, b,c", ", ", 0, {"a", "b", "c"}},
        {"", ",", 0, {}},
        {",,", ",", 0, {}},
        {",a,,b,", ",", 0, {"a", "b"}},
        {"a,b,c", ",", 1, {"a", "b,c"}},
        {",a,b,c", ",", 1, {"a,b,c"}},
        {"a,b,", ",", 1, {"a", "b,"}},
    };
    for (const auto& c : cases) EXPECT_EQ(StringUtil::Split(c.text, c.separators, c.count), c.pieces) << c.text;
    Pieces pieces{"first"};
    // This form appends to the vector and keeps what is already in it.
    StringUtil::Split("a,b", ",", pieces);
    EXPECT_EQ(pieces, (Pieces{"first", "a", "b"}));
}

TEST(StringUtil, Edits)
{
    std::string text = " \tab\r\n";
    StringUtil::Trim(text, true, false);
    EXPECT_EQ(text, "ab\r\n");
    StringUtil::Trim(text);
    EXPECT_EQ(text, "ab");
    text = " \t ";
    StringUtil::Trim(text);
    EXPECT_EQ(text, "");

    // Inserted text is not searched again, or replacing a with aa would not end.
    EXPECT_EQ(StringUtil::Replace("aaa", "a", "aa"), "aaaaaa");
    EXPECT_EQ(StringUtil::Replace("abc", "", "x"), "abc");
    // The character form stops at the zero byte, so the last dot stays.
    EXPECT_EQ(StringUtil::Replace(std::string("a.b.\0.", 6), '.', '_'), std::string("a_b_\0.", 6));
    text = "one one";
    // Only the first match is replaced, and the result tells whether there was one.
    EXPECT_TRUE(StringUtil::ReplaceRet(text, "one", "two"));
    EXPECT_EQ(text, "two one");
    EXPECT_FALSE(StringUtil::ReplaceRet(text, "six", "two"));

    EXPECT_TRUE(StringUtil::StartWith("Hello", "he", true));
    // With the flag set, capitals in the text match a small-letter prefix, but capitals in the
    // prefix do not match.
    EXPECT_FALSE(StringUtil::StartWith("hello", "He", true));
    EXPECT_FALSE(StringUtil::EndWith("a", ""));
    // Here false is the value that ignores case, the opposite of the flag in StartWith.
    EXPECT_TRUE(StringUtil::Equal("ÄbC", "ÄBc", false));
    EXPECT_TRUE(StringUtil::isHasCH("Ä"));
}

TEST(StringUtil, FormatsAndEncodes)
{
    EXPECT_EQ(StringUtil::Format("%s%d", std::string(5000, 'x'), 1), std::string(4095, 'x'));
    EXPECT_EQ(StringUtil::getStringFormatK("100000"), "100k");
    EXPECT_EQ(StringUtil::getStringFormatK("99999"), "99999");
    // Thousands are cut, not rounded, so 1500 becomes 1k.
    EXPECT_EQ(StringUtil::getStringFormatK2("1500"), "1k");
    EXPECT_EQ(StringUtil::getStringFormatK2("-5000"), "-5000");
    EXPECT_EQ(StringUtil::Hex2Char(255), "000000ff");

    EXPECT_EQ(StringUtil::URLEncode("a b~\xc3"), "a%20b~%C3");
    EXPECT_EQ(StringUtil::URLDecode("a%20b+c"), "a b c");
    // A single digit after the percent sign counts as the high one: 4 becomes 0x40, which is @.
    EXPECT_EQ(StringUtil::URLDecode("%4"), "@");
    uint8_t red, green, blue;
    // Reading starts at index 1 to skip the #.
    StringUtil::ParseColor3B("#fF8001", 1, red, green, blue);
    EXPECT_EQ(red * 65536 + green * 256 + blue, 0xff8001);
}

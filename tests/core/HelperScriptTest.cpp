// The helpers as scripts see them: defaults, changed texts as results, lengths that scripts get wrong.
#include "engine/script/Binder.h"
#include "engine/script/ScriptEngine.h"

#include <gtest/gtest.h>

// Each expression is run in Lua, and its result is compared as text. Helpers may be called with a
// colon or a dot; missing arguments take defaults, and a length beyond the data is cut down, as
// with 'fo' and 999.
TEST(HelperScript, AnswersAsTheNativeHelpers)
{
    engine::ScriptEngine* scripts = engine::ScriptEngine::instance();
    engine::registerScriptModule(scripts->state(), "varnutils");
    // Some answers by number: ReadInt takes the lowest byte first, so 4, 3, 2, 1 is 0x01020304 =
    // 16909060. Corss adds the products of like parts: 2 * 4 + 3 * 5 = 23. A seed is cut to 32
    // bits, so 2^33 - 5 is the same as -5.
    const char* const cases[][2] = {
        {"varn.StringUtil:ParseInt('')", "0"},
        {"varn.StringUtil.ParseInt(' ', 7)", "7"},
        {"varn.StringUtil:Trim('  a ')", "a"},
        {"varn.StringUtil:Trim('  a ', false)", "  a"},
        {"select(2, varn.StringUtil:ReplaceRet('one one', 'one', 'two'))", "two one"},
        {"varn.StringUtil:Replace('1.1', 1, 2)", "1.1"}, // by the bytes' codes
        {"varn.StringUtil:Replace('1.1', 46, 44)", "1,1"},
        {"varn.StringUtil:Replace('1.1', '1', 2)", "2.2"},
        {"varn.StringUtil:Hex2Char(bit.bnot(0))", "ffffffff"},
        {"table.concat(varn.StringUtil:Split('a, b,c'), '|')", "a|b|c"},
        {"table.concat(varn.StringUtil:Split('a,b', ',', {'first'}), '|')", "first|a|b"},
        {"varn.StringUtil:Split('a,b,c', ',', 1)[2]", "b,c"},
        {"varn.CalculateUtil:NormalizeRotation(-90)", "270"},
        {"varn.CalculateUtil:Corss({x = 2, y = 3}, {x = 4, y = 5})", "23"},
        {"varn.CalculateUtil:RandomInt(0, 1000, 7) == varn.CalculateUtil:RandomInt(0, 1000, 7)", "true"},
        {"varn.CalculateUtil:RandomInt(0, 1e9, -5) == varn.CalculateUtil:RandomInt(0, 1e9, 2^33 - 5)", "true"},
        {"varn.BytesUtil:ReadInt('\\4\\3\\2\\1')", "16909060"},
        {"varn.BytesUtil:ReadInt('\\4')", "0"},
        {"varn.BytesUtil:ReadString('\\9\\0abc')", ""},
        {"varn.Crypto:encodeBase64Lua('', 0)", "nil"},
        {"varn.Crypto:encodeBase64Lua('fo', 999)", "Zm8="},
        {"varn.Crypto:decodeBase64Lua('Zm8=')", "fo"},
        {"varn.Crypto:decryptXXTEALua(varn.Crypto:encryptXXTEALua('data', 4, 'key', 99), 8, 'key', 3)", "data"},
        {"varn.Crypto:decryptXXTEALua('nonsense', 8, 'key', 3)", "nil"},
    };
    for (const auto& [expression, answer] : cases) {
        // answer is cleared first, so an expression that raises an error leaves nil and not the
        // result of the case before. A true nil comes back as a null pointer, which differs from
        // the text 'nil'.
        scripts->execute(std::string("answer = nil answer = tostring(") + expression + ")");
        lua_getglobal(scripts->state(), "answer");
        const char* text = lua_tostring(scripts->state(), -1);
        EXPECT_STREQ(text, answer) << expression;
        lua_pop(scripts->state(), 1);
    }
    engine::ScriptEngine::destroy();
}

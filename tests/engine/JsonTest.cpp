/*
 * Runs parseJson over a table of texts, each paired with whether it must parse, and checks the
 * error flag of the result.
 */
#include "engine/base/Json.h"

#include <gtest/gtest.h>

TEST(Json, RefusesWhatTheLibraryCannotTakeAndNothingElse)
{
    // Brackets nested 100 deep must pass and 600 deep must fail; those inside a string do not
    // count as nesting.
    const std::pair<std::string, bool> cases[] = {
        {R"({"a":0.00000000000000000001e-2147483639})", false},
        {"1e00001", false},
        {std::string(1'000'000, '['), false},
        {std::string(600, '[') + std::string(600, ']'), false},
        {"", false},
        {std::string(100, '[') + std::string(100, ']'), true},
        {R"([true,123456789,1.5e-300,false,-1234567])", true},
        {R"({"e12345678":"\"1e99999999)" + std::string(1000, '[') + R"(\\"})", true},
    };
    for (const auto& [text, good] : cases) EXPECT_EQ(!engine::parseJson(text).HasParseError(), good) << text.substr(0, 60);
}

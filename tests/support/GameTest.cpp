#include "tests/support/GameTest.h"

namespace test {

void GameTest::TearDown()
{
    end();
    EXPECT_EQ(gaps.take(), "");
    if (HasFailure())
        for (const std::string& line : log) std::fprintf(stderr, "%s\n", line.c_str());
}

} // namespace test

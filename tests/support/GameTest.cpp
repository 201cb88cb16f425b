#include "tests/support/GameTest.h"

#include "server/Reply.h"

namespace test {

void GameTest::TearDown()
{
    end();
    EXPECT_EQ(gaps.take(), "");
    EXPECT_TRUE(server.world().unanswered.empty()) << *server.world().unanswered.begin() << " needs a function in server/replies/";
    if (!HasFailure()) return;
    std::fprintf(stderr, "\n");
    for (const std::string& line : log) std::fprintf(stderr, "%s\n", line.c_str());
}

} // namespace test

// Ten simulated minutes with a line that cuts the stream into random pieces and breaks now and then: every whole
// frame is handled once and in order, and after each break the player is back in his city as the server has it.
#include "engine/base/Log.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/NameCSHelper.h"
#include "tests/net/Connected.h"

#include <payment_mail.pb.h>

#include <random>

using namespace varn;

using SoakTest = test::Connected;

TEST_F(SoakTest, TenMinutesOnABadLine)
{
    constexpr double kFrame = 0.1;
    std::mt19937 random(7);
    const auto one = [&random](int in) { return random() % static_cast<unsigned>(in) == 0; };
    engine::setLogListener(nullptr);
    enterGame();

    std::string name;
    int sent = 0, breaks = 0;
    for (double passed = 0; passed < 600; passed += kFrame) {
        server.behave({.piece = 1 + static_cast<int>(random() % 40)});
        if (one(3)) server.sendRaw(test::numbered(++sent));
        if (one(40)) CommonCSHelper::CSServerTime();
        if (one(300)) {
            name = "Anna" + std::to_string(sent);
            NameCSHelper::CSChangeNameAndPhoto(name, 1003);
            EXPECT_TRUE(await<msg::SCChangeNameAndPhoto>().result());
        }
        if (one(400)) {
            ++breaks;
            server.behave({});
            server.dropClients();
            // The next request finds out.
            ASSERT_TRUE(stepUntil([] {
                if (connection()->getConnected()) CommonCSHelper::CSServerTime();
                return !connection()->getConnected();
            }));
            ASSERT_TRUE(connect());
            frames.clear();
            const auto data = enterGame();
            EXPECT_EQ(name.empty() ? name : data.human().name(), name);
        }
        step(1, kFrame);
    }
    server.behave({});
    step(10);
    EXPECT_GT(breaks, 5);

    // Numbers rise by the order of sending; only what was under way at a break may be missing.
    int last = 0, heard = 0;
    for (const std::string& entry : entries) {
        int number = 0;
        if (std::sscanf(entry.c_str(), "native 4088:%d", &number) != 1) continue;
        ASSERT_GT(number, last);
        last = number;
        ++heard;
    }
    EXPECT_EQ(last, sent);
    EXPECT_GT(heard, sent * 9 / 10);
}

#include "game/config/ServerConfig.h"

#include <gtest/gtest.h>

TEST(ServerConfig, Switches)
{
    varn::ServerConfig config;
    EXPECT_TRUE(config.getSwitchBool("k", true));
    EXPECT_EQ(config.getSwitchInt("k", 7), 7);
    const struct { const char* value; bool flag; int32_t whole; float broken; } cases[] = {
        {"true", true, 7, 7}, {"TRUE", false, 7, 7}, {"1", false, 1, 1}, {"0", false, 0, 0}, {"abc", false, 7, 7}, {" 2.5x", false, 2, 2.5f}, {"", false, 7, 7},
    };
    for (const auto& c : cases) {
        config.setSwitch("k", c.value);
        EXPECT_EQ(config.getSwitchBool("k", !c.flag), c.flag) << c.value;
        EXPECT_EQ(config.getSwitchInt("k", 7), c.whole) << c.value;
        EXPECT_EQ(config.getSwitchFloat("k", 7), c.broken) << c.value;
        EXPECT_EQ(config.getSwitchStr("k", "x"), c.value);
    }
}

// For a test that is played behind each gateway, and without one:
//
//     INSTANTIATE_TEST_SUITE_P(Behind, MyTest, test::gateways(), test::nameOfGateway);
#pragma once

#include "server/Server.h"

#include <gtest/gtest.h>

namespace test {

inline auto gateways()
{
    using enum server::Gateway;
    return testing::Values(None, Forgetful, Slow, Hasty, Talkative, Thrifty, Strict, Halting);
}

inline std::string nameOfGateway(const testing::TestParamInfo<server::Gateway>& each)
{
    constexpr const char* kNames[] = {"None", "Forgetful", "Slow", "Hasty", "Talkative", "Thrifty", "Strict", "Halting"};
    return kNames[static_cast<int>(each.param)];
}

} // namespace test

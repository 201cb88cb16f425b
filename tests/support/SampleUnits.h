// The sample content's units, by their rows of the first level.
#pragma once

#include <cstdint>

namespace test {

constexpr int32_t kRifleman = 1001, kGunner = 1002, kTank = 1003, kPatrolBoat = 1004, kGunship = 1011;

} // namespace test

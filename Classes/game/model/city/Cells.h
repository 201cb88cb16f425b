// Where the server may put a building.
#pragma once

#include <algorithm>
#include <cstdint>

namespace varn {

// A column or a row as it is taken in. One that lies off every map stays off it, but so near that its place and its
// depth on the screen can be counted.
constexpr int32_t boundedCell(int32_t told)
{
    constexpr int32_t kFarthest = 10'000;
    return std::clamp(told, -kFarthest, kFarthest);
}

} // namespace varn

// How far the server's numbers are believed where they are taken in.
#pragma once

#include <algorithm>
#include <cstdint>

namespace varn {

// A column or a row. One that lies off every map stays off it, but so near that its place and its
// depth on the screen can be counted.
constexpr int32_t boundedCell(int32_t told)
{
    constexpr int32_t kFarthest = 10'000;
    return std::clamp(told, -kFarthest, kFarthest);
}

// A stock or a time, up to what the scripts can count exactly: sums of such stay within 64 bits.
constexpr int64_t boundedAmount(int64_t told)
{
    constexpr int64_t kMost = int64_t{1} << 53;
    return std::clamp(told, -kMost, kMost);
}

} // namespace varn

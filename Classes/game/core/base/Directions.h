// The directions for which an actor or an effect has drawings. A direction value is an angle in units of 2.5 degrees,
// clockwise from the screen's up; a mode names one set of them.
#pragma once

#include <cstdint>
#include <span>

namespace varn {

namespace DirectionMode {
enum : int32_t { None = 0, Sixteen = 1, ThirtyTwo = 2, SeventyTwo = 3, Eight = 4 };
}

class Directions {
public:
    static constexpr float kDegreesPerValue = 2.5f;
    static constexpr int32_t kValuesPerTurn = 144;

    // Ascending; empty for a mode without directions.
    static std::span<const int32_t> valuesOf(int32_t mode);
    // The value nearest to the whole degree of the angle, of two the later one. 0 for a mode without directions.
    static int32_t nearest(int32_t mode, float degrees);
};

} // namespace varn

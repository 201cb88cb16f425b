/*
 * Answers the nearest direction value from one table per mode, filled at compile time with an
 * entry for each whole degree, so a lookup is a rounding and an array read. An unknown mode reads
 * the empty first table, and an angle outside one turn is folded into it before the lookup.
 */
#include "game/core/base/Directions.h"

#include <array>
#include <cmath>

namespace varn {

namespace {

constexpr int kDegrees = 360;

template <size_t Count>
constexpr std::array<int32_t, Count> evenlySpaced()
{
    std::array<int32_t, Count> values{};
    for (size_t i = 0; i < Count; ++i) values[i] = static_cast<int32_t>(i * Directions::kValuesPerTurn / Count);
    return values;
}

constexpr auto kSixteen = evenlySpaced<16>();
// Closer together to the left and right, where the ground is seen foreshortened.
constexpr int32_t kThirtyTwo[] = {
    0, 6, 12, 18, 22, 26, 30, 33, 36, 39, 42, 46, 50, 54, 60, 66, 72, 78, 84, 90, 94, 98, 102, 105, 108, 111, 114, 118, 122, 126, 132, 138};
constexpr auto kSeventyTwo = evenlySpaced<72>();
constexpr auto kEight = evenlySpaced<8>();

struct Mode {
    std::span<const int32_t> values;
    std::array<uint8_t, kDegrees + 1> byDegree{};

    constexpr Mode() = default;
    constexpr explicit Mode(std::span<const int32_t> all) : values(all)
    {
        const auto angleOf = [&](size_t i) {
            return i < all.size() ? static_cast<float>(all[i]) * Directions::kDegreesPerValue : kDegrees;
        };
        size_t lower = 0;
        for (size_t degree = 0; degree < kDegrees; ++degree) {
            const auto angle = static_cast<float>(degree);
            // One step per degree is enough because neighbouring values lie at least 5 degrees
            // apart.
            if (angle > angleOf(lower + 1)) ++lower;
            // A tie goes to the later value: between 22 (55 degrees) and 26 (65), degree 60 gives
            // 26. Past the last value the modulo leads back to value 0.
            const size_t nearer = angle - angleOf(lower) < angleOf(lower + 1) - angle ? lower : (lower + 1) % all.size();
            byDegree[degree] = static_cast<uint8_t>(all[nearer]);
        }
    }
};

constexpr Mode kModes[] = {Mode(), Mode(kSixteen), Mode(kThirtyTwo), Mode(kSeventyTwo), Mode(kEight)};

// A negative mode turns into a huge size_t and so ends at None too.
const Mode& modeOf(int32_t mode) { return kModes[static_cast<size_t>(mode) < std::size(kModes) ? mode : DirectionMode::None]; }

[[gnu::cold]] float withinOneTurn(float degrees)
{
    if (!std::isfinite(degrees)) return 0;
    const float rest = std::fmod(degrees, static_cast<float>(kDegrees));
    return rest < 0 ? rest + kDegrees : rest;
}

} // namespace

std::span<const int32_t> Directions::valuesOf(int32_t mode) { return modeOf(mode).values; }

int32_t Directions::nearest(int32_t mode, float degrees)
{
    const bool inRange = degrees >= 0 && degrees <= kDegrees;
    // Rounding can reach index 360, the extra last entry, which stays 0 as a full turn should:
    // 359.6 reads it.
    return modeOf(mode).byDegree[static_cast<uint16_t>((inRange ? degrees : withinOneTurn(degrees)) + 0.5f)];
}

} // namespace varn

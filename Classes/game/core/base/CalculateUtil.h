// The game's geometry and chance.
//
// A rotation is a node's: degrees, clockwise. A normalised one is a multiple of 180/32768 degrees in [0, 360),
// so that it travels as 16 bits and comes back unchanged. An angle is in radians, counter-clockwise.
//
// Every draw comes from the C library's lrand48, one sequence for the whole process: who seeds it decides all
// that follows, and a battle replays from its seed.
#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <limits>
#include <vector>

namespace varn {

// Cuts off what follows the point. Beyond the range the nearest limit and 0 for "not a number", on every
// processor alike.
constexpr int32_t truncated(double value)
{
    if (value != value) return 0;
    if (value <= std::numeric_limits<int32_t>::min()) return std::numeric_limits<int32_t>::min();
    if (value >= std::numeric_limits<int32_t>::max()) return std::numeric_limits<int32_t>::max();
    return static_cast<int32_t>(value);
}

class CalculateUtil {
public:
    static float NormalizeRotation(float degrees);
    static float AngleToRotation(float radians);
    // One step from `current` towards `target` by the shorter way; both are normalised.
    static float GetNextRotation(float current, float target, float step);
    static float GetCollisionRadius(float width, float height);

    static void ResetRandomSeed();
    // In [a, b]. A seed other than 0 starts the sequence anew.
    static float Random(float a, float b, uint32_t seed = 0);
    // In [min(a, b), max(a, b)): the upper bound never comes out.
    static int32_t RandomInt(int32_t a, int32_t b, uint32_t seed = 0);
    // The index of one of the weights, -1 when there is none.
    static int32_t RandowWeight(const std::vector<int32_t>& weights);

    // The dot product.
    static float Corss(const engine::Vec2& u, const engine::Vec2& v) { return u.x * v.x + u.y * v.y; }
    // From p to the nearest point between a and b.
    static float DistanceLine(const engine::Vec2& a, const engine::Vec2& b, const engine::Vec2& p);
    // Two coordinates within one unit.
    static bool IsPosEqual(float x, float y) { return x - y >= -1 && x - y <= 1; }
    // So far beyond p2, coming from p1.
    static engine::Vec2 GetLinePoint(const engine::Vec2& p1, const engine::Vec2& p2, float distance);
    // Where the direction from p1 to p2 meets the ellipse with half axes a and b about the origin, at its right side.
    static engine::Vec2 GetEllipsePos(float a, float b, const engine::Vec2& p1, const engine::Vec2& p2);

    static constexpr int32_t Compare(float x, float y) { return x - y < -1e-5f ? -1 : x - y > 1e-5f ? 1 : 0; }
    static constexpr bool IsEqual(float x, float y) { return Compare(x, y) == 0; }
    static bool IsInVector(const std::vector<int32_t>& values, int32_t value);
};

} // namespace varn

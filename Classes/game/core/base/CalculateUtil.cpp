/*
 * Works out rotations, distances and points on lines, and draws random numbers. The functions keep
 * no state of their own, but the draws share the C library's sequence, so each extra or omitted
 * draw shifts the ones that follow. RandowWeight() draws through RandomInt(), and the rotation
 * functions finish in NormalizeRotation().
 */
#include "game/core/base/CalculateUtil.h"

#include "engine/base/Clock.h"
#include "engine/script/Binder.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace varn {

using engine::Vec2;

namespace {

constexpr float kPi = 3.1415927f;

void seedRandom(uint32_t seed)
{
    // Seed 0 means to carry on with the running sequence.
    if (seed != 0) srand48(seed);
}

} // namespace

float CalculateUtil::NormalizeRotation(float degrees)
{
    // Half a turn is 32768 steps, and the cast to 16 bits drops whole turns: 270 degrees are 49152
    // steps, which wrap to -16384, or -90 degrees, and the last line makes that 270 again.
    const auto steps = static_cast<int16_t>(truncated(degrees * 32768 / 180));
    const float rotation = static_cast<float>(steps) * 180 / 32768;
    return rotation < 0 ? rotation + 360 : rotation;
}

// The minus sign turns counter-clockwise into clockwise: a quarter turn of pi/2 becomes -90 and
// then 270.
float CalculateUtil::AngleToRotation(float radians) { return NormalizeRotation(radians / kPi * -180); }

float CalculateUtil::GetNextRotation(float current, float target, float step)
{
    const float apart = std::fabs(current - target);
    // Returning the target itself ends the turning exactly there instead of swinging around it.
    if (apart < step) return target;
    const float up = current + step;
    const float apartAfterUp = std::fabs(up - target);
    // More than half a turn apart, the shorter way leads across 0, where the plain difference grows at first.
    const bool turnUp = apart > 180 ? apartAfterUp > apart : apart < 180 && apartAfterUp < apart;
    // From 350 to 10 with step 5 the difference goes from 340 to 345, so it turns up to 355; from
    // 10 to 350 it would shrink to 335, so it turns down to 5. At exactly 180 apart it turns down.
    return NormalizeRotation(turnUp ? up : current - step);
}

float CalculateUtil::GetCollisionRadius(float width, float height)
{
    // Half the diagonal of the capped box: 30 by 40 gives 25, and the radius stays below 56
    // however large the size.
    const float w = std::min(width, 100.0f);
    const float h = std::min(height, 50.0f);
    return static_cast<float>(std::sqrt(static_cast<double>(w * w + h * h)) * 0.5);
}

void CalculateUtil::ResetRandomSeed() { srand48(static_cast<long>(engine::now() / 1000)); }

float CalculateUtil::Random(float a, float b, uint32_t seed)
{
    seedRandom(seed);
    // The quotient is below 1 as a double but may round up to 1 as a float, which is why b itself
    // can come out.
    const auto part = static_cast<float>(static_cast<double>(lrand48()) / 2147483648.0);
    return a + (b - a) * part;
}

int32_t CalculateUtil::RandomInt(int32_t a, int32_t b, uint32_t seed)
{
    seedRandom(seed);
    // Avoids a division by zero below. No number is drawn then, though a seed has already taken
    // effect.
    if (a == b) return a;
    // In 64 bits the difference of any two bounds fits.
    const int64_t low = std::min(a, b);
    const int64_t high = std::max(a, b);
    return static_cast<int32_t>(low + lrand48() % (high - low));
}

int32_t CalculateUtil::RandowWeight(const std::vector<int32_t>& weights)
{
    // Gives -1 for no weights and 0 for a single one, without using up a draw.
    if (weights.size() < 2) return static_cast<int32_t>(weights.size()) - 1;
    int32_t total = 0;
    for (const int32_t weight : weights) total += weight;
    // Weights 2, 3 and 5 draw from 0 to 9; a 4 passes the first sum of 2 and stops at the second,
    // 5, giving index 1.
    const int32_t drawn = RandomInt(0, total);
    int32_t sum = 0;
    for (size_t i = 0; i < weights.size(); ++i)
        if ((sum += weights[i]) > drawn) return static_cast<int32_t>(i);
    // Reached when all weights are 0, since no sum then exceeds the drawn 0.
    return static_cast<int32_t>(weights.size()) - 1;
}

float CalculateUtil::DistanceLine(const Vec2& a, const Vec2& b, const Vec2& p)
{
    const Vec2 ab = b - a;
    const float along = Corss(ab, p - a);
    const float whole = Corss(ab, ab);
    // Before a, or with a and b in one place, a is the nearest point; this also keeps the division
    // below from meeting 0. For a (0, 0), b (10, 0) and p (4, 3), along is 40 of 100, the foot is
    // (4, 0) and the distance 3.
    if (along < 0 || whole == 0) return p.distance(a);
    if (along > whole) return p.distance(b);
    return p.distance(a + ab * (along / whole));
}

Vec2 CalculateUtil::GetLinePoint(const Vec2& p1, const Vec2& p2, float distance)
{
    const auto whole = std::fabs(static_cast<float>(truncated(distance)));
    // Nearly vertical lines are handled apart because the slope would blow up or divide by 0. This
    // branch and the next use only the whole part of the distance.
    if (IsPosEqual(p1.x, p2.x)) return {p1.x, p2.y > p1.y ? p2.y + whole : p2.y - whole};
    if (IsPosEqual(p1.y, p2.y)) return {p2.x > p1.x ? p2.x + whole : p2.x - whole, p1.y};
    const float slope = (p2.y - p1.y) / (p2.x - p1.x);
    // From (0, 0) through (3, 4) with distance 5 the slope is 4/3 and x advances by 3, which gives
    // (6, 8).
    const double ahead = std::sqrt(double{distance} * distance / (double{slope} * slope + 1)) * (p2.x > p1.x ? 1 : -1);
    return {static_cast<float>(p2.x + ahead), static_cast<float>(p2.y + slope * ahead)};
}

Vec2 CalculateUtil::GetEllipsePos(float a, float b, const Vec2& p1, const Vec2& p2)
{
    if (IsPosEqual(p1.x, p2.x)) return {0, b};
    const float slope = (p1.y - p2.y) / (p1.x - p2.x);
    // Puts y = slope * x into the ellipse equation and takes the positive root: half axes of 5 and
    // a slope of 4/3 give (3, 4).
    const auto x = static_cast<float>(a * b / std::sqrt(static_cast<double>(b * b + a * a * slope * slope)));
    return {x, slope * x};
}

bool CalculateUtil::IsInVector(const std::vector<int32_t>& values, int32_t value)
{
    return std::find(values.begin(), values.end(), value) != values.end();
}

static const auto binding =
    engine::ScriptClass<CalculateUtil>("varnutils", "varn.CalculateUtil")
        .fn<&CalculateUtil::NormalizeRotation>("NormalizeRotation")
        .fn<&CalculateUtil::GetNextRotation>("GetNextRotation")
        .fn<&CalculateUtil::GetCollisionRadius>("GetCollisionRadius")
        .fn<&CalculateUtil::ResetRandomSeed>("ResetRandomSeed")
        .fn<[](float a, float b, std::optional<int64_t> seed) {
            return CalculateUtil::Random(a, b, static_cast<uint32_t>(seed.value_or(0)));
        }>("Random")
        .fn<[](int32_t a, int32_t b, std::optional<int64_t> seed) {
            return CalculateUtil::RandomInt(a, b, static_cast<uint32_t>(seed.value_or(0)));
        }>("RandomInt")
        .fn<&CalculateUtil::RandowWeight>("RandowWeight")
        .fn<&CalculateUtil::Corss>("Corss")
        .fn<&CalculateUtil::DistanceLine>("DistanceLine")
        .fn<&CalculateUtil::IsPosEqual>("IsPosEqual")
        .fn<&CalculateUtil::GetLinePoint>("GetLinePoint")
        .fn<&CalculateUtil::GetEllipsePos>("GetEllipsePos")
        .fn<&CalculateUtil::Compare>("Compare");

} // namespace varn

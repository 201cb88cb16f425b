// The battle's numbers and the reckoning behind them.
#include "engine/base/Format.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/base/FInt.h"

#include <gtest/gtest.h>

#include <cmath>

using varn::CalculateUtil;
using varn::FFloat;
using varn::FInt;

// 0.100009 is 0.000009 away from 0.1 and counts as equal; 0.10002 is 0.00002 away and does not.
TEST(FFloat, EqualsWithinATolerance)
{
    const FFloat tenth = 0.1f;
    EXPECT_TRUE(tenth == 0.100009f);
    EXPECT_FALSE(tenth == 0.10002f);
    const FFloat nearlyOne = 1.000001f;
    EXPECT_TRUE(nearlyOne == 1.0f);
    // Order is compared without the tolerance. A value can thus equal 1 and be greater than 1 at
    // once, so code must not take the two for exclusive.
    EXPECT_TRUE(nearlyOne > 1);
    EXPECT_TRUE(1.0 < nearlyOne);
}

// A fraction compared with an FInt is cut towards zero first: 1.5 becomes 1 and -1.5 becomes -1,
// and neither is then less or greater. A whole number beyond 32 bits keeps its full value.
TEST(FInt, CutsWhatItMeets)
{
    EXPECT_FALSE(FInt(1) < 1.5);
    EXPECT_FALSE(FInt(-1) > -1.5f);
    EXPECT_TRUE(FInt(1) < 5'000'000'000);
    EXPECT_TRUE(7u == FInt(7));

    // The FFloat on the right is cut to a whole number before the product, so 0.5 becomes 0 and 7
    // * 0 = 0, not 3. A plain float in the same place is not cut, and neither is an FFloat on the
    // left. The asserts pin the result types, since const auto takes them over unseen.
    const auto cut = FInt(7) * FFloat(0.5f);
    static_assert(std::is_same_v<decltype(cut), const int32_t>);
    EXPECT_EQ(cut, 0);
    const auto broken = FInt(7) * 0.5f;
    static_assert(std::is_same_v<decltype(broken), const float>);
    EXPECT_EQ(broken, 3.5f);
    EXPECT_EQ(FFloat(0.5f) * FInt(7), 3.5f);
    EXPECT_EQ(2 * FInt(7), 14);
    // Division drops the fraction towards zero: -3.5 becomes -3, not -4.
    EXPECT_EQ(FInt(-7) / 2, -3);
    static_assert(std::is_same_v<decltype(FFloat(1) + 0.1), double>);
}

TEST(FInt, ChangesInPlace)
{
    FInt number = 10;
    // Here the product is cut, not the factor: 10 * 0.55 = 5.5 becomes 5. Then 5 / 4.0 = 1.25
    // becomes 1, and 1 | 6 = 7.
    number *= 0.55f;
    EXPECT_EQ(number, 5);
    number /= 4.0;
    EXPECT_EQ(number, 1);
    number |= 6;
    EXPECT_EQ(number, 7);
    FFloat broken = 2.5f;
    broken += 0.1;
    // getVal() gives the plain float, so this comparison has no tolerance.
    EXPECT_EQ(broken.getVal(), 2.6f);
    int32_t plain = 10;
    plain -= number;
    EXPECT_EQ(plain, 3);
}

TEST(FInt, Converts)
{
    const FInt number = 300;
    const uint8_t low = number;
    // Only the low eight bits remain: 300 - 256 = 44.
    EXPECT_EQ(low, 44);
    EXPECT_TRUE(number);
    EXPECT_FALSE(FInt());
    const int whole = FFloat(-2.7f);
    EXPECT_EQ(whole, -2);
    // A value outside the range stops at the largest number, where a plain cast would be
    // undefined.
    EXPECT_EQ(FInt(1e20), std::numeric_limits<int32_t>::max());
    EXPECT_TRUE(std::isinf(FFloat(1) / 0.0f));
    EXPECT_EQ(engine::format("%d %.1f", FInt(5), FFloat(2.5f)), "5 2.5");
}

TEST(CalculateUtil, Rotations)
{
    // Rotations are kept as whole multiples of 360 / 65536 degrees, cut downwards. 179.999 is
    // 32767.8 of them, so 32767 remain, which is 179.9945068359375; 0.001 is less than one and
    // becomes 0.
    const struct {
        float degrees, normalised;
    } cases[] = {{-90, 270}, {360, 0}, {540, 180}, {0.001f, 0}, {179.999f, 179.9945068359375f}};
    for (const auto& c : cases) EXPECT_EQ(CalculateUtil::NormalizeRotation(c.degrees), c.normalised) << c.degrees;
    // A quarter turn in radians becomes 360 - 90: rotations run against the direction of angles.
    EXPECT_EQ(CalculateUtil::AngleToRotation(1.5707964f), 270);

    // A turn takes the shorter way and stops at the target when less than a step remains. From 45
    // to 315 that is 90 downwards across 0, and exactly half a turn also goes downwards. 10 + 5
    // gives 14.996 because 10 and 5 are 1820 and 910 whole units, together 2730.
    const struct {
        float current, target, step, next;
    } turns[] = {
        {0, 90, 45, 45},
        {45, 315, 90, 315},
        {10, 12, 5, 12},
        {10, 30, 5, 14.996337890625f},
        {0, 180, 45, 315},
        {350, 100, 45, 34.9969482421875f},
        // Across 0 the plain difference hides that the target is near: one step goes past it, the next one lands.
        {337.5f, 11.25f, 45, 22.5f},
        {22.5f, 11.25f, 45, 11.25f},
    };
    for (const auto& c : turns)
        EXPECT_EQ(CalculateUtil::GetNextRotation(c.current, c.target, c.step), c.next) << c.current << " to " << c.target;
}

TEST(CalculateUtil, OneSequenceOfDraws)
{
    // The third argument restarts the sequence, so the same seed gives the same first draw.
    const int32_t first = CalculateUtil::RandomInt(0, 1000, 7);
    const int32_t second = CalculateUtil::RandomInt(0, 1000);
    EXPECT_EQ(CalculateUtil::RandomInt(0, 1000, 7), first);
    EXPECT_EQ(CalculateUtil::RandomInt(5, 5), 5); // draws nothing
    EXPECT_EQ(CalculateUtil::RandowWeight({3}), 0);
    // Still the second number of the sequence: neither equal bounds nor a single weight has used
    // up a draw. Everything that shares the sequence depends on this.
    EXPECT_EQ(CalculateUtil::RandomInt(0, 1000), second);

    bool seen[4] = {};
    // The bounds may come in either order and the larger one is left out, so 3 and 1 give 1 or 2.
    // With 200 draws it is practically certain that both turn up.
    for (int i = 0; i < 200; ++i) seen[CalculateUtil::RandomInt(3, 1)] = true;
    EXPECT_TRUE(seen[1] && seen[2] && !seen[3]);
    for (int i = 0; i < 50; ++i) {
        const float drawn = CalculateUtil::Random(2, 3);
        EXPECT_TRUE(drawn >= 2 && drawn <= 3);
        // An entry of weight 0 is not drawn while another one has weight.
        EXPECT_EQ(CalculateUtil::RandowWeight({0, 5}), 1);
    }
    // No entries give -1, which callers must not use as an index. Weights that are all 0 give the
    // last index.
    EXPECT_EQ(CalculateUtil::RandowWeight({}), -1);
    EXPECT_EQ(CalculateUtil::RandowWeight({0, 0, 0}), 2);
}

TEST(CalculateUtil, Geometry)
{
    EXPECT_NEAR(CalculateUtil::GetCollisionRadius(300, 300), 55.9017f, 1e-4);
    // The distance is to the segment, not to the endless line. (5, 3) lies over it, at 3; (14, 3)
    // lies beyond the end and is measured to (10, 0), 4 across and 3 up, so 5. A segment without
    // length counts as a point.
    EXPECT_EQ(CalculateUtil::DistanceLine({0, 0}, {10, 0}, {5, 3}), 3);
    EXPECT_EQ(CalculateUtil::DistanceLine({0, 0}, {10, 0}, {14, 3}), 5);
    EXPECT_EQ(CalculateUtil::DistanceLine({1, 1}, {1, 1}, {4, 5}), 5);
    // The result lies beyond the second point by the given distance, with its fractions cut: 10 +
    // 3.7 becomes 13. Likewise (-3, -4) is 5 long, and 5 more lead to (-6, -8).
    EXPECT_EQ(CalculateUtil::GetLinePoint({0, 0}, {0.5f, 10}, 3.7f), engine::Vec2(0, 13));
    EXPECT_EQ(CalculateUtil::GetLinePoint({9, 0}, {0, 0}, 2), engine::Vec2(-2, 0));
    EXPECT_EQ(CalculateUtil::GetLinePoint({0, 0}, {-3, -4}, 5), engine::Vec2(-6, -8));
    EXPECT_EQ(CalculateUtil::GetEllipsePos(4, 2, {0, 0}, {0, 9}), engine::Vec2(0, 2));
    const engine::Vec2 onEllipse = CalculateUtil::GetEllipsePos(4, 2, {5, 5}, {1, 1});
    // Putting the point into the equation of the ellipse shows that it is relative to the
    // ellipse's middle; neither of the given points is added to it.
    EXPECT_NEAR(onEllipse.x * onEllipse.x / 16 + onEllipse.y * onEllipse.y / 4, 1, 1e-5);
    EXPECT_EQ(CalculateUtil::Compare(1.0f, 1.000005f), 0);
    EXPECT_EQ(CalculateUtil::Compare(1.0f, 1.0001f), -1);
}

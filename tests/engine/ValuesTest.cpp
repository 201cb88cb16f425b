// Formatted texts, places and progress curves; nothing here needs a window.
#include "engine/base/Easing.h"
#include "engine/base/Format.h"
#include "engine/base/Geometry.h"
#include "engine/base/Log.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>

using namespace engine;

// Calls the engine's plain value helpers with ordinary and extreme input and compares the results
// with numbers and texts written out by hand. The tests don't depend on each other: the text cases
// are formatted while their table is built, and the log test puts in its own listener and takes it
// out again. Where floats are rounded on the way, a small tolerance replaces equality.
TEST(Format, TakesTextsFromOutsideAsFormats)
{
    const std::string name = "Ann";
    struct Case {
        std::string made, expected;
    };
    // The argument's own type decides how it is printed, so %lld with name gives Ann. Positions
    // count from 1: with two arguments, %3$d and %0$d fit nothing and stay. A refused %99999d
    // still uses up its 5, hence Ann follows.
    const Case cases[] = {
        {format("%2$d for %1$s, %2$03d %3$d %0$d", name, 7), "7 for Ann, 007 %3$d %0$d"},
        {format("%s has %d of %d", name, 3, int64_t{5'000'000'000}), "Ann has 3 of 5000000000"},
        {format("%5d|%-5d|%05d|%+d|%.2f|%5.1f", 7, 7, 7, 7, 2.5, 2.25), "    7|7    |00007|+7|2.50|  2.2"},
        {format("%lld %hu %x %X %c%%", int64_t{-1}, uint16_t{7}, -1, 255, 'x'), "-1 7 ffffffff FF x%"},
        {format("%*d|%-*d|%.*f|%.*f", 4, 7, 4, 7, 1, 2.55f, -1, 0.5), "   7|7   |2.5|0.500000"},
        {format("%.3s|%5s|%.0d|%s", "abcdef", "ab", 0, ""), "abc|   ab||"},
        {format("%llu %d", UINT64_MAX, UINT64_MAX), "18446744073709551615 18446744073709551615"},
        {format("%lld %s %s", name, 5, 0.5), "Ann 5 0.5"},
        // Without a fitting argument a conversion stands as it is.
        {format("%s and %s", name), "Ann and %s"},
        {format("%n %d %", 5), "%n 5 %"},
        {format("100%"), "100%"},
        {format("50% off, %d", 5), "50% off, 5"},
        {format("%99999d|%s", 5, name), "%99999d|Ann"},
        {format("%", 5), "%"},
        {format("%-"), "%-"},
        {format(std::string_view("a%\0b", 4), 1), std::string("a%\0b", 4)},
        {format("%s", static_cast<const char*>(nullptr)), "(null)"},
    };
    for (const Case& c : cases) EXPECT_EQ(c.made, c.expected);
    EXPECT_EQ(format("%s", std::string(5000, 'x')).size(), 4095u);
    // Each field fits alone, but 8000 characters together do not: the limit holds for the whole
    // text.
    EXPECT_EQ(format("%4000d%4000d", 1, 2).size(), 4095u);
}

TEST(Log, WritesOneLineACall)
{
    std::vector<std::string> lines;
    setLogListener([&](const std::string& line) { lines.push_back(line); });
    log("%d rows", 3);
    log("with its own end\n");
    log("100%");
    // The listener holds a reference to lines, so it has to go before lines does.
    setLogListener(nullptr);
    EXPECT_EQ(lines, (std::vector<std::string>{"3 rows", "with its own end\n", "100%"}));
}

TEST(Geometry, EdgesZerosAndTurns)
{
    // The right edge is at 10 + 30 = 40 and the upper one at 20 + 40 = 60; both still belong to
    // it.
    const Rect rect(10, 20, 30, 40);
    for (const Vec2& inside : {Vec2(10, 20), Vec2(40, 60), Vec2(25, 60)}) EXPECT_TRUE(rect.contains(inside));
    for (const Vec2& outside : {Vec2(9.99f, 20), Vec2(40, 60.01f), Vec2(NAN, 30), Vec2(INFINITY, 30)}) EXPECT_FALSE(rect.contains(outside));
    EXPECT_EQ(Vec2().normalized(), Vec2());
    EXPECT_EQ(Vec2(0, -5).normalized(), Vec2(0, -1));
    const Vec2 turned = Vec2(1, 0).rotated(kPi / 2);
    EXPECT_NEAR(turned.x, 0, 1e-6);
    EXPECT_NEAR(turned.y, 1, 1e-6);
    // Its determinant is 2 * 3 + 1 * 1 = 7, so there is an inverse; with four zeros below there is
    // none.
    const AffineTransform t{2, 1, -1, 3, 5, 6};
    const Vec2 back = t.inverted().apply(t.apply(Vec2(7, 8)));
    EXPECT_NEAR(back.x, 7, 1e-4);
    EXPECT_NEAR(back.y, 8, 1e-4);
    EXPECT_EQ((AffineTransform{0, 0, 0, 0, 5, 6}).inverted(), AffineTransform());
}

TEST(Easing, EveryCurveGoesFromZeroToOne)
{
    for (int curve = -1; curve <= 13; ++curve) {
        SCOPED_TRACE(curve);
        EXPECT_NEAR(ease(curve, 0), 0, 1e-3);
        EXPECT_NEAR(ease(curve, 1), 1, 1e-3);
        EXPECT_NEAR(ease(curve, INFINITY), 1, 1e-3);
        // An overshoot is allowed here; what may not come out is NaN or infinity.
        for (const float beyond : {-3.0f, 1.5f, 100.0f, -INFINITY, NAN}) EXPECT_TRUE(std::isfinite(ease(curve, beyond)));
    }
    EXPECT_FLOAT_EQ(ease(0, 0.3f), 0.3f);
    // Half way, curve 1 is still at 0.29 and curve 2 already at 0.71.
    EXPECT_NEAR(ease(1, 0.5f), 1 - std::cos(kPi / 4), 1e-6);
    EXPECT_NEAR(ease(2, 0.5f), std::sin(kPi / 4), 1e-6);
}

// The arithmetic of what moves in a battle: flight curves, helicopters' tracks, turning, shaking.
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/actor/ScreenShakeAction.h"
#include "game/battleview/effect/BulletTrack.h"
#include "game/battleview/effect/TransportCalc.h"

#include <gtest/gtest.h>

namespace {

using namespace varn;
using engine::Vec2;

// Two seconds from a muzzle 40 above (0, 0) to a target at (400, 100), whose body is one point at height 200.
BulletTrackCalculator flight(int32_t trackId, float time = 2, float low = 200, float high = 200)
{
    BulletTrackCalculator track;
    track.init(trackId, {time, low, high, 40, {400, 100}, {0, 40}});
    return track;
}

TEST(Curves, EachHasItsShapeAndEndsOnTheTarget)
{
    // Half way the line at the muzzle's height is at (200, 90); what brakes has come 0.625 of its way.
    const struct {
        // Each end is the target's ground at (400, 100) raised by its body's height of 200. For
        // Level at half time, 0.625 of 400 is 250 and 40 + 0.625 * 260 is 202.5, while the height
        // itself stays at the muzzle's 40.
        int32_t track;
        Vec2 halfWay;
        float height;
        Vec2 end;
    } cases[] = {
        {BulletTrack::Level, {250, 202.5f}, 40, {400, 300}},
        {BulletTrack::Dive, {200, 90 + 10}, 50, {400, 300}},
        // It leaves at 250 a second and is slowed by 170 a second squared: 250 - 85.
        {BulletTrack::Lob, {200, 90 + 165}, 205, {400, 300}},
        {BulletTrack::Straight, {200, 90 + 80}, 120, {400, 300}},
        {BulletTrack::Standing, {0, 40}, 40, {0, 40}},
        {BulletTrack::Standing2, {0, 40}, 40, {0, 40}},
        {BulletTrack::Braking, {250, 102.5f + 80}, 120, {400, 300}},
        {BulletTrack::Homing, {250, 202.5f}, 40, {400, 300}},
        {99, {200, 170}, 120, {400, 300}},
    };
    for (const auto& [track, halfWay, height, end] : cases) {
        SCOPED_TRACE(track);
        EXPECT_LT(flight(track).calculate(0).position.distance({0, 40}), 0.01f);
        EXPECT_LT(flight(track).calculate(1).position.distance(halfWay), 0.01f);
        EXPECT_NEAR(flight(track).calculate(1).height, height, 0.01f);
        // Seven seconds are past the flight's two, so the bullet has to rest at its end instead of
        // flying on.
        EXPECT_LT(flight(track).calculate(7).position.distance(end), 0.01f);
        // A flight time of 0 cannot be divided by to get the share flown; the bullet counts as
        // arrived at once.
        EXPECT_LT(flight(track, 0).calculate(0).position.distance(end), 0.01f) << "without time";
    }
}

TEST(Curves, TheHitLiesOnTheTargetsBody)
{
    const auto hitHeight = [](int32_t track, float low, float high) { return flight(track, 2, low, high).calculate(2).position.y - 100; };
    // A level shot keeps the muzzle's height of 40 where the body reaches it, and otherwise takes
    // the nearest end of the body: 25 for 0 to 25, 260 for 260 to 300.
    EXPECT_FLOAT_EQ(hitHeight(BulletTrack::Level, 0, 25), 25);
    EXPECT_FLOAT_EQ(hitHeight(BulletTrack::Level, 0, 90), 40);
    EXPECT_FLOAT_EQ(hitHeight(BulletTrack::Level, 260, 300), 260);
    // This hit may stray up to 10 from the body's middle, (260 + 300) / 2 = 280, so a single shot
    // would prove little.
    for (int shot = 0; shot < 50; ++shot) EXPECT_NEAR(hitHeight(BulletTrack::Straight, 260, 300), 280, 10.01f);
}

TEST(Curves, ATrackEasesAndLagsInsteadOfSkipping)
{
    TransportCalc track;
    track.addParam(0, 0, 100, engine::Ease::CubicOut);
    track.addParam(2, 80, 20, engine::Ease::QuadIn);
    track.addParam(3, 120, 20);
    track.addParam(4, 0, 0);
    // Half way to the key at 2, CubicOut gives 1 - 0.5^3 = 0.875: 80 * 0.875 = 70, and 100 - 80 *
    // 0.875 = 30.
    track.process(1);
    EXPECT_FLOAT_EQ(track.getData1(), 70);
    EXPECT_FLOAT_EQ(track.getData2(), 30);
    track.process(1);
    // QuadIn, half way from 2 to 3, gives 0.25: 80 + 40 * 0.25 = 90.
    track.process(0.5f);
    EXPECT_FLOAT_EQ(track.getData1(), 90);

    track.reset();
    for (const float time : {0.0f, 1.0f, 2.0f}) track.addParam(time, 10 * time, 0);
    // However long the step, one call goes no further than the next key, so the 50 seconds reach
    // 10, then 20, and then stay there.
    for (const float expected : {10.0f, 20.0f, 20.0f}) {
        track.process(50);
        EXPECT_FLOAT_EQ(track.getData1(), expected);
    }
}

TEST(Curves, TurnsGoTheShortWay)
{
    for (const auto& [from, to, early] :
         {std::tuple(350.0f, 10.0f, 359.0f), std::tuple(10.0f, 350.0f, 1.0f), std::tuple(90.0f, 110.0f, 99.0f)}) {
        TransportCalc heading;
        heading.addParam(0, from, 0);
        heading.addParam(5, to, 0);
        // The turn has its own pace and does not wait for the key at 5: 9 degrees in 0.05 seconds,
        // and the whole 20 by 0.12.
        heading.process(0.05f);
        EXPECT_NEAR(heading.getAngle(), early, 0.01f);
        heading.process(0.07f);
        EXPECT_EQ(heading.getAngle(), to);

        EXPECT_FLOAT_EQ(FightActor::calculateDirection(from, to, 9), early);
        EXPECT_EQ(FightActor::calculateDirection(from, to, 20), to);
    }
    // Passing north wraps round: 350 + 15 = 365 becomes 5, and 10 - 15 = -5 becomes 355.
    EXPECT_FLOAT_EQ(FightActor::calculateDirection(350, 10, 15), 5);
    EXPECT_FLOAT_EQ(FightActor::calculateDirection(10, 350, 15), 355);
}

TEST(Curves, AShakeWaitsAndThenRunsItsTime)
{
    ScreenShakeAction shake;
    shake.start({4, 0, 1, 0.5f});
    shake.process(0.75f);
    EXPECT_TRUE(shake.isInFront());
    // The wait of 1 second is over here; the shake then runs for 0.5, which the next two steps use
    // up.
    shake.process(0.25f);
    shake.process(0.25f);
    EXPECT_FALSE(shake.isInFront() || shake.isStopped());
    EXPECT_LE(std::fabs(shake.getX()), 4);
    EXPECT_EQ(shake.getY(), 0);
    shake.process(0.25f);
    EXPECT_TRUE(shake.isStopped());
}

} // namespace

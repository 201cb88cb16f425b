/*
 * Checks how TimeUtil turns milliseconds or seconds into text and how it reads the clock. The
 * engine clock is set and moved by hand, so limits can be hit to the millisecond without waiting.
 * The longer duration texts come from the Lang table, so that test builds a script engine, a
 * ScriptManager and a LangManager in this order.
 */
#include "game/core/base/TimeUtil.h"

#include "engine/base/Clock.h"
#include "engine/script/Binder.h"
#include "engine/script/ScriptEngine.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/Time.h"
#include "game/core/script/ScriptManager.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

using varn::TimeUtil;

TEST(TimeUtil, CountsDown)
{
    EXPECT_EQ(TimeUtil::GetFormatStr(3'723'000), "01:02:03");
    // Hours are not wrapped into days and may take three digits. In the MS form the minutes grow
    // past 59 in the same way.
    EXPECT_EQ(TimeUtil::GetFormatStr(360'000'000), "100:00:00");
    EXPECT_EQ(TimeUtil::GetFormatStrMS(3'723'000), "62:03");
    EXPECT_EQ(TimeUtil::GetFormatStr("%d h", 7'200'000), "2 h");
    EXPECT_EQ(TimeUtil::GetFormatStr("%s h", 7'200'000), "2 h");
}

TEST(TimeUtil, FollowsTheServer)
{
    engine::setManualTime(1'700'000'000'900);
    // The current time is cut to whole seconds, so the 900 ms vanish.
    EXPECT_EQ(TimeUtil::getCurTime(), 1'700'000'000'000);
    TimeUtil::resetServerTime(1'700'000'005'000);
    engine::advanceTime(2);
    EXPECT_EQ(TimeUtil::getCurTime(), 1'700'000'007'000);
    // The gap is counted from the manual clock, not from server time: 2901 ms give 3 seconds.
    EXPECT_EQ(TimeUtil::GetDiffTime(1'699'999'999'999), 3);

    const varn::Time clock;
    engine::advanceTime(1);
    uint32_t last = 1000;
    engine::advanceTime(0.5);
    // Exactly 500 ms after last is not enough. At 501 ms the check passes and moves last to 1501.
    EXPECT_FALSE(TimeUtil::CheckCd(last, 500));
    engine::advanceTime(0.001);
    EXPECT_TRUE(TimeUtil::CheckCd(last, 500));
    EXPECT_EQ(last, 1501u);
}

TEST(TimeUtil, ShowsLocalDates)
{
    // In POSIX zone names the sign is reversed: UTC-2 lies two hours east. So 22:13:20 UTC falls
    // on the next day. The later change of TZ must take effect at once.
    setenv("TZ", "UTC-2", 1);
    EXPECT_EQ(TimeUtil::GetLocalTimeOfFullFormat("%04d-%02d-%02d %02d:%02d:%02d", 1'700'000'000'000), "2023-11-15 00:13:20");
    EXPECT_EQ(TimeUtil::GetLocalTimeOfMSFormat("%02d:%02d", 1'700'000'000'000), "00:13");
    setenv("TZ", "UTC+3", 1);
    EXPECT_EQ(TimeUtil::GetLocalTimeOfMSFormat("%02d:%02d", 1'700'000'000'000), "19:13");
}

TEST(TimeUtil, SaysDurationsInTwoUnits)
{
    engine::ScriptEngine::setCurrent(engine::ScriptEngine::instance());
    engine::ScriptEngine::instance()->execute(
        "Lang = {} for _, unit in ipairs{'week', 'day', 'hour', 'minute', 'second'} do Lang['time_format_' .. unit] = '%d ' .. unit end");
    {
        varn::ScriptManager tables;
        tables.init(engine::ScriptEngine::instance());
        varn::LangManager texts;
        texts.init();
        const struct {
            int32_t seconds;
            const char* words;
            const char* withWeeks;
        } cases[] = {
            {90'061, "1 day 1 hour", "1 day 1 hour"},
            {3600, "1 hour", "1 hour"},
            {61, "1 minute 1 second", "1 minute 1 second"},
            {59, "59 second", "59 second"},
            {0, "0 second", "0 second"},
            {694'800, "8 day 1 hour", "1 week 1 day"},
            {86'460, "1 day", "1 day"},
        };
        for (const auto& c : cases) {
            EXPECT_EQ(TimeUtil::GetFormatStrOfSecondsChar(c.seconds), c.words);
            EXPECT_EQ(TimeUtil::GetFormatStrOfSecondsChar1(c.seconds), c.withWeeks);
        }
    }
    engine::ScriptEngine::destroy();
}

// The clocks that the game shows: countdowns, dates, durations in words, and the server's time, which is the
// device's corrected by what the server last said.
#pragma once

#include <cstdint>
#include <string>

namespace varn {

class TimeUtil {
public:
    // Milliseconds since 1970, whole seconds only, as the server counts them.
    static int64_t getCurTime();
    static int64_t getTimeFromCurTime(int64_t delta);
    static void resetServerTime(int64_t serverTime);
    static void setDifferenceTime(int64_t milliseconds) { _DifferenceTime = milliseconds; }
    static int64_t getDifferenceTime() { return _DifferenceTime; }
    // Seconds since then by the device's clock alone.
    static int32_t GetDiffTime(int64_t milliseconds);

    // True when more than the cool-down has passed since `last`, which then becomes now.
    static bool CheckCd(uint32_t& last, uint32_t cooldown);

    // Countdowns: hours, minutes and seconds, the hours beyond 24 as well.
    static std::string GetFormatStr(uint32_t milliseconds) { return GetFormatStr("%02d:%02d:%02d", milliseconds); }
    static std::string GetFormatStr(const std::string& format, uint32_t milliseconds);
    static std::string GetFormatStrMS(uint32_t milliseconds);
    static std::string GetFormatStrOfSeconds(const std::string& format, int32_t seconds);

    // In the device's time zone: year, month, day, hour, minute, second.
    static std::string GetLocalTimeOfFullFormat(const std::string& format, int64_t milliseconds);
    // Hour and minute, both of them.
    static std::string GetLocalTimeOfHourMinFormat(const std::string& format, int64_t milliseconds);
    static std::string GetLocalTimeOfMSFormat(const std::string& format, int64_t milliseconds)
    {
        return GetLocalTimeOfHourMinFormat(format, milliseconds);
    }

    // "2 days 3 hours": the largest unit and, unless it is 0, the next one. Up to days; Char1 up to weeks.
    static std::string GetFormatStrOfSecondsChar(int32_t seconds);
    static std::string GetFormatStrOfSecondsChar1(int32_t seconds);

private:
    // Server time minus device time.
    inline static int64_t _DifferenceTime = 0;
};

} // namespace varn

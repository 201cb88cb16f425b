/*
 * Keeps a server clock as an offset on the device's clock and turns times and durations into
 * display text. resetServerTime() stores the offset in _DifferenceTime, and getCurTime() adds it
 * on each call; until something sets it, the device's own time comes back. GetDiffTime() and the
 * calendar texts leave the offset out, and CheckCd() runs on Time instead. The binding at the end
 * offers these functions to scripts.
 */
#include "game/core/base/TimeUtil.h"

#include "engine/base/Clock.h"
#include "engine/script/Binder.h"
#include "game/core/base/StringUtil.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/MessageAge.h"
#include "game/core/event/Time.h"

#include <algorithm>
#include <ctime>
#include <span>

namespace varn {

namespace {

int64_t deviceSeconds() { return engine::now() / 1000; }

bool localTime(int64_t milliseconds, tm& out)
{
    const time_t seconds = milliseconds / 1000;
    tzset(); // the player may have travelled
    return localtime_r(&seconds, &out) != nullptr;
}

// inWords() relies on the table running from the largest unit to the smallest: it drops units from
// the front and takes the neighbour as the next smaller one.
struct Unit {
    const char* key;
    int32_t seconds;
};
// clang-format off
constexpr Unit kUnits[] = {
    {"time_format_week", 604800},
    {"time_format_day", 86400},
    {"time_format_hour", 3600},
    {"time_format_minute", 60},
    {"time_format_second", 1},
};
// clang-format on

std::string inWords(std::span<const Unit> units, int32_t seconds)
{
    const auto text = [](const Unit& unit, int32_t count) {
        return LangManager::Instance() ? LangManager::Instance()->getFormatStr(unit.key, count) : std::string(unit.key);
    };
    while (units.size() > 1 && seconds < units[0].seconds) units = units.subspan(1);
    // Durations under a minute end here, negative ones too, whose remainder keeps its sign: -75
    // gives -15.
    if (units.size() == 1) return text(units[0], seconds % 60);
    const std::string words = text(units[0], seconds / units[0].seconds);
    // 97200 seconds are 1 day and 97200 % 86400 / 3600 = 3 hours. Only the neighbouring unit
    // counts, so 86460 seconds are just 1 day, without the minute.
    const int32_t rest = seconds % units[0].seconds / units[1].seconds;
    return rest > 0 ? words + " " + text(units[1], rest) : words;
}

} // namespace

int64_t TimeUtil::getCurTime() { return deviceSeconds() * 1000 + _DifferenceTime; }

// Whatever the server says, sums and differences of times stay within 64 bits.
constexpr int64_t kLatest = int64_t{1} << 53;

int64_t TimeUtil::getTimeFromCurTime(int64_t delta) { return getCurTime() + std::clamp(delta, -kLatest, kLatest); }

void TimeUtil::resetServerTime(int64_t serverTime)
{
    // Subtracts the same whole-second device time that getCurTime() adds. With server time 5000, a
    // device at 3400 and a message age of 0 the offset is 2000, and getCurTime() gives 5000 until
    // the device's second changes.
    _DifferenceTime = std::clamp<int64_t>(serverTime, 0, kLatest) + MessageAge::current() - deviceSeconds() * 1000;
}

int32_t TimeUtil::GetDiffTime(int64_t milliseconds) { return static_cast<int32_t>(deviceSeconds() - milliseconds / 1000); }

bool TimeUtil::CheckCd(uint32_t& last, uint32_t cooldown)
{
    const auto now = static_cast<uint32_t>(Time::Instance() ? Time::Instance()->getMilliseconds() : 0);
    // Unsigned subtraction stays right when the counter wraps: last 4294967290 and now 10 are 16
    // apart. On a refusal `last` stays, so repeated tries do not prolong the wait.
    if (now - last <= cooldown) return false;
    last = now;
    return true;
}

std::string TimeUtil::GetFormatStr(const std::string& format, uint32_t milliseconds)
{
    return GetFormatStrOfSeconds(format, static_cast<int32_t>(milliseconds / 1000));
}

std::string TimeUtil::GetFormatStrMS(uint32_t milliseconds)
{
    // Minutes run past 59, as there is no hour field: 3725000 gives 62:05.
    return StringUtil::Format("%02d:%02d", milliseconds / 60000, milliseconds / 1000 % 60);
}

std::string TimeUtil::GetFormatStrOfSeconds(const std::string& format, int32_t seconds)
{
    return StringUtil::Format(format, seconds / 3600, seconds % 3600 / 60, seconds % 60);
}

std::string TimeUtil::GetLocalTimeOfFullFormat(const std::string& format, int64_t milliseconds)
{
    tm t;
    if (!localTime(milliseconds, t)) return {};
    return StringUtil::Format(format, t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_hour, t.tm_min, t.tm_sec);
}

std::string TimeUtil::GetLocalTimeOfHourMinFormat(const std::string& format, int64_t milliseconds)
{
    tm t;
    return localTime(milliseconds, t) ? StringUtil::Format(format, t.tm_hour, t.tm_min) : std::string();
}

std::string TimeUtil::GetFormatStrOfSecondsChar(int32_t seconds) { return inWords(std::span(kUnits).subspan(1), seconds); }
std::string TimeUtil::GetFormatStrOfSecondsChar1(int32_t seconds) { return inWords(kUnits, seconds); }

static const auto binding =
    engine::ScriptClass<TimeUtil>("varnutils", "varn.TimeUtil")
        .fn<&TimeUtil::getCurTime>("getCurTime")
        .fn<&TimeUtil::getTimeFromCurTime>("getTimeFromCurTime")
        .fn<&TimeUtil::GetDiffTime>("GetDiffTime")
        .fn<[](uint32_t last, uint32_t cooldown) {
            // `last` is a copy here, so the script gets the new value as a second result and has
            // to keep it for its next call.
            const bool over = TimeUtil::CheckCd(last, cooldown);
            return std::tuple(over, last);
        }>("CheckCd")
        .fn<engine::overload<uint32_t>(&TimeUtil::GetFormatStr), engine::overload<const std::string&, uint32_t>(&TimeUtil::GetFormatStr)>(
            "GetFormatStr")
        .fn<&TimeUtil::GetFormatStrMS>("GetFormatStrMS")
        .fn<&TimeUtil::GetFormatStrOfSeconds>("GetFormatStrOfSeconds")
        .fn<&TimeUtil::GetLocalTimeOfFullFormat>("GetLocalTimeOfFullFormat")
        .fn<&TimeUtil::GetLocalTimeOfHourMinFormat>("GetLocalTimeOfHourMinFormat")
        .fn<&TimeUtil::GetLocalTimeOfMSFormat>("GetLocalTimeOfMSFormat")
        .fn<&TimeUtil::GetFormatStrOfSecondsChar>("GetFormatStrOfSecondsChar")
        .fn<&TimeUtil::GetFormatStrOfSecondsChar1>("GetFormatStrOfSecondsChar1");

} // namespace varn

/*
 * Finds the largest unit that fits into the age and puts the whole number of them into that unit's
 * text.
 */
#include "game/ui/AgeText.h"

#include "game/core/config/LangManager.h"

namespace varn {

std::string ageText(int64_t milliseconds)
{
    constexpr int64_t kSecond = 1000, kMinute = 60 * kSecond, kHour = 60 * kMinute, kDay = 24 * kHour, kMonth = 30 * kDay;
    // Longest first, since the first match wins: 90,000,000 ms is 25 hours, passes the day's
    // 86,400,000 and gives 1 day.
    constexpr std::pair<int64_t, const char*> kUnits[] = {
        {kMonth, "arena_report_time1"},
        {kDay, "arena_report_time2"},
        {kHour, "arena_report_time3"},
        {kMinute, "arena_report_time4"},
        {kSecond, "arena_report_time5"}};
    for (const auto& [length, key] : kUnits)
        if (milliseconds >= length) return LangManager::Instance()->getFormatStr(key, milliseconds / length);
    return {};
}

} // namespace varn

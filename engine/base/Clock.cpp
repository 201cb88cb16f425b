#include "engine/base/Clock.h"

#include <atomic>
#include <ctime>

namespace engine {

namespace {

std::atomic<bool> manual = false;
std::atomic<int64_t> manualNow = 0;
double fraction = 0;

int64_t read(clockid_t clock)
{
    timespec time{};
    clock_gettime(clock, &time);
    return time.tv_sec * int64_t{1000} + time.tv_nsec / 1'000'000;
}

int64_t running()
{
    static const int64_t start = read(CLOCK_REALTIME) - read(CLOCK_BOOTTIME);
    return start + read(CLOCK_BOOTTIME);
}

} // namespace

int64_t now() { return manual ? manualNow.load() : running(); }

void setManualTime(int64_t milliseconds)
{
    manualNow = milliseconds;
    fraction = 0;
    manual = true;
}

void advanceTime(double seconds)
{
    if (!manual) return;
    fraction += seconds * 1000;
    const auto whole = static_cast<int64_t>(fraction);
    fraction -= static_cast<double>(whole);
    manualNow += whole;
}

} // namespace engine

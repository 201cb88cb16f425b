#include "engine/base/Clock.h"

#include <atomic>
#include <chrono>

namespace engine {

namespace {

std::atomic<bool> manual = false;
std::atomic<int64_t> manualNow = 0;
double fraction = 0;

} // namespace

int64_t now()
{
    if (manual) return manualNow;
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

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

// A time that runs down. It knows its end, so whoever shows it asks it, and nobody counts seconds.
#pragma once

#include "game/core/event/Time.h"

#include <algorithm>

namespace varn {

class RunningTime {
public:
    RunningTime() = default; // over
    // In milliseconds, whatever the server names.
    explicit RunningTime(int64_t left)
        : m_told(std::clamp(left, -kLongest, kLongest)), m_toldAt(Time::Instance()->getMilliseconds()), m_end(engine::now() + m_told)
    {}

    int64_t left() const { return std::max<int64_t>(0, m_end - engine::now()); }
    // As clocks show it: by whole seconds, and one that has begun counts.
    int64_t shown() const { return (left() + 999) / 1000 * 1000; }
    // What was left when it began, and when that was by the game's own clock, as scripts want to know it.
    int64_t told() const { return m_told; }
    int64_t toldAt() const { return m_toldAt; }

private:
    static constexpr int64_t kLongest = int64_t{1} << 53;

    int64_t m_told = 0;
    int64_t m_toldAt = 0;
    int64_t m_end = 0;
};

} // namespace varn

// A time that runs down, as the server tells it: what is left, whatever the device's clock says. It knows its end, so whoever
// shows it asks it, and nobody counts seconds.
#pragma once

#include "game/core/base/TimeUtil.h"
#include "game/core/event/MessageAge.h"
#include "game/core/event/Time.h"

#include <algorithm>

namespace varn {

class RunningTime {
public:
    RunningTime() = default; // over
    // In milliseconds, whatever the server names.
    explicit RunningTime(int64_t left)
        : m_told(std::clamp(left, -kLongest, kLongest)), m_toldAt(Time::Instance()->getMilliseconds() - MessageAge::current()),
          m_end(engine::now() - MessageAge::current() + m_told)
    {}

    int64_t left() const { return std::max<int64_t>(0, m_end - engine::now()); }
    // As clocks show it: by whole seconds, and one that has begun counts.
    int64_t shown() const { return (left() + 999) / 1000 * 1000; }
    // Of a work that is over only when the server says so.
    int64_t untilToldOver() const { return m_told > 0 ? std::max<int64_t>(1, left()) : 0; }
    // What was left when it began, and when that was by the game's own clock, as scripts want to know it.
    int64_t told() const { return m_told; }
    int64_t toldAt() const { return m_toldAt; }
    // By the server's clock, as far as that is known; 0 for what does not run.
    int64_t end() const { return m_told == 0 ? 0 : m_end + TimeUtil::getDifferenceTime(); }

private:
    static constexpr int64_t kLongest = int64_t{1} << 53;

    int64_t m_told = 0;
    int64_t m_toldAt = 0;
    int64_t m_end = 0;
};

} // namespace varn

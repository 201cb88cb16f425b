// What a button means may change under a finger: another line of the list comes there, or what it used has run out. For a moment
// it takes no taps then, since they were meant for the former thing.
#pragma once

#include "engine/base/Director.h"

namespace varn {

// Seen: half a second, in which nobody has seen it. Rested: where a tap would spend something, also as long as the finger that
// was tapping there taps on.
enum class Until { Seen, Rested };

class TapGuard {
public:
    void hold(Until until)
    {
        m_since = engine::now();
        m_until = until;
    }
    bool holds() const
    {
        constexpr int64_t kUnseen = 500;
        return engine::now() - m_since < kUnseen ||
               (m_until == Until::Rested && engine::Director::instance().events().tapsSince() < m_since);
    }
    // For a tap that spends such a thing: what the finger has spent last goes on, wherever its line has moved.
    bool holds(int32_t thing)
    {
        if (thing != m_spent && holds()) return true;
        m_spent = thing;
        return false;
    }

private:
    int64_t m_since = 0;
    Until m_until = Until::Seen;
    int32_t m_spent = 0;
};

} // namespace varn

// Somebody's base, the player's own land or a replay. He waits for the last that he has asked for, until he turns to something
// else; whatever comes then would cover what he does.
#pragma once

namespace varn {

class Views {
public:
    // Its number.
    int await() { return m_awaited = ++m_count; }
    bool isAwaited(int view) const { return view == m_awaited; }
    void turnAway() { m_awaited = 0; }

private:
    int m_count = 0;
    int m_awaited = 0;
};

// The player has turned to something else: a base or a replay that he has asked for does not open any more.
void turnAway();

} // namespace varn

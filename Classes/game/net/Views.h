// Somebody's base, the player's own land or a replay. He waits for the last that he has asked for, until he turns to something
// else; whatever comes then would cover what he does.
#pragma once

namespace varn {

class Views {
public:
    // Its number.
    int await() { return m_awaited = ++m_count; }
    // One that doesn't come over the game's own line. Whoever brings it says so when it is there, or will not come.
    int awaitElsewhere() { return m_elsewhere = await(); }
    bool isOnItsWayElsewhere() const { return m_awaited != 0 && m_awaited == m_elsewhere; }
    bool isAwaited(int view) const { return view == m_awaited; }
    // Whether he has waited for it until now.
    bool take(int view)
    {
        if (!isAwaited(view)) return false;
        turnAway();
        return true;
    }
    void turnAway() { m_awaited = 0; }

private:
    int m_count = 0;
    int m_awaited = 0;
    int m_elsewhere = 0;
};

// The player has turned to something else: a base or a replay that he has asked for does not open any more.
void turnAway();

} // namespace varn

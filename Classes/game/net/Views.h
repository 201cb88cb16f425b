// Somebody's base, the player's own land or a replay. He waits for the last that he has asked for, until he turns to something
// else; whatever comes then would cover what he does.
#pragma once

#include <optional>

namespace varn {

class Views {
public:
    // By its request, if it comes over the line. Its number.
    int await(int request = 0)
    {
        m_request = request;
        return m_awaited = ++m_count;
    }
    bool isAwaited(int view) const { return view == m_awaited; }
    // Or only from what that request brings.
    void turnAway(std::optional<int> request = {})
    {
        if (!request || *request == m_request) m_awaited = 0;
    }

private:
    int m_count = 0;
    int m_awaited = 0;
    int m_request = 0;
};

// The player has turned to something else: a base or a replay that he has asked for does not open any more.
void turnAway(std::optional<int> request = {});

} // namespace varn

// Who holds a battle. It goes on when nobody does any more.
#pragma once

#include <optional>

namespace varn {

class BattlePause {
public:
    // The tutorial and the scripts tell the same story; the player holds a replay.
    enum class By { Story, Player };

    BattlePause() = default;
    BattlePause(const BattlePause&) = delete;
    BattlePause& operator=(const BattlePause&) = delete;
    ~BattlePause() { end(); }

    explicit operator bool() const { return m_byStory || m_byPlayer || m_cutIn; }
    bool isHeldBy(By who) const { return who == By::Player ? m_byPlayer : m_byStory; }
    void hold(By who, bool on) { (who == By::Player ? m_byPlayer : m_byStory) = on; }
    // For a cut-in: so many seconds, in which the animations stand still too.
    void holdFor(float seconds) { m_cutIn = seconds; }
    // Whoever holds it.
    void end();
    void process(float dt);

private:
    void endCutIn();

    bool m_byStory = false, m_byPlayer = false;
    std::optional<float> m_cutIn; // seconds left
};

} // namespace varn

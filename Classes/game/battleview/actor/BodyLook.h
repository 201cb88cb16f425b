// How an actor's body is drawn. Hiding makes it transparent, invincibility and a stun darken it: each changes its own
// level, so none undoes another, and a new picture looks as the last one did.
#pragma once

#include <array>

namespace engine {
class Action;
}

namespace varn {

class FightActor;

class BodyLook {
public:
    // From 0 to 255, like colours.
    enum Level { Opacity, Invincibility, Stun, LevelCount };

    explicit BodyLook(FightActor& actor) : m_actor(actor) { m_levels.fill(255); }
    void set(Level level, float value);
    void fade(Level level, float value, float seconds);
    // Down to that value and back for ever, each way in so many seconds.
    void pulse(Level level, float lowest, float seconds);
    // Once more, when the body has new parts.
    void apply() const;

private:
    engine::Action* change(Level level, float from, float to, float seconds);
    void run(Level level, engine::Action* action);

    FightActor& m_actor;
    std::array<float, LevelCount> m_levels;
};

} // namespace varn

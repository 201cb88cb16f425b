// Damage and healing that come in ticks. process() tells whether a tick falls into that step.
#pragma once

#include <cstdint>

namespace varn {

struct TickTimer {
    bool process(float dt)
    {
        elapsed += dt;
        sinceTick += dt;
        if (!(sinceTick > interval)) return false;
        sinceTick -= interval;
        return true;
    }

    float interval = 0; // seconds, all four
    float duration = 0;
    float elapsed = 0;
    float sinceTick = 0;
};

// Ends by itself; the step that ends it may still tick.
struct BattleFUDotItem : TickTimer {
    void reset(int32_t damage, float tickInterval, float lasting) { *this = {{tickInterval, lasting}, damage, true}; }
    bool process(float dt)
    {
        const bool ticks = TickTimer::process(dt);
        if (duration <= elapsed) active = false;
        return ticks;
    }

    int32_t value = 0;
    bool active = false;
};

// Goes on until its unit drops it.
struct BattleSkillCureItem : TickTimer {
    BattleSkillCureItem(int32_t effect, int32_t healing, float tickInterval, float lasting)
        : TickTimer{tickInterval, lasting}, effectSn(effect), amount(healing)
    {}

    int32_t effectSn; // ConfSkillEffect
    int32_t amount;
};

} // namespace varn

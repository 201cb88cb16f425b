// When something else comes to where a finger may still be tapping, its buttons wait: those of a list whose lines have moved,
// or one that now means it.
#pragma once

#include "engine/node/Node.h"

namespace varn {

// Seen: half a second, where one goes quickly from one wish to the next. Rested: where the next tap would spend something, until
// the finger has paused for a second.
enum class Until { Seen, Rested };

inline void holdButtons(engine::Node& owner, Until until)
{
    if (until == Until::Seen) owner.scheduleOnce([](float) {}, 0.5f, "heldUntilSeen");
    else owner.scheduleOnce([](float) {}, 1, "heldUntilRested");
}
// Asked for each tap: one that comes too early begins the pause anew.
inline bool holdsButtons(engine::Node& owner)
{
    if (!owner.isScheduled("heldUntilRested")) return owner.isScheduled("heldUntilSeen");
    holdButtons(owner, Until::Rested);
    return true;
}
// For a tap that spends such a thing of a list: what the finger has spent last goes on, wherever the lines have moved.
inline bool holdsButtons(engine::Node& list, int32_t thing)
{
    constexpr float kSlowLine = 2; // between two taps that are answered
    const bool goesOn = list.tag() == thing && list.isScheduled("spent");
    if (!goesOn && holdsButtons(list)) return true;
    list.setTag(thing);
    list.scheduleOnce([](float) {}, kSlowLine, "spent");
    return false;
}

} // namespace varn

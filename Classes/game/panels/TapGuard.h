// For buttons whose deed must not be done twice by a hasty finger.
#pragma once

#include "engine/node/Node.h"

namespace varn {

// True for a tap; false for every other one of that key within the next so many seconds.
inline bool isFirstTap(engine::Node& owner, const char* key, float seconds = 0.5f)
{
    if (owner.isScheduled(key)) return false;
    owner.scheduleOnce([](float) {}, seconds, key);
    return true;
}

// When lines come to a list or go, others move to where a finger may still be tapping: their buttons wait a moment.
inline void holdButtons(engine::Node& list)
{
    list.scheduleOnce([](float) {}, 0.5f, "heldButtons");
}
inline bool holdsButtons(const engine::Node& list) { return list.isScheduled("heldButtons"); }

} // namespace varn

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

// When a line goes from a list, the next one comes to its place, where a finger may still be tapping: its buttons wait.
inline void startClosingUp(engine::Node& list)
{
    list.scheduleOnce([](float) {}, 0.5f, "closingUp");
}
inline bool isClosingUp(const engine::Node& list) { return list.isScheduled("closingUp"); }

} // namespace varn

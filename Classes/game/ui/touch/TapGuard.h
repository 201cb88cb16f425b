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

// When something else comes to where a finger may still be tapping, its buttons wait a moment: of a list whose lines have
// moved, or of a panel that asks the next question.
inline void holdButtons(engine::Node& owner)
{
    owner.scheduleOnce([](float) {}, 0.5f, "heldButtons");
}
inline bool holdsButtons(const engine::Node& owner) { return owner.isScheduled("heldButtons"); }

} // namespace varn

// When something else comes to where a finger may still be tapping, its buttons wait a moment: those of a list whose lines
// have moved, or one that now means it.
#pragma once

#include "engine/node/Node.h"

namespace varn {

inline void holdButtons(engine::Node& owner)
{
    owner.scheduleOnce([](float) {}, 0.5f, "heldButtons");
}
inline bool holdsButtons(const engine::Node& owner) { return owner.isScheduled("heldButtons"); }

} // namespace varn

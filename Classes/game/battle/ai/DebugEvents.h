// What the battle's debugger tells the screen.
#pragma once

#include "game/core/event/EventId.h"

#include <string>

namespace varn::Event {

EVENT(BattleUnitWatched, 120190, std::string, bool) // the unit's id; whether its actor is to wear the marker

} // namespace varn::Event

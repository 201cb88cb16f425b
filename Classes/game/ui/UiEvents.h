// What the module manager and the shared panels announce.
#pragma once

#include "game/core/event/EventId.h"

namespace varn::Event {

EVENT(WorldCloseAsked, 210003)
EVENT(BattleViewClosed, 970800)
EVENT(MainFaceShown, 980703)

} // namespace varn::Event

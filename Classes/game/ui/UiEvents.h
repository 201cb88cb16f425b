// What the module manager and the shared panels announce.
#pragma once

#include "game/core/event/EventId.h"

namespace varn {

struct ItemStruct;

} // namespace varn

namespace varn::Event {

EVENT(WorldCloseAsked, 210003)
EVENT(ItemTipAsked, 960001, ItemStruct*)
EVENT(BattleViewClosed, 970800)
EVENT(MainFaceShown, 980703)

} // namespace varn::Event

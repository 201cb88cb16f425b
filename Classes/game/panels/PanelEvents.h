// Arenas, shops, rankings and the player's card.
#pragma once

#include "engine/base/Geometry.h"
#include "game/core/event/EventId.h"

namespace varn {

struct PickedLine;
struct RankData;

} // namespace varn

namespace varn::Event {

EVENT(RankTimeTipAsked, 200000, RankData*, engine::Vec2)
EVENT(LineTapped, 200001, PickedLine*, engine::Vec2) // a ranking row or a chat line
EVENT(AccountSwitchAsked, 980103)
EVENT(AccountCardClosed, 990001)

} // namespace varn::Event

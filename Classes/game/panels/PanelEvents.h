// Arenas, shops, rankings and the player's card.
#pragma once

#include "engine/base/Geometry.h"
#include "game/core/event/EventId.h"

namespace varn {

struct ItemStruct;
struct PickedLine;
struct RankData;

} // namespace varn

namespace varn::Event {

EVENT(RankTimeTipAsked, 200000, RankData*, engine::Vec2)
EVENT(LineTapped, 200001, PickedLine*, engine::Vec2) // a ranking row or a chat line
// What a panel that has just been shown is to show: the player's own card, the gift with that index.
EVENT(OwnCardAsked, 200100)
EVENT(ViewedCardAsked, 200121) // or that of whose city is being looked at
EVENT(ChargeGiftAsked, 200101, int32_t)
EVENT(ItemTipAsked, 960001, ItemStruct*)
EVENT(AccountSwitchAsked, 980103)
EVENT(AccountCardClosed, 990001)

} // namespace varn::Event

// The events that carry a server message, under its name and id: a PUBLISH line declares its event by itself.
//
//     case Event::SCFightMove: move(*args.get(Event::SCFightMove)); break;
//
// Receivers may read the message during the call; who keeps it takes a copy.
#pragma once

#include "game/core/event/EventId.h"

#include <msgCpp.fwd.h>

namespace varn::Event {

#define MESSAGE_EVENT(Name) EVENT(Name, MsgId::Name, const msg::Name*)

#define LIST "game/net/handlers/all.def"
#define PUBLISH(Name) MESSAGE_EVENT(Name)
#define LOCAL(Name) MESSAGE_EVENT(Name)
#define EACH(Name)
#include "game/net/handlers/walk.def"

// Published among other things that their handlers do.
MESSAGE_EVENT(SCInitData)
MESSAGE_EVENT(SCBattleResult)
MESSAGE_EVENT(SCBuildingCurrencyChanged)
MESSAGE_EVENT(SCCancelBuildActor)
MESSAGE_EVENT(SCCancelUpgradeTechResult)
MESSAGE_EVENT(SCBuildingStrengthenUpdate)
MESSAGE_EVENT(SCSoldierStarUpgrade)
MESSAGE_EVENT(SCTechBuildingUpStar)
MESSAGE_EVENT(SCNArenaTopRankReward)
MESSAGE_EVENT(SCLeagueBattleEnd)
MESSAGE_EVENT(SCLeagueBattleBattleReport)
MESSAGE_EVENT(SCSendPresent)

#undef MESSAGE_EVENT

} // namespace varn::Event

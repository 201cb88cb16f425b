#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <league.pb.h>
#include <league_events.pb.h>
#include <presents_worldcraft.pb.h>
#include <world_boss.pb.h>

namespace varn {

#define LIST "game/net/handlers/league.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCRedPacketLeagueCanGrab&) { ResponderManager::dispatch(Event::RedPacketWaiting); }

} // namespace varn

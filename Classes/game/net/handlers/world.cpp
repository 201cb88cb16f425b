#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <world.pb.h>

namespace varn {

#define LIST "game/net/handlers/world.def"
#include "game/net/handlers/bodies.def"

// Without a player the record is an empty one, never none.
static void handle(msg::SCWorldPlayerInfo& message) { ResponderManager::dispatch(Event::WorldPlayerFound, &message.player()); }

static void handle(msg::SCStartWorldBattleResult& message)
{
    if (!message.success()) ResponderManager::dispatch(Event::InvadeFailed);
}

static void handle(msg::SCInvadeSuccess& message) { ResponderManager::dispatch(Event::FortressInvaded, message.id()); }

} // namespace varn

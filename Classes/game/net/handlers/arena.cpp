#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <arena.pb.h>
#include <elite_arena.pb.h>

namespace varn {

#define LIST "game/net/handlers/arena.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCClearChallengeCd& message) { ResponderManager::dispatch(Event::ArenaCoolDown, message.challengecdlefttime()); }

} // namespace varn

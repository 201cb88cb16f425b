/*
 * Passes the arena's remaining cool down on as an event and opens the rank notice when a top rank
 * reward comes.
 */
#include "game/config/ModuleId.h"
#include "game/net/handlers/MsgHelper.h"

#include "game/core/layer/Screens.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/RankModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <msgCpp.pb.h>

namespace varn {

#define LIST "game/net/handlers/arena.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCClearChallengeCd& message) { ResponderManager::dispatch(Event::ArenaCoolDown, message.challengecdlefttime()); }

static void handle(msg::SCNArenaTopRankReward& message)
{
    // Shown before the event, so that a panel which starts to listen while it opens can still get
    // the message.
    Screens::get().showModule(ModuleId::ArenaRankNotice);
    ResponderManager::dispatch(Event::SCNArenaTopRankReward, &message);
}

} // namespace varn

#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <league_battle.pb.h>

namespace varn {

#define LIST "game/net/handlers/leaguebattle.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCLeagueBattleAttackFail&) { ResponderManager::dispatch(Event::LeagueBattleAttackFailed); }

} // namespace varn

#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/net/CustomMsgHelper.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <battle_events.pb.h>
#include <battle_report.pb.h>

namespace varn {

#define LIST "game/net/handlers/battle.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCBattleReportId& message) { CustomMsgHelper::CSBattleReview(message.id(), {}); }

} // namespace varn

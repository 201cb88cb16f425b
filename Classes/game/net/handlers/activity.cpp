#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/AchievementModel.h"
#include "game/model/RewardModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <activities_first.pb.h>
#include <chat_items.pb.h>
#include <world_boss.pb.h>

namespace varn {

#define LIST "game/net/handlers/activity.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCBossEnterSceneInfo&) { ResponderManager::dispatch(Event::BossSceneEntered); }
static void handle(msg::SCBossInfoChange& message) { ResponderManager::dispatch(Event::BossHitPoints, message.lefthppercent()); }

} // namespace varn

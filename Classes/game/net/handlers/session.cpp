#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/PlayerModel.h"
#include "game/core/script/LuaExRunner.h"
#include "game/model/GuideModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <account.pb.h>

namespace varn {

#define LIST "game/net/handlers/session.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCLuaRunner& message) { LuaExRunner::create()->setMsg(message.message(), message.name()); }

static void handle(msg::SCHumanGuide& message)
{
    GuideModel::Instance()->loadData(message.guideids());
    ResponderManager::dispatch(Event::GuideProgressLoaded);
}

static void handle(msg::SCHumanRole& message) { ResponderManager::dispatch(Event::GameMasterRole, message.role()); }

static void handle(msg::SCStageEnterEnd&) { PlayerModel::Instance()->setEnterScene(true); }

} // namespace varn

/*
 * Follows a battle from its info to its result and keeps the battle reports current. The info is
 * either stored or fought on the current stage, and the result ends the journey in WorldModel. A
 * report id leads to a request for the replay, provided that the player still waits for it.
 */
#include "game/net/handlers/MsgHelper.h"

#include "game/config/ServerConfig.h"
#include "game/core/app/BattleStage.h"
#include "game/core/app/MsgStoreManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/net/CustomMsgHelper.h"
#include "game/net/MsgManager.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <msgCpp.pb.h>

namespace varn {

#define LIST "game/net/handlers/battle.def"
#include "game/net/handlers/bodies.def"

// The scripts may want to start it themselves.
static void handle(msg::SCBattleInfo& message)
{
    // Settled on both paths below, whether the battle is stored or fought at once.
    MsgManager::Instance()->deeds().settleBattles();
    if (ServerConfig::Instance()->getSwitchBool("save_release_msg", true)) MsgStoreManager::Instance()->saveSCBattleInfo(&message);
    else if (BattleStage* stage = BattleStage::current()) stage->fight(message);
}

// Receivers still see how the battle before ended.
static void handle(msg::SCBattleResult& message)
{
    ResponderManager::dispatch(Event::SCBattleResult, &message);
    WorldModel::Instance()->journey().end(message.iswin());
}

static void handle(msg::SCBattleReportInfoChange& message)
{
    WorldModel::Instance()->updateBattleReports(message.add(), message.mod(), message.del());
}

static void handle(msg::SCBattleReportUpdateRevenge& message)
{
    msg::DBattleReport* report = WorldModel::Instance()->getBattleReport(message.id());
    // A report that is not held is passed over, without an event.
    if (!report) return;
    report->set_canrevenge(message.canrevenge());
    ResponderManager::dispatch(Event::BattleReportsChanged);
}

static void handle(msg::SCBattleReportId& message)
{
    Deeds& deeds = MsgManager::Instance()->deeds();
    // The view is taken for every reply, awaited or not; once the player has turned away, no
    // replay is requested.
    if (deeds.isAwaited(deeds.takeView(MsgId::SCBattleReportId))) CustomMsgHelper::CSBattleReview(message.id(), {});
}

} // namespace varn

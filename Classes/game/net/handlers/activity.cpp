/*
 * Passes news of the boss on as events and keeps the daily quests in RewardModel. The three
 * liveness handlers store what has come first and call updateGiftReward last, so that it works on
 * the new state.
 */
#include "game/net/handlers/MsgHelper.h"

#include "game/core/event/ResponderManager.h"
#include "game/model/AchievementModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/RewardModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <msgCpp.pb.h>

namespace varn {

#define LIST "game/net/handlers/activity.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCBossEnterSceneInfo&) { ResponderManager::dispatch(Event::BossSceneEntered); }
static void handle(msg::SCBossInfoChange& message) { ResponderManager::dispatch(Event::BossHitPoints, message.lefthppercent()); }

// ---- Daily quests

static void handle(msg::SCLivenessList& message)
{
    RewardModel::Instance()->saveLivenessInfo(message);
    RewardModel::Instance()->updateGiftReward();
}

static void handle(msg::SCLiveness& message)
{
    RewardModel::Instance()->updateLiveness(message.quest());
    RewardModel::Instance()->updateGiftReward();
}

static void handle(msg::SCReceiveLivenessReward& message)
{
    RewardModel::Instance()->setLivenessReceived(message.receivedrewarditems());
    // Receivers already find the new rewards in the model, but updateGiftReward has not run for
    // them yet.
    ResponderManager::dispatch(Event::LivenessRewardsChanged);
    RewardModel::Instance()->updateGiftReward();
}

} // namespace varn

/*
 * Keeps the latest state the server sent for activities, gifts and daily quests, and tells
 * listeners through ResponderManager when it changes. A save method stores the message first and
 * dispatches after, so a listener that calls a getter from the event reads the new state. Lists
 * that arrive whole replace what was kept, while single updates write one record under its key.
 * Getters that return records give pointers into the kept ones, which the model goes on owning.
 * The binding at the end opens a few of these methods to scripts.
 */
#include "game/model/RewardModel.h"

#include "engine/script/Binder.h"
#include "game/config/ConfLivenessReward.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/GameFunction.h"
#include "game/model/ModelEvents.h"
#include "game/model/ScriptRecords.h"

#include <activities.pb.h>
#include <activity_shops.pb.h>
#include <tasks.pb.h>

#include <algorithm>

namespace varn {

namespace {

// Shared path of the gift messages. The message has to be kept before the event goes out, or
// listeners would read the previous one through the getters.
template <class Message, class EventOfIt>
void announce(std::shared_ptr<Message>& kept, const Message& message, const EventOfIt& event)
{
    keep(kept, message);
    ResponderManager::dispatch(event);
}

// Goal cannot be deduced and is named by the caller; Message follows from the argument. A message
// that has not come yet gives an empty list, so callers need no null check. The pointers lead into
// the kept message and own nothing.
template <class Goal, class Message>
std::vector<const Goal*> goalsOf(const std::shared_ptr<Message>& message)
{
    std::vector<const Goal*> goals;
    if (message)
        for (const Goal& goal : message->activitygoals()) goals.push_back(&goal);
    return goals;
}

} // namespace

// Defined here, where the pb headers give the full message types.
RewardModel::RewardModel() = default;
RewardModel::~RewardModel() = default;

void RewardModel::saveActivityList(const msg::SCActivityList& list)
{
    // Replaces the whole map, keyed by sn. The rule for entries with the same sn is Keep::Last,
    // where the daily quests use Keep::First.
    replaceAll(m_activities, list.activities(), &msg::DActivityListInfo::sn, Keep::Last);
    ResponderManager::dispatch(Event::ActivitiesChanged);
}

void RewardModel::updateActivityInfo(const msg::SCActivityListUpdate& update)
{
    put(m_activities, update.activity().sn(), update.activity());
    ResponderManager::dispatch(Event::ActivitiesChanged);
}

std::vector<const msg::DActivityListInfo*> RewardModel::getActivityInlineList() const
{
    std::vector<const msg::DActivityListInfo*> list;
    for (const auto& [sn, activity] : m_activities)
        if (activity->showinlist()) list.push_back(activity.get());
    return list;
}

void RewardModel::saveActivityGroupTypes(const msg::SCActivityGroupTypes& message)
{
    m_groupTypes.assign(message.groups().begin(), message.groups().end());
    m_hasGroupTypes = true;
    ResponderManager::dispatch(Event::ActivityGroupsChanged);
}

void RewardModel::changeActivityGroupType(const msg::SCActivityGroupStatus& status)
{
    // Any status other than these two changes nothing.
    enum { Opened = 1, Closed = 2 };
    // A change makes sense only on top of a full list, so one that comes before
    // saveActivityGroupTypes is dropped.
    if (!m_hasGroupTypes) return;
    const bool listed = std::find(m_groupTypes.begin(), m_groupTypes.end(), status.grouptype()) != m_groupTypes.end();
    // Opening is harmless to repeat: with {3, 5} kept, opening 5 leaves the list as it is, opening
    // 7 gives {3, 5, 7}, and closing 5 then gives {3, 7}.
    if (status.status() == Opened && !listed) m_groupTypes.push_back(status.grouptype());
    if (status.status() == Closed) std::erase(m_groupTypes, status.grouptype());
}

void RewardModel::setOnlineGiftReward(const msg::SCOnlineBoxInfo& message)
{
    keep(m_onlineBox, message);
    // The server tells seconds and RunningTime is given milliseconds. Widening before the product
    // matters: from 2,147,484 seconds on, it would no longer fit in 32 bits.
    m_onlineBoxTime = RunningTime(int64_t{message.lefttime()} * 1000);
}

int32_t RewardModel::getOnlineGiftSeconds() const
{
    const int32_t told = m_onlineBox ? m_onlineBox->lefttime() : 0;
    // A positive time counts down from the moment the message came, cut to whole seconds, so
    // 59,500 ms gives 59. Zero and negative values are states rather than times and are passed on
    // as told.
    return told > 0 ? static_cast<int32_t>(m_onlineBoxTime.shown() / 1000) : told;
}

void RewardModel::saveFirstRechargeInfo(const msg::SCFirstPayInfo& message) { announce(m_firstPay, message, Event::FirstPayChanged); }
void RewardModel::saveCumulativeConsumeInfo(const msg::SCCumulativeConsumeInfo& message)
{
    announce(m_cumulativeConsume, message, Event::CumulativeConsumeChanged);
}
void RewardModel::saveTreasureBoxInfo(const msg::SCTreasureBoxInfo& message)
{
    announce(m_treasureBox, message, Event::TreasureBoxChanged);
}
void RewardModel::saveMedalUpInfo(const msg::SCMedalUpGiftInfo& message) { announce(m_medalUp, message, Event::MedalGiftChanged); }
void RewardModel::saveNewCumulativeRechargeInfo(const msg::SCNewCumulativeRechargeInfo& message)
{
    announce(m_cumulativeRecharge, message, Event::CumulativeRechargeChanged);
}

std::vector<const msg::DTreasureBoxInfo*> RewardModel::getTreasureBoxInfo() const { return goalsOf<msg::DTreasureBoxInfo>(m_treasureBox); }
std::vector<const msg::DActivityGoalInfo*> RewardModel::getMedalUpInfo() const { return goalsOf<msg::DActivityGoalInfo>(m_medalUp); }
std::vector<const msg::DActivityGoalInfo*> RewardModel::getNewCumulativeRechargeInfoVec() const
{
    return goalsOf<msg::DActivityGoalInfo>(m_cumulativeRecharge);
}

void RewardModel::saveBoxShow(const msg::SCTreasureBoxShow& message)
{
    m_boxShow.assign(message.itemsn().begin(), message.itemsn().end());
    ResponderManager::dispatch(Event::TreasureBoxShown);
}

void RewardModel::savePaymentGiftInfo(const msg::SCPaymentGiftInfo& message)
{
    m_paymentGiftImages.assign(message.giftimage().begin(), message.giftimage().end());
    // Kept as the number told; unlike the time of the online box it does not count down here.
    m_paymentGiftLeftTime = message.lefttime();
    ResponderManager::dispatch(Event::PaymentGiftChanged);
}

void RewardModel::saveLivenessInfo(const msg::SCLivenessList& list)
{
    replaceAll(m_livenessQuests, list.quests(), &msg::DLiveness::id, Keep::First);
    // Quests, taken rewards and points are all stored before the one event, so listeners never see
    // new quests beside old points.
    setLivenessReceived(list.receivedrewarditems());
    setLivenessAmount(list.amount());
    ResponderManager::dispatch(Event::LivenessChanged);
}

void RewardModel::updateLiveness(const msg::DLiveness& quest)
{
    put(m_livenessQuests, quest.id(), quest);
    ResponderManager::dispatch(Event::LivenessChanged);
}

void RewardModel::setLivenessReceived(const NumberList<int32_t>& rewards) { m_livenessReceived.assign(rewards.begin(), rewards.end()); }

// Some servers count on beyond the goal.
bool RewardModel::isFinished(const msg::DLiveness& quest) { return quest.currentamount() >= quest.totalamount(); }

bool RewardModel::isLivenessRewardWaiting() const
{
    // First source: a quest that has reached its goal and whose own reward is not yet taken.
    const bool finished =
        std::ranges::any_of(m_livenessQuests, [](const auto& entry) { return !entry.second->received() && isFinished(*entry.second); });
    // Second source: a row of the reward table whose points are reached and whose sn is not among
    // the taken ones. With 60 points, a row that needs 50 counts until its sn is in
    // m_livenessReceived; one that needs 80 does not.
    return finished || firstRow<ConfLivenessReward>([this](const ConfLivenessReward& row) {
               return row.needActivePoint <= m_LivenessAmount && std::ranges::count(m_livenessReceived, row.sn) == 0;
           });
}

void RewardModel::updateGiftReward() const
{
    if (GameFunction::isOpen(GameFunction::DailyTasks)) ResponderManager::dispatch(Event::DailyGiftOpen);
}

// Initialising this object is what registers the class with the scripts; nothing else uses its
// name. Methods that take a message go through OfBytes, since scripts hand over the bytes of a
// message and not a native one.
static const auto binding =
    engine::ScriptClass<RewardModel>("varnmodel", "varn.RewardModel")
        .constructor()
        .fn<&RewardModel::Instance>("Instance")
        .fn<&OfBytes<&RewardModel::saveActivityGroupTypes>::call>("saveActivityGroupTypes")
        .fn<&OfBytes<&RewardModel::changeActivityGroupType>::call>("changeActivityGroupType")
        .fn<&RewardModel::getSCActivityGroupTypes>("getSCActivityGroupTypes")
        .fn<&RewardModel::isActiveRed>("isActiveRed")
        .fn<&RewardModel::setActiveRed>("setActiveRed")
        .fn<&RewardModel::isActiveOpenRed>("isActiveOpenRed")
        .fn<&RewardModel::setActiveOpenRed>("setActiveOpenRed");

} // namespace varn

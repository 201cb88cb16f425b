// Activities, gifts and the daily quests, as the server last announced them.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/RunningTime.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <activities.fwd.h>
#include <activity_shops.fwd.h>
#include <tasks.fwd.h>

#include <string>

namespace varn {

// One shared store with three parts that do not depend on each other: activities, gifts and daily
// quests. Messages go in through the save, update and set methods, and the getters read what is
// kept without asking the server. Pointers and references they return lead into the members below,
// so read them at once rather than holding them past the next message.
class RewardModel : public Singleton<RewardModel> {
public:
    RewardModel();
    ~RewardModel() override;

    // ---- Activities
    void saveActivityList(const msg::SCActivityList& list);
    // Writes one activity under its sn and leaves the others as they are.
    void updateActivityInfo(const msg::SCActivityListUpdate& update);
    const msg::DActivityListInfo* getActivity(int32_t sn) const { return recordOf(m_activities, sn); }
    std::vector<const msg::DActivityListInfo*> getActivityInlineList() const;
    void saveActivityGroupTypes(const msg::SCActivityGroupTypes& message);
    void changeActivityGroupType(const msg::SCActivityGroupStatus& status);
    // Tells an empty list that the server sent from no list at all; getSCActivityGroupTypes is
    // empty in both cases.
    bool hasActivityGroupTypes() const { return m_hasGroupTypes; }
    const std::vector<int32_t>& getSCActivityGroupTypes() const { return m_groupTypes; }

    // ---- Gifts. Each keeps the whole message; null before the first.
    void setOnlineGiftReward(const msg::SCOnlineBoxInfo& message);
    // This and the next four store the message and then send an event of their own, while
    // setOnlineGiftReward sends none.
    void saveFirstRechargeInfo(const msg::SCFirstPayInfo& message);
    void saveCumulativeConsumeInfo(const msg::SCCumulativeConsumeInfo& message);
    void saveTreasureBoxInfo(const msg::SCTreasureBoxInfo& message);
    void saveMedalUpInfo(const msg::SCMedalUpGiftInfo& message);
    void saveNewCumulativeRechargeInfo(const msg::SCNewCumulativeRechargeInfo& message);
    void saveBoxShow(const msg::SCTreasureBoxShow& message);
    void savePaymentGiftInfo(const msg::SCPaymentGiftInfo& message);
    // The message as it came: its lefttime stays at the value first told. Use getOnlineGiftSeconds
    // for the time that runs.
    const msg::SCOnlineBoxInfo* getOnlineGiftReward() const { return m_onlineBox.get(); }
    // Until it is ready, which it is at 0; below that all of today's are taken.
    int32_t getOnlineGiftSeconds() const;
    const msg::SCFirstPayInfo* getFirstRechargeInfo() const { return m_firstPay.get(); }
    const msg::SCCumulativeConsumeInfo* getCumulativeConsumeInfo() const { return m_cumulativeConsume.get(); }
    std::vector<const msg::DTreasureBoxInfo*> getTreasureBoxInfo() const;
    std::vector<const msg::DActivityGoalInfo*> getMedalUpInfo() const;
    std::vector<const msg::DActivityGoalInfo*> getNewCumulativeRechargeInfoVec() const;
    const std::vector<int32_t>& getBoxShow() const { return m_boxShow; }
    const std::vector<std::string>& getPaymentGiftImages() const { return m_paymentGiftImages; }
    int32_t getPaymentGiftLeftTime() const { return m_paymentGiftLeftTime; }

    // ---- Daily quests
    void saveLivenessInfo(const msg::SCLivenessList& list);
    // Replaces the one quest with the same id; the points and the taken rewards stay as they were.
    void updateLiveness(const msg::DLiveness& quest);
    // Replaces the whole list and sends no event by itself; saveLivenessInfo sends one after
    // calling it.
    void setLivenessReceived(const NumberList<int32_t>& rewards);
    const RecordMap<int32_t, msg::DLiveness>& getLivenessQuests() const { return m_livenessQuests; }
    // Holds the sn of rows of ConfLivenessReward, not ids of quests.
    const std::vector<int32_t>& getLivenessReceived() const { return m_livenessReceived; }
    PROPERTY(int32_t, LivenessAmount, 0)
    // For a quest, or for the points that all of them brought.
    static bool isFinished(const msg::DLiveness& quest);
    // True for either kind of reward: that of a finished quest, or that of a row whose points are
    // reached.
    bool isLivenessRewardWaiting() const;
    // Tells the city when the headquarters is high enough for the daily gift.
    void updateGiftReward() const;

    // Red marks of the activity buttons.
    FLAG_PROPERTY(ActiveRed, true)
    FLAG_PROPERTY(ActiveOpenRed, true)

private:
    // Keyed by the sn of the activity.
    RecordMap<int32_t, msg::DActivityListInfo> m_activities;
    // Group types that are open now; changeActivityGroupType keeps one from being added twice.
    std::vector<int32_t> m_groupTypes;
    // Set by the first full list and not reset in this class; until then single changes are
    // ignored.
    bool m_hasGroupTypes = false;
    std::shared_ptr<msg::SCOnlineBoxInfo> m_onlineBox;
    // Belongs to m_onlineBox and is started anew with each message. It has meaning only when the
    // lefttime told there was positive.
    RunningTime m_onlineBoxTime;
    std::shared_ptr<msg::SCFirstPayInfo> m_firstPay;
    std::shared_ptr<msg::SCCumulativeConsumeInfo> m_cumulativeConsume;
    // The goals inside are handed out as pointers by getTreasureBoxInfo, so this message has to
    // live as long as they are read.
    std::shared_ptr<msg::SCTreasureBoxInfo> m_treasureBox;
    std::shared_ptr<msg::SCMedalUpGiftInfo> m_medalUp;
    std::shared_ptr<msg::SCNewCumulativeRechargeInfo> m_cumulativeRecharge;
    std::vector<int32_t> m_boxShow;
    std::vector<std::string> m_paymentGiftImages;
    // In the unit the server sent, with no conversion.
    int32_t m_paymentGiftLeftTime = 0;
    // Keyed by the id of the quest.
    RecordMap<int32_t, msg::DLiveness> m_livenessQuests;
    std::vector<int32_t> m_livenessReceived;
};

} // namespace varn

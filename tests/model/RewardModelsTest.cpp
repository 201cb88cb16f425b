// What the player may win and what he has won: activities, daily quests, achievements, buffs, rankings.
#include "engine/script/Binder.h"
#include "game/model/AchievementModel.h"
#include "game/model/BufferModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/RankModel.h"
#include "game/model/RewardModel.h"
#include "tests/support/MessageTest.h"

#include <activities.pb.h>
#include <activity_shops.pb.h>
#include <city.pb.h>
#include <rank.pb.h>
#include <tasks.pb.h>

using namespace varn;
using test::EventLog;

// Sends activity, quest, achievement, buff and ranking messages to the shared models, then checks
// which events went out and what the getters hold. An EventLog has to exist before the messages it
// should note, and take() hands over what was noted since the last take, in order. Several tests
// keep a pointer or reference from a getter while later messages arrive: the models are expected
// to write into the object already held, because screens keep such pointers too. Whether a message
// replaces, merges or is ignored differs by model, and the cases pin that down.
class RewardModelsTest : public test::MessageTest {
protected:
    using Ids = std::vector<int>;
    static RewardModel& rewards() { return *RewardModel::Instance(); }
};

TEST_F(RewardModelsTest, ActivitiesAndTheirGroupsOpenAndClose)
{
    EventLog events({Event::ActivitiesChanged});
    receive<msg::SCActivityList>(
        "activities { sn: 1 name: 'first' } activities { sn: 1 name: 'second' showInList: true } activities { sn: 2 }");
    // Of two entries with the same sn the later one wins. The pointer is kept on purpose: the
    // updates below must change this very object.
    const msg::DActivityListInfo* held = rewards().getActivity(1);
    EXPECT_EQ(held->name(), "second");
    EXPECT_EQ(rewards().getActivityInlineList(), std::vector{held});
    receive<msg::SCActivityListUpdate>("activity { sn: 1 name: 'third' }");
    EXPECT_EQ(held->name(), "third");
    // The update doesn't name showInList, so the activity leaves the inline list: an update
    // replaces the whole entry instead of merging into it.
    EXPECT_TRUE(rewards().getActivityInlineList().empty());
    receive<msg::SCActivityList>("activities { sn: 1 }");
    EXPECT_EQ(rewards().getActivity(2), nullptr);
    EXPECT_EQ(events.take().size(), 3u);

    receive<msg::SCActivityGroupStatus>("groupType: 4 status: 1");
    EXPECT_TRUE(rewards().getSCActivityGroupTypes().empty()) << "no groups are known yet";
    receive<msg::SCActivityGroupTypes>("groups: 4 groups: 5 groups: 4");
    // Status 1 appends a group unless it is already there, so 5 is not doubled and 6 is added.
    // Status 2 removes every copy, which takes out both 4s, and status 3 changes nothing.
    const struct {
        const char* status;
        Ids groups;
    } cases[] = {
        {"groupType: 5 status: 1", {4, 5, 4}},
        {"groupType: 6 status: 1", {4, 5, 4, 6}},
        {"groupType: 5 status: 3", {4, 5, 4, 6}},
        {"groupType: 4 status: 2", {5, 6}},
    };
    for (const auto& each : cases) {
        receive<msg::SCActivityGroupStatus>(each.status);
        EXPECT_EQ(rewards().getSCActivityGroupTypes(), each.groups) << each.status;
    }
    // Scripts hand over serialized messages. The raw string passes the backslashes on untouched,
    // and Lua turns them into bytes. The last lines show that the two red flags are separate:
    // clearing one leaves the other set.
    run(R"(
        local rewards = varn.RewardModel:Instance()
        rewards:saveActivityGroupTypes('\8\7')              -- groups: 7
        rewards:changeActivityGroupType('\8\9\16\1')        -- groupType: 9 status: 1
        assert(table.concat(rewards:getSCActivityGroupTypes(), ' ') == '7 9')
        rewards:setActiveRed(false)
        assert(not rewards:isActiveRed() and rewards:isActiveOpenRed())
    )");
}

TEST_F(RewardModelsTest, EachGiftIsAnnouncedUnderItsMessagesNumber)
{
    // Eight messages follow but only seven numbers are listed, so one message brings none of these
    // events. The same list is the expected order, so the messages can't be rearranged freely.
    const Ids all = {3708, 3711, 3713, 3716, 3717, 3720, 3721};
    EventLog events(all);
    EXPECT_TRUE(rewards().getMedalUpInfo().empty());
    receive<msg::SCOnlineBoxInfo>("leftTime: 60");
    receive<msg::SCFirstPayInfo>("activitySn: 1");
    receive<msg::SCCumulativeConsumeInfo>("activitySn: 2");
    receive<msg::SCTreasureBoxInfo>("activityGoals { boxPos: 3 }");
    receive<msg::SCTreasureBoxShow>("itemSn: 1 itemSn: 2");
    receive<msg::SCPaymentGiftInfo>("giftImage: 'a' leftTime: 4");
    receive<msg::SCMedalUpGiftInfo>("activityGoals { goalSn: 5 }");
    receive<msg::SCNewCumulativeRechargeInfo>("activityGoals { goalSn: 6 } activityGoals { goalSn: 7 }");
    EXPECT_EQ(events.take(), all);
    EXPECT_EQ(rewards().getTreasureBoxInfo().at(0)->boxpos(), 3);
    EXPECT_EQ(rewards().getMedalUpInfo().at(0)->goalsn(), 5);
    EXPECT_EQ(rewards().getNewCumulativeRechargeInfoVec().at(1)->goalsn(), 7);

    // The main screen holds these while the next ones come, one of them without an event.
    const msg::SCOnlineBoxInfo* box = rewards().getOnlineGiftReward();
    const msg::SCFirstPayInfo* firstPay = rewards().getFirstRechargeInfo();
    receive<msg::SCOnlineBoxInfo>("leftTime: 30");
    receive<msg::SCFirstPayInfo>("activitySn: 8");
    receive<msg::SCTreasureBoxShow>("itemSn: 9");
    EXPECT_EQ(box->lefttime(), 30);
    EXPECT_EQ(firstPay->activitysn(), 8);
    // A new box list takes the place of the old one; 1 and 2 are gone.
    EXPECT_EQ(rewards().getBoxShow(), Ids{9});
}

TEST_F(RewardModelsTest, DailyQuestsOpenTheGiftFromItsLevelOn)
{
    // The gift needs level 2, and the level comes from the row of the building of type 1, not from
    // the player's record. Row 11 gives level 1, so the first list opens nothing; row 12 gives
    // level 2, and the next quest message announces the gift.
    tables(
        "ConfGameFunc = { { sn = 9001, level = 2 } }, ConfBuilding = { { sn = 11, buildingType1 = 1, level = 1 }, { sn = 12, buildingType1 = 1, level = 2 } }");
    receive<msg::SCCommonBuilding>("building { id: 1 confId: 11 type: 1 }");
    EventLog events({Event::LivenessChanged, Event::DailyGiftOpen});
    receive<msg::SCLivenessList>(
        "amount: 5 receivedRewardItems: 1 quests { id: 1 currentAmount: 1 } quests { id: 1 currentAmount: 2 } quests { id: 2 }");
    EXPECT_EQ(events.take(), Ids{Event::LivenessChanged});
    const auto& quests = rewards().getLivenessQuests();
    // Within one list the first entry of a quest id holds, while a later SCLiveness replaces it.
    EXPECT_EQ(quests.at(1)->currentamount(), 1);
    EXPECT_EQ(rewards().getLivenessAmount(), 5);

    receive<msg::SCCommonBuilding>("building { id: 1 confId: 12 type: 1 }");
    receive<msg::SCLiveness>("quest { id: 1 currentAmount: 3 }");
    EXPECT_EQ(events.take(), (Ids{Event::LivenessChanged, Event::DailyGiftOpen}));
    EXPECT_EQ(quests.at(1)->currentamount(), 3);
    receive<msg::SCReceiveLivenessReward>("receivedRewardItems: 2");
    EXPECT_EQ(rewards().getLivenessReceived(), Ids{2});
    receive<msg::SCLivenessList>("quests { id: 2 }");
    EXPECT_FALSE(quests.contains(1));
    EXPECT_TRUE(rewards().getLivenessReceived().empty());

    tables("ConfLivenessReward = { { sn = 1, needActivePoint = 5 }, { sn = 2, needActivePoint = 10 } }");
    // A reward waits if a quest is complete and not received, or if the amount reaches a box not
    // yet taken. The boxes need 5 and 10: amount 5 opens the first, while 9 with the first one
    // taken is still short of the second. Each list replaces the one before, so the cases don't
    // depend on each other.
    const std::pair<const char*, bool> cases[] = {
        {"amount: 4 quests { id: 1 currentAmount: 2 totalAmount: 3 }", false},
        {"amount: 4 quests { id: 1 currentAmount: 3 totalAmount: 3 }", true},
        {"amount: 4 quests { id: 1 currentAmount: 3 totalAmount: 3 received: true }", false},
        {"amount: 5", true},
        {"amount: 9 receivedRewardItems: 1", false},
    };
    for (const auto& [list, waits] : cases) {
        receive<msg::SCLivenessList>(list);
        EXPECT_EQ(rewards().isLivenessRewardWaiting(), waits) << list;
    }
}

TEST_F(RewardModelsTest, AchievementsTellWhatIsNewAndWhatCanBeClaimed)
{
    AchievementModel& model = *AchievementModel::Instance();
    const char* twice = "Achievements { confId: 1 currentNum: 1 } Achievements { confId: 1 currentNum: 2 }";
    receive<msg::SCAchievementList>(twice);
    const msg::DAchievement* first = model.getItem(1);
    // In an empty model the first of two equal ids holds, the opposite of what a filled model does
    // below.
    EXPECT_EQ(first->currentnum(), 1);
    receive<msg::SCAchievementList>(twice);
    EXPECT_EQ(first->currentnum(), 2) << "in a filled model the last one holds";
    receive<msg::SCAchievementList>("Achievements { confId: 2 }");
    // The list that names only 2 leaves 1 in place, so this message adds and updates but doesn't
    // remove.
    EXPECT_EQ(model.getItems().size(), 2u);

    EventLog events({Event::AchievementsChanged, Event::AchievementClaimable, Event::AchievementsAdded});
    // The cases build on each other and must stay in this order. An entry is claimable when it is
    // held with received set and achieved not set: 2 becomes so and stops with its deletion, 1 is
    // already achieved, and 9 isn't held at all, since a mod doesn't create entries. Only added
    // entries of grade 0 are announced as new; a message with additions replaces the fresh list,
    // one without leaves it as it was, so 3 survives the deletion.
    const struct {
        const char* change;
        Ids events;
        Ids fresh;
        bool claimable;
    } cases[] = {
        {"mod { confId: 9 received: true }", {161107}, {}, false},
        {"mod { confId: 1 received: true achieved: true }", {161107}, {}, false},
        {"mod { confId: 2 received: true } add { confId: 3 grade: 0 }", {161107, 161110, 161109}, {3}, true},
        {"del: 2", {161107}, {3}, false},
        {"add { confId: 1 grade: 0 received: true }", {161107, 161109}, {1}, false}, // announced, but the held one stays
        {"add { confId: 4 grade: 2 }", {161107}, {}, false},
    };
    for (const auto& each : cases) {
        receive<msg::SCAchievementChange>(each.change);
        EXPECT_EQ(events.take(), each.events) << each.change;
        EXPECT_EQ(model.getNewAchievements(), each.fresh) << each.change;
        EXPECT_EQ(model.haveCanRecieve(), each.claimable) << each.change;
    }
    EXPECT_TRUE(model.getItem(4) && !model.getItem(9));
}

TEST_F(RewardModelsTest, BuffsAddUpByClassAndEffect)
{
    const BufferModel& buffs = *BufferModel::Instance();
    EventLog events({Event::BuildingBuffsChanged, Event::BuffInfosChanged});
    receive<msg::SCBuildingBuff>("buffs { buildingId: 1 buffId: 7 leftTime: 5 } buffs { buildingId: 2 buffId: 7 leftTime: 5 }");
    // A leftTime of 0 ends the buff of building 2, and -1 doesn't count as a running one for
    // building 3.
    receive<msg::SCBuildingBuff>("buffs { buildingId: 2 leftTime: 0 } buffs { buildingId: 3 buffId: 8 leftTime: -1 }");
    EXPECT_TRUE(buffs.isHaveBuffer(1) && !buffs.isHaveBuffer(2) && !buffs.isHaveBuffer(3));
    pass(60);
    EXPECT_FALSE(buffs.isHaveBuffer(1)) << "it ends without a word of the server";
    EXPECT_EQ(logged("buff change::BuildingId:3, ItemSn:8, leftTime:-1"), 1);

    receive<msg::SCBuffInfo>("buffs { buffClass: 1 buffEffectType: 2001 addValue: 99 }");
    receive<msg::SCBuffInfo>(
        "buffs { buffClass: 1 buffEffectType: 1001 addValue: 2 addPercentage: 2147483647 } buffs { buffClass: 1 buffEffectType: 1001 addValue: 3 addPercentage: 1 }"
        "buffs { buffClass: 2 buffEffectType: 1001 addValue: 50 }");
    // Only equal class and effect are summed: 2 + 3 = 5, without the 50 of class 2. The
    // percentages would pass 32 bits by one and stop at 2147483647. Effect 2001 is gone, because
    // each message replaces the buffs before it.
    EXPECT_EQ(buffs.getBuffInfoByType(1, 1001).ShortDebugString(), "buffEffectType: 1001 addValue: 5 addPercentage: 2147483647");
    EXPECT_EQ(buffs.getBuffInfoByType(1, 2001).addvalue(), 0);
    EXPECT_EQ(events.take(), (Ids{200038, 200038, 200038, 4701, 4701}));
}

TEST_F(RewardModelsTest, ThePlayerFindsHisPlaceInTheRankings)
{
    RankModel& ranks = *RankModel::Instance();
    // The own place is found by the id in the player's record, so the id must be set first. Places
    // count from 1, and -1 means not listed.
    PlayerModel::Instance()->getMutableHuman().set_id(7);
    EXPECT_EQ(ranks.getSelfLevelRank(), -1);
    receive<msg::SCPlayerRank>("players { id: 7 } players { id: 8 }");
    receive<msg::SCPlayerLevelRank>("players { id: 9 } players { id: 8 } players { id: 7 }");
    receive<msg::SCPlayerGlamourRank>("leagueMembers { id: 8 } leagueMembers { id: 7 }");
    receive<msg::SCLeagueRank>("leagues { id: 71 } leagues { id: 70 }");
    EXPECT_EQ(ranks.getSelfLevelRank(), 3);
    EXPECT_EQ(ranks.getSelfWorshipRank(), 2);
    EXPECT_EQ(ranks.getLeagueDatas().at(1)->id(), 70);

    // This has to be a copy: the next message empties the list, and a reference into it would
    // dangle. The copy keeps the player's data alive by itself.
    const RankData shown = ranks.getDatas().at(1);
    receive<msg::SCPlayerRank>("");
    receive<msg::SCPlayerGlamourRank>("leagueMembers { id: 8 }");
    EXPECT_TRUE(ranks.getDatas().empty());
    EXPECT_EQ(ranks.getSelfWorshipRank(), -1);
    EXPECT_EQ(std::pair(shown.rank, shown.player->id()), std::pair(2, int64_t{8})) << "a cell outlives its list";
}

// The player's league: members, messages, calls for help, recommended leagues, orders.
#include "tests/support/WatchedScreens.h"
#include "game/model/CommandModel.h"
#include "game/model/GuildModel.h"
#include "game/model/GuildWarModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/Types.h"
#include "game/net/handlers/HandlerEvents.h"
#include "tests/support/MessageTest.h"
#include "game/model/city/CityView.h"

#include <league.pb.h>
#include <league_battle.pb.h>
#include <orders.fwd.h>
#include <orders.pb.h>
#include <session.pb.h>
#include <shared.pb.h>
#include <world.pb.h>

using namespace varn;
using test::EventLog;

// Feeds league, help, search and order messages to the guild and command models and checks the
// records they hold, the events they raise and the notices they show. The player has id 7 and
// league 70, and many results depend on that: his own calls for help do not count, and his own
// league comes first in a list. Models keep their state through a test, so messages and table rows
// build on those before them and cannot be reordered freely. EventLog::take() hands over the
// events since the last take.
class LeagueTest : public test::MessageTest {
protected:
    static constexpr int64_t kSelf = 7, kLeague = 70;

    void SetUp() override
    {
        MessageTest::SetUp();
        // Keeps the text and drops the colour, so a test can compare what the player was told.
        screens.onShowNotice = [this](const std::string& text, engine::Color3B) { notices.push_back(text); };
        setRole(0);
    }
    // Writes straight into the player's record instead of sending a message, so a test can change
    // the role halfway through. Id and league are set again each time to the same values.
    static void setRole(GuildJob role)
    {
        msg::DHuman& human = PlayerModel::Instance()->getMutableHuman();
        human.set_id(kSelf);
        human.set_unionid(kLeague);
        human.set_unionrole(role);
    }
    static GuildModel& guild() { return *GuildModel::Instance(); }

    // Declared before screens so that it is destroyed after the callback that pushes into it.
    std::vector<std::string> notices;

    test::WatchedScreens screens;
};

TEST_F(LeagueTest, ChangesReachTheHeldRecords)
{
    using Ids = std::vector<int>;
    setRole(2);
    EventLog events({Event::OwnLeagueChanged, Event::LeagueMembersChanged, Event::LeagueMessagesChanged, Event::LeagueSignInChanged,
                     Event::LeagueWorshipChanged, Event::LeagueMemberOnlineChanged});
    // A change names the right league but is still ignored, since there is no record yet that it
    // could change.
    receive<msg::SCLeagueInfoChange>("leagueInfo { id: 70 name: 'A' } sign { hasSign: true }");
    EXPECT_TRUE(events.take().empty()) << "nothing is known yet";
    receive<msg::SCInitLeagueInfo>(
        "leagueInfo { id: 70 name: 'Old' memberTotalAmount: 30 } leagueMembersInfo { id: 7 name: 'Ann' level: 3 role: 2 } leagueMembersInfo { id: 8 name: 'Bob' }"
        "messages { id: 1 type: 1 } sign { selfSignAmount: 1 signRewardRecord: 5 }");
    EXPECT_EQ(events.take(), (Ids{Event::LeagueMessagesChanged, Event::LeagueMessagesChanged, Event::OwnLeagueChanged}));
    EXPECT_EQ(guild().getGuildMaxMemberNum(), 30);
    // Ann is the one member with role 2; Bob's role is left out of the message.
    EXPECT_EQ(guild().getGuildfuPostNum(2), 1);

    // Held through all the changes below to show that records are changed in place and not made
    // anew.
    const msg::DLeagueMember* ann = guild().getGuildMemberById(7);
    // The rows run in order on one league. An empty list of events means that the change is
    // ignored: the first row carries nothing but memberTotalAmount, which a change does not take
    // over, and the second names a different league. A row that touches several members still
    // raises a single event.
    const struct {
        const char* change;
        Ids events;
    } cases[] = {
        {"leagueInfo { id: 70 memberTotalAmount: 99 }", {}},
        {"leagueInfo { id: 71 name: 'Other' }", {}},
        {"leagueInfo { id: 70 name: 'New' powerValue: 4 }", {Event::OwnLeagueChanged}},
        {"addMembers { id: 7 name: 'Impostor' } delMembers: 8 delMembers: 9", {Event::LeagueMembersChanged}},
        {"modMembers { id: 7 level: 4 contribution: 5 } modMembers { id: 9 level: 1 }", {Event::LeagueMembersChanged}},
        {"addMsg { id: 2 type: 1 } addMsg { id: 1 type: 3 }", {Event::LeagueMessagesChanged}},
        {"delMsg: 1", {Event::LeagueMessagesChanged}},
        {"sign { selfSignAmount: 2 signRewardRecord: 6 }", {Event::LeagueSignInChanged}},
    };
    for (const auto& each : cases) {
        receive<msg::SCLeagueInfoChange>(each.change);
        EXPECT_EQ(events.take(), each.events) << each.change;
    }
    // memberTotalAmount is still 30 despite the 99 sent, and powerValue is not in the record
    // either: of these fields a change takes over the name alone.
    EXPECT_EQ(guild().getMyGuildInfo()->ShortDebugString(), "id: 70 name: \"New\" memberTotalAmount: 30");
    EXPECT_EQ(guild().getGuildMemberById(7), ann);
    // 'Impostor' did not overwrite Ann, since adding a known id leaves the record as it is. Of the
    // later modification the level arrived, but not the contribution.
    EXPECT_EQ(ann->ShortDebugString(), "id: 7 name: \"Ann\" level: 4 role: 2");
    // Bob was deleted. Number 9 was deleted and modified without being known, and neither made a
    // member of him.
    EXPECT_EQ(guild().getGuildMembers().size(), 1u);
    // Message 2 is left. Message 1 was sent a second time, yet one deletion was enough to be rid
    // of it.
    EXPECT_EQ(guild().getMsgInfos().size(), 1u);
    EXPECT_EQ(guild().getSignData()->selfsignamount(), 2);
    // The row with signRewardRecord 6 did change the sign amount, but without needRefreshRecord
    // the rewards stay as they were.
    EXPECT_EQ(guild().getSignRewards(), std::vector<int32_t>{5});
    // With needRefreshRecord the record is replaced, not extended: the result is {6}, not {5, 6}.
    receive<msg::SCLeagueInfoChange>("sign { needRefreshRecord: true signRewardRecord: 6 }");
    EXPECT_EQ(guild().getSignRewards(), std::vector<int32_t>{6});
    events.take();

    // Two updates, of which the second names member 9, who is not held. LeagueMemberOnlineChanged
    // is raised once, and the worship count stays at the 3 sent with the player's own id, although
    // the other message carries 4.
    receive<msg::SCLeagueMemberOnlineUpdate>("id: 7 online: true lastLoginTime: 5 worshipLeftCount: 3");
    receive<msg::SCLeagueMemberOnlineUpdate>("id: 9 online: true lastLoginTime: 5 worshipLeftCount: 4");
    EXPECT_EQ(events.take(), (Ids{Event::LeagueWorshipChanged, Event::LeagueMemberOnlineChanged, Event::LeagueWorshipChanged}));
    EXPECT_EQ(guild().getWorshipTimes(), 3);
    EXPECT_TRUE(ann->online());
}

TEST_F(LeagueTest, CallsForHelpCountUntilTheyAreAnswered)
{
    EventLog events({Event::LeagueHelpChanged});
    // Writes one call as message text. A helper of 0 leaves the field out, which makes it a call
    // the player has not yet answered.
    const auto call = [](int id, int64_t human, int64_t helper = 0) {
        return "{ id: " + std::to_string(id) + " humanId: " + std::to_string(human) +
               (helper ? " helpPersonId: " + std::to_string(helper) : "") + " }";
    };
    // An answer without calls is not news and raises nothing.
    receive<msg::SCGetLeagueEvent>("result: true");
    EXPECT_TRUE(events.take().empty());
    // Call 3 names the player as helper and is left out, so three of four are held. Call 1 is his
    // own and cannot be answered by him, which leaves 2 and 4 as helpable; that player 8 has
    // already helped with 4 does not matter.
    receive<msg::SCGetLeagueEvent>(
        "remainAmount: 9 events " + call(1, kSelf) + " events " + call(2, 8) + " events " + call(3, 8, kSelf) + " events " + call(4, 9, 8));
    EXPECT_EQ(guild().getEventCDData().size(), 3u);
    EXPECT_EQ(guild().getHelpableCount(), 2);
    EXPECT_EQ(guild().getHelpRemainAmount(), 9);
    // A new list replaces the old one. Call 2 is in it twice with different callers, and the
    // first, from 10, is kept.
    receive<msg::SCGetLeagueEvent>(
        "events " + call(1, kSelf) + " events " + call(2, 10) + " events " + call(2, 11) + " events " + call(4, 9, 8));
    EXPECT_EQ(guild().getEventCDData().at(1).event->humanid(), 10);

    // Starts from calls 1, 2 and 4. Call 5 is added and 4 is modified, and both stay held although
    // the player has helped with them, but they no longer count. Call 6 is unknown and a
    // modification does not add it; 1 is deleted. So 2, 4 and 5 are held, and 2 alone is helpable.
    receive<msg::SCLeagueEventInfoChange>("add " + call(5, 8, kSelf) + " mod " + call(4, 9, kSelf) + " mod " + call(6, 9) + " del: 1");
    EXPECT_EQ(guild().getEventCDData().size(), 3u);
    EXPECT_EQ(guild().getHelpableCount(), 1);
    guild().delEventCDData(2);
    // Deleting it again must do nothing and raise nothing. The four events are those of the two
    // lists, the change and the first deletion.
    guild().delEventCDData(2);
    EXPECT_FALSE(guild().hasHelpable());
    EXPECT_EQ(events.take().size(), 4u);

    // Two times are given and the shorter one ends the call: 2500 is still running after one
    // second and over after three, long before the 90000.
    receive<msg::SCLeagueEventInfoChange>("add { id: 8 humanId: 8 remainTime: 90000 buildingRemainTime: 2500 }");
    pass(1);
    EXPECT_TRUE(guild().hasHelpable());
    for (int i = 0; i < 2; ++i) pass(1);
    EXPECT_FALSE(guild().hasHelpable()) << "its time is over, and nobody says so";

    receive<msg::SCLeagueEventInfoChange>("add " + call(7, 8));
    // An update that names the same league must keep the calls; leaving it, with unionId 0 below,
    // clears them.
    receive<msg::SCHumanInfoChange>("human { unionId: 70 }");
    EXPECT_TRUE(guild().hasHelpable());
    guild().setHelpRemainAmount(4);
    receive<msg::SCHumanInfoChange>("human { unionId: 0 }");
    EXPECT_FALSE(guild().hasHelpable()) << "they ended with the league";
    EXPECT_EQ(guild().getHelpRemainAmount(), 4) << "how often the player may help did not";
}

TEST_F(LeagueTest, RecommendedLeaguesStartWithTheOwnAndTheNewest)
{
    texts("not_search_guild = 'none'");
    EXPECT_EQ(guild().getGuildMaxMemberNum(), 0) << "without a league";
    // Finding nothing shows the notice. The search after it finds a league and must not add a
    // second one.
    receive<msg::SCSearchLeague>("");
    EXPECT_EQ(notices, std::vector<std::string>{"none"});
    receive<msg::SCSearchLeague>("leagues { id: 1 }");
    EXPECT_EQ(guild().getGuildList().size(), 1u);
    EXPECT_EQ(notices.size(), 1u);

    // League 70 leads because it is the player's own, although its advertisement is the oldest.
    // Then come 73, created at 9, and 72, created at 5, and last 71, which has no advertisement.
    // League 72 is in both lists but appears once.
    receive<msg::SCPushLeague>(
        "leagueInfo { id: 71 } leagueInfo { id: 72 }"
        "advertises { league { id: 72 } createTime: 5 } advertises { league { id: 73 } createTime: 9 remainTime: 90000 } advertises { league { id: 70 } createTime: 1 remainTime: 2500 }");
    EXPECT_TRUE(guild().getGuildList().empty()) << "another search is over";
    std::vector<int64_t> ids;
    for (const auto& league : guild().getGuildListPush()) ids.push_back(league->id());
    EXPECT_EQ(ids, (std::vector<int64_t>{70, 73, 72, 71}));

    // The own advertisement has 2500 left, shown rounded up to a full second. After 0.4 s 2100
    // remain and show as 3000, after 2.4 s 100 remain and show as 1000, and from 2.8 s on it is 0.
    std::vector<int64_t> left;
    for (int frame = 0; frame < 9; ++frame) {
        pass(0.4);
        left.push_back(guild().getMyGuildRecommonedTime());
    }
    EXPECT_EQ(left, (std::vector<int64_t>{3000, 2000, 2000, 1000, 1000, 1000, 0, 0, 0}));
    // The time belongs to the league the player is in now. That of 73 has been running all along:
    // 90000 less the 3600 of nine frames is 86400, shown as 87000.
    receive<msg::SCHumanInfoChange>("human { unionId: 73 }");
    EXPECT_EQ(guild().getMyGuildRecommonedTime(), 87000) << "that of the new league";
}

// Who may do what with a member on the league-battle map.
TEST_F(LeagueTest, PermissionsDependOnOfficeSideAndBattle)
{
    // One letter stands for one permission, written in the order of this list, so the expected
    // strings have to keep that order.
    const auto allowed = [](const msg::DLeagueBattleMember* m) {
        std::string list;
        const std::pair<char, bool> rights[] = {
            {'m', guild().checkMail(m)},     {'t', guild().checkTagEdit(m)}, {'a', guild().checkAttack(m)},  {'h', guild().checkHead(m)},
            {'w', guild().checkWhiteBox(m)}, {'c', guild().checkCheck(m)},   {'e', guild().checkEnemyTag(m)}};
        for (const auto& [letter, may] : rights)
            if (may) list += letter;
        return list;
    };
    // Rows are best read in pairs. The first two differ in the state alone: going from -1 to 1
    // takes away m and h. Rows three and four differ in the role alone: 3 has four rights where 4
    // has none. For the enemy of the last two rows, shield and attack flag come with the loss of
    // a, w and c, while role 1 brings t.
    const struct {
        GuildJob role;
        int32_t state;
        const char* member;
        const char* allowed;
    } cases[] = {
        {0, -1, "id: 8 leagueId: 70 role: 1", "mhwc"},
        {0, 1, "id: 8 leagueId: 70 role: 1", "wc"},
        {3, 1, "id: 8 leagueId: 70 role: 1 isShield: true", "mhwc"},
        {4, 1, "id: 8 leagueId: 70 role: 1 isShield: true", ""},
        {4, 1, "id: 7 leagueId: 70 isShield: true", "c"},
        {1, 0, "id: 9 leagueId: 71 role: 1 hasMark: true", "twce"},
        {0, 1, "id: 9 leagueId: 71", "awc"},
        {1, 1, "id: 9 leagueId: 71 isShield: true isWereAttacked: true", "t"},
    };
    for (const auto& each : cases) {
        setRole(each.role);
        GuildWarModel::Instance()->saveBattleState(each.state, 0);
        const auto member = test::messageOf<msg::DLeagueBattleMember>(each.member);
        EXPECT_EQ(allowed(&member), each.allowed) << each.role << " " << each.state << " " << each.member;
    }
    // Without a member one right is left. The role 1 and the state 1 of the last row still hold
    // here.
    EXPECT_EQ(allowed(nullptr), "t");
}

// While an order is delivered a truck waits in the city.
TEST_F(LeagueTest, OrdersSendAndCallBackTrucks)
{
    // Stands in for the city and writes down the trucks it is told about. Nothing in this test
    // passes it on, so constructing it is enough to receive the calls.
    struct Yard : CollectorYard {
        void addCollector(const ResCollectorData& c) override
        {
            trucks.push_back("+" + std::to_string(c.slot) + " " + std::to_string(c.id) + " " + c.name);
        }
        // A removal must carry at least one amount, as at(0) throws on an empty list, and its item
        // is expected to be -1 throughout.
        void removeCollector(int32_t slot, const ResRemoveCollectorData& load, int32_t item, int32_t) override
        {
            EXPECT_EQ(item, -1);
            trucks.push_back("-" + std::to_string(slot) + " " + std::to_string(load.id) + " " + std::to_string(load.amounts.at(0).amount));
        }
        std::vector<std::string> trucks;
    } yard;
    std::vector<std::string>& trucks = yard.trucks;
    // Gives player 9 a name that a truck can show. Player 8 has no fortress here, so his truck
    // below has an empty name.
    receive<msg::SCFortress>("fortress { id: 1 type: 3 relation: 2 player { id: 9 name: 'Cid' } }");

    std::vector<int64_t> raised;
    // The log keeps event ids alone, so the callback saves the arguments, in the order in which
    // the two kinds of event arrive.
    EventLog events(
        {Event::OrdersChanged, Event::OrderChanged, Event::OrderRemoved, Event::OrderTimeChanged}, [&](int id, const EventArgs& args) {
            if (id == Event::OrderRemoved) raised.push_back(args.get(Event::OrderRemoved));
            if (id == Event::OrderTimeChanged) raised.push_back(std::get<1>(args.get(Event::OrderTimeChanged)));
        });
    // The rows follow an order through its life, with the resource type as the truck's slot.
    // Status 1 sends no truck, status 2 sends one, and the same update again does not send a
    // second. Once isTaked is set the truck leaves with the 50, so the later deletion has none to
    // remove. Order 2 has isExcuter set and gets no truck. Order 3 is deleted while its truck
    // waits, and the truck leaves with 0.
    const struct {
        const char* update;
        std::vector<std::string> trucks;
    } cases[] = {
        {"add { id: 1 targetHumanId: 9 status: 1 resourceType: 3 }", {}},
        {"mod { id: 1 targetHumanId: 9 status: 2 resourceType: 4 }", {"+4 1 Cid"}},
        {"mod { id: 1 targetHumanId: 9 status: 2 resourceType: 4 }", {}},
        {"mod { id: 1 targetHumanId: 9 status: 2 resourceType: 4 resourceAmount: 50 isTaked: true }", {"-4 1 50"}},
        {"del: 1", {}},
        {"add { id: 2 targetHumanId: 8 status: 2 resourceType: 5 isExcuter: true }", {}},
        {"add { id: 3 targetHumanId: 8 status: 2 resourceType: 5 }", {"+5 3 "}},
        {"del: 3", {"-5 3 0"}},
    };
    for (const auto& each : cases) {
        trucks.clear();
        receive<msg::SCCommandUpdate>(each.update);
        EXPECT_EQ(trucks, each.trucks) << each.update;
    }

    receive<msg::SCGetAllCommandInfo>(
        "publishInfo { type: 1 amount: 2 } commands { id: 1 targetHumanId: 8 leftTime: 999 } commands { id: 2 targetHumanId: 9 leftTime: 1000 }");
    EXPECT_EQ(CommandModel::Instance()->getPulishInfos().at(1)->amount(), 2);
    // Forgets what the rows and the full list raised, so that the update below is looked at alone.
    raised.clear();
    events.take();
    receive<msg::SCCommandUpdate>("mod { id: 2 targetHumanId: 9 leftTime: 2500 } del: 1 del: 2");
    EXPECT_EQ(raised, (std::vector<int64_t>{2, 8, 8, 9})) << "who is concerned hears it again with the next";
    // OrdersChanged closes the update, after the events about single orders. An update without
    // content, as below, does not raise it.
    EXPECT_EQ(events.take().back(), Event::OrdersChanged);
    receive<msg::SCCommandUpdate>("");
    EXPECT_TRUE(events.take().empty());
}

// One frame holds a hundred thousand of them, and each looks through those before it.
TEST_F(LeagueTest, TooManyOrdersAreRefused)
{
    // The ids all differ, so none can be dropped as a duplicate. Comparing each with those before
    // it would take about 200 million steps for 20,000 orders.
    msg::SCCommandUpdate update;
    for (int i = 0; i < 20'000; ++i) update.add_add()->set_id(i);
    // Handed to the registry as a ready message, without the detour through text.
    registry.doMsg(MsgId::SCCommandUpdate, update);
    const size_t held = CommandModel::Instance()->getCommands().size();
    // The exact limit is left open: it must leave room for at least a hundred orders and stop at a
    // thousand or earlier.
    EXPECT_TRUE(held >= 100 && held <= 1000) << held;
}

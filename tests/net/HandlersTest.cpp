// What handlers do beyond handing their message to a model: which events they raise and when, what they write into
// records themselves, which dialogs they open and what those send.
#include "engine/platform/Application.h"
#include "game/config/ModuleId.h"
#include "tests/support/WatchedScreens.h"
#include "game/core/base/TimeUtil.h"
#include "game/model/GuildModel.h"
#include "game/model/GuildWarModel.h"
#include "game/model/ItemModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/RankModel.h"
#include "game/model/RewardModel.h"
#include "game/model/SettingModel.h"
#include "game/model/ShopmallModel.h"
#include "game/model/WorldModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"
#include "game/net/handlers/MsgHelper.h"
#include "tests/net/Connected.h"
#include "tests/support/MessageTest.h"
#include "tests/support/ShownCity.h"

#include <battle_events.pb.h>
#include <battle_report.pb.h>
#include <city.pb.h>
#include <gifts.pb.h>
#include <monument.pb.h>
#include <payment.pb.h>
#include <session.pb.h>
#include <shop.pb.h>
#include <tasks.pb.h>
#include <tech.pb.h>

#include <set>

using namespace varn;
using test::EventLog;
using Ids = std::vector<int>;
using Lines = std::vector<std::string>;

// Stands in for the screens and notes what they are asked to show.
class HandlersTest : public test::MessageTest {
protected:
    // Replaces the screens' hooks with ones that write a line into shown, starting with the kind
    // of dialog. Tests compare these lines as a whole, so an extra dialog fails as well as a
    // missing one.
    void SetUp() override
    {
        MessageTest::SetUp();
        using Text = Screens::Text;
        using Callback = Screens::Callback;
        // The colour is told by its green part alone: white has some, red has none.
        screens.onShowNotice = [this](Text text, engine::Color3B color) { shown.push_back((color.g ? "white " : "red ") + text); };
        screens.onShowTipInfoModule = [this](Text title, Text text, Text button, Callback onClose) {
            shown.push_back("info " + title + "|" + text + "|" + button);
            // An info dialog has one button, so closing it counts as the player's consent and runs
            // what the handler wanted done.
            confirm = std::move(onClose);
        };
        // Title, text and both buttons are noted, the unnamed third text is not. Of the two
        // callbacks the one for yes is kept, so calling confirm() always means yes.
        screens.onShowTipAskModule = [this](Text title, Text text, Text, Text yes, Text no, Callback onYes, Callback) {
            shown.push_back("ask " + title + "|" + text + "|" + yes + "|" + no);
            confirm = std::move(onYes);
        };
        screens.onShowModule = [this](int module) {
            shown.push_back("module " + std::to_string(module));
            // The request is noted in any case, but the module counts as open only if canShow
            // allows it. A test can thus play a screen that refuses to open.
            if (canShow) modules.insert(module);
        };
        screens.onIsModuleShown = [this](int module) { return modules.contains(module); };
    }

    // For tables of messages of several classes.
    void arrive(int id, const std::string& text)
    {
        // messageOfId() gives a shared prototype, so a message of its own is made from it to be
        // filled. The id has to be a known one, since the result is used unchecked.
        const std::unique_ptr<google::protobuf::Message> message(messageOfId(id)->New());
        test::readText(text, *message);
        // Goes through the registry as bytes, the way a received frame does, so parsing is part of
        // what is tested. Partial serialization allows fields to be left out.
        registry.doMsg(id, message->SerializePartialAsString());
    }
    // Hands the lines over and leaves the list empty, so each call shows what has been noted since
    // the last.
    Lines said() { return std::exchange(shown, {}); }
    static MainCityModel& city() { return *MainCityModel::Instance(); }
    static PlayerModel& player() { return *PlayerModel::Instance(); }
    static WorldModel& world() { return *WorldModel::Instance(); }

    Lines shown;
    // What the last dialog wanted done on consent. Each new dialog overwrites it, so a test has to
    // call it before the next one opens.
    Screens::Callback confirm;
    // Modules that count as open. A test may insert one itself to play a screen that is already
    // there.
    std::set<int> modules;
    bool canShow = true;

    // Declared last and therefore destroyed first: its hooks hold this and write into the members
    // above, which must outlive them.
    test::WatchedScreens screens;
};

// The numbers are what scripts and screens listen to.
TEST_F(HandlersTest, EventsAndNoticesOfEachMessage)
{
    // One row for each arrival: the events it must raise, in order, and the lines it must show. A
    // row without lines expects that nothing is shown.
    const struct {
        int id;
        const char* message;
        Ids events;
        Lines shown{};
    } cases[] = {
        {MsgId::SCChangeNameAndPhoto, "result: true", {910001}},
        {MsgId::SCChangeNameAndPhoto, "result: false", {}},
        {MsgId::SCHumanGuide, "guideIds: '{}'", {910000}},
        {MsgId::SCHumanRole, "role: 2", {300001}},
        {MsgId::SCContactUs, "content: 'write to us'", {1163}},
        {MsgId::SCHumanKick, "code: 100 reason: 'unread'", {970611}},
        {MsgId::SCHumanKick, "code: 1 reason: 'elsewhere'", {}, {"red elsewhere"}},
        {MsgId::SCErrorNotice, "type: 1 content: 'no'", {}, {"info tip_title|no|confirm"}},
        {MsgId::SCErrorNotice, "type: 2 content: 'no'", {}, {"white no"}},
        {MsgId::SCLuaRunner, "name: 'x' message: 'hasRun = true'", {}},
        {MsgId::SCBossEnterSceneInfo, "", {6803}},
        {MsgId::SCBossInfoChange, "leftHPPercent: '12.5'", {970901}},
        {MsgId::SCClearChallengeCd, "challengeCdLeftTime: 0", {3812}},
        {MsgId::SCActivityGroupTypes, "groups: 1", {3726, 3726}},
        {MsgId::SCActivityGroupStatus, "groupType: 2 status: 1", {3741}},
        {MsgId::SCPlayerRank, "players { id: 1 }", {4202}},
        {MsgId::SCLeagueRank, "", {4203}},
        {MsgId::SCPlayerLevelRank, "players { id: 1 } players { id: 2 }", {4204}},
        {MsgId::SCPlayerGlamourRank, "", {4205}},
        {MsgId::SCLivenessList, "receivedRewardItems: 4 quests { id: 1 }", {6102}},
        {MsgId::SCLiveness, "quest { id: 1 currentAmount: 3 }", {6102}},
        {MsgId::SCLivenessAmount, "amount: 40", {6104}},
        {MsgId::SCReceiveLivenessReward, "", {6107}},
        {MsgId::SCInviteHuman, "result: true", {}, {"white guild_invate_tips"}},
        {MsgId::SCInviteHuman, "result: false", {}},
        {MsgId::SCImpeach, "result: true", {}, {"white tanhe_com"}},
        {MsgId::SCImpeach, "result: false", {}},
        {MsgId::SCApply, "result: 1", {}, {"white guild_apply_tips"}},
        {MsgId::SCApply, "result: 2", {}, {"white guild_in_tips"}},
        {MsgId::SCApply, "result: 3", {}},
        {MsgId::SCLeagueMemberOnlineStatus, "onlineCount: 3 allCount: 9", {5009}},
        {MsgId::SCHelpSpeedUpRemainAmount, "remainAmount: 4 remainTechAmount: 8", {5052}},
        {MsgId::SCRedPacketLeagueCanGrab, "", {6905}},
        {MsgId::SCLeagueBattleUpdateMap, "name: 'no map is held'", {}},
        {MsgId::SCLeagueBattleNotOpened, "leftTime: 5000", {}, {"module 179"}},
        {MsgId::SCLeagueBattleAttackFail, "", {5603}},
        {MsgId::SCLeagueBattleBattleReport, "id: 1", {5544}, {"module 175"}},
        {MsgId::SCMonthCardGet, "daypay: true", {2621}},
        {MsgId::SCMonthCardGet, "daypay: false", {}},
        {MsgId::SCRefreshArenaShop, "", {161111, 161108}},
        {MsgId::SCBuyArenaShopItem, "result: false", {}},
        {MsgId::SCWorldPlayerInfo, "id: 1", {210004}},
        {MsgId::SCStartWorldBattleResult, "success: true", {}},
        {MsgId::SCStartWorldBattleResult, "success: false", {210014}},
        {MsgId::SCCollectQueueInfo, "count: 1 totalCount: 2", {210015}},
        {MsgId::SCConquerQueueInfo, "count: 3 totalCount: 4", {210019}},
        {MsgId::SCPrepareEnterContestedFortress, "id: 17", {}},
        {MsgId::SCInvadeSuccess, "id: 5", {210032}},
        {MsgId::SCBuildingBonus, "monumentCrystalFreeRecastCount: 2 diamondRecastDiscountLeftTimes: 5", {}},
        {MsgId::SCMilitaryUpdateNew, "militaryTech { id: 1 }", {170022}},
        {MsgId::SCStageEnterEnd, "", {}},
        {MsgId::SCServerTime, "time: 1800000000000", {}},
        {MsgId::SCFightTransform, "", {1378}},
        {MsgId::SCFightTransformOver, "", {1379}},
        {MsgId::SCInsertUnit2Hero, "", {}},
        {MsgId::SCTriggerLineInfo, "", {}},
    };
    // Gathers the numbers to listen for: the ids of the messages, the events of every row and
    // 5510, which no row expects. An event raised by the wrong message is noticed this way, not
    // just a missing one.
    std::set<int> all{5510};
    for (const auto& each : cases) {
        all.insert(each.id);
        all.insert(each.events.begin(), each.events.end());
    }
    EventLog events({all.begin(), all.end()});
    // The rows run in order on the same models and some build on earlier ones: SCLivenessList
    // brings quest 1 before SCLiveness changes its amount.
    for (const auto& each : cases) {
        SCOPED_TRACE(messageOfId(each.id)->GetTypeName() + " " + each.message);
        arrive(each.id, each.message);
        // Order and number count: SCRefreshArenaShop raises 161111 before 161108, and
        // SCActivityGroupTypes raises 3726 twice. Taking empties the log for the next row.
        EXPECT_EQ(events.take(), each.events);
        EXPECT_EQ(said(), each.shown);
    }

    // What these messages have left in the models.
    run("assert(not hasRun, 'a script that nobody has approved has run')");
    EXPECT_EQ(player().getContactUs(), "write to us");
    EXPECT_TRUE(player().getEnterScene());
    EXPECT_EQ(TimeUtil::getCurTime(), 1'800'000'000'000);
    EXPECT_EQ(RankModel::Instance()->getDatas().size(), 1u);
    EXPECT_EQ(RankModel::Instance()->getPlayerLevelDatas().size(), 2u);
    const RewardModel& rewards = *RewardModel::Instance();
    // Group 1 came with the list of types; group 2 was added by the status message, which names a
    // group that was not in the list.
    EXPECT_EQ(rewards.getSCActivityGroupTypes(), (Ids{1, 2}));
    ASSERT_EQ(rewards.getLivenessQuests().size(), 1u);
    // The list brought the quest without an amount, and the 3 came with the later message about
    // that quest.
    EXPECT_EQ(rewards.getLivenessQuests().at(1)->currentamount(), 3);
    EXPECT_EQ(rewards.getLivenessAmount(), 40);
    // The quest list had brought a 4 here; after the empty SCReceiveLivenessReward nothing is left
    // of it.
    EXPECT_TRUE(rewards.getLivenessReceived().empty());
    const GuildModel& league = *GuildModel::Instance();
    // Comparing the numbers as one list shows them together if one is wrong. 3 and 9 come from the
    // online status, 4 from the remaining help.
    EXPECT_EQ((Ids{league.getOnlineCount(), league.getMemberCount(), league.getHelpRemainAmount()}), (Ids{3, 9, 4}));
    EXPECT_EQ((Ids{world().getQueueCount(), world().getQueueTotalCount(), world().getConquerCount(), world().getConquerTotalCount()}),
              (Ids{1, 2, 3, 4}));
    EXPECT_EQ(world().journey().nextFortress, 17);
    EXPECT_EQ((Ids{city().getFreeRecastCount(), city().getDiscountLeftTimes()}), (Ids{2, 5}));

    // No frame reaches these two, but a battle on the device does.
    msg::SCInsertUnit2Hero unit;
    msg::SCTriggerLineInfo line;
    // Called directly, these two raise their events, while their rows above raised none through
    // the registry. The log hears 1408 and 1410 because the ids of the table's messages are in it
    // too.
    MsgHelper::SCInsertUnit2Hero(&unit);
    MsgHelper::SCTriggerLineInfo(&line);
    EXPECT_EQ(events.take(), (Ids{1408, 1410}));
}

// Checks three things about SCHumanInfoChange: which fields reach the record, which bits tell the
// listeners of them, and which events are raised even if no bit is set.
TEST_F(HandlersTest, ThePlayersRecordTakesWhatMayChange)
{
    // Starts with a value that no row expects, so a mask that was never told can't pass.
    int mask = -1;
    EventLog events({1101, 110000, 1108}, [&](int id, const EventArgs& args) {
        // The mask is read while the event is raised. For SCInitData the listener looks into the
        // model instead, since the record must be filled by then.
        if (id == Event::PlayerDataChanged) mask = args.get(Event::PlayerDataChanged);
        if (id == Event::SCInitData) {
            EXPECT_EQ(player().getHuman().id(), 7) << "the models come first";
        }
    });
    receive<msg::SCInitData>("human { id: 7 expCur: 100 account: 'anna' nextCrystalCollectTime: 9000 } itemBag { itemId: 1 sn: 1 num: 2 }");
    // The first filling is not a change: 110000 is missing here, though each change below raises
    // it.
    EXPECT_EQ(events.take(), (Ids{1101, 1108}));
    EXPECT_EQ(GuildWarModel::Instance()->getStone(), 9000);

    // Each pair holds the fields sent and the bits expected. Two fields may share a bit, as both
    // diamonds do with 0x8, or add up, as gold and level do in 0x11. A field sent as zero still
    // counts as sent.
    const std::pair<const char*, int> changes[] = {
        {"diamond: 5", 0x8},
        {"chargeDiamond: 0", 0x8},
        {"gold: 5000000000 level: 2", 0x11},
        {"name: 'Anna'", 0},
        {"account: 'bert' guideIds: 3", 0},
        {"expCur: 130", 0x2},
        {"unionId: 0 leagueCurrency: 1", 0x10400000},
        {"nextCrystalCollectTime: 18000", 0x2000000},
    };
    for (const auto& [change, bits] : changes) {
        receive<msg::SCHumanInfoChange>("human { " + std::string(change) + " }");
        // Both events come even with an empty mask, so listeners must be ready for a change that
        // names no bit.
        EXPECT_EQ(events.take(), (Ids{110000, 1108})) << change;
        EXPECT_EQ(mask, bits) << change;
    }
    const msg::DHuman& human = player().getHuman();
    // Five thousand million doesn't fit into 32 bits, so the amount must stay 64 bits wide all the
    // way.
    EXPECT_EQ(human.gold(), 5'000'000'000);
    // The name was taken over although its mask was 0; the account sent as bert was ignored, and
    // so were the guide ids checked next.
    EXPECT_EQ(human.name() + " " + human.account(), "Anna anna");
    EXPECT_EQ(human.guideids_size(), 0);
    // The gain is the difference to the last known value: 130 - 100 = 30.
    EXPECT_EQ(player().getExpGain(), 30);
    EXPECT_EQ(GuildWarModel::Instance()->getStone(), 18000);
    // Without a human in it the message changes nothing, but 1108 is still raised.
    receive<msg::SCHumanInfoChange>("");
    EXPECT_EQ(events.take(), Ids{1108});

    // Its battle ends with the league, not with every word about it.
    arrive(MsgId::SCLeagueBattle, "");
    // The union was already 0 from the table above, so this is no change and the battle stays.
    // Going from 0 to 5 is one and ends it.
    receive<msg::SCHumanInfoChange>("human { unionId: 0 }");
    EXPECT_TRUE(GuildWarModel::Instance()->getLeagueBattle());
    receive<msg::SCHumanInfoChange>("human { unionId: 5 }");
    EXPECT_FALSE(GuildWarModel::Instance()->getLeagueBattle());
}

// A prompt's type decides which module's data keeps its count. The count is stored even if nobody
// is told of it.
TEST_F(HandlersTest, PromptsAreKeptAndToldToWhoShowsThem)
{
    std::tuple<int, int> told;
    EventLog events({970001}, [&](int, const EventArgs& args) { told = args.get(Event::ModulePrompted); });
    receive<msg::SCPrompt>("type: 5 count: 2");
    // Type 5 belongs to the main face, which isn't open here, so the count waits in the record
    // without an event.
    EXPECT_TRUE(events.take().empty());
    EXPECT_EQ(player().getGameDatas(ModuleId::MainFace)->m_mapDatas.at(5), 2);
    receive<msg::SCPrompt>("type: 13 count: 3");
    EXPECT_EQ(told, std::tuple(13, 3));
    EXPECT_EQ(player().getGameDatas(ModuleId::Arena)->m_mapDatas.at(13), 3);
    // With the main face open the same type is announced too, now with the new count of 4.
    modules.insert(ModuleId::MainFace);
    receive<msg::SCPrompt>("type: 5 count: 4");
    EXPECT_EQ(told, std::tuple(5, 4));
}

// Covers the three kinds of link: one that may be declined, one that is forced and one without an
// address. Nothing is opened before the dialog is confirmed.
TEST_F(HandlersTest, ALinkOpensWhenThePlayerSaysSo)
{
    // Nothing hands this object over: its mere existence makes it the application that is asked to
    // open links. It must therefore live until the last confirm().
    struct Host : engine::Application {
        bool onLaunch() override { return true; }
        void onBackground() override {}
        void onForeground() override {}
        bool openUrl(const std::string& url) override { return opened.push_back(url), true; }
        Lines opened;
    } host;
    receive<msg::SCOpenUrl>("title: 'News' force: false url: 'http://127.0.0.1/news'");
    EXPECT_TRUE(host.opened.empty());
    confirm();
    receive<msg::SCOpenUrl>("title: 'Update' force: true url: 'http://127.0.0.1/update'");
    confirm();
    // The dialog still appears, but confirming it must not pass an empty address on, so the list
    // of opened links ends with two.
    receive<msg::SCOpenUrl>("title: 'Nothing' force: true url: ''");
    confirm();
    // The title goes into the text of the dialog and the dialog's own title stays empty. A forced
    // link gets a dialog without a cancel button.
    EXPECT_EQ(said(), (Lines{"ask |News|ok|cancel", "info |Update|ok", "info |Nothing|ok"}));
    EXPECT_EQ(host.opened, (Lines{"http://127.0.0.1/news", "http://127.0.0.1/update"}));
}

// The alert says what is missing and for which function. On consent the function goes back in
// CSExchangeFunc with the numbers it needs, and the cases show how these follow from the alert.
TEST_F(HandlersTest, WhatCostTooMuchIsAskedForAgainAsTheAlertSays)
{
    std::vector<ResPair> offered;
    // Keeps the offer and the yes. The other callback and the flag play no part here.
    screens.onShowTipsTradeResModule = [&](const std::vector<ResPair>& missing, Screens::Callback yes, Screens::Callback, bool) {
        offered = missing;
        confirm = std::move(yes);
    };
    // The table names the types that this code answers itself. A type that isn't listed is left to
    // the scripts.
    tables("ConfConstants = { { sn = 1, field = 'SCAlertNotEnoughCurrencysCppTypes', value = '7,8,15,21' } }");
    const auto alert = [this](const std::string& type, const std::string& parameters) {
        // Cleared before each alert, so that a callback found afterwards can only come from this
        // one.
        confirm = nullptr;
        receive<msg::SCAlertNotEnoughCurrencys>(
            "currencys { key: 4 value: 70 } currencys { key: 3 value: 5000000000 } type: " + type + parameters);
    };
    alert("2", " params: 99");
    EXPECT_FALSE(confirm) << "that one is the scripts'";
    // Parameters mostly go back as they came. Type 8 adds a number of its own, so 101 and 1 become
    // 101, 1, 1, and type 21, which has none, sends a single 0.
    const struct {
        const char* type;
        const char* parameters;
        std::vector<int64_t> sent;
    } cases[] = {
        {"7", " params: 99 params: 5", {99, 5}},
        {"8", " params: 101 params: 1", {101, 1, 1}},
        {"15", " params: 4 params: 2", {4, 2}},
        {"21", "", {0}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.type);
        alert(each.type, each.parameters);
        // The offer keeps the order of the message. An amount of 5000000000 is too large for the
        // dialog's 32 bits and is cut to the largest value instead of wrapping round.
        EXPECT_EQ(offered, (std::vector<ResPair>{{4, 70}, {3, INT32_MAX}}));
        // The place is set between the alert and the yes. Types 8, 15 and 21 must not send this 5:
        // what counts is what the alert said.
        world().journey().setPlace(5);
        confirm();
        // Stops here if nothing was sent, because the next line reads the last request.
        ASSERT_EQ(sent(), Ids{MsgId::CSExchangeFunc});
        const auto request = lastRequest<msg::CSExchangeFunc>();
        EXPECT_EQ(std::to_string(request.functype()), each.type);
        EXPECT_EQ(std::vector<int64_t>(request.params().begin(), request.params().end()), each.sent);
    }
}

using HandlersInGameTest = test::Connected;

// The same alert in a running game with the real screens, where the player's setting decides
// between a dialog and paying at once.
TEST_F(HandlersInGameTest, WhatIsMissingIsOfferedInTheTradeDialog)
{
    enterGame();
    const auto alert = test::messageOf<msg::SCAlertNotEnoughCurrencys>("currencys { key: 3 value: 700 } diamond: 5 type: 6");
    SettingModel::Instance()->setConsumeConfirm(true);
    server.send(alert);
    // The message has to cross the connection before the dialog can open, so the check steps the
    // game until it does.
    EXPECT_TRUE(stepUntil([] { return Screens::get().isModuleShown(ModuleId::TradeResDialog); }));

    // A player who wants no such questions pays at once.
    SettingModel::Instance()->setConsumeConfirm(false);
    const auto exchanges = [this] { return std::ranges::count(requests, MsgId::CSExchangeFunc, &Request::id); };
    // Opening the dialog must not have sent anything yet; otherwise the count of one below would
    // prove nothing about the second alert.
    EXPECT_EQ(exchanges(), 0);
    server.send(alert);
    EXPECT_TRUE(stepUntil([&] { return exchanges() == 1; }));
}

// These two messages carry little themselves and make the client ask for the rest, without a
// dialog in between.
TEST_F(HandlersTest, TwoMessagesAreAnsweredAtOnce)
{
    config.appId = "the app";
    config.sdkChannelId = "12";
    receive<msg::SCMonthCardPanelRefresh>("");
    ASSERT_EQ(sent(), Ids{MsgId::CSMonthCardPanel});
    // The channel is a text in the configuration and a number in the request. The locale isn't set
    // by this test, so it is what the configuration already holds.
    EXPECT_EQ(lastRequest<msg::CSMonthCardPanel>().ShortDebugString(), R"(appId: "the app" platformId: 12 localeId: "localId")");
    // The id is 2^53 + 1, the first whole number that a double can't hold. On a way through one it
    // would come out as ...992.
    receive<msg::SCBattleReportId>("id: 9007199254740993");
    ASSERT_EQ(sent(), Ids{MsgId::CSGetBattleReportView});
    EXPECT_EQ(lastRequest<msg::CSGetBattleReportView>().battleid(), 9007199254740993);
}

// Events and screens write into the same list, since their order among each other is what counts:
// first the event 6008, then the panel, then the delivery.
TEST_F(HandlersTest, ThePanelOfASentPresentIsShownBeforeItIsTold)
{
    EventLog delivered({Event::PresentDelivered},
                       [this](int, const EventArgs& args) { shown.push_back("to " + args.get(Event::PresentDelivered)->targetname()); });
    EventLog events({6008}, [this](int, const EventArgs&) { shown.push_back("event"); });
    // The delivery is told whether or not the panel could open, so both rounds leave the same
    // three lines.
    for (const bool possible : {false, true}) {
        canShow = possible;
        receive<msg::SCSendPresent>("result: true targetName: 'Bert'");
    }
    EXPECT_EQ(said(), (Lines{"event", "module 169", "to Bert", "event", "module 169", "to Bert"}));
    receive<msg::SCSendPresent>("result: false targetName: 'Bert'");
    EXPECT_EQ(said(), Lines{"event"}) << "nothing was sent";
}

// Listeners must see the journey as it was before the message. The flags are set so that both have
// to change, and they are looked at during the event and again after it.
TEST_F(HandlersTest, AFocusedFortressIsToldBeforeTheWayBackIsNoted)
{
    world().journey().isWon = true;
    EventLog events({210031}, [](int, const EventArgs& args) {
        EXPECT_EQ(args.get(Event::FortressFocused), 12);
        EXPECT_TRUE(!world().journey().isUnderWay && world().journey().isWon);
    });
    arrive(MsgId::SCFocusFortress, "fortressId: 12");
    // Proves that the listener has run at all; without it the expectations inside would be skipped
    // unnoticed.
    EXPECT_EQ(events.take(), Ids{210031});
    EXPECT_TRUE(world().journey().isUnderWay && !world().journey().isWon);
}

// A listener reads the models as soon as it hears of a message, so the change has to be in them by
// then. Each case is looked at before, during and after its arrival.
TEST_F(HandlersTest, BuildingsHaveChangedWhenTheirMessageIsPublished)
{
    // The star message below names level 77, which needs a row in this table.
    tables("ConfBuildStarLevel = { { sn = 77 } }");
    receive<msg::SCBuildingHeadQuarters>("building { id: 1 }");
    receive<msg::SCBuildingTroopTarmac>("building { id: 2 } leftTime: 5000");
    receive<msg::SCBuildingCommonDefence>("building { id: 3 }");
    // Looks the building up anew at each call, because 4 doesn't exist until its message has come.
    const auto building = [](int64_t id) { return city().getBuildingDataById(id); };
    // The check for the building comes first: before 4518 arrives there is none, and the cast
    // would have nothing to look at.
    const auto statueHas = [&](int attribute) { return building(4) && dynamic_cast<DecoData&>(*building(4)).attributeId == attribute; };
    // The cases are in order: 4518 brings statue 4 with attribute 5, and 4524 changes it to 6. For
    // 4058 the change is that the 5000 given above are gone.
    const struct {
        int id;
        const char* message;
        std::function<bool()> changed;
    } cases[] = {
        {4013, "id: 1 type: 3 amount: 40", [&] { return dynamic_cast<StoreData&>(*building(1)).getResource(3) == 40; }},
        {4058, "id: 2 actor: 9", [&] { return city().getTroopDataById(2)->productionTime.told() == 0; }},
        {4066, "id: 3 strengthenLevel: 2", [&] { return city().getDefenceBuilding(3)->strengthenLevel == 2; }},
        {4158, "dTechBuildingStar { buildingType: 6 level: 77 }", [&] { return city().getTbStarCur(6) != nullptr; }},
        {4518, "building { building { id: 4 } attributeId: 5 }", [&] { return statueHas(5); }},
        {4524, "building { building { id: 4 } attributeId: 6 }", [&] { return statueHas(6); }},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.id);
        // The change must not be there beforehand, otherwise finding it during the event would say
        // nothing about the order.
        EXPECT_FALSE(each.changed());
        EventLog events({each.id}, [&](int, const EventArgs&) { EXPECT_TRUE(each.changed()); });
        arrive(each.id, each.message);
        EXPECT_EQ(events.take(), Ids{each.id});
    }
}

// Removal messages carry lists that may be empty or name things that don't exist. News is raised
// once for a list that removes something, not once for each entry.
TEST_F(HandlersTest, BuildersAndResearchLinesComeAndGo)
{
    tables("ConfBuilding = { { sn = 51001, buildingType1 = 5 } }");
    receive<msg::SCBuildingQueue>("workers { id: 1 } workers { id: 2 } workers { id: 3 }");
    receive<msg::SCRemoveBuildingWorker>("");
    // The log begins after the empty removal above, so it holds what the two lists below raise.
    EventLog news({Event::WorkerRemoved, Event::BuildingRemoved});
    receive<msg::SCRemoveBuildingWorker>("ids: 1 ids: 3");
    // Neither 70 nor 71 was ever built, so no BuildingRemoved may follow.
    receive<msg::SCRemoveBuilding>("ids: [70, 71]");
    EXPECT_EQ(news.take(), Ids{Event::WorkerRemoved}) << "a list is one piece of news, and what isn't there is none";
    ASSERT_EQ(city().getWorkerQueue().size(), 1u);
    EXPECT_TRUE(city().getWorkerQueue().contains(2));

    // Without a research building there is nobody to take them.
    receive<msg::SCResearchWorker>("worker { id: 7 type: 1 }");
    receive<msg::SCRemoveResearchWorker>("ids: 7");
    receive<msg::SCBuildingResearchAgency>("building { id: 9 confId: 51001 type: 5 } researchWorkers { id: 6 type: 1 }");
    receive<msg::SCResearchWorker>("worker { id: 8 type: 2 }");
    receive<msg::SCRemoveResearchWorker>("ids: 6");
    ASSERT_EQ(city().getResearchWorkers()->size(), 1u);
    EXPECT_EQ(city().getResearchWorkers()->front().id, 8);
}

TEST_F(HandlersTest, AFormationArrivesInTheCitysOwnGrid)
{
    test::ShownCity shownCity;
    receive<msg::SCUseBuildingFormation>("buildings { buildingId: 2 x: 10 y: 6 } buildings { buildingId: 1 }");
    // The rows are shifted by 24 and the columns stay: 6 becomes 30, and a position left out
    // counts as 0 and becomes 24. The order of the message is kept.
    EXPECT_EQ(shownCity.told, (Lines{"buildingId: 2 x: 10 y: 30", "buildingId: 1 x: 0 y: 24"}));
}

// Clearing empties the factory's place for a statue but leaves the factory itself, and the shown
// city hears of it only for a building that is a factory.
TEST_F(HandlersTest, APlacedStatueLeavesItsFactory)
{
    receive<msg::SCCommonBuilding>("building { id: 1 }");
    receive<msg::SCBuildingTitaniumFactory>("building { id: 2 } monumentId: 5 attributeId: 6 place: true monumentLeftTime: 7");
    // Held across the next message, so clearing has to change this record in place; a new one
    // would leave the reference pointing to nothing.
    const auto& factory = dynamic_cast<TitaniumData&>(*city().getBuildingDataById(2));
    receive<msg::SCClearPlaceMonument>("id: 2");
    // Statue, placement and remaining time are reset, while the attribute 6 stays.
    EXPECT_EQ(std::tuple(factory.monumentId, factory.place, factory.monumentTime.left(), factory.attributeId), std::tuple(0, false, 0, 6));

    test::ShownCity shownCity;
    // Building 1 is of another kind and 3 doesn't exist, so neither is told. Factory 2 is told
    // although it has been cleared before.
    for (const char* id : {"id: 1", "id: 2", "id: 3"}) receive<msg::SCClearPlaceMonument>(id);
    EXPECT_EQ(shownCity.told, Lines{"no statue in 2"});
}

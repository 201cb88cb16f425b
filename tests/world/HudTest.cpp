// The world's overlay, scouting, reports and boxes, by touches and against the local server.
#include "game/config/ConfBoxType.h"
#include "game/model/ItemModel.h"
#include "game/model/WorldBoxModel.h"
#include "game/model/WorldModel.h"
#include "game/panels/BaseViews.h"
#include "game/world/hud/WorldModuleUi.h"
#include "game/world/reports/BattleReportItem.h"
#include "game/world/views/ScoutTroopItem.h"
#include "server/Bag.h"
#include "server/Purse.h"
#include "tests/support/MapVisitor.h"

#include <battle_report.pb.h>
#include <kept/reports.pb.h>
#include <session.pb.h>
#include <world.pb.h>

using namespace varn;
using engine::format;

namespace {

// Plays the client's world screens by touch against a local server in the same process. SetUp()
// logs Anna in and takes her to the map; from there the tests tap buttons, wait for modules and
// read the labels. They compare three sides: the client's models, the server's save through
// kept(), and the messages that the server received. Some tests slow the server down or put words
// in its mouth, to see how the screens bear late, repeated or unexpected messages.
constexpr int32_t kGarrison = 1001001, kStranger = 1001003, kGreenKey = 60001, kBlueKey = 60002;

// A yard of tanks, which no base near home withstands, and an empty one.
test::Base armedBase()
{
    test::Base base;
    base.human = "level: 9 diamond: 500 gold: 1000 oil: 900 medals: 40 power: 30 hasChangedName: true itemBagNumMax: 50";
    base.add(1, 3, 26, 17).add(19, 3, 20, 17).add(21, 3, 33, 17).add(31, 3, 20, 25);
    // The yard at place 2 holds 16 soldiers and the one at place 1 none, so the scout's screen
    // lists them as X0 X16.
    base.add(2, 5, 30, 25, "place: 2" + test::Base::soldiers(1003, 16)).add(2, 1, 38, 25, "place: 1 lastActor: 1001");
    return base;
}

class HudTest : public test::MapVisitor {
protected:
    HudTest() : MapVisitor(armedBase()) {}
    void SetUp() override
    {
        enter();
        goOut();
    }

    // The client's view of the world; server.world() is the other side and may be ahead of it
    // until the next sync.
    static WorldModel& world() { return *WorldModel::Instance(); }
    // The module has to be open, since it is dereferenced without a check.
    static engine::Node* in(ModuleType type, const std::string& path) { return module(type)->getContentNode(path); }
    static std::string wordsIn(ModuleType type, const std::string& path) { return wordsOf(in(type, path)); }
    static engine::Node* reportMenu() { return find("WorldReportMenuUi"); }
    template <class T>
    static std::vector<T*> all()
    {
        std::vector<T*> found;
        for (engine::Node* node : shown())
            if (auto* each = dynamic_cast<T*>(node)) found.push_back(each);
        return found;
    }
    // Changes made here are not known to the client until the server tells it.
    server::saved::Player& kept() { return *server.world().players.find(human().id()); }

    // The asserts in these helpers leave the helper, not the test, which goes on with its next
    // line after a failure.
    void scout(int32_t id)
    {
        tapPlace(id);
        tap("btn_spy");
        awaitScouting();
    }
    void awaitScouting()
    {
        // Both conditions are needed: the screen may be there while the waiting layer still
        // swallows touches.
        ASSERT_TRUE(waitFor([] { return module(ModuleId::ScoutUi) && !module(ModuleId::Wait); })) << screen();
    }
    static std::string squads()
    {
        std::string words;
        // Follows the order in which the items are shown, each with a space after it.
        for (ScoutTroopItem* item : all<ScoutTroopItem>()) words += wordsOf(find("txt_num", item)) + " ";
        return words;
    }
    // Before the server can answer.
    void tapTwiceAtOnce(engine::Node* node)
    {
        using enum engine::EventDispatcher::Phase;
        ASSERT_TRUE(node) << screen();
        // Taken once, before the first touch can close or move the button.
        const Vec2 point = Eyes::middleOf(node);
        // The touches go straight to the dispatcher with no frame between them, so the second tap
        // comes before any answer can.
        for (const auto phase : {Began, Ended, Began, Ended}) engine::Director::instance().events().touch(phase, {{0, point}});
    }
    void winBattle()
    {
        ASSERT_TRUE(sees("Retreat"));
        visitor.wait(1.5);
        // Four spots on different sides, so that some of the troops land wherever the base leaves
        // room.
        for (const Vec2 spot : {Vec2(150, 440), Vec2(250, 520), Vec2(950, 480), Vec2(900, 200)}) tapAt(spot);
        ASSERT_TRUE(stepUntil([] { return module(ModuleId::BattleResult); }, 200, 0.2)) << screen();
        ASSERT_TRUE(sees("Victory"));
        visitor.wait(4);
    }
    void openReports()
    {
        tap("btn_report");
        visitor.wait(0.5);
        sync();
    }
    void openReport(const std::string& outcome)
    {
        tapNear("btn_view", outcome);
        ASSERT_TRUE(waitFor(reportMenu)) << screen();
        sync();
    }
    void tapBox(int position)
    {
        engine::Node* box = find(format("box_%d", position));
        ASSERT_TRUE(box) << position;
        // A box may lie outside the screen, so the map is moved to it first.
        tapThere(bring(box));
    }
};

TEST_F(HudTest, ScoutAttackReportReplayAndHome)
{
    picture("hud");
    EXPECT_EQ(wordsIn(ModuleId::WorldUi, "left_top.node_player.txt_playername"), "Anna");
    // Copied now, because the victory changes both.
    const int32_t sites = world().getQueueCount(), medals = human().medals();

    scout(kGarrison);
    picture("scout_garrison");
    EXPECT_FALSE(find("btn_info", module(ModuleId::ScoutUi)));
    const int64_t price = std::stoll(wordsIn(ModuleId::ScoutUi, "node_attack.txt_res")), oil = human().oil();
    tapTwiceAtOnce(find("btn_attack", module(ModuleId::ScoutUi)));
    ASSERT_TRUE(sees("Retreat"));
    // The second tap must not send another attack, nor cost the oil twice.
    EXPECT_EQ(received<msg::CSAttackFortress>().size(), 1u);
    EXPECT_EQ(human().oil(), oil - price);
    winBattle();
    picture("world_victory");
    tap("Return");
    awaitMap();
    EXPECT_EQ(world().getFortressById(kGarrison)->type(), FortressType::Site);
    // The beaten garrison has become a site of hers, which takes up one more place in the queue.
    EXPECT_EQ(wordsIn(ModuleId::WorldUi, "left_top.node_queue.txt_1"), format("%d / %d", sites + 1, world().getQueueTotalCount()));
    EXPECT_EQ(wordsIn(ModuleId::WorldUi, "left_top.node_player.icon_honor.txt_num"), std::to_string(medals + 1));
    // She came with 1000 gold, so anything above that is loot.
    EXPECT_GT(human().gold(), 1000);

    openReports();
    // Behind this tab lie her own attacks; the list opens with those that she has suffered.
    tap("btn_tab_1");
    openReport("Victory");
    picture("report_attack");
    EXPECT_TRUE(find("Border Post", reportMenu()));
    EXPECT_FALSE(find("btn_revenge", reportMenu()));
    find("panel_close_self", reportMenu())->removeFromParent(); // a layout may be without
    // With the panel gone, a touch beside the menu has to close it all the same.
    visitor.drag({1000, 250}, {1000, 280});
    EXPECT_FALSE(reportMenu());
    openReport("Victory");
    tap("btn_replay");
    ASSERT_TRUE(waitFor([] { return module(ModuleId::BattleReport); })) << screen();
    EXPECT_FALSE(WorldModuleUi::shown()->isVisible());
    // Nobody touches the replay; it has to come to its end and give the map back by itself.
    ASSERT_TRUE(stepUntil([] { return !module(ModuleId::BattleReport); }, 200, 0.2)) << screen();
    awaitMap();

    tap("btn_home");
    ASSERT_TRUE(sees("Build"));
    EXPECT_FALSE(isOnMap() || WorldModuleUi::shown()->isVisible());
}

TEST_F(HudTest, OnASlowLineTheWayLeadsWhereThePlayerWentLast)
{
    const auto ask = [&](int32_t id) {
        tapPlace(id);
        tap("btn_spy");
        // Unlike scout(), this does not wait for the scout's screen, as the slow answer is still
        // to come when the test goes on.
        ASSERT_TRUE(waitFor([] { return !map().isInAnyAni() && !module(ModuleId::Wait); }));
    };
    server.behave({.delay = 4'000});
    ask(kGarrison);
    EXPECT_TRUE(sees("loading_effect", 1)) << "the base is on its way";
    snapshot("hud_on_its_way");
    tap("btn_home");
    visitor.wait(1);
    // Going home calls off the visit, so the sign that something is loading goes at once and not
    // when the answer comes.
    EXPECT_FALSE(find("loading_effect"));
    // With the second before, six have passed against a delay of four: the answer has arrived and
    // was ignored.
    visitor.wait(5);
    EXPECT_FALSE(module(ModuleId::ScoutUi)) << "she has gone home";

    goOut();
    ask(kGarrison);
    tap("btn_chat");
    visitor.wait(6);
    EXPECT_FALSE(module(ModuleId::ScoutUi)) << "she is talking";
    press(engine::Key::Back);

    ask(kGarrison);
    // A second request before the first is answered: the later one decides what is shown.
    ask(kStranger);
    ModuleManager::Instance()->showModule(ModuleId::ArenaRankNotice); // as the server may at any time
    ASSERT_TRUE(waitFor([] { return module(ModuleId::ScoutUi); }, 10));
    // One before she went home, one before the chat and two just now.
    EXPECT_EQ(received<msg::CSViewFortress>().size(), 4u);
    const Vec2 attack = Eyes::middleOf(find("btn_attack", module(ModuleId::ScoutUi)));
    for (int tries = 0; tries < 3; ++tries) {
        // The three taps fall within the four seconds of delay, so the first is still unanswered
        // when the others come. One request may result.
        tapAt(attack); // also while it rests
        visitor.wait(1);
    }
    ASSERT_TRUE(waitFor([] { return find("Retreat"); }, 10));
    ASSERT_EQ(received<msg::CSAttackFortress>().size(), 1u);
    EXPECT_EQ(last<msg::CSAttackFortress>().id(), kStranger) << "whom she sees";
}

TEST_F(HudTest, ALateBaseIsSeenToBeOnItsWay)
{
    server.behave({.delay = 9000});
    visitBase(human().id());
    // Seven seconds are past the time for which the waiting layer blocks her, but short of the
    // nine that the base takes.
    visitor.wait(7);
    EXPECT_FALSE(module(ModuleId::Wait)) << "she may turn to something else";
    EXPECT_TRUE(find("loading_effect"));
    ASSERT_TRUE(waitFor([] { return module(ModuleId::VisitUi); }));
    // The sign is taken away in the frame after the base has opened.
    step();
    EXPECT_FALSE(find("loading_effect"));
}

TEST_F(HudTest, WhatHasChangedMeanwhileIsNeitherAttackedNorLost)
{
    // Another commander settles where she has scouted one.
    scout(kStranger);
    msg::SCFortress news;
    *news.add_fortress() = *world().getFortressById(kStranger);
    news.mutable_fortress(0)->mutable_player()->set_id(1);
    news.mutable_fortress(0)->set_leftfortresstime(60'000);
    server.send(news);
    sync();
    tap("btn_attack");
    EXPECT_TRUE(sees("Another opponent"));
    sync();
    // The client has to notice the change by itself; the attack must not even be sent.
    EXPECT_TRUE(received<msg::CSAttackFortress>().empty());
    tap("btn_world");
    awaitMap();

    // As much is left as the last time, from now on.
    visitor.wait(30);
    EXPECT_LT(place(kStranger).fortressTimeLeft(), 31'000);
    // The very same message again. The time left counts from its arrival, so a client that skipped
    // it because nothing differs would stay at 30 seconds.
    server.send(news);
    sync();
    EXPECT_GT(place(kStranger).fortressTimeLeft(), 55'000);

    // What is refused still lies there.
    kept().MutableExtension(server::saved::boxes)->clear_lying();
    server.behave({.delay = 1500});
    tapBox(2);
    tapBox(1);
    // They vanish at the touch, before the server has answered, and have to be put back when it
    // refuses.
    EXPECT_FALSE(find("box_1") || find("box_2"));
    visitor.wait(5);
    EXPECT_TRUE(find("box_1") && find("box_2"));
}

TEST_F(HudTest, ARaidIsAvengedAndAHeldOneRewarded)
{
    EXPECT_TRUE(in(ModuleId::WorldUi, "left.btn_report.icon_notice")->isVisible());
    openReports();
    EXPECT_EQ(all<BattleReportItem>().size(), 2u);
    picture("report_list");

    const int64_t diamonds = human().diamond();
    openReport("Victory");
    EXPECT_FALSE(find("btn_replay", reportMenu())) << "nobody has fought it";
    picture("report_held");
    tap("btn_reward");
    sync();
    // The held raid carries a bonus of 5 diamonds, which is paid once.
    EXPECT_EQ(human().diamond(), diamonds + 5);
    // The sign of the reward has to leave the list behind the menu as well.
    EXPECT_FALSE(reportMenu() || find("icon_res_diamond", find("WorldReportUi")));

    openReport("Loss");
    EXPECT_FALSE(find("txt_new")) << "whether or not the server repeats them";
    EXPECT_FALSE(in(ModuleId::WorldUi, "left.btn_report.icon_notice")->isVisible());
    picture("report_raided");
    // Copied while the report is open, to be compared after the battle.
    const std::string enemy = world().getReportTargetName();
    tap("btn_revenge");
    awaitScouting();
    picture("scout_revenge");
    EXPECT_TRUE(find(enemy, module(ModuleId::ScoutUi)));
    // A revenge has a button of its own; the common attack would be sent as an attack on a place.
    EXPECT_FALSE(find("btn_attack", module(ModuleId::ScoutUi)));

    // Without oil the price is made up with diamonds.
    server::Purse(*server.world().clientOf(human().id())).add(server::Oil, -human().oil());
    tap("btn_revenge");
    ASSERT_TRUE(waitFor([] { return module(ModuleId::TradeResDialog); })) << screen();
    tap("btn_yes");
    winBattle();
    tap("Return");
    awaitMap();
    EXPECT_FALSE(reportMenu() || find("icon_revenge"));
    // The revenge is now an attack of hers, and the newest stands first.
    EXPECT_EQ(world().getBattleReportList(ReportClass::Attack).at(0)->targetname(), enemy);
}

TEST_F(HudTest, BoxesAreOpenedCarriedHomeAndPaidFor)
{
    const auto keys = [] { return ItemModel::Instance()->getItemNumBySnId(kGreenKey, false); };
    const auto lying = [] { return WorldBoxModel::Instance()->getBoxes().size(); };
    // Green, without a key: it flies to the store.
    tapBox(2);
    // Stops while the box is in the air, before the store has counted it.
    visitor.wait(0.4);
    snapshot("box_flying");
    ASSERT_TRUE(waitFor([] { return WorldBoxModel::Instance()->getStored(2) == 1; }));
    EXPECT_TRUE(in(ModuleId::WorldUi, "right_top.btn_worldbox.icon_notice")->isVisible());

    // The plain one holds a key, which opens the stored one.
    tapBox(1);
    visitor.wait(0.6);
    snapshot("box_opening");
    ASSERT_TRUE(sees("Found: *Green key"));
    tap("btn_worldbox");
    picture("box_store");
    EXPECT_EQ(wordsIn(ModuleId::WorldBoxStore, "node_bg.node_content.node_content.node_key.txt_1"), "1");
    tapNear("btn_1", "Blue box 0/2");
    EXPECT_TRUE(sees("You have no such box*"));
    // The key from the plain box makes this one openable; the blue one above failed because the
    // store holds none.
    tapNear("btn_1", "Green box 1/3");
    picture("box_store_dialog");
    tap("btn_open");
    visitor.wait(0.6);
    snapshot("box_store_opening");
    ASSERT_TRUE(sees("Green box 0/3"));
    // Opening uses the key up, and with nothing left to open the notice on the button goes out.
    EXPECT_EQ(keys(), 0);
    EXPECT_FALSE(in(ModuleId::WorldUi, "right_top.btn_worldbox.icon_notice")->isVisible());
    tap(find("btn_help", module(ModuleId::WorldBoxStore)));
    picture("box_store_help");
    tapAt({900, 60});
    tap("btn_close");

    // With a full store diamonds are asked for.
    ConfBoxType::m_rows.at(4).limit = 0;
    tapBox(5);
    picture("box_dialog");
    const int64_t diamonds = human().diamond();
    tap("btn_open");
    // Five boxes lay there, and 2, 1 and 5 are gone.
    ASSERT_TRUE(waitFor([&] { return lying() == 2; }));
    // The price of 120 and the find of 30 to 60 arrive together: from 500 she comes to between 410
    // and 440.
    EXPECT_TRUE(human().diamond() >= diamonds - 120 + 30 && human().diamond() <= diamonds - 120 + 60) << human().diamond();

    // It held a green key, which opens another box while this one's lid is still moving.
    ASSERT_EQ(keys(), 1);
    const int64_t rest = human().diamond();
    tapBox(3);
    // Taken after the touch, so the client has begun to open the box with a key that the server no
    // longer finds.
    server::takeItems(*server.world().clientOf(human().id()), kept(), kGreenKey, 1);
    visitor.wait(2);
    sync();
    // The refusal must not turn into a purchase that she has not agreed to.
    EXPECT_EQ(human().diamond(), rest) << "diamonds were never asked for";
    EXPECT_TRUE(find("box_3"));

    // A box that goes while its dialog is open takes the dialog with it.
    ConfBoxType::m_rows.at(3).limit = 0;
    server::takeItems(*server.world().clientOf(human().id()), kept(), kBlueKey, 1); // out of the green one
    sync();
    tapBox(4);
    ASSERT_TRUE(sees("btn_open"));
    // An empty message says that no boxes lie on the map any more.
    say<msg::SCBoxInfo>("");
    map().clearBox();
    EXPECT_TRUE(waitFor([] { return !module(ModuleId::WorldBoxDialog); }));
}

TEST_F(HudTest, TheScoutRefillsComesBackAndSurvivesADisconnect)
{
    scout(kStranger);
    EXPECT_EQ(squads(), "X0 X16 ");
    msg::SCViewFortress brief = *world().getViewFortress();
    // The squads on the scout's screen come from her own yards, so a view without soldiers must
    // not empty them.
    brief.clear_soldiers();
    server.send(brief);
    sync();
    EXPECT_EQ(squads(), "X0 X16 ") << "they are her own, whatever the server tells";
    picture("scout_player");
    tap("btn_power");
    picture("scout_power_tip");
    tap("btn_addarmy");
    tap("OK");
    // The first item is the empty yard; its time label is there for as long as soldiers are being
    // trained.
    const auto isTraining = [] { return find("txt_time", all<ScoutTroopItem>().at(0)) != nullptr; };
    ASSERT_TRUE(waitFor(isTraining));
    const auto yards = model().getBuildingDataListByType(BuildingType::Troops);
    // The yard with the serial number 1 is the empty one of armedBase(), shown as the first squad.
    const BuildingData* yard = *std::ranges::find(yards, 1, &BuildingData::serialNumber);
    // The server's message is made up here: one soldier is ready, the rest are not.
    say<msg::SCAddActor>(format("id: %d actorConfId: 1001 actorType: 1", yard->id));
    EXPECT_EQ(squads(), "X1 X16 ");
    EXPECT_TRUE(isTraining()) << "the others are still to come";
    tap("btn_addarmy_speed");
    ASSERT_TRUE(waitFor([] { return module(ModuleId::TradeDialog); })) << screen();
    tap("btn_yes");
    EXPECT_TRUE(waitFor([&] { return !isTraining(); })) << screen();

    tap("btn_world");
    awaitMap();
    tap(in(ModuleId::WorldUi, "left_top.node_queue.btn_info"));
    picture("hud_queue_tip");
    tap(in(ModuleId::WorldUi, "right_top.node_main_power.btn_power"));
    picture("hud_power_tip");
    tapAt({300, 120});

    scout(kStranger);
    logInAgain();
    // Logging in again clears both the screen and the scouted base beneath it.
    EXPECT_FALSE(module(ModuleId::ScoutUi) || module(ModuleId::ScoutedCity));
    goOut();
    tapPlace(1001002);
    EXPECT_TRUE(sees("btn_spy"));
    // The login sends the reports again, and they must replace the old ones: two, not four.
    EXPECT_EQ(world().getBattleReportList(ReportClass::Defence).size(), 2u);
}

TEST_F(HudTest, EachListOfReportsBeginsWithTheNewest)
{
    std::string reports;
    for (int i = 0; i < 24; ++i)
        reports += format("reports { id: %d date: %d title: 'Report %d' reportClass: %d ", i + 1, 100 - i, i, i % 2 + 1) +
                   "type: 1 subType: 1 subTitle: '' bonus: 0 battleId: 0 success: true read: true } ";
    openReports();
    say<msg::SCBattleReportInfo>(reports);
    const auto heightOf = [](const char* title) { return Eyes::middleOf(find(title)).y; };
    const float top = heightOf("Report 1");
    visitor.drag({180, 200}, {180, 500});
    // The y axis points upwards, so a list that is pulled up has its first row higher than before.
    EXPECT_GT(heightOf("Report 1"), top);
    tap("btn_tab_1");
    // Changing the tab starts at the top again, wherever the other list had been scrolled to.
    EXPECT_EQ(heightOf("Report 0"), top);
}

TEST_F(HudTest, LargeAndOddRecordsAreShown)
{
    // Losses of 0 take no slot, and a report without a place on the map opens nothing.
    const std::string report = "reportClass: 2 type: 1 title: 'Odd' subTitle: 'Odd' bonus: 0 battleId: 0 read: false ";
    openReports();
    // Three kinds of soldiers, one without losses, fill two slots: the first shows the 7 dead of
    // the second kind, and there is no third.
    say<msg::SCBattleReportInfo>(
        "reports { " + report +
        "id: 1 date: 2 subType: 10 success: false soldier { sn: 1001 deadAmount: 0 totalAmount: 4 } "
        "soldier { sn: 1003 deadAmount: 7 totalAmount: 9 } soldier { sn: 5 deadAmount: 1 totalAmount: 1 } } "
        "reports { " +
        report + "id: 2 date: 1 subType: 2 success: true fortressId: 99 }");
    openReport("Loss");
    EXPECT_TRUE(find("Paid as tribute") && find("*7", find("node_1", reportMenu())));
    EXPECT_FALSE(find("node_3", reportMenu()));
    // The place 99 is not on her map, so the touch must do nothing.
    tapNear("btn_view", "Conquest");
    visitor.wait(1);
    EXPECT_FALSE(reportMenu());

    std::string view = "isPlayer: true isVisit: false isNArena: true stageId: 1 crystalReward: 0 humanInfo { name: 'Bert' unionId: -1 }";
    // Either amount exceeds a signed 32-bit number, and so does their sum of 5400000000, which
    // must be shown in full.
    for (const int64_t gold : {3'000'000'000, 2'400'000'000})
        view += format(
            " buildings { buildingInfo { id: 0 confId: 191001 type: 19 sub: 1 x: %d y: 9 status: 0 } resources { type: 3 count: %d } }",
            gold / 200'000'000, gold);
    // Sent out of order, so that the screen has to sort them by serial number. The amount equals
    // the number, which makes the squads easy to tell apart, and just the fifth has time left.
    for (const int yard : {3, 1, 5, 2, 4})
        view += format(" soldiers { sn: %d amount: %d needRemainTime: %d remainTime: 9000 serialNumber: %d }", yard == 2 ? 0 : 1001, yard,
                       yard == 5, yard);
    say<msg::SCViewFortress>(view);
    awaitScouting();
    EXPECT_EQ(wordsIn(ModuleId::ScoutUi, "node_res_1.txt_res"), "5400000000");
    EXPECT_TRUE(find("without_guild") && find("btn_arena_attack") && !find("node_attack"));
    const std::vector<ScoutTroopItem*> items = all<ScoutTroopItem>();
    ASSERT_EQ(items.size(), 5u);
    EXPECT_EQ(items[3]->position(), Vec2(300, 0));
    // Four items make a row, 100 apart: the fourth ends at 300, and the fifth begins the next row.
    EXPECT_EQ(items[4]->position(), Vec2(0, 100));
    EXPECT_EQ(in(ModuleId::ScoutUi, "txt_title_res_0")->position().y, 220);
    EXPECT_TRUE(find("X5", items[4]) && sees("00:00:03"));
    // Any change to the player refreshes the screen, but the 9 seconds already counted down to 3
    // must not start again.
    say<msg::SCHumanInfoChange>("human { diamond: 7 }");
    EXPECT_FALSE(find("00:00:09")) << "the time does not begin anew";
    msg::DBattleTroopViewInfo squad;
    squad.set_needremaintime(true);
    squad.set_remaintime(2500);
    items[4]->setData(squad, 1);
    // 2500 milliseconds are shown as two seconds, the fraction being dropped.
    EXPECT_TRUE(find("00:00:02", items[4]));
}

TEST_F(HudTest, ScriptsMayUseReportsAndBoxesThatHoldNothing)
{
    // Objects made with new() or create() have been given no report and no box, and each of their
    // handlers must bear being called like that.
    run(R"(
        local layer = varn.LayerManager:Instance():getPanelLayer()
        for _, menu in ipairs { varn.WorldReportMenuUi:new(), varn.WorldReportMenuUi:create() } do
            menu:updateView() menu:onBtnReplay() menu:onBtnGetReward(menu) menu:onBtnRevent() menu:onTouch(menu, 0)
        end
        for _, list in ipairs { varn.WorldReportUi:new(), varn.WorldReportUi:create() } do
            list:setInitPos { x = 0, y = 0 } list:updateView() list:updateScroll() list:onBtnHide()
        end
        varn.WorldReportUi:create():onBtn2()
        varn.WorldCityMenuUi:create():onBtnCloud(engine.Widget:create())
        varn.BattleReportItem:create():onBtn()
        local row = varn.BattleReportItem:new()
        assert(row:init())
        local box = varn.WorldBoxUi:new()
        box:onBtnShow() box:playOpenEffect(0) box:playGetBoxEffect()
        assert(not box:getData() and not box:getNode())
        local node = varn.DisplayUtil.GetCSNode "csd/world/world_city_ui_box.csb"
        layer:addChild(node)
        box:setData(node, { postion = 1 })
        assert(box:getData().type == 1)
        box:playOpenEffect(9)       -- there is no such effect
    )");
    sync();
    EXPECT_FALSE(world().hasNoReadPlayerBattleReports());
    // Of all the calls in the script a single one may reach the server as a request to open a box.
    EXPECT_EQ(received<msg::CSOpenBox>().size(), 1u);
    EXPECT_TRUE(received<msg::CSOpenedCloud>().empty()) << "no menu asked for it";
    gaps.take();
}

TEST_F(HudTest, HomeWaitsForTheCameraButNeverForAMapThatIsGone)
{
    // Sets the camera moving; with the waiting layer taken away below, the tap reaches the button
    // in the middle of the movement.
    map().doMoveToScaleAction(place(kGarrison).getPosNode(), 1, nullptr);
    ModuleManager::Instance()->removeModule(ModuleId::Wait);
    tap("btn_home");
    // While the camera moves the tap does not take her home.
    EXPECT_TRUE(isOnMap());
    awaitMap();

    // The tutorial hides parts, and gets all of them back.
    WorldModuleUi::shown()->setWorldNodeVisible({16, 36, 37});
    EXPECT_FALSE(find("btn_home") || find("node_queue") || find("btn_addarmy"));
    WorldModuleUi::shown()->setWorldNodeVisible({});
    EXPECT_TRUE(find("node_queue") && find("btn_addarmy"));
    // Hidden by somebody else before the tutorial hides it too. The overlay may bring back just
    // what it has hidden itself, so the node has to stay away.
    find("node_queue")->setVisible(false);
    WorldModuleUi::shown()->setWorldNodeVisible({36});
    WorldModuleUi::shown()->setWorldNodeVisible({});
    EXPECT_FALSE(find("node_queue")) << "the scripts have hidden it";

    say<msg::SCFocusFortress>(format("fortressId: %d", kStranger));
    EXPECT_TRUE(sees("btn_spy"));

    // With the map gone there is no camera whose end could be awaited, and the button must lead
    // home at once.
    map().removeFromParent();
    ASSERT_TRUE(waitFor([] { return !WorldModule::map(); }));
    tap("btn_home");
    EXPECT_TRUE(sees("Build"));
}

} // namespace

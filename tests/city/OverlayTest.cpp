// The overlay over the city: its counters, its buttons, and what the server and the tutorial do to it.
#include "game/animation/ActorAction.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/mainface/BuildingItem.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/city/panels/BuildingRows.h"
#include "game/config/ConfBuildingType.h"
#include "game/config/ConfConstants.h"
#include "game/config/ConfGameFunc.h"
#include "game/config/ConfShopItem.h"
#include "game/config/ConfVIPPrivilege.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/GameFunction.h"
#include "game/model/RewardModel.h"
#include "game/model/WorldModel.h"
#include "game/net/requests/FightCSHelper.h"
#include "server/Reply.h"
#include "tests/support/CityTest.h"

#include <activities.pb.h>
#include <battle.pb.h>
#include <chat.pb.h>
#include <city.pb.h>
#include <session.fwd.h>
#include <session.pb.h>
#include <tasks.pb.h>

using namespace varn;

namespace {

class OverlayTest : public test::CityTest {
protected:
    static MainFaceModule& face() { return *MainFaceModule::shown(); }
    static engine::Node* node(const std::string& path) { return face().getContentNode(path); }
    void pressAt(const std::string& path) { tap(node(path)); }
};

class OverlayShapeTest : public OverlayTest, public testing::WithParamInterface<engine::Size> {
protected:
    void SetUp() override { enter(GetParam()); }
};

} // namespace

TEST_F(OverlayTest, CountersRollAndExplainThemselves)
{
    say<msg::SCHumanInfoChange>("human { gold: 5000000000 vipLevel: 11 }");
    EXPECT_NE(wordsOf(node("node_right_top.node_res.node_2.txt_num")), "5000000k") << "not at once";
    EXPECT_TRUE(sees("5000000k", 60) && sees("SVIP1"));

    ConfVIPPrivilege::m_rows[11].vipValue = {4001, 20, 1001, 10};
    say<msg::SCBuffInfo>("buffs { buffClass: 1 buffEffectType: 1001 addValue: 7 addPercentage: 50 }");
    pressAt("node_right_top.node_res.node_2.btn_1");
    for (const char* line :
         {"From the base: 240", "From VIP: 24, on all output: 48", "From statues: 127", "439 an hour", "In stock: 5000000000"})
        EXPECT_TRUE(sees(line));

    // The touch that closes one tip opens the next.
    pressAt("node_left_down.node_main_power.btn_power");
    EXPECT_FALSE(find("439 an hour"));
    tap("Fill up");
    tap("btn_yes");
    EXPECT_TRUE(sees("100%"));
    EXPECT_EQ(human().power(), model().getResMax(CurrencyType::Power));
    pressAt("node_left_down.node_main_power.btn_power_0");
    EXPECT_TRUE(sees(engine::format("Free: %d", human().loadmax() - human().load())));
}

TEST_F(OverlayTest, AllYardsAreRefilledAndHurried)
{
    const int before = unitOf<TroopUnit>(BuildingType::Troops)->getActorCount();
    tap("btn_addarmy");
    ASSERT_TRUE(sees("Fill the ranks"));
    tap("OK");
    ASSERT_TRUE(sees("btn_addarmy_speed"));

    select(unitOf(BuildingType::Troops));
    visitor.wait(0.6);
    tap("Cancel");
    tap("OK");
    tap("btn_addarmy");
    tap("OK");
    tap("btn_addarmy_speed");
    tap("btn_yes");
    EXPECT_TRUE(waitFor([&] { return unitOf<TroopUnit>(BuildingType::Troops)->getActorCount() > before; }));
    EXPECT_FALSE(find("btn_addarmy") || find("btn_addarmy_speed"));
}

TEST_F(OverlayTest, GiftsLocksAndTheWarRoom)
{
    pressAt("node_right_top.node_activity.layout_activity.node_shopmall.btn_1");
    EXPECT_TRUE(sees("The shop opens at headquarters level 2."));
    EXPECT_FALSE(find("Daily"));
    const std::string gift = "node_right_top.node_activity.layout_activity.node_time_gift_0.btn_1";
    pressAt(gift);
    EXPECT_TRUE(sees("The next gift is not ready yet."));
    const int64_t gold = human().gold();
    ASSERT_TRUE(stepUntil([] { return find("img_descon"); }, 70, 1));
    server.behave({.delay = 1500});
    for (int tap = 0; tap < 2; ++tap) pressAt(gift);
    EXPECT_TRUE(waitFor([&] { return human().gold() > gold; }) && sees("00:0*"));
    EXPECT_EQ(received<msg::CSReceiveReward>().size(), 1u);

    pressAt("node_right_down.node_arena.btn_chat");
    EXPECT_TRUE(sees("Opens at headquarters level 5"));
    WorldModel::Instance()->journey().begin();
    const auto drill = [this] { tapAt(Eyes::middleOf(Eyes::findNear("btn_1", "Attack your own base*"))); };
    drill();
    visitor.wait(1);
    ASSERT_TRUE(module(ModuleId::WarRoom)) << "until its battle comes";
    drill();
    ASSERT_TRUE(waitFor([] { return !module(ModuleId::WarRoom); }));
    EXPECT_EQ(received<msg::CSSelfBattle>().size(), 1u);
    EXPECT_FALSE(WorldModel::Instance()->journey().isUnderWay) << "a drill begins and ends at home";
}

TEST_F(OverlayTest, AStackOfPermitsAllowsOneBuilding)
{
    const auto sellFor = [](int32_t building, int32_t item) {
        ConfShopItem& goods = ConfShopItem::m_rows[building];
        goods.shopType = BuildingItem::kExtraPage;
        goods.needItemId = item;
    };
    constexpr int32_t kThreeInOneStack = 10003, kNone = 99;
    sellFor(BuildingType::OilPump, kThreeInOneStack);
    sellFor(BuildingType::GoldMine, kNone);
    tap("btn_shop");
    visitor.wait(1.5);
    tap("Special");
    EXPECT_TRUE(sees("Built 0/1") && sees("Gold mine"));
    EXPECT_FALSE(find("bg_cover")) << "only what is used up is darkened";

    tap("Army");
    const auto isMarked = [](const char* building) {
        return DisplayUtil::find<engine::Label>(find(building)->parent(), "panel_hide.txt_notice")->outlineWidth() > 0;
    };
    ASSERT_TRUE(sees("Barracks") && sees("Vehicle factory"));
    EXPECT_TRUE(isMarked("Barracks"));
    EXPECT_FALSE(isMarked("Vehicle factory")) << "still to come";
}

TEST_F(OverlayTest, ACoveredBuildingKeepsItsPriceInDiamondsAndAllUntilThereIsADock)
{
    constexpr int32_t kBarracks = 31, kVehicles = 32;
    const auto offerOf = [](int32_t building) {
        engine::Node* cell = find(ConfShopItem::m_rows[building].name)->parent();
        std::string shown;
        for (const char* part : {"txt_res", "txt_time"})
            if (DisplayUtil::GetChildByName(cell, part)->isVisible()) shown += part;
        return shown;
    };
    tap("btn_shop");
    visitor.wait(1.5);
    tap("Army");
    ASSERT_TRUE(sees("Barracks") && sees("Vehicle factory"));
    EXPECT_EQ(offerOf(kBarracks) + offerOf(kVehicles), "");

    ConfShopItem::m_rows[kBarracks].buyResource1 = CurrencyType::Diamond;
    ConfShopItem::m_rows[kBarracks].buyCost1 = 5;
    ConfBuildingType::m_rows[kVehicles].buildingLimitType = MainCityModel::kLimitedByDock;
    tap("Economy");
    tap("Army");
    ASSERT_TRUE(sees("Barracks") && sees("Vehicle factory"));
    EXPECT_EQ(offerOf(kBarracks), "txt_res");
    EXPECT_EQ(offerOf(kVehicles), "txt_restxt_time");
}

// A server has an order of its own.
TEST_F(OverlayTest, ItShowsWhatWasToldBeforeItOpenedOrLongAfter)
{
    ConfGameFunc::m_rows[GameFunction::DailyTasks].level = 1;
    msg::SCLivenessList tasks;
    tasks.set_amount(0);
    msg::DLiveness& done = *tasks.add_quests();
    done.set_id(1);
    done.set_currentamount(1);
    done.set_totalamount(1);
    done.set_received(false);
    RewardModel::Instance()->saveLivenessInfo(tasks);
    face().show();
    EXPECT_TRUE(find("icon_notice", node("node_left.node_btns.node_liveness")));

    PlayerModel::Instance()->reset();
    say<msg::SCInitData>("human { id: 7700 name: 'Bea' level: 34 gold: 4321 }");
    EXPECT_TRUE(find("Bea", node("node_left_top.node_player")) && find("34", node("node_left_top.node_player")));
    EXPECT_TRUE(sees("4321"));

    const char* ofScripts[] = {"node_right_top.node_cooperation", "node_right_down.node_guild_map.icon_notice"};
    for (const char* path : ofScripts) node(path)->setVisible(true);
    say<msg::SCHumanInfoChange>("human { gold: 10 }");
    for (const char* path : ofScripts) EXPECT_TRUE(node(path)->isVisible()) << path << ": the server has said nothing of it";
}

TEST_F(OverlayTest, TheServersPromptsAndAnnouncementsShow)
{
    EXPECT_FALSE(find("node_cooperation"));
    say<msg::SCPrompt>("type: 9 subType: 0 count: 3");
    say<msg::SCPrompt>("type: 8 subType: 0 count: 2");
    EXPECT_TRUE(find("node_cooperation") && find("2", node("node_right_down.btn_attack")));

    for (const char* text : {"First", "Second", "Third"}) say<msg::SCInformMsg>(engine::format("channel: 128 content: '%s'", text));
    engine::Node* bar = find("RollingLight");
    ASSERT_NE(bar, nullptr);
    const auto rolling = [bar] { return find("txt_1", bar)->childCount() + find("txt_2", bar)->childCount(); };
    EXPECT_TRUE(waitFor([&] { return rolling() == 2; }));
    EXPECT_TRUE(waitFor([&] { return !bar->isVisible(); }, 15));

    // The next login has one bar again.
    logInAgain();
    EXPECT_EQ(std::ranges::count(LayerManager::TopLayer()->children(), "RollingLight", &engine::Node::name), 1);
}

TEST_F(OverlayTest, WhatWasSaidWhileTheLineWasCutIsAskedForOnce)
{
    const size_t asked = received<msg::CSInformAllBuff>().size();
    say<msg::SCInformMsgAll>("informMsg { channel: 1 date: 1 content: 'An old line' }");
    face().onBtnChat();
    tap("btn_close");
    logInAgain();
    face().show(); // as after a look at the map
    sync();
    EXPECT_EQ(received<msg::CSInformAllBuff>().size(), asked + 1);
    EXPECT_FALSE(find("icon_notice", node("node_right_top.node_chat"))) << "nobody has said anything new";
}

TEST_F(OverlayTest, TheTimeIsAskedForOnlyWhenSomebodyWaits)
{
    int questions = 0;
    auto& hear = server.world().options.onRequest;
    const auto before = hear;
    hear = [&](int id, const std::string& body) {
        questions += id == MsgId::CSServerTime;
        before(id, body);
    };
    logInAgain();
    EXPECT_LE(questions, 3) << "in a login, with that of the main screen itself";
    visitor.wait(10);
    questions = 0;
    visitor.wait(60);
    EXPECT_EQ(questions, 0) << "in a quiet minute";
    hear = before;
}

TEST_F(OverlayTest, AQuestionThatComesAfterAStallIsNotAnsweredUnread)
{
    visitor.wait(6); // the server has told its time
    ModuleManager::Instance()->showTipAskModule("", "Fill all yards?", "", "", "", nullptr, nullptr);
    msg::SCOpenUrl question;
    question.set_title("Read the news?");
    question.set_url("https://example.com");
    question.set_force(false);
    server.send(question);
    putAway(7);
    ASSERT_TRUE(waitFor([] { return find("Read the news?"); }));
    tapAt(Eyes::middleOf(find("btn_yes")));
    EXPECT_TRUE(find("Read the news?")) << "the tap was meant for the question before";
}

TEST_F(OverlayTest, TheMapStandsStillOnlyWhileTheBuildMenuIsSeen)
{
    ConfConstants& constant = ConfConstants::m_rows[9999];
    constant.field = "ENABLE_BUILDING_SHOP_OPTIMIZATION";
    constant.value = "1";
    const auto moves = [] { return ProcessManager::Instance()->getProcessDict(AnimationGroup::Map).running; };
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"by a tap beside it", [&] { tap("panel_close_self"); }},
        {"by a choice", [&] { tap("Oil pump"); }},
        {"with the login", [&] { logInAgain(); }},
        {"below a battle", [] { FightCSHelper::CSSelfBattle(); }},
    };
    for (const auto& [how, close] : ways) {
        tap("btn_shop");
        EXPECT_TRUE(waitFor([&] { return !moves(); })) << how;
        close();
        EXPECT_TRUE(waitFor(moves)) << how;
    }
}

TEST_F(OverlayTest, TheChatBarGivesWayAndComesBackByItself)
{
    const auto barIsShown = [] { return find("channel_1", module(ModuleId::ChatDialog)) != nullptr; };
    const auto expectBar = [&](bool shown, const char* when) { EXPECT_TRUE(waitFor([&] { return barIsShown() == shown; }, 3)) << when; };
    expectBar(true, "at home");
    tap("btn_shop");
    expectBar(false, "over the build menu");
    tap("Oil pump");
    ASSERT_TRUE(waitFor([] { return pending(); }));
    visitor.wait(1);
    expectBar(false, "while a building is placed");
    tap("btn_no");
    expectBar(true, "after a cancelled placing");
    select(unitOf(BuildingType::Headquarters));
    expectBar(false, "below a building's buttons");
    tapGround();
    expectBar(true, "after them");

    tapNear("btn_1", "Inspect");
    ASSERT_TRUE(sees("Player card"));
    face().setFaceNodeVisible({}); // as the step of a guide does
    face().showBuildingInfoModule(false);
    expectBar(false, "over another view");
    tap("Home");
    expectBar(true, "after it");
    ModuleManager::Instance()->showModule(ModuleId::Bag);
    ModuleManager::Instance()->removeNormalModules();
    expectBar(true, "after panels that were cleared away");
    run("bar = varn.ModuleManager:Instance():getModule(160) bar:remove()");
    step(2);
    EXPECT_FALSE(barIsShown()) << "a script has taken it away";
    select(unitOf(BuildingType::Headquarters));
    step(2);
    run("bar:show()");
    step(2);
    EXPECT_TRUE(barIsShown()) << "and brought it back";
    tapGround();
    expectBar(true, "where it belongs again");
    face().setFaceNodeVisible({70});
    expectBar(false, "as the tutorial wishes");
    face().setFaceNodeVisible({});
    expectBar(true, "after the tutorial");
}

TEST_F(OverlayTest, ScriptsHearOnceThatSheIsHomeAgain)
{
    run(R"(heard = {}
           for _, event in ipairs { 970800, 980703 } do
               require("handovers").onEvent(event, function() table.insert(heard, event) end)
           end)");
    FightCSHelper::CSSelfBattle();
    ASSERT_TRUE(waitFor([] { return module(ModuleId::Battle); }));
    ModuleManager::Instance()->removeModule(ModuleId::Battle);
    tap("Attack");
    ASSERT_TRUE(waitFor([] { return module(ModuleId::World) && module(ModuleId::World)->isShown(); }));
    ModuleManager::Instance()->removeModule(ModuleId::World);
    run(R"(heard = table.concat(heard, " ") assert(heard == "970800 980703", heard))");
}

TEST_F(OverlayTest, AtHomeWhatSheGainedShowsAndTheCameraComesDownWhereverItIsSent)
{
    const float zoom = city().scale();
    tap("Attack");
    ASSERT_TRUE(waitFor([] { return module(ModuleId::World) && module(ModuleId::World)->isShown(); }));
    say<msg::SCHumanInfoChange>("human { expCur: 7 }");
    ModuleManager::Instance()->removeModule(ModuleId::World);
    EXPECT_TRUE(waitFor([] { return find("img_level", &face())->scaleX() > 1.2f; }));
    city().moveToCenter();
    city().moveToPos(unitOf(BuildingType::Headquarters)->position());
    ASSERT_TRUE(waitFor([] { return !city().isLocked(); }));
    EXPECT_FLOAT_EQ(city().scale(), zoom);
}

TEST_F(OverlayTest, TheTutorialHidesPartsAndGivesBackNoneThatIsLocked)
{
    face().setFaceNodeVisible({9, 37, 95});
    EXPECT_FALSE(find("btn_attack"));
    EXPECT_TRUE(find("node_player"));
    EXPECT_EQ(node("node_right_down.btn_addarmy")->opacity(), 0);
    face().setFaceNodeVisible({95, 2});
    EXPECT_FALSE(find("node_player") || find("btn_shop"));
    EXPECT_TRUE(find("btn_payment_gift")) << "no step names it";
    face().setFaceNodeVisible({});
    EXPECT_TRUE(find("btn_attack") && find("node_player") && find("btn_shop") && find("btn_addarmy"));
    EXPECT_FALSE(find("btn_addarmy_speed") || find("node_liveness"));

    const RewardModel untold; // of a gift for staying
    face().setFaceNodeVisible({73});
    face().setFaceNodeVisible({});
    step(2);
    EXPECT_FALSE(find("node_time_gift_0"));

    // Whether these are there is the scripts' to say.
    for (const bool there : {true, false}) {
        node("node_left.node_btns.node_guild")->setVisible(there);
        face().setFaceNodeVisible({71});
        EXPECT_FALSE(find("node_guild"));
        face().setFaceNodeVisible({});
        EXPECT_EQ(find("node_guild") != nullptr, there);
    }

    EXPECT_EQ(BuildingItem::buildTimeText(90061), "1 d1 h1 min");
    EXPECT_EQ(BuildingItem::buildTimeText(7200), "2 h");
    EXPECT_EQ(std::ranges::count(limitGains(1, 2), LimitGain{BuildingType::Wall, 25}), 1);
}

TEST_P(OverlayShapeTest, NoButtonLeavesTheScreenOrCoversAnother)
{
    const auto check = [&](const std::string& state) {
        std::vector<std::pair<std::string, engine::Rect>> seen;
        const engine::Rect screen({}, ViewSizeManager::Instance()->getDesignSize());
        for (engine::Node* button : shown(&face())) {
            if (!dynamic_cast<engine::Button*>(button) || button->name() == "btn_vip") continue;
            const engine::Vec2 low = button->toWorld({8, 8}),
                               high = button->toWorld({button->contentSize().width - 8, button->contentSize().height - 8});
            const engine::Rect box(low.x, low.y, high.x - low.x, high.y - low.y);
            const std::string name = button->parent()->name() + "." + button->name();
            if (high.y < 0) continue; // it has made room
            EXPECT_TRUE(screen.contains(low) && screen.contains(high)) << name << " " << state;
            for (const auto& [other, taken] : seen) EXPECT_FALSE(box.intersects(taken)) << name << " and " << other << " " << state;
            seen.emplace_back(name, box);
        }
        picture(engine::format("overlay_%s_%gx%g", state, GetParam().width, GetParam().height));
    };
    check("at_rest");
    select(unitOf(BuildingType::GunTower));
    visitor.wait(0.3);
    tap("btn_update");
    picture(engine::format("upgrade_%gx%g", GetParam().width, GetParam().height));
    tap("btn_no");
    ASSERT_TRUE(sees("btn_finishnow"));
    visitor.wait(0.3);
    check("selected");
    tap("btn_shop");
    picture(engine::format("menu_%gx%g", GetParam().width, GetParam().height));
}

INSTANTIATE_TEST_SUITE_P(Screens, OverlayShapeTest,
                         testing::Values(engine::Size(1136, 640), engine::Size(1420, 640), engine::Size(1024, 768)));

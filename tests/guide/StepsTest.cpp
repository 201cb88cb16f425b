// Steps by themselves, in rows of the test's own: what each kind points at, and how a step begins and ends.
#include "engine/files/Files.h"
#include "engine/layout/Layout.h"
#include "engine/widget/VideoPlayer.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/record/FightReportBuilder.h"
#include "game/city/CityEvents.h"
#include "game/city/mainface/BuildingModule.h"
#include "game/city/mainface/MainFaceModule.h"
#include "game/config/ConfButtonHide.h"
#include "game/config/ConfNoviceExperience.h"
#include "game/config/ConfPlot.h"
#include "game/config/ModuleId.h"
#include "game/config/ServerConfig.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/layer/LayerManager.h"
#include "game/guide/GuideEvents.h"
#include "game/guide/PlotModule.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/world/hud/WorldModuleUi.h"
#include "server/chat/Mail.h"
#include "tests/guide/GuidedTest.h"
#include "tests/support/ModelTest.h"

#include <bag.pb.h>
#include <shop.pb.h>

using namespace varn;
using engine::Node;

namespace {

// In the grown base.
constexpr int32_t kHeadquarters = 11010, kCloud = 1003000, kOldMine = 1001002;
constexpr int32_t kStoryOfCloud = 25001;

// Each test writes its own rows into ConfGuide::m_rows, starts one with startGuide and then looks
// at the overlay, the hand and the messages that reached the server. Small numbers such as 1 and 2
// are used again and again, even within one test, so a row holds what the latest call of row() and
// the changes after it put there.
class Steps : public test::GuidedTest {
protected:
    // base() and veteran() have to be static: they are called here before the base class, and with
    // it the object, is constructed.
    Steps() : GuidedTest(veteran(base())) {}
    static test::Base base()
    {
        test::Base base = test::grownBase();
        base.more += " techs: 20201";
        return base;
    }

    // One with a hand that locks the screen.
    static ConfGuide& row(int32_t sn, const std::string& target, int32_t next = 0)
    {
        // Assigning an empty row first wipes whatever an earlier use of the number left, such as
        // autoRun or hide. The reference leads into the table itself, so a caller can still change
        // the row afterwards, but should do so before startGuide.
        ConfGuide& step = ConfGuide::m_rows[sn] = {};
        step.sn = sn;
        step.target = target;
        step.nextID = next;
        step.type = GuideModel::ThirdType;
        step.lockScreen = step.showMainCity = true;
        step.arrowType = 1;
        step.arrow = 7;
        step.arrowTarget = 2;
        return step;
    }
    // What a story's speaker says stands in it.
    static Node* storyBox() { return find("kuang", overlay()); }
    // The row has no next step, so the guide is over as soon as this one step is passed.
    static void begin(const std::string& target)
    {
        row(1, target);
        guide().startGuide(1);
    }

    // The hand points at it, and a tap there ends the step.
    testing::AssertionResult passes(const std::string& target)
    {
        begin(target);
        // The wait ends in two ways, with a hand or with the overlay gone. The second look at
        // overlay() tells them apart: a step that vanished without showing a hand counts as a
        // failure, although followsToTheEnd() alone would accept it.
        if (!waitFor([] { return !overlay() || Eyes::hand(); }) || !overlay() || !followsToTheEnd())
            return testing::AssertionFailure() << target << " is not passed: " << screen();
        return testing::AssertionSuccess();
    }
    // For what the sample content hides.
    std::string nameOfTarget(const std::string& target)
    {
        begin(target);
        // Nothing is tapped here, the target is only looked up. A target that does not come within
        // the wait gives "nothing". The overlay is read without a check, so this suits only steps
        // that stay up by themselves, and the guide is removed afterwards because nobody passes
        // it.
        const std::string name = waitFor([] { return overlay()->target(); }) ? overlay()->target()->name() : "nothing";
        guide().removeGuide();
        return name;
    }
    bool opens(ModuleType type)
    {
        return waitFor([=] { return module(type) && module(type)->isShown(); });
    }
    void closeAll()
    {
        // Panels and a building that is being placed are separate things, and removing the modules
        // is followed by an event of its own for the second. The wait gives both time to go before
        // the next tap.
        ModuleManager::Instance()->removeNormalModules();
        ResponderManager::dispatch(Event::PlacingCancelled);
        visitor.wait(0.6);
    }
    void choose(int32_t type)
    {
        closeAll();
        select(unitOf(type));
    }
    // A failed ASSERT leaves only this function, not the test that called it. Callers therefore
    // wrap it in ASSERT_NO_FATAL_FAILURE, or they would go on without a battle.
    void startMission()
    {
        run("require('wire').send('CSBattleInfo', { targetId = 1, targetType = 2, battleType = 1 })");
        ASSERT_TRUE(sees("Retreat"));
        visitor.wait(1);
    }
};

TEST_F(Steps, AListScrollsWhileAStepLeavesTheScreenFree)
{
    say<msg::SCItemChange>("add { itemId: 904 sn: 10002 num: 7 }");
    row(1, "2;3").lockScreen = false;
    guide().startGuide(1);
    tap("btn_bag");
    ASSERT_TRUE(waitFor([] { return Eyes::find("Sell"); }) && overlay());
    // The finger goes down in the middle of the Sell button and moves by 12 before it lifts. That
    // has to count as scrolling and not as a press, even with the guide's overlay above the list.
    // The sync lets a sale that was sent after all arrive before the messages are looked at.
    const engine::Vec2 sell = Eyes::middleOf(Eyes::find("Sell"));
    visitor.drag(sell, sell + engine::Vec2(0, 12));
    sync();
    EXPECT_TRUE(received<msg::CSItemBagSell>().empty());
}

TEST_F(Steps, EachKindFindsItsTargetInTheCity)
{
    ASSERT_TRUE(passes("2;3"));
    ASSERT_TRUE(passes("58;12"));
    EXPECT_TRUE(pending());
    // Three kinds of target that all end at a node named "size" in the building menu. Each round
    // closes everything, opens the menu again through the step "2;3" and sets the scroll position,
    // so that none depends on where the one before left the list.
    for (const char* target : {"17;0;12", "20;0;12", "3;0,0;12;3"}) {
        closeAll();
        ASSERT_TRUE(passes("2;3"));
        DisplayUtil::SetScrollViewPos(MainFaceModule::shown()->getBuildingModule()->getCSBNode(), "scroll", {}, true);
        EXPECT_EQ(nameOfTarget(target), "size");
        tap("panel_close_self");
    }
    closeAll();
    // The same target as the last one above except for its final number, 1 in place of 3. It gets
    // no hand, so nothing can pass the step and it has to be removed by hand.
    begin("3;0,0;12;1");
    visitor.wait(1);
    EXPECT_FALSE(Eyes::hand()) << "another tab is shown";
    guide().removeGuide();

    ASSERT_TRUE(passes("50"));
    closeAll();
    ASSERT_TRUE(passes("53;10"));
    ASSERT_EQ(selected()->type(), BuildingType::Dome);
    ASSERT_TRUE(passes("53;10") && selected()) << "it was selected already";
    ASSERT_TRUE(passes("56"));
    ASSERT_TRUE(opens(ModuleId::WeaponSwitch));
    EXPECT_TRUE(passes("59"));
    EXPECT_EQ(nameOfTarget("60"), "btn_1");

    choose(BuildingType::WeaponCommand);
    EXPECT_TRUE(passes("57") && opens(ModuleId::PowerUp));
    choose(BuildingType::Headquarters);
    EXPECT_EQ(nameOfTarget("86;" + std::to_string(kHeadquarters)), "btn_build_hero");
    EXPECT_EQ(nameOfTarget("87;" + std::to_string(kHeadquarters)), "btn_build_defend");
    EXPECT_EQ(nameOfTarget("44;11001"), "nothing") << "another building is selected";

    choose(BuildingType::Barracks);
    const std::string barracks = std::to_string(selected()->getSn());
    ASSERT_TRUE(passes("44;" + barracks));
    // The second step runs only if the first was passed. Together they may send a single message
    // to complete the upgrade, which is counted after the sync.
    ASSERT_TRUE(passes("46;" + barracks) && passes("47;" + barracks));
    sync();
    EXPECT_EQ(received<msg::CSCompleteUpgradeBuilding>().size(), 1u);
    choose(BuildingType::Research);
    const std::string research = std::to_string(selected()->getSn());
    ASSERT_TRUE(passes("44;" + research));
    ASSERT_TRUE(passes("45;" + research));
    sync();
    // The press may lead to the upgrade itself or to a request for resources, depending on what
    // the base has. The sum of 1 accepts either, but neither none nor both.
    EXPECT_EQ(received<msg::CSUpgradeBuilding>().size() + received<msg::CSFuncNeedResource>().size(), 1u);

    closeAll();
    lookAt(unitById(model().getTroopData()[1]->id));
    ASSERT_TRUE(passes("101;2"));
    EXPECT_EQ(selected()->getData()->serialNumber, 2);
    EXPECT_TRUE(passes("54") && passes("102;3") && passes("103"));
    sync();
    EXPECT_EQ(last<msg::CSChangeControlGroup>().id(), selected()->getUUID());

    closeAll();
    // The second row is written before the start because the first leads on to it. The tap in the
    // corner closes the panel that the first step opened, and only then is the hand followed
    // through the rest.
    row(2, "52");
    row(1, "51", 2).arrowType = 0;
    guide().startGuide(1);
    ASSERT_TRUE(opens(ModuleId::GuideNextStep));
    tapAt({10, 10});
    ASSERT_TRUE(followsToTheEnd());
    EXPECT_FALSE(module(ModuleId::GuideNextStep));

    // The sample layout has no such button.
    auto* gift = engine::Widget::create();
    MainFaceModule::shown()->getContentNode("node_right_down")->addChild(gift, 0, "btn_maingift");
    EXPECT_EQ(nameOfTarget("85"), "btn_maingift");
}

TEST_F(Steps, EachKindFindsItsTargetInTheMailAndInTheWorld)
{
    server::World& world = server.world();
    server::sendSystemMail(
        world, *world.players.find(human().id()), "Pay day", "Here it is.", {server::currencyBonus(CurrencyType::Diamond, 7)});
    ASSERT_TRUE(passes("81") && opens(ModuleId::MailView));
    sync(); // the tutorial's end has been paid
    // Read only once that payment is in, so that the difference of 7 below comes from the mail
    // alone.
    const int64_t diamonds = human().diamond();
    EXPECT_EQ(nameOfTarget("82"), "nothing") << "the list has no pages";
    tapNear("Read", "Pay day");
    ASSERT_TRUE(passes("83"));
    sync();
    EXPECT_EQ(human().diamond(), diamonds + 7);

    closeAll();
    ASSERT_TRUE(passes("9"));
    ASSERT_TRUE(passes("55") && opens(ModuleId::WorldHelp));
    closeAll();
    bring(cloud(kCloud).getNode());
    ASSERT_TRUE(passes("68;" + std::to_string(kCloud)));
    // The story's row is tied to the cloud that the step before has just dealt with. The wait for
    // its line shows that this story cuts in on step 1, and followsToTheEnd() then has to get
    // through what is left. Using at() makes a missing sample row fail here, where [] would add an
    // empty one.
    ConfGuide::m_rows.at(kStoryOfCloud).parameter1 = kCloud;
    row(1, "69");
    guide().startGuide(1);
    EXPECT_TRUE(follows([] { return find("The clouds part!*"); })) << "the cloud's own guide";
    ASSERT_TRUE(followsToTheEnd());

    bring(place(kOldMine).getPosNode());
    ASSERT_TRUE(passes("10;" + std::to_string(kOldMine)));
    EXPECT_EQ(nameOfTarget("11"), "btn_attack");
    // Nothing was delivered for a report 404, unlike report 7 in the battle test below. This
    // target and the next still do not leave the player without a hand: both fall back to
    // btn_home.
    EXPECT_EQ(nameOfTarget("38;404"), "btn_home");
    EXPECT_EQ(nameOfTarget("999"), "btn_home");

    row(GuideModel::StepOfWorld, "1").lockScreen = false;
    guide().startGuide(GuideModel::StepOfWorld);
    tap(WorldModuleUi::shown()->getContentNode("right_down.btn_home"));
    EXPECT_TRUE(waitFor([] { return progress().isFinished(GuideModel::StepOfWorld); }));
}

// The step is started in the city, where it shows no hand, and again outside with a panel open,
// where it shows none either. After closeAll() there is no third start: the hand has to come by
// itself once the way is free.
TEST_F(Steps, OneThatPointsIntoTheWorldWaitsUntilThePlayerIsThere)
{
    row(1, "10;" + std::to_string(kOldMine)).lockScreen = false;
    guide().startGuide(1);
    visitor.wait(1);
    EXPECT_FALSE(Eyes::hand());
    goOut();
    bring(place(kOldMine).getPosNode());
    ModuleManager::Instance()->showModule(ModuleId::WorldHelp);
    guide().startGuide(1);
    visitor.wait(1);
    EXPECT_FALSE(Eyes::hand()) << "not through a panel";
    closeAll();
    EXPECT_TRUE(waitFor(Eyes::hand));
    EXPECT_TRUE(followsToTheEnd());
}

TEST_F(Steps, OneThatThePlayerWalksAwayFromLeavesTheCityInSight)
{
    // The base is a veteran's, for whom the main chain is over. Without this a step of type
    // MainChain would not be a fair test of one still under way.
    progress().setIsType1GuideFinished(false);
    ConfGuide& step = row(1, "1");
    step.type = GuideModel::MainChain;
    step.lockScreen = false;
    step.hide = 99;
    ConfButtonHide& hidden = ConfButtonHide::m_rows[99];
    std::tie(hidden.button1, hidden.button2) = std::tuple(73, 82); // the gift for staying, and the league's calls
    // Makes sure the part is there beforehand, so that its absence later can be put down to the
    // step's hide row.
    ASSERT_TRUE(find("node_time_gift_0"));
    guide().startGuide(1);
    goOut();
    tap("btn_home");
    ASSERT_TRUE(sees("btn_attack"));
    EXPECT_EQ(shownStep(), 1);
    PlayerModel::Instance()->setGameDatas(ModuleId::MainFace, 9, 1);
    const auto expectParts = [&](bool there) {
        // The event makes the main screen go over its parts again. The hidden ones must stay away
        // after such a refresh too, and come back by the same route once the guide is removed.
        ResponderManager::dispatch(Event::PlayerRecordChanged);
        visitor.wait(1.5);
        for (const char* part : {"node_time_gift_0", "node_cooperation"}) EXPECT_EQ(find(part) != nullptr, there) << part;
    };
    expectParts(false);
    for (const Node* part : MainFaceModule::shown()->children())
        EXPECT_FALSE(dynamic_cast<const engine::ColorLayer*>(part) && part->isShown()) << "the black cover";
    run("varn.GuideManager:Instance():removeGuide()");
    expectParts(true);
}

TEST_F(Steps, ATargetThatClosesUnderTheFingerIsNotPressed)
{
    const auto touch = [](engine::EventDispatcher::Phase phase, const Vec2& point) {
        engine::Director::instance().events().touch(phase, {{0, point}});
    };
    begin("2;1");
    ASSERT_TRUE(waitFor(Eyes::hand));
    const Vec2 button = Eyes::middleOf(find("btn_shop"));
    // The touch is sent in two halves so that the screen can disappear between them. The finger
    // lifts where the button was, yet the step must stay open and the building menu closed. With
    // the screen back, the same step can still be followed to its end.
    touch(engine::EventDispatcher::Phase::Began, button);
    MainFaceModule::shown()->setVisible(false);
    touch(engine::EventDispatcher::Phase::Ended, button);
    MainFaceModule::shown()->setVisible(true);
    EXPECT_FALSE(overlay()->isPassed());
    EXPECT_FALSE(MainFaceModule::shown()->getBuildingModule()->isVisible());
    EXPECT_TRUE(followsToTheEnd());
}

TEST_F(Steps, AButtonThatRestsKeepsItsStep)
{
    bool rests = true;
    begin("2;1");
    ASSERT_TRUE(waitFor(Eyes::hand));
    // The button asks the lambda whenever it needs to know, and the lambda reads the local by
    // reference. Setting rests to false below is therefore enough to wake it, and the variable has
    // to outlive the last tap.
    dynamic_cast<engine::Widget&>(*find("btn_shop")).restWhile([&] { return rests; });
    tapAt(Eyes::middleOf(find("btn_shop")));
    EXPECT_FALSE(overlay()->isPassed());
    rests = false;
    EXPECT_TRUE(followsToTheEnd());
    EXPECT_TRUE(MainFaceModule::shown()->getBuildingModule()->isVisible());
}

TEST_F(Steps, OneThatClearsTheMainScreenWaitsForTheEndOfABattle)
{
    ASSERT_NO_FATAL_FAILURE(startMission());
    // In the city test these targets are found in the building menu. Here the Retreat button must
    // still be there after a second, so the battle was not cleared away for the menu's sake.
    for (const char* target : {"3;0,0;12;3", "20;0;12"}) {
        begin(target);
        visitor.wait(1);
        EXPECT_TRUE(find("Retreat")) << target;
    }
}

TEST_F(Steps, InABattleTheyPressItsButtonsMoveItsCameraAndPauseIt)
{
    // The yards are put into group 1 before the mission starts, so that the battle has a group for
    // the step that selects one.
    for (const BaseTroopData* yard : model().getTroopData())
        if (yard->type == BuildingType::Troops)
            run(engine::format("require('wire').send('CSChangeControlGroup', { id = %d, groupId = 1 })", yard->id));
    ASSERT_NO_FATAL_FAILURE(startMission());
    test::EventLog events({Event::GuidedBattleButton, Event::GuidedBattleTap, Event::GuidedCameraMove, Event::GroupSelected});
    EXPECT_TRUE(passes("106;2") && passes("12;0") && passes("14;0"));
    // With parentheses this is a vector of three equal events, one for each step passed above. The
    // braces further down make a vector of one. Each take() also empties the log, so the next
    // check sees only what came after it.
    EXPECT_EQ(events.take(), std::vector<int>(3, Event::GuidedBattleButton));
    for (Node* button : shown())
        if (const auto* widget = dynamic_cast<engine::Widget*>(button)) EXPECT_FALSE(widget->isHighlighted()) << widget->name();

    begin("15;35,15;47.5,31");
    EXPECT_FLOAT_EQ(NGuideModule::getTargetRect(*Tutorial::step()).width, 142);
    ASSERT_TRUE(waitFor(Eyes::hand));
    tapAt({600, 400});
    EXPECT_FALSE(overlay()->isPassed());
    ASSERT_TRUE(followsToTheEnd());
    EXPECT_EQ(events.take(), std::vector<int>{Event::GuidedBattleTap});
    EXPECT_TRUE(passes("104;0"));
    EXPECT_EQ(events.take(), std::vector<int>{Event::GroupSelected});

    ConfGuide& move = row(1, "13;30,20;50,50", 2);
    // The camera step is left by its timer of one second and not by the tap at 0.3 seconds, and it
    // reports its move once. The pause comes later: 1.7 seconds into step 2 the battle still runs,
    // 0.6 seconds after that it stands.
    std::tie(move.autoRun, move.autoRunTime) = std::tuple(true, 1.0f);
    row(2, "105;1;2500", 3);
    row(3, "105;0;9000", 4);
    row(4, "1").battleSkipID = "2;4";
    guide().startGuide(1);
    visitor.wait(0.3);
    tapAt({600, 400});
    ASSERT_TRUE(waitFor([] { return shownStep() == 2; }, 1));
    EXPECT_EQ(events.take(), std::vector<int>{Event::GuidedCameraMove});
    visitor.wait(1.7);
    EXPECT_FALSE(BattleManager::Instance()->isBattlePause());
    visitor.wait(0.6);
    EXPECT_TRUE(BattleManager::Instance()->isBattlePause());
    tapAt({600, 400});
    EXPECT_FALSE(BattleManager::Instance()->isBattlePause()) << "a tap must not leave it paused";

    // The result frees the screen, and leaving it ends the step.
    ASSERT_TRUE(sees("Victory", 200));
    visitor.wait(4);
    tap("Return");
    ASSERT_TRUE(waitFor([] { return !overlay(); }));
    EXPECT_TRUE(progress().isFinished(4));

    // The record of the battle just fought serves as the report, so this has to come after the
    // victory. The 7 in the file name is the 7 in the target "38;7".
    deliver("battle_report/7.br", std::string(FightReportBuilder::Instance()->getRecord().content()));
    begin("38;7");
    EXPECT_TRUE(opens(ModuleId::BattleReport));
    EXPECT_TRUE(BattleManager::Instance()->isForGuide());
}

TEST_F(Steps, NothingOfAStepOutlivesItAndNoneHoldsTheScreenForGood)
{
    // A timer whose step was passed by a touch.
    ConfGuide& timed = row(1, "50", 2);
    timed.autoRun = true;
    timed.autoRunTime = 3;
    row(2, "200;1", 3);
    row(3, "1");
    guide().startGuide(1);
    ASSERT_TRUE(follows([] { return shownStep() == 2; }));
    tapAt({500, 300});
    EXPECT_FALSE(overlay()->isPassed());
    ASSERT_TRUE(waitFor([] { return shownStep() == 3; }, 2));
    // Step 1 had a timer of 3 seconds but was passed by touch. Waiting 4 seconds goes beyond it,
    // and an unchanged turn shows that the old timer did not touch the step now shown.
    const uint32_t turn = overlay()->turn();
    visitor.wait(4);
    EXPECT_EQ(overlay()->turn(), turn);

    // Steps that give way at once leave the screen as the next one wants it.
    row(1, "200;0", 2).hide = 1;
    row(2, "6;999;3").showMainCity = false;
    row(3, "1").lockScreen = false;
    guide().startGuide(1);
    // There is no wait before this check: both steps have to give way within startGuide itself.
    // Step 1 hid parts and step 2 the main city, so the tap on the bag proves that step 3 got its
    // own screen back.
    EXPECT_EQ(shownStep(), 3);
    closeAll();
    tap("btn_bag");
    EXPECT_TRUE(opens(ModuleId::Bag));
    closeAll();

    // The step leaves for step 3 without a tap on its target. Row 3 is still the one written
    // above.
    row(1, "2;1").exception = "11001;3";
    guide().startGuide(1);
    EXPECT_TRUE(waitFor([] { return shownStep() == 3; }));
    begin("53;99");
    EXPECT_TRUE(waitFor([] { return !overlay(); })) << "without such a building";

    // A circle of steps, a target that never comes, one that is no button, a story without lines that waits for no tap.
    row(1, "0", 2).autoRun = row(2, "0", 1).autoRun = true;
    row(3, "1").hide = 1;
    row(4, "80").smallTarget = "always";
    row(5, "").front = 999;
    ConfGuide::m_rows[5].autoRun = ConfGuide::m_rows[5].hideBase = true;
    // Step 2 is left out because it belongs to the circle that 1 starts. After 5 seconds there
    // must be no way out yet, but within 20 more it has to be offered. Taking it must undo the
    // hiding that rows 3 and 5 asked for, hence the look at the bag and the headquarters.
    for (const int32_t sn : {1, 3, 4, 5}) {
        guide().startGuide(sn);
        visitor.wait(5);
        EXPECT_FALSE(find("btn_pass"));
        ASSERT_TRUE(sees("Skip the tutorial", 20)) << sn;
        if (sn == 3) snapshot("tutorial_way_out");
        tap("Skip the tutorial");
        EXPECT_FALSE(overlay()) << sn;
        EXPECT_TRUE(find("btn_bag") && unitOf(BuildingType::Headquarters)->isShown()) << sn;
    }

    // A step that waits starts no other, and takes no touches meanwhile.
    row(1, "50", 3).isWait = true;
    guide().startGuide(1);
    ASSERT_TRUE(follows([] { return overlay()->isPassed(); }));
    visitor.wait(1);
    EXPECT_EQ(shownStep(), 1);
    closeAll();
    tap("btn_bag");
    EXPECT_TRUE(opens(ModuleId::Bag));
}

TEST_F(Steps, EveryHandAndArrowPointsAtItsTarget)
{
    struct Case {
        int32_t type, arrow, place;
        float rotation;
    };
    // In order: arrowType, arrow, arrowTarget and the rotation expected. The loop adds hands 7 to
    // 13, all unrotated, which makes 11 cases.
    std::vector<Case> cases{{2, 1, 2, 180}, {2, 6, 1, 315}, {3, 14, 2, 135}, {1, 3, 1, 0}};
    for (int32_t hand = 7; hand <= 13; ++hand) cases.push_back({1, hand, 2, 0});
    for (const Case& each : cases) {
        ConfGuide& step = row(1, "9");
        std::tie(step.arrowType, step.arrow, step.arrowTarget) = std::tie(each.type, each.arrow, each.place);
        step.arrowX = -10;
        step.front = 13001;
        guide().startGuide(1);
        ASSERT_TRUE(waitFor(Eyes::hand));
        const Node* arrow = Eyes::hand()->parent();
        EXPECT_EQ(arrow->rotation(), each.rotation);
        // Place 2 hangs the arrow on the overlay itself, place 1 on something else. The point on
        // the screen must be the same either way: the middle of btn_attack moved by arrowX, 10 to
        // the left, with less than 1 to spare.
        EXPECT_EQ(arrow->parent() == overlay(), each.place == 2);
        EXPECT_LT(Eyes::middleOf(Eyes::hand()).distance(Eyes::middleOf(find("btn_attack")) + Vec2(-10, 0)), 1);
        EXPECT_LT(Eyes::middleOf(find("Open the build menu.")).distance({568, 512}), 1);
        if (each.type == 3) snapshot("tutorial_arrow");
    }
    guide().removeGuide();
    EXPECT_FALSE(Eyes::hand());
}

TEST_F(Steps, EveryFilmEndsOnceAndStartsTheNextStep)
{
    test::EventLog events({Event::FilmOver});
    const auto play = [](const std::string& target) {
        row(1, target, 2);
        row(2, "1", 3);
        guide().startGuide(1);
    };
    const auto endsWithin = [&](double seconds) {
        const bool ended = waitFor([] { return shownStep() == 2; }, seconds);
        // Longer than the film, which is still running after 12 seconds and over by 14. A second
        // FilmOver would fall into this wait and make the count 2, and leftovers of the film would
        // still be found.
        visitor.wait(15);
        return ended && events.take().size() == 1 && !find("convoy") && !find("node_movie");
    };
    play("48;arrival");
    EXPECT_FALSE(find("Skip"));
    tapAt({500, 300});
    visitor.wait(12);
    EXPECT_EQ(shownStep(), 1);
    EXPECT_TRUE(endsWithin(2));
    play("48;arrival");
    tap("Skip");
    EXPECT_TRUE(endsWithin(0));
    // Neither of these can be played. The step must not hang on them: it reports its one FilmOver
    // and moves on with no time allowed for waiting.
    for (const char* unplayable : {"48;missing", "48;nguide_film"}) {
        play(unplayable);
        EXPECT_TRUE(endsWithin(0)) << unplayable;
    }

    AudioManager& audio = *AudioManager::Instance();
    play("49;intro");
    EXPECT_FALSE(audio.getMusicOn());
    auto& video = dynamic_cast<engine::VideoPlayer&>(*find("node_movie")->children().at(0));
    // Pausing the player from outside must not strand the guide. The video goes on playing and the
    // step still ends within 4 seconds.
    video.pause();
    EXPECT_TRUE(video.isPlaying());
    EXPECT_TRUE(endsWithin(4));
    EXPECT_TRUE(audio.getMusicOn());
    audio.setMusicOn(false);
    play("49;intro");
    tapAt({500, 300});
    EXPECT_TRUE(endsWithin(0.3));
    EXPECT_FALSE(audio.getMusicOn()) << "the player had turned it off";

    play("48;arrival");
    // Jumping to step 2 abandons the film halfway. The wait outlasts it, so an end reported late
    // would show up in the log.
    guide().startGuide(2);
    visitor.wait(15);
    EXPECT_TRUE(events.take().empty()) << "the film of a step that is over";
}

TEST_F(Steps, AStoryGoesPartByPartOrEndsByItself)
{
    const auto addLine = [](int32_t sn, int32_t seat, int32_t color, int32_t figure) -> ConfPlot& {
        ConfPlot& line = ConfPlot::m_rows[sn];
        line.sn = sn;
        std::tie(line.plotID, line.seat, line.color, line.figure) = std::tuple(7, seat, color, figure);
        // The last letters take two bytes each in UTF-8, so the text has more bytes than
        // characters while it is being typed out.
        line.content1 = engine::format("Line %d, which takes a while to type: \u00e4\u00f6\u00fc.", sn);
        return line;
    };
    ConfPlot& first = addLine(1, 1, 0, 1);
    first.content2 = "Its second part.";
    first.content3 = "Its third.";
    addLine(2, 2, 6, 99); // a speaker that does not exist
    // Comes after the lines are in the table, so that the model picks them up. Their plotID of 7
    // is what tell() puts into the step's front.
    progress().initPlots();
    // With 0 seconds autoRun stays off and the story waits for taps. Anything above lets it run by
    // itself.
    const auto tell = [&](float seconds) {
        ConfGuide& step = row(1, "");
        std::tie(step.front, step.arrowType, step.autoRun, step.autoRunTime) = std::tuple(7, 0, seconds > 0, seconds);
        guide().startGuide(1);
        ASSERT_TRUE(waitFor(storyBox));
    };
    const auto says = [] { return wordsOf(find("txt", storyBox())); };
    const auto tapOn = [&] { tapAt({500, 400}); };

    tell(3);
    tapOn();
    EXPECT_NE(says(), first.content1) << "it is still coming in";
    ASSERT_TRUE(waitFor(Eyes::hand));
    tapOn();
    EXPECT_EQ(says(), first.content1);
    EXPECT_EQ(storyBox()->parent()->children().back()->position().x, -88);
    // The text is complete, so this tap moves on to the second part. The 5 seconds exceed the
    // step's autoRunTime of 3, so a story still running by itself would have left that part by
    // now.
    tapOn();
    visitor.wait(5);
    EXPECT_EQ(says(), "Its second part.") << "a tap ends the running by itself";
    // Two taps for one part: the first brings the third part in, the second completes its text
    // before it is typed out.
    tapOn();
    tapOn();
    EXPECT_EQ(says(), "Its third.");
    tapOn();
    ASSERT_TRUE(sees("Line 2*"));
    EXPECT_EQ(storyBox()->parent(), DisplayUtil::GetChildByName(find("node_left", overlay()), "node_4"));
    ASSERT_TRUE(followsToTheEnd());

    // The buttons of the chosen building make room for it, and the tiles come back to theirs.
    const float height = find("node_development")->position().y;
    choose(BuildingType::Headquarters);
    ASSERT_LT(find("node_development")->position().y, height);
    tell(1);
    EXPECT_TRUE(waitFor([] { return !overlay(); }, 2));
    EXPECT_EQ(find("node_development")->position().y, height);
    // A device that never tells of an animation's end.
    ServerConfig::Instance()->setSwitch("guide_delay", "true");
    tell(0.5f);
    visitor.waitFor([&] { return timesLogged("plotAutoRun") == 2; });
    // From here the animation stands still and its end is not reported. The story must
    // nevertheless be gone within 2.5 seconds of the last tap.
    engine::LayoutLoader::runningTimeline(find("panel_stop", overlay()->target())->parent())->pause();
    tapOn();
    visitor.wait(3);
    tapOn();
    EXPECT_TRUE(overlay());
    EXPECT_TRUE(waitFor([] { return !overlay(); }, 2.5));

    tell(0);
    // The node is remembered to compare its identity: a story built anew would have another target
    // even if it showed the same words.
    const Node* told = overlay()->target();
    LayerManager::Instance()->getGuideLayer()->setVisible(false);
    visitor.wait(1);
    EXPECT_EQ(overlay()->target(), told) << "it does not begin anew out of sight";
    LayerManager::Instance()->getGuideLayer()->setVisible(true);
    begin("1");
    EXPECT_FALSE(storyBox()) << "another step has taken its place";
}

TEST_F(Steps, TriggersStartWhatIsDueAndTheLastPanelClosesItsGaps)
{
    struct Case {
        int32_t trigger, cancel;
        bool finished, starts;
    };
    for (const Case& each :
         {Case{4, 0, false, true},
          {4, 4, false, false},
          {6, 0, true, true},
          {7, 0, true, false},
          {8, 0, false, true},
          {5, 0, false, false}}) {
        // Gives each case a number of its own: trigger 4 with cancel 4 becomes 144, with cancel 0
        // it is 140. The row carries it as parameter1 too, so the event sent below is meant for
        // this row alone.
        const int32_t sn = 100 + 10 * each.trigger + each.cancel;
        ConfGuide& step = row(sn, "1");
        std::tie(step.type, step.trigger, step.cancel, step.parameter1) = std::tuple(GuideModel::Triggered, each.trigger, each.cancel, sn);
        // The model is set up again after the row is filled, and the finish mark is added after
        // that. The cases show that a finished step starts again under trigger 6 but not under
        // trigger 7.
        progress().initDatas();
        if (each.finished) progress().addFinishId(sn);
        ResponderManager::dispatch(Event::GuideTriggered, sn);
        EXPECT_EQ(overlay() != nullptr, each.starts) << sn;
        guide().removeGuide();
    }

    // With this value in row 2 the panel closes up: node_2 shows the number 4 and there is no
    // node_4.
    ConfNoviceExperience::m_rows[2].p2 = 999;
    ModuleManager::Instance()->showModule(ModuleId::GuideNextStep);
    EXPECT_EQ(wordsOf(find("txt_num", find("node_2", module(ModuleId::GuideNextStep)))), "4");
    EXPECT_FALSE(find("node_4", module(ModuleId::GuideNextStep)));
    tapAt({10, 10});
    EXPECT_FALSE(module(ModuleId::GuideNextStep));

    ModuleManager::Instance()->showModule(ModuleId::GuideNextStep);
    tap("Find a league");
    ASSERT_TRUE(opens(ModuleId::Guild));
    EXPECT_EQ(dynamic_cast<BaseTabsUIModule&>(*module(ModuleId::Guild)).getTabIndex(), 2);
    EXPECT_FALSE(module(ModuleId::GuideNextStep));
}

TEST_F(Steps, AStoryWithoutAnimationsIsToldAllTheSame)
{
    const std::string path = "csd/tutorial/tutorial_dialog_IO.csb";
    std::string layout = engine::files::read(path);
    // Swaps the two characters "t for "_ so that the key reads "_imeline" and the layout has no
    // timeline under the expected name. The length stays the same. Were the key absent, replace
    // would throw instead of delivering an unchanged file.
    deliver(path, layout.replace(layout.find("\"timeline\""), 2, "\"_"));
    row(1, "").front = 11003;
    guide().startGuide(1);
    ASSERT_TRUE(waitFor(storyBox));
    int taps = 0;
    // Each line takes two taps, one to complete it and one to leave it, so three lines make 6. The
    // limit of 10 keeps a story that does not end from looping forever.
    for (; taps < 10 && storyBox(); ++taps) tapAt({500, 400});
    EXPECT_EQ(taps, 6) << "three lines, each completed and left";
    EXPECT_TRUE(waitFor([] { return !overlay(); }));
}

} // namespace

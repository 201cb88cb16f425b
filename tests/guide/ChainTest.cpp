// The sample tutorial, played by somebody who knows nothing but to tap where the hand points.
#include "game/config/ModuleId.h"
#include "game/core/layer/LayerManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/model/ModelEvents.h"
#include "game/net/MsgManager.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/FightCSHelper.h"
#include "tests/guide/GuidedTest.h"
#include "tests/support/Gateways.h"

#include <session.pb.h>

#include <random>
#include <set>

using namespace varn;
using Phase = engine::EventDispatcher::Phase;

namespace {

// Plays the tutorial against a test server through the game's own screen. The fixtures prepare a
// base or a saved progress; then follows() taps where the hand points until a condition holds, and
// followsToTheEnd() until the tutorial is over. In between the tests disturb it with lost
// connections, slow answers, an emptied purse, stray touches or an early retreat. At the end they
// look at the saved steps, the model and the messages the server received, where a deed that was
// done twice would show.
constexpr int32_t kBattleLesson = 16000, kVictoryStory = 17000, kLastStep = 17002;

class Chain : public test::GuidedTest {
protected:
    using GuidedTest::GuidedTest;

    // Whatever happened on the way, everything was done once, and the screen is the player's.
    void expectAllLearned()
    {
        // First, so that what is still on its way between game and server is counted below.
        sync();
        EXPECT_TRUE(progress().getIsType1GuideFinished());
        EXPECT_TRUE(progress().isFinished(kLastStep));
        EXPECT_EQ(model().getBuildingNum(BuildingType::Radar), 1);
        EXPECT_EQ(model().getHeadquartersLevel(), 2);
        // Exactly one: two would mean that a step led back had been paid for again, none that it
        // had been passed over.
        EXPECT_EQ(received<msg::CSBuyBuilding>().size(), 1u);
        EXPECT_EQ(received<msg::CSCompleteUpgradeBuilding>().size(), 1u);
        // The bag and the headquarters are hidden while the tutorial runs, and their return shows
        // that the screen is free.
        EXPECT_TRUE(sees("btn_bag"));
        EXPECT_TRUE(unitOf(BuildingType::Headquarters)->isShown());
    }
    // On the server; the game is not told.
    void setPurse(int64_t stock, int64_t diamonds)
    {
        msg::DHuman& purse = *server.world().players.find(human().id())->mutable_human();
        purse.set_gold(stock);
        purse.set_oil(stock);
        purse.set_diamond(diamonds);
    }
    static engine::Node* openQuestion()
    {
        // A refusal is looked for before a yes, so a question is declined where that is possible.
        // While the hand is there nothing counts as a question, as the hand says what to tap.
        for (const char* answer : {"btn_no", "btn_close", "btn_yes"})
            if (engine::Node* button = find(answer, LayerManager::TopLayer()); button && !Eyes::hand()) return button;
        return nullptr;
    }
    // Unless it is the tutorial's own, to which the hand comes soon.
    void answer()
    {
        visitor.wait(1);
        // Looks again after the wait, in which the question may have gone or the hand arrived.
        if (engine::Node* button = openQuestion()) tap(button);
    }
};

TEST_F(Chain, TheHandLeadsToTheFirstVictoryAndThenLeavesThePlayerAlone)
{
    ASSERT_TRUE(follows([] { return find("convoy"); }));
    EXPECT_FALSE(unitOf(BuildingType::Headquarters)->isShown());
    ASSERT_TRUE(follows([] { return find("Your gold mine*"); }));
    // Noted before the mine is emptied, which must have brought at least 400 by the time the build
    // menu is asked for.
    const int64_t gold = human().gold();
    EXPECT_FALSE(find("btn_bag"));
    ASSERT_TRUE(follows([] { return find("Open the build menu."); }));
    EXPECT_GE(human().gold(), gold + 400);

    ASSERT_TRUE(follows([] { return shownStep() == kVictoryStory; }));
    // Taken before the reward for the victory, to be compared after the same progress has been
    // sent a second time.
    const int64_t diamonds = human().diamond();
    ASSERT_TRUE(followsToTheEnd());
    expectAllLearned();
    // Sends the last saved progress again, as a game would that got no answer. The reward must not
    // be paid for it again: 40 more, not 80.
    CommonCSHelper::CSSetHumanGuide(last<msg::CSSetHumanGuide>().guideids(), kVictoryStory);
    sync();
    EXPECT_EQ(human().diamond(), diamonds + 40) << "paid once";
    BuildingUnit* barracks = unitOf(BuildingType::Barracks);
    select(barracks);
    // The tutorial kept buildings where they were; now a drag must move one and be sent once.
    dragTo(barracks, barracks->getGridPos() + Vec2(2, -2));
    sync();
    EXPECT_EQ(received<msg::CSMoveBuilding>().size(), 1u);

    logInAgain();
    EXPECT_FALSE(overlay());
    // A tip starts a guide of its own, which leaves the placing to the player.
    tap("Next: build a vehicle factory");
    ASSERT_TRUE(followsToTheEnd());
    // The guide has ended while the new building still waits for its place, which is what leaves
    // the choice to the player.
    ASSERT_TRUE(pending());
    EXPECT_EQ(pending()->getSn(), 321001);
}

// It speaks at every step, and confirms the progress that it is told, after a lost line too.
TEST_F(Chain, WhatTheServerSaysMeanwhileIsInReachAndLeadsNowhereElse)
{
    logInAgain();
    std::set<int32_t> disturbed;
    // The index of the first saved progress that has not been confirmed yet; what was sent before
    // belongs to the past.
    size_t confirmed = received<msg::CSSetHumanGuide>().size();
    const auto hasSaved = [&] { return received<msg::CSSetHumanGuide>().size() > confirmed; };
    // A battle keeps it back until its end.
    const auto sees = [] { return find("Maintenance at noon."); };
    // Follows the hand until there is something to do: a progress to confirm, a notice to close or
    // a step at which nothing has been said. Without the second look at the overlay the body would
    // run once more after the end.
    while (follows([&] { return !overlay() || hasSaved() || sees() || !disturbed.contains(shownStep()); }) && overlay()) {
        if (hasSaved()) {
            msg::SCHumanGuide progress;
            // Takes one message a round and moves on, so each is confirmed once and in the order
            // sent.
            progress.set_guideids(received<msg::CSSetHumanGuide>()[confirmed++].guideids());
            server.send(progress);
        }
        // Once for each step; otherwise a closed notice would come back and the step would not get
        // on.
        if (disturbed.insert(shownStep()).second) say<msg::SCErrorNotice>("type: 1 content: 'Maintenance at noon.'");
        visitor.wait(1); // nothing is answered unread
        // The tutorial may have a button of the same name on the screen, so the one beside the
        // notice is meant.
        if (sees()) tapNear("btn_yes", "Maintenance at noon.");
        ASSERT_TRUE(waitFor([&] { return !sees(); })) << shownStep();
    }
    // The loop also ends when the hand leads no further, and the open overlay tells the two apart.
    ASSERT_FALSE(overlay()) << shownStep() << ": " << screen();
    expectAllLearned();
}

// Who comes back would find his city open, and be locked on the map when the tutorial goes on.
TEST_F(Chain, NothingTakesATapUntilTheProgressIsKnown)
{
    ASSERT_TRUE(follows([] { return find("Open the build menu."); }));
    server.dropClients();
    // Gives the game something to send on the line that was cut.
    CommonCSHelper::CSPing();
    ASSERT_TRUE(sees("The connection to the server was lost.", 45));
    tap("OK");
    // Two seconds for an answer: long enough for the city to be on the screen before the saved
    // progress is known.
    server.behave({.delay = 2000});
    tap("Start");
    ASSERT_TRUE(waitFor([] { return City::shown() && find("btn_attack"); }, 60));
    // Taps the place and not the button, as a player would who sees it and does not know that it
    // is blocked.
    tapAt(Eyes::middleOf(find("btn_attack")));
    visitor.wait(1.2);
    EXPECT_TRUE(find("loading_effect"));
    snapshot("tutorial_awaited");
    server.behave({});
    EXPECT_TRUE(sees("Open the build menu."));
    // The early tap must be lost, not kept and carried out after the progress has come.
    EXPECT_FALSE(isOnMap());
}

// Leaves out the usual arrival, because the test makes an account without a name and logs in by
// itself.
class Nameless : public Chain {
    void SetUp() override {}
};

TEST_F(Nameless, TheChainRestsUntilThePlayerHasAName)
{
    server.world().options.tutorial = true;
    server.addAccount("anna", "secret");
    arrive();
    logInAs("anna", "secret");
    ASSERT_TRUE(waitFor([] { return shownStep() == GuideModel::SpecialStep && find("Scout"); }));
    visitor.wait(0.5);
    tap("Scout");
    ASSERT_TRUE(waitFor([] { return !overlay(); }));
    // The overlay went away for the sake of the name panel; the chain rests and is not done.
    EXPECT_FALSE(progress().getIsType1GuideFinished());

    // Shown again now, the panel may be closed; the adjutant asks once more.
    ModuleManager::Instance()->showModule(ModuleId::CreateRole);
    // Closing without a name must not be a way round it: the special step comes back until a name
    // is taken.
    tap("btn_close");
    ASSERT_TRUE(sees("The general will ask*"));
    ASSERT_TRUE(follows([] { return shownStep() == GuideModel::SpecialStep; }));
    takeName("Anna");
    // The first words of the story come after the name, without another login.
    EXPECT_TRUE(sees("Commander, you are the last*"));
}

// At every step when it begins, or right after its deed and before that is saved. Half the lessons take long enough.
class CutLine : public Chain, public testing::WithParamInterface<std::tuple<bool, bool>> {};

TEST_P(CutLine, ThePlayerComesBackAndGetsThrough)
{
    const auto [afterDeed, late] = GetParam();
    std::set<int32_t> cut;
    // Due is a step of this run's half that has not been cut yet. After a deed it is due when the
    // overlay counts as passed, which means that the player has acted but the step is still shown.
    const auto isDue = [&] {
        const bool ofThisHalf = late == (shownStep() >= kBattleLesson);
        return !overlay() || (ofThisHalf && !cut.contains(shownStep()) && (!afterDeed || overlay()->isPassed()));
    };
    while (follows(isDue) && overlay()) {
        cut.insert(shownStep());
        // The condition is never true, so this just lets a moment pass in which the deed can set
        // out before the line is cut.
        if (afterDeed) stepUntil([&] { return false; }, 0.01, 0.005);
        ASSERT_NO_FATAL_FAILURE(logInAgain()) << shownStep();
    }
    ASSERT_FALSE(overlay()) << shownStep() << ": " << screen();
    // Without this the test would pass even if hardly a step had ever been due.
    EXPECT_GE(cut.size(), 10u);
    expectAllLearned();
    EXPECT_TRUE(progress().isFinished(kVictoryStory));
}

// Makes the test's name from its two values: false and true give AtStepsOfLateLessons.
INSTANTIATE_TEST_SUITE_P(Tutorial, CutLine, testing::Combine(testing::Bool(), testing::Bool()), [](const auto& each) {
    return std::string(std::get<0>(each.param) ? "AfterDeeds" : "AtSteps") + (std::get<1>(each.param) ? "OfLateLessons" : "OfEarlyLessons");
});

// Three times as wide as high, so that there is a lot of screen beside the stories.
class WideChain : public Chain {
    engine::Size window() const override { return {1920, 640}; }
};

TEST_F(WideChain, StrayTouchesAndKeysLeadNowhere)
{
    // Without a seed it gives the same numbers in each run, so a failure can be repeated.
    std::minstd_rand chance;
    const auto anywhere = [&] {
        // Asked anew each time; the fractions run from 0 to 0.99, so a point stays inside the
        // screen.
        const engine::Size screen = ViewSizeManager::Instance()->getDesignSize();
        return Vec2(screen.width * static_cast<float>(chance() % 100) / 100, screen.height * static_cast<float>(chance() % 100) / 100);
    };
    const auto touch = [](Phase phase, int finger, const Vec2& point) {
        // Goes straight to the dispatcher, which lets two fingers be down at once with their own
        // numbers.
        engine::Director::instance().events().touch(phase, {{finger, point}});
    };
    int32_t last = 0;
    int stories = 0;
    // Stops once for each new step, and not before its hand is there, as the target is read from
    // the hand.
    while (follows([&] { return !overlay() || (shownStep() != last && Eyes::hand()); }) && overlay()) {
        last = shownStep();
        if (const auto* veil = dynamic_cast<engine::Widget*>(find("panel_stop", overlay()->target()))) {
            ++stories;
            // The right lower corner, which a veil as wide as the story alone would not reach.
            EXPECT_TRUE(veil->hitTest({ViewSizeManager::Instance()->designWidth - 1, 1})) << "taps go through beside the story";
        }
        const Vec2 target = Eyes::middleOf(Eyes::hand());
        // Without a lock, or with a button for passing on, a stray tap may rightly do something,
        // so strays are sent while this holds.
        const auto locked = [] { return Tutorial::locksScreen() && !find("btn_pass"); };
        // On the target, but not to its end.
        touch(Phase::Began, 0, target);
        // The second finger goes astray under a lock and to the target otherwise. Both are
        // cancelled, so neither may count as a tap.
        touch(Phase::Began, 1, locked() ? anywhere() : target);
        touch(Phase::Cancelled, 1, target);
        touch(Phase::Cancelled, 0, target);
        // Asked again before each attempt, because the tutorial may have moved on in the meantime.
        if (locked()) visitor.drag(target, {1, 1});
        if (locked()) visitor.pinch({500, 300}, 0.5f);
        if (locked()) press(engine::Key::Back);
        for (int i = 0; i < 8 && locked(); ++i) tapAt(anywhere());
    }
    ASSERT_FALSE(overlay()) << shownStep() << ": " << screen();
    // Makes sure that the check of the veil has run at all.
    EXPECT_GT(stories, 0);
    expectAllLearned();
    // Neither the drags nor the stray taps may have carried a building along.
    EXPECT_TRUE(received<msg::CSMoveBuilding>().empty());
}

// A new process, whose player had bought the radar when the last one ended.
class Restarted : public Chain {
protected:
    explicit Restarted(int headquarters = 1) : Chain(base(headquarters)) {}
    // Static, because it is called for the base class's constructor, when the object does not
    // exist yet.
    static test::Base base(int headquarters)
    {
        test::Base base;
        // The saved steps end at 13002, while the buildings below already show more: the game has
        // to see from the city that the purchase is done.
        base.more = R"(techs: 20101 guideIds: '{"ids":[21002,21003,11003,12001,12002,13001,13002],"tfgf":false}')";
        base.add(1, headquarters, 26, 16)
            .add(2, 1, 34, 15, "place: 1")
            .add(31, 1, 33, 9)
            .add(27, 1, 27, 24)
            .add(24, 1, 32, 26)
            .add(30, 1, 28, 8);
        return base;
    }
};

TEST_F(Restarted, ItGoesOnAfterWhatWasDoneAndForgivesARetreat)
{
    ASSERT_TRUE(sees("The radar is up*"));
    // Waits for the part of the battle in which the tutorial lets go of the screen, since before
    // that a retreat is blocked.
    ASSERT_TRUE(follows([] { return Tutorial::step() && !Tutorial::locksScreen() && find("Retreat"); }));
    retreat();
    ASSERT_TRUE(follows([] { return find("Was that all?*"); }));
    ASSERT_TRUE(followsToTheEnd());
    // The radar was there from the start, so buying any building would mean that an old step was
    // repeated.
    EXPECT_TRUE(received<msg::CSBuyBuilding>().empty());
    EXPECT_TRUE(progress().isFinished(kLastStep));
}

class Raised : public Restarted {
protected:
    Raised() : Restarted(3) {}
};

TEST_F(Raised, TheLessonOfAHigherLevelWaitsForTheEndOfTheChain)
{
    ASSERT_TRUE(sees("The radar is up*"));
    // Triggered in the middle of the chain. It must be neither dropped nor shown at once: when its
    // words come, the last step has been finished.
    ResponderManager::dispatch(Event::GuideTriggered, 11003);
    ASSERT_TRUE(follows([] { return find("Most buildings draw*"); }));
    EXPECT_TRUE(progress().isFinished(kLastStep));

    // A tip that comes too early returns when its time has come.
    ASSERT_TRUE(followsToTheEnd());
    tap("Next: build an airfield");
    ASSERT_TRUE(sees("This needs headquarters level 4."));
    // The tip is put away after the refusal, and raising the headquarters from 3 to 4 below brings
    // it back without a new login.
    EXPECT_FALSE(find("Next: build an airfield"));
    // Commands have to be allowed first, or the server would not carry out the one that follows.
    server.world().options.commands = true;
    CommonCSHelper::CSDebugCommand("!building upgrade 1");
    EXPECT_TRUE(sees("Next: build an airfield"));
}

// In higher headquarters a lesson waits from then on.
class Skipped : public Restarted, public testing::WithParamInterface<int> {
protected:
    // The suite's value is the level of the headquarters, which goes straight into the saved base.
    Skipped() : Restarted(GetParam()) {}
};

TEST_P(Skipped, TheFirstBattleTeachesNoMore)
{
    // Here the screen is still locked although the button can be seen; the offer to skip comes
    // later.
    ASSERT_TRUE(follows([] { return find("Retreat") && Tutorial::locksScreen(); }));
    ASSERT_TRUE(sees("Skip the tutorial", 30));
    const int64_t diamonds = human().diamond();
    tap("Skip the tutorial");
    // Noted after the tap: from now on the step must stay the same, through the retreat and two
    // seconds after it.
    const int32_t lesson = shownStep();
    retreat();
    ASSERT_TRUE(sees("Return"));
    visitor.wait(2);
    EXPECT_EQ(shownStep(), lesson);
    EXPECT_FALSE(Eyes::hand());
    // Skipping does not cost the player the reward for the victory.
    EXPECT_EQ(human().diamond(), diamonds + 40) << "the general keeps his word";
}

INSTANTIATE_TEST_SUITE_P(Headquarters, Skipped, testing::Values(1, 3));

// What the server refuses, or the player can't pay, leads him back to where he can try again.
TEST_F(Chain, WhoIsRefusedTriesAgain)
{
    ASSERT_TRUE(follows([] { return find("This is a good place*"); }));
    // Emptied behind the game's back: it still believes it can pay, sends the purchase and is
    // refused.
    setPurse(0, 0);
    tapAt(Eyes::middleOf(Eyes::hand()));
    // The step that opens the way to the purchase again; waiting at the old one would leave the
    // hand pointing at nothing.
    ASSERT_TRUE(waitFor([] { return shownStep() == 13001; })) << screen();
    setPurse(20000, 500);
    ASSERT_TRUE(follows([] { return find("Building takes time*"); }));
    // The same once more for diamonds, which are needed to finish the building at once.
    setPurse(0, 0);
    ASSERT_TRUE(follows([] { return find("You don't have enough diamonds*"); }));
    visitor.wait(1); // nothing is answered unread
    tap("Cancel");
    setPurse(20000, 500);
    ASSERT_TRUE(followsToTheEnd());
}

// Slow or quick, refusing for want of money, with a line that is cut: whatever the server does for a while, he gets through.
//
// SEED=7 makes other runs.
class UnkindServer : public Chain, public testing::WithParamInterface<int> {
protected:
    void doSomethingUnkind(std::minstd_rand& chance)
    {
        // One time in three there is no money at all; otherwise the purse is filled again, so that
        // a run can get on.
        const bool isPoor = chance() % 3 == 0;
        setPurse(isPoor ? 0 : 20000, isPoor ? 0 : 500);
        // Back to a quick line before a possible login, and a new delay after it: the login itself
        // is not slowed down.
        server.behave({});
        if (chance() % 8 == 0) ASSERT_NO_FATAL_FAILURE(logInAgain());
        if (chance() % 3 == 0) server.behave({.delay = static_cast<int64_t>(chance() % 7000)});
    }
};

TEST_P(UnkindServer, DoesNotKeepThePlayerFromTheEnd)
{
    const char* seed = std::getenv("SEED");
    // With SEED=7 the second run starts from 100 * 7 + 2 = 702, and without it from 2, so the runs
    // of different seeds don't meet.
    std::minstd_rand chance(static_cast<unsigned>(100 * std::atoi(seed ? seed : "0") + GetParam()));
    int32_t last = 0;
    // The limit keeps a run in which something goes wrong at each step from lasting for ever.
    for (int deeds = 0; overlay() && deeds < 60; ++deeds) {
        // Stops when the step differs from the one seen at the last look. The exchange stores the
        // new step and hands back the old one, so each change counts once.
        ASSERT_TRUE(follows([&] { return !overlay() || openQuestion() || std::exchange(last, shownStep()) != shownStep(); }));
        if (openQuestion()) answer();
        else ASSERT_NO_FATAL_FAILURE(doSomethingUnkind(chance));
    }
    server.behave({});
    // The purse is filled on the server alone, so a login has to follow before the game knows of
    // the money.
    setPurse(20000, 500);
    if (overlay()) ASSERT_NO_FATAL_FAILURE(logInAgain()); // which tells him what he has
    // From here on nothing unkind is done; what may be left are questions, and thirty answers must
    // be enough for them.
    for (int answers = 0; overlay() && answers < 30; ++answers) {
        ASSERT_TRUE(follows([&] { return !overlay() || openQuestion(); }));
        answer();
    }
    sync();
    EXPECT_TRUE(progress().isFinished(kLastStep));
    EXPECT_EQ(model().getHeadquartersLevel(), 2);
}

// The end is not part of the range: 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(Seeds, UnkindServer, testing::Range(1, 4));

// There the word of the time says little about what has been answered.
class BehindGateways : public Chain, public testing::WithParamInterface<server::Gateway> {};

TEST_P(BehindGateways, TheHandLeadsToTheEndToo)
{
    server.behave({.delay = 700, .gateway = GetParam()});
    ASSERT_TRUE(followsToTheEnd());
    // The delay goes first, so that the closing checks don't wait on a slow line.
    server.behave({});
    expectAllLearned();
}

TEST_F(Chain, OnAVerySlowLineNothingIsPaidForTwice)
{
    // Seven seconds for each answer, in which the hand might well lead back to a purchase that is
    // under way. The closing check wants one purchase and one upgrade, not two.
    server.behave({.delay = 7000});
    ASSERT_TRUE(followsToTheEnd());
    server.behave({});
    expectAllLearned();
}

INSTANTIATE_TEST_SUITE_P(Tutorial, BehindGateways, test::gateways(), test::nameOfGateway);

// A gateway may tell the time at once, as if all had been dealt with: the tutorial leads back, and then the answer comes.
class LateAnswer : public Chain, public testing::WithParamInterface<int> {};

TEST_P(LateAnswer, FindsThePlayerInAStepThatHeCanDo)
{
    server.behave({.delay = GetParam()});
    // Finished, or so stuck that skipping is offered. The second ends the loop as well, but does
    // not save the test.
    const auto isOver = [] { return progress().isFinished(kVictoryStory) || find("Skip the tutorial"); };
    while (follows([&] {
               // Forgets at each look what is still waiting for an answer, as if the server had
               // dealt with it. The tutorial then leads back while the real answer is on its way.
               MsgManager::Instance()->deeds().clear();
               return isOver() || openQuestion();
           }) &&
           !isOver())
        answer();
    EXPECT_TRUE(progress().isFinished(kVictoryStory)) << shownStep() << ": " << screen();
    // However often it led back, the late answers must not have added a second radar.
    EXPECT_EQ(model().getBuildingNum(BuildingType::Radar), 1);
}

INSTANTIATE_TEST_SUITE_P(Milliseconds, LateAnswer, testing::Values(600, 1200, 1800));

// Who has less than a new player has: the build menu is longer than the screen.
class SmallStart : public Chain {
protected:
    SmallStart() : Chain(base()) {}
    static test::Base base()
    {
        test::Base base;
        // Added to the text of the saved player, hence the space in front.
        base.human += " loadMax: 50";
        // These steps end before the build menu, so the purchase of the radar is still to come.
        base.more = R"(techs: 20101 guideIds: '{"ids":[21002,21003,11003,12001,12002],"tfgf":false}')";
        return base.add(1, 1, 26, 16).add(2, 1, 34, 15, "place: 1").add(31, 1, 33, 9).add(24, 1, 32, 26);
    }
};

TEST_F(SmallStart, TheHandPointsAtWhatIsOnTheScreen)
{
    ASSERT_TRUE(follows([] { return find("Choose the radar.") && Eyes::hand(); }));
    const Vec2 hand = Eyes::middleOf(Eyes::hand());
    // The radar's entry begins beyond the edge of the screen, so the menu must have been moved
    // before the hand points there.
    EXPECT_TRUE(engine::Rect({}, ViewSizeManager::Instance()->getDesignSize()).contains(hand)) << hand.x;
    ASSERT_TRUE(followsToTheEnd());
    expectAllLearned();
}

class Triggered : public test::GuidedTest {
protected:
    Triggered() : GuidedTest(veteran(base())) {}
    static test::Base base()
    {
        test::Base base;
        // Headquarters of level 2 and no radar: the first raise leads to level 3, and the world
        // has something to complain about.
        base.add(1, 2, 26, 16).add(2, 1, 34, 15, "place: 1" + test::Base::soldiers(1001, 4)).add(31, 1, 33, 9);
        base.add(27, 1, 27, 24).add(24, 1, 32, 26);
        return base;
    }
    // Raises the headquarters by one level and leaves the panel of new buildings closed. A failed
    // assertion ends just this helper, so callers wrap it in ASSERT_NO_FATAL_FAILURE to stop as
    // well.
    void raiseHeadquarters()
    {
        select(unitOf(BuildingType::Headquarters));
        tap("btn_update");
        tapNear("btn_yes", "node_BuildingUpgradeBtn");
        ASSERT_TRUE(waitFor([] { return module(ModuleId::TradeDialog); }));
        tap("btn_yes");
        ASSERT_TRUE(waitFor([] { return module(ModuleId::BuildingUnlock); }));
        // Time enough for the guide to appear, had it not waited for the panel.
        visitor.wait(1);
        EXPECT_FALSE(Eyes::hand()) << "not while a panel is open";
        tap("OK");
    }
};

TEST_F(Triggered, AHigherHeadquartersBringsItsGuideOnce)
{
    EXPECT_FALSE(overlay());
    ASSERT_NO_FATAL_FAILURE(raiseHeadquarters());
    ASSERT_TRUE(sees("Most buildings draw*"));
    ASSERT_TRUE(followsToTheEnd());
    logInAgain();
    ResponderManager::dispatch(Event::GuideTriggered, 11003);
    // Told once is enough: neither the login nor the repeated trigger may bring it back.
    EXPECT_FALSE(overlay());

    // The next one waits for the yard.
    select(unitOf(BuildingType::Troops));
    tap("btn_add_army");
    // The troops filled up here are what the guide after the next raise works with; one changed
    // group at the end shows that it was carried out once.
    tap("Fill up");
    ASSERT_NO_FATAL_FAILURE(raiseHeadquarters());
    ASSERT_TRUE(followsToTheEnd());
    sync();
    EXPECT_EQ(received<msg::CSChangeControlGroup>().size(), 1u);
    ASSERT_NO_FATAL_FAILURE(raiseHeadquarters());
    ASSERT_TRUE(followsToTheEnd());
    EXPECT_TRUE(module(ModuleId::PowerUp));
}

// Nobody tells of what was finished while the player was away, and a lost line cuts a story.
TEST_F(Triggered, ALessonThatWasMissedComesWithTheNextLoginUntilItHasBeenTold)
{
    server::saved::Player& player = *server.world().players.find(human().id());
    // Raises the first building, the headquarters, in the server's records alone, as if the work
    // had ended while nobody was logged in.
    player.mutable_buildings(0)->mutable_common()->set_confid(11003);
    // The second login cuts the story off before its end, so it has to begin again.
    for (int login = 0; login < 2; ++login) {
        logInAgain();
        ASSERT_TRUE(sees("Most buildings draw*"));
    }
    ASSERT_TRUE(followsToTheEnd());
    logInAgain();
    // A guide may start a moment after the login, so its absence means something after a wait.
    visitor.wait(2);
    EXPECT_FALSE(overlay());
}

class Unguided : public Triggered {
    // Enters the city and stops there; the tests hand out the progress themselves, at the moment
    // they are about.
    void SetUp() override { enter(); }
};

TEST_F(Unguided, TheProgressMayComeBeforeTheCityIsComplete)
{
    say<msg::SCBuildingInfoStart>("humanId: 7700");
    say<msg::SCHumanGuide>("guideIds: '{\"ids\":[13001],\"tfgf\":false}'");
    // Between start and end the list of buildings may have gaps, and a guide that began now could
    // look for one that has not come yet.
    EXPECT_FALSE(overlay());
    say<msg::SCBuildingInfoEnd>("humanId: 7700");
    EXPECT_TRUE(overlay());
}

TEST_F(Unguided, WhoIsOutWhenTheProgressComesIsGuidedAtHome)
{
    // Each entry pairs the view that hides the city with the way into it.
    const std::pair<ModuleType, std::function<void()>> ways[] = {
        {ModuleId::World, [this] { goOut(); }},
        {ModuleId::Battle, [] { FightCSHelper::CSSelfBattle(); }},
    };
    for (const auto& [view, leave] : ways) {
        leave();
        ASSERT_TRUE(waitFor([&] { return module(view) && module(view)->isShown(); }));
        say<msg::SCHumanGuide>("guideIds: '{\"ids\":[13001],\"tfgf\":false}'");
        EXPECT_FALSE(overlay());
        ModuleManager::Instance()->removeModule(view);
        // Right after the view is removed, without a frame between: going home itself has to start
        // the guide.
        EXPECT_TRUE(overlay());
        // A fresh login takes the guide away again, so that the next way out starts from a free
        // city.
        logInAgain();
    }
}

TEST_F(Triggered, TheWorldTellsWhoHasNoRadarWhatHeLacks)
{
    goOut();
    ASSERT_TRUE(sees("Without a radar*"));
    ASSERT_TRUE(followsToTheEnd());
    // The guide must not leave the player locked on the map: he can go home by himself.
    tap("btn_home");
    EXPECT_TRUE(sees("btn_attack"));
}

TEST_F(Triggered, AGuideWaitsUntilTheBuildMenuHasClosed)
{
    tap("btn_shop");
    ResponderManager::dispatch(Event::GuideTriggered, 11003);
    // The trigger came while the menu was open; two seconds show that the guide really waits and
    // is not just late.
    visitor.wait(2);
    EXPECT_FALSE(find("Most buildings draw*"));
    visitor.drag({700, 140}, {520, 140});
    EXPECT_FALSE(pending()) << "meanwhile a drag is no tap";
    // A real tap beside the menu closes it, and the guide that was kept back comes by itself.
    tapAt({568, 480});
    EXPECT_TRUE(sees("Most buildings draw*"));
}

} // namespace

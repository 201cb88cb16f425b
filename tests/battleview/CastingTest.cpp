// What fingers do on the battlefield: the camera, drops, skills, orders, the super weapon, the retreat.
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/effect/AimedSkillShows.h"
#include "game/battleview/effect/ParticleWeapon.h"
#include "game/battleview/effect/TransportUnit.h"
#include "game/battleview/hud/BattleFaceItem.h"
#include "game/battleview/hud/BattleSkillItem.h"
#include "game/battleview/hud/BattleSuperWeaponItem.h"
#include "game/battleview/hud/BattleTroopItem.h"
#include "game/battleview/screen/BattleCastArea.h"
#include "game/battleview/screen/BattleCasting.h"
#include "game/net/handlers/MessageEvents.h"
#include "tests/battleview/BattleViewTest.h"

using namespace varn;

namespace {

// Sends a player's touches into a running raid and checks what the battle makes of them: camera,
// current operation, marked cells and troops. A test that needs another plan changes it before
// begin(), then taps or sends single finger phases, lets time run and compares. The recorded drops
// come from the battle's SCTroopAdd messages, not from the taps, so a refused tap leaves no entry
// and an answer held back by a pause shows up later.
class Casting : public test::BattleViewTest {
protected:
    using Phase = engine::EventDispatcher::Phase;
    struct Drop {
        std::string troop;
        int x, y;
        bool operator==(const Drop&) const = default;
    };

    void SetUp() override
    {
        BattleViewTest::SetUp();
        planRaid();
        // A cell is 80 units wide and the cast cuts off the rest: 840, 2200 gives 10.5 and 27.5,
        // so cell 10, 27.
        ears.listen(Event::SCTroopAdd, [this](const msg::SCTroopAdd* added) {
            drops.push_back({added->id(), static_cast<int>(added->xpos() / 80), static_cast<int>(added->ypos() / 80)});
        });
        ears.join();
    }
    // Runs no frame, so calls in a row fall into the same frame; calls without an id all speak of
    // finger 0.
    static void finger(Phase phase, const Vec2& at, int id = 0) { engine::Director::instance().events().touch(phase, {{id, at}}); }
    static BattleCamera& camera() { return field()->camera(); }
    static Vec2 underTheCentre() { return camera().mapRoot()->toNode(BattleCamera::screenCentre()); }
    static EBattleOperation operation() { return live()->casting().operation().kind(); }
    // One shown node is not counted as a mark, so an area that shows nothing else yields 0, as
    // does a missing area.
    static size_t markedCells() { return all<BattleCastArea>().empty() ? 0 : shown(all<BattleCastArea>()[0]).size() - 1; }
    // A tap on the troop that is already selected takes the selection away.
    void tapTroop(size_t index) { tap(find("btn_1", all<BattleTroopItem>()[index])); }
    void tapSkill(size_t index) { tap(find("btn_1", all<BattleSkillItem>()[index])); }

    EventListeners ears;
    std::vector<Drop> drops;
};

TEST_F(Casting, TheCameraFollowsTheFingersAndStaysOnTheMap)
{
    begin();
    const Vec2 spot(400, 350), held = camera().mapRoot()->toNode(spot);
    visitor.pinch(spot, 2);
    EXPECT_NEAR(camera().zoom(), 1, 0.01);
    EXPECT_LT(camera().mapRoot()->toWorld(held).distance(spot), 2);
    visitor.drag(spot, spot + Vec2(150, -60));
    EXPECT_LT(camera().mapRoot()->toWorld(held).distance(spot + Vec2(150, -60)), 3);
    // Three times 1 meets the upper limit of 1.25. From there 1.25 * 0.2 = 0.25, and the second
    // round would give 0.05, which the lower limit has to stop.
    visitor.pinch(spot, 3);
    EXPECT_EQ(camera().zoom(), 1.25f);
    for (int twice = 0; twice < 2; ++twice) visitor.pinch(spot, 0.2f);
    EXPECT_EQ(camera().zoom(), 0.25f);
    visitor.drag({300, 250}, {800, 500});
    EXPECT_EQ(camera().position(), Vec2(0, 0));
    EXPECT_TRUE(drops.empty());

    // A finger that slid off the glass unreported does not turn the next tap into a pinch.
    finger(Phase::Began, {500, 400}, 1);
    finger(Phase::Began, {600, 400}, 2);
    finger(Phase::Moved, {1, 400}, 1);
    finger(Phase::Ended, {600, 400}, 2);
    tapCell(10, 10);
    EXPECT_EQ(drops, (std::vector<Drop>{{"a", 10, 10}}));

    finger(Phase::Began, {500, 300});
    // The map moves under a finger put down before. The next move by one pixel has to count from
    // the new place; measured from the first touch it would drag cell 30, 20 away from x 700.
    ResponderManager::dispatch(Event::GuidedCameraMove, 30, 20, Vec2(700, 300));
    runFor(0.6);
    finger(Phase::Moved, {501, 300});
    EXPECT_LT(onScreen(30, 20).distance({700, 300}), 2) << "a finger that rests does not pull it back";
    finger(Phase::Cancelled, {501, 300});

    const Vec2 atRest = camera().position();
    const ScreenShakeInfo shake{8, 8, 0.25f, 0.5f};
    ResponderManager::dispatch(Event::ScreenShakes, &shake);
    // The shake sets in late: nothing moves for 0.2 seconds, something must within the next 0.4,
    // and then the camera returns exactly.
    runFor(0.2);
    EXPECT_EQ(camera().position(), atRest);
    EXPECT_TRUE(until([&] { return camera().position() != atRest; }, 0.4));
    runFor(1);
    EXPECT_EQ(camera().position(), atRest);
}

TEST_F(Casting, TroopsLandWhereTheMarksAreAndBesideEachOther)
{
    begin();
    const size_t cells = markedCells();
    EXPECT_GT(cells, 3000u);
    // The grid has 58 * 58 = 3364 cells, and a few are barred, 29, 27 among them.
    EXPECT_LT(cells, 58u * 58);
    tapCell(29, 27);
    EXPECT_TRUE(sees("Troops land on the marked fields only."));
    // Troop a is selected from the start, so this tap clears the selection and with it the marks.
    tapTroop(0);
    EXPECT_EQ(markedCells(), 0u);
    tapCell(12, 27);
    EXPECT_TRUE(drops.empty());

    tapTroop(2);
    EXPECT_EQ(markedCells(), cells);
    // Each tap moves the selection on, from c round to a and then b. Cell 12, 27 is taken after
    // the first, so the others go to its neighbours 11 and 13.
    for (int thrice = 0; thrice < 3; ++thrice) tapCell(12, 27);
    EXPECT_EQ(drops, (std::vector<Drop>{{"c", 12, 27}, {"a", 11, 27}, {"b", 13, 27}}));
    runFor(0.3);
    EXPECT_EQ(all<TroopCastAirplane>().size(), 2u) << "the gunship flies by itself";
    EXPECT_EQ(operation(), EBattleOperation::None);
    for (const BattleTroopItem* button : all<BattleTroopItem>()) EXPECT_TRUE(button->isUsed() && !button->isSelected());
    EXPECT_TRUE(until([] { return all<TransportUnit>().empty(); }, 15));
}

TEST_F(Casting, WhatLiesBelowTheBattleTakesNoTouch)
{
    // The handler claims a touch by returning true. If this node or the bag were asked before the
    // battle, the tap would end there and no troop would land.
    run("below = engine.Node:create() varn.LayerManager:PanelLayer():addChild(below) below:onTouches(function() return true end, true)");
    begin();
    ASSERT_TRUE(ModuleManager::Instance()->showModule(ModuleId::Bag)->isShown());
    tapCell(12, 27);
    EXPECT_EQ(drops, (std::vector<Drop>{{"a", 12, 27}}));
}

TEST_F(Casting, RuinsMakeRoomForTroops)
{
    input.mutable_buildings(1)->set_hp(1);
    begin();
    const size_t cells = markedCells();
    tapCell(24, 31);
    EXPECT_TRUE(drops.empty());
    // The position is the middle of the cell: 24 * 80 + 40 = 1960 and 31 * 80 + 40 = 2520. The
    // vault there has one hit point, so the shelling makes a ruin of it.
    FightServer::Instance()->CSBattleSkillUse(Shelling, false, 24, 31, 1960, 2520, "");
    ASSERT_TRUE(until([] { return !actor("vault"); }, 10));
    EXPECT_GT(markedCells(), cells);
    tapCell(24, 31);
    EXPECT_EQ(drops, (std::vector<Drop>{{"a", 24, 31}}));
}

TEST_F(Casting, TheFlightOverTheSeaGivesTheMapBackAlsoInAPause)
{
    plan("stageId: 3 battleType: 13");
    begin();
    // A flight that ran on the battle's clock would now stand still and keep the camera, and the
    // drag would move nothing.
    battle().setBattlePause(true);
    runFor(2);
    const Vec2 position = camera().position();
    visitor.drag({500, 300}, {600, 350});
    EXPECT_NE(camera().position(), position);
}

TEST_F(Casting, ARestingFingerDropsOneTroopAfterTheOther)
{
    planSuperWeapon();
    begin();
    lookAt(12, 27);
    const Vec2 at = onScreen(12, 27);
    finger(Phase::Began, at + Vec2(15, 0));
    runFor(0.5);
    // Half a second is gone. Without a new start of the wait a troop would fall in the next 0.7
    // seconds; with it the first falls between 0.7 and 0.8 after this move.
    finger(Phase::Moved, at);
    runFor(0.7);
    EXPECT_TRUE(drops.empty()) << "a move starts the wait anew";
    runFor(0.1);
    ASSERT_EQ(drops.size(), 1u);
    const Vec2 position = camera().position();
    // After its first drop the finger no longer drags the map but tells where the next troops
    // land; two more follow in 1.6 seconds.
    finger(Phase::Moved, onScreen(12, 32));
    EXPECT_EQ(camera().position(), position);
    runFor(1.6);
    finger(Phase::Ended, onScreen(12, 32));
    ASSERT_EQ(drops.size(), 3u);
    EXPECT_EQ(drops[1], (Drop{"c", 12, 32})) << "those on the ground come first";
    EXPECT_EQ(operation(), EBattleOperation::SuperWeapon);
    EXPECT_FALSE(actor("colossus")) << "lifting the finger is no tap";
}

TEST_F(Casting, ASlowDragDropsNobody)
{
    begin();
    lookAt(12, 27);
    Vec2 at = onScreen(12, 27);
    finger(Phase::Began, at);
    for (int frame = 0; frame < 60; ++frame) {
        step();
        // Two pixels a frame add up to 120. Each move has to start the wait anew, and the lift at
        // the end must not pass for a tap.
        finger(Phase::Moved, at += Vec2(0, 2));
    }
    finger(Phase::Ended, at);
    EXPECT_TRUE(drops.empty());
}

TEST_F(Casting, SkillsCostMoreEachTimeAndRuinsPayForThem)
{
    input.mutable_attacker()->set_command(10);
    read("hp: 1 destroyPoint: 1", *input.mutable_buildings(1));
    begin();
    EXPECT_TRUE(find("fight_point_fire"));
    tapSkill(3);
    EXPECT_EQ(operation(), EBattleOperation::AddTroop) << "twelve points are too many";
    tapSkill(0);
    EXPECT_EQ(markedCells(), 0u);
    EXPECT_FALSE(all<BattleTroopItem>()[0]->isSelected());
    // The first shelling costs 3 and the second 6: 10 - 3 = 7, then 7 - 6 = 1.
    tapCell(25, 28);
    runFor(0.2);
    EXPECT_EQ(words("txt_num", "node_command"), "7");
    EXPECT_EQ(wordsOf(find("txt_point", all<BattleSkillItem>()[0])), "6");
    EXPECT_TRUE(all<BattleTroopItem>()[0]->isSelected()) << "as before the skill";
    ASSERT_TRUE(until([] { return actor("tower")->getHp() < actor("tower")->getMaxHp(); }, 5));

    tapSkill(0);
    tapCell(25, 32);
    runFor(0.2);
    EXPECT_TRUE(find("fight_point"));
    EXPECT_EQ(words("txt_res", "node_res_1"), "1000");
    ASSERT_TRUE(sees("txt_res_count"));
    // The display lags behind the battle: what the ruin pays is added to the number only after its
    // flight.
    EXPECT_EQ(words("txt_num", "node_command"), "1") << "until the points have arrived";
    runFor(1);
    EXPECT_EQ(words("txt_num", "node_command"), std::to_string(battle().getSkillCommand()));
    EXPECT_GT(battle().getSkillCommand(), 1);
    EXPECT_EQ(words("txt_res", "node_res_1"), "900");

    // From the lowest 32-bit value to 7 it is 2147483655, more than a 32-bit int holds; a display
    // that counts towards its goal must still arrive.
    for (const char* points : {"-2147483648", "7"})
        say<msg::SCBattleSkillCommandChanged>(engine::format("command: %s buildingId: 'hq'", points));
    runFor(2);
    EXPECT_EQ(words("txt_num", "node_command"), "7") << "the server may say anything";
}

TEST_F(Casting, TheAirStrikeFallsWhereThePlayerHasPushedTheSight)
{
    begin();
    tapSkill(2);
    tapCell(20, 20);
    ASSERT_TRUE(until([] { return !all<BattleAirBombSkillShow>().empty(); }, 10));
    // A selected troop makes the later tap telling: it would be dropped if the aiming did not take
    // the touch.
    tapTroop(0);
    ASSERT_TRUE(until([] { return !live()->getFaceItem()->isVisible(); }, 10));
    EXPECT_LT(underTheCentre().distance(onMap(20, 20)), 5);
    step();
    const Vec2 before = camera().position();
    finger(Phase::Began, {500, 300});
    finger(Phase::Moved, {600, 300});
    // 100 pixels of finger change the position by about -40, so the map does not stick to the
    // finger while it aims.
    EXPECT_NEAR(camera().position().x - before.x, -40, 1.5);
    finger(Phase::Cancelled, {600, 300});
    tapCell(10, 10);
    EXPECT_TRUE(drops.empty()) << "the finger aims";
    lookAt(30, 28, camera().zoom());
    runFor(1);
    snapshot("battle_air_strike");
    ASSERT_TRUE(until([] { return live()->getFaceItem()->isVisible(); }, 10));
    const Vec2 hit = underTheCentre();
    // The fingers stay 200 pixels apart and only tremble by one pixel together, so they ask for no
    // zoom while the camera changes its own.
    for (const int id : {1, 2}) finger(Phase::Began, Vec2(200, 300) * static_cast<float>(id), id);
    for (int frame = 0; frame < 80; ++frame) {
        step();
        const auto y = static_cast<float>(300 + frame % 2);
        engine::Director::instance().events().touch(Phase::Moved, {{1, {200, y}}, {2, {400, y}}});
    }
    EXPECT_FLOAT_EQ(camera().zoom(), 0.5f);
    EXPECT_LT(underTheCentre().distance(hit), 60) << "a pinch does not tear the map away when the camera has zoomed back";
    for (const int id : {1, 2}) finger(Phase::Ended, {400, 300}, id);
    EXPECT_TRUE(until([] { return actor("hq")->getHp() < actor("hq")->getMaxHp(); }, 5));
    runFor(2);
    EXPECT_FLOAT_EQ(camera().zoom(), 0.5f);
    tapCell(10, 10);
    EXPECT_EQ(drops.size(), 1u);
}

TEST_F(Casting, AnAirStrikeThatIsTakenAwayGivesTheMapBack)
{
    begin();
    const float zoom = camera().zoom();
    tapSkill(2);
    tapCell(20, 20);
    ASSERT_TRUE(until([] { return !all<BattleAirBombSkillShow>().empty(); }, 10));
    ResponderManager::dispatch(Event::SkillRemoved, all<BattleAirBombSkillShow>()[0]->getId());
    runFor(1);
    EXPECT_FLOAT_EQ(camera().zoom(), zoom);
    tapTroop(0);
    tapCell(10, 10);
    EXPECT_EQ(drops.size(), 1u);
}

TEST_F(Casting, TheParticleBeamFollowsTheFinger)
{
    begin();
    tapSkill(3);
    tapCell(30, 20);
    ASSERT_TRUE(until([] { return !all<ParticleWeapon>().empty(); }, 10));
    EXPECT_FALSE(live()->getFaceItem()->isVisible());
    runFor(0.6);
    const Vec2 at = onScreen(30, 28);
    finger(Phase::Began, at - Vec2(80, 0));
    runFor(0.5);
    // The list is built before its first point is sent and no frame runs in between, so both moves
    // reach the beam in one frame.
    for (const Vec2& twiceAFrame : {at, onScreen(30, 28)}) finger(Phase::Moved, twiceAFrame);
    finger(Phase::Ended, onScreen(30, 28));
    runFor(1.5);
    snapshot("battle_particles");
    EXPECT_LT(all<ParticleWeapon>()[0]->position().distance(onMap(30, 28)), 3);
    EXPECT_LT(underTheCentre().distance(onMap(30, 28)), 5);
    ASSERT_TRUE(until([] { return live()->getFaceItem()->isVisible(); }, 30));
    tapCell(10, 10);
    EXPECT_TRUE(drops.empty()) << "a tap that still aimed";
    EXPECT_TRUE(all<ParticleWeapon>().empty());
    EXPECT_TRUE(!actor("hq") || actor("hq")->getHp() < actor("hq")->getMaxHp());
}

TEST_F(Casting, ADragThatGoesOnDoesNotTearTheMapFromTheParticleBeam)
{
    begin();
    // The pause holds the beam back until a finger is down elsewhere. Its later move belongs to
    // that old drag and must not shift the view, which the beam has taken by then.
    battle().setBattlePause(true);
    tapSkill(3);
    tapCell(30, 20);
    lookAt(20, 30);
    finger(Phase::Began, {500, 300});
    battle().setBattlePause(false);
    ASSERT_TRUE(until([] { return !all<ParticleWeapon>().empty(); }, 10));
    runFor(0.6);
    finger(Phase::Moved, {510, 300});
    EXPECT_LT(underTheCentre().distance(onMap(30, 20)), 5);
}

TEST_F(Casting, TheResultEndsTheAiming)
{
    begin();
    tapSkill(3);
    tapCell(30, 20);
    ASSERT_TRUE(until([] { return !all<ParticleWeapon>().empty(); }, 10));
    // The face item stays hidden here, because the battle is over, whereas an aiming that runs out
    // brings it back.
    finish();
    runFor(0.1);
    EXPECT_TRUE(all<ParticleSkillLayer>().empty());
    EXPECT_TRUE(all<ParticleWeapon>().empty());
    EXPECT_FALSE(live()->getFaceItem()->isVisible());
}

TEST_F(Casting, NobodyLandsAfterTheEnd)
{
    begin();
    lookAt(12, 27);
    FightServer::Instance()->end(0);
    step(2);
    tapCell(12, 27);
    // A resting finger drops a troop within 0.8 seconds otherwise, so two seconds prove that it is
    // refused too.
    finger(Phase::Began, onScreen(12, 27));
    runFor(2);
    EXPECT_TRUE(drops.empty());
}

// In the cut-in of a super weapon commands count, and the battle's answers wait.
TEST_F(Casting, ALateAnswerLeavesTheNextChoiceAlone)
{
    begin();
    battle().setBattlePause(true);
    tapSkill(0);
    tapCell(25, 28);
    // The shelling's answer still waits, and when it comes it must not clear this newer choice.
    tapSkill(1);
    battle().setBattlePause(false);
    runFor(0.2);
    EXPECT_EQ(live()->casting().operation().number(), Flare);

    tapTroop(0);
    battle().setBattlePause(true);
    tapCell(10, 10);
    // Unanswered, the drop leaves the troop selectable. The answer then does clear the choice, as
    // it is about the same troop.
    tapTroop(0);
    EXPECT_GT(markedCells(), 0u);
    battle().setBattlePause(false);
    runFor(0.2);
    EXPECT_EQ(markedCells(), 0u) << "that troop has gone";
}

TEST_F(Casting, AGroupGoesWhereItIsSentAndThenHasToWait)
{
    // The number counts through rows of 58: 10 * 58 + 10 = 590.
    plan("blockArea: 590"); // cell 10, 10
    begin();
    drop("c", 12, 40);
    runFor(4);
    int orders = 0;
    EventListeners orderEars;
    orderEars.listen(Event::GroupCooldownBegan, [&] { ++orders; });
    orderEars.join();
    tap(find("btn", live()->getFaceItem()->getGroupNode(2)));
    tapCell(10, 10);
    EXPECT_TRUE(sees("The group cannot gather there."));
    tapCell(12, 48);
    // Pressed during the wait after the first order, the choice is kept: the next tap sends
    // nothing, and the same tap after 4.2 seconds gives the order.
    tap(find("btn", live()->getFaceItem()->getGroupNode(2)));
    tapCell(12, 30);
    EXPECT_EQ(orders, 1);
    const float distance = actor("c1")->position().distance(onMap(12, 48));
    lookAt(12, 44);
    runFor(2);
    snapshot("battle_group_order");
    runFor(2.2);
    EXPECT_LT(actor("c1")->position().distance(onMap(12, 48)), distance - 100);
    tapCell(12, 30);
    EXPECT_EQ(orders, 2);
    EXPECT_FALSE(find("img_selected"));
    runFor(4.2);
    tapCell(12, 48);
    EXPECT_EQ(orders, 2) << "one for each press of the button";
}

TEST_F(Casting, TheSuperWeaponIsDroppedAndStrikesOnce)
{
    using State = BattleSuperWeaponItem::State;
    planSuperWeapon();
    begin();
    BattleSuperWeaponItem* button = all<BattleSuperWeaponItem>()[0];
    const auto press = [&] { tap(find("btn", button)); };
    press();
    tapCell(29, 27);
    EXPECT_EQ(button->getState(), State::Waiting);
    tapCell(16, 27);
    EXPECT_EQ(button->getState(), State::Dropped);
    EXPECT_TRUE(all<BattleTroopItem>()[0]->isSelected());
    press();
    EXPECT_EQ(button->getState(), State::Dropped) << "it is still landing";
    runFor(3);
    press();
    ASSERT_TRUE(until([] { return battle().isBattlePause(); }, 2));
    EXPECT_EQ(button->getState(), State::SkillRunning);
    // Several may hold the pause. This releases the story's hold only, and the cut-in's keeps the
    // battle still.
    battle().pause().hold(BattlePause::By::Story, false); // a tutorial that ends
    runFor(0.5);
    EXPECT_TRUE(battle().isBattlePause());
    snapshot("battle_cut_in");
    ASSERT_TRUE(until([] { return !battle().isBattlePause(); }, 5));
    EXPECT_TRUE(ProcessManager::Instance()->getProcessDict(1).running) << "animations stand still";
    runFor(3);
    snapshot("battle_super_weapon");
    ASSERT_TRUE(until([&] { return button->getState() == State::SkillOver; }, 30));
    say<msg::SCFightDie>("id: 'colossus'");
    step();
    EXPECT_EQ(button->getState(), State::Destroyed);
}

TEST_F(Casting, TheRetreatIsConfirmedAndEndsAllCommands)
{
    planSuperWeapon();
    begin();
    tapCell(8, 27);
    FightServer::Instance()->CSSuperWeaponAdd(8, 31);
    runFor(6);
    tap("Retreat");
    EXPECT_EQ(dynamic_cast<engine::Button*>(find("Confirm"))->textureNames()[0], "btn_red_normal.png");
    live()->goBack(); // only the question goes
    EXPECT_TRUE(all<BattleTroopItem>()[1]->isSelected());
    tap("Retreat");
    // The question has only just opened, and a direct tap does not count yet.
    tapAt(Eyes::middleOf(find("Confirm")));
    EXPECT_FALSE(battle().isInRetreat()) << "a hasty finger";
    tap("Confirm"); // once it can be pressed
    EXPECT_FALSE(find("btn_close", field()));
    tapCell(8, 20);
    EXPECT_TRUE(sees("Nobody lands after the retreat."));
    tapSkill(0);
    tapCell(25, 28);
    EXPECT_TRUE(sees("No skills after the retreat."));
    tap(find("btn", all<BattleSuperWeaponItem>()[0]));
    EXPECT_TRUE(sees("The super weapon is retreating."));
    const auto helicopters = all<TroopRetreatAirplane>();
    EXPECT_EQ(helicopters.size(), 1u);
    for (int press = 0; press < 3; ++press) live()->goBack();
    EXPECT_EQ(all<TroopRetreatAirplane>(), helicopters) << "the back key orders no second retreat";
    lookAt(9, 29);
    runFor(1.5);
    snapshot("battle_retreat");
    EXPECT_TRUE(until([] { return all<TroopRetreatAirplane>().empty() && !battle().inBattle(); }, 40));
    EXPECT_EQ(drops.size(), 1u);
}

TEST_F(Casting, TheTutorialPressesButtonsInThePlayersPlace)
{
    begin();
    const auto press = [](int kind, int value) { ResponderManager::dispatch(Event::GuidedBattleButton, kind, value); };
    press(106, SkillType::Mass);
    EXPECT_EQ(live()->casting().operation().number(), Flare);
    press(12, 0);
    // 99 belongs to no button and leaves the choice at the shelling.
    press(12, 99);
    EXPECT_EQ(live()->casting().operation().number(), Shelling);
    // A second guided press leaves the troop selected, where a finger's would deselect it.
    for (int twice = 0; twice < 2; ++twice) press(14, 2);
    ResponderManager::dispatch(Event::GuidedBattleTap, onScreen(14, 27));
    EXPECT_EQ(drops, (std::vector<Drop>{{"c", 14, 27}}));
}

} // namespace

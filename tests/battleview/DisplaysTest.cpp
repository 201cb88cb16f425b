// The displays of the four kinds of battle, what the screen draws beside its actors, and the result screens.
#include "engine/render/Renderer.h"
#include "engine/text/RichText.h"
#include "game/battle/ai/BattleDebugManager.h"
#include "game/battle/input/BattleTypes.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/effect/Bullet.h"
#include "game/battleview/hud/BattleFaceItem.h"
#include "game/battleview/hud/BattleTroopItem.h"
#include "game/battleview/result/BattleResultModule.h"
#include "game/config/ConfItem.h"
#include "game/config/ConfResCsb.h"
#include "game/config/ServerConfig.h"
#include "game/core/base/StringUtil.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/net/handlers/HandlerEvents.h"
#include "tests/battleview/BattleViewTest.h"

using namespace varn;

namespace {

// The tests plan a battle in the shared input, begin it, and then read the words and nodes that
// its display or its result screen shows.
class Displays : public test::BattleViewTest {
protected:
    // Calls the display directly, with no server message, so only the hero's spoken line is
    // tested.
    static void cast(int64_t hero, int32_t skill) { live()->getFaceItem()->enableHeroSkill(hero, skill, true); }
    // Null once the result screen has closed, which the tests use to wait for its end.
    static engine::Node* result() { return module(ModuleId::BattleResult); }
    // Of the texts below a node.
    static bool says(engine::Node* node, const std::string& part) { return screen(node).find(part) != std::string::npos; }
};

TEST_F(Displays, AnAttackShowsItsArmyAndHowItStands)
{
    planRaid();
    planSuperWeapon();
    // The first troop and the super weapon join the troops added below in group 1, so that group 0
    // is left empty.
    input.mutable_atksoldiers(0)->set_groupid(1);
    input.mutable_atksuperweapon()->set_groupid(1);
    read("needRemainTime: true remainTime: 2500", troop("lent", Gunner, 3, 1));
    // A remaining time below zero means that the loan is already over: the button has to count as
    // used from the start.
    read("needRemainTime: true remainTime: -1", troop("expired", Medic, 1, 1));
    troop("empty", Tank, 0, 1);
    plan(
        "defencer { unionName: 'Iron Pact' } invadeReward: 50 crystalReward: 1 oreCount: 40 skills: 20401 "
        "battleSkills { sn: 20401 needAmount: true amount: 1 }"
        "attacker { battleHeroGarrison { troopHeros { heroId: 5 buildingId: 11 confId: 1 level: 1 star: 1 }"
        "  troopHeros { heroId: 6 buildingId: 12 confId: 2 level: 1 star: 1 } troopHeros { heroId: 7 buildingId: 13 confId: 4 level: 1 star: 1 } } }");
    begin();
    for (const char* words : {"Brack", "Iron Pact", "120", "1000", "40", "x1", "X0", "00:03:00"}) EXPECT_TRUE(find(words)) << words;
    EXPECT_EQ(all<engine::RichText>().size(), 1u) << "the invasion's bonus";
    BattleFaceItem& face = *live()->getFaceItem();
    EXPECT_FALSE(face.getGroupNode(0)) << "it has no members";
    EXPECT_EQ(face.getGroupNode(1)->position().x, 28) << "the next takes its place";
    EXPECT_EQ(face.getGroupNode(1)->parent()->position().y, 180);
    EXPECT_TRUE(all<BattleTroopItem>()[4]->isUsed());
    EXPECT_TRUE(all<BattleTroopItem>()[5]->isUsed()) << "it has nobody";

    // From here 3 + 1 seconds pass, more than the 2500 milliseconds left to the lent troop, whose
    // clock must stop at zero.
    drop("a", 5, 5);
    runFor(3);
    say<msg::SCFightDie>("id: 'a2'");
    say<msg::SCBattleRealTimeData>("percent: 64 stars: 2");
    runFor(1);
    // The first button's number follows the death reported for a2.
    EXPECT_EQ(wordsOf(find("txt_num", face.getFirstBattleTroopItem())), "X3");
    EXPECT_EQ(wordsOf(find("txt_time", all<BattleTroopItem>()[3])), "00:00:00");
    EXPECT_EQ(words("txt_count"), "64%");
    // Two stars are reported, so the first two are opaque and the third is still transparent.
    EXPECT_EQ(find("star_1")->opacity(), 255);
    EXPECT_EQ(find("star_2")->opacity(), 255);
    EXPECT_EQ(find("star_3")->opacity(), 0);

    // A hero's second call does not keep his first one longer; an unknown hero takes no slot.
    cast(5, 1);
    runFor(2);
    cast(6, 2);
    cast(99, 2);
    cast(5, 3);
    runFor(1);
    snapshot("battle_display");
    EXPECT_EQ(screen(find("hero_left")), "Move, move! | Fire at will! | Hold the line! | ");
    // Hero 5 called at 0 and at 2 seconds. At 3.6 both of his lines are gone together, as his time
    // counts from the first call; hero 6, who called at 2, still has his. At 6 seconds his is gone
    // too.
    runFor(0.6);
    EXPECT_EQ(screen(find("hero_left")), "Fire at will! | ");
    runFor(2.4);
    EXPECT_EQ(screen(find("hero_left")), "");
}

TEST_F(Displays, ANotchedScreenKeepsItsEdgesFreeAndADeveloperPicksUnits)
{
    planRaid();
    // Both switches are set before the battle begins, while its display does not exist yet.
    ViewSizeManager::Instance()->setSpecialScreen(true);
    BattleDebugManager::Instance()->setIsDebug(true);
    begin();
    EXPECT_GT(find("btn_1", all<BattleTroopItem>()[0])->toWorld({}).x, 50);
    // The screen is 1136 wide, and 50 of it are kept free at each side, so the heroes on the right
    // end at 1086.
    EXPECT_EQ(find("hero_right")->position().x, 1136 - 50);
    tap("Units");
    // The list of units has to be opened first; only then is there a button beside c1 to tap.
    tapNear("btn", "c1");
    snapshot("battle_notched");
    EXPECT_TRUE(BattleDebugManager::Instance()->isDebugging("c1"));
    // The developer's choice belongs to one battle: removing the battle must clear it, or a unit
    // with the same id would be picked in the next one.
    battle().removeBattle();
    EXPECT_FALSE(BattleDebugManager::Instance()->isDebugging("c1"));
}

TEST_F(Displays, AtSeaTheLandingTroopsWaitForTheBeach)
{
    plan("battleType: 13 stageId: 3");
    building("hq", Headquarters, 28, 36);
    building("guard", 781001, 28, 28);
    troop("foot", Rifleman, 4);
    troop("boats", PatrolBoat, 2);
    begin();
    EXPECT_EQ(live()->getModuleType(), ModuleId::SeaBattle);
    // The riflemen get a button of the beach kind while the boats get an ordinary one, and so the
    // boats come first although they were planned second.
    ASSERT_EQ(all<BattleBeachTroopItem>().size(), 1u);
    EXPECT_EQ(live()->getFaceItem()->getFirstBattleTroopItem()->getTroop().id, "boats");
    // While the beach is locked the landing troops have no button to tap at all.
    EXPECT_FALSE(find("btn_1", all<BattleBeachTroopItem>()[0]));
    runFor(6);
    // No troop was chosen before this tap, so it lands the one that is available, the boats.
    tapCell(28, 8);
    runFor(1);
    EXPECT_TRUE(actor("boats1"));
    // With the boats gone, the riflemen must not be offered in their place as long as the beach is
    // locked.
    EXPECT_EQ(battle().getAvailableTroopInfo(), nullptr);
    snapshot("battle_sea_locked");

    // The fight itself has to open the beach; the assertion stops the test here, since without the
    // button the tap below would have no node.
    ASSERT_TRUE(until([] { return !field()->isLockBeach(); }));
    runFor(1);
    tap(find("btn_1", all<BattleBeachTroopItem>()[0]));
    tapCell(20, 25);
    runFor(2.2);
    EXPECT_TRUE(actor("foot1"));
    snapshot("battle_sea_landing");
}

TEST_F(Displays, AFullArmyAndLongNamesHaveRoom)
{
    plan("battleType: 13 stageId: 3 groupOpen: true defencer { name: 'WWWWWWWWWWWWWWWW' unionName: 'WWWWWWWWWWWWWWWWWWWW' }");
    building("hq", Headquarters, 28, 36);
    // The remainder by 3 spreads the ships over groups 0, 1 and 2, four in each.
    for (int i = 0; i < 12; ++i) troop("ship" + std::to_string(i), PatrolBoat, 1, i % 3);
    for (int i = 0; i < 9; ++i) troop("squad" + std::to_string(i), Rifleman);
    // Four kinds of skill with three numbers each: i = 0 to 3 gives +0, +100, +200 and +300, i = 4
    // starts again with +1, and i = 11 ends at +302.
    for (int i = 0; i < 12; ++i) input.add_skills(Shelling + 100 * (i % 4) + i / 4);
    planSuperWeapon();
    begin();
    runFor(1);
    snapshot("battle_full");
    std::vector<engine::Rect> areas;
    for (const char* kind : {"btn_1", "btn"})
        for (engine::Node* node : shown(find("node_army_item")->parent())) {
            if (node->name() != kind) continue;
            // Both corners go through the node's own transform, so the area is what is seen on the
            // screen, with the scale of all parents in it.
            const Vec2 corner = node->toWorld({}), size = node->toWorld({node->contentSize().width, node->contentSize().height}) - corner;
            const engine::Rect area(corner.x, corner.y, size.x, size.y);
            // Each button is compared with those before it, which covers every pair once.
            for (const engine::Rect& other : areas) EXPECT_FALSE(area.intersects(other)) << corner.x << ", " << corner.y;
            areas.push_back(area);
        }
    // Twelve ships, nine squads, twelve skills and four more buttons. Without this count the loop
    // would also pass if buttons were missing.
    EXPECT_EQ(areas.size(), 12u + 9 + 12 + 3 + 1);

    // The plate ends at 300 in its own coordinates; both names consist of a very wide letter, so
    // they have to be cut or shrunk to stay on it.
    const float plateEnd = find("node_battle_player_item")->toWorld({300, 0}).x;
    for (const char* name : {"txt_playername", "txt_guildname"})
        EXPECT_LT(find(name)->toWorld({find(name)->contentSize().width, 0}).x, plateEnd) << name;
}

TEST_F(Displays, SceneryStandsAboutAndOpenedWatersLoseTheirLocks)
{
    std::string locks;
    // Builds eleven nodes, nod_lock_0 to nod_lock_10, with a comma before each but the first so
    // that the text stays valid JSON.
    for (int area = 0; area <= 10; ++area) locks += engine::format(R"(%s{"kind": "node", "name": "nod_lock_%d"})", area ? "," : "", area);
    deliver("csd/map/battle_sea.csb", R"({"root": {"kind": "node", "children": [)" + locks + "]}}");
    constexpr int kSeaCommand = 77, kPine = 261001;
    plan("battleType: 13 stageId: 3");
    building("command", Headquarters, 28, 36).set_type(kSeaCommand);
    building("pine", kPine, 20, 30).set_subtype(BuildingSubtype::SceneObject);
    troop("boats", PatrolBoat);
    begin();
    // In this stage the locks 0 and 9 are gone from the map after the start and lock 10 is still
    // there, which shows that not simply all of them are removed.
    EXPECT_FALSE(find("nod_lock_0") || find("nod_lock_9"));
    EXPECT_TRUE(find("nod_lock_10"));
    ASSERT_TRUE(actor("pine"));
    EXPECT_TRUE(actor("pine")->isVisible());

    msg::DFightUnit wreck;
    // A hidden unit still gets its actor; it is only not visible, so the actor's existence is
    // checked before its visibility.
    live()->addSceneObjFightUnit(read(engine::format("id: 'wreck' sn: %d type: %d hide: true", kPine, +UnitType::SceneObject), wreck));
    EXPECT_TRUE(actor("wreck") && !actor("wreck")->isVisible());
}

TEST_F(Displays, TheBossBarFollowsTheHitsAndTheServerAndEndsTheBattle)
{
    // The boss starts at 80 percent, sent as text, whatever hit points its body and its weapon
    // have.
    plan("battleType: 8 bossBattleInfo { leftHPPercent: '80' bossunit { id: 'boss' sn: 1 hp: 90000 pos { x: 26 y: 26 }"
         "  weapones { sn: 911001 hp: 900 damagePH1: 10 pos { x: 4.5 y: 1.5 } } } }");
    troop("a", Tank, 3);
    begin();
    EXPECT_EQ(words("lab_per"), "80.00%");
    tapCell(20, 28);
    runFor(6);
    // The display lowers the bar by this battle's own hits, before the server has said anything.
    EXPECT_LT(StringUtil::ParseFloat(words("lab_per")), 80);
    ResponderManager::dispatch(Event::BossHitPoints, "99");
    EXPECT_EQ(words("lab_per"), "99.00%") << "what the server says, whatever this battle has done";
    ResponderManager::dispatch(Event::BossHitPoints, "37.5");
    EXPECT_EQ(words("lab_per"), "37.50%");
    // The point sits at the end of the filled part, 37.5 percent of the bar's width, moved back by
    // 12.
    EXPECT_FLOAT_EQ(find("bar_point")->position().x, find("bar_blood")->contentSize().width * 0.375f - 12);
    snapshot("battle_boss");
    // Nothing left of the boss ends the battle: the display says that it is uploading, and hides
    // when the result arrives.
    ResponderManager::dispatch(Event::BossHitPoints, "0");
    EXPECT_TRUE(sees("txt_uploading", 1));
    say<msg::SCBattleResult>("battleType: 8");
    EXPECT_TRUE(until([] { return !live()->getFaceItem()->isVisible(); }, 1));
}

TEST_F(Displays, ADefenceCountsItsWaves)
{
    // Three troops but two waves: x and y share wave 1 and come at 1 from different directions, z
    // is wave 2 and comes at 3. The texts must count waves and not troops.
    plan("battleType: 7 battleName: 'Night raid' npcBattleInfo { buffs { buffId: 1 buffValue: 20 } buffs { buffId: 2 buffValue: 5 }"
         "  npcTroops { id: 'x' waveId: 1 attackTime: 1 attackDirection: 1 npcSoldiers { id: 'x1' sn: 1001 hp: 100 } }"
         "  npcTroops { id: 'y' waveId: 1 attackTime: 1 attackDirection: 3 npcSoldiers { id: 'y1' sn: 1001 hp: 100 } }"
         "  npcTroops { id: 'z' waveId: 2 attackTime: 3 attackDirection: 5 npcSoldiers { id: 'z1' sn: 1003 hp: 100 } } }");
    building("hq", Headquarters, 28, 28);
    begin();
    EXPECT_EQ(field()->camera().zoom(), field()->camera().minZoom());
    // The order matters, as the search for each text lets the battle go on: wave 0 is shown only
    // until the first attack, and could not be found after wave 1.
    for (const char* words : {"Night raid", "Wave 0 of 2", "+20%", "+5%", "Wave 1 of 2", "Wave 2 of 2"}) EXPECT_TRUE(sees(words));
    const std::vector<engine::Node*>& boosts = find("node_buff")->children();
    ASSERT_EQ(boosts.size(), 2u);
    // The two boosts stand 84 apart.
    EXPECT_EQ(boosts[0]->position().x, -74);
    EXPECT_EQ(boosts[1]->position().x, 10);
    tap("End battle");
    runFor(0.3);
    // A battle ended by hand is reported to the server with the tag 1.
    EXPECT_EQ(last<msg::CSBattleResult>().rettag(), 1);
}

TEST_F(Displays, SplintersLinesAndAurasOutliveWhatTheyShould)
{
    planRaid();
    begin();
    // The count before any effect is added; everything below is measured against it.
    const size_t onTheGround = field()->groundLayer()->childCount();
    const int weapon = rowOf<ConfActor>(Tank)->weapon1;
    // One attack with two splash points makes three bullets: the shot itself without delay, and
    // two more 0.10 and 0.15 later.
    say<msg::SCFightAtk>(
        "id: 'shot' atkId: 'tower' targetId: 'hq' time: 1 splash { x: 1 } splash { x: 2 } weapon: " + std::to_string(weapon));
    // The death overtakes the unit's arrival. The unit that is added afterwards must not stand on
    // the field as if alive.
    say<msg::SCFightDie>("id: 'late'");
    say<msg::SCFightUnitAdd>("fightUnit { id: 'late' sn: 1001 type: 1 isAtker: true hp: 5 pos { x: 400 y: 400 } }");
    step();
    std::vector<float> delays;
    // The delays are rounded to whole hundredths so that they can be compared exactly, and sorted
    // below because the order of the children does not matter.
    for (engine::Node* node : field()->actorLayer()->children())
        if (const auto* bullet = dynamic_cast<Bullet*>(node)) delays.push_back(std::round(bullet->getData().delay * 100));
    std::ranges::sort(delays);
    EXPECT_EQ(delays, (std::vector<float>{0, 10, 15}));
    EXPECT_TRUE(!actor("late") || actor("late")->isDead());

    ConfResCsb lasting = *rowOf<ConfResCsb>(506);
    lasting.duration = 2000;
    ConfResCsb mortal = lasting;
    mortal.playAfterDeath = false;
    // A braced list needs one element type. The two copies give pointers to changeable rows, so
    // the const of the third is cast away; the loop does not write to it.
    for (const ConfResCsb* row : {&lasting, &mortal, const_cast<ConfResCsb*>(rowOf<ConfResCsb>(501))})
        field()->addBattleAniPlay(actor("vault"), row);
    // Two of the three effects lie on the ground; the third row adds nothing to this layer.
    EXPECT_EQ(field()->groundLayer()->childCount(), onTheGround + 2);
    // The death takes away only the effect that may not play after it. The other lasts its 2000
    // milliseconds and is gone after 1 + 1.2 seconds.
    say<msg::SCFightDie>("id: 'vault'");
    runFor(1);
    EXPECT_EQ(field()->groundLayer()->childCount(), onTheGround + 1);
    runFor(1.2);
    EXPECT_EQ(field()->groundLayer()->childCount(), onTheGround);

    // Lines are seen by what they give the renderer to draw.
    engine::Node* canvas = field()->topLayer()->children().back();
    // Draws a frame that holds nothing but the canvas, so that any draw call counted after the
    // flush comes from a line.
    const auto isDrawn = [canvas] {
        engine::Renderer& renderer = engine::Director::instance().renderer();
        renderer.beginFrame();
        canvas->visit(renderer, {}, engine::Node::kTransformChanged);
        renderer.flush();
        return renderer.drawCalls() > 0;
    };
    const auto link = [&](const std::string& from, const std::string& to, int row) {
        msg::SCTriggerLineInfo lines;
        field()->addTriggerLineInfo(
            read(engine::format("lineDatas { id: '%s' targetDatas { aniSn: %d unitDatas { id: '%s' } } }", from, row, to), lines));
        // The lines are given two frames to appear before anyone looks.
        step(2);
    };
    link("tower", "vault", 2);
    EXPECT_FALSE(isDrawn()) << "a beam to the dead";
    link("tower", "vault", 1);
    EXPECT_TRUE(isDrawn()) << "lightning to the dead";
    runFor(0.4);
    EXPECT_FALSE(isDrawn());
    link("tower", "hq", 2);
    EXPECT_TRUE(isDrawn());
    // This time the beam's source dies and not its target; the beam has to go all the same.
    say<msg::SCFightDie>("id: 'tower'");
    step(2);
    EXPECT_FALSE(isDrawn());
}

TEST_F(Displays, EveryOutcomeHasItsResultScreen)
{
    // The two amounts differ on purpose: the screens are expected to show the total, 4500, and not
    // 3000.
    const std::string loot =
        " resource { type: 3 factResource: 3000 totalResource: 4500 } resource { type: 5 factResource: 20 totalResource: 30 }";
    // 9999 of 10000 has to read 99/100: rounded up, a damaged super weapon would look whole.
    const std::string losses =
        " actorResult { sn: 1001 amount: 14 } actorResult { sn: 1003 amount: 2 } superWeaponResult { sn: 1 skinSn: 1 hpPer: 9999 }";
    std::string many;
    for (int sn = Rifleman; sn <= Bomber; ++sn) many += engine::format(" actorResult { sn: %d amount: 3 }", sn);
    struct Outcome {
        const char* name;
        std::string message;
        std::vector<const char*> words;
        // 0 stands for an outcome that tells the scripts nothing of its own; it is erased from the
        // expected events below.
        int scriptEvent = 0;
    };
    const Outcome outcomes[] = {
        {"victory",
         "battleType: 1 isWin: true levelResult: 2 rewardPercent: 20 sparRewardPercent: 5 invadeReward: 10 multiple: 15 medalChange: 12"
         " items { sn: " +
             std::to_string(ConfItem::m_rows.begin()->first) + " amount: 7 }" + loot + losses,
         {"Victory", "4500", "30", "2 stars", "+20%", "+15%", "12", "7", "14", "99/100"}},
        {"conquest",
         "battleType: 1 isWin: true levelResult: 3 conquerMode: true isResist: true" + many,
         {"Conquered", "None"},
         Event::BattleWinShown},
        {"liberation", "battleType: 1 isWin: true levelResult: 1 isResist: true" + loot, {"Liberated", "4500", "None"}},
        {"defeat", "battleType: 1 medalChange: -8 battleResultMessage: 'Time is up.'" + losses, {"Defeat", "Time is up.", "-8", "Tactics"}},
        {"arena_won", "battleType: 4 isWin: true levelResult: 1 battlePoint: 25", {"Victory", "25"}, Event::ArenaWinShown},
        {"arena_lost", "battleType: 4 battlePoint: -9 rewardPercent: 20" + loot + losses, {"Defeat", "-9", "4500"}},
        {"boss",
         "battleType: 8 bossResult { bossOncehurt: 5000000000 onceper: '12.5%' bossMaxhurt: 7 maxper: '1%' }" + loot + losses,
         {"This attack: 5000000000 (12.5%)", "4500"}},
        {"sea",
         "battleType: 13 isWin: true levelResult: 2 destroyPer: 64 battleTimeCost: 83000 rewardPercent: 20" + loot + losses,
         {"64%", "01:23", "4500"}},
        {"held", "battleType: 7 isWin: true levelResult: 3" + loot + many, {"The base holds", "4500"}},
        {"overrun", "battleType: 7" + losses, {"Defeat", "Garrison"}},
    };
    planRaid();
    std::vector<int> events;
    EventListeners ears;
    // The event is captured by value, since the listener is called long after this loop's variable
    // is gone.
    for (const auto& event : {Event::BattleWinShown, Event::ArenaWinShown, Event::BattleLeft})
        ears.listen(event, [&events, event] { events.push_back(event); });
    ears.join();
    // The battles follow each other in one test, so whatever one result screen leaves behind would
    // disturb the next.
    for (const Outcome& outcome : outcomes) {
        SCOPED_TRACE(outcome.name);
        begin();
        finish(outcome.message);
        // 110 steps of 0.05 are 5.5 seconds, by which time the counting figures must have reached
        // their end values.
        step(110, 0.05);
        for (const char* words : outcome.words) EXPECT_TRUE(find(words, result())) << words << " in " << screen(result());
        EXPECT_FALSE(live()->getFaceItem()->isVisible());
        snapshot(std::string("result_") + outcome.name);
        tap(find("Return", result()));
        ASSERT_TRUE(until([] { return !field() && !result(); }, 1));
        // The outcome's own event has to come before the one for leaving. The exchange then
        // empties the list, so that the next outcome starts from nothing.
        std::vector<int> expected{outcome.scriptEvent, Event::BattleLeft};
        std::erase(expected, 0);
        EXPECT_EQ(std::exchange(events, {}), expected);
    }
}

TEST_F(Displays, TheFirstBonusThatStandsRaisesTheLoot)
{
    planRaid();
    begin();
    finish("battleType: 1 isWin: true levelResult: 1 rewardPercent: 50 resource { type: 5 factResource: 20 totalResource: 30 }");
    const auto loot = [] { return std::stoi(wordsOf(find("txt_res", find("node_res", result())))); };
    // The figure starts at 20 and counts to 30. At the first frame in which it has grown, the
    // bonus must already stand at its full size.
    ASSERT_TRUE(stepUntil([&] { return loot() > 20; }, 5, 1.0 / 60)); // as on a screen: it counts by frames
    EXPECT_FLOAT_EQ(find("txt_add", result())->scaleX(), 1);
}

TEST_F(Displays, AHeavyDefeatStaysInItsPanel)
{
    // The panel leaves 168 free at each side of a screen 1136 wide: 1136 - 968 = 168.
    constexpr float kLeft = 168, kRight = 968;
    planRaid();
    begin();
    std::string message =
        "battleType: 1 battleResultMessage: 'The attackers have been repelled: all your troops were lost, the guns of the"
        " enemy have run out of targets, and headquarters asks you to train more before the next attack.'"
        " superWeaponResult { sn: 1 skinSn: 1 hpPer: 4000 }";
    for (int sn = Rifleman; sn <= Bomber; ++sn) message += engine::format(" actorResult { sn: %d amount: 12 }", sn);
    finish(message);
    runFor(1);
    picture("result_heavy_defeat");
    size_t losses = 0;
    for (const engine::Label* label : all<engine::Label>(result())) {
        const engine::Rect box = label->boundingBox();
        // A label's box is in its parent's coordinates, so it is the parent that turns both ends
        // into places on the screen.
        const float left = label->parent()->toWorld({box.x, box.y}).x, right = label->parent()->toWorld({box.x + box.width, box.y}).x;
        EXPECT_TRUE(left >= kLeft && right <= kRight) << label->text() << ": " << left << " to " << right;
        // Adds one for each label that reads 12, the amount lost of every kind; that there are
        // also twelve kinds is a separate matter.
        losses += label->text() == "12";
    }
    EXPECT_EQ(losses, 12u);
}

TEST_F(Displays, AResultThatCannotBeShownLeadsHome)
{
    planRaid();
    begin();
    // With an unreadable layout there is no button to return by, so the battle has to become idle
    // and close by itself.
    deliver("csd/battle/report/battle_report_view.csb", "damaged");
    FightServer::Instance()->end(0);
    say<msg::SCBattleResult>("battleType: 1 isWin: true levelResult: 1");
    EXPECT_TRUE(until([] { return battle().getState() == BattleState::Idle && !result(); }, 5));
}

TEST_F(Displays, AdviceComesAndGoesAndTheScriptsSayWhenTheBattleMayGo)
{
    planRaid();
    begin();
    finish("battleType: 1");
    runFor(1);
    tapNear("btn", "Tactics");
    EXPECT_TRUE(says(result(), "Land tanks first"));
    snapshot("result_advice");
    // New advice takes the place of the old, and a tap beside it closes it.
    tapNear("btn", "More troops");
    EXPECT_FALSE(says(result(), "Land tanks first"));
    tapAt({20, 300});
    EXPECT_FALSE(find("txt_tips"));

    // A loading screen that takes its time; meanwhile the next battle has come.
    run("local events = varn.ScriptEventManager:Instance() events:removeEventName('showDeepReleaseLoading') asked = 0 "
        "events:setEventName('showDeepReleaseLoading', function(journey) asked, leave = asked + 1, journey.frontFuncRef end)");
    // The script only keeps the function that would leave the battle and does not call it, so the
    // field must still stand a second later.
    tap("Return");
    runFor(1);
    module(ModuleId::BattleResult)->remove();
    EXPECT_TRUE(field());
    begin();
    // The late call belongs to the battle before. It must have no effect on the one that has begun
    // since.
    run("assert(asked == 1) leave:doFunc()");
    EXPECT_TRUE(battle().inBattle());

    ServerConfig::Instance()->setSwitch("exit_show_loading", "false");
    finish();
    // The first tap comes right after the result and is ignored. Waiting a second for nothing to
    // happen also gives the second tap the distance it needs to count.
    tapAt(Eyes::middleOf(find("Return")));
    EXPECT_FALSE(until([] { return !field(); }, 1)) << "a finger that still meant the battle";
    tapAt(Eyes::middleOf(find("Return")));
    EXPECT_TRUE(until([] { return !field(); }, 1));
}

} // namespace

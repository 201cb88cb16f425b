// The nodes' protocol, each tree at work in a small battle, and the debugger that watches them.
#include "engine/net/DebugConsole.h"
#include "game/battle/ai/BTHelper.h"
#include "game/battle/ai/BattleDebugManager.h"
#include "game/battle/ai/DebugEvents.h"
#include "game/battle/trigger/TriggerUnitData.h"
#include "tests/battle/BattleTest.h"

namespace test {
namespace {

using namespace varn;
using namespace varn::ai;
using Ids = std::vector<std::string>;

// Its helpers that read messages see the record since the last begin(), which clears it, so a
// second battle within one test starts with empty lists.
class Trees : public BattleTest {
protected:
    // Whom the unit has shot at, without repetitions in a row.
    Ids victimsOf(const std::string& id) const
    {
        Ids victims;
        // Repetitions are dropped only next to each other: shots at wall, wall, hq, wall give
        // wall, hq, wall. A return to an earlier target therefore shows, and a unit that has not
        // fired gives an empty list.
        for (const auto& shot : said<msg::SCFightAtk>())
            if (shot.atkid() == id && (victims.empty() || victims.back() != shot.targetid())) victims.push_back(shot.targetid());
        return victims;
    }
    // Both ends are included. The ids carry the row and not the column, so ranges used in one
    // battle must not overlap. 0 to 57 closes all 58 rows of the map.
    void wallAlong(int x, int fromY, int toY)
    {
        for (int y = fromY; y <= toY; ++y) building("wall" + std::to_string(y), Wall, x, y);
    }
    template <class Message>
    bool untilSaid(const std::string& id, float seconds = 60)
    {
        // The whole record counts, so a message that was said earlier in the battle answers at
        // once, without a frame.
        return until([&] { return !said<Message>(id).empty(); }, seconds);
    }
    static engine::Vec2 centre(int x, int y) { return BattleMapManager::getGridPosOfGrid(x, y); }
};

// A leaf that answers what the test says, and notes its ticks and clears.
struct Probe : BTNode {
    // The notes are shared by reference, so one string shows the order of calls across several
    // probes; it must outlive the nodes.
    Probe(char letter, std::string& notes) : name(letter), trace(notes) {}
    bool evaluate(BTRun&) const override { return holds; }
    // The comma first appends the letter, then returns the status. Writing in a const method works
    // because the string is held by reference.
    EBTTickStatus tick(float, BTRun&) const override { return trace += name, status; }
    void clear(BTRun&) const override { trace += static_cast<char>(std::toupper(name)); }

    char name;
    std::string& trace;
    bool holds = true;
    EBTTickStatus status = T_NIL;
};

TEST_F(Trees, ATransformationHoldsTheUnitForItsTimeAndEndsByAnOrder)
{
    building("hq", Headquarters, 28, 28);
    troop("a", Tank);
    begin();
    drop("a", 10, 29);
    FightUnit& tank = unit("a1");
    // Set without a time, so the transformation counts as done at once, yet the unit stays
    // immobilized until it is given its next status.
    tank.actionStatus = FightUnit::Status::InTransform;
    EXPECT_TRUE(tank.isInImmobilize() && tank.isTransformDone() && !tank.isInTransform());
    // A negative step puts time on the clock and positive steps use it up: 2 - 1.5 leaves 0.5, and
    // the next 0.5 ends it.
    tank.processTransform(-2);
    EXPECT_TRUE(tank.isInTransform());
    tank.processTransform(1.5f);
    EXPECT_TRUE(tank.isInTransform());
    tank.processTransform(0.5f);
    EXPECT_TRUE(tank.isTransformDone());
    tank.doTransformOver(FightUnit::Status::Move, true);
    EXPECT_FALSE(tank.isInImmobilize() || tank.isTransformDone());
    EXPECT_EQ(said<msg::SCFightTransformOver>("a1").at(0).actiontype(), 2);
    EXPECT_TRUE(until([&] { return hp("hq") < 1000; }, 30));
}

TEST_F(Trees, SelectorsPreferAndSequencesResume)
{
    building("hq", Headquarters, 28, 28);
    ASSERT_TRUE(begin());
    std::string trace;
    // The parent takes the node over, so the reference returned is good while the probe remains
    // its child.
    const auto probe = [&](BTNode& parent, char name) -> Probe& {
        parent.addChild(std::make_unique<Probe>(name, trace));
        return static_cast<Probe&>(*parent.getChildren().back());
    };
    BTSelectorNode root("");
    Probe& urgent = probe(root, 'u');
    root.addChild(std::make_unique<BTSequenceNode>(""));
    BTNode& sequence = *root.getChildren().back();
    Probe &a = probe(sequence, 'a'), &b = probe(sequence, 'b'), &c = probe(sequence, 'c');
    BehaviorTree tree(0, root, root.numberFrom(0), 0);
    // One run of the tree. The notes are emptied each time, so every expectation below shows a
    // single run. The unit is there because a run needs one; the probes ignore it.
    const auto step = [&] {
        tree.run(kFrame, unit("hq"));
        return std::exchange(trace, "");
    };

    urgent.holds = false;
    // a keeps T_NIL: it is ticked, cleared and followed by b within the same run. A running b is
    // resumed in the next run without asking a to tick again.
    b.status = c.status = T_RUNNING;
    EXPECT_EQ(step(), "aAb");
    EXPECT_EQ(step(), "b");
    // T_END also finishes b, but ends the run there: c has to wait for the next one.
    b.status = T_END;
    EXPECT_EQ(step(), "bB");
    // The sequence already stands at c, but a's refusal still keeps it from being chosen. Its
    // place is not lost: once a holds again, c is ticked next.
    a.holds = false;
    EXPECT_EQ(step(), "") << "nothing holds: nothing is ticked, and nothing cleared";
    a.holds = true;
    EXPECT_EQ(step(), "c");
    // The earlier child of the selector wins as soon as it holds. The whole sequence is cleared
    // before u is ticked, including a and b, which had finished.
    urgent.holds = true;
    EXPECT_EQ(step(), "ABCu");
    // Now u is cleared for the sequence, which begins at a again because the interruption reset
    // it. b still answers T_END, so the place afterwards is at c.
    urgent.holds = false;
    EXPECT_EQ(step(), "UaAbB");
    // With c gone, that place lies past the end. The probe u is a child of the root and not of the
    // sequence, so removing it here is refused.
    EXPECT_TRUE(sequence.removeChild(&c));
    EXPECT_FALSE(sequence.removeChild(&urgent));
    EXPECT_EQ(step(), "aAbB") << "beyond its last child a sequence starts anew";
}

TEST_F(Trees, AnAttackerShootsItsWayThroughAWall)
{
    building("hq", Headquarters, 28, 28);
    // The wall covers every row, so there is no way around it.
    wallAlong(24, 0, 57);
    troop("a", Soldier);
    ASSERT_TRUE(begin());
    drop("a", 18, 29);
    runFor(2);
    EXPECT_TRUE(said<msg::SCFightMove>("a1").empty()) << "it is still hidden";
    ASSERT_TRUE(until([&] { return field.ended(); }));
    const Ids victims = victimsOf("a1");
    ASSERT_GE(victims.size(), 2u);
    EXPECT_TRUE(victims.front().starts_with("wall"));
    EXPECT_EQ(victims.back(), "hq");
    EXPECT_EQ(said<msg::SCFightDie>(victims.front()).size(), 1u);
    EXPECT_EQ(hp("hq"), 0);
}

TEST_F(Trees, AWallBetweenIsShotFirstUnlessTheWeaponFiresAcross)
{
    building("hq", Headquarters, 28, 28);
    wallAlong(27, 27, 31);
    troop("a", Soldier);
    for (const bool across : {false, true}) {
        // The plan is kept for both rounds; just the weapon's row changes, and it must do so
        // before begin().
        battle.remove();
        rows(engine::format("ConfWeapon = { { sn = 1, acrossWall = %s } }", across ? "true" : "false"));
        ASSERT_TRUE(begin());
        drop("a", 26, 29);
        runFor(12);
        EXPECT_EQ(victimsOf("a1"), (across ? Ids{"hq"} : Ids{"wall29", "wall28", "hq"}));
    }
}

TEST_F(Trees, AnAttackerPrefersItsClassAndTurnsToTroopsAfterItsInterval)
{
    // Row 8 is a target that lasts: unarmed, nearly immobile and with 10000 hit points. The store
    // stands beside the landing place, but its class is 11, so the tank should pass it over for
    // the headquarters of class 1.
    rows("ConfActor = { { sn = 2, targetBuildingClass = 1 }, { sn = 8, like = 1, hp = 10000, runSpeed = 1, weapon1 = 0 } }");
    building("hq", Headquarters, 28, 28).set_hp(100000);
    building("store", Store, 25, 30);
    troop("a", Tank);
    rows("ConfTriggerSummoning = { { sn = 1, snList = '8', skinSnList = '0', weightList = '1' } }");
    ASSERT_TRUE(begin());
    drop("a", 26, 29);
    runFor(3);
    EXPECT_EQ(victimsOf("a1"), Ids{"hq"});

    // The new unit fights on the side of the headquarters. It comes before the tank's
    // targetChangeTime of 5 has run out, so the second choice must be exactly 5 seconds after the
    // first; frames of 1/16 keep that exact.
    const TriggerUnitData defender(unit("hq"));
    battle.createFightUnits({8}, {0}, {26, 27}, {{26, 27}}, &defender, false, true);
    runFor(6);
    const auto choices = said<msg::SCBattleTargetChanged>("a1");
    ASSERT_EQ(choices.size(), 2u);
    EXPECT_FLOAT_EQ(choices[1].timestamp() - choices[0].timestamp(), 5);
    EXPECT_EQ(victimsOf("a1").size(), 2u);
}

TEST_F(Trees, AttackersFollowOrdersAndRetreatToWhereTheyLanded)
{
    // So many hit points keep both buildings standing, or the battle could end before the orders
    // are tried.
    building("hq", Headquarters, 28, 28).set_hp(100000);
    building("store", Store, 20, 36).set_hp(100000);
    const std::pair<std::string, int> kinds[] = {{"soldier", Soldier}, {"healer", Healer}, {"gunship", Gunship}};
    for (const auto& [name, sn] : kinds) troop(name, sn);
    ASSERT_TRUE(begin());
    for (const auto& [name, sn] : kinds) drop(name, 22, 29);
    runFor(2.5f);

    battle.CSBattleGroupOperation(0, false, centre(18, 29).x, centre(18, 29).y, "");
    frame();
    // Cells are 80 wide, so the last point of the newest path must lie in column 18, where the
    // order sent them.
    for (const auto& [name, sn] : kinds)
        EXPECT_EQ(truncated(said<msg::SCFightMove>(name + "1").back().poses().rbegin()->x() / 80), 18) << name;
    runFor(2);
    battle.CSBattleGroupOperation(0, true, unit("store").data->x, unit("store").data->y, "store");
    runFor(9);
    EXPECT_EQ(victimsOf("soldier1"), Ids{"store"});
    EXPECT_EQ(victimsOf("gunship1"), Ids{"store"});

    battle.CSFightRetreat();
    ASSERT_TRUE(until([&] { return field.ended(); }, 30));
    for (const auto& [name, sn] : kinds) {
        EXPECT_EQ(said<msg::SCFightUnitRetreat>(name + "1").size(), 1u) << name;
        // The record still answers after the unit has left. Less than 80 means within one cell's
        // width of the landing place.
        EXPECT_LT(world().getRecord(name + "1")->position().distance(centre(22, 29)), 80) << name;
    }
}

TEST_F(Trees, DefendersPatrolUntilTheySeeAnEnemy)
{
    // An enemy that hardly moves, cannot shoot and does not fall, so that what the defenders do is
    // up to them. It is dropped after the patrols have been seen.
    rows("ConfActor = { { sn = 8, like = 2, hp = 100000, runSpeed = 0.01, weapon1 = 0 } }");
    building("hq", Headquarters, 50, 50);
    building("flag", Flag, 10, 10);
    building("other", Flag, 20, 10);
    defenders("walker", "flag", Soldier).mutable_soldiers(0)->set_patrolstate(1);
    defenders("flyer", "flag", Gunship).mutable_soldiers(0)->set_patrolstate(1);
    defenders("sentry", "flag", Soldier);
    troop("a", 8);
    ASSERT_TRUE(begin());
    // The flags stand at columns 10 and 20: reaching 19 and then 12 or less proves a walk there
    // and back. The sentry has no patrolstate and must stay.
    for (const char* id : {"walker1", "flyer1"}) {
        EXPECT_TRUE(until([&] { return unit(id).data->xgrid >= 19; }, 30)) << id;
        EXPECT_TRUE(until([&] { return unit(id).data->xgrid <= 12; }, 30)) << id;
    }
    EXPECT_TRUE(said<msg::SCFightMove>("sentry1").empty());
    for (const auto& flight : said<msg::SCFightMove>("flyer1")) EXPECT_EQ(flight.poses_size(), 2);

    drop("a", 12, 7);
    runFor(30);
    for (const char* id : {"walker1", "flyer1", "sentry1"}) EXPECT_EQ(victimsOf(id), Ids{"a1"}) << id;
}

TEST_F(Trees, ADefenderWalksAroundWallsAndWaitsWhenThereIsNoWay)
{
    // A lockRange of 1000 is 12.5 cells, enough to notice the tank 8 columns away behind the wall.
    rows("ConfActor = { { sn = 8, like = 2, hp = 100000, runSpeed = 0.01, weapon1 = 0 }, { sn = 1, lockRange = 1000 } }");
    building("hq", Headquarters, 28, 28);
    defenders("d", "hq", Soldier);
    wallAlong(25, 25, 32);
    troop("a", 8);
    ASSERT_TRUE(begin());
    drop("a", 20, 28);
    runFor(20);
    EXPECT_EQ(victimsOf("d1"), Ids{"a1"});

    // Together with rows 25 to 32 from above, this closes all 58 rows without repeating an id. The
    // next begin() reads the longer plan.
    wallAlong(25, 0, 24);
    wallAlong(25, 33, 57);
    ASSERT_TRUE(begin());
    drop("a", 20, 28);
    runFor(2);
    EXPECT_EQ(victimsOf("d1"), Ids{});
    EXPECT_NEAR(unit("d1").pathFindingCD, 3, 0.2) << "it has asked once, and not again";
}

TEST_F(Trees, AHealerGoesToTheMostHurt)
{
    rows("ConfActor = { { sn = 2, runSpeed = 0.01 } }");
    building("hq", Headquarters, 50, 50);
    troop("near", Tank);
    troop("far", Tank);
    troop("h", Healer);
    ASSERT_TRUE(begin());
    drop("h", 10, 10);
    drop("near", 10, 14);
    drop("far", 18, 10);
    // near1 lacks 40 and far1 lacks 100, so need must outweigh distance. At 20 a hit, far1 takes
    // five and near1 two; the single change of target shows that far1 is finished first.
    unit("near1").setHp(960, 0);
    unit("far1").setHp(900, 0);
    runFor(40);
    EXPECT_EQ(victimsOf("h1"), (Ids{"far1", "near1"}));
    EXPECT_EQ(hp("far1") + hp("near1"), 2000);
}

TEST_F(Trees, ATowerWatchesThenFiresUnlessItIsBeingUpgraded)
{
    building("tower", Tower, 28, 28).set_hp(100000);
    building("site", Tower, 28, 31).set_buildingstatus(2);
    troop("a", Tank);
    ASSERT_TRUE(begin());
    drop("a", 18, 28);
    ASSERT_TRUE(untilSaid<msg::SCBattleTargetChanged>("tower"));
    // Looked at in the very frame of the message. The alertRange of 480 is longer than the
    // maxAttackRange of 400, so the tank is noticed before it can be hit.
    EXPECT_EQ(unit("tower").actionStatus, EFightUnitActionStatus::KeepWatch);
    runFor(10);
    EXPECT_EQ(victimsOf("tower"), Ids{"a1"});
    EXPECT_EQ(victimsOf("site"), Ids{});
}

TEST_F(Trees, ADomeOpensForAnEnemyOrAPulse)
{
    rows("ConfBuilding = { { sn = 110, like = 102, buildingType1 = 10 } }");
    building("dome", 110, 28, 28).set_hp(100000);
    building("remote", 110, 50, 50);
    troop("a", Tank);
    ASSERT_TRUE(begin());
    drop("a", 25, 28);
    // The pulse lasts 1 second from the start of the battle, and the dome opens as it ends. The
    // tank is too far away to be the cause.
    unit("remote").startImmobilize(1, DamageSource::Weapon, 0);
    runFor(5);
    EXPECT_FLOAT_EQ(said<msg::SCBattleOpenDome>("remote").at(0).timestamp(), 1);
    const float opened = said<msg::SCBattleOpenDome>("dome").at(0).timestamp();
    EXPECT_GT(opened, 2) << "not while the tank is hidden";
    for (const auto& shot : said<msg::SCFightAtk>())
        if (shot.atkid() == "dome") EXPECT_GT(shot.timestamp(), opened + 0.75f);
    EXPECT_EQ(victimsOf("dome"), Ids{"a1"});
}

TEST_F(Trees, AMineIsArmedByWhoComesNearAndExplodesAfterItsDelay)
{
    building("hq", Headquarters, 28, 28).set_hp(100000);
    building("mine", Mine, 23, 29, 300);
    building("spare", Mine, 26, 40, 300);
    troop("a", Tank);
    ASSERT_TRUE(begin());
    drop("a", 22, 29);
    runFor(12);
    ASSERT_EQ(said<msg::SCFightActive>().size(), 1u);
    // The deathDelay of 0.5 is eight frames, and the death is said one frame later. The spare mine
    // is never approached, hence a single SCFightActive above.
    EXPECT_FLOAT_EQ(said<msg::SCFightDie>("mine").at(0).timestamp() - said<msg::SCFightActive>("mine").at(0).timestamp(), 0.5f + kFrame);
    // One explosion of 300 from 1000; the headquarters has no weapon that could add to it.
    EXPECT_EQ(hp("a1"), 700);
}

TEST_F(Trees, AnAircraftFliesStraightOverWalls)
{
    building("hq", Headquarters, 28, 28);
    wallAlong(24, 0, 57);
    troop("a", Gunship);
    ASSERT_TRUE(begin());
    drop("a", 18, 20);
    ASSERT_TRUE(until([&] { return field.ended(); }));
    EXPECT_EQ(victimsOf("a1"), Ids{"hq"});
    // One move with two points, start and end, means that the wall caused neither a detour nor a
    // second path.
    ASSERT_EQ(said<msg::SCFightMove>("a1").size(), 1u);
    EXPECT_EQ(said<msg::SCFightMove>("a1")[0].poses_size(), 2);
}

TEST_F(Trees, CarriersOfBothSidesSendTheirPlanesAgainAndAgain)
{
    input.set_stageid(kCoast);
    input.set_battletype(13);
    rows("ConfActor = { { sn = 6, hp = 100000, lockRange = 2000 } }");
    building("hq", Headquarters, 28, 24);
    defenders("d", "hq", Carrier);
    troop("a", Carrier);
    ASSERT_TRUE(begin());
    drop("a", 20, 10);
    runFor(40);
    for (const auto& [carrier, enemy] : {std::pair{"a1", "d1"}, {"d1", "a1"}}) {
        const FightUnitManager::Units wing = units().getFightUnitByTroopId(carrier);
        ASSERT_EQ(wing.size(), 3u);
        for (const FightUnit* plane : wing) {
            const size_t sorties = said<msg::SCPlaneTakeOff>(plane->id()).size();
            EXPECT_GE(sorties, 3u) << carrier;
            // When the time runs out a plane may still be in the air, so its last take-off can
            // lack a landing.
            EXPECT_GE(said<msg::SCPlaneLanding>(plane->id()).size(), sorties - 1);
            EXPECT_EQ(victimsOf(plane->id()), Ids{enemy});
        }
    }
    // The id is fetched while the carrier lives, since its death is to take the plane along.
    const std::string plane = units().getFightUnitByTroopId("d1").at(0)->id();
    units().makeFightUnitDead("d1");
    EXPECT_TRUE(untilSaid<msg::SCFightDie>(plane, 1)) << "a plane goes down with its carrier";
}

TEST_F(Trees, ShipsFightAsTroopsDo)
{
    input.set_stageid(kCoast);
    input.set_battletype(13);
    rows("ConfActor = { { sn = 5, lockRange = 2000 } }");
    building("hq", Headquarters, 28, 24);
    defenders("d", "hq", Boat);
    troop("a", Boat);
    ASSERT_TRUE(begin());
    drop("a", 20, 10);
    runFor(20);
    EXPECT_EQ(victimsOf("d1"), Ids{"a1"});
    // Just the first victim is compared, as the attacker may go on to others once the boat has
    // sunk.
    EXPECT_EQ(victimsOf("a1").at(0), "d1");
}

TEST_F(Trees, OnlyThirteenTypesHaveATree)
{
    // The range goes beyond both ends, to -1, 0 and 14, which must give no tree.
    for (int type = -1; type <= 14; ++type) EXPECT_EQ(BTHelper::getBehaviorTree(type, 0) != nullptr, type >= 1 && type <= 13) << type;
}

class Debugger : public Trees {
protected:
    BattleDebugManager debug;
};

TEST_F(Debugger, IsSwitchedAtTheConsole)
{
    // Each step starts from the state that the one before left. Without a word the state stays,
    // capitals do not matter, "1" switches off, and what follows the first word is ignored.
    const std::pair<const char*, bool> steps[] = {
        {"fdebug", false}, {"fdebug On", true}, {"fdebug", true}, {"fdebug 1", false}, {"fdebug true now", true}, {"fdebug off", false}};
    for (const auto& [line, on] : steps) {
        EXPECT_TRUE(engine::DebugConsole::instance().run(line));
        EXPECT_EQ(debug.isDebug(), on) << line;
    }
}

TEST_F(Debugger, ListsSoldiersAndDefencesAndTellsTheScreenWhomItWatches)
{
    building("tower", Tower, 10, 10);
    building("hq", Headquarters, 28, 28);
    troop("a", Tank);
    defenders("d", "hq", Soldier);
    debug.setAllUnits(input);
    // Read straight from the plan, without a battle. Soldiers appear under their own ids, not
    // their troop's, and the unarmed headquarters is left out.
    EXPECT_EQ(debug.getAllUnits(), (BattleDebugManager::UnitList{{Soldier, "d1"}, {Tank, "a1"}, {Tower, "tower"}}));

    std::vector<std::tuple<std::string, bool>> markers;
    // Must listen before insertId(), or the first marker would be missed.
    EventLog screen({Event::BattleUnitWatched}, [&](int, const EventArgs& args) { markers.push_back(args.get(Event::BattleUnitWatched)); });
    debug.insertId("a1");
    EXPECT_TRUE(debug.isDebugging("a1"));
    debug.deleteId("a1");
    EXPECT_FALSE(debug.isDebugging("a1"));
    EXPECT_EQ(markers, (decltype(markers){{"a1", true}, {"a1", false}}));
}

TEST_F(Debugger, PrintsAWatchedTreeWhenItsPathChanges)
{
    // One key gets a text; debug_BT_wall_is_over gets none and is printed as it stands.
    run("DebugLang = { debug_BT_wall_check_alive = 'dead?' }");
    lang.init();
    building("hq", Headquarters, 28, 28);
    building("wall", Wall, 10, 10);
    troop("a", Soldier);
    ASSERT_TRUE(begin());
    debug.insertId("wall");
    log.clear();
    frame();
    EXPECT_TRUE(log.empty());

    debug.setIsDebug(true);
    runFor(1);
    // Two heading lines and 14 nodes. Sixteen frames have run, but the path did not change after
    // the first print.
    EXPECT_EQ(log.size(), 2 + 14u) << "once";
    log.clear();
    units().makeFightUnitDead("wall");
    frame();
    // The heading and the first six nodes are enough to show the new path. Seventeen frames ran
    // before this one, which gives the number in the heading.
    log.resize(8);
    EXPECT_EQ(log,
              (Ids{"===================================BattleDebug Frame:17", "TreeNode: WALL wall 103", " >> BTSelectorNode   T_RUNNING",
                   "  |- >> BTSequenceNode dead? !!! T_RUNNING", "  | |- >> BTCondIsDead  !!! ", "  | |- >> BTActionDie  !!! T_RUNNING",
                   "  |- X  BTSequenceNode debug_BT_wall_is_over  ", "  | |- X  BTCondIsFightEnd   "}));
}

} // namespace
} // namespace test

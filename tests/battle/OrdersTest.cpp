// What the player commands: drops, skills, mass orders. And how units find their targets and their way.
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/battle/trigger/TriggerUnitData.h"
#include "game/config/ConfTriggerEffect.h"
#include "tests/battle/BattleTest.h"

using namespace varn;
using namespace test;
using engine::Vec2;

namespace {

Vec2 centre(int x, int y) { return BattleMapManager::getGridPosOfGrid(x, y); }
// Turns a search that found nothing into a plain word, so that tests can compare results as ids
// without looking into a null pointer.
std::string idOf(const FightUnit* unit) { return unit ? unit->id() : "nobody"; }

// The headquarters "hq" and skill 1 are there for each test, which adds its own rows, buildings
// and troops before begin(). What is put into the input later reaches the battle only with the
// next begin().
class Orders : public BattleTest {
protected:
    void SetUp() override
    {
        BattleTest::SetUp();
        // In both trigger rows sn equals triggerEffectType, because give() looks a row up by the
        // number of its type. A new effect for give() needs a row of the same shape.
        rows(
            R"(ConfTriggerEffect = { { sn = 117, triggerEffectType = 117, incOrDec = 1, duration = 1000 }, { sn = 136, like = 117, triggerEffectType = 136 } },
                ConfSkill = { { sn = 1, skillType = 4, skillEffect1 = 1 } })");
        input.add_skills(1);
        // Placed before the buildings of any test, so it is number 0 in the input.
        // ALostAttackWaitsForASkillThatIsOnItsWay relies on that when it changes the hp through
        // mutable_buildings(0).
        building("hq", Headquarters, 30, 30);
    }
    // Puts the effect straight into the unit's buff data, without a skill. It starts at the
    // present battle time, so the battle must have begun and the unit must be there.
    void give(const std::string& id, TriggerEffectType type)
    {
        unit(id).buffData->insertTriggerEffect(*rowOf<ConfTriggerEffect>(static_cast<int>(type)), battle.getTime());
    }
    // Sends the cell and the position of its centre together, as the command takes both. The
    // result is the newest answer on record, so each cast must have been answered, a refused one
    // too.
    msg::SCBattleSkillUse cast(int x, int y, int sn = 1)
    {
        battle.CSBattleSkillUse(sn, false, x, y, centre(x, y).x, centre(x, y).y, "");
        return said<msg::SCBattleSkillUse>().back();
    }
    // Without a target this is an order to a place. With one the flag is set and the id goes
    // along, but the position is sent in both cases.
    void gather(int group, int x, int y, const std::string& target = {})
    {
        battle.CSBattleGroupOperation(group, !target.empty(), centre(x, y).x, centre(x, y).y, target);
    }
    // A ring of stores with the cells from (12, 12) to (13, 13) inside.
    void yard()
    {
        // Steps of two make eight stores of two by two cells touch each other. The name holds the
        // corner cell: "s1012" stands at (10, 12) and covers (11, 13) too.
        for (int x = 10; x <= 14; x += 2)
            for (int y = 10; y <= 14; y += 2)
                if (x != 12 || y != 12) building("s" + std::to_string(x) + std::to_string(y), Store, x, y);
    }
};

TEST_F(Orders, ATroopLandsOnceAndOnlyWhereItMay)
{
    troop("t", Soldier, 3), troop("g", Gunship);
    // Cells are numbered through the 58 of each line, so (5, 5) is 295 and (6, 6) is 354. The
    // first is open to aircraft alone, the second to ground troops as well.
    for (const int cell : {5 * 58 + 5, 6 * 58 + 6}) input.add_airarea(cell);
    input.add_groundarea(6 * 58 + 6);
    begin();
    // The order of the rows matters. The soldiers fail on the air cell, off the map and at the
    // extremes of int, and still land at (6, 6) afterwards. The last row repeats that drop and is
    // refused because the troop has already landed.
    const struct {
        const char* id;
        int x, y;
        bool lands;
    } cases[] = {{"t", 5, 5, false}, {"t", -1, 5, false}, {"t", INT32_MAX, INT32_MIN, false}, {"x", 6, 6, false}, {"g", 5, 5, true},
                 {"t", 6, 6, true},  {"t", 6, 6, false}};
    for (const auto& [id, x, y, lands] : cases) {
        battle.CSTroopAdd(id, x, y);
        EXPECT_EQ(said<msg::SCTroopAdd>().back().success(), lands) << id << x;
    }
    // Just the cell of the drop has to be a landing area. The troop spreads to its neighbours, so
    // t2 stands on (5, 5), where the same troop was refused a moment ago.
    EXPECT_EQ(std::tuple(unit("t1").position(), unit("t2").position(), unit("t3").position()),
              std::tuple(centre(6, 6), centre(5, 5), centre(5, 6)));
    // The gunship is in the open right after landing, while the soldier is still hidden after two
    // seconds of frames.
    EXPECT_FALSE(unit("g1").data->hide);
    runFor(2);
    EXPECT_TRUE(unit("t1").data->hide);
    frame();
    EXPECT_EQ(said<msg::SCFightStop>("t1").size(), 2u);
}

TEST_F(Orders, InTheFirstBattleLargeTroopsAreShownOneByOne)
{
    troop("a", Soldier, 8), troop("b", Soldier, 8), troop("c", Soldier, 7), troop("g", Gunship, 8);
    // Clears the record after begin(), so that just the drops are reported, and joins the first
    // unit of each batch. A troop announced as a whole therefore shows up once, and one announced
    // singly shows up soldier by soldier.
    const auto announced = [&] {
        begin();
        record.clear();
        for (const char* id : {"a", "b", "c", "g"}) drop(id, 5, 5);
        runFor(9 * kFrame);
        std::string firsts;
        for (const auto& batch : said<msg::SCFightUnitAdd>()) firsts += batch.fightunit(0).id();
        return firsts;
    };
    // Eight soldiers count as large and seven do not; the eight gunships come at once too. So c
    // and g are there immediately, and the nine frames bring a1 to a8 and then b1, as the large
    // troops queue up behind each other.
    EXPECT_EQ(announced(), "c1g1a1a2a3a4a5a6a7a8b1");
    // The second begin() is no longer the first battle, so each troop is a single batch, in the
    // order of the drops.
    EXPECT_EQ(announced(), "a1b1c1g1");
}

TEST_F(Orders, ASkillCostsMoreEachTimeAndIsRefusedWhenItCannotBe)
{
    rows("ConfSkill = { { sn = 1, costPoint = 3, areaValue = 2 }, { sn = 3 } }");
    input.mutable_attacker()->set_command(9);
    input.add_skills(3);
    *input.add_battleskills() = messageOf<msg::DBattleSkill>("sn: 3 needAmount: true amount: 1");
    begin();
    // Refused are the cell of the headquarters, a cell past the last column 57, and skill 2, which
    // the input does not hold.
    for (const auto& [x, sn] : {std::pair(30, 1), {58, 1}, {5, 2}}) EXPECT_FALSE(cast(x, 30, sn).success());
    battle.CSBattleSkillUse(1, false, 5, 5, std::nanf(""), 0, "");
    EXPECT_FALSE(said<msg::SCBattleSkillUse>().back().success());
    // The price grows by costPoint with each use: 3, then 6, then 9. The refusals above cost
    // nothing, so the 9 points pay for exactly two uses (3 + 6), and the third is refused with its
    // price unchanged.
    EXPECT_EQ(cast(5, 5).nextcommand(), 6);
    EXPECT_EQ(cast(5, 5).nextcommand(), 9);
    const auto refused = cast(5, 5);
    EXPECT_EQ(std::pair(refused.success(), refused.nextcommand()), std::pair(false, 9));
    const auto& paid = world().getCommandChanges().at(1);
    EXPECT_EQ(std::tuple(paid.skill, paid.useCount, paid.change, paid.left), std::tuple(1, 2, -6, 0));
    // Skill 3 has no price, so it works with no points left. Its amount of 1 is what stops the
    // second use.
    for (const bool left : {true, false}) EXPECT_EQ(cast(5, 5, 3).success(), left);
}

TEST_F(Orders, EachKindOfSkillFiresAfterItsDelay)
{
    rows("ConfSkillEffect = { { sn = 1, effectClass = 1, targetType = 2, damagePH = 9.9, maxDamageRadius = 10 } }");
    // This troop is never dropped. While it is in hand the attack is not lost, and the battle goes
    // on until the skill has struck.
    troop("reserve", Soldier);
    // Pairs of skillType and expected delay in seconds. Type 100 waits for the 2250 ms of
    // delayTime; the others keep delays of their own, although the row gives them the same
    // delayTime.
    for (const auto& [type, delay] : {std::pair(1, 1.5f), {2, 0.75f}, {4, 0}, {5, 1}, {6, 0.5f}, {8, 0}, {9, 3.75f}, {100, 2.25f}}) {
        rows("ConfSkill = { { sn = 1, delayTime = 2250, skillType = " + std::to_string(type) + " } }");
        begin();
        EXPECT_FALSE(cast(31, 31).operable());
        runFor(4);
        ASSERT_EQ(said<msg::SCFightHpChg>().size(), 1u);
        const auto change = said<msg::SCFightHpChg>()[0];
        // The hit falls in the frame after the delay has run out, hence the added kFrame. A damage
        // of 9.9 counts as 9, which leaves 991.
        EXPECT_EQ(std::tuple(change.timestamp(), change.hp(), change.damagesource(), change.srcparam()),
                  std::tuple(delay + kFrame, 991, 2, 1))
            << type;
        battle.remove();
    }
}

TEST_F(Orders, ALostAttackWaitsForASkillThatIsOnItsWay)
{
    rows(R"(ConfSkill = { { sn = 1, skillType = 9 } },
            ConfSkillEffect = { { sn = 1, effectClass = 1, targetType = 2, damagePH = 10, maxDamageRadius = 10 } })");
    troop("t", Soldier);
    // The skill takes 10. With 10 hp left it still wins the battle, with 11 it leaves 1 and comes
    // in vain; both times the end has to wait for it.
    for (const int left : {10, 11}) {
        input.mutable_buildings(0)->set_hp(left);
        begin();
        drop("t", 5, 5);
        cast(31, 31);
        // The only attacker dies while the skill is under way, so from here on nothing but the
        // skill keeps the battle open.
        units().makeFightUnitDead("t1");
        runFor(3.75f);
        EXPECT_FALSE(field.ended());
        runFor(2 * kFrame);
        EXPECT_TRUE(field.ended()) << "also when it was in vain";
        EXPECT_EQ(hp("hq"), left - 10);
    }
}

TEST_F(Orders, AimedSkillsWaitForTheirAim)
{
    rows(
        "ConfSkillEffect = { { sn = 1, effectClass = 1, targetType = 2, damagePH = 10, maxDamageRadius = 10, damageNum = 3, persist = 4 } },"
        "ConfSkill = { { sn = 1, skillType = 3 }, { sn = 2, like = 1, skillType = 7 } }");
    input.add_skills(2);
    troop("reserve", Soldier);
    begin();
    // Casts a skill, waits, runs a frame of the given length and then asks for four shots. Each
    // shot that lands takes 10, so the loss divided by 10 is their number. After a hitch the four
    // requests come in one go, with no frames between them.
    const auto hits = [&](int sn, float wait, float hitch = 0) {
        const int before = hp("hq");
        const auto use = cast(5, 5, sn);
        EXPECT_TRUE(use.operable());
        runFor(wait);
        frame(hitch);
        for (int i = 0; i < 4; ++i) {
            battle.CSBattleSkillUseRequest(use.id(), centre(31, 31).x, centre(31, 31).y);
            if (hitch == 0) frame();
        }
        frame();
        return (before - hp("hq")) / 10;
    };
    // Type 3 waits for its aim far beyond the 4 seconds of persist and then fires once. Type 7 has
    // the same effect row, but fires up to damageNum times and stops when persist is over.
    EXPECT_EQ(hits(1, 20), 1);
    EXPECT_EQ(hits(2, 1), 3);
    EXPECT_EQ(hits(2, 4.5f), 2); // the frame that ends it and the one after that still fire
    EXPECT_EQ(hits(2, 3, 2), 3) << "a long frame costs no shots";
    // Of the 16 requests ten are answered, one more than the nine shots that hit (1 + 3 + 2 + 3).
    EXPECT_EQ(said<msg::SCBattleSkillUseRequest>().size(), 10u);
}

TEST_F(Orders, SkillsBurnStunHealAndHasten)
{
    // Rows add to what is there already: skill 1 keeps its skillEffect1 from SetUp(), so a single
    // cast sets off the effects 1 to 4 together.
    rows(
        R"(ConfSkillEffect = { { sn = 1, effectClass = 7, targetType = 2, damagePH = 10, maxDamageRadius = 400, attackInterval = 1, persist = 3 },
                                { sn = 2, effectClass = 5, specEffectTargetType = 2, effectRange = 400, persist = 1 },
                                { sn = 3, effectClass = 3, targetType = 16, damagePH = -7, maxDamageRadius = 400, attackInterval = 1, persist = 2.5 },
                                { sn = 4, effectClass = 6, effectRange = 400, persist = 3, specEffectType = 5, specEffectTargetType = 16, specEffectParam = 50,
                                  specEffectType2 = 3, specEffectTargetType2 = 16, specEffectParam2 = -50 },
                                { sn = 5, effectClass = 1, maxDamageRadius = 100, attackMine = 1 } },
            ConfSkill = { { sn = 1, skillEffect2 = 2, skillEffect3 = 3, skillEffect4 = 4 }, { sn = 2, skillEffect1 = 5 } })");
    input.add_skills(2);
    building("mine", Mine, 5, 5), building("other", Mine, 5, 7);
    troop("t", Tank);
    begin();
    drop("t", 29, 31);
    runFor(1);
    // Makes room for the healing, which would not show on a unit with full hp.
    unit("t1").chgHp(-100);
    cast(30, 31), cast(5, 5, 2);
    frame();
    // The 50 percent of effect 4 raise the speed from 80 to 120. Once its 3 seconds are over the
    // speed must be back at 80, without remains of the bonus.
    EXPECT_EQ(unit("t1").getRealSpeed(), 120);
    EXPECT_EQ(said<msg::SCFightMoveSpeedChg>("t1").at(0).addrate(), 0.5f);
    runFor(3.5f);
    EXPECT_EQ(unit("t1").getRealSpeed(), 80);
    // 1000 less the 100 taken above, plus two heals of 7. An interval of 1 second fits twice into
    // the 2.5 seconds of effect 3.
    EXPECT_EQ(hp("t1"), 914);
    EXPECT_EQ(said<msg::SCBattleSkillCureEnd>("t1").size(), 1u);
    EXPECT_EQ(said<msg::SCFightStop>("hq").at(0).timestamp(), 2); // stunned at 1.0625 for a second less that frame
    // Only the mine that was aimed at dies. The other one lies two cells away, which is 160 units
    // and beyond the radius of 100.
    EXPECT_EQ(said<msg::SCFightDie>().size(), 1u);
    EXPECT_EQ(std::ranges::count(said<msg::SCFightHpChg>("hq"), 2, &msg::SCFightHpChg::damagesource), 2);
    const auto shots = said<msg::SCFightAtk>();
    EXPECT_EQ(shots.at(1).timestamp() - shots.at(0).timestamp(), 0.5f);
}

TEST_F(Orders, SummonedUnitsTakeAfterTheirParent)
{
    troop("t", Soldier, 1, 2).mutable_soldiers(0)->MergeFrom(messageOf<msg::DBattleActor>("hp: 150 atkAdd: 7"));
    begin();
    drop("t", 5, 5);
    const TriggerUnitData parent(unit("t1"));
    // There is no actor 999, so it is passed over, and the tank takes the second place, (7, 7),
    // not the first. The tests below look at the last unit for that reason.
    battle.createFightUnits({999, Tank}, {0, 0}, {5, 5}, {{6, 6}, {7, 7}}, &parent, false, false);
    const FightUnitData& child = *units().getAllUnits().back()->data;
    // The child gets 1500 hp where the tank without a parent below gets 1000, and it takes over
    // the bonus, troop and group of its parent. bornX is the centre of column 5 (5 * 80 + 40), as
    // it sets out from there and not from where it stands.
    EXPECT_EQ(std::tuple(child.hp, child.damageAddPer, child.troopId, child.groupId, child.position(), child.bornX),
              std::tuple(1500, 7, "t", 2, centre(7, 7), 440.0f));
    // The second place is off the map, so one unit is made of two. Without a parent it falls back
    // on the default troop and group.
    battle.createFightUnits({Tank, Tank}, {0, 0}, {5, 5}, {{6, 6}, {70, 7}}, nullptr, true, true);
    const auto added = said<msg::SCFightUnitAdd>().back().fightunit();
    ASSERT_EQ(added.size(), 1);
    EXPECT_EQ(std::tuple(added[0].hp(), added[0].troopid(), added[0].groupid(), added[0].isatker(), added[0].issummoning()),
              std::tuple(1000, "DEF_TROOP_ID", -100, true, true));
}

TEST_F(Orders, RegionsJoinWhenABuildingFalls)
{
    yard();
    troop("t", Soldier);
    begin();
    EXPECT_EQ(FightDataManager::getAreaAroundGrids(0, 0, 1, 1), (std::vector<BALocation>{{1, 0}, {0, 1}, {1, 1}}));
    EXPECT_EQ(world().getAroundTowers(*unit("s1012").data).size(), 2u); // not those across a corner
    // Each region has a bit of its own: 4 outside and 8 in the yard. A building that parts them
    // carries both, 4 + 8 = 12.
    EXPECT_EQ(std::tuple(world().getAreaOfGrid(0, 0), world().getAreaOfGrid(12, 12), unit("s1012").data->areaId), std::tuple(4, 8, 12));
    // The cell lies in the store itself but on the side of the yard, so the region that can be
    // entered from it is the yard.
    EXPECT_EQ(world().getPassableAreaOfGrid(11, 12), 8);
    units().makeFightUnitDead("s1012");
    // The regions are not joined at the moment of death, so the battle has to run on a little.
    // Then both sides carry both bits.
    runFor(0.5f);
    EXPECT_EQ(std::pair(world().getAreaOfGrid(0, 0), world().getAreaOfGrid(12, 12)), std::pair(12, 12));
    EXPECT_TRUE(battle.getBAPathFinding()->isGridIdle(10, 12));

    // Forty-odd pockets are more than there are bits.
    input.clear_buildings();
    // Leaves open just the cells whose two coordinates are multiples of 8. Each is shut in by
    // blocked neighbours, and (56, 56) is the last of them.
    for (int cell = 0; cell < 58 * 58; ++cell)
        if (cell / 58 % 8 || cell % 58 % 8) input.add_blockarea(cell);
    begin();
    // INT32_MIN is the top bit of an int alone. When the bits run out, the last pocket still gets
    // a valid one.
    EXPECT_EQ(world().getAreaOfGrid(56, 56), INT32_MIN);
}

TEST_F(Orders, AGroupOrderReachesItsGroupAndLaterOnesGetTheOldest)
{
    troop("a", Soldier, 1, 0), troop("b", Soldier, 1, 1), troop("c", Soldier, 1, 2), troop("h", Healer, 1, 1);
    begin();
    for (const char* id : {"a", "b", "h"}) drop(id, 5, 5);
    // The second order for group 1 replaces its first, and the one for group 2 is off the map and
    // does not count. So the oldest order still standing when c lands is that of group 0, and c1
    // takes it over.
    gather(1, 50, 50), gather(0, 31, 31, "hq"), gather(1, 5, 9), gather(2, 99, 99);
    EXPECT_TRUE(unit("a1").isInTargetMass());
    EXPECT_EQ(unit("b1").mass.position, centre(5, 9));
    drop("c", 5, 5);
    EXPECT_EQ(unit("c1").getMassTargetId().id(), "hq");

    ASSERT_TRUE(until([&] { return !unit("b1").massActive; }, 9));
    EXPECT_EQ(std::pair(unit("b1").data->xgrid, unit("b1").data->ygrid), std::pair(5, 9));
    // An order lasts until 10 seconds into the battle here: a1 still follows it at that time and
    // has dropped it one frame later.
    runFor(10 - battle.getTime());
    EXPECT_TRUE(unit("a1").massActive);
    frame();
    EXPECT_FALSE(unit("a1").massActive);

    gather(1, 31, 31, "hq");
    // The healer belongs to group 1 too, but an order to attack a building does not move it.
    EXPECT_FALSE(unit("h1").massActive);
    give("hq", TriggerEffectType::INVISIBLE);
    gather(UnitGroup::All, 31, 31, "hq");
    // A hidden building cannot be a target, so the order becomes one to a place, the free cell
    // beside the headquarters.
    EXPECT_EQ(std::pair(unit("c1").isInPositionMass(), unit("c1").mass.position), std::pair(true, centre(29, 30)));
}

TEST_F(Orders, WhoCannotGetThereGoesForTheBestBuildingThatHeCanReach)
{
    // The one in the yard lies best, and comes first.
    rows("ConfBuilding = { { sn = 110, like = 105, width = 1, height = 1 } }");
    building("inner", 110, 13, 13);
    yard();
    troop("t", Soldier), troop("g", Gunship);
    begin();
    drop("t", 2, 12), drop("g", 2, 12);
    gather(0, 12, 13);
    // The soldier finds no way into the yard and gets the store in the ring that is on his side.
    // The gunship flies over it and keeps the place of the order.
    EXPECT_EQ(unit("t1").getMassTargetId().id(), "s1012");
    EXPECT_EQ(unit("g1").mass.position, centre(12, 13));

    input.clear_buildings();
    input.set_stageid(kCoast);
    troop("b", Boat);
    begin();
    drop("b", 10, 5);
    gather(0, 10, 40);
    // The boat cannot go inland to row 40, so it gets the water of the same column, at row 19.
    EXPECT_EQ(unit("b1").mass.position, centre(10, 19));
}

TEST_F(Orders, WhoIsSentToAHiddenBuildingWithoutAnApproachJoinsTheNearestComrade)
{
    building("sealed", Tower, 12, 12);
    yard();
    troop("t", Soldier), troop("u", Tank);
    begin();
    drop("t", 9, 12), drop("u", 5, 12);
    give("sealed", TriggerEffectType::INVISIBLE);
    gather(UnitGroup::All, 12, 12, "sealed");
    for (const char* id : {"t1", "u1"}) {
        EXPECT_TRUE(unit(id).isInPositionMass()) << "nobody is a target";
        // t1 stands nearest to the tower, so his own cell is the goal of both: he stays, and u1
        // comes to him.
        EXPECT_EQ(unit(id).mass.position, centre(9, 12));
    }
}

TEST_F(Orders, SearchesTakeTheNearestThatCanBeAimedAt)
{
    rows("ConfActor = { { sn = 1, targetBuildingClass = 7, lockRange = 800 } }, ConfBuilding = { { sn = 102, minAttackRange = 100 } }");
    building("store", Store, 7, 5), building("twin", Store, 2, 5), building("tower", Tower, 12, 5);
    for (const auto& [id, x, y] : {std::tuple("behind", 4, 5), {"aside", 6, 9}, {"ahead", 9, 5}}) building(id, Wall, x, y);
    troop("t", Soldier), troop("u", Tank);
    begin();
    drop("t", 5, 5), drop("u", 14, 5);
    FightUnit& soldier = unit("t1");
    // Store and twin are equally far from the soldier, 2.5 cells from centre to centre. The one
    // that was placed first is chosen.
    EXPECT_EQ(idOf(units().getOneOfNearestUnmovableTargets(soldier)), "store");
    // The tower is further off than both stores but within lockRange, and its class is the one
    // that the soldier prefers.
    EXPECT_EQ(idOf(units().getPriorUnmovableTargetsInSight(soldier)), "tower");
    give("store", TriggerEffectType::INVISIBLE), give("twin", TriggerEffectType::INVISIBLE);
    // Being blocked makes walls eligible, but just those towards the blocking place. The wall
    // behind him is nearer and is still not taken.
    soldier.blockedByUnit = true;
    soldier.blockPosition = unit("tower").position();
    EXPECT_EQ(idOf(units().getOneOfNearestUnmovableTargets(soldier)), "ahead");
    EXPECT_EQ(idOf(units().getWallBetween(soldier, unit("tower"))), "ahead");
    // Nothing stands before the wall itself, and a cell off the map holds no wall. Both give no
    // unit.
    EXPECT_EQ(idOf(units().getWallBetween(soldier, unit("ahead"))), "nobody");
    EXPECT_EQ(idOf(units().getWallOfGrid(-1, 70)), "nobody");

    // The hidden are aimed at, but set off no mine and open no dome.
    EXPECT_EQ(idOf(units().getNearestTargetsInSight(unit("tower"))), "u1");
    // No frame has run since the drops, so both attackers are still hidden after landing.
    EXPECT_FALSE(units().hasEnemyInSight(unit("tower")));
    EXPECT_FALSE(unit("tower").isTargetInRange(&unit("u1")));

    unit("tower").setAttackTarget(&unit("u1"));
    ASSERT_TRUE(units().chgUnitCamp(unit("u1")));
    // The tower loses its target without being told, since u1 is now on its own side. For the
    // soldier the same unit has become an enemy; buildings cannot change sides.
    EXPECT_EQ(idOf(unit("tower").attackTarget()), "nobody");
    EXPECT_EQ(idOf(units().getNearestMovableTargetsInSight(soldier)), "u1");
    EXPECT_FALSE(units().chgUnitCamp(unit("ahead")));
}

TEST_F(Orders, AHealerPrefersTheHurtWhoAreNear)
{
    for (const char* id : {"h", "k"}) troop(id, Healer);
    for (const char* id : {"a", "b", "c"}) troop(id, Soldier);
    begin();
    const auto choice = [&] { return idOf(units().getCureTarget(unit("h1"))); };
    drop("h", 5, 5);
    // Alone on the field the healer does not choose himself. Another healer is the last resort: c1
    // is preferred as soon as he is there, though k1 stands nearer.
    EXPECT_EQ(choice(), "nobody");
    drop("k", 5, 5);
    EXPECT_EQ(choice(), "k1");
    drop("a", 40, 5), drop("b", 20, 5), drop("c", 6, 5);
    EXPECT_EQ(choice(), "c1");
    unit("b1").chgHp(-20), unit("a1").chgHp(-30);
    // Nobody near is hurt, so the one who has lost most comes first, even if he is further away
    // than b1. A single lost point on the near c1 then outweighs both.
    EXPECT_EQ(choice(), "a1");
    unit("c1").chgHp(-1);
    EXPECT_EQ(choice(), "c1");
    unit("h1").setCureTarget(&unit("b1"));
    // A target once set is kept, although the search would have preferred c1.
    EXPECT_EQ(choice(), "b1");
}

TEST_F(Orders, PathsAreServedWithinABudgetAndNobodyIsForgotten)
{
    troop("t", Tank, 3);
    begin();
    drop("t", 2, 31);
    runFor(2 + kFrame); // each search of some 28 steps looks at more than 200 cells
    // One long search uses up the budget of the frame, so one of three tanks sets off and the
    // others wait their turn.
    EXPECT_EQ(said<msg::SCFightMove>().size(), 1u);
    give("t2", TriggerEffectType::FROZEN);
    // The frozen t2 is next in line and is passed over, so that it does not hold up t3. It gets
    // its path when the second of frost is over.
    frame();
    EXPECT_EQ(said<msg::SCFightMove>("t3").size(), 1u);
    runFor(1.25f);
    EXPECT_EQ(said<msg::SCFightMove>("t2").size(), 1u);
}

TEST_F(Orders, AShipGivesUpWhatLiesTooFarInlandAndSailsAlongTheShore)
{
    input.set_stageid(kCoast);
    building("on the shore", Store, 45, 21);
    troop("b", Boat);
    begin();
    drop("b", 31, 19);
    EXPECT_TRUE(until([&] { return hp("on the shore") == 0; }, 40));
    // The boat starts opposite the headquarters and aims at it first. That the store falls in the
    // end shows that it gave up and sailed on.
    EXPECT_EQ(said<msg::SCBattleTargetChanged>("b1").at(0).targetid(), "hq");
}

TEST_F(Orders, WhatWasOutOfReachIsWantedAgainWhenAGapOpens)
{
    // Class 7 makes the soldier want the tower before the nearer stores, so his first target lies
    // in the closed yard.
    rows("ConfActor = { { sn = 1, targetBuildingClass = 7 } }");
    yard();
    building("tower", Tower, 12, 12, 0);
    troop("t", Soldier);
    begin();
    drop("t", 8, 13);
    ASSERT_TRUE(until([&] { return hp("tower") == 0; }, 60));
    const auto targets = said<msg::SCBattleTargetChanged>("t1");
    EXPECT_EQ(targets.at(0).targetid(), "tower");
    EXPECT_EQ(std::ranges::count_if(world().getDefBuildingInfo(), [](const FightUnitData* each) { return each->hp == 0; }), 2)
        << "one store, and the tower behind it";
}

TEST_F(Orders, APatrolGoesRoundItsFlagsAndDropsThoseItCannotReach)
{
    rows("ConfBuilding = { { sn = 106, width = 1, height = 1 } }");
    yard();
    building("first", Flag, 2, 2), building("shut in", Flag, 12, 12), building("third", Flag, 2, 8);
    defenders("d", "first", Soldier).mutable_soldiers(0)->set_patrolstate(1);
    troop("t", Soldier);
    begin();
    runFor(16);
    std::vector<int> rows;
    for (const auto& move : said<msg::SCFightMove>("d1")) rows.push_back(static_cast<int>(move.poses().rbegin()->y() / 80));
    ASSERT_GE(rows.size(), 3u);
    // The last point of each path is one cell short of the flag: row 7 for the flag in row 8, row
    // 3 for that in row 2. The flag in the yard has no path and is left out, so the guard goes to
    // and fro between the two.
    EXPECT_EQ(std::vector(rows.begin(), rows.begin() + 3), (std::vector{7, 3, 7}));
}

} // namespace

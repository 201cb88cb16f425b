// Every effect type at work in a small battle.
#include "game/battle/trigger/TriggerUtil.h"
#include "tests/battle/TriggerTest.h"

#include <climits>
#include <random>

namespace test {
namespace {

using namespace varn;
using engine::Vec2;

// Puts single effects on units in a small battle and checks what they change. A test sets the
// scene with duel or idle, calls cast, or add and give for a whole trigger, and keeps the number
// it gets back. With that number took, refused, ended and fired find the right messages, while hp,
// position and speed show the result itself. The helpers here read the end of a move and measure
// distances in cells.
class TriggerEffects : public TriggerTest {
protected:
    Vec2 endOfLastMove(const std::string& id)
    {
        const auto moves = said<msg::SCFightMove>(id);
        // No move at all gives a point off the map, which cannot be taken for a real end.
        if (moves.empty()) return {-1, -1};
        // The last point of the newest path: where the unit is going to, not where it is now.
        const msg::DVector2& end = *moves.back().poses().rbegin();
        return {end.x(), end.y()};
    }
    static Vec2 centre(int x, int y) { return BattleMapManager::getGridPosOfGrid(x, y); }
    static int cellsBetween(const msg::DFightUnit& unit, int x, int y)
    {
        // A diagonal step counts as one, so the eight cells around a unit are all at distance 1.
        return std::max(std::abs(unit.xgrid() - x), std::abs(unit.ygrid() - y));
    }
};

// Parameters that say what a share is taken of. Shares are in ten-thousandths: 2000 of a maximum
// of 1000 hit points is 200.
constexpr int kOfMaxHp = 11, kOfHp = 12, kOfTheShot = 999001, kOfOwnMaxHp = 999002, kOfOwnHp = 999003;
constexpr int kFromSelf = 123900;

// Two seconds without an effect: two hits of 50 dealt, two of 10 taken.
TEST_F(TriggerEffects, ChangeWhatATankDealsAndTakes)
{
    const struct {
        Effect effect;
        // The tank begins with 500 of 1000 hit points and ends at 480 if nothing interferes. HP
        // adds 20 percent of the maximum and gives 680. Half the attack interval doubles the hits,
        // so 200 are dealt. A shield of 15 leaves 5 of the 20 damage, hence 495; one of 1.2
        // percent of the maximum takes 12 and gives 492.
        int dealt, hp;
        // The maximum moves only for HP_MAXHP and for HP_VAL with its extra parameter. The tower
        // loses something only through COUNTER: half of each hit of 10, twice, makes 10.
        int maxHp = 1000, towerLoss = 0;
        // False where an effect must be refused, as with an amount of zero, an unknown basis or a
        // weapon that the tank does not have.
        bool takes = true;
    } cases[] = {
        // clang-format off
        {{.type = Type::NONE},                                                              100, 480},
        {{.type = Type::DAMNATION},                                                         100, 480},
        {{.type = Type::EXTEND1},                                                           100, 480},
        {{.type = Type::EXTEND2},                                                           100, 480},
        {{.type = Type::HP, .value = 2000, .params = {kOfMaxHp}},                           100, 680},
        {{.type = Type::HP, .direction = kDown, .value = 1000, .params = {kOfHp}},          100, 430},
        {{.type = Type::HP, .value = 2000, .params = {13}},                                 100, 480, 1000, 0, false},
        {{.type = Type::HP_MAXHP, .value = 1000, .params = {kOfMaxHp}},                     100, 580, 1100},
        {{.type = Type::HP_VAL, .direction = kDown, .value = 30},                           100, 450},
        {{.type = Type::HP_VAL, .direction = kDown, .value = 30, .params = {1}},            100, 450, 970},
        {{.type = Type::HP_VAL},                                                            100, 480, 1000, 0, false},
        {{.type = Type::HP_PER, .value = 25, .params = {0, kOfOwnHp}},                      100, 482}, // -1.25 is rounded down
        {{.type = Type::HP_PER, .direction = kDown, .value = 25, .params = {0, kOfOwnHp}},  100, 479},
        {{.type = Type::HP_PER, .direction = kDown, .value = 20000, .params = {0, kOfTheShot, 1}}, 100, 380},
        {{.type = Type::HP_PER, .direction = kDown, .value = 20000, .params = {0, kOfTheShot}},    100, 480, 1000, 0, false},
        {{.type = Type::DIE},                                                               0, 0},
        {{.type = Type::ATTACK, .value = 5000},                                             150, 480},
        {{.type = Type::ATTACK, .direction = kDown, .value = 15000},                        0, 480},
        {{.type = Type::ATT_SPEED, .value = 5000},                                          200, 480},
        {{.type = Type::DEFENCE, .value = 5000},                                            100, 490},
        {{.type = Type::COUNTER, .value = 5000},                                            100, 480, 1000, 10},
        {{.type = Type::ATT_MUL, .params = {5, 21, 1000}},                                  105, 480},
        {{.type = Type::ATT_MUL, .params = {5, 21, 1000, 2}},                               100, 480, 1000, 0, false}, // no second weapon
        {{.type = Type::ATT_ADDITION, .value = 5000, .params = {1}},                        150, 480},
        {{.type = Type::ATT_ADDITION, .value = 5000, .params = {2}},                        100, 480},
        {{.type = Type::IMMOBLIZE},                                                         0, 480},
        {{.type = Type::INVISIBLE},                                                         100, 500},
        {{.type = Type::INVINCIBLE},                                                        100, 500},
        {{.type = Type::REDUCE},                                                            100, 500},
        {{.type = Type::FROZEN},                                                            0, 500},
        {{.type = Type::SHIELD_VAL, .value = 15},                                           100, 495},
        {{.type = Type::SHIELD_PER, .value = 120, .params = {0, kOfOwnMaxHp}},              100, 492},
        // clang-format on
    };
    // The first row covers the building that is shot at and gives 150; the second does not, so the
    // damage stays at 100 although the effect is taken.
    rows("ConfTriggerAttAddition = { { sn = 1, buildingTypeList = '1' }, { sn = 2, buildingTypeList = '9', categoryList = '1' } }");
    duel();
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        // A fresh battle for each case, so that the effects do not add up.
        beginDuel();
        const int sn = cast("a1", each.effect);
        runFor(2);
        EXPECT_EQ(kHqHp - hp("hq"), each.dealt);
        EXPECT_EQ(hp("a1"), each.hp);
        EXPECT_EQ(world().getRecord("a1")->maxHp, each.maxHp);
        EXPECT_EQ(500 - hp("tower"), each.towerLoss);
        // took and refused are both checked, because a case that changes no number could otherwise
        // pass without having had its effect.
        EXPECT_EQ(took("a1", sn), each.takes);
        EXPECT_EQ(refused("a1", sn), !each.takes);
    }
}

TEST_F(TriggerEffects, TheUnseenAreLetGoButTheProtectedAreShotAt)
{
    duel();
    for (const Type type : {Type::INVISIBLE, Type::INVINCIBLE, Type::FROZEN, Type::REDUCE}) {
        beginDuel();
        cast("a1", {.type = type, .duration = 1000});
        // Checked before any more time has passed: the tower lets go at once of the three it can
        // no longer shoot at, and keeps its aim on the one that merely takes no damage.
        EXPECT_EQ(unit("tower").attackTarget() != nullptr, type == Type::REDUCE);
        runFor(2);
        // The effects last 1000 ms, so after two seconds the tower must have found the tank again.
        EXPECT_EQ(unit("tower").attackTarget(), &unit("a1"));
    }
}

TEST_F(TriggerEffects, OnlyAForcedDeathPassesImmunity)
{
    duel();
    cast("a1", {.type = Type::INVINCIBLE});
    cast("a1", {.type = Type::DIE});
    // The ordinary death is held off completely; the tank does not even lose a part of its hit
    // points.
    EXPECT_EQ(hp("a1"), 500);
    cast("a1", {.type = Type::FORCE_DIE});
    const auto loss = said<msg::SCFightHpChg>("a1").back();
    EXPECT_EQ(loss.hp(), 0);
    EXPECT_EQ(loss.damagesource(), 4);
    EXPECT_EQ(loss.srcparam(), 138);
}

TEST_F(TriggerEffects, SpeedAndRangeLastForTheirTime)
{
    duel();
    const int slow = cast("a1", {.type = Type::SPEED, .direction = kDown, .value = 2500, .duration = 1000});
    // A quarter less than 80.
    EXPECT_FLOAT_EQ(unit("a1").getRealSpeed(), 60);
    runFor(1);
    // 3.5625 is 57 / 16, which a float holds exactly, so the time can be compared for equality.
    EXPECT_EQ(ended("a1", slow), std::vector{3.5625f});
    const auto changes = said<msg::SCFightMoveSpeedChg>("a1");
    ASSERT_EQ(changes.size(), 2u);
    // The message carries the whole change in force and not the latest step: -0.25 while it lasts,
    // then 0 and not +0.25.
    EXPECT_FLOAT_EQ(changes[0].addrate(), -0.25f);
    EXPECT_FLOAT_EQ(changes[1].addrate(), 0);

    // The tank is 322 from the tower, whose 400 become 300.
    cast("tower", {.type = Type::ATT_RANGE, .direction = kDown, .value = 2500, .duration = 2000});
    // For two seconds the tank stands beyond the shortened range and must not lose anything; in
    // the second after that one hit of 10 arrives.
    const int before = hp("a1");
    runFor(2);
    EXPECT_EQ(hp("a1"), before);
    runFor(1);
    EXPECT_EQ(hp("a1"), before - 10);
}

TEST_F(TriggerEffects, AWiderBlastReachesTheNeighbour)
{
    rows("ConfWeapon = { { sn = 1, maxDamageRadius = 100, rangeDamagePH = 20 } }");
    building("store", Store, 31, 29); // its edge is 120 from the middle of the headquarters
    duel();
    runFor(1);
    EXPECT_EQ(hp("store"), 100);
    // Half as much again makes the radius 150, which passes the 120 to the store's edge; the plain
    // 100 did not.
    cast("a1", {.type = Type::DAMAGE_RANGE, .value = 5000});
    runFor(1);
    EXPECT_LT(hp("store"), 100);
}

TEST_F(TriggerEffects, HealingCanBeCutAndTriggersSilenced)
{
    idle({{Tank, 10, 10}});
    unit("a1").setHp(500, 0);
    cast("a1", {.type = Type::DISABLE_CURE, .direction = kDown, .value = 7500});
    cast("a1", {.type = Type::HP_VAL, .value = 100});
    // Three quarters of the healing are cut, so 25 of the 100 arrive.
    EXPECT_EQ(hp("a1"), 525);

    // Of its three firings the first two fall into the silence, and are used up all the same.
    cast("a1", {.type = Type::SILENT, .duration = 1500});
    const int trigger = give("a1", {.effects = {add({.type = Type::HP_VAL, .value = 100})}, .count = 3, .cooldown = 1000});
    runFor(6);
    EXPECT_EQ(fired("a1", trigger).size(), 1u);
    // The one firing after the silence heals another 25, as the cut is still in force.
    EXPECT_EQ(hp("a1"), 550);
}

TEST_F(TriggerEffects, AControlledMindFightsItsOwnSideForAWhile)
{
    building("hq", Headquarters, 28, 28).set_hp(kHqHp);
    troop("a", Tank);
    troop("b", Tank);
    ASSERT_TRUE(begin());
    drop("a", 26, 29);
    drop("b", 26, 30);
    // Both tanks are left to begin their attack first, so the change of sides happens in the
    // middle of a fight.
    runFor(2.5f);
    const int control = cast("a1", {.type = Type::MIND_CONTROL, .duration = 2000});
    EXPECT_FALSE(unit("a1").isAtker());
    // A unit that is already controlled cannot be taken a second time.
    EXPECT_TRUE(refused("a1", cast("a1", {.type = Type::MIND_CONTROL})));
    runFor(2);
    // Two seconds of fire from its former comrade: two hits of 50 out of 1000.
    EXPECT_EQ(hp("b1"), 900);
    EXPECT_EQ(ended("a1", control).size(), 1u);
    EXPECT_TRUE(unit("a1").isAtker());
    runFor(1);
    // Back on its own side it has to drop the comrade and aim at the base again.
    EXPECT_EQ(unit("a1").attackTarget(), &unit("hq"));
}

TEST_F(TriggerEffects, AControlThatCannotTakeHoldDoesNotCount)
{
    building("wall", Wall, 10, 10);
    duel();
    const int control = add({.type = Type::MIND_CONTROL, .duration = 0});
    const int trigger = give("wall", {.effects = {control}, .count = 1});
    runFor(3 * kFrame);
    // The trigger may fire once, but a firing whose effect does not take hold is not counted. So
    // it tries again in each of the three frames.
    EXPECT_EQ(fired("wall", trigger).size(), 3u);
    EXPECT_FALSE(took("wall", control));
}

TEST_F(TriggerEffects, ATauntDrawsTheFireUntilTheTaunterFalls)
{
    duel();
    const int taunt = cast("tower", {.type = Type::TAUNT}, OtherSide);
    // In the plain duel the tank shoots at the headquarters, so damage to the tower shows that the
    // taunt works.
    ASSERT_TRUE(until([&] { return hp("tower") < 500; }, 10));
    EXPECT_EQ(buffs("a1").getTauntId(), "tower");
    ASSERT_TRUE(until([&] { return !ended("a1", taunt).empty(); }, 15));
    // The taunt has no end of its own here; it ends with the fall of the tower, and the id of the
    // taunter must be cleared along with it.
    EXPECT_EQ(hp("tower"), 0);
    EXPECT_EQ(buffs("a1").getTauntId(), "");
    // Refused by a building.
    EXPECT_TRUE(refused("hq", cast("hq", {.type = Type::TAUNT})));
}

TEST_F(TriggerEffects, TheFrightenedRunAboutAndHoldTheirFire)
{
    duel();
    cast("a1", {.type = Type::FEAR, .duration = 3000});
    runFor(3);
    // Without the fear, three seconds would have cost the headquarters about 150.
    EXPECT_EQ(hp("hq"), kHqHp);
    // Once a second a new way: the start and 2 * 80 / 80 + 1 cells.
    const auto moves = said<msg::SCFightMove>("a1");
    ASSERT_GE(moves.size(), 2u);
    EXPECT_EQ(moves[0].poses_size(), 4);
    EXPECT_FLOAT_EQ(moves[1].timestamp() - moves[0].timestamp(), 1 + kFrame);
    // When the fear is over the tank must take up the fight by itself, whichever target it finds
    // first.
    EXPECT_TRUE(until([&] { return hp("hq") < kHqHp || hp("tower") < 500; }, 10));
}

TEST_F(TriggerEffects, FearInACageGoesNowhere)
{
    idle({{Tank, 10, 10}});
    const Vec2 start = centre(10, 10);
    // On land no neighbouring cell counts as sea, so there is nowhere to run. The path still has a
    // start and an end, both the same point, rather than being empty.
    EXPECT_EQ(TriggerUtil::CalsFearPosList(start, 3, AreaBit::Sea), (std::vector{start, start}));
}

TEST_F(TriggerEffects, APushEndsBeforeAWallAndAtTheEdge)
{
    building("wall", Wall, 10, 13);
    idle({{Tank, 10, 10}, {Tank, 11, 10}, {Tank, 10, 11}, {Gunship, 8, 10}});
    // 4 cells at 320 a second, the unit's own cell being the first.
    cast("a1", {.type = Type::FORCE_PUSH, .direction = kDown, .duration = 1000, .params = {320, kFromSelf}}, OwnSide);
    // From cell 11 the four cells are 11, 12, 13 and 14.
    EXPECT_EQ(endOfLastMove("b1"), centre(14, 10));
    // The wall at row 13 cuts this push short, and the unit stops in the last free cell before it.
    EXPECT_EQ(endOfLastMove("c1"), centre(10, 12));
    EXPECT_TRUE(said<msg::SCFightMove>("d1").empty()) << "a push on the ground spares the air";
    // For as long as the push lasts its speed replaces the unit's own 80, which has to come back
    // afterwards.
    EXPECT_FLOAT_EQ(unit("b1").getRealSpeed(), 320);
    runFor(1);
    EXPECT_EQ(unit("b1").position(), centre(14, 10));
    EXPECT_FLOAT_EQ(unit("b1").getRealSpeed(), 80);

    // Each flight covers 500 from the unit's position. Nearly straight ones are drawn onto the
    // axis: 4 off to the side at 100 down ends at x 1000 exactly. A slanted one keeps its
    // direction: 30 and -40 make a length of 50, so ten times that is added to 1030, 960. The last
    // would reach -400 and stops at the edge.
    const struct {
        Vec2 origin, position, end;
    } flights[] = {
        {{1000, 1000}, {1004, 1100}, {1000, 1600}},
        {{1000, 1000}, {900, 995}, {400, 1000}},
        {{1000, 1000}, {1030, 960}, {1330, 560}},
        {{200, 1000}, {100, 1000}, {0, 1000}},
    };
    for (const auto& [origin, position, end] : flights)
        EXPECT_LT(TriggerUtil::GetForcePushEndPos(origin, position, 500, AreaBit::Air, true).distance(end), 0.01f) << end.x;
}

// The way to the flag is so long that a frame finds it for one of them only; the others are pushed while they wait for it.
TEST_F(TriggerEffects, APushedPatrolGoesOn)
{
    building("store", Store, 0, 0); // no way leads to the origin
    building("hq", Headquarters, 10, 10);
    building("flag", Flag, 50, 50);
    for (auto& soldier : *defenders("d", "hq", Tank, 3).mutable_soldiers()) soldier.set_patrolstate(1);
    troop("a", Tank);
    ASSERT_TRUE(begin());
    // A quarter of a second at 320 is 80, a single cell, yet enough to interrupt whoever is
    // waiting for a path.
    cast("hq", {.type = Type::FORCE_PUSH, .direction = kDown, .duration = 250, .params = {320, kFromSelf}}, OwnSide);
    // Nearness to the flag, 200 or two and a half cells, is what counts, since three tanks cannot
    // share its cell.
    for (const char* id : {"d1", "d2", "d3"})
        EXPECT_TRUE(until([&] { return unit(id).position().distance(centre(50, 50)) < 200; }, 100)) << id;
}

TEST_F(TriggerEffects, APullDragsTheUnitToWhereATroopCouldStillLand)
{
    building("puller", Store, 20, 10);
    idle({{Tank, 10, 11}});
    const int pull = cast("puller", {.type = Type::FORCE_MASS, .value = 400, .duration = 4000}, OtherSide);
    ASSERT_TRUE(until([&] { return !said<msg::SCFightMove>("a1").empty(); }, 1.1f));
    // The puller begins at column 20 and the cell beside it is closed to landings, so the drag
    // ends at 18, in the tank's own row.
    EXPECT_EQ(endOfLastMove("a1"), centre(18, 11));
    EXPECT_FLOAT_EQ(unit("a1").getRealSpeed(), 400);

    units().makeFightUnitDead("puller");
    // The pull was set for 4000 ms, but it must end soon after its caster has fallen, and the
    // speed goes back to 80.
    runFor(1.125f);
    EXPECT_EQ(ended("a1", pull).size(), 1u);
    EXPECT_FLOAT_EQ(unit("a1").getRealSpeed(), 80);
}

TEST_F(TriggerEffects, LinksShareDamageAndBondsRepeatIt)
{
    idle({{Tank, 10, 10}, {Tank, 12, 10}, {Tank, 14, 10}});
    const auto hps = [&] { return std::vector{hp("a1"), hp("b1"), hp("c1")}; };
    const auto shoot = [&](int damage) { unit("a1").hurt(damage, DamageSource::Weapon, 0, "hq", 0, false); };

    cast("a1", {.type = Type::SPIRIT_LINK, .value = 4000, .duration = 1000}, OwnSide);
    // The strongest link does not win by its value alone. If this one were chosen, a1 would have
    // nobody to share with and the others would stay at 1000.
    cast("a1", {.type = Type::SPIRIT_LINK, .value = 9000, .duration = 1000}); // stronger, but with nobody to share
    shoot(101);
    // Of 101, 40 percent is shared: a1 keeps 60.6 and loses 60, and the two others split 40.4 and
    // lose 20 each. The fractions are dropped.
    EXPECT_EQ(hps(), (std::vector{940, 980, 980}));
    EXPECT_EQ(said<msg::SCFightHpChg>("b1").back().srcparam(), 128);
    // Lets the links run out, so that the bonds below are measured alone.
    runFor(1);

    cast("a1", {.type = Type::FATAL_BONDS, .direction = kDown, .value = 2500}, OwnSide);
    units().makeFightUnitDead("c1");
    shoot(100);
    // Bonds do not relieve the one who is hit: a1 loses the full 100, and b1 takes 25 percent of
    // it on top. The dead c1 takes no part.
    EXPECT_EQ(hps(), (std::vector{840, 955, 0}));
    unit("a1").hurt(100, DamageSource::OverTime, 0, "", 0, false);
    EXPECT_EQ(hp("b1"), 955) << "only weapons are shared";
}

// Adds the tables that the summoning effects look up by row number. A test names the row in the
// first parameter of the effect and then counts the units that have been added and measures how
// far from the expected cell they stand.
class Summoning : public TriggerEffects {
protected:
    void SetUp() override
    {
        TriggerEffects::SetUp();
        // Rows with like take over another row and change the fields they name, so row 3 of the
        // last table differs from row 2 only in isFuzzy. The 101 in extendEffects is the number of
        // an effect that the test itself has to add.
        rows(R"(
            ConfAniLine = { { sn = 1, isLinkedAfterDeath = true } },
            ConfTriggerSummoning = { { sn = 1, snList = "1,2", skinSnList = "0,0", weightList = "1,0" }, { sn = 2, like = 1, weightList = "1" } },
            ConfTriggerSummoningMore = { { sn = 1, summSn = 1, num = 4, sizeMin = 2, sizeMax = 4, summSizeW = 1, summSizeH = 1, showType = 1 } },
            ConfTriggerSummoningEx = {
                { sn = 1, summSn = 1, num = 2, sizeMax = 1, summSizeW = 1, summSizeH = 1, delayTime = 1500, targetUnitType = 999, extendEffects = "101" },
                { sn = 2, like = 1, delayTime = 0, targetActorTypes = "7", isFuzzy = true, targetDisType = 1, extendEffects = "" },
                { sn = 3, like = 2, isFuzzy = false } })");
    }
};

TEST_F(Summoning, AtTheUnitOrAtAFixedCell)
{
    idle({{Tank, 10, 10}});
    // The raised maximum has to show in the summoned, who come with 150 hit points.
    unit("a1").setMaxHp(1500);
    cast("a1", {.type = Type::SUMMONING, .params = {1, 1, 3}});
    ASSERT_EQ(summoned().size(), 3u);
    for (const auto& added : summoned()) {
        EXPECT_EQ(std::tuple(added.sn(), added.isatker(), added.hp(), added.hide(), added.troopid()),
                  std::tuple(Soldier, true, 150, true, "a"));
        EXPECT_LE(cellsBetween(added, 10, 10), 1);
    }

    record.clear();
    // With a place given, the unit appears there and not beside its caster. It is on the caster's
    // side, here the defenders'.
    cast("hq", {.type = Type::SUMMONING, .params = {1, 1, 1, 12034, 1}});
    ASSERT_EQ(summoned().size(), 1u);
    EXPECT_LE(cellsBetween(summoned()[0], 11, 33), 1);
    EXPECT_FALSE(summoned()[0].isatker() || summoned()[0].hide());

    // Row 2 has a single weight for the two units it takes over from row 1, and row 9 does not
    // exist. Both must be refused and add nobody.
    for (const int row : {2, 9}) EXPECT_TRUE(refused("a1", cast("a1", {.type = Type::SUMMONING, .params = {row, 1, 1}})));
    EXPECT_EQ(summoned().size(), 1u);
}

TEST_F(Summoning, InARing)
{
    idle({{Tank, 10, 10}});
    cast("a1", {.type = Type::SUMMONING, .direction = 100, .params = {1}});
    ASSERT_EQ(summoned().size(), 4u);
    for (const auto& added : summoned()) {
        // The table gives 2 and 4 as the bounds of the ring, and both are still allowed.
        EXPECT_GE(cellsBetween(added, 10, 10), 2);
        EXPECT_LE(cellsBetween(added, 10, 10), 4);
    }
}

TEST_F(Summoning, LongAfterItsUnitHasGone)
{
    idle({{Tank, 10, 10}, {Tank, 20, 20}});
    const int trigger = give("a1", {.condition = OnDeath, .effects = {add({.type = Type::SUMMONING, .params = {1, 1, 2}})}, .delay = 1000});
    // A second trigger with firings to spare. It has to go with its unit, so the list below holds
    // just the one that waits for its delay.
    give("a1", {.effects = {add({})}, .count = 1000});
    units().makeFightUnitDead("a1");
    runFor(1);
    // The unit itself is gone while its trigger still waits, so the place and side of the summoned
    // cannot be read from it any more.
    EXPECT_EQ(units().getFightUnitById("a1"), nullptr);
    EXPECT_EQ(TriggerManager::Instance()->getTriggerList("a1").size(), 1u);
    EXPECT_TRUE(summoned().empty());
    frame();
    // One frame after the full second of delay.
    EXPECT_EQ(fired("a1", trigger), std::vector{3.5625f});
    ASSERT_EQ(summoned().size(), 2u);
    EXPECT_LE(cellsBetween(summoned()[0], 10, 10), 1);
    // After its firing nothing may remain under the id of a unit that no longer exists.
    EXPECT_TRUE(TriggerManager::Instance()->getTriggerList("a1").empty());
}

TEST_F(Summoning, AroundChosenUnitsWhereTheyWereLastSeen)
{
    idle({{Tank, 10, 10}, {Tank, 30, 30}});
    // The table refers to this effect as 101, so the test makes no sense if it gets another
    // number.
    ASSERT_EQ(add({.type = Type::HP_VAL, .direction = kDown, .value = 70}), 101);
    cast("hq", {.type = Type::SUMMONING_EX, .params = {1}, .line = 1});
    EXPECT_EQ(hp("a1") + hp("b1"), 2 * 930) << "the extra effects do not wait";
    const auto line = said<msg::SCTriggerLineInfo>().at(0).linedatas(0);
    EXPECT_EQ(line.ShortDebugString(),
              R"(id: "hq" targetDatas { aniSn: 1 unitDatas { id: "a1" gridx: 10 gridy: 10 } unitDatas { id: "b1" gridx: 30 gridy: 30 } })");

    // Dies between the choice and the summoning. Its two still come, around the cell where it
    // stood.
    units().makeFightUnitDead("a1");
    runFor(1.5f - 2 * kFrame);
    EXPECT_TRUE(summoned().empty());
    frame();
    // Two for each of the two chosen units, in the order of the choice: the first pair near 10,
    // 10, the second near 30, 30.
    ASSERT_EQ(summoned().size(), 4u);
    EXPECT_EQ(cellsBetween(summoned()[0], 10, 10), 1);
    EXPECT_EQ(cellsBetween(summoned()[3], 30, 30), 1);
}

TEST_F(Summoning, WithNobodyOfTheKindOnlyAFuzzyChoiceFindsOne)
{
    idle({{Tank, 10, 10}, {Tank, 30, 30}});
    // Finding nobody is not a refusal: the effect counts as taken and simply adds no units.
    EXPECT_TRUE(took("hq", cast("hq", {.type = Type::SUMMONING_EX, .params = {3}})));
    EXPECT_TRUE(summoned().empty());
    cast("hq", {.type = Type::SUMMONING_EX, .params = {2}});
    // The fuzzy row asks for the same kind, finds none either, and then settles for a unit of
    // another kind.
    ASSERT_EQ(summoned().size(), 2u);
    EXPECT_EQ(cellsBetween(summoned()[0], 30, 30), 1);
}

TEST_F(Summoning, OneThatLeadsBackToItselfHappensOnce)
{
    // The effect cast below gets the number 101 itself, so its list of extra effects leads
    // straight back to it.
    rows("ConfTriggerSummoningEx = { { sn = 2, extendEffects = '101' } }");
    idle({{Tank, 10, 10}, {Tank, 30, 30}});
    ASSERT_EQ(cast("hq", {.type = Type::SUMMONING_EX, .params = {2}}), 101);
    // Two units and not more: the inner call must be stopped, or the summoning would go on without
    // end.
    EXPECT_EQ(summoned().size(), 2u);
}

// Whatever the tables say, a battle keeps its numbers sound and comes to its end.
TEST_F(Summoning, AnyMixOfEffectsLeavesTheBattleSound)
{
    // Ordinary parameters mixed with those at the limits of an int, which overflow in a careless
    // sum or product.
    constexpr int kNumbers[] = {
        0, 1, 2, 3, -1, 11, 12, 21, 22, 100, 400, 2500, 10000, 15000, kFromSelf, kOfTheShot, kOfOwnMaxHp, INT_MAX, INT_MIN};
    input.set_durtime(20);
    building("hq", Headquarters, 28, 28).set_hp(5000);
    building("tower", Tower, 24, 26);
    building("wall", Wall, 26, 29);
    building("mine", Mine, 23, 29);
    defenders("d", "hq", Tank, 2);
    for (const int sn : {Tank, Healer, Gunship}) troop("a" + std::to_string(sn), sn, 2);
    // The variable raises the number of seeds for a longer run; without it 12 battles are played.
    const char* seeds = std::getenv("EFFECT_SEEDS");
    for (int seed = 1; seed <= (seeds ? std::atoi(seeds) : 12); ++seed) {
        SCOPED_TRACE(seed);
        // The standard fixes the sequence of this generator, so a failing seed can be replayed
        // elsewhere.
        std::minstd_rand draw(seed);
        const auto number = [&] { return kNumbers[draw() % std::size(kNumbers)]; };
        ASSERT_TRUE(begin(seed));
        for (const auto& attackers : input.atksoldiers()) drop(attackers.id(), 21, 29);
        // The time limit of 20 has to end the battle. The 30 only keeps the loop finite if it does
        // not, and the check after the loop then reports it.
        while (!field.ended() && battle.getTime() < 30) {
            const auto type = static_cast<Type>(static_cast<size_t>(Type::NONE) + draw() % kEffectTypeCount);
            const bool summons = type == Type::SUMMONING || type == Type::SUMMONING_EX;
            // Braces evaluate their entries from left to right, so the draws keep their order and
            // a seed stays repeatable. For summoning the third number is how many come, and it is
            // held at 1 because a draw of INT_MAX would flood the field.
            const int effect =
                add({type, draw() % 2 ? kUp : kDown, number(), number(), 0, 0, {number(), number(), summons ? 1 : number(), number()}});
            const FightUnitManager::Units& all = units().getAllUnits();
            const int condition = Always + static_cast<int>(draw() % 3), target = Self + static_cast<int>(draw() % 4);
            give(all[draw() % all.size()]->id(),
                 {.condition = condition, .target = summons ? Self : target, .effects = {effect}, .delay = number()});
            // A new trigger is given every quarter of a second, so their effects overlap more and
            // more as the battle goes on.
            runFor(0.25f);
            // Checked after each step, so a failure points to the trigger given last or to one
            // still running.
            for (const FightUnit* each : units().getAllUnits())
                ASSERT_TRUE(each->data->hp >= 0 && each->data->hp <= each->data->maxHp && field.map.isPixPosValid(each->position()))
                    << each->id();
        }
        ASSERT_TRUE(field.ended());
    }
}

TEST_F(TriggerEffects, CommandPointsAreGivenAndTaken)
{
    duel();
    cast("hq", {.type = Type::COMMAND, .value = 5});
    cast("hq", {.type = Type::COMMAND, .direction = kDown, .value = 20, .params = {1}});
    const auto changes = said<msg::SCBattleSkillCommandChanged>();
    ASSERT_EQ(changes.size(), 2u);
    // The 5 points come on top of the 10 at the start.
    EXPECT_EQ(std::tuple(changes[0].command(), changes[0].buildingid()), std::tuple(15, "hq"));
    // Taking 20 from 15 may go below zero with this parameter.
    EXPECT_EQ(changes[1].command(), -5);
}

TEST_F(TriggerEffects, OnlyTheDefendersSuperWeaponStartsByATrigger)
{
    rows(R"(
        ConfActorType = { { sn = 8, like = 1, armorType = 1002 } }, ConfActor = { { sn = 8, like = 2, category = 8 } },
        ConfSuperWeapon = { { sn = 1, type = 1, actorSn = 8 } }, ConfSuperWeaponType = { { sn = 1 } }, ConfSuperWeaponSkin = { { sn = 1 } },
        ConfSuperWeaponSkinData = { { sn = 1, skinId = 1 } },
        ConfSuperWeaponStar = { { sn = 1, duration = 1000, skillRemoveTriggerEffectList = "101" } })");
    readText("battleId: 'theirs' sn: 1 star: 1 skinSn: 1 hp: 100 pos { x: 40 y: 40 }", *input.mutable_defsuperweapon());
    readText("battleId: 'ours' sn: 1 star: 1 skinSn: 1 hp: 100", *input.mutable_atksuperweapon());
    idle({{Tank, 10, 10}});
    // Opens the cell first, as the attackers' weapon could not be sure of landing there otherwise.
    battle.addCastArea(12, 12, AreaBit::Any);
    battle.CSSuperWeaponAdd(12, 12);
    const int rage = cast("theirs", {.type = Type::ATTACK, .value = 5000});
    // The star's table names 101 as the effect to remove when the skill is over, so this one must
    // have that number.
    ASSERT_EQ(rage, 101);
    // Both weapons accept the effect, but only the defenders' one starts its skill, which the
    // single start message shows.
    for (const char* id : {"ours", "theirs"}) EXPECT_TRUE(took(id, cast(id, {.type = Type::SW_SKILL})));
    ASSERT_EQ(said<msg::SCSuperWeaponSkillStart>().size(), 1u);
    EXPECT_EQ(said<msg::SCSuperWeaponSkillStart>()[0].id(), "theirs");

    // The skill lasts 1000 ms; its end must take the attack bonus with it.
    runFor(1.25f);
    EXPECT_EQ(ended("theirs", rage).size(), 1u);
    // 1 is the factor that changes nothing.
    EXPECT_EQ(buffs("theirs").getEffectVal(Type::ATTACK), 1);
}

} // namespace
} // namespace test

// When triggers fire, on whom, and which ones a unit has.
#include "game/battle/trigger/TriggerGroup.h"
#include "game/battle/trigger/TriggerTargeting.h"
#include "game/config/ConfTriggerTarget.h"
#include "tests/battle/TriggerTest.h"

namespace test {
namespace {

using namespace varn;
using Times = std::vector<float>;
using Ids = std::vector<std::string>;

// Runs short battles on fixed frames and compares the exact times at which a unit's reports name a
// trigger, the hit points left, or the triggers held. Table rows go in first, the battle begins,
// and only then do tests give triggers of their own, because idle() calls rows() and so drops what
// add() and addTrigger() made. The tests on cores, skills and groups instead read the list a unit
// holds in TriggerManager, through triggersOf(). Times compare exactly because each is a multiple
// of a sixteenth of a second.
class Triggers : public TriggerTest {
protected:
    Sns triggersOf(const std::string& id)
    {
        Sns sns;
        for (const auto& item : TriggerManager::Instance()->getTriggerList(id)) sns.push_back(item->getConfig()->sn);
        return sns;
    }
};

// The condition holds in every frame from 2.5625 on.
TEST_F(Triggers, BudgetCoolDownChanceAndDelay)
{
    idle({{Tank, 10, 10}});
    // A cool-down has to be exceeded, not just reached: 1000 ms is 16 frames, so the next firing
    // comes after 17, at 3.625. In the last case firings are accepted at 2.5625 and, five frames
    // on, at 2.875, and each counts half a second later.
    const std::pair<Trigger, Times> cases[] = {
        {{.count = 1}, {2.5625f}},
        {{.count = 0}, {}},
        {{.count = 9, .chance = 0}, {}},
        {{.count = 9, .cooldown = 1000}, {2.5625f, 3.625f, 4.6875f}}, // more than a second apart
        {{.count = 1, .delay = 500}, {3.0625f}},                      // eight are accepted before the first counts
        {{.count = 2, .cooldown = 250, .delay = 500}, {3.0625f, 3.375f}},
    };
    Sns sns;
    for (const auto& [trigger, times] : cases) sns.push_back(give("a1", trigger));
    // The count of 1000 cannot run out in this test, so chance alone decides.
    const int coin = give("a1", {.count = 1000, .chance = 5000});
    runFor(3);
    for (size_t i = 0; i < sns.size(); ++i) EXPECT_EQ(fired("a1", sns[i]), cases[i].second) << i;
    // Three seconds are 48 frames, so half of them gives 24. The standard deviation is about 3.5,
    // which makes a miss by more than 12 very rare.
    EXPECT_NEAR(static_cast<double>(fired("a1", coin).size()), 24, 12);
}

TEST_F(Triggers, FiringsThatFallIntoOneFrameActOnce)
{
    idle({{Tank, 10, 10}});
    give("a1", {.effects = {add({.type = Type::HP_VAL, .direction = kDown, .value = 100})}, .count = 3, .delay = 1000});
    // Three frames let all three firings be accepted, while the delay of 1000 ms keeps them from
    // acting yet.
    runFor(3 * kFrame);
    // One long frame of two seconds takes the battle past all three delays at once.
    frame(2);
    runFor(2);
    // 1000 - 100, not 1000 - 300. The two seconds before this would also show a firing that had
    // merely been put off.
    EXPECT_EQ(hp("a1"), 900);
}

// In the duel the tank shoots at 3.125, 4.125 ... and is hit at 3.375, 4.375 ..., from 500 of 1000 hit points down.
TEST_F(Triggers, ConditionsOfAFight)
{
    rows(R"(ConfTriggerCondition = {
        { sn = 10, type = 1002, paramNum = 3 }, { sn = 11, type = 1002, paramNum = 1, buildingTypes = "9" },
        { sn = 12, type = 1003, paramPercent = 4600 }, { sn = 13, type = 1011, paramPercent = 300 },
        { sn = 14, type = 1006, buiuldingExceptionTypes = "9" }, { sn = 15, type = 1006, buiuldingExceptionTypes = "1" } })");
    duel();
    // Lost hit points are counted from here, so condition 13 needs 3 % of 1000, which is three
    // hits of 10: it fires at 5.375 and again at 8.375.
    unit("a1").cleanLostHp();
    // Condition 10 fires on every third shot. Condition 12 includes its limit: the fourth hit, at
    // 6.375, leaves 460 of 1000, exactly 46 %, and each later hit fires it again. Condition 11
    // stays silent because the tank shoots at the headquarters, which are not of type 9.
    const std::pair<int, Times> cases[] = {
        {10, {5.125f, 8.125f}},
        {11, {}},
        {12, {6.375f, 7.375f, 8.375f}},
        {13, {5.375f, 8.375f}},
        {14, {3.375f, 4.375f, 5.375f, 6.375f, 7.375f, 8.375f}},
        {15, {}},
    };
    Sns sns;
    for (const auto& [condition, times] : cases) sns.push_back(give("a1", {.condition = condition, .count = 99}));
    runFor(6);
    for (size_t i = 0; i < sns.size(); ++i) EXPECT_EQ(fired("a1", sns[i]), cases[i].second) << cases[i].first;
}

TEST_F(Triggers, ConditionsOfALife)
{
    // Triggers 1 to 6 use conditions 10 to 15 in that order and belong to the tank's own row, so
    // it holds them from the start of the battle instead of through give().
    rows(R"(
        ConfTriggerCondition = { { sn = 10, type = 1001 }, { sn = 11, type = 1009 }, { sn = 12, type = 1010 },
                                 { sn = 13, type = 1004, buildingTypes = "19" }, { sn = 14, type = 1004, buildingTypes = "9" },
                                 { sn = 15, type = 1007, hurtType = 2 } },
        ConfSkillEffect = { { sn = 1, hurtType = 1 }, { sn = 2, hurtType = 2 }, { sn = 3 } },
        ConfTriggerEffect = { { sn = 1, triggerEffectType = 100 } },
        ConfTrigger = { { sn = 1, condition1 = 10, count = 99, probability = 10000, triggerEffect1 = 1 }, { sn = 2, like = 1, condition1 = 11 },
                        { sn = 3, like = 1, condition1 = 12 }, { sn = 4, like = 1, condition1 = 13 }, { sn = 5, like = 1, condition1 = 14 },
                        { sn = 6, like = 1, condition1 = 15 } },
        ConfActor = { { sn = 2, triggerId1 = 1, triggerId2 = 2, triggerId3 = 3, triggerId4 = 4, triggerId5 = 5, triggerId6 = 6 } })");
    // The tank hits for 50, so the store falls to the second shot.
    building("store", Store, 20, 10).set_hp(70);
    building("hq", Headquarters, 50, 50);
    troop("a", Tank);
    ASSERT_TRUE(begin());
    drop("a", 14, 10);
    ASSERT_TRUE(until([&] { return hp("store") == 0; }));
    EXPECT_EQ(fired("a1", 1), Times{kFrame});
    EXPECT_EQ(fired("a1", 2), Times{said<msg::SCFightMove>("a1").at(0).timestamp()});
    EXPECT_EQ(fired("a1", 4), Times{battle.getTime()});
    // Trigger 5 waits for the fall of a type 9 building, and the store is of type 19.
    EXPECT_EQ(fired("a1", 5), Times{});
    EXPECT_EQ(fired("a1", 3), Times{});
    cast("a1", {.type = Type::FROZEN, .duration = 0});
    frame();
    EXPECT_EQ(fired("a1", 3), Times{battle.getTime()}) << "what a firing sets off counts for the next frame";

    // The counts add up over the loop. Effect 1 has another hurt type and effect 9 has no row, so
    // neither fires. Effect 2 matches, and effect 3, which names no hurt type, fires as well.
    for (const auto& [skillEffect, times] : {std::pair{1, 0u}, {9, 0u}, {2, 1u}, {3, 2u}}) {
        unit("a1").hurt(1, DamageSource::Skill, skillEffect, "", 0, false);
        frame();
        EXPECT_EQ(fired("a1", 6).size(), times) << skillEffect;
    }
}

TEST_F(Triggers, AConditionEndsAnEffectEarly)
{
    duel();
    // The effect would last its default 60 seconds, so an end at 3.125, the tank's first shot, can
    // only come from the condition.
    const int cloak = cast("a1", {.type = Type::INVISIBLE, .endsOn = OnAttack});
    runFor(2);
    EXPECT_EQ(ended("a1", cloak), Times{3.125f});
    EXPECT_LT(hp("a1"), 500);
}

TEST_F(Triggers, AShotIsPassedOnToItsTarget)
{
    duel();
    const int echo = add({.type = Type::HP_PER, .direction = kDown, .value = 5000, .params = {0, 999001}});
    const int leech = add({.type = Type::HP_PER, .value = 10, .params = {0, 999004}});
    give("a1", {.condition = OnAttack, .target = LastTarget, .effects = {echo}});
    give("a1", {.condition = OnAttack, .effects = {leech}});
    runFor(1);
    // The shot takes 50 and the echo adds 5000 / 10000 of that, 25.
    EXPECT_EQ(kHqHp - hp("hq"), 50 + 25);
    // The leech gives 10 / 10000 of the headquarters' 100000, which is 100; a share of the tank's
    // own 1000 would be 1. The 10 is the tower's hit at 3.375.
    EXPECT_EQ(hp("a1"), 500 + 100 - 10);
}

// a1 at (10, 10) asks; its last target is the defender's store at (30, 10).
TEST_F(Triggers, Selectors)
{
    // A cell is 80 wide, so b1, two cells away, lies exactly on the radius of 160 and counts as
    // inside. Without inOrOut the radius selects those beyond it. Actor type 0 admits all types,
    // and a type in both lists is admitted, which is why d1 appears beside '2,4' without '4'.
    // Walls need isWall for type 2, but not for types 12, 13, 14 and 21.
    const std::pair<const char*, Ids> cases[] = {
        {"type = 2, unitType = 1", {"a1", "b1", "c1", "d1"}},
        {"type = 2, unitType = 1, radius = 160, inOrOut = true", {"a1", "b1"}},
        {"type = 2, unitType = 1, radius = 160", {"c1", "d1"}},
        {"type = 2, unitType = 1, num = 3, disType = 1", {"a1", "b1", "c1"}},
        {"type = 2, unitType = 1, num = 2, disType = 2", {"c1", "d1"}},
        {"type = 2, unitType = 1, num = 2, disType = 7", {}},
        {"type = 2, unitType = 1, actorTypes = '0', actorExceptionTypes = '2'", {"b1", "d1"}},
        {"type = 2, unitType = 1, actorTypes = '2,4', actorExceptionTypes = '4'", {"a1", "c1", "d1"}},
        {"type = 2, unitType = 999", {"hq", "store"}},
        {"type = 2, unitType = 999, isWall = true, buiuldingExceptionTypes = '1'", {"store", "wall"}},
        {"type = 2, unitType = 5", {}},
        {"type = 3", {"a1"}},
        {"type = 4, unitType = 1", {"a1", "c1"}},
        {"type = 4, unitType = 999", {}},
        {"type = 11", {"store"}},
        {"type = 12, radius = 400, inOrOut = true", {"d1", "store", "wall"}},
        {"type = 13", {"hq", "store", "wall"}},
        {"type = 14", {"hq", "store", "wall"}},
        {"type = 21, unitType = 999, radius = 1, inOrOut = true, buildingTypes = '1,8'", {"hq", "wall"}},
        {"type = 7", {}},
    };
    std::string selectors = "{ sn = 9, type = 21, num = 3 }";
    // Rows are numbered from 10 in the order of the cases, and the loop that checks them must
    // count the same way.
    for (int sn = 10; const auto& [fields, ids] : cases) selectors += engine::format(", { sn = %d, %s }", sn++, fields);
    rows("ConfTriggerTarget = { " + selectors + " }");
    building("store", Store, 30, 10);
    building("wall", Wall, 33, 10);
    idle({{Tank, 10, 10}, {Soldier, 12, 10}, {Tank, 10, 14}, {Gunship, 28, 10}});
    const auto chosen = [&](int selector) {
        // The item is never handed to the manager, so it only answers who its targets are and
        // nothing fires.
        TriggerItem item(unit("a1"), addTrigger({.target = selector}));
        item.setCondition(TriggerConditionType::Attack, {.other = &unit("store")});
        Ids ids;
        for (const FightUnit* target : item.getTargets()) ids.push_back(target->id());
        // The order of the targets is left open; only the set is compared.
        std::ranges::sort(ids);
        return ids;
    };
    for (int sn = 10; const auto& [fields, ids] : cases) EXPECT_EQ(chosen(sn++), ids) << fields;

    std::set<std::string> seen;
    for (int draw = 0; draw < 30; ++draw) {
        const Ids three = chosen(9);
        EXPECT_EQ(std::set(three.begin(), three.end()).size(), 3u);
        seen.insert(three.begin(), three.end());
    }
    // All four attackers and three buildings turn up. With even draws a given unit is missed 30
    // times with a chance of (4/7)^30, so a false failure is practically ruled out.
    EXPECT_EQ(seen.size(), 7u);
}

// Triggers 1, 4 and 5 carry effect type 104, trigger 2 carries 105 and trigger 3 both, so removing
// one type can drop a whole trigger or only part of one.
constexpr const char* kPlainTriggers = R"(
    ConfTriggerEffect = { { sn = 1, triggerEffectType = 104 }, { sn = 2, triggerEffectType = 105 } },
    ConfTrigger = { { sn = 1, triggerEffect1 = 1 }, { sn = 2, triggerEffect1 = 2 }, { sn = 3, triggerEffect1 = 1, triggerEffect2 = 2 },
                    { sn = 4, like = 1 }, { sn = 5, like = 1 } })";

TEST_F(Triggers, ThreeEqualCoresGiveTheTraitOfTheWeakest)
{
    rows(kPlainTriggers);
    rows(R"(ConfBuildingCore = { { sn = 7, traitsId = 70, traitsIdGrowStep = 2 }, { sn = 8, like = 7 } },
            ConfBuildingCoreTraits = { { sn = 74, triggerId = 1 }, { sn = 76, triggerId = 2 }, { sn = 9, triggerId = 3 } })");
    // The trait is traitsId + star * step, with the lowest star: 70 + 2 * 2 = 74 gives t0 trigger
    // 1. At star 3 it would be 76 and trigger 2, but t1 has only two cores and t2 has a different
    // third one.
    const std::vector<std::pair<int, int>> sets[] = {{{7, 3}, {7, 2}, {7, 4}}, {{7, 3}, {7, 3}}, {{7, 3}, {7, 3}, {8, 3}}};
    for (int i = 0; i < 3; ++i) {
        auto& equipped = *input.add_defensebuildingequips();
        equipped.set_buildingid(building("t" + std::to_string(i), Tower, 10 + 5 * i, 10).id());
        for (const auto& [sn, star] : sets[i]) readText(engine::format("confId: %d star: %d", sn, star), *equipped.add_equipcores());
    }
    building("hq", Headquarters, 50, 50);
    readText("confId: 9 buildingType: 9", *input.add_defensebuildingtraits());
    ASSERT_TRUE(begin());
    EXPECT_EQ(triggersOf("t0"), Sns{1});
    EXPECT_EQ(triggersOf("t1"), Sns{3}) << "the gift to all towers of the type";
    EXPECT_EQ(triggersOf("t2"), Sns{3});
    EXPECT_EQ(triggersOf("hq"), Sns{});
}

TEST_F(Triggers, ASkillDealsItsTriggersOutToWhoIsNear)
{
    rows(kPlainTriggers);
    rows(R"(ConfSkill = { { sn = 1, skillType = 4, skillEffect1 = 1 } },
            ConfSkillEffect = { { sn = 1, effectClass = 10, enableType = 1, targetType = 1, effectRange = 100, rdmTriggerIds = "1,2,3" } })");
    input.add_skills(1);
    idle({{Soldier, 10, 10}, {Soldier, 11, 10}, {Soldier, 20, 10}});
    const auto castAt = [&](float x) {
        battle.CSBattleSkillUse(1, false, 10, 10, x * 80, 10.5f * 80, "");
        runFor(0.25f);
    };
    // The range of 100 is little more than a cell, so this reaches a1 and b1 but not c1, nine
    // cells further on.
    castAt(11);
    Sns dealt = triggersOf("a1");
    std::ranges::copy(triggersOf("b1"), std::back_inserter(dealt));
    std::ranges::sort(dealt);
    // Who gets which is left to chance, so the two lists are joined: each trigger was dealt
    // exactly once.
    EXPECT_EQ(dealt, (Sns{1, 2, 3}));
    castAt(20.5f);
    EXPECT_EQ(triggersOf("c1"), (Sns{1, 2, 3})) << "whoever is alone gets them all";
    // Nobody is near here; the cast only has to get through without a target.
    castAt(40);
}

TEST_F(Triggers, GroupsAreTurnedIntoRulesByTheScripts)
{
    rows(kPlainTriggers);
    rows("ConfActor = { { sn = 1, triggerId1 = 1, triggerId2 = 2, triggerId3 = 3 }, { sn = 2, triggerId1 = 1 } }");
    // The handler must be in place before the battle begins, as the rules are fetched then. It
    // receives the groups keyed by position, "1" and "2", and answers by filling global tables.
    run(R"(
        local function rule(sn, add, remove, clean) return { sn = sn, addIdList = add, removeTypeList = remove, isClean = clean or 0 } end
        varn.ScriptEventManager:Instance():setEventName("CPP_2_LUA", function(request)
            assert(request.type == 20000 and request.data["1"] == "5" and request.data["2"] == "9")
            TriggerActorAttackerLUT = { size = 4, rule(1, "4", ""), rule(1, "", "105"), rule(2, "", "", 1), rule(2, "4", "") }
            TriggerActorDefenderLUT = { size = 1, rule(1, "", "1") }
            TriggerBuildingDefenderLUT = { size = 1, rule(101, "5", "") }
            TriggerSkinAttackerLUT = { size = 1, rule(33, "5", "") }
        end))");
    input.add_triggergroups(5);
    input.add_triggergroups(9);
    defenders("guard", "hq", Soldier);
    idle({{Soldier, 10, 10}, {Tank, 12, 10}});
    // Both rules for actor 1 apply: 4 is added, and removing type 105 drops trigger 2 and leaves
    // trigger 3 with one effect.
    EXPECT_EQ(triggersOf("a1"), (Sns{1, 3, 4}));
    EXPECT_EQ(TriggerManager::Instance()->getTriggerList("a1")[1]->getTriggerEffectVec().size(), 1u);
    // isClean outweighs the addition of 4 in the tank's other rule.
    EXPECT_EQ(triggersOf("b1"), Sns{});
    EXPECT_EQ(triggersOf("guard1"), Sns{});
    EXPECT_EQ(triggersOf("hq"), Sns{5});
    // The rule for skin 33 is joined to the actor's own, 4 from one and 5 from the other.
    EXPECT_EQ(TriggerGroup::Instance()->getActorModifyData(1, 33, true).addIdList, (Sns{4, 5}));
    // The rule for building 101 stands in the defender's table, so asking for the attacker finds
    // nothing.
    EXPECT_TRUE(TriggerGroup::Instance()->getBuildinngModifyData(101, true).addIdList.empty());

    input.clear_triggergroups();
    ASSERT_TRUE(begin());
    EXPECT_EQ(triggersOf("guard1"), (Sns{1, 2, 3})) << "the last battle's rules have gone with it";
}

} // namespace
} // namespace test

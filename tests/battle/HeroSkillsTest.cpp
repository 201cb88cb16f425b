// Heroes in small battles: whom they lead, when they cast, and what their buffs come to.
#include "game/battle/hero/HeroSkillManager.h"
#include "tests/battle/TriggerTest.h"

namespace test {
namespace {

using namespace varn;
using Times = std::vector<float>;
using Ids = std::vector<std::string>;

// Also appears as a plain 7 in the message texts that the tests compare.
constexpr int64_t kHero = 7;

// Builds on the duel between a tank, a1, and a defended headquarters. Heroes are entered into the
// input, so lead and guard have to come before the battle begins; the effect of their skills is
// then read as a factor, where 1 means no change.
class HeroSkills : public TriggerTest {
protected:
    // General 1 has skills 1 to 3 at one star. Skill 1 gives buff 1 to the led units when one of them attacks.
    void SetUp() override
    {
        TriggerTest::SetUp();
        // Each row points to the next: general to skills, skill to trigger, target and buff. A
        // test that names a row again changes the given fields and keeps the rest, which is why
        // many write a single value. 2000 is 20 percent, and an interval of 2000 is 2 seconds.
        rows(R"(
            ConfGeneral = { { sn = 1, quality = 3 } },
            ConfHeroSkillIdx = { { sn = 1, heroid = 1, star = 1, skill1 = 1 } },
            ConfSkillTarget = { { sn = 1, type = 201 }, { sn = 2, type = 101 }, { sn = 3, type = 102 }, { sn = 4, type = 101, num = 2 } },
            ConfSkillTrigger = { { sn = 1, type = 2001, parameter = 10000 } },
            ConfHeroSkill = { { sn = 1, trigger = 1, triggerId1 = 1, targetId1 = 1, buffId1 = 1, count = 1 } },
            ConfSkillBuff = { { sn = 1, typeMajor = 101, type = 1, value = 2000, interval = 2000, enableCalc = true } })");
    }

    // An attacking hero leads the troops that come from the same building.
    void lead(int64_t heroId, int general, int64_t buildingId = 0)
    {
        readText(engine::format("heroId: %d confId: %d star: 1 level: 1 buildingId: %d", heroId, general, buildingId),
                 *input.mutable_attacker()->mutable_battleherogarrison()->add_troopheros());
    }
    // A defending hero is tied to a building type instead of a single building.
    void guard(int64_t heroId, int general, int buildingType)
    {
        readText(engine::format("heroId: %d confId: %d star: 1 level: 1 buildingType: %d", heroId, general, buildingType),
                 *input.mutable_defencer()->mutable_battleherogarrison()->add_defenseheros());
    }
    // The tank's first shot, at 2.125, has set the skill off.
    void heroDuel()
    {
        lead(kHero, 1);
        duel();
    }
    template <class Message>
    Times timesOf() const
    {
        // Goes by the time at which a message was recorded, not by a timestamp inside it.
        Times times;
        for (const Said& entry : record)
            if (entry.id == idOfMessage(Message::default_instance())) times.push_back(entry.time);
        return times;
    }
    static HeroSkillManager& heroes() { return *HeroSkillManager::Instance(); }
    static double factor(const std::string& id, BuffPerType kind = BuffPerType::Damage) { return heroes().getSkillVal(id, kind); }
};

TEST_F(HeroSkills, EachMajorTypeChangesItsFigure)
{
    // With no change two shots land and deal 100, and the tank is left with 480. Attack speed
    // works on the interval: 106 halves it, which makes four shots and 200; 116 with 10000 doubles
    // it, which leaves one shot and 50. Type 109 moves none of these figures.
    const struct {
        int typeMajor, value;
        int dealt, hp;
        float speed = 80;
    } cases[] = {
        {101, 2000, 120, 480}, {111, 2000, 80, 480},       {102, 5000, 100, 490},     {112, 5000, 100, 470}, {106, 5000, 200, 480},
        {116, 10000, 50, 480}, {105, 5000, 100, 480, 120}, {115, 5000, 100, 480, 40}, {109, 5000, 100, 480},
    };
    heroDuel();
    for (const auto& each : cases) {
        SCOPED_TRACE(each.typeMajor);
        // Each case needs a new battle; the hero entered by heroDuel stays in the input and takes
        // part again.
        battle.remove();
        rows(engine::format("ConfSkillBuff = { { sn = 1, typeMajor = %d, value = %d, interval = 9000 } }", each.typeMajor, each.value));
        beginDuel();
        runFor(2);
        EXPECT_EQ(kHqHp - hp("hq"), each.dealt);
        EXPECT_EQ(hp("a1"), each.hp);
        EXPECT_FLOAT_EQ(unit("a1").getRealSpeed(), each.speed);
    }
}

TEST_F(HeroSkills, CastsStackAndTheLastEndIsAnnounced)
{
    // Two casts, at 2.125 and 3.125, each lasting 2 seconds, overlap for one second. Stacks of the
    // same buff add up, 1 + 0.2 + 0.2, and do not multiply to 1.44.
    rows("ConfHeroSkill = { { sn = 1, count = 2, skillCD = 1000 } }");
    heroDuel();
    EXPECT_DOUBLE_EQ(factor("a1"), 1.2);
    runFor(1);
    EXPECT_DOUBLE_EQ(factor("a1"), 1.4);
    runFor(1);
    EXPECT_DOUBLE_EQ(factor("a1"), 1.2);
    runFor(3);
    EXPECT_DOUBLE_EQ(factor("a1"), 1);
    // The first cast happened inside heroDuel and is not in the record any more.
    EXPECT_EQ(timesOf<msg::SCEnableHeroSkill>(), Times{3.125f});
    // The second cast's 2 seconds and one frame. The first stack ended a second earlier without a
    // message, because the other was still running.
    EXPECT_EQ(timesOf<msg::SCDisableHeroSkillBuff>(), Times{5.1875f});
    EXPECT_EQ(said<msg::SCEnableHeroSkill>().at(0).ShortDebugString(), "heroSkill { heroId: 7 skillId: 1 }");
    EXPECT_EQ(said<msg::SCDisableHeroSkillBuff>().at(0).ShortDebugString(), "heroSKillBuff { heroId: 7 skillId: 1 buffId: 1 }");
}

TEST_F(HeroSkills, AConstantLimitsTheStacks)
{
    rows(R"(ConfHeroSkill = { { sn = 1, count = 9 } }, ConfSkillBuff = { { sn = 1, stackNum = 2, interval = 9000 } },
            ConfConstants = { { sn = 1, field = "ENABLE_GENERAL_SKILL_STACK_NUM", value = "1" } })");
    heroDuel();
    runFor(4);
    // Five casts without a limit would come to 2.0; two stacks count.
    EXPECT_DOUBLE_EQ(factor("a1"), 1.4);
    // One cast with the duel's first shot, and one in each second since.
    frame(20);
    // One step of 20 seconds carries all five stacks past their 9 seconds together, so their ends
    // share a message. The stacks above the limit were kept as well.
    EXPECT_EQ(said<msg::SCDisableHeroSkillBuff>().at(0).heroskillbuff_size(), 5) << "each stack tells its end";
}

// The tank shoots at 2.125, 3.125 ..., and is hit at 1.375, 2.375 ...
TEST_F(HeroSkills, WhatSetsASkillOff)
{
    // With a cooldown of 1.5 seconds and shots a second apart, each second occasion is lost. A
    // parameter of 0 is a chance of none. 4001 answers to a kill and 5001 to the tank's own death.
    const std::pair<const char*, Times> cases[] = {
        {"type = 1001", {kFrame}},
        {"type = 2001", {2.125f, 4.125f}}, // the shot in between is lost
        {"type = 2001, time = 500", {2.5625f, 4.5625f}},
        {"type = 2001, parameter = 0", {}},
        {"type = 3001", {1.375f, 3.375f}},
        {"type = 4001", {4.375f}},
        {"type = 5001", {6.0625f}},
    };
    rows("ConfHeroSkill = { { sn = 1, count = 2, skillCD = 1500, triggerId1 = 2 } }");
    lead(kHero, 1);
    // The third shot of 50, fired at 4.125, brings it down, which gives the case of the kill its
    // 4.375.
    building("hq", Headquarters, 28, 28).set_hp(120);
    building("tower", Tower, 21, 29);
    troop("a", Tank);
    for (const auto& [fields, times] : cases) {
        battle.remove();
        // Copying row 1 and setting time to 0 clears what the case before had set; the fields of
        // the case come last and win. A buff of value 0 leaves the times of the fight as they are.
        rows(
            engine::format("ConfSkillTrigger = { { sn = 2, like = 1, time = 0, %s } }, ConfSkillBuff = { { sn = 1, value = 0 } }", fields));
        ASSERT_TRUE(begin());
        drop("a", 26, 29);
        runFor(6);
        // Comes after the 6 seconds, so the cast on death is seen in the next frame, at 6.0625.
        units().makeFightUnitDead("a1");
        frame();
        EXPECT_EQ(timesOf<msg::SCEnableHeroSkill>(), times) << fields;
    }
}

TEST_F(HeroSkills, OfOneTypeOnlyTheHighestCounts)
{
    // Buffs 1 and 2 share a type, so 50 percent beats 20. Buff 3 has a type of its own and
    // multiplies: 1.5 * 1.2 = 1.8. Buff 4 would take the interval below zero and stops at 0.001.
    rows(R"(ConfHeroSkill = { { sn = 1, targetId2 = 1, buffId2 = 2, targetId3 = 1, buffId3 = 3, targetId4 = 1, buffId4 = 4 } },
            ConfSkillBuff = { { sn = 2, like = 1, value = 5000 }, { sn = 3, like = 1, type = 2 }, { sn = 4, like = 1, typeMajor = 106, value = 20000 } })");
    heroDuel();
    EXPECT_DOUBLE_EQ(factor("a1"), 1.8);
    EXPECT_DOUBLE_EQ(factor("a1", BuffPerType::AttackSpeed), 0.001);
    // A unit without buffs of its own gets those of the parent named in the third argument.
    EXPECT_DOUBLE_EQ(heroes().getSkillVal("plane", BuffPerType::Damage, "a1"), 1.8);
    EXPECT_DOUBLE_EQ(heroes().getSkillVal("plane", BuffPerType::MoveSpeed, "a1"), 1);
}

TEST_F(HeroSkills, ThirteenPercentMoreFallShortByTheLastCut)
{
    rows("ConfSkillBuff = { { sn = 1, value = 1300 } }, ConfWeapon = { { sn = 1, damagePH = 1000 } }");
    heroDuel();
    // The factor is cut to four decimals, and 0.13 comes out just below itself: 1299 instead of
    // 1300 ten-thousandths. On a damage of 1000 that costs a point, 1129 instead of 1130.
    EXPECT_DOUBLE_EQ(factor("a1"), 1.1299);
    EXPECT_EQ(FightUnitManager::damageCal(unit("a1"), unit("hq"), Rifle).damage, 1129);
}

TEST_F(HeroSkills, TheEndOfABuffTakesBackWhatItGaveAndRepeatsNothing)
{
    // Buff 1 raises the maximum by 20 percent, buff 2 takes 10 percent of it once, and buff 3
    // hands out trigger 1 twice.
    rows(R"(
        ConfTriggerEffect = { { sn = 1, triggerEffectType = 100 } }, ConfTrigger = { { sn = 1, triggerEffect1 = 1 } },
        ConfHeroSkill = { { sn = 1, targetId2 = 1, buffId2 = 2, targetId3 = 1, buffId3 = 3 } },
        ConfSkillBuff = { { sn = 1, typeMajor = 104 }, { sn = 2, like = 1, typeMajor = 113, value = 1000 },
                          { sn = 3, like = 1, typeMajor = 107, values = "1,1" } })");
    lead(kHero, 1);
    // No tower is built here, so nothing but the buffs changes the tank's hit points.
    building("hq", Headquarters, 28, 28).set_hp(kHqHp);
    troop("a", Tank);
    ASSERT_TRUE(begin());
    drop("a", 26, 29);
    // Low enough that the 200 gained with the higher maximum are not cut off by it.
    unit("a1").setHp(100, 0);
    const auto state = [&] {
        return std::tuple(hp("a1"), unit("a1").data->maxHp, TriggerManager::Instance()->getTriggerList("a1").size());
    };
    runFor(3);
    EXPECT_EQ(said<msg::SCFightHpChg>("a1").at(0).hp(), 100 + 200);
    // The loss is a tenth of the raised maximum, 120 of 1200, so the raise has to come first.
    EXPECT_EQ(state(), std::tuple(100 + 200 - 120, 1200, 2u));
    runFor(2);
    // The maximum goes back and both triggers are gone, but the hit points stay at 180: the 200
    // are not taken back and the loss is not repeated.
    EXPECT_EQ(state(), std::tuple(180, 1000, 0u));
    EXPECT_EQ(said<msg::SCFightHpChg>("a1").back().maxhp(), 1000);
}

TEST_F(HeroSkills, AnEnemysBuffStripsTriggersAndSetsOthersOff)
{
    // The delay of one second leaves time to give the tower its triggers after the shot that sets
    // the skill off. The two conditions differ in unitType alone.
    rows(R"(
        ConfTriggerCondition = { { sn = 10, type = 1008, unitType = 999 }, { sn = 11, type = 1008, unitType = 1 } },
        ConfHeroSkill = { { sn = 1, targetId1 = 3 } }, ConfSkillBuff = { { sn = 1, typeMajor = 108, values = "104", interval = 0 } },
        ConfSkillTrigger = { { sn = 1, time = 1000 } })");
    heroDuel();
    const int nothing = add({});
    const int byFoe = give("tower", {.condition = 10, .effects = {nothing}});
    const int byFriend = give("tower", {.condition = 11, .effects = {nothing}});
    // The tower does not die, so this trigger cannot be used up by firing. Its attack effect is
    // what the buff looks for, and of three triggers two are left.
    give("tower", {.condition = OnDeath, .effects = {add({.type = Type::ATTACK})}});
    runFor(1);
    EXPECT_EQ(fired("tower", byFoe).size(), 1u);
    EXPECT_EQ(fired("tower", byFriend).size(), 0u);
    EXPECT_EQ(TriggerManager::Instance()->getTriggerList("tower").size(), 2u);
}

TEST_F(HeroSkills, WhoLeadsWhom)
{
    // Generals 2 and 3 share clique 4. Two heroes meet the second effect row, from 2 to 2, whose
    // heroid 1 brings in the skills of general 1; neither general has skills of its own.
    rows(R"(ConfGeneral = { { sn = 2, clique = 4, quality = 5 }, { sn = 3, clique = 4 } },
            ConfGeneralCliqueEffect = { { sn = 1, type = 4, minlevel = 3, maxlevel = 9, heroid = 2 }, { sn = 2, type = 4, minlevel = 2, maxlevel = 2, heroid = 1, star = 1 } },
            ConfHeroUnitStar = { { sn = 5, heroSn = 2, heroStar = 1 } })");
    troop("a", Soldier, 2).set_buildingid(11);
    troop("b", Tank, 1).set_buildingid(12);
    // No hero comes from building 13, so this soldier serves as the one that must stay without a
    // buff.
    troop("c", Soldier, 1).set_buildingid(13);
    readText("heroId: 1 buildingId: 11 actors { id: 'viper' sn: 2 hp: 10 }", *input.add_herounits());
    lead(1, 2, 11);
    lead(2, 3, 12);
    building("hq", Headquarters, 28, 28);
    building("tower", Tower, 21, 29);
    defenders("d", "hq", Soldier, 2);
    guard(3, 2, 9);
    guard(4, 1, 11);
    ASSERT_TRUE(begin());

    EXPECT_EQ(heroes().getHeroTargetIds(1), (Ids{"a1", "a2", "viper"}));
    EXPECT_EQ(heroes().getHeroTargetIds(3), Ids{"tower"});
    EXPECT_EQ(heroes().getHeroTargetIds(4), (Ids{"d1", "d2"}));
    // The attackers' clique acts as a hero with an id of its own, 100000 + 4, and leads the units
    // of both its members. On the defenders' side it would be 200000 + 4.
    EXPECT_EQ(heroes().getHeroTargetIds(100004), (Ids{"a1", "a2", "viper", "b1"}));
    EXPECT_EQ(heroes().getHeroTargetIds(200004), Ids{}) << "one is no clique";
    // Hero 1 attacks, so the enemies are the units that the defending heroes lead. Asked for as a
    // defender's skill, the same hero finds nobody.
    EXPECT_EQ(heroes().getTargetIds(1, 3, EnableSideType::Attacker), (Ids{"d1", "d2", "tower"}));
    EXPECT_EQ(heroes().getTargetIds(1, 3, EnableSideType::Defender), Ids{});
    // Target 4 has a num of 2, which cuts the list after the first two.
    EXPECT_EQ(heroes().getTargetIds(2, 4, EnableSideType::Any), (Ids{"a1", "a2"}));
    for (const char* id : {"viper", "tower"}) EXPECT_TRUE(heroes().isHeroUnit(id)) << id;
    for (const char* id : {"a1", "d1"}) EXPECT_FALSE(heroes().isHeroUnit(id)) << id;

    // Only b1 lands. Its shots set the skill off, and a2 gains from that without being on the
    // field.
    drop("b", 26, 29);
    ASSERT_TRUE(until([&] { return factor("a2") > 1; }, 10)) << "the clique's own skill, also for those who have not landed";
    EXPECT_DOUBLE_EQ(factor("c1"), 1);

    // Switches off the hero unit on the defenders' side; the attackers' stays.
    input.set_isredheroenabled(false);
    ASSERT_TRUE(begin());
    EXPECT_TRUE(heroes().isHeroUnit("viper"));
    EXPECT_FALSE(heroes().isHeroUnit("tower"));
}

TEST_F(HeroSkills, TheSummonedJoinTheirSummonersHero)
{
    // The cooldown of 3.5 seconds puts the second cast well after the end of the first buff, so
    // the newcomer can be looked at in between.
    rows(R"(ConfTriggerSummoning = { { sn = 1, snList = "2", skinSnList = "0", weightList = "1" } },
            ConfHeroSkill = { { sn = 1, count = 2, skillCD = 3500 } }, ConfSkillBuff = { { sn = 1, typeMajor = 104 } })");
    heroDuel();
    unit("a1").setMaxHp(1000); // so that the new one inherits nothing
    cast("a1", {.type = Type::SUMMONING, .params = {1, 1, 1}});
    const std::string id = summoned().at(0).id();
    EXPECT_EQ(said<msg::SCInsertUnit2Hero>().at(0).heroids(0), kHero);
    runFor(2.5f);
    // Taking back the 20 percent from a unit that was not there for the cast would leave it below
    // 1000.
    EXPECT_EQ(unit(id).data->maxHp, 1000) << "the end of a buff that it never had takes nothing";
    runFor(1.5f);
    EXPECT_EQ(unit(id).data->maxHp, 1200);
}

TEST_F(HeroSkills, EachBuffReachesLatecomersByItsOwnTarget)
{
    // One skill, three targets: buff 1 goes to the caster's own units, buff 2 to all led units of
    // its side, buff 3 to the enemy's.
    rows(R"(ConfTriggerSummoning = { { sn = 1, snList = "2", skinSnList = "0", weightList = "1" } },
            ConfHeroSkill = { { sn = 1, count = 2, skillCD = 2500, targetId2 = 2, buffId2 = 2, targetId3 = 3, buffId3 = 3 } },
            ConfSkillBuff = { { sn = 2, like = 1, typeMajor = 105 }, { sn = 3, like = 1, typeMajor = 111 } })");
    const struct {
        const char* summoner;
        double damage, speed;
    } cases[] = {{"a1", 1.2, 1.2}, {"b1", 1, 1.2}, {"tower", 0.8, 1}};
    troop("b", Tank).set_buildingid(12);
    lead(8, 2, 12);
    guard(9, 2, 9);
    heroDuel();
    drop("b", 26, 31);
    for (const auto& each : cases) cast(each.summoner, {.type = Type::SUMMONING, .params = {1, 1, 1}});
    // In the order of the casts, which lets the loop match newcomers and cases by index.
    const auto latecomers = summoned();
    runFor(3); // the next cast reaches them
    for (size_t i = 0; i < std::size(cases); ++i) {
        const std::string& id = latecomers.at(i).id();
        EXPECT_DOUBLE_EQ(factor(id), cases[i].damage) << cases[i].summoner;
        EXPECT_DOUBLE_EQ(factor(id, BuffPerType::MoveSpeed), cases[i].speed) << cases[i].summoner;
    }
}

TEST_F(HeroSkills, ASkillThatNamesMissingRowsIsLeftOut)
{
    // Skill 9 has no row at all, skill 2 names a missing trigger and skill 3 a missing buff. All
    // three places of the general are taken by them, so no working skill can hide a mistake.
    rows(R"(ConfHeroSkillIdx = { { sn = 1, skill1 = 9, skill2 = 2, skill3 = 3 } },
            ConfHeroSkill = { { sn = 2, like = 1, triggerId1 = 9 }, { sn = 3, like = 1, buffId1 = 9 } })");
    heroDuel();
    EXPECT_DOUBLE_EQ(factor("a1"), 1);
    // Exactly one line for each, so the log is not filled again with each shot.
    for (const int sn : {9, 2, 3}) EXPECT_EQ(logged(engine::format("hero skill %d is left out: a row that it names is missing", sn)), 1);
}

} // namespace
} // namespace test

// How the effects on one unit combine, refuse and end one another.
#include "game/config/ConfTriggerSMachineOn.h"
#include "tests/battle/TriggerTest.h"

namespace test {
namespace {

using namespace varn;

// The tank a1 and the soldier b1 take the effects. The number that cast returns names an effect
// when a test later asks ended, refused or took about it. Each cast lets one frame pass, so a
// second one begins 0.0625 seconds after the first.
class Buffs : public TriggerTest {
protected:
    void SetUp() override
    {
        TriggerTest::SetUp();
        // Row 1 covers the categories of both units; row 2 covers the tank's and, by building type
        // 1, the headquarters.
        rows("ConfTriggerAttAddition = { { sn = 1, categoryList = '1,2' }, { sn = 2, categoryList = '2', buildingTypeList = '1' } }");
        idle({{Tank, 10, 10}, {Soldier, 20, 20}});
    }
};

TEST_F(Buffs, OfOneSubtypeOnlyTheStrongestCounts)
{
    struct Entry {
        int direction, value, subType;
    };
    // Within a subtype the strongest raise and the strongest cut count, and they multiply: 1.2 *
    // 0.5 = 0.6, and across subtypes 1.2 * 1.3 = 1.56. SPEED stops at 0, ATT_SPEED at 0.001. The
    // value shield is a sum: 800 + 100 - 250 = 650.
    const struct {
        Type type;
        std::vector<Entry> entries;
        double value;
    } cases[] = {
        {Type::ATTACK, {{kUp, 2000, 1}, {kUp, 3000, 1}}, 1.3},
        {Type::ATTACK, {{kUp, 2000, 1}, {kUp, 3000, 2}}, 1.56},
        {Type::ATTACK, {{kUp, 2000, 1}, {kDown, 5000, 1}, {kDown, 2500, 1}}, 0.6},
        {Type::SPEED, {{kDown, 12000, 1}}, 0},
        {Type::DEFENCE, {{kUp, 2000, 1}, {kDown, 5000, 1}}, 1.2}, // turned: 0.8 * 1.5
        {Type::ATT_SPEED, {{kUp, 10000, 1}}, 0.001},
        {Type::SHIELD_VAL, {{kUp, 800, 1}, {kUp, 500, 1}, {kUp, 100, 2}, {kDown, 250, 1}}, 650},
    };
    for (const auto& [type, entries, value] : cases) {
        // Read before the casts because the neutral value depends on the type: 1 for a factor, 0
        // for the shield.
        const double before = buffs("a1").getEffectVal(type);
        for (const Entry& entry : entries)
            cast("a1", {.type = type, .direction = entry.direction, .value = entry.value, .duration = 500, .subType = entry.subType});
        EXPECT_NEAR(buffs("a1").getEffectVal(type), value, 1e-9) << value;
        // As long as the casts last. What was left over would mix with the next case, which may
        // use the same type.
        runFor(0.5f);
        EXPECT_FALSE(buffs("a1").getEffectState(type));
        EXPECT_EQ(buffs("a1").getEffectVal(type), before);
    }
}

TEST_F(Buffs, TheWeakerTakesOverWhenTheStrongerEnds)
{
    cast("a1", {.type = Type::ATTACK, .value = 2000, .duration = 2000});
    const int strong = cast("a1", {.type = Type::ATTACK, .value = 5000, .duration = 1000});
    // Stops one frame short of the strong buff's end, so that the two checks enclose the frame of
    // the change.
    runFor(1 - kFrame);
    EXPECT_DOUBLE_EQ(buffs("a1").getEffectVal(Type::ATTACK), 1.5);
    frame();
    EXPECT_DOUBLE_EQ(buffs("a1").getEffectVal(Type::ATTACK), 1.2);
    EXPECT_EQ(ended("a1", strong), std::vector{3.625f});
}

TEST_F(Buffs, ResistanceShortensControlsOnly)
{
    cast("a1", {.type = Type::RESIST, .value = 5000});
    // Half of the 4 seconds is left: 2.625 + 2 = 4.625. The attack buff is no control and keeps
    // its full time.
    const int stun = cast("a1", {.type = Type::IMMOBLIZE, .duration = 4000});             // at 2.625
    const int curse = cast("a1", {.type = Type::ATTACK, .value = 100, .duration = 4000}); // at 2.6875
    runFor(5);
    EXPECT_EQ(ended("a1", stun), std::vector{4.625f});
    EXPECT_EQ(ended("a1", curse), std::vector{6.6875f});
}

TEST_F(Buffs, TheRuleTablesRefuseAndCancel)
{
    const int blessing = cast("a1", {.type = Type::ATTACK, .value = 2000});
    const int curse = cast("a1", {.type = Type::ATTACK, .direction = kDown, .value = 5000});
    const int stun = cast("a1", {.type = Type::IMMOBLIZE});
    const int numbness = cast("a1", {.type = Type::ATT_SPEED, .direction = kDown, .value = 3000});
    const int haste = cast("a1", {.type = Type::ATT_SPEED, .value = 4000});
    cast("a1", {.type = Type::ALL_POSITIVE, .duration = 0});
    for (const int bad : {curse, stun, numbness}) EXPECT_EQ(ended("a1", bad).size(), 1u);
    for (const int good : {blessing, haste}) EXPECT_TRUE(ended("a1", good).empty());
    // With the curse still in force it would be 1.2 * 0.5 = 0.6.
    EXPECT_DOUBLE_EQ(buffs("a1").getEffectVal(Type::ATTACK), 1.2);

    cast("a1", {.type = Type::IMMUNE});
    EXPECT_TRUE(refused("a1", cast("a1", {.type = Type::FEAR})));
    EXPECT_TRUE(refused("a1", cast("a1", {.type = Type::SPEED, .direction = kDown, .value = 100})));
    // This speed buff stays active on a1, and the refusal after its row is erased depends on that.
    EXPECT_TRUE(took("a1", cast("a1", {.type = Type::SPEED, .value = 100})));

    // An active type without a row refuses all; a type without a row of its own is taken and does nothing.
    ConfTriggerSMachineOn::m_rows.erase(static_cast<int32_t>(Type::SPEED));
    EXPECT_TRUE(refused("a1", cast("a1", {.type = Type::ATTACK})));
    for (const int unknown : {0, 99, 142, -7}) EXPECT_TRUE(took("b1", cast("b1", {.type = static_cast<Type>(unknown)})));
}

TEST_F(Buffs, WhatEndsAndBeginsInOneFrameHasNotEnded)
{
    // With a duration of 0 it is due to end in the next frame, where the trigger gives it again
    // until the count of 3 is used up. That makes three messages for the beginnings and one for
    // the end.
    const int glow = add({.type = Type::ATTACK, .value = 100, .duration = 0});
    give("a1", {.effects = {glow}, .count = 3});
    runFor(1);
    EXPECT_EQ(ended("a1", glow), std::vector{2.75f});
    EXPECT_EQ(said<msg::SCTriggerInfo>().size(), 4u) << "quiet frames say nothing";
}

TEST_F(Buffs, TheValueShieldIsCappedAndSpentFirst)
{
    for (int twice = 0; twice < 2; ++twice) cast("a1", {.type = Type::SHIELD_VAL, .value = 100, .duration = 2000});
    EXPECT_EQ(buffs("a1").getShield(), 100);
    cast("a1", {.type = Type::SHIELD_PER, .value = 300, .params = {0, 999002}});
    EXPECT_EQ(reportsOf("a1").back().second.updateshield(), 130);

    // The 60 come out of the value shield, which keeps 40 beside the 30 of the other. Had the
    // other been spent first, nothing would be left after the value shield's 2 seconds.
    EXPECT_EQ(buffs("a1").subShield(60), 60);
    runFor(2);
    EXPECT_EQ(reportsOf("a1").back().second.updateshield(), 30) << "the 40 that were left have gone with their buff";
    EXPECT_EQ(buffs("a1").subShield(150), 30);
}

TEST_F(Buffs, StacksGrowOnOneTargetAndStartAnewOnAnother)
{
    // Ten hits go beyond both limits. Five stacks of 0.1 are added up to 1.5; with the fourth
    // parameter set, three stacks of 1 compound to 2 * 2 * 2 = 8.
    cast("a1", {.type = Type::ATT_MUL, .params = {5, 21, 1000}});
    cast("b1", {.type = Type::ATT_MUL, .params = {3, 22, 10000, 1}});
    for (int hits = 0; hits < 10; ++hits)
        for (const char* id : {"a1", "b1"}) buffs(id).updateEffectAttMul(Rifle, "x");
    EXPECT_DOUBLE_EQ(buffs("a1").getAttMulVal(Rifle, "x"), 1.5);
    EXPECT_DOUBLE_EQ(buffs("b1").getAttMulVal(Rifle, "x"), 8);
    EXPECT_DOUBLE_EQ(buffs("a1").getAttMulVal(Rifle, "y"), 1);
    frame();
    EXPECT_EQ(reportsOf("a1").back().second.attmulcount(), 5);
    buffs("a1").updateEffectAttMul(Rifle, "y");
    EXPECT_DOUBLE_EQ(buffs("a1").getAttMulVal(Rifle, "y"), 1.1);
}

TEST_F(Buffs, AdditionsMultiplyAcrossRowsButNotWithinOne)
{
    // Both use row 1, so 1.5 counts alone. The tank is in row 2 as well: 1.5 * 0.8 = 1.2. The
    // headquarters is in row 2 only and returns to 1 when that cut ends.
    for (const int value : {2000, 5000}) cast("a1", {.type = Type::ATT_ADDITION, .value = value, .params = {1}});
    cast("a1", {.type = Type::ATT_ADDITION, .direction = kDown, .value = 2000, .duration = 500, .params = {2}});
    const auto against = [&](const char* id) { return buffs("a1").getAttAdditionVal(&unit(id)); };
    EXPECT_DOUBLE_EQ(against("b1"), 1.5);
    EXPECT_DOUBLE_EQ(against("a1"), 1.2);
    EXPECT_DOUBLE_EQ(against("hq"), 0.8);
    runFor(0.5f);
    EXPECT_DOUBLE_EQ(against("hq"), 1);
}

} // namespace
} // namespace test

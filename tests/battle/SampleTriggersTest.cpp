// The sample content's triggers, heroes and debug texts.
#include "game/battle/ai/BTHelper.h"
#include "game/battle/hero/HeroSkill.h"
#include "game/config/ConfBuildingCoreTraits.h"
#include "game/config/ConfHeroSkill.h"
#include "game/config/ConfResCsb.h"
#include "tests/battle/TriggerTest.h"
#include "tests/support/SampleUnits.h"

namespace test {
namespace {

using namespace varn;

// Rows of the content.
enum { Rifleman = kRifleman, SampleTank = kTank, Sniper = 1007, Jeep = 1008 };
// Whole building rows, unlike the values of the same name in BuildingType; they go to building()
// directly.
enum { SampleHeadquarters = 11001, GunTower = 91001, Radar = 301001 };

class SampleTriggers : public TriggerTest {
protected:
    // The headquarters is the first building, so one added by a test has index 1. Tests recognise
    // an attack by its hp falling below kHqHp.
    void SetUp() override
    {
        TriggerTest::SetUp();
        useContent();
        building("hq", SampleHeadquarters, 28, 28).set_hp(kHqHp);
    }
};

TEST_F(SampleTriggers, NameOnlyRowsAndTextsThatExist)
{
    for (const auto& [sn, effect] : ConfTriggerEffect::m_rows)
        for (const Sns& looks : {effect.aniOnTop, effect.aniDurationTop, effect.aniDurationBottom})
            for (const int look : looks) EXPECT_TRUE(rowOf<ConfResCsb>(look)) << look;
    for (const auto& [sn, skill] : ConfHeroSkill::m_rows) EXPECT_TRUE(HeroSkill::isComplete(sn)) << sn;

    lang.init();
    // A std::function, since the lambda has to call itself for the children. A text that still
    // starts with "debug_BT" counts as missing.
    const std::function<void(const ai::BTNode&)> check = [&](const ai::BTNode& node) {
        EXPECT_FALSE(lang.getDebugStr(node.debugName()).starts_with("debug_BT")) << node.debugName();
        for (const auto& child : node.getChildren()) check(*child);
    };
    // Walks the AI types as consecutive numbers, so only those from MoveAtker to CarrierPlane are
    // covered.
    for (int type = AiType::MoveAtker; type <= AiType::CarrierPlane; ++type) check(ai::BTHelper::getBehaviorTree(type, 0)->root());
}

// Plays the same landing twice with the radar standing; only trigger group 1 is added for the
// second. Without it the sniper stays hidden until the headquarters is hit, with it he is already
// visible after three seconds.
TEST_F(SampleTriggers, ASniperComesUnseenUnlessAListeningPostWatches)
{
    building("radar", Radar, 40, 40);
    troop("a", Sniper);
    ASSERT_TRUE(begin());
    drop("a", 10, 29);
    runFor(3);
    EXPECT_TRUE(buffs("a1").isUnusableTarget());
    ASSERT_TRUE(until([&] { return hp("hq") < kHqHp; }, 9));
    EXPECT_FALSE(buffs("a1").isUnusableTarget());

    input.add_triggergroups(1);
    ASSERT_TRUE(begin());
    drop("a", 10, 29);
    runFor(3);
    EXPECT_FALSE(buffs("a1").isUnusableTarget());
    // Takes all but one of its hp, such as 499 of 500, and the next frame must report the change.
    unit("radar").hurt(hp("radar") - 1, DamageSource::OverTime, 0, "", 0, false);
    frame();
    EXPECT_EQ(said<msg::SCBattleSkillCommandChanged>().at(0).change(), 3);
}

// The jeep is the only troop and is killed on landing, so later damage to the headquarters must
// come from the two who got out.
TEST_F(SampleTriggers, TheCrewOfAJeepBailsOut)
{
    troop("a", Jeep); // the last hope
    ASSERT_TRUE(begin());
    drop("a", 10, 29);
    units().makeFightUnitDead("a1");
    runFor(1);
    ASSERT_EQ(summoned().size(), 2u);
    EXPECT_TRUE(until([&] { return hp("hq") < kHqHp; }, 20));
}

// gift refers to the entry inside input, so each pass changes only the trait before begin() starts
// a new battle.
TEST_F(SampleTriggers, EveryCoreTraitActsOnWhomItsTowerShoots)
{
    building("tower", GunTower, 22, 29).set_hp(kHqHp);
    troop("a", SampleTank, 2);
    msg::DBattleDefenseBuildingTraitsInfo& gift = *input.add_defensebuildingtraits();
    gift.set_buildingtype(input.buildings(1).type());
    for (const auto& [sn, trait] : ConfBuildingCoreTraits::m_rows) {
        gift.set_confid(sn);
        ASSERT_TRUE(begin());
        drop("a", 15, 29);
        const int effect = rowOf<ConfTrigger>(trait.triggerId.getVal())->triggerEffect1;
        runFor(10);
        // Either tank will do, as the tower may pick one or the other.
        EXPECT_TRUE(took("a1", effect) || took("a2", effect)) << trait.name;
    }
}

} // namespace
} // namespace test

// Real battles with the sample content: what of its weapons, units and skills is seen. With GALLERY they leave rows of pictures.
#include "game/battleview/actor/RegularSuperWeaponActor.h"
#include "game/battleview/effect/BattleSkillShow.h"
#include "game/battleview/effect/TransportUnit.h"
#include "game/battleview/record/FightReportBuilder.h"
#include "tests/battleview/FightersTest.h"

namespace {

using namespace varn;

class Sights : public test::FightersTest {
protected:
    // Names without a number count on from the one before: Jeep is 1008, Submarine 1015 and
    // Hovercraft 1016.
    enum MoreActors { Sniper = 1007, Jeep, Carrier = 1014, Submarine, Hovercraft };
    enum MoreBuildings {
        Dome = 101001,
        Mine = 121001,
        AirMine = 151001,
        Flak = 161001,
        Mortar = 171001,
        FlameTower = 381001,
        Battery = 781001
    };
    enum MoreSkills { Adrenaline = 20801, Paratroopers = 30001, Shield = 30101 };

    void planSkills()
    {
        plan("attacker { command: 900 }");
        // Covers the skills that both tests of skills use later; one that is added there has to be
        // added here too.
        for (const int sn :
             std::initializer_list<int>{Shelling, Flare, AirStrike, Medkit, Pulse, Particles, Adrenaline, Missile, Paratroopers, Shield})
            input.add_skills(sn);
        // A million hit points let the targets outlast the skills, and give the air strike test a
        // round number to measure the cannon's loss by.
        building("hq", Headquarters, 28, 28).set_hp(1000000);
        building("cannon", Cannon, 24, 26, 5).set_hp(1000000);
        building("vault", GoldVault, 25, 31).set_hp(1000000);
        troop("a", Rifleman, 6);
        troop("b", Tank);
        begin();
        ResponderManager::dispatch(Event::TroopDeselected, "");
        lookAt(26, 28);
    }
    void planStormcloud(int x, int y)
    {
        plan(engine::format("defSuperWeapon { battleId: 'stormcloud' id: 8 sn: 101 star: 1 skinSn: 2 hp: 900000 pos { x: %d y: %d } }", x,
                            y));
    }
    // Looks through the nodes now shown in the field. The cast gives null for other kinds, which
    // counts as false, and it also accepts classes derived from Kind.
    template <class Kind>
    static bool anyShown()
    {
        return std::ranges::any_of(shown(field()), [](engine::Node* node) { return dynamic_cast<Kind*>(node); });
    }
};

TEST_F(Sights, AnAssaultShowsEveryWeaponOfTheLand)
{
    building("hq", Headquarters, 33, 27).set_hp(1000000);
    building("tower", GunTower, 26, 24, 8).set_hp(9000);
    building("cannon", Cannon, 27, 31, 30).set_hp(9000);
    building("mortar", Mortar, 30, 24, 10).set_hp(9000);
    building("flak", Flak, 30, 33, 60).set_hp(9000);
    building("dome", Dome, 28, 27, 20).set_hp(9000);
    building("flames", FlameTower, 23, 28, 1).set_hp(5000);
    building("vault", GoldVault, 22, 22).set_hp(600);
    building("mine", Mine, 19, 29, 5);
    building("air mine", AirMine, 16, 33, 5);
    // Thirteen pieces from row 22 to 34 fill column 25, between the drop at column 14 and the
    // headquarters at 33.
    for (int y = 22; y < 35; ++y) building("wall" + std::to_string(y), Wall, 25, y);
    const int troops[] = {Rifleman, Gunner, Tank, Rocketeer, Medic, Sniper, Jeep, Artillery, RocketTruck, Gunship, Bomber};
    for (const int sn : troops) troop(std::to_string(sn) + "_", sn, sn == Rifleman ? 6 : sn == Rocketeer ? 3 : 1);
    begin();
    lookAt(24, 28);
    int row = 23;
    // The row is raised before it is used, so the eleven kinds land on rows 24 to 34, one each.
    for (const int sn : troops) drop(std::to_string(sn) + "_", 14, ++row);
    watch(4, "landing", 4);
    // The plane that brings the troops is looked for after 4 seconds and must be gone after 20;
    // the retreat is checked by another class.
    EXPECT_TRUE(anyShown<TroopCastAirplane>());
    watch(16, "assault", 16);
    EXPECT_FALSE(anyShown<TroopCastAirplane>());
    expectSeen({"effect_5_0_0", "flash_gun_", "flash_cannon_", "flash_launch",  "flash_flames", "tracer_0",  "tracer_hot",
                "tracer_flak",  "shell",      "rocket_0",      "grenade",       "bomb_0",       "jamming",   "trail_smoke",
                "trail_dust",   "beam_rail",  "beam_heal",     "front_rail",    "hit_spark",    "hit_shell", "hit_blast",
                "hit_flak",     "collapse_3", "wreck_vehicle", "wreck_air_mine"});
    EXPECT_EQ(bodyOf(actor("hq")), "101_foe");

    FightServer::Instance()->CSFightRetreat();
    watch(3, "retreat", 3);
    EXPECT_TRUE(anyShown<TroopRetreatAirplane>());
}

TEST_F(Sights, AFleetSailsInAndFights)
{
    plan("stageId: 3 battleType: 13");
    building("hq", Headquarters, 28, 34).set_hp(1000000);
    building("battery", Battery, 27, 27, 20).set_hp(1000000);
    building("tower", GunTower, 22, 18, 5).set_hp(1000000);
    defenders("guard", "tower", PatrolBoat);
    planSuperWeapon();
    planStormcloud(30, 19);
    const std::pair<const char*, int> fleet[] = {
        {"boat", PatrolBoat}, {"sub", Submarine}, {"hover", Hovercraft}, {"destroyer", Destroyer}, {"carrier", Carrier}};
    for (const auto& [id, sn] : fleet) troop(id, sn);
    begin();
    lookAt(27, 16);
    int column = 17;
    // The column grows inside the call: the five ships go to columns 21, 25, 29, 33 and 37.
    for (const auto& [id, sn] : fleet) drop(id, column += 4, 8);
    FightServer::Instance()->CSSuperWeaponAdd(18, 12);
    watch(16, "fleet", 16);
    EXPECT_TRUE(dynamic_cast<RegularSuperWeaponSeaActor*>(actor("colossus")));
    // At sea the same stormcloud has to be another class than on land, where the next test expects
    // RegularSuperWeaponPlaneActor.
    EXPECT_TRUE(dynamic_cast<RegularSuperWeaponSeaPlaneActor*>(actor("stormcloud")));
    expectSeen({"spray", "fighter", "submarine_under", "torpedo", "hit_water", "grenade", "rocket_0"});
}

TEST_F(Sights, TheSuperWeaponComesStormsAndGoes)
{
    building("hq", Headquarters, 28, 28).set_hp(1000000);
    building("tower", GunTower, 26, 25, 1).set_hp(1000000);
    troop("reserve", Rifleman);
    planSuperWeapon();
    planStormcloud(25, 26);
    begin();
    lookAt(23, 28);
    FightServer::Instance()->CSSuperWeaponAdd(19, 28);
    watch(5, "colossus", 10);
    ASSERT_TRUE(actor("colossus"));
    EXPECT_TRUE(dynamic_cast<RegularSuperWeaponPlaneActor*>(actor("stormcloud")));
    // What is seen adds up over the watches, so the arc has to be missing before the skill starts;
    // otherwise the check after it would prove nothing.
    EXPECT_FALSE(seen.contains("beam_arc_0"));
    FightServer::Instance()->CSSuperWeaponSkillStart("colossus");
    watch(5, "colossus", 10);
    expectSeen({"shell", "beam_arc", "front_arc", "hit_arc"});

    // The log starts just before the retreat. The short watch after the colossus has gone leaves
    // time for a second event, and exactly one is allowed.
    test::EventLog events({Event::SuperWeaponLeft});
    FightServer::Instance()->CSFightRetreat();
    watch(2, "colossus", 1);
    ASSERT_TRUE(until([] { return !actor("colossus"); }, 20));
    watch(0.2, "colossus", 1);
    EXPECT_EQ(events.take().size(), 1u);
}

TEST_F(Sights, TheBossShootsFromHisDeckAndShowsWhatHeLoses)
{
    // Each weapon has 1000 hit points of its own and a place on the deck, apart from the 30000 of
    // the boss; the text is one string in two halves.
    plan(
        "battleType: 8 bossBattleInfo { totalHP: 30000 leftHP: 30000 leftHPPercent: '100' bossunit { id: 'boss' sn: 1 hp: 30000 pos { x: 26 y: 26 }"
        "weapones { sn: 911001 damagePH1: 5 hp: 1000 pos { x: 4.5 y: 1.5 } } weapones { sn: 921001 damagePH1: 5 hp: 1000 pos { x: 1.5 y: 1.5 } } } }");
    troop("a", Tank, 2);
    troop("b", Rifleman, 5);
    begin();
    lookAt(25, 30);
    drop("a", 20, 26);
    drop("b", 26, 20);
    watch(8, "boss", 8);
    expectSeen({"shell", "rocket_0"});
    EXPECT_TRUE(sees("-*"));
    EXPECT_FALSE(actor("boss")->overlays().getHpBar());
}

TEST_F(Sights, EverySkillHasItsShowAndLeavesNothing)
{
    planSkills();
    // Counted before the first skill, as the mark that both layers have to come back to after each
    // show.
    const size_t onTop = field()->topLayer()->childCount(), onTheGround = field()->groundLayer()->childCount();
    const struct {
        int sn;
        double seconds;
        std::initializer_list<const char*> frames;
    } cases[] = {
        {Shelling, 2.5, {"bomber", "effect_1_12_0"}},
        {Flare, 2, {"skill_20000201_1", "skill_20000201_2", "skill_20000201_3", "skill_20000201_4", "skill_20000201_5"}},
        {Pulse, 2, {"skill_50000601_0", "skill_50000601_1", "skill_50000601_2"}},
        {Missile, 6, {"skill_10000901_0", "skill_10000901_body", "effect_1_11_0", "skill_10000901_2", "skill_10000901_3"}},
        {Shield, 1, {}},
    };
    for (const auto& [sn, seconds, frames] : cases) {
        SCOPED_TRACE(sn);
        useSkill(sn, 25, 27);
        watch(seconds, "skill_" + std::to_string(sn), sn == Missile ? 12 : 6);
        EXPECT_TRUE(anyShown<BattleSkillShow>());
        // Goes on second by second, at most 12 times, and stops as soon as no show is left. Frames
        // are checked only afterwards, so those of a show's last seconds count too.
        for (int second = 0; second < 12 && anyShown<BattleSkillShow>(); ++second) watch(1);
        EXPECT_FALSE(anyShown<BattleSkillShow>());
        expectSeen(frames);
        EXPECT_EQ(field()->topLayer()->childCount(), onTop);
        EXPECT_EQ(field()->groundLayer()->childCount(), onTheGround);
    }

    useSkill(Paratroopers, 20, 28);
    watch(2.4, "paratroopers", 3);
    // Troops a and b are never dropped here, so the paratroopers, who get 2.4 seconds to arrive,
    // are the ones the three skills can reach.
    for (const int sn : std::initializer_list<int>{Medkit, Adrenaline, Shield}) useSkill(sn, 20, 28);
    watch(2, "boosts", 4);
    EXPECT_GE(countShown("ring", field()->groundLayer()), 6u);
    EXPECT_GE(countShown("bubble", field()->actorLayer()), 1u);
}

TEST_F(Sights, AimedSkillsAreSteeredAndThenReplayedFromOutside)
{
    planSkills();
    test::EventLog events({Event::AirBombAiming, Event::AirBombReleased, Event::AirBombOver, Event::ParticleShown, Event::ParticleAiming,
                           Event::ParticleShot, Event::ParticleAimReplayed, Event::ParticleOver});
    useSkill(AirStrike, 25, 27);
    // Nobody touches the screen in this time, so the bomb must also be released by itself.
    watch(4.5, "air_bomb", 6);
    EXPECT_EQ(events.take(), (std::vector<int>{Event::AirBombAiming, Event::AirBombReleased, Event::AirBombOver}));
    EXPECT_LT(actor("cannon")->getHp(), 1000000);

    useSkill(Particles, 25, 27);
    watch(1, "particles", 2);
    tapAt(onScreen(26, 32));
    watch(6, "particles", 4);
    std::vector<int> expected{Event::ParticleShown, Event::ParticleAiming};
    // Nine events in all: shown, aiming, six shots, over. The log must be empty after each take(),
    // since the bomb's three events are not expected again.
    expected.insert(expected.end(), 6, Event::ParticleShot);
    expected.push_back(Event::ParticleOver);
    EXPECT_EQ(events.take(), expected);
    expectSeen({"particle_aim", "skill_10000701_0", "skill_10000701_1"});

    finish();
    battle().playCacheReport();
    ASSERT_TRUE(until([] { return field() && !live(); }, 5));
    lookAt(26, 28);
    // Without this the frames of the live battle would satisfy the checks of the replay.
    seen.clear();
    watch(13, "replayed_skills", 13);
    expectSeen({"bomber", "skill_10000301", "effect_1_10_0", "skill_10000701_1"});
    // The assignment drops the old nine, leaving eight in a replay: aiming, six replayed aims,
    // over. The air strike is replayed too but must raise none of the logged events.
    expected.assign(6, Event::ParticleAimReplayed);
    expected.insert(expected.begin(), Event::ParticleAiming);
    expected.push_back(Event::ParticleOver);
    EXPECT_EQ(events.take(), expected);
}

} // namespace

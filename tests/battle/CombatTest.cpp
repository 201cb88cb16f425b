// Units and their weapons, with numbers worked out by hand. A troop that was just dropped stands still for two seconds.
#include "game/battle/trigger/FightUnitBuffData.h"
#include "game/config/ConfTriggerEffect.h"
#include "game/config/ConfWeapon.h"
#include "tests/battle/BattleTest.h"

using namespace varn;
using namespace test;
using Ints = std::vector<int>;
using Times = std::vector<float>;

namespace {

// Puts a headquarters at 50, 50 into each battle. The helpers reach past triggers and targeting:
// effects, hits and shots are handed over directly, so a test fixes the moment and the numbers
// itself and then reads hit points and recorded messages.
class Combat : public BattleTest {
protected:
    void SetUp() override
    {
        BattleTest::SetUp();
        building("hq", Headquarters, 50, 50);
    }
    // Puts the effect straight into the unit's buffs, with no trigger that must fire first. The
    // row is looked up at the time of the call, so it has to be in place by then.
    void give(const std::string& id, int effectSn)
    {
        unit(id).buffData->insertTriggerEffect(*rowOf<ConfTriggerEffect>(effectSn), battle.getTime());
    }
    // What it has left.
    int hit(const std::string& id, int damage, const std::string& by = {})
    {
        // A negative damage heals. Without an attacker's id there is nobody whose bonus could
        // count or to whom damage could be thrown back.
        unit(id).hurt(damage, DamageSource::Weapon, 0, by, Rifle, false);
        return hp(id);
    }
    // Fires the first weapon at once, without waiting for the two seconds in which a dropped troop
    // stands still.
    void shoot(const std::string& id, const std::string& target) { units().addAttack(unit(id), unit(target), unit(id).getWeapons()[0]); }
    Ints hps(std::initializer_list<const char*> ids)
    {
        Ints list;
        for (const char* id : ids) list.push_back(hp(id));
        return list;
    }
    template <class Message>
    Times timesOf(const std::string& id = {})
    {
        // Goes by the timestamp inside the message. An empty id takes the messages of all units.
        Times times;
        for (const Message& message : said<Message>(id)) times.push_back(message.timestamp());
        return times;
    }
};

TEST_F(Combat, RecordsTakeRangesWeaponsAndTypesFromRowsAndSkins)
{
    rows(R"(ConfActor = { { sn = 10, like = 1, minAttackRange = 100, maxAttackRange = 150 }, { sn = 11, like = 10, minAttackRange = 50 },
                          { sn = 12, like = 1, category = 12 } },
            ConfActorType = { { sn = 12, like = 1, armorType = 1008 } },
            ConfActorSkinLogicData = { { sn = 5, attackRange = 40, runSpeed = 20, damagePH = 5, aiTypeAtk = 9, weapon1 = -1 } },
            ConfBuilding = { { sn = 102, alt2Weapon1 = 1, alt2Weapon2 = 4 } })");
    // Builds the record alone, without a battle. The hpAddPer is a percentage on top of hp: 100
    // becomes 115.
    const auto actor = [](int sn) { return FightUnitData::create({.id = "a", .sn = sn, .hp = 100, .hpAddPer = 15}); };
    EXPECT_EQ(actor(10)->approachRange, 125);
    EXPECT_EQ(actor(11)->approachRange, 70);
    EXPECT_EQ(actor(12)->type, UnitType::ActorRequest);
    EXPECT_EQ(actor(Soldier)->maxHp, 115);
    EXPECT_TRUE(actor(Healer)->isDoctor);

    building("second", Tower, 10, 10).set_strengthenlevel(2);
    building("fourth", Tower, 40, 10).set_strengthenlevel(4);
    // The skin's damagePH of 5 is added to the rifle's 50, and its runSpeed and attackRange are
    // likewise raises, not new values. A weapon1 of -1 leaves the rifle in place, while aiTypeAtk
    // replaces what the row says.
    troop("t", Soldier).mutable_battleskin()->set_skinsn(5);
    begin();
    drop("t", 2, 2);
    EXPECT_EQ(std::pair(unit("second").data->primaryTargetMask, unit("second").getWeapons().size()), std::pair(87, size_t{2}));
    EXPECT_EQ(unit("fourth").getDamagePH(Cannon), 10); // the input's, not the row's
    const FightUnit& skinned = unit("t1");
    EXPECT_EQ(
        std::tuple(skinned.getRange(), skinned.getMaxRange(), skinned.getRealSpeed(), skinned.getDamagePH(Rifle), skinned.data->aiType),
        std::tuple(160.0f, 240.0f, 100.0f, 55.0f, 9));
}

TEST_F(Combat, VolleysKeepTheirRhythm)
{
    rows("ConfWeapon = { { sn = 1, attackSpeed = 2, bulletNumber = 3, attackInterval = 0.25, killEffectValue = 1 } }");
    // Polls a fresh weapon in steps of 0.125 seconds up to 4, so a time that falls between two
    // steps shows up at the following step.
    const auto shots = [](float rate, bool afterKill) {
        FUWeapon weapon(FUWeaponData(*rowOf<ConfWeapon>(Rifle), 0), nullptr);
        weapon.setSpeedRate(rate);
        Times times;
        for (float now = 0; now <= 4; now += 0.125f)
            if (weapon.fire(now, afterKill)) times.push_back(now);
        return times;
    };
    // A volley comes when its time is reached, the next shot only when its time has passed.
    EXPECT_EQ(shots(1, false), (Times{2, 2.375f, 2.75f, 4}));
    // A rate stretches the waits: at 2 the first volley moves from 2 to 4.
    EXPECT_EQ(shots(2, false), (Times{4}));
    // After a kill the wait for a volley is 1 second, here 1.5 with the rate. The pause between
    // shots is 0.25 * 1.5 = 0.375, which has passed at the fourth step, 0.5 later. The second
    // volley is counted from the first shot of the one before: 1.5 + 1.5 = 3.
    EXPECT_EQ(shots(1.5f, true), (Times{1.5f, 2, 2.5f, 3, 3.5f, 4}));
}

TEST_F(Combat, TheDamageOfAShotIsCutAtEveryStep)
{
    // The fractions are there to be cut: 33.9 counts as 33 and 30.9 percent as 30. The first
    // restraint has a level limit that d1 does not meet, so its 900 must not show up and the
    // second one applies.
    rows(R"(ConfWeapon = { { sn = 1, damagePH = 33.9, rangeDamagePH = 10.9, scatteringDamage = 7,
                             restraintActorCategory1 = 2, limitActorLevel1 = 2, restraintActorRatio1 = 900,
                             restraintActorCategory2 = 2, restraintActorRatio2 = 30.9, restraintBuildingType3 = 1, restraintBuildingRatio3 = -50 } },
            ConfTriggerEffect = { { sn = 1, triggerEffectType = 104, incOrDec = 1, value = 5000, duration = 9000 } })");
    defenders("d", "hq", Tank);
    input.MergeFrom(messageOf<msg::SCBattleInfo>(R"(battleType: 7 npcBattleInfo { npcTroops { id: "w"
        npcSoldiers { id: "a" sn: 1 hp: 100 atkAdd: 20 atkValueAdd: 10 allRate: 25 } } })"));
    begin();
    frame();
    // The percentages are added before they are used: atkAdd 20 and restraint 30 make 50, and 20 -
    // 50 makes -30. The atkValueAdd of 10 is not raised by them, but allRate raises the whole by a
    // quarter. 59 * 1.25 = 73.75 is cut to 73.
    const auto against = [&](const char* id) {
        const ShotDamage shot = FightUnitManager::damageCal(unit("a"), unit(id), Rifle);
        return Ints{shot.damage, shot.scatterDamage, shot.rangeDamage, shot.restraint};
    };
    // 50 percent more: (33 + 10 + 16) * 1.25, (7 + 10 + 3) * 1.25, (10 + 10 + 5) * 1.25
    EXPECT_EQ(against("d1"), (Ints{73, 25, 31, 30}));
    // 30 percent less: (33 + 10 - 9) * 1.25, (7 + 10 - 2) * 1.25, (10 + 10 - 3) * 1.25
    EXPECT_EQ(against("hq"), (Ints{42, 18, 21, -50}));
    // The buff comes before the first cut: 33.9 * 1.5 gives 50, 7 * 1.5 gives 10, 10.9 * 1.5 gives 16.
    give("a", 1);
    // The raised figure is also the base of the percentage: (50 + 10 + 25) * 1.25 = 106.25, cut to
    // 106.
    EXPECT_EQ(against("d1"), (Ints{106, 31, 42, 30}));
}

TEST_F(Combat, AHitPassesBonusReflectionDefenceAndShieldInThisOrder)
{
    rows(R"(ConfTriggerAttAddition = { { sn = 1, categoryList = "2" } },
            ConfTriggerEffect = { { sn = 1, triggerEffectType = 130, incOrDec = 1, value = 2500, param1 = 1, duration = 9000 },
                                  { sn = 2, like = 1, triggerEffectType = 112, value = 5000 },
                                  { sn = 3, like = 1, triggerEffectType = 108, value = 2500 },
                                  { sn = 4, like = 1, triggerEffectType = 116, incOrDec = -1, value = 5000 },
                                  { sn = 5, like = 1, triggerEffectType = 121 } })");
    defenders("d", "hq", Tank);
    troop("t", Tank);
    begin();
    drop("t", 2, 2);
    // Both tanks get the reflection, so damage that was thrown back would come back once more if a
    // reflection answered another.
    for (const int sn : {1, 2}) give("t1", sn);
    for (const int sn : {2, 3, 4}) give("d1", sn);
    unit("d1").buffData->addShield(60, true);

    // 103 * 1.25 = 128; half of it goes back, and not back again; 128 * 0.75 = 96, of which the shield takes 60.
    EXPECT_EQ(hit("d1", 103, "t1"), 964);
    // The half is taken before the defence: 128 / 2 = 64. After it, 96 / 2 = 48 would leave 952.
    EXPECT_EQ(hp("t1"), 936);
    EXPECT_EQ(said<msg::SCFightHpChg>("t1").at(0).ShortDebugString(),
              R"(timestamp: 0 id: "t1" hp: 936 maxHp: 1000 atkId: "d1" weapon: 0 isown: false damageSource: 4 srcParam: 112)");
    // What the shield took is no loss: 36 of 1000.
    EXPECT_DOUBLE_EQ(unit("d1").getLostHpPer(), 0.036);

    // Effect 4 halves healing: 10.5 is cut to 10, and the attacker's bonus has no part in it.
    EXPECT_EQ(hit("d1", -21, "t1"), 974);
    // This damage comes through whole, without the quarter that the defence took from the weapon's
    // hit: 974 - 100 = 874. Once effect 5 is on the unit, the same call takes nothing.
    unit("d1").hurt(100, DamageSource::Effect, 0, "", 0, true);
    EXPECT_EQ(hp("d1"), 874);
    give("d1", 5);
    unit("d1").hurt(100, DamageSource::Effect, 0, "", 0, true);
    EXPECT_EQ(hp("d1"), 874);
    // Even halved this is far more than is missing, and the hit points stop at the maximum.
    EXPECT_EQ(hit("d1", -9999), 1000);
}

TEST_F(Combat, RecoveryComesInStepsAndNothingRaisesTheDead)
{
    // With 1000 hit points a step is 200 and a recovery gives back 100.
    rows("ConfActor = { { sn = 2, recoveryTriggerPer = 20, damageRecovery = 10 } }");
    troop("t", Tank);
    begin();
    drop("t", 2, 2);
    EXPECT_EQ(hit("t1", 150), 850);
    // After the recovery the next step is counted from the new 890, not from 800: 890 - 200 = 690.
    EXPECT_EQ(hit("t1", 60), 890); // 790 is below 800; the next step lies at 690
    EXPECT_TRUE(said<msg::SCFightHpChg>().back().isown());
    EXPECT_EQ(hit("t1", 199), 691);
    // Reaching 690 exactly is enough: 691 - 1 + 100 = 790.
    EXPECT_EQ(hit("t1", 1), 790);
    EXPECT_EQ(said<msg::SCFightHurtRecovery>("t1").size(), 2u);
    // This hit passes the next step as well, but a unit at 0 gets no recovery.
    EXPECT_EQ(hit("t1", 790), 0);
    // Emptied so that the check below shows that healing the dead sends no message either.
    record.clear();
    EXPECT_EQ(hit("t1", -50), 0);
    EXPECT_TRUE(record.empty());
}

TEST_F(Combat, OnlyDamageBeyondTheLastHitPointIsAKillForTriggers)
{
    rows(R"(ConfTriggerCondition = { { sn = 1, type = 1004 } }, ConfTriggerTarget = { { sn = 1, type = 1 } },
            ConfTriggerEffect = { { sn = 1, triggerEffectType = 140, incOrDec = 1, value = 1 } },
            ConfTrigger = { { sn = 1, count = 9, probability = 10000, condition1 = 1, targetId = 1, triggerEffect1 = 1 } },
            ConfActor = { { sn = 2, triggerId1 = 1 } })");
    // Two soldiers of 100 hit points: one for the hit that is just enough, one for the hit with a
    // point to spare.
    defenders("d", "hq", Soldier, 2);
    troop("t", Tank);
    begin();
    drop("t", 2, 2);
    // The cases build on each other. 100 damage kills d1 without firing the trigger, and the
    // points stay at 10; 101 damage kills d2 and the trigger adds 1.
    for (const auto& [id, damage, points] : {std::tuple("d1", 100, 10), std::tuple("d2", 101, 11)}) {
        hit(id, damage, "t1");
        runFor(0.25f);
        EXPECT_EQ(battle.getBattleInfo().skillCommand, points);
    }
    // The count of kills includes both, also the one that the trigger did not see.
    EXPECT_EQ(said<msg::SCFightKillone>("t1").back().cnt(), 2);
}

TEST_F(Combat, ABulletArrivesAfterItsTimeWhereverItsTargetIs)
{
    rows(
        "ConfWeapon = { { sn = 1, bulletSpeed = 800, bulletTime = 0.01 }, { sn = 5, like = 1, bulletTime = 0.5 }, { sn = 6, like = 1, bulletSpeed = 0 },"
        "               { sn = 7, like = 1, attackMode = 3 } }, ConfActor = { { sn = 2, weapon1 = 5, weapon2 = 6 }, { sn = 4, weapon1 = 7 } }");
    // Enough hit points for the wall to outlast all four hits, so that each leaves a message.
    building("wall", Wall, 12, 2).set_hp(9999);
    troop("t", Soldier), troop("u", Tank), troop("g", Gunship);
    begin();
    for (const char* id : {"t", "u", "g"}) drop(id, 2, 2);
    // The four shots start in the same moment from the same tile, so the differences between the
    // arrivals come from the weapons' rows and modes.
    for (const char* id : {"t1", "u1", "g1"}) shoot(id, "wall");
    units().addAttack(unit("u1"), unit("wall"), unit("u1").getWeapons()[1]);
    // Ends before the two seconds of standing still are over, so no shot of the troops' own gets
    // among the times.
    runFor(1.5f);
    // A hit shows in the frame after its time has run out, hence the extra frame in each figure.
    EXPECT_EQ(timesOf<msg::SCFightHpChg>("wall"), (Times{kFrame, 0.25f + kFrame, 0.5f + kFrame, 1 + kFrame}));
}

TEST_F(Combat, SplashReachesFootprintsAndMayBeShared)
{
    for (const auto& [id, x] : {std::pair("a", 10), {"b", 12}, {"c", 14}}) building(id, Store, x, 10).set_hp(1000);
    rows(
        "ConfWeapon = { { sn = 1, attackMode = 2, damagePH = 100, maxDamageRadius = 81, aoeType = 1 }, { sn = 5, like = 1, rangeDamagePH = 31 },"
        "               { sn = 6, like = 1, maxDamageRadius = 80 } }, ConfActor = { { sn = 2, weapon1 = 5 }, { sn = 10, like = 1, weapon1 = 6 } }");
    troop("t", Soldier), troop("u", Tank), troop("v", 10);
    begin();
    // Each call uses a fresh troop, and a quarter of a second lets the shot land while the troop
    // still stands still. The damage adds up over the calls, since the buildings are not healed in
    // between.
    const auto fire = [&](const std::string& troopId) {
        drop(troopId, 2, 2);
        shoot(troopId + "1", "b");
        runFor(0.25f);
        return hps({"a", "b", "c"});
    };
    // The 100 are shared by three: 33 each, and 1 is lost in the cut.
    EXPECT_EQ(fire("t"), (Ints{967, 967, 967}));
    // With a rangeDamagePH the target takes the full 100 alone, and the others share the 31: 15
    // each.
    EXPECT_EQ(fire("u"), (Ints{952, 867, 952})); // a hit of its own, and the splash for the others
    EXPECT_EQ(fire("v"), (Ints{952, 767, 952})); // they are just 80 away
    // Negative damage is shared healing. The share is rounded down, -33.3 to -34, so each gains
    // one point more than a hit of 100 took.
    units().doRangeDamage(
        {.damage = -100, .fromAtker = true, .area = {unit("b").position(), 81, TargetMask::Buildings}, .aoeType = AoeType::Shared});
    EXPECT_EQ(hps({"a", "b", "c"}), (Ints{986, 801, 986}));
}

TEST_F(Combat, AnAircraftIsAlsoHitWhereItIsSeen)
{
    troop("g", Gunship);
    begin();
    drop("g", 20, 20);
    // Tests a circle of radius 1 around a point given in tiles of 80 units, small enough to tell
    // the places apart.
    const auto reaches = [&](float x, float y) {
        return !units().getRangeUnitMap(RangeSide::Attackers, {{x * 80, y * 80}, 1, TargetMask::Air}).empty();
    };
    EXPECT_TRUE(reaches(20.5f, 20.5f));
    // The second place lies 7 tiles off on each axis. The last check, between the two, shows that
    // these are two spots and not a strip.
    EXPECT_TRUE(reaches(13.5f, 27.5f));
    EXPECT_FALSE(reaches(17, 24));
}

TEST_F(Combat, ALaserPiercesItsLineAndScatterFallsAround)
{
    rows(R"(ConfWeapon = { { sn = 1, attackMode = 2, laserLength = 500, laserWidth = 20 },
                           { sn = 5, targetType = 2, attackMode = 4, damagePH = 1, bulletNumber = 1, maxDamageRadius = 10, scatteringNumber = 4,
                             scatteringMinRange = 300, scatteringMaxRange = 400, scatteringDamage = 9, specEffectType = 1, specEffectTargetType = 2,
                             effectRange = 10, persist = 1 } }, ConfActor = { { sn = 2, weapon1 = 5 } })");
    // The walls stand in the row of the shooter at 2, 2, apart from the one beside it. A laser of
    // 500 reaches the wall 6 tiles away, at 480, but not the one 7 tiles away, at 560.
    for (const auto& [id, x, y] :
         {std::tuple("before", 3, 2), {"aim", 5, 2}, {"behind", 8, 2}, {"beyond", 9, 2}, {"beside", 6, 3}, {"far", 10, 2}, {"past", 11, 2}})
        building(id, Wall, x, y);
    // Twelve tiles reach 480 to each side of the centre, so all four scattered shells, which fall
    // at most 400 away, land on the building and the loss can be told exactly.
    rows("ConfBuilding = { { sn = 101, width = 12, height = 12 } }");
    input.mutable_buildings(0)->mutable_pos()->set_x(30);
    input.mutable_buildings(0)->mutable_pos()->set_y(30);
    troop("t", Soldier), troop("u", Tank);
    begin();
    drop("t", 2, 2), drop("u", 2, 20);
    shoot("t1", "aim"), shoot("u1", "hq");
    runFor(0.75f);
    EXPECT_EQ(hps({"before", "aim", "behind", "beyond", "beside"}), (Ints{150, 150, 150, 200, 200}));
    EXPECT_EQ(hp("hq"), 1000 - 1 - 4 * 9);
    // The second shot in the record is the one at the headquarters, as the tank's order to fire
    // came second.
    const auto shot = said<msg::SCFightAtk>().at(1);
    // Between 300 and 400 is 350 give or take 50; the extra 0.1 allows for rounding.
    for (const msg::DVector2& point : shot.splash())
        EXPECT_NEAR(engine::Vec2(point.x(), point.y()).distance(unit("hq").position()), 350, 50.1);
    // Said once, although the building takes five hits.
    EXPECT_EQ(said<msg::SCFightImmobilize>("hq").size(), 1u);

    // This target lies beyond the laser's length. It is hit all the same, but the beam does not
    // grow to reach it: the wall before it stays whole.
    shoot("t1", "far");
    runFor(0.75f);
    EXPECT_EQ(hps({"behind", "beyond", "far", "past"}), (Ints{100, 200, 150, 200})) << "it is no longer than that";
}

TEST_F(Combat, ASecondWeaponShootsShellsDown)
{
    // Two things keep other shots out of the record: the tower has no range of its own and fires
    // only when told, and the tank neither moves nor locks on to targets.
    rows(R"(ConfWeapon = { { sn = 3, bulletHit = 1, bulletTime = 1.5 }, { sn = 5, like = 1, targetType = 8, maxAttackRange = 300 } },
            ConfActor = { { sn = 2, weapon2 = 5, runSpeed = 0, lockRange = 0 } }, ConfBuilding = { { sn = 102, maxAttackRange = 0 } })");
    building("tower", Tower, 10, 10);
    troop("t", Soldier), troop("u", Tank);
    begin();
    drop("u", 2, 2);
    runFor(2.5f); // its second weapon fires at 2.0625, 3.0625 ...
    // Dropped this late, the soldier stands still until 4.5, where the test ends, and adds no
    // shot.
    drop("t", 4, 2);
    // The shell is in the air from 2.5 to 4, and the tank's shot at 3.0625 falls into that time.
    shoot("tower", "t1");
    // Runs on beyond 4, when the shell would have landed; otherwise the soldier's full 100 would
    // prove nothing.
    runFor(2);
    const auto shots = said<msg::SCFightAtk>();
    ASSERT_EQ(shots.size(), 2u);
    // The second shot aims at the id of the first shot, not at a unit.
    EXPECT_EQ(std::tuple(shots[1].targetid(), shots[1].isbullethit(), shots[1].time()), std::tuple(shots[0].id(), 1, 0.16f));
    EXPECT_EQ(hp("t1"), 100);
}

TEST_F(Combat, AFlameTowerBurnsAllAroundToTheEndOfItsVolley)
{
    // The tanks have neither speed nor a weapon, so they stay where they burn and the tower stays
    // whole.
    rows(R"(ConfWeapon = { { sn = 3, bulletNumber = 2, attackSpeed = 4, maxDamageRadius = 300, dotInterval = 0.5, dotDuration = 1.25 } },
            ConfBuilding = { { sn = 102, buildingType1 = 38 } }, ConfActor = { { sn = 2, runSpeed = 0, weapon1 = 0 } })");
    building("flame", Tower, 10, 10, 20).set_dotdamage1(3);
    troop("t", Tank), troop("u", Tank);
    begin();
    drop("t", 8, 10), drop("u", 13, 10);
    // The next volley would come at 8, so the figures are those of one volley.
    runFor(7);
    // Two bursts; the fire of the first ticks twice, and the second lights none.
    EXPECT_EQ(hps({"t1", "u1"}), (Ints{954, 954}));
    EXPECT_EQ(timesOf<msg::SCBattleFlamed>("t1"), (Times{4}));
    EXPECT_EQ(timesOf<msg::SCBattleFlameBegin>(), (Times{4}));
    EXPECT_EQ(timesOf<msg::SCBattleFlameEnd>(), (Times{4.25f + kFrame}));
}

TEST_F(Combat, EachDiesAndExplodesOnce)
{
    // The soldier's blast reaches across the whole map but hits the other side only: the tank
    // loses no more than the mine takes.
    rows("ConfWeapon = { { sn = 5, targetType = 2, damagePH = 70, maxDamageRadius = 9999 } },"
         "ConfActor = { { sn = 1, deathDamage = 5, deathHurtDelay = 1.5 } }, ConfBuilding = { { sn = 104, deathHurtDelay = 1 } }");
    auto& mine = building("mine", Mine, 20, 20, 33);
    mine.set_atkadd(10), mine.set_atkvalueadd(4);
    troop("t", Soldier), troop("u", Tank);
    begin();
    // Killed before it has appeared, and a mine that is shot while it is stunned.
    drop("t", 2, 2);
    runFor(1);
    drop("u", 22, 20);
    units().makeFightUnitDead("t1");
    units().makeFightUnitDead("mine");
    // Stunning comes after the death here and must not hold the explosion back.
    unit("mine").startImmobilize(5, DamageSource::Weapon, 0);
    runFor(1.5f + kFrame);
    // At 2.5625 the soldier's blast, delayed by 1.5 from its death at 1, has not struck yet; a
    // quarter of a second later it has.
    EXPECT_EQ(hp("hq"), 1000);
    runFor(0.25f);
    // The mine's 33 are raised by the flat 4 and by 10 percent of 33, cut to 3.
    EXPECT_EQ(hps({"hq", "u1"}), (Ints{930, 1000 - (33 + 4 + 3)}));
    EXPECT_EQ(said<msg::SCFightDie>().size(), 2u);
    EXPECT_EQ(units().getFightUnitById("t1"), nullptr);
}

TEST_F(Combat, ACarrierSendsItsWavesUntilOneOfItsPlanesFalls)
{
    rows("ConfAircraftCarriers = { { sn = 1, num = 4, planBatchNum = '2,3', lastPlanNum = 9 } }");
    // A stage and a battle type of their own, since a carrier is a ship.
    input.set_stageid(kCoast), input.set_battletype(BattleType::Sea);
    building("target", Store, 20, 26).set_hp(99999);
    troop("c", Carrier);
    begin();
    drop("c", 20, 15);
    const auto added = said<msg::SCFightUnitAdd>().back().fightunit();
    // The carrier comes first, then its four planes, with indices from 0 to 3.
    ASSERT_EQ(added.size(), 5);
    EXPECT_EQ(std::tuple(added[4].type(), added[4].index(), added[4].groupid(), added[4].parentid(), added[4].troopid()),
              std::tuple(12, 3, -99, "c1", "c1"));
    EXPECT_TRUE(added[4].id().starts_with("new") && added[4].id().size() == 7);

    // One round trip: first a plane must be away, then all must be back. The record is emptied
    // first so that the counts belong to this wave, in which each plane fires twice and lands
    // again.
    const auto wave = [&] {
        record.clear();
        EXPECT_TRUE(until([&] { return !unit("c1").isPlaneFull(); }, 5));
        EXPECT_TRUE(until([&] { return unit("c1").isPlaneFull(); }, 30));
        EXPECT_EQ(said<msg::SCPlaneLanding>().size(), said<msg::SCPlaneTakeOff>().size());
        EXPECT_EQ(said<msg::SCFightAtk>().size(), 2 * said<msg::SCPlaneTakeOff>().size());
        return said<msg::SCPlaneTakeOff>().size();
    };
    EXPECT_EQ(wave(), 2u);
    // The second plane of a wave starts one tile, 80 units, from the carrier's middle.
    EXPECT_EQ(said<msg::SCPlaneTakeOff>()[1].pos().y(), unit("c1").position().y + 80);
    EXPECT_EQ(wave(), 3u);
    // The loss falls between two waves, with all planes on deck. No further wave starts, and the
    // carrier counts as full without the lost plane.
    unit(added[1].id()).die();
    record.clear();
    runFor(10);
    EXPECT_TRUE(said<msg::SCPlaneTakeOff>().empty());
    EXPECT_TRUE(unit("c1").isPlaneFull()) << "it waits for nobody";
    // 2 and 3 flights with two shots of 50 each.
    EXPECT_EQ(hp("target"), 99999 - 10 * 50);

    units().makeFightUnitDead("c1");
    runFor(1);
    // The headquarters and the target are left: the planes go down with their carrier.
    EXPECT_EQ(units().getAllUnits().size(), 2u);
}

TEST_F(Combat, ASuperWeaponIsTheSumOfItsRowsAndUsesItsSkillOnce)
{
    // Actor, super weapon, star, skin and ex rows each add a part. The second ex is of type 2,
    // which the skin's exBattleList does not name, so its 6 hit points must not count.
    rows(R"(ConfActorType = { { sn = 9, like = 1, armorType = 1002 } },
            ConfActor = { { sn = 9, like = 2, category = 9, weapon2 = 2, weapon3 = 3, weapon4 = 4 } },
            ConfSuperWeapon = { { sn = 1, actorSn = 9, hp = 200, damagePH1 = 10, damagePH3 = 100, rangeDamagePH1 = 20, damage1 = 5 } },
            ConfSuperWeaponStar = { { sn = 2, hitpointsAdd = 30, hitpointsAddPer = 1000, damageAddPer = 2000, damagePH1 = 7, duration = 2000 } },
            ConfSuperWeaponSkinData = { { sn = 3, skinId = 1, hp = 60, weapon1 = -1, weapon2 = 0, weapon3 = -1, attackRange = 150, runSpeed = 5 } },
            ConfSuperWeaponSkin = { { sn = 1, exBattleList = "1" } },
            ConfSuperWeaponEx = { { sn = 1, type = 1, hp = 6, damagePH1 = 2, rangeDamagePH1 = 999, attackRange = 50 }, { sn = 2, like = 1, type = 2 } },
            ConfSuperWeaponExStar = { { sn = 1, hp = 4, damagePH1 = 1, runSpeed = 15 } })");
    const std::string common =
        "sn: 1 star: 2 skinSn: 3 hpAddPer: 5 atkAdd: 10 atkValueAdd: 30 exList { sn: 1 star: 1 } exList { sn: 2 star: 1 }";
    readText(common + " battleId: 'own' pos { x: 99 }", *input.mutable_atksuperweapon());
    readText(common + " battleId: 'foe' hp: 77 pos { x: 40 y: 50 }", *input.mutable_defsuperweapon());
    begin();
    // Refused, because the headquarters stands there. Of the two calls that follow, the second is
    // refused since the weapon is already on the field.
    battle.CSSuperWeaponAdd(50, 50);
    EXPECT_TRUE(said<msg::SCSuperWeaponAdd>().empty());
    battle.CSSuperWeaponAdd(2, 2);
    battle.CSSuperWeaponAdd(3, 3);
    EXPECT_EQ(said<msg::SCSuperWeaponAdd>("own").size(), 1u);

    FightUnit& own = unit("own");
    // The percentage joins hpAddPer 5 and the star's 1000, which is 10 percent. The foe's stated
    // hp of 77 is taken as it is.
    EXPECT_EQ(hps({"own", "foe"}), (Ints{1495, 77})); // (60 + 200 + 1000 + 30 + 10) * 1.15
    EXPECT_EQ(std::tuple(own.data->type, own.getRealSpeed(), own.getMaxRange(), own.getWeapons().size()),
              std::tuple(1002, 100.0f, 400.0f, size_t{1}));
    EXPECT_EQ(std::pair(own.getSight(), unit("foe").getSight()), std::pair(400.0f, 600.0f));
    EXPECT_EQ(own.getDamage(Rifle), 6);                                             // 5 * 1.2
    // The ex gives 2 and its star 1. The factor is atkAdd 10 and damageAddPer 20 percent together.
    EXPECT_EQ(FightUnitManager::damageCal(own, unit("hq"), Rifle).damage, 130);     // (50 + 30 + 10 + 7 + 3) * 1.3
    // The ex row's rangeDamagePH1 of 999 is left out on purpose of the figure: that field of an ex
    // does not count.
    EXPECT_EQ(FightUnitManager::damageCal(own, unit("hq"), Rifle).rangeDamage, 65); // (30 + 20) * 1.3

    // Slows the weapon, so that the last check on firing can show that the skill's end has cleared
    // it.
    own.addAttackSpeedUp(1, 1);
    // Ignored, as the headquarters is no super weapon: a single start is recorded.
    battle.CSSuperWeaponSkillStart("hq");
    battle.CSSuperWeaponSkillStart("own");
    // While the skill lasts the cannon takes over: (50 + 30 + 100) * 1.3 = 234.
    EXPECT_EQ(std::tuple(own.getDamagePH(Cannon), own.getMaxRange(), own.data->primaryTargetMask), std::tuple(234.0f, 600.0f, 85));
    runFor(3);
    // By now the skill has ended, so the refusal is due to its having been used, not to its still
    // running.
    battle.CSSuperWeaponSkillStart("own");
    EXPECT_EQ(timesOf<msg::SCSuperWeaponSkillStart>(), (Times{0}));
    EXPECT_EQ(timesOf<msg::SCSuperWeaponSkillEnd>(), (Times{2 + kFrame}));
    EXPECT_EQ(own.getMaxRange(), 400);
    // Works on a copy, which leaves the unit's own weapon untouched. Two shots one second apart
    // would not both come if the slowing had stayed.
    FUWeapon weapon = own.getWeapons()[0];
    EXPECT_TRUE(weapon.fire(100, false) && weapon.fire(101, false)) << "nothing slows it any more";

    battle.sendBattleEndMesage(0);
    sent();
    EXPECT_EQ(lastRequest<msg::CSBattleResult>().atksuperweapon().ShortDebugString(), R"(id: "own" maxHp: 1495 hp: 1495)");
}

} // namespace

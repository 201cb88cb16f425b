// A battle from its beginning to its result: the clock, the end rules, what the game server is told.
#include "game/net/handlers/MessageEvents.h"
#include "tests/battle/BattleTest.h"

using namespace varn;
using namespace test;
using Ids = std::vector<int>;

namespace {

// Runs whole battles through the server and checks both ends of it. A test fills input with
// buildings and troops, calls begin, moves time on with frame, runFor or until, and reads with
// said, sent or takeIds what the client and the game server were told. Since input outlives a
// battle, several tests change it and begin again, and the later battle then still has the earlier
// entries.
class ServerLife : public BattleTest {
protected:
    // Percent and stars, a frame later.
    std::pair<int, int> destroy(const std::string& id)
    {
        // Kills without a shot, so the tests can choose the order of the fallen.
        units().makeFightUnitDead(id);
        frame();
        // The newest message counts, as earlier kills have left theirs in the record.
        const auto data = said<msg::SCBattleRealTimeData>().back();
        return {data.percent(), data.stars()};
    }
    msg::CSBattleResult result(int code = 0)
    {
        battle.sendBattleEndMesage(code);
        // Exactly one request must be waiting, so a result sent twice, or anything else sent
        // before it, fails here.
        EXPECT_EQ(sent(), Ids{MsgId::CSBattleResult});
        return lastRequest<msg::CSBattleResult>();
    }
    void smallBattle()
    {
        // The hall stands at 28, 28 and the tower to its right; the wall at 24, 29 lies to the
        // left, between them and a troop dropped at 20, 29.
        building("hq", Headquarters, 28, 28);
        building("tower", Tower, 33, 28);
        building("wall", Wall, 24, 29);
        troop("t", Soldier, 3);
    }
    bool logs(const std::string& piece) const
    {
        return std::ranges::any_of(log, [&](const std::string& line) { return line.find(piece) != std::string::npos; });
    }
};

TEST_F(ServerLife, ThreeSoldiersRazeABase)
{
    smallBattle();
    input.mutable_defencer()->set_unionname("Wolves");
    ASSERT_TRUE(begin());
    const auto opening = said<msg::SCFightBegin>("77").at(0);
    EXPECT_EQ(opening.headquarterslv(), 1);
    EXPECT_EQ(opening.defencer().unionname(), "Wolves");
    EXPECT_FALSE(opening.attacker().has_unionname());
    // The units are listed in the order of the input, so index 1 is the tower.
    const msg::DFightUnit tower = said<msg::SCFightUnitAdd>().at(0).fightunit(1);
    // The tower's corner is cell 33, 28. Its position lies one cell further in, at 34 * 80 = 2720
    // and 29 * 80 = 2320.
    EXPECT_EQ(std::tuple(tower.type(), tower.pos().x(), tower.pos().y(), tower.weapon1(), tower.weapon2()),
              std::tuple(3, 34 * 80.0f, 29 * 80.0f, +Cannon, 0));
    EXPECT_EQ(takeIds(), (Ids{MsgId::SCBattleInfo, MsgId::SCFightBegin, MsgId::SCFightUnitAdd, MsgId::SCUnlockBeach}));
    // A battle is already running, so a second begin has to be refused.
    EXPECT_FALSE(battle.begin(BattleInfo(input), input));

    drop("t", 20, 29);
    ASSERT_TRUE(until([&] { return field.ended(); }, 60));
    EXPECT_EQ(said<msg::SCBattleRealTimeData>().back().stars(), 3);
    // The last building ends the battle by its fall, yet its death must still be told, and once
    // only.
    for (const char* building : {"hq", "tower"}) EXPECT_EQ(said<msg::SCFightDie>(building).size(), 1u) << "also the last to fall";
    EXPECT_EQ(said<msg::SCFightKillone>().size(), said<msg::SCFightDie>().size());
    // The check data goes out before the end message, which has to be the very last one.
    EXPECT_EQ(record.at(record.size() - 2).id, MsgId::SCUnitCheckData);
    EXPECT_EQ(record.back().id, MsgId::SCFightEnd);
    // The end alone sends nothing to the game server; the result goes out when it is asked for.
    EXPECT_TRUE(sent().empty());

    frame();
    EXPECT_TRUE(units().getAllUnits().empty());
    // The units are gone by now, so what the request says about them must have been kept
    // elsewhere.
    const auto request = result();
    EXPECT_EQ(request.battleid(), 77);
    EXPECT_EQ(request.soldiers_size(), 3);
    ASSERT_EQ(request.buidlings_size(), 2); // no wall
    EXPECT_EQ(request.buidlings(0).hp() + request.buidlings(1).hp(), 0);
    EXPECT_FALSE(request.has_atksuperweapon());
}

TEST_F(ServerLife, TheClockFollowsSpeedAndPauseAndLongFramesDoNotCount)
{
    smallBattle();
    begin();
    frame(10);
    field.speed = 2;
    frame(0.25f);
    // The long frame gives 10, and 0.25 at double speed gives 0.5.
    EXPECT_EQ(battle.getTime(), 10.5f);

    battle.CSBattlePause(3);
    // Three seconds at speed 2 would make 6 if the speed counted, but the pause still holds: it
    // runs on plain time. The next frame ends it and does not move the clock either.
    for (int second = 0; second < 3; ++second) frame(1);
    EXPECT_TRUE(field.held);
    EXPECT_FALSE(processes.getProcessDict(1).running);
    frame(0.5f);
    EXPECT_FALSE(field.held);
    EXPECT_TRUE(processes.getProcessDict(1).running);
    EXPECT_EQ(battle.getTime(), 10.5f);

    frame(0.00035f);
    battle.end(1);
    // The battle has ended with tag 1 already, so this second end must neither repeat the message
    // nor change the tag.
    battle.CSFightEnd();
    ASSERT_EQ(said<msg::SCFightEnd>().size(), 1u);
    EXPECT_EQ(said<msg::SCFightEnd>()[0].rettag(), 1);
    // In milliseconds: 0.25 at double speed makes 500. The frame of 10 is too long to count, the
    // pause does not count, and the last frame, 0.00035 * 2 = 0.7 ms, is lost in the rounding.
    EXPECT_EQ(result(1).actualbattleelapse(), 500);

    battle.CSBattlePause(3);
    frame();
    // Removed in the middle of a pause. The hold has to go with the battle, because nothing would
    // be left to release the field and the process afterwards.
    battle.remove();
    EXPECT_EQ(FightServer::Instance(), nullptr);
    EXPECT_FALSE(field.held);
    EXPECT_TRUE(processes.getProcessDict(1).running);
}

TEST_F(ServerLife, PercentCountsTheFallenByTheirSizeAndStarsFollow)
{
    // The sizes add up to 1000: 100 + 100 + 299 + 1 + 500. The ruin with 0 adds nothing and does
    // not keep the battle from ending.
    building("a", Store, 10, 10).set_hp(100);
    building("b", Store, 14, 10).set_hp(100);
    building("hq", Headquarters, 18, 10).set_hp(299);
    building("c", Store, 22, 10).set_hp(1);
    building("d", Store, 26, 10).set_hp(500);
    building("ruin", Store, 30, 10).set_hp(0);
    troop("t", Soldier);
    begin();
    // Leaves d with one hit point. The percentages below take no notice, as a building counts with
    // its full size and only once it has fallen.
    unit("d").hurt(499, DamageSource::Skill, 0, "", 0, false);
    EXPECT_EQ(destroy("a"), std::pair(10, 0));
    EXPECT_EQ(destroy("b"), std::pair(20, 0));
    // 499 of 1000 is 49.9 percent, which is rounded down; the star is for the headquarters. The
    // single point of c then makes it 50 and brings the second star.
    EXPECT_EQ(destroy("hq"), std::pair(49, 1));
    EXPECT_EQ(destroy("c"), std::pair(50, 2));
    EXPECT_FALSE(field.ended());
    EXPECT_EQ(destroy("d"), std::pair(100, 3));
    EXPECT_TRUE(field.ended());
}

TEST_F(ServerLife, ALostAttackEndsWhenNobodyIsLeftToCome)
{
    smallBattle();
    troop("u", Tank);
    input.set_durtime(20);
    begin();
    drop("t", 2, 2);
    for (const char* id : {"t1", "t2", "t3"}) destroy(id);
    // The first troop is dead, but the tank has not landed yet and could still win.
    EXPECT_FALSE(field.ended());
    drop("u", 2, 2);
    destroy("u1");
    EXPECT_TRUE(field.ended());

    // Or when time is up, also with nothing to destroy.
    input.clear_buildings();
    begin();
    // Exactly 20 is still within the time; the frame after it is the first beyond the limit.
    runFor(20);
    EXPECT_FALSE(field.ended());
    frame();
    EXPECT_TRUE(field.ended());
    // With no buildings the total is 0, and the share must come out as 0 all the same.
    EXPECT_EQ(said<msg::SCBattleRealTimeData>().back().percent(), 0);
}

TEST_F(ServerLife, OnLandARetreatEndsWhenTheLastIsHomeAtSeaAtOnce)
{
    smallBattle();
    begin();
    drop("t", 5, 29);
    runFor(8);
    battle.CSFightRetreat();
    const msg::DRetreatTroop home = said<msg::SCFightRetreat>().at(0).troops().at(0);
    // Home is the middle of the cell where the troop landed: 5.5 * 80 = 440 and 29.5 * 80 = 2360.
    EXPECT_EQ(std::tuple(home.id(), home.bornx(), home.borny()), std::tuple("t", 440.0f, 2360.0f));
    runFor(3);
    EXPECT_FALSE(field.ended());
    ASSERT_TRUE(until([&] { return field.ended(); }, 10));
    frame();
    // One message for each of the three soldiers, but one for the troop as a whole.
    EXPECT_EQ(said<msg::SCFightUnitRetreat>().size(), 3u);
    EXPECT_EQ(said<msg::SCTroopRetreated>("t").size(), 1u);

    input.set_battletype(BattleType::Sea);
    begin();
    battle.CSFightRetreat();
    frame();
    EXPECT_TRUE(field.ended());
}

TEST_F(ServerLife, AFallenBuildingGivesLootPointsAndGround)
{
    smallBattle();
    auto& store = building("store", Store, 5, 5);
    store.MergeFrom(messageOf<msg::DBattleBuilding>("destroyPoint: 5 resources { type: 3 count: 70 } resources { type: 118 count: 9 }"));
    input.mutable_buildings(0)->MergeFrom(messageOf<msg::DBattleBuilding>("resources { type: 3 count: 30 }"));
    begin();
    // Cell 4, 4 touches the corner of the store at 5, 5, and a standing building keeps its
    // surroundings closed to landings.
    EXPECT_FALSE(battle.getCastArea(4, 4) & AreaBit::Ground);
    units().makeFightUnitDead("store");
    // Forgets what the kill itself has said, so the ids below are those of die() alone.
    record.clear();
    unit("store").die();
    const auto loot = said<msg::SCBattleResGet>().at(0).resinfos();
    // The 70 of the store are taken, and the 30 still lying in the headquarters are left. The
    // other type, 118, is handed out as 9 but stays out of both sums.
    EXPECT_EQ(std::tuple(loot[0].getcount(), loot[0].totalget(), loot[0].leftcount()), std::tuple(70, 70, 30));
    EXPECT_EQ(std::tuple(loot[1].getcount(), loot[1].totalget(), loot[1].leftcount()), std::tuple(9, 0, 0));
    EXPECT_EQ(takeIds(), (Ids{MsgId::SCBattleResGet, MsgId::SCBattleSkillCommandChanged, MsgId::SCFightDie}));
    // Both cells must have the bit, as the three values are joined with &. Two cells to the right
    // of the corner, at 7, 6, the ground stays closed.
    EXPECT_TRUE(battle.getCastArea(4, 4) & battle.getCastArea(6, 6) & AreaBit::Ground);
    EXPECT_FALSE(battle.getCastArea(7, 6) & AreaBit::Ground);

    // The store's 5 points have made 15. Of the 20 asked for, only these 15 can be taken, so the
    // request reports -15.
    battle.doTriggerEffectCommandChange("tower", 8, 9, -20, false);
    const auto request = result();
    ASSERT_EQ(request.commands_size(), 1);
    EXPECT_EQ(request.commands(0).ShortDebugString(), R"(building: "store" skill: 0 useCount: 0 change: 5 left: 15)");
    EXPECT_EQ(request.triggercommands().at(0).ShortDebugString(),
              R"(id: "tower" effects { triggerSn: 8 values { effectSn: 9 value: -15 } })");
}

TEST_F(ServerLife, CheckDataCountsHitPointsAndEqualShots)
{
    EXPECT_EQ(FightUnitBulletCheckData::getHash({}), 1060u);
    EXPECT_EQ(FightUnitBulletCheckData::getHash({-1, 0, INT32_MAX}), 1060u - 2 - 5 + 0x80000000u);
    rows("ConfActorType = { { sn = 1, checkHp = 1, checkBullet = 1 } }, ConfWeapon = { { sn = 1, maxDamageRadius = 7 } }");
    smallBattle();
    input.mutable_atksoldiers(0)->mutable_soldiers(0)->set_atkadd(20);
    const auto play = [&] {
        begin();
        drop("t", 2, 2);
        // Three shots that are alike in all their numbers end up as one entry with a fireCount of
        // 3.
        for (int i = 0; i < 3; ++i) units().addAttack(unit("t1"), unit("hq"), unit("t1").getWeapons()[0]);
        // From 100 hit points: 85 leaves 15, the healing makes 20, and of the last 30 only 20 can
        // be taken. That gives 85 + 20 = 105 lost, 5 gained and 10 over.
        for (const int damage : {85, -5, 30}) unit("t1").hurt(damage, DamageSource::OverTime, 0, "", 0, false);
        battle.CSFightEnd();
        return said<msg::SCUnitCheckData>();
    };
    const auto checks = play().at(0).checkdatas();
    ASSERT_EQ(checks.size(), 3);
    EXPECT_EQ(checks[0].hpdata().ShortDebugString(), "subHp: 105 addHp: 5 overHp: 10");
    ASSERT_EQ(checks[0].bulletdatas_size(), 1);
    // The 20 percent set on the soldier appear as serverAddPer and turn the base damage of 50 into
    // 60.
    EXPECT_EQ(
        checks[0].bulletdatas(0).ShortDebugString(),
        "baseDmg: 50 baseSctDmg: 0 baseRangeDmg: 0 baseAtkRange: 200 baseSctRange: 0 baseSctNum: 0 baseAoeRange: 200 skinDmg: 0 skinSctDmg: 0 "
        "skinRangeDmg: 0 skinAtkRange: 0 skinSctRange: 0 skinSctNum: 0 skinAoeRange: 0 serverAddNum: 0 serverAddPer: 20 allRage: 0 "
        "heroAdd: 10000 triggerAd: 10000 allMul: 10000 restrainRate: 0 weaponSn: 1 damage: 60 scatteringDmg: 0 rangeDmg: 60 fireCount: 3");

    settings.setSwitch("bCheckHp", "false");
    // The switch removes just the hit point part, while the entry of the unit stays. Without
    // savecheckdata the whole message is missing.
    EXPECT_FALSE(play().at(0).checkdatas(0).has_hpdata());
    input.set_savecheckdata(false);
    EXPECT_TRUE(play().empty());
}

TEST_F(ServerLife, WavesLandOneAFrameAndTheDefenceEndsWhenAllAreBeaten)
{
    smallBattle();
    input.clear_atksoldiers();
    input.MergeFrom(messageOf<msg::SCBattleInfo>(R"(battleType: 7 npcBattleInfo {
        npcTroops { id: "w" waveId: 4 attackTime: 2 attackDirection: 1 npcSoldiers { id: "a" sn: 1 hp: 1000 allRate: 15 } }
        npcTroops { id: "x" waveId: 4 attackTime: 2 attackDirection: 5 npcSoldiers { id: "b" sn: 4 hp: 100 } } })"));
    begin();
    // Stops one frame before the attack time of 2 to show that the wave is not early.
    runFor(2 - kFrame);
    EXPECT_TRUE(said<msg::SCNpcTroopAdd>().empty());
    frame();
    ASSERT_EQ(said<msg::SCNpcTroopAdd>().size(), 1u);
    // An allRate of 15 is percent: 1000 becomes 1150.
    EXPECT_EQ(hp("a"), 1150);
    EXPECT_LE(said<msg::SCNpcTroopAdd>()[0].xpos(), 200);
    EXPECT_EQ(unit("a").data->bornX, static_cast<float>(said<msg::SCNpcTroopAdd>()[0].xpos()));
    // The frame inside destroy also lands the second troop of the wave, so somebody is left to
    // fight and the battle goes on.
    EXPECT_EQ(destroy("a"), std::pair(0, 3));
    EXPECT_TRUE(said<msg::SCNpcTroopAdd>().at(1).isairunit());
    EXPECT_FALSE(field.ended());
    destroy("b");
    EXPECT_TRUE(field.ended());

    // It is lost with the headquarters; the sums are beyond 32 bits.
    input.mutable_buildings(0)->set_hp(300000000);
    input.mutable_buildings(1)->set_hp(700000000);
    begin();
    // Brings the headquarters down to one hit point, which must not shrink its share: 300 of 1000
    // million is still 30 percent. On the way to it, 300 million times 100 does not fit into 32
    // bits.
    unit("hq").chgHp(-299999999);
    EXPECT_EQ(destroy("hq"), std::pair(30, 3));
    EXPECT_TRUE(field.ended());
}

TEST_F(ServerLife, TheBossTakesOnlyWeaponHitsAndItsGunsShoot)
{
    // Not those of its building.
    rows("ConfBossAllocation = { { sn = 1, buildingSn = 105, buildingClass = 1, buildingType1 = 1, width = 3, height = 3 } }");
    troop("t", Tank, 2);
    input.MergeFrom(messageOf<msg::SCBattleInfo>(R"(battleType: 8 bossBattleInfo { bossunit { id: "boss" sn: 1 hp: 400 pos { x: 20 y: 20 }
        weapones { sn: 102 hp: 1 damagePH1: 7 pos { x: 1.5 y: 0 } } weapones { sn: 102 hp: 1 pos { x: 0 y: 1 } } } })"));
    begin();
    const msg::DFightUnit gun = said<msg::SCBossFightUnitAdd>().at(0).weaponsunits().at(0);
    EXPECT_EQ(std::tuple(gun.type(), gun.xgrid(), gun.pos().x()), std::tuple(202, 21, 22.5f * 80));
    // A kill that is not a weapon hit has to leave the boss as it was.
    units().makeFightUnitDead("boss");
    EXPECT_EQ(hp("boss"), 400);
    const std::string other = said<msg::SCBossFightUnitAdd>()[0].weaponsunits(1).id();
    unit(other).hurt(1, DamageSource::Weapon, 0, "", 0, false);
    runFor(1);
    EXPECT_FALSE(units().getFightUnitById(other));
    // The gun that fell stood on this cell too, so its removal must not free what the boss still
    // occupies.
    EXPECT_EQ(world().getPlaceData(20, 21), CellBit::Building) << "the boss still stands there";
    drop("t", 15, 21);
    ASSERT_TRUE(until([&] { return field.ended(); }, 30));
    EXPECT_EQ(result().buidlings().at(0).ShortDebugString(), R"(id: "boss" hp: 0)");
    // The 7 is damagePH1 from the input, so the shot proves that the gun uses its own value.
    EXPECT_TRUE(
        std::ranges::any_of(said<msg::SCFightAtk>(), [&](const auto& shot) { return shot.atkid() == gun.id() && shot.dmg() == 7; }));
    EXPECT_EQ(said<msg::SCBattleRealTimeData>().back().stars(), 3);
}

TEST_F(ServerLife, TheBeachOpensWithItsLastGuard)
{
    rows(
        "ConfBuilding = { { sn = 110, like = 105, buildingType1 = 78 } }, ConfActorType = { { sn = 1, droopAreaValue = 16, areaValue = 18 } }");
    input.set_stageid(kCoast);
    input.set_battletype(BattleType::Sea);
    building("hq", Headquarters, 28, 40);
    building("a", 110, 10, 26);
    building("b", 110, 20, 26);
    troop("t", Soldier);
    begin();
    for (const char* guard : {"a", "b"}) {
        battle.CSTroopAdd("t", 5, 21);
        // Refused twice: first with both guards standing, then with the first one down and the
        // second still there.
        EXPECT_FALSE(said<msg::SCTroopAdd>().back().success());
        destroy(guard);
        runFor(1);
    }
    battle.CSTroopAdd("t", 5, 21);
    EXPECT_TRUE(said<msg::SCTroopAdd>().back().success());
    // Told once, although two guards have fallen.
    EXPECT_EQ(said<msg::SCUnlockBeach>().size(), 1u);

    for (auto& building : *input.mutable_buildings())
        if (building.sn() == 110) building.set_hp(0);
    begin();
    EXPECT_FALSE(world().isLockBeach()) << "nobody guards it";
}

// At every single message of a battle, for a start.
TEST_F(ServerLife, AHandlerMayRemoveTheBattleAndBeginTheNext)
{
    smallBattle();
    // Few hit points keep the battle short, which matters because it is replayed about once for
    // each message in it.
    input.mutable_buildings(0)->set_hp(200);
    input.mutable_buildings(1)->set_hp(100);
    const auto play = [&] {
        drop("t", 25, 29);
        // Also ends the wait after a handler has begun a new battle, since t1 has not landed in
        // that one.
        until([&] { return battle.getState() != FightServer::State::Running || !units().getFightUnitById("t1"); });
    };
    begin();
    // What a clean start says, kept as the measure for the battles begun inside a handler.
    const std::vector<Said> fresh = record;
    play();
    const std::vector<int> all = takeIds();
    const std::set<int> kinds(all.begin(), all.end());

    // In round at, the battle is removed at its message number at. The step raises at and refills
    // the countdown together, and the last message is left out.
    for (int countdown = 1, at = 1; at < std::ssize(all) - 1; countdown = ++at) {
        // Odd rounds begin the next battle inside the handler, even rounds leave none.
        const bool again = at % 2;
        const EventLog remover({kinds.begin(), kinds.end()}, [&](int, const EventArgs&) {
            // Once past zero the countdown goes on below it, so the messages of the new battle do
            // not trigger another removal.
            if (--countdown != 0) return;
            battle.remove();
            EXPECT_EQ(FightServer::Instance(), nullptr);
            record.clear();
            if (again) begin();
        });
        begin();
        // The removal may already have come during begin, and then there is nothing to play.
        if (countdown > 0) play();
        ASSERT_EQ(countdown > 0, false) << at;
        // The record was emptied at the removal, so a message the old battle sent after it would
        // show up here.
        ASSERT_EQ(record, again ? fresh : std::vector<Said>()) << at;
    }
}

TEST_F(ServerLife, BadEntriesAreLeftOutAndTheRestIsFought)
{
    input.set_stageid(99);
    EXPECT_FALSE(begin());
    EXPECT_EQ(FightServer::Instance(), nullptr);
    EXPECT_TRUE(logs("cannot begin"));
    // With no battle running, these calls must do nothing and say nothing.
    battle.CSTroopAdd("t", 1, 1);
    battle.CSFightRetreat();
    battle.sendBattleEndMesage(0);
    EXPECT_TRUE(record.empty());

    input.set_stageid(kLand);
    smallBattle();
    // The id is taken already. The first entry keeps it, as the check of its sn below shows.
    building("hq", Store, 5, 5);
    building("outside", Store, 58, 5);
    building("unknown", 999, 5, 5);
    building("no scenery", Store, 8, 8).set_subtype(BuildingSubtype::SceneObject);
    building("over the edge", Store, 57, 57);
    building("ruin", Flag, 40, 40).set_hp(0);
    defenders("guard", "ruin", Soldier).mutable_soldiers(0)->set_hp(1);
    defenders("homeless", "nowhere", Soldier);
    troop("ghost", 999);
    // Hit points and attack bonuses at the upper limit of an int, which any further sum would
    // overflow.
    readText("id: 'giant' sn: 2 hp: 2147483647 atkAdd: 2147483647 atkValueAdd: 2147483647", *input.mutable_atksoldiers(0)->add_soldiers());
    input.mutable_buildings(1)->set_damageph1(std::numeric_limits<float>::quiet_NaN());
    input.add_blockarea(-5);
    input.add_airarea(1 << 30);
    ASSERT_TRUE(begin());
    // Being left out means both: the log names the entry and no record exists for it.
    for (const char* id : {"outside", "unknown", "no scenery", "homeless", "ghost1"}) EXPECT_TRUE(logs(id) && !world().getRecord(id)) << id;
    EXPECT_EQ(unit("hq").data->sn, Headquarters);
    // The guards of a building that is already a ruin still appear, here one cell diagonally off
    // its corner at 40, 40.
    EXPECT_EQ(std::pair(unit("guard1").data->xgrid, unit("guard1").data->ygrid), std::pair(39, 39));
    drop("t", 20, 29);
    ASSERT_TRUE(until([&] { return field.ended(); }));
    EXPECT_EQ(said<msg::SCBattleRealTimeData>().back().percent(), 100);
}

} // namespace

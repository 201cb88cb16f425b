// A battle's input and result as the game holds them, and what tables and scripts add to them.
#include "game/battle/input/BattleConfProxy2Lua.h"
#include "game/battle/input/BattleDefUtil.h"
#include "game/battle/input/BattleInfo.h"
#include "game/battle/input/BattleResultInfo.h"
#include "game/battle/input/BattleUtils.h"
#include "game/battle/input/SkinManager.h"
#include "game/battle/input/SkinUtils.h"
#include "game/battle/input/TimedItems.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battle/map/GridTables.h"
#include "game/config/ConfActorSkinLogicData.h"
#include "tests/support/MessageTest.h"

#include <battle.pb.h>

using namespace varn;
using Ids = std::vector<std::string>;

namespace {

// Collects the ids in the container's own order, so a comparison with a list checks which records
// were kept and how they are sorted at once.
template <class Records>
Ids idsOf(const Records& records)
{
    Ids ids;
    for (const auto& record : records) ids.push_back(record.id);
    return ids;
}

class InputTest : public test::ModelTest {
protected:
    void SetUp() override
    {
        ModelTest::SetUp();
        // All tests of this fixture read these rows, so a changed number moves expectations in
        // several of them. An area reads as x, y, width and height. The beach's width of 99 is
        // deliberately larger than the 8 columns of the grid, to show that areas are cut off at
        // its edge.
        tables(R"(
            ConfNpcMap = { { sn = 2, battleMapSn = 2, groundWide = 8, groundHigh = 6, airArea = "0,0,8,6", groundArea = "0,0,6,4", beachArea = "0,4,99,1" } },
            ConfActor = { { sn = 1, category = 1, icon = 11, weapon1 = 5, weapon2 = 6, deathDamage = 7, aircraftCarriersInfo = 3 }, { sn = 2, category = 2 } },
            ConfActorType = { { sn = 1, droopAreaValue = 3, areaValue = 2, sizew = 2, sizeh = 1 }, { sn = 2, air = 1, droopAreaValue = 1, landSea = 2 } },
            ConfBuilding = { { sn = 10, buildingClass = 1, buildingType1 = 1, width = 2, height = 2 },
                             { sn = 11, buildingClass = 2, buildingType1 = 11, width = 1, height = 1 } },
            ConfBuildingClass = { { sn = 1, block = 1 }, { sn = 2 } },
            ConfSceneObject = { { sn = 20, buildingType1 = 26 } },
            ConfSkill = { { sn = 30, costPoint = 4 } },
            ConfGeneral = { { sn = 1, clique = 5 }, { sn = 2, clique = 6 } },
            ConfGeneralCliqueEffect = { { sn = 1, type = 5, minlevel = 2, maxlevel = 3 }, { sn = 2, type = 6, minlevel = 2, maxlevel = 3 } },
            ConfBattleBuff = { { sn = 1, buffIcon = "icon" } },
            ConfBossAllocation = { { sn = 1, name = "Boss" } },
            ConfSuperWeapon = { { sn = 1, type = 1, actorSn = 1, actorSnSea = 2 } },
            ConfSuperWeaponType = { { sn = 1, icon = "plain", skillIcon = "skill", animationDuration = 1500, shakeDuration = 400 } },
            ConfSuperWeaponSkin = { { sn = 4, icon = "gilded", shakeFrontDuration = 250 } },
            ConfSuperWeaponSkinData = { { sn = 40, skinId = 4 } },
            ConfSuperWeaponStar = { { sn = 1, duration = 8000 } },
            ConfWeapon = { { sn = 5, damagePH = 1.5, maxAttackRange = 300 }, { sn = 6, damagePH = 9, rangeDamagePH = 4 } },
            ConfActorSkinLogicData = { { sn = 8, skinId = 80, rangeDamage = 2, attackRange = 50, weapon1 = 1, weapon2 = 0, deathDamage = -1, aircraftCarriersInfo = 1 } },
            ConfActorSkinDisplay = { { sn = 80, icon = 88 } },
            ConfActorSkinWeapon = { { sn = 1, skinWeaponGroup = 1, actorSn = 1, weaponSn = 50 }, { sn = 2, skinWeaponGroup = 1, actorSn = 1, weaponSn = 51 } },
            ConfSkinAircraftCarriersInfo = { { sn = 1, skinAircraftCarriersGroup = 1, actorSn = 1, aircraftCarriersInfo = 33 } })");
    }

    // The prefix picks the ConfNpcMap row 2 and with it the grid of 8 by 6. A test that needs
    // another stage has to build its message itself.
    static msg::SCBattleInfo message(const std::string& text) { return test::messageOf<msg::SCBattleInfo>("stageId: 2 " + text); }
    static BattleInfo read(const std::string& text) { return BattleInfo(message(text)); }
};

} // namespace

TEST_F(InputTest, TroopsAreSortedGroupedAndGivenTheirHeroes)
{
    // The troops arrive as c, b, a. The serial number sorts them first and belongSn settles a tie,
    // so a (1, 4) comes before b (1, 9) and c (2) is last.
    BattleInfo info = read(R"(battleType: 13
        attacker { command: 9 battleHeroGarrison { troopHeros { confId: 1 buildingId: 71 } troopHeros { confId: 2 buildingId: 72 }
                                                   superWeaponHero { confId: 1 superWeaponId: 5 } } }
        atkSoldiers { id: "c" serialNumber: 2 groupId: 1 actorSn: 1 buildingId: 71 soldiers { id: "c1" sn: 1 hp: 7 } }
        atkSoldiers { id: "b" serialNumber: 1 belongSn: 9 groupId: 1 actorSn: 2 buildingId: 72 }
        atkSoldiers { id: "a" serialNumber: 1 belongSn: 4 groupId: 3 }
        atkSuperWeapon { battleId: "sw" sn: 1 groupId: 1 pos { x: 4.9 y: 2.9 } }
        heroUnits { buildingId: 71 actors { id: "h" sn: 1 } } heroUnits { buildingId: 71 actors { id: "h" sn: 2 } }
        heroUnits { buildingId: 99 actors { id: "lost" sn: 1 } } heroUnits { actors { id: "pilot" sn: 1 } }
        skills: 30 battleSkills { sn: 30 needAmount: true amount: 2 })");
    ASSERT_EQ(idsOf(info.atkTroops), (Ids{"a", "b", "c"}));
    // The members of a group stay in the order of the message, unlike the sorted troops, and the
    // super weapon joins after them.
    EXPECT_EQ(info.groups[1].members, (Ids{"c", "b", "sw"}));
    const BattleTroopInfo &land = info.atkTroops[2], &empty = info.atkTroops[1];
    EXPECT_TRUE(land.available && !empty.available && empty.air);
    EXPECT_EQ(land.dropAreaMask, AreaBit::Air | AreaBit::Beach);
    // Building 71 leads to hero 1 and so to clique 5. Building 72 belongs to hero 2 of clique 6,
    // but the troop that came without soldiers reports 0.
    EXPECT_EQ(std::pair(land.cliqueId, empty.cliqueId), std::pair(5, 0));
    // Hero units find their troop by its building. The second "h" replaces the first, so one unit
    // with sn 2 is left; building 99 belongs to no troop, and the unit without a building goes to
    // the super weapon, as the next check shows.
    ASSERT_EQ(land.heroUnits.size(), 1u);
    EXPECT_EQ(land.heroUnits[0].sn, 2);
    EXPECT_EQ(idsOf(info.getAtkSWHeroUnitInfos()), Ids{"pilot"});
    // This kind of battle takes actorSnSea, 2, from the type's row instead of actorSn, 1. The cell
    // of a super weapon is cut, not rounded: 4.9 becomes 4.
    EXPECT_EQ(std::pair(info.getAtkSuperWeapon().getActorSn(), info.getAtkSuperWeapon().getXGrid()), std::pair(2, 4));
    EXPECT_EQ(std::tuple(info.base.duration, info.skillCommand, info.getGroupOperationCd()), std::tuple(300, 9, 4.0f));

    // The copy is taken before the troop is used. The reference land points into info and sees the
    // change, while the copy must still show the troop as available, which proves that the two
    // share no troops.
    const BattleInfo copy = info;
    info.onAtkTroopUse("c");
    EXPECT_EQ(info.getAtkSkillInfo(30)->nextCostPoint(), 8);
    // Read after nextCostPoint on purpose: asking for the price must not spend one of the 2 uses.
    EXPECT_EQ(info.getAtkSkillInfo(30)->amount, 2);
    EXPECT_TRUE(!land.available && copy.getAtkTroopInfo("c")->available);
    // The map's row names no sea area, so that bit adds no rectangle and only the air and the
    // ground area come back, in this order.
    EXPECT_EQ(info.getAreaRectArray(AreaBit::Air | AreaBit::Ground | AreaBit::Sea), (AreaRects{{0, 0, 8, 6}, {0, 0, 6, 4}}));
}

TEST_F(InputTest, BuildingsHoldTheLootAndForbidDropsAroundThem)
{
    // Positions of buildings are rounded to the nearest cell, so 0.5, 0.49 puts the headquarters
    // at 1,0. The subtype decides the list: the tree has 3 and becomes a scene object, whose type
    // comes from ConfSceneObject.
    const auto battle = message(R"(oreCount: 5
        buildings { id: "hq" sn: 10 subtype: 1 pos { x: 0.5 y: 0.49 } resources { type: 3 count: 70 } resources { type: 6 count: 60 } }
        buildings { id: "flag" sn: 11 subtype: 1 pos { x: 5 y: 3 } resources { type: 3 count: 30 } }
        buildings { id: "tree" sn: 20 subtype: 3 pos { x: -3 y: 0 } })");
    BattleInfo info(battle);
    EXPECT_EQ(idsOf(info.buildings), (Ids{"hq", "flag"}));
    EXPECT_EQ(info.sceneObjects.at(0).buildingType, 26);
    // The rally flag gives the patrol point, in pixels at the centre of its cell: with 80 pixels
    // to a cell, 5 * 80 + 40 = 440 and 3 * 80 + 40 = 280.
    EXPECT_EQ(info.patrolPoints, (std::vector<engine::Vec2>{{440, 280}}));
    // Type 3 is summed over both buildings, 70 + 30 = 100, so 50 remain after 50 are taken. Type
    // 103 draws on the 60 that the headquarters holds as type 6, which leaves 10. Type 118 is not
    // held by any building.
    for (const auto& [type, collected, left] : {std::tuple{3, 50, 50}, {103, 50, 10}, {118, -1, -1}}) {
        // Both start at -1, a value that no stock can have, so the last case shows that an unknown
        // type leaves the outputs untouched.
        int32_t got = -1, rest = -1;
        info.onResourceGet(type, 50, got, rest);
        EXPECT_EQ(std::pair(got, rest), std::pair(collected, left)) << type;
    }

    // The headquarters at 1,0 forbids the columns 0 to 3 of the rows 0 to 2; the flag does not block.
    BattleUtils::CastAreas areas;
    BattleUtils::CalcCastAreaInfo(battle, areas);
    // A cell's number is x * 6 + y, as the grid is 6 high. Thus 3, 9, 15 and 21 are row 3 of the
    // columns 0 to 3, below the forbidden block, and 24 to 27 and 30 to 33 are the columns 4 and 5
    // in full height of the ground area.
    EXPECT_EQ(areas[AreaBit::Ground], (std::vector{3, 9, 15, 21, 24, 25, 26, 27, 30, 31, 32, 33}));
    EXPECT_EQ(areas[AreaBit::Air], areas[AreaBit::Ground]);
    // Row 4 of all 8 columns, from 0 * 6 + 4 to 7 * 6 + 4 = 46. The forbidden rows end at 2, so
    // the headquarters takes nothing away here.
    EXPECT_EQ(areas[AreaBit::Beach], (std::vector{4, 10, 16, 22, 28, 34, 40, 46}));

    BattleMapManager map;
    map.init(2);
    // The grid has the cells 0 to 47, so -1 and 48 lie just outside at either end and must be
    // skipped without harm to the 7 beside them, which is cell 1,1.
    const BattleCastAreaInfo listed(message("groundArea: [7, -1, 48] airArea: 8"));
    EXPECT_TRUE(listed.allows(1, 1, AreaBit::Ground) && listed.allows(1, 2, AreaBit::Air));
    // Row 7 does not exist, yet 0 * 6 + 7 gives the listed number 7. The coordinates therefore
    // have to be checked before they are turned into a number, or 0,7 would pass for 1,1.
    EXPECT_FALSE(listed.allows(0, 4, AreaBit::Any) || listed.allows(0, 7, AreaBit::Any));
}

TEST_F(InputTest, WavesAndTheBoss)
{
    BattleInfo waves = read(R"(battleType: 7 npcBattleInfo {
        npcTroops { id: "a" waveId: 4 attackTime: 10 npcSoldiers { id: "a1" sn: 1 } npcSoldiers { id: "a2" sn: 2 } }
        npcTroops { id: "b" waveId: 4 attackTime: 20 } buffs { buffId: 1 buffValue: 15 } buffs { buffId: 2 } })");
    EXPECT_EQ(waves.base.duration, 0);
    // Both troops name wave 4, and the first one's time, 10, is kept. The troops themselves are
    // not merged: they are fetched by position, 0 and 1, and position 2 gives null.
    EXPECT_EQ(waves.npcOnceAttack.attackTimes, (std::map<int32_t, int32_t>{{4, 10}}));
    EXPECT_TRUE(waves.getNpcWaveTroopInfo(0)->groups.at(0).air && waves.getNpcWaveTroopInfo(1) && !waves.getNpcWaveTroopInfo(2));
    // Only buff 1 has a row in ConfBattleBuff, so buff 2 is left out.
    EXPECT_EQ(waves.npcBuffs.size(), 1u);

    const BattleInfo boss =
        read(R"(battleType: 8 bossBattleInfo { bossunit { id: "boss" sn: 1 pos { x: 2.5 y: 2 } weapones { pos { x: -1.25 y: 2.5 } } } })");
    const BattleBossWeapon& gun = boss.bossUnit.weapons.at(0);
    EXPECT_TRUE(boss.isPlayable());
    // The boss's cell is rounded, 2.5 to 3, but a weapon's offset is cut towards zero and the rest
    // keeps its sign: -1.25 splits into -1 and -0.25. Rounding down would give -2 and 0.75.
    EXPECT_EQ(std::tuple(boss.bossBase.name, boss.bossUnit.xGrid, gun.xOffset, gun.xFraction, gun.yFraction),
              std::tuple("Boss", 3, -1, -0.25f, 0.5f));
}

TEST_F(InputTest, WhatCannotTakePartIsLeftOutWithALine)
{
    // One bad entry of each sort beside a good one, so that a reader which gives up at the first
    // error fails. Soldiers and buildings share one set of ids: the building "x" is refused
    // because a soldier already has that id. The building "far" starts at column 8, one past the
    // last.
    const BattleInfo info = read(R"(durTime: -5 skills: [31, 30]
        atkSoldiers { id: "t" actorSn: 1 soldiers { id: "x" sn: 1 hp: -4 atkAdd: 2000000000 } soldiers { id: "x" sn: 1 } soldiers { id: "y" sn: 99 } soldiers { sn: 1 } }
        buildings { id: "x" sn: 10 } buildings { id: "far" sn: 10 pos { x: 8 y: 1e30 } }
        buildings { id: "odd" sn: 10 damagePH1: nan damage1: -inf pos { x: nan } resources { type: 3 count: 9000000000000 } }
        defSuperWeapon { battleId: "sw" sn: 9 })");
    ASSERT_TRUE(info.isPlayable());
    ASSERT_EQ(idsOf(info.atkTroops.at(0).soldiers), Ids{"x"});
    // Numbers out of range are pulled to the nearest bound instead of dropping the unit: hp -4
    // becomes 0 and the attack bonus ends at 1000000.
    EXPECT_EQ(std::pair(info.atkTroops[0].soldiers[0].hp, info.atkTroops[0].soldiers[0].atkAdd), std::pair(0, 1000000));
    ASSERT_EQ(idsOf(info.buildings), Ids{"odd"});
    // NaN has no nearest bound and becomes 0, while minus infinity ends at the lower one, -1e7.
    EXPECT_EQ(std::pair(info.buildings[0].damagePH1.getVal(), info.buildings[0].damage1.getVal()), std::pair(0.0f, -1e7f));
    EXPECT_EQ(std::tuple(info.base.gold.left, info.base.duration, info.skills.size()), std::tuple(INT32_MAX, 300, 1u));
    EXPECT_FALSE(info.getDefSuperWeapon().isExist());
    // Two lines for "x": one for the second soldier, one for the building.
    EXPECT_EQ(logged("battle input: the id \"x\" is empty or taken"), 2);
    EXPECT_EQ(logged("battle input: \"y\" is the unknown unit 99"), 1);

    // These errors end the whole battle instead of one entry: a stage without a row, a boss off
    // the grid, and a boss 2, which has a row in ConfActor but none in ConfBossAllocation.
    EXPECT_FALSE(BattleInfo(test::messageOf<msg::SCBattleInfo>("stageId: 7")).isPlayable());
    EXPECT_FALSE(read(R"(battleType: 8 bossBattleInfo { bossunit { id: "boss" sn: 1 pos { x: 99 } } })").isPlayable());
    EXPECT_FALSE(read(R"(battleType: 8 bossBattleInfo { bossunit { id: "boss" sn: 2 } })").isPlayable());
}

TEST_F(InputTest, ASuperWeaponLooksAsItsSkinSaysElseAsItsType)
{
    // The skin is found in two steps: 40 is a row of ConfSuperWeaponSkinData, whose skinId 4 names
    // the row with the looks. That row has no skill icon, so the type's is used.
    const BattleSuperWeaponUnit gilded = read(R"(atkSuperWeapon { battleId: "sw" sn: 1 star: 1 skinSn: 40 })").getAtkSuperWeapon();
    const BattleSuperWeaponUnit plain = read(R"(atkSuperWeapon { battleId: "sw" sn: 1 })").getAtkSuperWeapon();
    EXPECT_EQ(std::tuple(gilded.getIcon(), gilded.getSkillIcon(), gilded.getSkillColdTime()), std::tuple("gilded", "skill", 8000));
    EXPECT_EQ(std::tuple(plain.getIcon(), plain.getSkillColdTime(), plain.getDroopAreaValue()), std::tuple("plain", -1, 3));
    ScreenShakeInfo shake;
    BattleSuperWeaponUnit::GetShakeInfo(1, 0, 40, shake);
    // The rows count in milliseconds and the result in seconds, so 250 becomes 0.25. The skin's
    // shake is taken as a whole: its duration stays 0 although the type's row has 400.
    EXPECT_EQ(std::tuple(shake.shakeX, shake.frontDuration, shake.duration), std::tuple(8.0f, 0.25f, 0.0f));
    EXPECT_EQ(BattleSuperWeaponUnit::GetSkillPauseDuration(1, 0, 40), 1.5f);
    EXPECT_EQ(BattleSuperWeaponUnit::GetSkillPauseDuration(9, 0, 9), 0);
}

TEST_F(InputTest, SkinsChangeWeapons)
{
    SkinManager skins;
    skins.init(message(R"(atkSoldiers { id: "t" battleSkin { skinSn: 8 } soldiers { id: "a" sn: 1 } soldiers { id: "b" sn: 99 } }
                          defSoldiers { id: "t" soldiers { id: "c" sn: 1 } })"));
    // A skin belongs to a troop and passes to its units. Unit b gets none, as 99 is no known
    // actor, and c gets none although its troop on the other side has the same id "t".
    EXPECT_EQ(std::tuple(skins.getSkinSn("a"), skins.getSkinSn("b"), skins.getSkinSn("c")), std::tuple(8, 0, 0));

    int32_t first = 0, second = 0, death = 0;
    BattleUtils::GetSkinWeapon(1, 8, first, second, death);
    // In a skin's row a positive number names a group, 0 takes the weapon away and a negative one
    // keeps the actor's own. Group 1 has two rows for actor 1 and the later wins, 51; the second
    // weapon is gone, and the death damage stays 7.
    EXPECT_EQ(std::tuple(first, second, death), std::tuple(51, 0, 7));
    // The skin adds its 2 to the weapon's range damage, 4 + 2 = 6. Weapon 5 has none, so its plain
    // damage is the base: 1.5 + 2 = 3.5.
    EXPECT_EQ(std::pair(SkinUtils::GetWeaponRangeDamage(5, 8), SkinUtils::GetWeaponRangeDamage(6, 8)), std::pair(3.5f, 6.0f));
    EXPECT_EQ(std::pair(SkinUtils::GetWeaponMaxAttackRange(5, 0), SkinUtils::GetWeaponMaxAttackRange(99, 8)), std::pair(300.0f, 50.0f));
    EXPECT_EQ(std::pair(SkinUtils::GetAircraftCarriersInfoSn(1, 8), SkinUtils::GetAircraftCarriersInfoSn(1, 0)), std::pair(33, 3));
}

TEST_F(InputTest, ScriptsSupplySkinsForALiveBattleOnly)
{
    // The script receives each side's messages as JSON text. Its answer holds a bare 5, which must
    // be skipped, and two rows with sn 8, of which the later one counts.
    run(R"(varn.ScriptEventManager:Instance():setEventName("BATTLE_CONF_PROXY_TO_LUA", function(sides)
               assert(sides.atkSoldiers[1]:find('"id":"t"') and sides.attacker:find('"name":"Anna"') and #sides.defSoldiers == 0)
               return { size = 4, { sn = 8, hp = 1 }, 5, { sn = 8, hp = 2, skinId = 80 }, { sn = 9 } }
           end))");
    const auto battle = message(R"(attacker { name: "Anna" } atkSoldiers { id: "t" })");
    BattleConfProxy2Lua proxy;
    proxy.init(EBattleType::Client, &battle);
    ASSERT_TRUE(proxy.get(8) && proxy.get(9));
    EXPECT_EQ(proxy.get(8)->hp, 2);
    // With 200000000 added, a number goes past the script's row to the table's own.
    EXPECT_EQ(proxy.get(200000008), rowOf<ConfActorSkinLogicData>(8));
    EXPECT_EQ(std::pair(proxy.getSkinIcon(1, 8), proxy.getSkinIcon(1, 9)), std::pair(88, 11));
    // A replay does not take rows from scripts, although the handler is still registered. The
    // second init must also forget the first one's rows: 8 is the table's row again, without hp,
    // and 9 is gone.
    proxy.init(EBattleType::Replay, &battle);
    EXPECT_TRUE(proxy.get(8)->hp == 0 && !proxy.get(9));
    run(R"(varn.ScriptEventManager:Instance():removeEventName("BATTLE_CONF_PROXY_TO_LUA"))");
}

TEST_F(InputTest, AResultKeepsWhatBelongsToItsKindOfBattle)
{
    // Every kind of battle gets the same message, so a value that differs between results can only
    // come from the kind.
    const auto resultOf = [](int type) {
        BattleResultInfo info;
        info.initResultInfo(test::messageOf<msg::SCBattleResult>("battleType: " + std::to_string(type) + R"( destroyPer: 80
            bossResult { bossOncehurt: 5000000000 } resource { type: 3 factResource: 10 totalResource: 13 } actorResult { sn: 1 amount: 2 })"));
        return info;
    };
    const BattleResultInfo city = resultOf(BattleType::City);
    // The message says nothing of a super weapon, and its hpPer then reads 10000 rather than 0.
    EXPECT_EQ(std::tuple(city.destroyPercent, city.bossOnceHurt, city.superWeaponResult.hpPer), std::tuple(0, 0, 10000));
    EXPECT_EQ(std::tuple(city.resources.at(0).taken, city.resources.at(0).total, city.armies.at(0).amount), std::tuple(10, 13, 2));
    EXPECT_EQ(resultOf(BattleType::Sea).destroyPercent, 80);
    // This amount does not fit into 32 bits, so it also guards the width of the field on the whole
    // way from the message.
    EXPECT_EQ(resultOf(BattleType::Boss).bossOnceHurt, 5000000000);
}

TEST(BattleDefUtilTest, IdsWaveCellsAndTicks)
{
    BattleDefUtil::resetStringID();
    EXPECT_EQ(BattleDefUtil::getStringID(), "9a1d86");
    for (int i = 0; i < 9; ++i) {
        const engine::Vec2 cell = BattleDefUtil::getDirectionRanpos(9);
        EXPECT_TRUE(cell.x - cell.y == 28 && cell.y >= 0 && cell.y <= 2);
    }

    BattleFUDotItem burn;
    burn.reset(5, 1, 3);
    std::string ticks;
    while (burn.active) ticks += burn.process(0.625f) ? 'x' : '.';
    // Ticks fall due at 1, 2 and 3 seconds, and steps of 0.625 pass them at 1.25, 2.5 and 3.125.
    // The time left over after a tick has to be carried on; starting again from zero would delay
    // the third to 3.75.
    EXPECT_EQ(ticks, ".x.xx");
}

/*
 * Stages a single battle with planned buildings, troops, skills and a super weapon, and takes
 * pictures of it for the eye. The plan has to be complete before begin(); three taps on cells and
 * eight seconds with four pictures follow, then finish() brings a ready-made result. The one thing
 * asserted is that the field goes away after Return.
 */
#include "tests/battleview/BattleViewTest.h"
using namespace varn;
struct Play : test::BattleViewTest {};
TEST_F(Play, First)
{
    building("hq", Headquarters, 28, 28);
    building("tower", GunTower, 24, 26, 20);
    building("vault", GoldVault, 28, 22);
    for (int y = 22; y < 34; ++y) building("wall" + std::to_string(y), Wall, 22, y);
    troop("a", Rifleman, 8); troop("b", Tank, 2, 1); troop("c", Gunship, 1, 2); troop("d", Rocketeer, 5); troop("e", Medic, 1);
    plan("groupOpen: true crystalReward: 1 skills: [20101, 20201, 20301, 20401, 20701]");
    planSuperWeapon();
    begin();
    snapshot("first_0");
    tapCell(14, 28); tapCell(14, 30); tapCell(14,25);
    for (int i = 1; i < 5; ++i) { runFor(2); lookAt(22,28); snapshot("first_" + std::to_string(i)); }
    finish("isWin: true levelResult: 2 battleType: 1 rewardPercent: 20 multiple: 50 medalChange: 12 resource { type: 3 factResource: 3000 totalResource: 3600 } resource { type: 4 factResource: 300 totalResource: 360 } actorResult { sn: 1001 amount: 4 } superWeaponResult { sn: 1 skinSn: 1 hpPer: 4000 }");
    runFor(12);
    snapshot("first_result");
    tap("Return");
    ASSERT_TRUE(until([] { return !field(); }, 3));
}

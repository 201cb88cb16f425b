// The sample content's heroes, cores and special rules on the battle's screen: all that their rows name can be shown.
#include "tests/battleview/BattleViewTest.h"

namespace test {
namespace {

class SampleHeroes : public BattleViewTest {};

// Runs a fight for 9.6 seconds with heroes on both sides and takes a picture after each third; the
// check of the hero unit comes last.
TEST_F(SampleHeroes, FightAFortifiedBase)
{
    building("hq", Headquarters, 28, 27);
    building("frost", GunTower, 25, 25).set_hp(9000);
    building("storm", Cannon, 25, 32).set_hp(9000);
    // The building ids 1 to 3 tie the troops to the attacker's heroes planned below: the gunners
    // to hero 11, the tanks to 12, the medic to 13.
    troop("g", Gunner, 4).set_buildingid(1);
    troop("t", Tank, 2).set_buildingid(2);
    troop("m", Medic, 1).set_buildingid(3);
    // Building types 9 and 14 each appear twice, once with a defending hero and once with a trait,
    // so they have to be changed together.
    plan(R"(triggerGroups: 2 triggerGroups: 3
        heroUnits { heroId: 11 buildingId: 1 actors { id: 'viper' sn: 1020 hp: 1800 } }
        attacker { battleHeroGarrison {
            troopHeros { heroId: 11 buildingId: 1 confId: 4 level: 1 star: 2 } troopHeros { heroId: 12 buildingId: 2 confId: 1 level: 1 star: 2 }
            troopHeros { heroId: 13 buildingId: 3 confId: 2 level: 1 star: 2 } } }
        defencer { battleHeroGarrison {
            defenseHeros { heroId: 21 buildingType: 9 confId: 5 level: 1 star: 2 } defenseHeros { heroId: 22 buildingType: 14 confId: 6 level: 1 star: 2 } } }
        defenseBuildingTraits { buildingType: 9 confId: 12 } defenseBuildingTraits { buildingType: 14 confId: 22 })");
    begin();
    drop("g", 20, 27);
    drop("t", 20, 31);
    drop("m", 18, 29);
    lookAt(24, 29, 1);
    for (const char* moment : {"heroes_land", "heroes_fight", "heroes_fight_on"}) {
        runFor(3.2);
        snapshot(moment);
    }
    ASSERT_TRUE(actor("viper"));
}

} // namespace
} // namespace test

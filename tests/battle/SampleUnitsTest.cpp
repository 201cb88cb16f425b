// Every unit of the sample content, at every level.
#include "tests/battle/SampleArms.h"

using namespace varn;
using namespace test;

namespace {

// Plays one small battle after another for the rows of ConfActor. A test clears the field, places
// the post or other buildings, sends a unit in and reads from the messages who was hurt, so a unit
// is judged mostly by what it does in a fight. What is read belongs to the battle set up last,
// which is why clear comes first in each round and the waiting comes after the landing.
class SampleUnits : public SampleArms {
protected:
    // Those of a troop that stands about a post who are hurt by the first shot that hurts anybody.
    size_t hurtAtOnce(int sn)
    {
        clear(swims(sn));
        putPost();
        guard("d", "post", kRifleman, 8);
        advance(sn);
        hold("d");
        const auto hits = [&] { return said<msg::SCFightHpChg>(); };
        // The wait ends at the first hit on a guard, whose ids begin with d; hits on the post do
        // not end it. If no guard is hurt within 20, the count returned is 0.
        until([&] { return std::ranges::any_of(hits(), [](const auto& hit) { return hit.id()[0] == 'd'; }); }, 20);
        // A set, so a rifleman hit twice counts once.
        Words hurt;
        for (const auto& hit : hits())
            if (hit.id()[0] == 'd') hurt.insert(hit.id());
        return hurt.size();
    }
};

TEST_F(SampleUnits, EveryUnitHurtsWhomItsPanelNames)
{
    // The sets are compared for equality further down, so a unit also fails when it hurts a kind
    // that its panel does not name.
    const std::map<std::string, Words> targets{
        {"Own troops", {}},
        {"Ground", {"buildings", "vehicles", "ships"}},
        {"Ground and air", {"buildings", "vehicles", "ships", "aircraft"}},
        {"Ships and bases", {"buildings", "ships"}}};
    for (const auto& [sn, row] : ConfActor::m_rows) {
        // Fighters are left out here; the carrier's cases further down see them shoot.
        if (!rowOf<ConfActorType>(row.category) || row.category == kFighters) continue;
        SCOPED_TRACE(row.name + " " + std::to_string(row.level));
        Words hurt, hurtAsGuard;
        clear(swims(sn));
        putPost();
        advance(sn);
        if (getsHurt("post", 25)) hurt.insert("buildings");
        // Compared only after a hit on the post, because otherwise there is no first hit to read.
        if (!hurt.empty()) expectMoreThanBefore(row.name + std::to_string(row.category), row.level, firstHit("post"));
        for (const auto& [what, other] : {std::pair("vehicles", kTank), {"aircraft", kGunship}, {"ships", kPatrolBoat}}) {
            // A ship is not set against a unit that cannot swim, and the expected set loses its
            // ships to match. The reverse, a ship against a tank, is played.
            if (swims(other) && !swims(sn)) continue;
            // Both roles are tried: first the unit attacks and the guard d1 has to be hurt, then
            // it stands guard itself and the attacker a1 has to be.
            for (const bool attacks : {true, false}) {
                clear(swims(sn));
                putPost();
                guard("d", "post", attacks ? other : sn);
                send("a", attacks ? sn : other);
                begin();
                go("a");
                if (getsHurt(attacks ? "d1" : "a1", 15)) (attacks ? hurt : hurtAsGuard).insert(what);
            }
        }
        // Checked first because at() in the next line would throw on an unknown text and hide
        // which one it was.
        ASSERT_TRUE(targets.contains(row.attackTargetText)) << row.attackTargetText;
        Words expected = targets.at(row.attackTargetText);
        if (!swims(sn)) expected.erase("ships");
        EXPECT_EQ(hurt, expected);
        // A guard is on the side of the buildings, so they cannot be among its victims.
        expected.erase("buildings");
        EXPECT_EQ(hurtAsGuard, expected);
        // Of eight riflemen about the post, one hurt at once means a single target, two or more
        // mean an area.
        if (expected.contains("vehicles")) EXPECT_EQ(hurtAtOnce(sn) > 1, row.attackTypeText == "An area") << row.attackTypeText;
    }
}

TEST_F(SampleUnits, WhoIsCalledAwayFromAFightTakesItUpAgain)
{
    int fighters = 0;
    for (const auto& [sn, row] : ConfActor::m_rows) {
        if (!rowOf<ConfActorType>(row.category) || row.category == kFighters) continue;
        clear(swims(sn));
        putPost();
        advance(sn);
        if (!getsHurt("post", 25)) continue;
        ++fighters;
        // The first fighter has the count 1 and goes 1200 one way, the second goes 1200 the other
        // way, and so on in turn.
        const engine::Vec2 away = unit("a1").position() + engine::Vec2(fighters % 2 ? 1200 : -1200, -400);
        battle.CSBattleGroupOperation(0, false, away.x, away.y, "");
        runFor(20); // what was in the air has arrived
        const int before = hp("post");
        EXPECT_TRUE(until([&] { return hp("post") < before; }, 40)) << row.name << " " << row.level;
    }
    // Without a lower bound the test would also pass if the loop skipped all its rows.
    EXPECT_GT(fighters, 50);
}

TEST_F(SampleUnits, EveryUnitKeepsWhatItsDescriptionPromises)
{
    using namespace BuildingType;
    // Of two buildings in sight it aims at the farther.
    const auto prefers = [&](int sn, int type) {
        // The store stands at 28 and the wanted building three cells on at 31, so a unit that
        // simply takes the nearest target fails.
        clear(false);
        put("near", GoldStore, 28, -3);
        put("wanted", type, 31, -3);
        advance(sn, 5);
        until([&] { return !said<msg::SCBattleTargetChanged>("a1").empty(); }, 5);
        // If no target was chosen in time, at(0) throws, and that fails the test too.
        return said<msg::SCBattleTargetChanged>("a1").at(0).targetid() == "wanted";
    };
    const auto defencesFirst = [&](int sn) { return prefers(sn, GunTower) && prefers(sn, BuildingType::Cannon); };
    const auto producersFirst = [&](int sn) { return prefers(sn, GoldMine) && prefers(sn, OilPump); };
    const auto acrossWalls = [&](int sn) {
        clear(false);
        putPost();
        for (int x = 0; x < 58; ++x) put("wall" + std::to_string(x), BuildingType::Wall, x, -2);
        advance(sn, 14);
        // The first hit must be on the post: a unit that has to break through would hurt a piece
        // of the wall before it.
        return getsHurt("post", 30) && said<msg::SCFightHpChg>().at(0).id() == "post";
    };
    // So many cells behind the front at sea, which is the shore.
    const auto reachesInland = [&](int sn, int cells) {
        clear(true);
        putPost(cells);
        advance(sn);
        return getsHurt("post", 40);
    };
    const auto survives = [&](int sn, int towerType) {
        clear(swims(sn));
        put("tower", towerType, 28);
        advance(sn, 14);
        // The second wait starts only after the first has succeeded: the unit has hurt the tower
        // and must then stay unhurt for another 10.
        return getsHurt("tower", 30) && !getsHurt("a1", 10);
    };
    const auto intercepts = [&] { return std::ranges::any_of(said<msg::SCFightAtk>(), &msg::SCFightAtk::isbullethit); };
    const auto shotsDown = [&](int sn) {
        clear(false);
        put("tower", Mortar, 28);
        advance(sn, 8);
        return until(intercepts, 60);
    };

    const struct {
        const char* name;
        const char* promise;
        std::function<bool(int sn)> isKept;
    } cases[] = {
        {"Gunner", "shakes off hits",
         [&](int sn) {
             clear(false);
             advance(sn);
             // A unit that takes the full damage would be left with exactly half of kTough, so
             // anything above that shows the reduction.
             unit("a1").hurt(kTough / 2, DamageSource::Weapon, 0, "", 0, false);
             return hp("a1") > kTough / 2;
         }},
        {"Tank", "is hard on walls",
         [&](int sn) {
             clear(false);
             putPost();
             put("wall", BuildingType::Wall, 31);
             advance(sn);
             const auto damageTo = [&](const char* id) {
                 // Asks the damage formula directly, with the same attacker and weapon for both
                 // targets, so the difference comes from the target alone.
                 return FightUnitManager::damageCal(unit("a1"), unit(id), unit("a1").getWeapons().at(0).getWeapon()).damage;
             };
             return damageTo("wall") > damageTo("post");
         }},
        {"Rocketeer", "goes for the defences first", defencesFirst},
        {"Medic", "patches up soldiers and vehicles",
         [&](int sn) {
             return std::ranges::all_of(std::array{kRifleman, kTank}, [&](int patient) {
                 clear(false);
                 putPost(20);
                 send("a", sn);
                 send("b", patient);
                 begin();
                 go("a"), go("b");
                 unit("b1").hurt(1000, DamageSource::Weapon, 0, "", 0, false);
                 // The patient has lost 1000 of kTough, so a single point more than the rest
                 // proves the healing.
                 return until([&] { return hp("b1") > kTough - 1000; }, 20);
             });
         }},
        {"Sniper", "shoots through all in line",
         [&](int sn) {
             clear(false);
             put("near", GoldStore, 28);
             put("behind", GoldStore, 28, 4);
             advance(sn);
             // The second building is checked without a further wait, so it must have been hurt by
             // the time the first one was.
             return getsHurt("near") && isHurt("behind");
         }},
        {"Sniper", "outranges most towers",
         [&](int sn) {
             constexpr std::array kTowers{GunTower, Dome, BuildingType::Cannon, Mortar, FlameThrower};
             // Half of five is 2 in whole numbers, so the sniper has to survive at least three of
             // the towers.
             return std::ranges::count_if(kTowers, [&](int type) { return survives(sn, type); }) > std::ssize(kTowers) / 2;
         }},
        {"Jeep", "races to mines and pumps", producersFirst},
        {"Jeep", "shoots shells down", shotsDown},
        {"Jeep", "but not those of its own side",
         [&](int sn) {
             clear(false);
             putPost();
             send("a", sn, 3), send("b", contentActor(9, 1), 3); // with artillery
             begin();
             go("a"), go("b");
             return getsHurt("post") && !until(intercepts, 30);
         }},
        {"Artillery", "shells from beyond walls", acrossWalls},
        {"Rocket truck", "covers a corner",
         [&](int sn) {
             clear(false);
             putPost();
             put("neighbour", GoldStore, 32);
             put("neighbour too", GoldStore, 28, 4);
             advance(sn);
             return getsHurt("post") && isHurt("neighbour") && isHurt("neighbour too");
         }},
        {"Gunship", "flies over walls", acrossWalls},
        {"Gunship", "need not fear cannons", [&](int sn) { return survives(sn, BuildingType::Cannon); }},
        {"Gunship", "fears the flak", [&](int sn) { return !survives(sn, Flak); }},
        {"Bomber", "flattens defences", defencesFirst},
        {"Bomber", "and what it falls on",
         [&](int sn) {
             clear(false);
             putPost();
             send("a", sn);
             // Stays behind: with troops still to come, the battle does not end when the bomber
             // falls.
             send("reserve", sn);
             begin();
             go("a", 28, 0);
             unit("a1").hurt(kTough, DamageSource::OverTime, 0, "", 0, false);
             return getsHurt("post", 3);
         }},
        {"Destroyer", "reaches far inland", [&](int sn) { return reachesInland(sn, 10); }},
        {"Carrier", "stays out of reach", [&](int sn) { return survives(sn, BeachGuard); }},
        {"Carrier", "sends its fighters",
         [&](int sn) {
             // The carrier's own shots would fail this: whoever fired must be of the fighters'
             // category.
             return reachesInland(sn, 10) && std::ranges::all_of(said<msg::SCFightAtk>(), [&](const auto& shot) {
                        return unit(shot.atkid()).data->category == kFighters;
                    });
         }},
        {"Hovercraft", "drives up the beach", [&](int sn) { return reachesInland(sn, 20) && unit("a1").data->ygrid > kShore + 3; }},
    };
    for (const auto& each : cases) {
        int levels = 0;
        for (const auto& [sn, row] : ConfActor::m_rows) {
            if (row.name != each.name) continue;
            ++levels;
            EXPECT_TRUE(each.isKept(sn)) << each.name << " " << row.level << " " << each.promise;
        }
        // A name that matches no row would otherwise pass without a check.
        EXPECT_GT(levels, 0) << each.name;
    }
}

} // namespace

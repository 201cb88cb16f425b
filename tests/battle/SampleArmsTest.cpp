// Every tower, super weapon and skill of the sample content, at every level.
#include "game/config/ConfBossAllocation.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfSuperWeapon.h"
#include "game/config/ConfSuperWeaponStar.h"
#include "tests/battle/SampleArms.h"

#include <numeric>

using namespace varn;
using namespace test;

namespace {

// Stages a new battle for each armed row, each power-up that has a weapon and each of two
// visitors, a tank and a gunship. Whether the visitor is hurt within 20 seconds has to agree with
// the row's target flags, so a flag of zero means the whole time must pass without a hit.
TEST_F(SampleArms, EveryDefenceHurtsWhomItsPanelNames)
{
    using namespace BuildingType;
    for (const auto& [sn, row] : ConfBuilding::m_rows) {
        if (row.weapon1 == 0 || row.width == 0) continue;
        SCOPED_TRACE(row.name + " " + std::to_string(row.level));
        for (const int powerUp : {0, 1, 2, 3}) {
            // Testing for zero first keeps powerUp - 1 from wrapping round to a huge index.
            // Power-up 2 reads element 1, alt2Weapon1, and is passed over when that is 0.
            if (powerUp > 0 && std::array{row.alt1Weapon1, row.alt2Weapon1, row.alt3Weapon1}[static_cast<size_t>(powerUp) - 1] == 0)
                continue;
            for (const auto& [other, isTarget] : {std::pair(kTank, row.groundTargets), {kGunship, row.airTargets}}) {
                clear(false);
                putPost(12);
                armedBuilding("tower", sn, 28, kMiddle).set_hp(row.hp);
                // Index 1 is the tower only because putPost has already taken index 0, so the
                // order of these calls matters.
                input.mutable_buildings(1)->set_strengthenlevel(powerUp);
                advance(other, 9);
                EXPECT_EQ(getsHurt("a1", 20), isTarget != 0) << "power-up " << powerUp;
                // The key drops the last digit of sn, so 91001 and 91002 would both count as 9100
                // and be compared as levels of one tower, separately for each visitor. Power-ups
                // stay out, as they would overwrite the figure the next level is measured against.
                if (isTarget && powerUp == 0)
                    expectMoreThanBefore(std::to_string(sn / 10) + std::to_string(other), row.level, firstHit("a1"));
            }
        }
    }
}

// Each promise is a function that stages its own battle and answers whether it was kept; the loop
// below asks it for every level of that building type. The comma expressions run the battle first
// and hand back only their last operand. The boss's guns follow separately, since they come from
// other rows.
TEST_F(SampleArms, EveryDefenceKeepsWhatItsDescriptionPromises)
{
    using namespace BuildingType;
    // So many soldiers before a tower, who stand where they have landed.
    const auto besiege = [&](int sn, int distance, int actor = kRifleman, int count = 6) {
        // Starting from clear() lets one case besiege twice, but also wipes the earlier battle, so
        // whatever is wanted from that must be read before.
        clear(false);
        putPost(12);
        armedBuilding("tower", sn, 28, kMiddle).set_hp(kTough);
        send("a", actor, count);
        begin();
        go("a", 28, distance);
        // Holding needs fight units that exist and have landed, hence after begin() and go().
        hold("a");
    };
    // Counts different ids, not hits: three shells on the same soldier still make 1.
    const auto hurt = [&] {
        Words ids;
        for (const auto& hit : said<msg::SCFightHpChg>()) ids.insert(hit.id());
        return ids.size();
    };
    const struct {
        int type;
        const char* promise;
        std::function<bool(int sn)> isKept;
    } cases[] = {
        {Mortar, "shells crowds", [&](int sn) { return besiege(sn, 6), getsHurt("a1") && hurt() > 1; }},
        {Mortar, "is blind at its own feet", [&](int sn) { return besiege(sn, 1), !getsHurt("a1"); }},
        {FlameThrower, "sets fire to all before it",
         [&](int sn) { return besiege(sn, 3), getsHurt("a1") && said<msg::SCBattleFlamed>().size() == 6; }},
        {Dome, "hides its gun until the enemy is in range",
         [&](int sn) {
             // At 20 cells the gun must still be hidden after five seconds. That answer is kept in
             // a variable because the second siege, at 6 cells, replaces the battle it was read
             // from.
             besiege(sn, 20);
             runFor(5);
             const bool hidden = !unit("tower").domeOpened;
             return besiege(sn, 6, kRifleman, 1), hidden && getsHurt("a1") && unit("tower").domeOpened;
         }},
        {BuildingType::Cannon, "cracks armour",
         [&](int sn) {
             // getsHurt is called here for running the battle up to the first hit; its answer is
             // dropped. The rival is a gun tower of the same level, sn % 100, so if that takes 300
             // off a tank, this one must take more than 600.
             const auto shot = [&](int tower) { return besiege(tower, 4, kTank, 1), getsHurt("a1"), firstHit("a1"); };
             return shot(sn) > 2 * shot(contentBuilding(GunTower, sn % 100));
         }},
        {GroundMine, "is unseen",
         [&](int sn) {
             // The mine lies at y 26, between the tank's landing at y 23 and the post at y 41. The
             // tank has to be hurt although the first target it chose was the post.
             clear(false);
             armedBuilding("mine", sn, 28, kMiddle - 3);
             putPost(12);
             advance(kTank);
             return getsHurt("a1") && said<msg::SCBattleTargetChanged>("a1").at(0).targetid() == "post";
         }},
    };
    for (const auto& each : cases)
        for (const auto& [sn, row] : ConfBuilding::m_rows)
            if (row.buildingType1 == each.type) EXPECT_TRUE(each.isKept(sn)) << row.name << " " << row.level << " " << each.promise;

    // The boss stands at y 26 and the tank lands at y 21. Both guns have to fire at the tank
    // within 30 seconds.
    for (const auto& [sn, row] : ConfBossAllocation::m_rows) {
        clear(false);
        input.set_battletype(BattleType::Boss);
        readText(engine::format("sn: %d id: 'boss' hp: %d pos { x: 26 y: 26 }", sn, kTough),
                 *input.mutable_bossbattleinfo()->mutable_bossunit());
        for (const auto& [gun, x, y] : {std::tuple(row.w1, row.xLocation1, row.yLocation1), {row.w3, row.xLocation3, row.yLocation3}})
            readText(engine::format("sn: %d hp: 1 damagePH1: 9 pos { x: %g y: %g }", gun, x, y),
                     *input.mutable_bossbattleinfo()->mutable_bossunit()->add_weapones());
        advance(kTank, 8);
        // A gun that fires repeatedly adds its id once, so 2 means two different shooters.
        const auto shooters = [&] {
            Words ids;
            for (const auto& shot : said<msg::SCFightAtk>())
                if (shot.targetid() == "a1") ids.insert(shot.atkid());
            return ids.size();
        };
        EXPECT_TRUE(until([&] { return shooters() == 2; }, 30)) << "Behemoth " << sn;
    }
}

// Every row is tried with every star, on land and at sea, in two battles: first as the attacker's
// weapon, whose storm is ordered by a call, then as the defender's, which must start its storm
// unasked.
TEST_F(SampleArms, EverySuperWeaponFightsAndLetsItsStormLooseOnce)
{
    // The extension is pasted into the message text as it is, so it has to be valid fields in that
    // format.
    const auto give = [&](msg::DBattleSuperWeapon& weapon, const ConfSuperWeapon& row, int star, const char* extension = "") {
        readText(engine::format("battleId: 'sw' sn: %d star: %d skinSn: %d hp: %d pos { x: 29 y: %d } %s", row.sn.getVal(), star, row.type,
                                kTough, kShore - 3, extension),
                 weapon);
    };
    const auto arrive = [&](const ConfSuperWeapon& row, int star, bool atSea, const char* extension = "") {
        clear(atSea);
        if (atSea) input.set_battletype(BattleType::Sea);
        // A block of three by three, two cells apart: i = 5 gives x 28 and 4 cells behind the
        // front, which is y 33 on land and y 28 at sea.
        for (int i = 0; i < 9; ++i) put("post" + std::to_string(i), BuildingType::GunTower, 26 + 2 * (i / 3), 2 * (i % 3));
        give(*input.mutable_atksuperweapon(), row, star, extension);
        begin();
        battle.addCastArea(kMiddle, 18, AreaBit::Any);
        battle.CSSuperWeaponAdd(kMiddle, 18);
    };
    // What it has done to the buildings.
    const auto harm = [&] {
        double sum = 0;
        for (int i = 0; i < 9; ++i) sum += kTough - hp("post" + std::to_string(i));
        return sum;
    };
    for (const auto& [sn, row] : ConfSuperWeapon::m_rows)
        for (const auto& [star, stars] : ConfSuperWeaponStar::m_rows)
            for (const bool atSea : {false, true}) {
                SCOPED_TRACE(engine::format("type %d level %d star %d at %s", row.type, row.level, star, atSea ? "sea" : "land"));
                // Stars and places alternate between the levels of a type, so each combination
                // needs its own series: type 2, star 3 at sea is "231".
                const std::string name = std::to_string(100 * row.type + 10 * star + atSea);
                arrive(row, star, atSea);
                ASSERT_TRUE(until([&] { return harm() > 0; }, 30));
                runFor(6);
                // All the harm up to now, from the first hit to six seconds later. The six seconds
                // of storm are measured from here and must do more than that by themselves.
                const double before = harm();
                expectMoreThanBefore(name, row.level, before);
                battle.CSSuperWeaponSkillStart("sw");
                runFor(6);
                expectMoreThanBefore(name + " storm", row.level, harm() - before);
                EXPECT_GT(harm() - before, before);
                // The second order comes well after the first and must add no message, so the
                // count stays at 1.
                runFor(10);
                battle.CSSuperWeaponSkillStart("sw");
                EXPECT_EQ(said<msg::SCSuperWeaponSkillStart>().size(), 1u);

                // clear() starts again from the plain input, which also takes the attacker's
                // weapon away before the defender gets one.
                clear(atSea);
                if (atSea) input.set_battletype(BattleType::Sea);
                putPost(12);
                give(*input.mutable_defsuperweapon(), row, star);
                advance(atSea ? kPatrolBoat : kTank);
                EXPECT_TRUE(getsHurt("a1"));
                EXPECT_TRUE(said<msg::SCSuperWeaponSkillStart>().empty());
                // Until this blow there must have been no storm. Losing a third of its hp,
                // 33,333,333, has to bring one within two seconds, with no order given.
                unit("sw").hurt(kTough / 3, DamageSource::Weapon, 0, "", 0, false);
                EXPECT_TRUE(until([&] { return !said<msg::SCSuperWeaponSkillStart>().empty(); }, 2));
            }

    // No storm is ordered here, so the two runs differ only in the extension and compare plain
    // fire over 20 seconds.
    const auto harmWith = [&](const char* extension) {
        arrive(*rowOf<ConfSuperWeapon>(1), 1, false, extension);
        runFor(20);
        return harm();
    };
    EXPECT_GT(harmWith("exList { sn: 1 star: 1 }"), harmWith("")) << "long barrels";
}

// Each deed answers how much it has done; nothing at all when it has failed.
TEST_F(SampleArms, EverySkillDoesWhatItsDescriptionPromisesAndMoreAtEachLevel)
{
    constexpr int kAway = 12; // cells behind the front, where nobody comes by himself
    // A post with its tower, its guards and a mine, and two troops before it that are kept busy.
    const auto arrange = [&](int sn) {
        // clear() has to come first because it resets the input, skills included. The post
        // precedes its guards, who name it as their home. Four seconds of fighting then give the
        // troops something to be drawn away from.
        clear(false);
        input.clear_skills();
        input.add_skills(sn);
        putPost();
        put("tower", BuildingType::GunTower, 31);
        armedBuilding("mine", contentBuilding(BuildingType::GroundMine, 1), 29, kMiddle + 3);
        guard("d", "post", kTank);
        send("a", kRifleman, 4);
        send("b", kTank);
        begin();
        go("a", 28, 4), go("b", 28, 4);
        runFor(4);
    };
    const auto cast = [&](int sn, int x, int behindFront, const std::string& target = {}) {
        // Rows count from kMiddle, so callers who want a unit's own cell subtract it again: a
        // soldier at y 26 passes -3. The message returned carries the id that aim() needs.
        const int y = kMiddle + behindFront;
        const engine::Vec2 at = BattleMapManager::getGridPosOfGrid(x, y);
        battle.CSBattleSkillUse(sn, !target.empty(), x, y, at.x, at.y, target);
        const msg::SCBattleSkillUse use = said<msg::SCBattleSkillUse>().back();
        EXPECT_TRUE(use.success());
        return use;
    };
    const auto aim = [&](const msg::SCBattleSkillUse& use, const char* id) {
        battle.CSBattleSkillUseRequest(use.id(), unit(id).position().x, unit(id).position().y);
    };
    // By nobody in particular, which is how skills hurt and heal.
    const auto changes = [&](const std::string& id) {
        // Every message moves "before" along, but only those without an attacker are listed. If a
        // gun leaves 99,999,900 and a skill then 99,999,400, the list is {500}. Healing comes out
        // negative. The start value holds only for units set to kTough.
        std::vector<int> list;
        int before = kTough;
        for (const auto& change : said<msg::SCFightHpChg>(id)) {
            if (change.atkid().empty()) list.push_back(before - change.hp());
            before = change.hp();
        }
        return list;
    };
    const auto sumOf = [&](const std::string& id) {
        const std::vector<int> list = changes(id);
        return std::accumulate(list.begin(), list.end(), 0.0);
    };
    const auto secondsOf = [&](const std::function<bool()>& holds) {
        // Gives up after 60 seconds, so two levels that both last longer would look equal and fail
        // the comparison.
        const float start = battle.getTime();
        until([&] { return !holds(); }, 60);
        return static_cast<double>(battle.getTime() - start);
    };
    const auto strikes = [&] {
        // A strike must also clear the mine. Otherwise the answer is 0, which fails at any level
        // because each must be strictly above its predecessor, and the first above 0.
        runFor(5);
        return units().getFightUnitById("mine") ? 0 : sumOf("post");
    };

    const std::map<std::string, std::function<double(int sn)>> deeds{
        {"Bombing", [&](int sn) { return cast(sn, 29, 2), strikes(); }},
        {"Air strike", [&](int sn) { return aim(cast(sn, 5, 5), "post"), strikes(); }},
        {"Missile",
         [&](int sn) {
             // The damage must linger: four seconds later both the post and the tower have to have
             // lost more than the post had at first. Only the first part is compared between
             // levels.
             cast(sn, 29, 1);
             const double struck = strikes();
             runFor(4);
             return sumOf("d1") > 0 && sumOf("post") > struck && sumOf("tower") > struck ? struck : 0;
         }},
        {"Particle cannon",
         [&](int sn) {
             const auto use = cast(sn, 5, 5);
             // Nine requests in 4.5 seconds, of which exactly six may strike.
             for (int shot = 0; shot < 9; ++shot) aim(use, "post"), runFor(0.5f);
             return changes("post").size() == 6 ? sumOf("post") : 0;
         }},
        {"Flare",
         [&](int sn) {
             cast(sn, 28, 0, "tower");
             runFor(1);
             // Written 0.0 because all returns of a lambda must deduce the same type, and the last
             // one is a double.
             if (unit("a1").attackTarget() != &unit("tower") || unit("b1").attackTarget() != &unit("tower")) return 0.0;
             cast(sn, 2, 26);
             runFor(1);
             return unit("a1").isInPositionMass() ? secondsOf([&] { return unit("b1").isInPositionMass(); }) : 0;
         }},
        {"Medkit",
         [&](int sn) {
             for (const char* id : {"a1", "b1"}) unit(id).hurt(kTough / 2, DamageSource::OverTime, 0, "", 0, true);
             // The wounds just dealt have no attacker either, so they are in the list; healing is
             // summed from behind them.
             const int before = static_cast<int>(changes("a1").size());
             cast(sn, unit("a1").data->xgrid, unit("a1").data->ygrid - kMiddle);
             runFor(12);
             const auto healed = [&](const char* id) {
                 const std::vector<int> list = changes(id);
                 return -std::accumulate(list.begin() + before, list.end(), 0.0);
             };
             return healed("b1") > 0 ? healed("a1") : 0;
         }},
        {"Pulse",
         [&](int sn) {
             cast(sn, 29, 1);
             runFor(1);
             // Ends as soon as either of the two is free again, and leaves out the second already
             // run.
             return secondsOf([&] { return unit("tower").isInImmobilize() && unit("d1").isInImmobilize(); });
         }},
        {"Adrenaline",
         [&](int sn) {
             const auto shotsIn = [&](float seconds) {
                 const size_t before = said<msg::SCFightAtk>().size();
                 runFor(seconds);
                 return said<msg::SCFightAtk>().size() - before;
             };
             hold("d");
             // Shots and speed are taken before the cast as the measure to beat. Afterwards seven
             // seconds pass before the timing starts, so a boost of 10 seconds answers about 3,
             // and one shorter than 7 answers next to nothing.
             const size_t shots = shotsIn(6);
             const float speed = unit("a1").getRealSpeed();
             cast(sn, unit("a1").data->xgrid, unit("a1").data->ygrid - kMiddle);
             runFor(1);
             if (shotsIn(6) <= shots) return 0.0;
             return secondsOf([&] { return unit("a1").getRealSpeed() > speed; });
         }},
        {"Paratroopers",
         [&](int sn) {
             cast(sn, 29, kAway);
             runFor(3);
             int landed = 0;
             // The drop is at y 41, and beyond y 33 only summoned riflemen count, which keeps out
             // the troops that landed before the front.
             for (const FightUnit* each : units().getFighters(true))
                 landed += each->data->isSummoning && each->data->category == kRifleman % 1000 && each->data->ygrid > kMiddle + 4;
             return static_cast<double>(landed);
         }},
        {"Shield",
         [&](int sn) {
             cast(sn, unit("a1").data->xgrid, unit("a1").data->ygrid - kMiddle);
             runFor(1);
             // No time runs between the two readings, so nothing but this blow of 100 can change
             // the hp.
             const int before = hp("a1");
             unit("a1").hurt(100, DamageSource::Weapon, 0, "", 0, false);
             return hp("a1") == before ? rowOf<ConfSkill>(sn)->effectRange : 0;
         }},
    };
    for (const auto& [sn, row] : ConfSkill::m_rows) {
        // A skill without a deed stops the test here with its name, before deeds.at() would throw.
        ASSERT_TRUE(deeds.contains(row.name)) << row.name;
        arrange(sn);
        expectMoreThanBefore(row.name + std::to_string(sn / 100), row.level, deeds.at(row.name)(sn));
    }
}

} // namespace

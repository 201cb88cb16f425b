/*
 * Carries a battle from the input sent to the game to the result sent back, with one running
 * battle per client. The input and its callback wait in client.battle until a report with the same
 * battle id takes them out. The report is turned into hit points per unit id, these are judged by
 * rules for a raid, a defence or a boss, and the outcome is copied into a result message. The
 * callback then changes what the player owns and may add to that message, so it has to run before
 * the message is sent.
 */
#include "server/battle/Battles.h"

#include "server/Achievements.h"
#include "server/Bag.h"
#include "server/Bonuses.h"
#include "server/Purse.h"
#include "server/chat/Chat.h"
#include "server/Research.h"
#include "server/Statues.h"

#include <army.pb.h>
#include <session.pb.h>

#include <cstdio>
#include <optional>

namespace server {

// Keeps the input exactly as it was sent, because the report is measured against it and not
// against the player's present state.
struct RunningBattle {
    msg::SCBattleInfo input;
    Consequences consequences;
};

namespace {

// Hit points by a unit's id.
using Health = std::map<std::string, int64_t>;

constexpr int kBonusPercentPerStar = 10;
// Added to the battle's duration, in seconds: with a durtime of 180, a report of up to 190999
// milliseconds still passes, as the rest below a second is cut off.
constexpr int kGraceSeconds = 10;

// Puts soldiers, heroes, buildings, super weapons and the boss into one flat map, so an id must be
// unique across all these kinds; a repeated one would overwrite the earlier entry. A new kind of
// unit has to be noted here too, or healthLeft won't know its id and the judges' at() will throw.
Health healthGiven(const msg::SCBattleInfo& battle)
{
    Health given;
    const auto note = [&given](const auto& units) {
        for (const auto& unit : units) given[unit.id()] = unit.hp();
    };
    for (const msg::DBattleTroop& troop : battle.atksoldiers()) note(troop.soldiers());
    for (const msg::DBattleHeroActor& hero : battle.herounits()) note(hero.actors());
    for (const msg::DBattleTroop& troop : battle.defsoldiers()) note(troop.soldiers());
    for (const msg::DBattleNPCTroop& troop : battle.npcbattleinfo().npctroops()) note(troop.npcsoldiers());
    note(battle.buildings());
    if (battle.has_atksuperweapon()) given[battle.atksuperweapon().battleid()] = battle.atksuperweapon().hp();
    if (battle.has_defsuperweapon()) given[battle.defsuperweapon().battleid()] = battle.defsuperweapon().hp();
    if (battle.has_bossbattleinfo()) given[battle.bossbattleinfo().bossunit().id()] = battle.bossbattleinfo().bossunit().hp();
    return given;
}

// What the report leaves to everybody; who is not named has not been touched. Nothing when it cannot be true. Units that the
// battle made don't count.
std::optional<Health> healthLeft(const msg::SCBattleInfo& battle, const msg::CSBattleResult& report)
{
    const Health given = healthGiven(battle);
    Health left;
    // Checks one reported unit and enters it in left as a side effect. For a unit sent with 500
    // hit points, 0 to 500 pass, while -1 and 501 fail. A second mention of the same id fails as
    // well, because emplace then inserts nothing.
    const auto holds = [&](const auto& unit) {
        const auto known = given.find(unit.id());
        // Units made during the battle are recognised by their id prefix and are not entered in
        // left, so the judges never meet them.
        if (known == given.end()) return unit.id().starts_with(battle.summoningunitprefix());
        return unit.hp() >= 0 && unit.hp() <= known->second && left.emplace(unit.id(), unit.hp()).second;
    };
    const bool inTime = report.actualbattleelapse() >= 0 && report.actualbattleelapse() / 1000 <= battle.durtime() + kGraceSeconds;
    const bool possible = inTime && report.battletype() == battle.battletype() && std::ranges::all_of(report.soldiers(), holds) &&
                          std::ranges::all_of(report.buidlings(), holds);
    // insert leaves existing keys alone: reported units keep their reported value, and the others
    // get their full hit points. After this every id of the input is in left, which the at() calls
    // further down rely on.
    left.insert(given.begin(), given.end());
    return possible ? std::optional(left) : std::nullopt;
}

// A star for the headquarters, one for half of the base, one for all of it; buildings weigh by their hit points.
Outcome judgeBase(Tables& tables, const msg::SCBattleInfo& battle, const Health& left)
{
    Outcome outcome;
    int64_t whole = 0, destroyed = 0;
    for (const msg::DBattleBuilding& building : battle.buildings()) {
        const auto kind = static_cast<int>(tables.number(kBuildings, building.sn(), "buildingClass"));
        // Kinds without this flag count neither for the percentage nor for stars or loot.
        if (!tables.number("ConfBuildingClass", kind, "battleReport")) continue;
        whole += building.hp();
        // Damage alone earns nothing: a building with one hit point left counts as standing, and
        // its stores stay out of the loot.
        if (left.at(building.id()) > 0) continue;
        destroyed += building.hp();
        if (building.type() == Headquarters) ++outcome.stars;
        for (const msg::DBattleBuildingResource& resource : building.resources()) outcome.loot[resource.type()] += resource.count();
    }
    // Rounds down, so 999 of 1000 hit points give 99 percent and not the star for the whole base.
    outcome.percent = whole > 0 ? static_cast<int>(destroyed * 100 / whole) : 0;
    // Gives 0 below 50 percent, 1 from 50 to 99 and 2 at 100. A destroyed headquarters of 400 hit
    // points and other ruins of 200, in a base of 1000, make 60 percent and two stars.
    outcome.stars += outcome.percent / 50;
    outcome.won = outcome.stars > 0;
    return outcome;
}

// Held, when the raiders have earned no star by the time that all of them are dead or the time is up.
Outcome judgeDefence(Tables& tables, const msg::SCBattleInfo& battle, const Health& left, int seconds)
{
    // Judges the raid from the raiders' side first and then turns it round. Only its percentage
    // and its victory are used; its loot is dropped.
    const Outcome raid = judgeBase(tables, battle, left);
    Outcome outcome;
    // Stays true when there are no raiders at all, which counts as having beaten them.
    bool allDead = true;
    for (const msg::DBattleNPCTroop& troop : battle.npcbattleinfo().npctroops())
        for (const msg::DBattlleNPCActor& raider : troop.npcsoldiers())
            if (left.at(raider.id()) == 0) outcome.fallen.push_back({0, raider.sn()});
            else allDead = false;
    outcome.percent = raid.percent;
    // The seconds were rounded down, hence the one added: 179.6 seconds arrive as 179 and still
    // fill a durtime of 180.
    outcome.won = !raid.won && (allDead || seconds + 1 >= battle.durtime());
    // Under 10 percent destroyed gives three stars, 10 to 29 two, and anything above one. A held
    // base is always below 50 percent, since 50 would have given the raiders a star.
    outcome.stars = !outcome.won ? 0 : raid.percent < 10 ? 3 : raid.percent < 30 ? 2 : 1;
    if (!outcome.won) outcome.message = raid.won ? "The raiders have overrun the base." : "You gave up before the raiders were beaten.";
    return outcome;
}

// Every hit counts; the stars are for each third of its hit points.
Outcome judgeBoss(const msg::DBattleBossUnit& boss, const Health& left)
{
    Outcome outcome;
    // Cannot be negative, because healthLeft accepts no more hit points than the boss was given.
    outcome.bossDamage = boss.hp() - left.at(boss.id());
    outcome.percent = static_cast<int>(outcome.bossDamage * 100 / std::max(boss.hp(), 1));
    // Both divisions round down, so the stars come at 34, 67 and 100 percent. A boss of 1000 hit
    // points with 400 left has taken 60 percent: 180 / 100 is one star.
    outcome.stars = outcome.percent * 3 / 100;
    outcome.won = outcome.stars > 0;
    return outcome;
}

// A WaveBattle goes first because the player defends there, and its fallen are raiders. In the
// other battles the fallen are the attacker's soldiers at exactly zero hit points, each with the
// building he came from, so that takeLosses can find him.
Outcome judge(Tables& tables, const msg::SCBattleInfo& battle, const Health& left, int seconds)
{
    if (battle.battletype() == WaveBattle) return judgeDefence(tables, battle, left, seconds);
    Outcome outcome = battle.has_bossbattleinfo() ? judgeBoss(battle.bossbattleinfo().bossunit(), left) : judgeBase(tables, battle, left);
    for (const msg::DBattleTroop& troop : battle.atksoldiers())
        for (const msg::DBattleActor& soldier : troop.soldiers())
            if (left.at(soldier.id()) == 0) outcome.fallen.push_back({troop.buildingid(), soldier.sn()});
    return outcome;
}

// One decimal, so 1 of 3 becomes 33.3%. A whole of zero is taken as 1 to avoid dividing by zero.
std::string percentText(int64_t part, int64_t whole)
{
    char text[32];
    std::snprintf(text, sizeof text, "%.1f%%", 100.0 * static_cast<double>(part) / static_cast<double>(std::max<int64_t>(whole, 1)));
    return text;
}

// The shares are of the boss's totalhp, not of the hit points its unit had in this battle. The
// best damage includes this battle: 500 now against 300 before shows 500.
void describeBoss(msg::DBattleResultBoss& told, const msg::DBattleBossInfo& boss, int64_t damage)
{
    told.set_bossoncehurt(damage);
    told.set_onceper(percentText(damage, boss.totalhp()));
    told.set_bossmaxhurt(std::max(damage, boss.maxhurt()));
    told.set_maxper(percentText(told.bossmaxhurt(), boss.totalhp()));
}

// Makes one entry per kind of unit with its number, in the order of the actor ids. The skin is
// taken from the attacker's troop of the same kind, if it wears one.
void listFallen(msg::SCBattleResult& result, const msg::SCBattleInfo& battle, const Outcome& outcome)
{
    std::map<int, int> counts;
    for (const Outcome::Fallen& unit : outcome.fallen) ++counts[unit.actor];
    for (const auto& [actor, count] : counts) {
        msg::DBattleActorResult& lost = *result.add_actorresult();
        lost.set_sn(actor);
        lost.set_amount(count);
        for (const msg::DBattleTroop& troop : battle.atksoldiers())
            if (troop.actorsn() == actor && troop.has_battleskin()) *lost.mutable_battleskin() = troop.battleskin();
    }
}

// The remaining hit points are told in parts of 10000: 200 left of 800 gives 2500.
void describeWeapon(msg::DBattleSuperWeaponSCResult& told, const msg::DBattleSuperWeapon& weapon, const Health& left)
{
    constexpr int kWhole = 10000;
    told.set_sn(weapon.sn());
    told.set_skinsn(weapon.skinsn());
    told.set_hpper(static_cast<int>(left.at(weapon.battleid()) * kWhole / std::max(weapon.hp(), 1)));
}

// Also serves rejected reports, with an empty outcome and zero seconds. The fields set to zero are
// the starting values for a battle that pays nothing; consequences such as payLoot overwrite them.
msg::SCBattleResult resultOf(const msg::SCBattleInfo& battle, const Outcome& outcome, int seconds)
{
    msg::SCBattleResult result;
    result.set_timestamp(static_cast<float>(seconds));
    result.set_battletype(battle.battletype());
    result.set_iswin(outcome.won);
    result.set_levelresult(outcome.stars);
    result.set_destroyper(outcome.percent);
    result.set_battletimecost(seconds * 1000);
    result.set_battleresultmessage(outcome.message);
    result.set_conquermode(battle.conquermode());
    result.set_rewardpercent(0);
    result.set_cup(0);
    result.set_sparrewardpercent(0);
    result.set_invadereward(0);
    result.set_isresist(false);
    result.set_medalchange(0);
    result.set_battlepoint(0);
    listFallen(result, battle, outcome);
    if (battle.has_bossbattleinfo()) describeBoss(*result.mutable_bossresult(), battle.bossbattleinfo(), outcome.bossDamage);
    return result;
}

// Adds the bonus and rounds down: 1000 with 35 percent pays 1350, and 5 with 10 percent stays 5.
// The result shows the amount both without and with the bonus.
void pay(Client& client, int currency, int64_t amount, int bonusPercent, msg::SCBattleResult& result)
{
    const int64_t total = amount * (100 + bonusPercent) / 100;
    // Nothing is booked or listed for an empty amount, so payLoot can tell by the list whether
    // anything was paid.
    if (total <= 0) return;
    Purse(client).add(currency, total);
    msg::DBattleResourceResult& paid = *result.add_resource();
    paid.set_type(currency);
    paid.set_factresource(static_cast<int>(amount));
    paid.set_totalresource(static_cast<int>(total));
}

} // namespace

bool beginBattle(Client& client, const msg::SCBattleInfo& battle, Consequences consequences)
{
    // all_of is also true for an empty list, so an attack with no troops is refused like one whose
    // troops have no soldiers. In a WaveBattle the player defends and needs none. A refusal leaves
    // a battle that is already running untouched.
    if (battle.battletype() != WaveBattle &&
        std::ranges::all_of(battle.atksoldiers(), [](const msg::DBattleTroop& troop) { return troop.soldiers().empty(); })) {
        client.refuse(kNoTroops);
        return false;
    }
    client.battle = std::make_shared<RunningBattle>(RunningBattle{battle, std::move(consequences)});
    client.send(battle);
    return true;
}

// Writes the new totals, not the increments, into a message holding just the changed fields. That
// same message is merged into the saved player and sent to the game, so both end up with the same
// numbers.
static void countVictory(Client& client, saved::Player& player, const msg::SCBattleInfo& battle, int stars)
{
    constexpr int kAllStars = 3;
    countFeat(client, player, Feat::BattlesWon, 1);
    const msg::DHuman& human = player.human();
    msg::SCHumanInfoChange told;
    // Whoever is not the attacker by id is counted as the defender, as in a WaveBattle.
    if (battle.attacker().id() == human.id()) {
        told.mutable_human()->set_attackwinamount(human.attackwinamount() + 1);
        told.mutable_human()->set_attackwintotalamount(human.attackwintotalamount() + 1);
        told.mutable_human()->set_threestaramount(human.threestaramount() + (stars == kAllStars));
    } else {
        told.mutable_human()->set_defencewinamount(human.defencewinamount() + 1);
        told.mutable_human()->set_defencewintotalamount(human.defencewintotalamount() + 1);
    }
    player.mutable_human()->MergeFrom(told.human());
    client.send(told);
}

void endBattle(Client& client, saved::Player& player, const msg::CSBattleResult& report)
{
    if (!client.battle || report.battleid() != client.battle->input.battleid()) return client.refuse("This battle is not being fought.");
    // Moving it out empties client.battle before anything is paid, so a repeated report is refused
    // and the consequences run once. The local pointer keeps the battle alive while its callback
    // runs, even if that begins another one.
    const std::shared_ptr<RunningBattle> battle = std::move(client.battle);
    const std::optional<Health> left = healthLeft(battle->input, report);
    if (!left) {
        // The game waits for a result before it lets the player leave.
        msg::SCBattleResult lost = resultOf(battle->input, {}, 0);
        lost.set_battleresultmessage("This battle cannot have happened, and does not count.");
        // Leaves before the battle is remembered and before its consequences, so losses are not
        // taken either.
        return client.send(lost);
    }

    const int seconds = report.actualbattleelapse() / 1000;
    const Outcome outcome = judge(client.world.tables, battle->input, *left, seconds);
    msg::SCBattleResult result = resultOf(battle->input, outcome, seconds);
    result.set_uploadreport(!battle->input.has_bossbattleinfo()); // whom a replay doesn't show
    client.lastBattle = report.battleid();
    // Zero stands for no battle to replay, as after a boss.
    player.mutable_forces()->set_lastbattle(result.uploadreport() ? report.battleid() : 0);
    rememberBattle(player, battle->input, outcome.won);
    client.world.players.changed();
    // An empty callback marks a drill: it is remembered like other battles, but no victory is
    // counted.
    if (battle->consequences) {
        if (battle->input.has_atksuperweapon()) describeWeapon(*result.mutable_superweaponresult(), battle->input.atksuperweapon(), *left);
        battle->consequences(client, player, outcome, result);
        if (outcome.won) countVictory(client, player, battle->input, outcome.stars);
    } else {
        result.clear_actorresult(); // all get up again
    }
    client.send(result);
}

void takeLosses(Client& client, saved::Player& player, const Outcome& outcome)
{
    Tables& tables = client.world.tables;
    // Collects the losses by building, so that each building gets one message however many of its
    // units fell.
    std::map<int64_t, msg::SCRemoveActor> removals;
    for (const Outcome::Fallen& unit : outcome.fallen) {
        saved::Building* home = findBuilding(player, unit.home);
        // Lent units have no building of the player's and are passed over here, which is why they
        // cost nothing.
        if (!home) continue;
        // By kind: research may have promoted him during the battle.
        const auto held = std::ranges::find(*home->mutable_actors(), tables.number(kActors, unit.actor, "category"), [&](int actor) {
            return tables.number(kActors, actor, "category");
        });
        // He may have left the building since the battle began; then there is nothing to take.
        if (held == home->mutable_actors()->end()) continue;
        removals[unit.home].set_id(unit.home);
        // Tells the row he has now, not the one he fought with. It must be read before the erase
        // below, which invalidates the iterator.
        removals[unit.home].add_actorconfid(*held);
        home->set_lastactor(*held);
        home->mutable_actors()->erase(held);
    }
    for (const auto& [home, removal] : removals) client.send(removal);
    client.world.players.changed();
}

void payLoot(Client& client, const Outcome& outcome, msg::SCBattleResult& result)
{
    if (!outcome.won) return result.set_battleresultmessage("The defence has held. Without a star there is no loot.");
    // The percentages are added, not multiplied: two stars and a loot bonus of 15 make 35 percent.
    const int bonus = kBonusPercentPerStar * outcome.stars + bonusOf(*client.player(), Effect::Loot);
    for (const auto& [currency, amount] : outcome.loot) pay(client, currency, amount, bonus, result);
    payStatueSpoils(client, outcome.stars, result);
    payResearchSpoils(client, outcome.stars, result);
    // Shows only the stars' share of the bonus, and only when something is listed as paid. It
    // therefore has to come after the payments above.
    if (!result.resource().empty()) result.set_rewardpercent(kBonusPercentPerStar * outcome.stars);
}

void payItems(Client& client, int item, int count, msg::SCBattleResult& result)
{
    giveItems(client, *client.player(), item, count);
    // Looks for a line with the same item first, so paying 3 and later 2 of it shows one line of
    // 5.
    const auto listed = std::ranges::find(*result.mutable_items(), item, &msg::DItemReward::sn);
    msg::DItemReward& shown = listed == result.mutable_items()->end() ? *result.add_items() : *listed;
    shown.set_sn(item);
    shown.set_amount(shown.amount() + count);
}

// Unlike payLoot, this adds nothing for stars, so the caller's amount must already reflect them.
void payReward(Client& client, int currency, int64_t amount, msg::SCBattleResult& result)
{
    const bool isCounted = currency == Diamond || currency == Challenge;
    pay(client, currency, amount, isCounted ? 0 : bonusOf(*client.player(), Effect::Loot), result);
}

void plunder(World& world, saved::Player& defender, const Outcome& outcome)
{
    if (!outcome.won) return;
    msg::DHuman& human = *defender.mutable_human();
    // Takes the amounts without the attacker's bonus: he may receive 1350 where 1000 is taken
    // here. The stock may have shrunk during the battle, so it stops at zero.
    for (const auto& [currency, amount] : outcome.loot) setStock(human, currency, std::max<int64_t>(0, stockOf(human, currency) - amount));
    defender.mutable_forces()->set_plundered(true);
    world.players.changed();
}

} // namespace server

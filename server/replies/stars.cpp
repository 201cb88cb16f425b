// What the research agency does beside its lines: stars for blueprints, new kinds of units for their parts, and military
// technologies for zhanji.
#include "server/Bag.h"
#include "server/Bonuses.h"
#include "server/City.h"
#include "server/Purse.h"
#include "server/Research.h"
#include "server/battle/Battles.h"

#include <kept/research.pb.h>
#include <shared.pb.h>
#include <tech.pb.h>

namespace server {

namespace {

// Raises units and buildings by stars, activates kinds of units and levels military technologies,
// with conditions and prices taken from the tables. What a player has reached is in his research
// record, read through researchOf and written through changeResearch. The record holds only what
// he has changed himself; for the rest the helpers supply the starting state. Each handler makes
// its checks first, then takes the price, and writes the record last, so a refusal leaves
// everything as it was. The functions at the end give the resulting strengths, descriptions and
// battle spoils to other code.
constexpr const char *kStars = "ConfStarLevel", *kKinds = "ConfActorType";
constexpr const char* kBuildingStars = "ConfBuildStarLevel";
constexpr const char *kMilitary = "ConfTechnology", *kMilitaryTypes = "ConfTechnologyType";

// A player without a record gets the empty default, in which every lookup finds nothing.
const saved::Research& researchOf(const saved::Player& player) { return player.GetExtension(saved::research); }
// Marks the players as changed at once, so call it to write, not to look.
saved::Research& changeResearch(Client& client)
{
    client.world.players.changed();
    return *client.player()->MutableExtension(saved::research);
}

// 0 without one.
int starRow(Tables& tables, int category, int stars)
{
    for (const auto& [sn, row] : tables.rows(kStars))
        if (field(tables, kStars, sn, "category") == category && field(tables, kStars, sn, "starLevel") == stars) return sn;
    return 0;
}

// 0 for a type that gets no stars by research.
int buildingStarRow(Tables& tables, const saved::Player& player, int type)
{
    // The value held is a row of the star table, not a number of stars. Without one, the type's
    // first row marked isTeck is where it starts.
    const auto& held = researchOf(player).buildingstars();
    if (const auto own = held.find(type); own != held.end()) return own->second;
    for (const auto& [sn, row] : tables.rows(kBuildingStars))
        if (field(tables, kBuildingStars, sn, "isTeck") && field(tables, kBuildingStars, sn, "buildingType1") == type) return sn;
    return 0;
}

// The row of ConfActor that he has researched of a kind.
int unitOf(Tables& tables, const saved::Player& player, int category)
{
    return researchedLevelOf(tables, player, field(tables, kKinds, category, "actorSn"));
}

// A copy: changes to it count only when they are written back, as inject does. A type he has not
// begun gets its first row and no experience.
saved::Research::Military militaryOf(Tables& tables, const saved::Player& player, int type)
{
    const auto& held = researchOf(player).military();
    if (const auto own = held.find(type); own != held.end()) return own->second;
    saved::Research::Military first;
    for (const auto& [sn, row] : tables.rows(kMilitary))
        if (!first.has_row() && field(tables, kMilitary, sn, "technologyType") == type) first.set_row(sn);
    return first;
}

void addStar(Client& client, saved::Player& player, const msg::CSSoldierStarUpgrade& request)
{
    Tables& tables = client.world.tables;
    const int category = request.actortype(), stars = starsOf(player, category);
    const int row = starRow(tables, category, stars), unit = unitOf(tables, player, category);
    // The row of the present stars holds the conditions and price of the next one, and the next
    // row must exist too. To go from 2 to 3 stars, row 2 is paid and row 3 only looked for.
    if (row == 0 || starRow(tables, category, stars + 1) == 0) return client.refuse("These units can't get another star.");
    if (!isActivated(tables, player, unit)) return client.refuse("These units are not activated yet.");
    if (field(tables, kActors, unit, "level") < field(tables, kStars, row, "needLevel"))
        return client.refuse("These units' level is too low.");
    // The last check, because it already takes the blueprints when there are enough.
    if (!takeItems(client, player, field(tables, kStars, row, "blueprintId"), field(tables, kStars, row, "quantity")))
        return client.refuse("You have too few blueprints.");
    (*changeResearch(client).mutable_stars())[category] = stars + 1;
    msg::SCSoldierStarUpgrade answer;
    answer.mutable_soldierstar()->set_actortype(category);
    answer.mutable_soldierstar()->set_level(stars + 1);
    client.send(answer);
}

void addBuildingStar(Client& client, saved::Player& player, const msg::CSTechBuildingUpStar& request)
{
    Tables& tables = client.world.tables;
    // The rows of a type follow one another, so the next star is the next row.
    const int type = request.buildingtype(), held = buildingStarRow(tables, player, type), next = held + 1;
    const auto of = [&](const char* name) { return field(tables, kBuildingStars, next, name); };
    // Past a type's last star the next row belongs to another type or to none, and the comparison
    // catches both.
    if (held == 0 || of("buildingType1") != type) return client.refuse("These buildings can't get another star.");
    if (field(tables, kBuildings, researchedLevelOf(tables, player, firstLevelOf(type)), "level") < of("needLevel"))
        return client.refuse("These buildings' level is too low.");
    const std::pair<int, int> prices[] = {{of("blueprintId1"), of("quantity1")}, {of("blueprintId2"), of("quantity2")}};
    // Both materials are checked before either is taken, or a lack of the second would cost him
    // the first.
    for (const auto& [item, count] : prices)
        if (countItems(player, item) < count) return client.refuse("You have too few of the materials.");
    for (const auto& [item, count] : prices)
        if (count > 0) takeItems(client, player, item, count);
    (*changeResearch(client).mutable_buildingstars())[type] = next;
    msg::SCTechBuildingUpStar answer;
    answer.mutable_dtechbuildingstar()->set_buildingtype(type);
    // The level sent here is the row, as in describeResearch, whereas units are sent their number
    // of stars.
    answer.mutable_dtechbuildingstar()->set_level(next);
    client.send(answer);
}

void describe(Tables& tables, const saved::Player& player, int category, msg::DActiveActor& actor)
{
    actor.set_actortypes(category);
    actor.set_sn(unitOf(tables, player, category));
}

void activate(Client& client, saved::Player& player, const msg::CSSoldierActive& request)
{
    Tables& tables = client.world.tables;
    const int unit = unitOf(tables, player, request.actortype());
    // Also refuses units that have no parts as a price, since isActivated counts them as active
    // from the start.
    if (isActivated(tables, player, unit)) return client.refuse("These units need no activation.");
    if (levelOf(client.world, player, field(tables, kActors, unit, "barrackBuildingType")) < field(tables, kActors, unit, "barrackLevel"))
        return client.refuse("A building's level is too low for this.");
    if (!takeItems(client, player, field(tables, kActors, unit, "unlockItemId"), field(tables, kActors, unit, "unlockItemNum")))
        return client.refuse("You have too few parts.");
    // The kind is kept, not the row of the unit, so it stays active when research brings the unit
    // to a higher row.
    changeResearch(client).add_activated(request.actortype());
    msg::SCSoldierActive answer;
    describe(tables, player, request.actortype(), *answer.add_activeactor());
    client.send(answer);
}

// Once, or as often as the next level needs. Every fifth injection of a level counts twice.
void inject(Client& client, saved::Player& player, int type, bool once)
{
    constexpr int kCriticalEvery = 5;
    Tables& tables = client.world.tables;
    // The injections are tried on this copy. Until the merits are known to suffice, neither the
    // record nor the purse is touched.
    saved::Research::Military tech = militaryOf(tables, player, type);
    // The row is captured by value, so this keeps reading the old level even after tech has moved
    // to the next one.
    const auto of = [&, row = tech.row()](const char* name) { return field(tables, kMilitary, row, name); };
    const int cost = of("injectionResCount"), needed = of("needResCount");
    // A cost below 1 must end here too: it is a divisor in the loop, and without it the experience
    // would never grow.
    if (of("nextSn") < 1 || cost < 1) return client.refuse("This technology has its highest level.");
    if (levelOf(client.world, player, ResearchAgency) < field(tables, kMilitaryTypes, type, "laboratoryLevel"))
        return client.refuse("The research agency's level is too low.");
    if (player.human().level() < of("needHumanLevel")) return client.refuse("Your level is too low for this.");

    int64_t spent = 0;
    int criticals = 0;
    // Runs at least once, even if experience carried over already meets the need.
    do {
        // Counted in steps of the cost, and a double one makes two steps. At a cost of 10, the
        // injection at 40 is the fifth step and leads to 60; the next double one comes at 90.
        const bool critical = (tech.exp() / cost + 1) % kCriticalEvery == 0;
        criticals += critical;
        spent += cost;
        tech.set_exp(tech.exp() + (critical ? 2 : 1) * cost);
    } while (!once && tech.exp() < needed);
    Purse purse(client);
    // All or nothing: when the merits don't cover the whole run up to the next level, none of it
    // is done.
    if (purse.stock(Zhanji) < spent) return client.refuse("You have too few merits. Victories bring more.");
    const bool upgraded = tech.exp() >= needed;
    if (upgraded) {
        tech.set_row(of("nextSn"));
        // The surplus goes on to the next level. With 50 needed at a cost of 10, the double
        // injection at 40 gives 60, and 10 are left over.
        tech.set_exp(tech.exp() - needed);
    }
    purse.add(Zhanji, -spent);
    (*changeResearch(client).mutable_military())[type] = tech;
    // The bonus depends on the row alone, so experience without a new level changes nothing.
    if (upgraded) renewBonuses(client, player);

    msg::SCMilitaryUpdateNew answer;
    answer.mutable_militarytech()->set_id(tech.row());
    answer.mutable_militarytech()->set_exp(tech.exp());
    answer.set_criticalnum(criticals);
    answer.set_isupgrade(upgraded);
    client.send(answer);
}

void injectOnce(Client& client, saved::Player& player, const msg::CSAddMilitaryExp& request)
{
    inject(client, player, request.type(), true);
}
void injectAll(Client& client, saved::Player& player, const msg::CSAutoAddMilitaryExp& request)
{
    inject(client, player, request.type(), false);
}

const Replies agency{&addStar, &addBuildingStar, &activate, &injectOnce, &injectAll};

} // namespace

int starsOf(const saved::Player& player, int category)
{
    const auto& held = researchOf(player).stars();
    const auto own = held.find(category);
    // Units start with one star, which is not in the record.
    return own == held.end() ? 1 : own->second;
}

bool isActivated(Tables& tables, const saved::Player& player, int actor)
{
    // Units that cost no parts are active for everyone, the others once their kind is in the list.
    return field(tables, kActors, actor, "unlockItemNum") == 0 ||
           std::ranges::count(researchOf(player).activated(), field(tables, kActors, actor, "category")) > 0;
}

int militaryPercent(Tables& tables, const saved::Player& player, int type)
{
    // Asks for the record first, because militaryOf would hand out the first row, with its effect,
    // also for a technology never begun. From the first injection on, that row counts.
    return researchOf(player).military().contains(type) ? field(tables, kMilitary, militaryOf(tables, player, type).row(), "effectNum") : 0;
}

// Military technologies do nothing for the fleet.
Strength unitStrength(Tables& tables, const saved::Player& player, int category)
{
    const int star = starRow(tables, category, starsOf(player, category));
    // A landSea of 1 marks the fleet, which keeps its stars' share.
    const bool onLand = field(tables, kKinds, category, "landSea") != 1;
    // Stars and technology are added, not multiplied: 10 and 5 make 15.
    return {field(tables, kStars, star, "hitpointsAdd") + (onLand ? militaryPercent(tables, player, Military::UnitHitPoints) : 0),
            field(tables, kStars, star, "damageAdd") + (onLand ? militaryPercent(tables, player, Military::UnitDamage) : 0)};
}

// For buildings whose stars come with their level. The last fitting row wins, so the rows of a
// type must rise in needLevel: with needs of 1, 5 and 10, a building of level 7 gets the second.
int towerStarsOf(Tables& tables, int conf)
{
    int best = 0;
    for (const auto& [sn, row] : tables.rows(kBuildingStars)) {
        const auto of = [&, star = sn](const char* name) { return field(tables, kBuildingStars, star, name); };
        if (!of("isTeck") && of("buildingType1") == field(tables, kBuildings, conf, "buildingType1") &&
            of("needLevel") <= field(tables, kBuildings, conf, "level"))
            best = sn;
    }
    return best;
}

Strength buildingStrength(Tables& tables, const saved::Player& player, int conf)
{
    const int researched = buildingStarRow(tables, player, field(tables, kBuildings, conf, "buildingType1"));
    // Researched stars go first; the level decides only for types that have none by research.
    const int star = researched ? researched : towerStarsOf(tables, conf);
    return {field(tables, kBuildingStars, star, "hitpointsAdd") + militaryPercent(tables, player, Military::BuildingHitPoints),
            field(tables, kBuildingStars, star, "damageAdd") + militaryPercent(tables, player, Military::BuildingDamage)};
}

void describeResearch(Tables& tables, const saved::Player& player, msg::SCBuildingResearchAgency& message)
{
    for (const auto& [category, level] : researchOf(player).stars()) {
        msg::DSoldierStar& star = *message.add_soldierstars();
        star.set_actortype(category);
        star.set_level(level);
    }
    for (const auto& [sn, row] : tables.rows(kBuildingStars)) {
        const int type = field(tables, kBuildingStars, sn, "buildingType1");
        // Lets through just the row where a type now stands, so each researchable type is sent
        // once, also one still at its start. Types without research give 0 and drop out.
        if (buildingStarRow(tables, player, type) != sn) continue;
        msg::DTechBuildingStar& star = *message.add_techbuildingstars();
        star.set_buildingtype(type);
        star.set_level(sn);
    }
    for (const int category : researchOf(player).activated()) describe(tables, player, category, *message.add_activeactor());
    for (const auto& [type, held] : researchOf(player).military()) {
        msg::DMilitaryTech& tech = *message.add_militarytechs();
        tech.set_id(held.row());
        tech.set_exp(held.exp());
    }
}

void payResearchSpoils(Client& client, int stars, msg::SCBattleResult& result)
{
    constexpr int kBlueprint = 40001, kPrototypePart = 40002, kZhanjiPerStar = 50, kAllStars = 3;
    // Nothing is paid for a defeat or without a research agency. Three stars bring 150 merits, 3
    // blueprints and a prototype part; one star brings 50 and 1.
    if (stars < 1 || levelOf(client.world, *client.player(), ResearchAgency) == 0) return;
    Purse(client).add(Zhanji, kZhanjiPerStar * stars);
    payItems(client, kBlueprint, stars, result);
    if (stars >= kAllStars) payItems(client, kPrototypePart, 1, result);
}

} // namespace server

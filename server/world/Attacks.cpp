/*
 * Takes a scouting or an attack from the request to what a victory makes of the place. Requests
 * and paid exchanges enter through strike(), where aimAt() settles the aim; assault() then checks,
 * charges, answers and begins the battle. Defender, price and hoard are worked out from the place
 * and the aim, by the same functions for scouting as for fighting. spoilsOfVictory() keeps a copy
 * of the place for the time after the battle: it pays the hoard, and lets the functions of
 * AtVictory change the place only if it is still the one that was fought for.
 */
#include "server/world/Attacks.h"

#include "server/Calendar.h"
#include "server/Exchange.h"
#include "server/Neighbours.h"
#include "server/Views.h"
#include "server/battle/Bases.h"
#include "server/world/Conquests.h"
#include "server/world/Fights.h"

namespace server {

namespace {

constexpr int kAttackPlace = 8; // among the functions that a player pays for
constexpr const char* kGarrisons = "ConfMissionNpc";

// ---- Who defends

saved::Player garrisonOf(World& world, const Place& place)
{
    const int level = levelOfPlace(world, place);
    saved::Player garrison = makeEnemy(world.tables.text(kPlaces, place.id(), "name"), level);
    garrison.mutable_human()->set_medals(field(world.tables, kGarrisons, place.npcid(), "medal"));
    // A known holder replaces the whole human record, so the medals from the garrison's row last
    // only where no known player lives. The base is still built for the level of the place's row,
    // not for his.
    if (const saved::Player* holder = holderOf(world, place)) {
        *garrison.mutable_human() = holder->human();
        garrison.set_serverid(holder->serverid());
    }
    buildBase(world, garrison, level, static_cast<uint32_t>(place.id()));
    if (level == 1) disarm(world, garrison); // for a player's first troops
    return garrison;
}

// Only in a city does a player defend in person.
saved::Player defenderOf(World& world, const Place& place, Aim aim)
{
    saved::Player* lord = aim == Aim::Conquest ? ownerOf(world, place) : nullptr;
    // Outside a city this is null, which means a garrison. In a city a conquest is fought against
    // the lord if he is known, and anything else against the inhabitant; with neither, the
    // garrison steps in. In a revolt the inhabitant is the lord himself, as bindCity() has it.
    saved::Player* commander = place.type() != CityPlace ? nullptr : lord ? lord : holderOf(world, place);
    return commander ? withBase(world, *commander) : garrisonOf(world, place);
}

// What the garrison of a point guards. Anywhere else the loot lies in the stores.
std::vector<Price> hoardOf(Tables& tables, const Place& place)
{
    constexpr std::pair<int, const char*> kColumns[] = {
        {Oil, "petroleumResource"}, {Gold, "goldResource"}, {Steel, "steelResource"}, {Crystal, "crystalResource"}};
    // Only amounts above 0 get in. An empty hoard therefore means that no column promises
    // anything, and spoilsOf() then puts the stores at stake instead.
    std::vector<Price> hoard;
    for (const auto& [currency, column] : kColumns)
        if (const int64_t amount = tables.number("ConfPveReward", place.npcid(), column); amount > 0) hoard.push_back({currency, amount});
    return hoard;
}

Spoils spoilsOf(Tables& tables, const Place& place) { return hoardOf(tables, place).empty() ? Spoils::AtStake : Spoils::None; }

// ---- What is allowed, and its price

// Not for a raid, however long he waits.
bool isOffLimits(const saved::Player& player, const Place& place)
{
    return place.type() == Site || place.relation() == Held || place.relation() == Lord || place.player().id() == player.human().id();
}

// Null when nothing speaks against it.
const char* objection(World& world, const saved::Player& player, const Place* place, Aim aim)
{
    if (!place) return "There is no such place.";
    // Settled before isOffLimits(), which would refuse the lord's city. A revolt so skips the
    // checks of march and daily count as well.
    if (aim == Aim::Revolt) return place->relation() == Lord ? nullptr : "This is not the city of your lord.";
    if (isOffLimits(player, *place)) return "This place can't be attacked.";
    if (aim == Aim::Conquest && place->invadestatus() != Outgoing) return "Only a city that you have invaded can be conquered.";
    // Marches in either direction count: a stranger whose army is laid out to arrive in 25 minutes
    // can't be raided until then.
    if (place->invadestatus() != NoInvasion && place->leftfortresstimestamp() > world.now()) return "The army is still on the march.";
    if (place->type() == LimitedPoint && place->count() < 1) return "You have no raids left here today.";
    return nullptr;
}

// A garrison has a price of its own.
Price priceOf(World& world, const saved::Player& player, const Place& place, Aim aim)
{
    // A row for the garrison wins over any fare, whatever the aim. A revolt has no fare of its
    // own: it costs Fare::Attack, unless the place has an outgoing march.
    if (world.tables.has(kGarrisons, place.npcid()))
        return {field(world.tables, kGarrisons, place.npcid(), "attResType"), world.tables.number(kGarrisons, place.npcid(), "attackCost")};
    return priceOf(world, player,
                   aim == Aim::Conquest               ? Fare::Conquest
                   : place.invadestatus() == Outgoing ? Fare::AfterMarch
                                                      : Fare::Attack);
}

// ---- Victories

// A beaten garrison leaves its oil behind; a beaten commander stays a while for a rematch.
void sack(const Victory& victory)
{
    constexpr int64_t kRecovery = 6 * kHour;
    World& world = victory.client.world;
    // This looks at the place as it was fought for, since functions called earlier for the same
    // victory may already have changed victory.place.
    if (victory.aim != Aim::Raid || victory.before.type() != CityPlace || victory.before.invadestatus() != NoInvasion) return;
    if (!victory.place.has_player()) return clearPlace(world, victory.place);
    // isOffLimits() does not refuse this relation, so he can be attacked again right away.
    victory.place.set_relation(Rematch);
    victory.place.set_rematchlefttime(world.now() + kRecovery);
}

// A battle takes minutes, in which the place may have changed hands: then the loot is all.
bool isStill(const Place& now, const Place& before)
{
    // March and lord are not compared: a change in those alone still lets the victory count.
    return now.type() == before.type() && now.player().id() == before.player().id() && now.relation() == before.relation();
}

Consequences spoilsOfVictory(const Place& before, Aim aim)
{
    // Both are captured by value, because the battle outlasts the call that began it and the
    // record of the place may be cleared or resettled meanwhile.
    return [before, aim](Client& client, saved::Player& player, const Outcome&, msg::SCBattleResult& result) {
        for (const Price& part : hoardOf(client.world.tables, before)) payReward(client, part.currency, part.amount, result);
        Place* place = findPlace(client.world, player, before.id());
        if (!place || !isStill(*place, before)) return;
        // They run in the order of their registration and share one place, so each sees what the
        // earlier ones made of it, while before stays the same. The game is told once, after the
        // last.
        for (const AtVictory::Function change : AtVictory::all()) change({client, player, *place, aim, before, result});
        tellPlace(client, *place);
    };
}

// ---- Requests

bool mayAssault(Client& client, saved::Player& player, const Place* place, Aim aim, Paying paying)
{
    // A missing place is an objection too, so the lines after this block may dereference it.
    if (const char* reason = objection(client.world, player, place, aim)) {
        client.refuse(reason);
        return false;
    }
    // Payment comes last, so that an objection or a lack of troops costs nothing. The two values
    // at the end stand in the order in which strike() reads them. A revolt goes as 0 there, and
    // aimAt() recognises it again by its place.
    return hasTroops(client, player) &&
           Purse(client).pay(paying, {priceOf(client.world, player, *place, aim)}, kAttackPlace, {place->id(), aim == Aim::Conquest});
}

// The game asks for a revolt that lacked its price as for any attack; so it does from the scouted city of the lord.
Aim aimAt(World& world, saved::Player& player, int placeId, bool conquer)
{
    const Place* lord = lordPlace(world, player);
    // The lord's city wins over the flag: if he lives at place 7, a request for 7 is a revolt even
    // when it asks for a conquest, while for place 8 the flag decides.
    return lord && lord->id() == placeId ? Aim::Revolt : conquer ? Aim::Conquest : Aim::Raid;
}

void strike(Client& client, saved::Player& player, const Parameters& asked, Paying paying)
{
    const auto id = static_cast<int>(asked[0]);
    assault(client, player, id, aimAt(client.world, player, id, asked[1] != 0), paying);
}

void attack(Client& client, saved::Player& player, const msg::CSAttackFortress& request)
{
    strike(client, player, {request.id(), request.isconquer()}, Paying::FromStock);
}

// It lies in the headquarters, as far as a scout can tell.
void showHoard(const std::vector<Price>& hoard, msg::SCViewFortress& view)
{
    for (const Price& part : hoard) {
        // Needs at least one building in the view, which scout() checks before it calls.
        msg::DBuildingResourceView& shown = *view.mutable_buildings(0)->add_resources();
        shown.set_type(part.currency);
        shown.set_count(part.amount);
        if (part.currency == Crystal) view.set_crystalreward(static_cast<int>(part.amount));
    }
}

void scout(Client& client, saved::Player& player, const msg::CSViewFortress& request)
{
    World& world = client.world;
    const Place* place = findPlace(world, player, request.id());
    if (!place || place->type() == Site) {
        client.refuse("There is nobody to scout.");
        msg::SCStartWorldBattleResult zoomOut;
        zoomOut.set_success(false);
        return client.send(zoomOut);
    }
    const Aim aim = aimAt(world, player, place->id(), request.owner());
    const saved::Player defender = defenderOf(world, *place, aim);
    // A place that may not be attacked is shown as a visit instead of being refused. The lord's
    // city is excepted, because isOffLimits() covers it although a revolt may be fought there.
    if (aim != Aim::Revolt && isOffLimits(player, *place)) return client.send(visitOf(world, defender));
    msg::SCViewFortress view = scoutingOf(world, player, defender, spoilsOf(world.tables, *place));
    if (!view.buildings().empty()) showHoard(hoardOf(world.tables, *place), view);
    client.send(view);
}

const Replies attacks{&attack, &scout};
const Exchange attacking{kAttackPlace, 2, &strike};
// Constructing this object puts sack() on the list that spoilsOfVictory() walks; nothing calls it
// by name.
const AtVictory sacking{&sack};

} // namespace

void assault(Client& client, saved::Player& player, int placeId, Aim aim, Paying paying)
{
    World& world = client.world;
    const Place* place = findPlace(world, player, placeId);
    msg::SCStartWorldBattleResult started;
    // The place may still be null here. That makes the answer a failure, which is sent all the
    // same, and only a success goes on to use the place.
    started.set_success(mayAssault(client, player, place, aim, paying));
    client.send(started);
    if (!started.success()) return;

    msg::SCBattleInfo battle = attackOn(world, player, defenderOf(world, *place, aim), spoilsOf(world.tables, *place));
    battle.set_conquermode(aim == Aim::Conquest);
    for (const Price& part : hoardOf(world.tables, *place))
        if (part.currency == Crystal) battle.set_crystalreward(static_cast<int>(part.amount));
    const Occasion occasion = aim == Aim::Conquest ? Occasion::Conquest : aim == Aim::Revolt ? Occasion::Revolt : Occasion::Raid;
    beginFight(client, battle, {occasion, placeId, spoilsOfVictory(*place, aim)});
}

} // namespace server

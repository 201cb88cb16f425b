// Other commanders' cities before they are conquered: marching there, getting there sooner, or looking for another opponent.
// An army waits before a city until "rematchLeftTime"; then the player's own comes home, and an invader's takes his base.
#include "server/Bag.h"
#include "server/City.h"
#include "server/Exchange.h"
#include "server/battle/Battles.h"
#include "server/league/Leagues.h"
#include "server/world/Attacks.h"
#include "server/world/Conquests.h"
#include "server/world/Reports.h"
#include "server/world/Trucks.h"

namespace server {

namespace {

constexpr int kInvade = 17; // among the functions that a player pays for
constexpr const char* kCosts = "ConfAttackCost";
constexpr const char* kMarchItems = "ConfInvadeMatchItem";
constexpr int kChangeItemConstant = 199;
constexpr int64_t kSiege = 12 * kHour, kRecovery = 6 * kHour, kNextFreeChange = 30 * kMinute;

bool isOpponent(const Place& place)
{
    return place.type() == CityPlace && place.has_player() && place.relation() != Held && place.relation() != Lord &&
           place.invadestatus() == NoInvasion;
}

// ---- Marching

void invade(Client& client, saved::Player& player, const Parameters& asked, Paying paying)
{
    World& world = client.world;
    const auto id = static_cast<int>(asked[0]);
    Place* place = placeOrRefuse(client, player, id, "This city can't be invaded.", isOpponent);
    if (!place) return;
    const auto headquarters = static_cast<int>(levelOf(world, player, Headquarters));
    const Price price{field(world.tables, kCosts, headquarters, "intrusionResType"),
                      world.tables.number(kCosts, headquarters, "intrusionCost")};
    if (!Purse(client).pay(paying, {price}, kInvade, {id})) return;

    const int64_t march = (2 + levelOfPlace(world, *place)) * kMinute;
    place->set_invadestatus(Outgoing);
    place->set_invadelefttime(march);
    place->set_leftfortresstimestamp(world.now() + march);
    place->set_rematchlefttime(world.now() + march + kSiege);
    tellPlace(client, *place);
    tellConquests(client, player);
    msg::SCInvadeSuccess begun;
    begun.set_id(id);
    client.send(begun);
}

void invadeFromStock(Client& client, saved::Player& player, const msg::CSInvadeFortress& request)
{
    invade(client, player, {request.fortressid()}, Paying::FromStock);
}

Place* marchTo(Client& client, saved::Player& player, int id)
{
    return placeOrRefuse(client, player, id, "No army of yours is on its way there.", [&](const Place& place) {
        return place.invadestatus() == Outgoing && place.leftfortresstimestamp() > client.world.now();
    });
}

void hasten(Client& client, Place& place, int64_t seconds)
{
    place.set_leftfortresstimestamp(std::max(client.world.now(), place.leftfortresstimestamp() - seconds * kSecond));
    place.set_rematchlefttime(place.leftfortresstimestamp() + kSiege);
    tellPlace(client, place);
}

// The request names the item's row, not its stack.
void hastenWithItem(Client& client, saved::Player& player, const msg::CSShorternMatchTime& request)
{
    Tables& tables = client.world.tables;
    Place* place = marchTo(client, player, request.fortressid());
    if (!place) return;
    if (!tables.has(kMarchItems, request.itemid()) || !takeItems(client, player, request.itemid(), 1))
        return client.refuse("You have no such item.");
    hasten(client, *place, tables.number(kMarchItems, request.itemid(), "value"));
}

void hastenWithDiamonds(Client& client, saved::Player& player, const msg::CSShorternMatchTimeByDiamond& request)
{
    Place* place = marchTo(client, player, request.fortressid());
    if (!place) return;
    const int64_t seconds = secondsUntil(client.world, place->leftfortresstimestamp());
    if (Purse(client).payDiamonds(diamondsFor(client.world.tables, kMarchSeconds, seconds))) hasten(client, *place, seconds);
}

// ---- Other opponents

void changeOpponent(Client& client, saved::Player& player, const msg::CSChangeFortressPlayer& request)
{
    World& world = client.world;
    Place* place = placeOrRefuse(client, player, request.fortressid(), "Nobody else can move into this city.", isOpponent);
    if (!place) return;
    const bool free = place->leftfortresstimestamp() <= world.now();
    if (!free && !takeItems(client, player, constantOf(world.tables, kChangeItemConstant), 1))
        return client.refuse("Your scouts need a rest before they search again.");
    resettle(world, player, *place);
    place->set_leftfortresstimestamp(world.now() + kNextFreeChange);
    tellPlace(client, *place);
}

// Comrades are no enemies: others take their places on each other's maps, unless an army is on its way between them.
void partComrades(World& world, const LeagueNews& news)
{
    if (news.kind != LeagueNews::Joined) return;
    for (saved::Player* member : membersOf(world, news.leagueId))
        for (Place& place : *member->mutable_fortresses()) {
            const auto isComrade = [&](const saved::Player* other) { return other && other != member && inSameLeague(*member, *other); };
            const auto somebody = [&] { return asWorldPlayer(freshNeighbour(world, *member, levelOfPlace(world, place))); };
            if (place.relation() == Held || place.relation() == Lord || place.invadestatus() != NoInvasion) continue;
            if (isComrade(holderOf(world, place))) *place.mutable_player() = somebody();
            else if (isComrade(ownerOf(world, place))) *place.mutable_owner() = somebody();
            else continue;
            if (Client* client = world.clientOf(member->human().id())) tellPlace(*client, place);
        }
}

// ---- Ends

// A raid ends an invasion, whoever began it. The player's own army carries more away.
void endInvasion(const Victory& victory)
{
    constexpr int64_t kHoursOfOutput = 4;
    if (victory.aim != Aim::Raid || victory.place.invadestatus() == NoInvasion) return;
    World& world = victory.client.world;
    if (victory.place.invadestatus() == Outgoing)
        payReward(victory.client, Gold, outputOf(world, victory.player, kHoursOfOutput * kHour), victory.result);
    setFree(victory.place);
    victory.place.set_relation(Rematch);
    victory.place.set_rematchlefttime(world.now() + kRecovery);
    tellConquests(victory.client, victory.player);
}

// A siege that he fights about lasts until that battle is over.
void endWaits(Client& client, saved::Player& player)
{
    if (client.battle) return;
    World& world = client.world;
    for (Place& place : *player.mutable_fortresses()) {
        if (place.type() != CityPlace || place.rematchlefttime() == 0 || place.rematchlefttime() > world.now()) continue;
        if (place.invadestatus() == Incoming && !lordPlace(world, player)) {
            bindCity(player, place, Lord, place.rematchlefttime());
            reportLord(world, player, place);
        } else resettle(world, player, place);
        tellPlace(client, place);
        tellBase(client, player);
        tellConquests(client, player);
    }
}

const Replies invasions{&invadeFromStock, &hastenWithItem, &hastenWithDiamonds, &changeOpponent, &endWaits};
const Exchange invading{kInvade, 1, &invade};
const AtVictory raids{&endInvasion};
const AtLeagueNews parting{&partComrades};

} // namespace

} // namespace server

// Places that are raided for what they hold. A resource point whose garrison is beaten pumps oil for a shift, and is then
// manned again; a limited point may be raided a few times a day.
#include "server/Bag.h"
#include "server/City.h"
#include "server/battle/Battles.h"
#include "server/world/Attacks.h"
#include "server/world/Conquests.h"
#include "server/world/Trucks.h"

#include <random>

namespace server {

namespace {

constexpr const char* kDrops = "ConfDropConfig";
constexpr int kResetPriceConstant = 123;

// ---- Sites

// A razed city or a beaten garrison is back after one; any other site pumps on.
void endShifts(Client& client, saved::Player& player, Place& site, int shifts)
{
    const bool pumpsOn = field(client.world.tables, kPlaces, site.id(), "type") == Site;
    sendTruck(client, player, site, Oil, outputOf(client.world, player, (pumpsOn ? shifts : 1) * kSiteShift));
    if (!pumpsOn) resettle(client.world, player, site);
    tellPlace(client, site);
}

void finishShift(Client& client, saved::Player& player, const msg::CSFinishFortressTime& request)
{
    Place* site = placeOrRefuse(client, player, request.id(), "Nothing is being collected there.", [](const Place& place) {
        return place.type() == Site;
    });
    if (!site) return;
    const int64_t price = diamondsFor(client.world.tables, kShiftSeconds, secondsUntil(client.world, site->collectlefttimestamp()));
    if (!Purse(client).payDiamonds(price)) return;
    site->set_collectlefttimestamp(client.world.now());
    endShifts(client, player, *site, roundsDone(client.world, *site, kSiteShift));
}

// ---- Limited points

void find(const Victory& victory, int item, int count)
{
    if (count > 0 && victory.client.world.tables.has(kItems, item)) payItems(victory.client, item, count, victory.result);
}

// The blueprint always, and of each of its drops as much as chance has it.
void findDrops(const Victory& victory)
{
    World& world = victory.client.world;
    Tables& tables = world.tables;
    find(victory, field(tables, kPlaces, victory.place.id(), "dropBlueprintId"), 1);
    std::minstd_rand chance(static_cast<uint32_t>(world.now()));
    for (const auto& [drop, row] : tables.rows(kDrops)) {
        if (field(tables, kDrops, drop, "dropType") != field(tables, kPlaces, victory.place.id(), "dropId")) continue;
        const int least = field(tables, kDrops, drop, "dropNumL"), most = std::max(least, field(tables, kDrops, drop, "dropNumH"));
        find(victory, field(tables, kDrops, drop, "itemId"), std::uniform_int_distribution(least, most)(chance));
    }
}

void buyRaids(Client& client, saved::Player& player, const msg::CSResetFortressRefreshCount& request)
{
    Place* point = placeOrRefuse(client, player, request.id(), "No more raids can be bought here today.", [](const Place& place) {
        return place.type() == LimitedPoint && place.count() < 1 && place.refreshcount() > 0;
    });
    if (!point || !Purse(client).payDiamonds(constantOf(client.world.tables, kResetPriceConstant))) return;
    point->set_count(point->totalcount());
    point->set_refreshcount(point->refreshcount() - 1);
    tellPlace(client, *point);
}

void renewRaids(Client& client, Place& point)
{
    point.set_count(point.totalcount());
    point.set_refreshcount(point.refreshtotalcount());
    tellPlace(client, point);
}

// ---- Both

void raid(const Victory& victory)
{
    if (victory.before.type() == ResourcePoint) clearPlace(victory.client.world, victory.place);
    if (victory.before.type() != LimitedPoint) return;
    victory.place.set_count(std::max(0, victory.place.count() - 1));
    findDrops(victory);
}

void passTime(Client& client, saved::Player& player)
{
    for (Place& place : *player.mutable_fortresses()) {
        if (place.type() == Site) {
            if (const int shifts = roundsDone(client.world, place, kSiteShift)) endShifts(client, player, place, shifts);
        } else if (place.type() == LimitedPoint && roundsDone(client.world, place, kDay) > 0) renewRaids(client, place);
    }
}

const Replies resourcePoints{&finishShift, &buyRaids, &passTime};
const AtVictory raids{&raid};

} // namespace

} // namespace server

/*
 * Holds what a player's places have brought in, as trucks in his record, until he unloads them.
 * sendTruck fills a truck and tells the client of all that wait; unload moves what fits into the
 * purse and leaves the rest on the same truck. roundsDone and outputOf work out the passed rounds
 * and the output for a time, and touch no truck.
 */
#include "server/world/Trucks.h"

#include "server/Bag.h"
#include "server/Calendar.h"
#include "server/City.h"
#include "server/Purse.h"

#include <kept/holdings.pb.h>
#include <shared.pb.h>

namespace server {

namespace {

auto& trucksOf(saved::Player& player) { return *player.MutableRepeatedExtension(saved::trucks); }

auto findTruck(saved::Player& player, int id)
{
    return std::ranges::find(trucksOf(player), id, [](const saved::Truck& truck) { return truck.collector().id(); });
}

void tellTrucks(Client& client, saved::Player& player)
{
    msg::SCWorldResourceCollectors waiting;
    for (const saved::Truck& truck : trucksOf(player)) *waiting.add_collectors() = truck.collector();
    if (!waiting.collectors().empty()) client.send(waiting);
}

// What the stores don't take comes back with another truck.
void unload(Client& client, saved::Player& player, const msg::CSCollectWorldResource& request)
{
    const auto truck = findTruck(player, request.id());
    if (truck == trucksOf(player).end()) return client.refuse("There is nothing to unload.");
    Purse purse(client);
    const int currency = truck->collector().resourcetype();
    // A load of 500 with room for 300 moves 300; the other 200 stay under the same id.
    const int64_t amount = std::min(truck->load(), purse.room(currency));
    if (amount <= 0) return client.refuse("Your stores are full.");

    msg::SCRemoveWorldResourceCollector unloaded;
    unloaded.set_id(request.id());
    msg::DCurrency& gain = *unloaded.add_currencys();
    gain.set_key(currency);
    gain.set_value(amount);
    truck->set_load(truck->load() - amount);
    // The last of a load lies on what else the place has.
    if (const int find = truck->load() > 0 ? 0 : field(client.world.tables, kPlaces, request.id(), "dropId")) {
        giveItems(client, player, find, 1);
        unloaded.set_dropitemid(find);
        unloaded.set_dropitemcount(1);
    }
    // Sent before tellTrucks, so that a truck with a rest is taken away first and then announced
    // again.
    client.send(unloaded);
    purse.add(currency, amount);
    if (truck->load() > 0) tellTrucks(client, player);
    else trucksOf(player).erase(truck);
}

const Replies unloading{&unload};
const AtLogin waitingTrucks{&tellTrucks};

} // namespace

int64_t outputOf(World& world, const saved::Player& player, int64_t milliseconds)
{
    const auto headquarters = static_cast<int>(levelOf(world, player, Headquarters));
    // Multiplied before it is divided, so that part of an hour counts: 120 an hour gives 60 for 30
    // minutes.
    return world.tables.number("ConfFortressResource", headquarters, "resourcePerHour") * milliseconds / kHour;
}

void sendTruck(Client& client, saved::Player& player, const Place& from, int currency, int64_t amount)
{
    constexpr int kNextTruck = 10'000'000; // beyond the ids of the places
    if (amount <= 0) return;
    int id = from.id();
    auto waiting = findTruck(player, id);
    // If the truck of place 12 carries another currency, 10000012 is tried next, and so on until
    // an id is free or has this currency.
    while (waiting != trucksOf(player).end() && waiting->collector().resourcetype() != currency)
        waiting = findTruck(player, id += kNextTruck);
    saved::Truck& truck = waiting == trucksOf(player).end() ? *trucksOf(player).Add() : *waiting;
    // Only a truck just added has no collector yet; a waiting one keeps its id and currency.
    if (!truck.has_collector()) {
        msg::DWorldResourceCollector& collector = *truck.mutable_collector();
        collector.set_id(id);
        collector.set_resourcetype(currency);
        if (from.relation() == Held) *collector.mutable_player() = from.player();
    }
    truck.set_load(truck.load() + amount);
    client.world.players.changed();
    tellTrucks(client, player);
}

int roundsDone(World& world, Place& place, int64_t round)
{
    const int64_t due = place.collectlefttimestamp();
    if (due > world.now()) return 0;
    // Due at 1000, now 3500 and a round of 1000 make 3 rounds, and the next is due at 4000. A time
    // that is due exactly now counts as 1. The round must be above 0.
    const int64_t rounds = due > 0 ? (world.now() - due) / round + 1 : 0;
    place.set_collectlefttimestamp(due > 0 ? due + rounds * round : world.now() + round);
    world.players.changed();
    return static_cast<int>(rounds);
}

} // namespace server

/*
 * Finds, describes and tells the places of a player's map. placesOf() lays the map out on first
 * use, and the searches go through it. The stored records keep end times and copies of player
 * data; asSent() turns a copy of a record into what the game reads, with spans and fresh names.
 * The functions that tell a change share noteChange() and client.hasMap: a game without the map
 * gets all of it, already with the change, and a game that has it gets the change alone. So change
 * the record first, then tell it.
 */
#include "server/world/Places.h"

#include "server/City.h"
#include "server/Neighbours.h"
#include "server/league/Leagues.h"
#include "server/world/Clouds.h"

#include <algorithm>

namespace server {

namespace {

// Names, levels and leagues change while a player stands on somebody's map.
void refresh(World& world, msg::DWorldPlayer& shown)
{
    // Someone who is no longer found keeps the name and level that were stored.
    if (const saved::Player* player = world.players.find(shown.id())) shown = asWorldPlayer(*player);
}

Place asSent(World& world, Place place)
{
    // An end 25 minutes ahead becomes a span of 25 minutes; one that has passed, or was never set,
    // becomes 0.
    place.set_leftfortresstime(std::max<int64_t>(0, place.leftfortresstimestamp() - world.now()));
    place.set_collectlefttime(std::max<int64_t>(0, place.collectlefttimestamp() - world.now()));
    // Strangers may be changed for others at times, garrisons never.
    if (place.has_npcid()) place.set_relation(Elite);
    // Asking first matters: mutable_player() would create a player in a place that has none.
    if (place.has_player()) refresh(world, *place.mutable_player());
    if (place.has_owner()) refresh(world, *place.mutable_owner());
    return place;
}

// How many sites pump oil for him, of those that could.
void tellSites(Client& client, const saved::Player& player)
{
    const auto couldPump = [](const Place& place) {
        return place.type() == Site || place.type() == ResourcePoint || (place.type() == CityPlace && !place.has_player());
    };
    msg::SCCollectQueueInfo sites;
    sites.set_count(static_cast<int>(std::ranges::count(player.fortresses(), Site, &Place::type)));
    sites.set_totalcount(static_cast<int>(std::ranges::count_if(player.fortresses(), couldPump)));
    client.send(sites);
}

// True when the game had the map already, and has yet to hear of the change.
bool noteChange(Client& client)
{
    client.world.players.changed();
    // Has to be read before the next line, which sets it to true.
    const bool had = client.hasMap;
    tellMapOnce(client, *client.player());
    return had;
}

} // namespace

// ---- Finding

google::protobuf::RepeatedPtrField<Place>& placesOf(World& world, saved::Player& player)
{
    // No clouds means that the map was never laid out. The clouds that are open from the start are
    // then opened, which also fills the list that is tested here.
    if (player.clouds().empty())
        for (const auto& [cloud, row] : world.tables.rows(kClouds))
            if (world.tables.flag(kClouds, cloud, "open")) openCloud(world, player, cloud);
    return *player.mutable_fortresses();
}

Place* findPlace(World& world, saved::Player& player, int id)
{
    auto& places = placesOf(world, player);
    const auto place = std::ranges::find(places, id, &Place::id);
    return place == places.end() ? nullptr : &*place;
}

Place* lordPlace(World& world, saved::Player& player)
{
    auto& places = placesOf(world, player);
    const auto place = std::ranges::find(places, Lord, &Place::relation);
    return place == places.end() ? nullptr : &*place;
}

// A level of 0 in the row counts as 1.
int levelOfPlace(World& world, const Place& place) { return std::max(1, field(world.tables, kPlaces, place.id(), "level")); }

// ---- Who is there

saved::Player* holderOf(World& world, const Place& place) { return place.has_player() ? world.players.find(place.player().id()) : nullptr; }
// Null as well when an owner is recorded but no longer found among the players.
saved::Player* ownerOf(World& world, const Place& place) { return place.has_owner() ? world.players.find(place.owner().id()) : nullptr; }

msg::DWorldPlayer asWorldPlayer(const saved::Player& player)
{
    const msg::DHuman& human = player.human();
    msg::DWorldPlayer shown;
    shown.set_id(human.id());
    shown.set_name(human.name());
    shown.set_level(human.level());
    shown.set_icon(human.imageid());
    shown.set_leaguename(human.unionname());
    return shown;
}

saved::Player& freshNeighbour(World& world, saved::Player& player, int level)
{
    const auto unfitness = [&](const saved::Player* neighbour) {
        const int64_t id = neighbour->human().id();
        const auto seen = std::ranges::count_if(player.fortresses(), [id](const Place& place) {
            return place.player().id() == id || place.owner().id() == id;
        });
        // Compared from left to right, the smallest wins. For level 5, a stranger of level 9 who
        // is not on the map (false, 0, 4) beats one of level 5 who is there once (false, 1, 0),
        // and both beat a comrade (true, 0, 0). So somebody is chosen even when nobody fits well,
        // but the list of neighbours must not be empty.
        return std::tuple(inSameLeague(player, *neighbour), seen, std::abs(headquartersOf(world, *neighbour) - level));
    };
    return *std::ranges::min(neighbours(world), {}, unfitness);
}

// ---- Telling

void tellPlace(Client& client, const Place& place)
{
    // Without the map before, the game has just received this place with all the others.
    if (!noteChange(client)) return;
    msg::SCFortress change;
    *change.add_fortress() = asSent(client.world, place);
    client.send(change);
    tellSites(client, *client.player());
}

void tellBase(Client& client, saved::Player& player)
{
    if (!noteChange(client)) return;
    msg::SCBaseFortress base;
    *base.mutable_player() = asWorldPlayer(player);
    // The lord is the one who lives in that city, hence player() and not owner(). Without a lord
    // the field stays unset.
    if (const Place* lord = lordPlace(client.world, player)) *base.mutable_owner() = asSent(client.world, *lord).player();
    client.send(base);
}

void tellConquests(Client& client, saved::Player& player)
{
    if (!noteChange(client)) return;
    // A march counts from its start, before the city is held.
    const auto isConquest = [](const Place& place) { return place.relation() == Held || place.invadestatus() == Outgoing; };
    const auto headquarters = static_cast<int>(levelOf(client.world, player, Headquarters));
    msg::SCConquerQueueInfo conquests;
    conquests.set_count(static_cast<int>(std::ranges::count_if(placesOf(client.world, player), isConquest)));
    conquests.set_totalcount(field(client.world.tables, "ConfWorldNPCLimit", headquarters, "playerLimit"));
    client.send(conquests);
}

void tellMapOnce(Client& client, saved::Player& player)
{
    // Set before anything is sent: tellBase() and tellConquests() below come back here through
    // noteChange(), and must find it true to send their part and not start over.
    if (std::exchange(client.hasMap, true)) return;
    msg::SCFortress places;
    // This also lays out a new map, so the clouds are copied only afterwards, when the first ones
    // are noted.
    for (const Place& place : placesOf(client.world, player)) *places.add_fortress() = asSent(client.world, place);
    msg::SCOpenedClouds clouds;
    *clouds.mutable_clouds() = player.clouds();

    tellBase(client, player);
    client.send(clouds);
    client.send(places);
    tellConquests(client, player);
    tellSites(client, player);
    for (const AtMap::Function add : AtMap::all()) add(client, player);
}

std::vector<AtMap::Function>& AtMap::all()
{
    // Made at the first call, so objects of other files can register during start-up, whatever the
    // order in which files are initialised.
    static std::vector<Function> functions;
    return functions;
}

} // namespace server

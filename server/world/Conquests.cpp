/*
 * Rewrites the record of a place when it changes hands. Each change first empties the record down
 * to id and type, then sets what the new state needs, so that no timer or relation of the old one
 * survives.
 */
#include "server/world/Conquests.h"

namespace server {

namespace {

void empty(Place& place, int kind)
{
    const int id = place.id();
    place.Clear();
    place.set_id(id);
    place.set_type(kind);
}

} // namespace

void setFree(Place& place)
{
    // A copy, since a reference would be emptied along with the place.
    const msg::DWorldPlayer inhabitant = place.player();
    empty(place, place.type());
    *place.mutable_player() = inhabitant;
}

void bindCity(const saved::Player& player, Place& place, PlaceRelation relation, int64_t since)
{
    constexpr int kFirstPrestige = 60, kWhole = 100;
    constexpr int64_t kGrace = kHour; // before the city may be razed, or the subject flee
    // Has to come first, as it wipes the fields that are set below.
    setFree(place);
    *place.mutable_owner() = relation == Held ? asWorldPlayer(player) : place.player();
    place.set_relation(relation);
    place.set_relationtime(since);
    place.set_prestige(kFirstPrestige);
    place.set_contribute(kWhole - kFirstPrestige);
    place.set_leftfortresstimestamp(since + kGrace);
    if (relation == Held) place.set_collectlefttimestamp(since + kTributeRound);
}

void resettle(World& world, saved::Player& player, Place& place)
{
    const int kind = field(world.tables, kPlaces, place.id(), "type");
    // Read from the row and not from the record, which may have lost its garrison to clearPlace()
    // or bindCity().
    const int garrison = field(world.tables, kPlaces, place.id(), "npc");
    // He is chosen while the last one still counts as known.
    const saved::Player* newcomer = garrison ? nullptr : &freshNeighbour(world, player, levelOfPlace(world, place));
    empty(place, kind);
    if (newcomer) *place.mutable_player() = asWorldPlayer(*newcomer);
    else place.set_npcid(garrison);
}

void clearPlace(World& world, Place& place)
{
    empty(place, Site);
    place.set_collectlefttimestamp(world.now() + kSiteShift);
}

} // namespace server

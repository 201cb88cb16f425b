#include "server/world/Clouds.h"

#include "server/Calendar.h"

#include <algorithm>

namespace server {

namespace {

constexpr int kRaids = 3, kResets = 2;

// A place that is being laid out.
struct Plot {
    World& world;
    saved::Player& player;
    Place& place;

    void settle() const { *place.mutable_player() = somebody(); }
    void subjugate() const { *place.mutable_owner() = somebody(); }
    void runFor(int64_t span) const { place.set_leftfortresstimestamp(world.now() + span); }
    void collectIn(int64_t span) const { place.set_collectlefttimestamp(world.now() + span); }
    msg::DWorldPlayer somebody() const { return asWorldPlayer(freshNeighbour(world, player, levelOfPlace(world, place))); }
};

void stranger(const Plot& plot) { plot.settle(); }

void vassal(const Plot& plot)
{
    plot.settle();
    plot.subjugate();
    plot.runFor(2 * kHour);
}

void elite(const Plot& plot)
{
    plot.settle();
    plot.place.set_relation(Elite);
}

void rematch(const Plot& plot)
{
    plot.settle();
    plot.place.set_relation(Rematch);
    plot.place.set_rematchlefttime(plot.world.now() + 6 * kHour);
}

void bind(const Plot& plot, PlaceRelation relation, const msg::DWorldPlayer& lord)
{
    *plot.place.mutable_owner() = lord;
    plot.place.set_relation(relation);
    plot.place.set_prestige(60);
    plot.place.set_contribute(40);
}

void held(const Plot& plot)
{
    plot.settle();
    bind(plot, Held, asWorldPlayer(plot.player));
    plot.collectIn(8 * kHour);
}

void lord(const Plot& plot)
{
    plot.settle();
    bind(plot, Lord, plot.place.player());
}

void march(const Plot& plot, Invasion way, int64_t whole, int64_t left)
{
    plot.settle();
    plot.place.set_invadestatus(way);
    plot.place.set_invadelefttime(whole);
    plot.place.set_rematchlefttime(plot.world.now() + 12 * kHour);
    plot.runFor(left);
}

void besieged(const Plot& plot)
{
    march(plot, Outgoing, 5 * kMinute, 0);
    plot.subjugate();
}

void invader(const Plot& plot) { march(plot, Incoming, 40 * kMinute, 25 * kMinute); }
void own(const Plot& plot) { *plot.place.mutable_player() = asWorldPlayer(plot.player); }
void resting(const Plot& plot) { plot.collectIn(2 * kHour); }
void spent(const Plot& plot) { plot.place.set_count(0); }

// By the "layoutId" of a place's row, from 1. One without is left to its garrison.
constexpr void (*kLayouts[])(const Plot&) = {stranger, vassal, elite, rematch, held, lord, besieged, invader, own, resting, spent};

Place& layOut(World& world, saved::Player& player, int id)
{
    Place& place = *player.add_fortresses();
    place.set_id(id);
    place.set_type(field(world.tables, kPlaces, id, "type"));
    if (const int garrison = field(world.tables, kPlaces, id, "npc")) place.set_npcid(garrison);
    if (place.type() == LimitedPoint) {
        place.set_count(kRaids);
        place.set_totalcount(kRaids);
        place.set_refreshcount(kResets);
        place.set_refreshtotalcount(kResets);
    }
    const int layout = field(world.tables, kPlaces, id, "layoutId");
    if (layout >= 1 && layout <= std::ssize(kLayouts)) kLayouts[layout - 1]({world, player, place});
    return place;
}

} // namespace

bool hasOpened(const saved::Player& player, int cloud) { return std::ranges::count(player.clouds(), cloud) > 0; }

std::vector<Place*> openCloud(World& world, saved::Player& player, int cloud)
{
    player.add_clouds(cloud);
    std::vector<Place*> found;
    for (const auto& [id, row] : world.tables.rows(kPlaces))
        if (field(world.tables, kPlaces, id, "cloud") == cloud) found.push_back(&layOut(world, player, id));
    world.players.changed();
    return found;
}

} // namespace server

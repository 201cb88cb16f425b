/*
 * Lays out the places under a cloud when it opens. openCloud() notes the cloud and walks the rows
 * of the places; layOut() fills each record from its row, then lets the row's layout add people, a
 * lord, a march or a timer. The records stay in the player's own list, and callers get pointers
 * into it.
 */
#include "server/world/Clouds.h"

#include "server/world/Conquests.h"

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
    void collectIn(int64_t span) const { place.set_collectlefttimestamp(world.now() + span); }
    msg::DWorldPlayer somebody() const { return asWorldPlayer(freshNeighbour(world, player, levelOfPlace(world, place))); }
};

void stranger(const Plot& plot) { plot.settle(); }

void vassal(const Plot& plot)
{
    // The inhabitant comes first, so that freshNeighbour() counts him as seen and prefers another
    // for the lord.
    plot.settle();
    *plot.place.mutable_owner() = plot.somebody();
}

void elite(const Plot& plot)
{
    plot.settle();
    plot.place.set_relation(Elite);
}

void held(const Plot& plot)
{
    plot.settle();
    // Bound an hour ago, so the grace of an hour ends now and the first tribute is due in 7 of its
    // 8 hours.
    bindCity(plot.player, plot.place, Held, plot.world.now() - kHour);
}

void invader(const Plot& plot)
{
    plot.settle();
    plot.place.set_invadestatus(Incoming);
    plot.place.set_invadelefttime(40 * kMinute);
    // With 25 of 40 minutes left, the army has been marching for 15.
    plot.place.set_leftfortresstimestamp(plot.world.now() + 25 * kMinute);
    plot.place.set_rematchlefttime(plot.world.now() + 12 * kHour);
}

void own(const Plot& plot) { *plot.place.mutable_player() = asWorldPlayer(plot.player); }
void resting(const Plot& plot) { plot.collectIn(2 * kHour); }

// By the "layoutId" of a place's row, from 1. One without is left to its garrison.
constexpr void (*kLayouts[])(const Plot&) = {stranger, vassal, elite, held, invader, own, resting};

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
        place.set_collectlefttimestamp((dayOf(world) + 1) * kDay);
    }
    const int layout = field(world.tables, kPlaces, id, "layoutId");
    // Comes last, because bindCity() clears all but id, type and player. A layoutId of 4 picks
    // kLayouts[3], held; 0 or a number past the end picks none.
    if (layout >= 1 && layout <= std::ssize(kLayouts)) kLayouts[layout - 1]({world, player, place});
    return place;
}

} // namespace

bool hasOpened(const saved::Player& player, int cloud) { return std::ranges::count(player.clouds(), cloud) > 0; }

std::vector<Place*> openCloud(World& world, saved::Player& player, int cloud)
{
    // Nothing here looks for duplicates: opening a cloud twice would lay out its places twice, so
    // ask hasOpened() first.
    player.add_clouds(cloud);
    std::vector<Place*> found;
    for (const auto& [id, row] : world.tables.rows(kPlaces))
        if (field(world.tables, kPlaces, id, "cloud") == cloud) found.push_back(&layOut(world, player, id));
    world.players.changed();
    return found;
}

} // namespace server

// Resource lands. Who takes one gets its resource every hour, and the fortress on it, whose buildings he may move.
#include "server/Ground.h"
#include "server/battle/Bases.h"
#include "server/battle/BattleInput.h"
#include "server/world/Attacks.h"
#include "server/world/Conquests.h"
#include "server/world/Trucks.h"

#include <kept/holdings.pb.h>

namespace server {

namespace {

// Turns a battle won over a land into ownership, hourly goods and a fortress. takeLand writes the
// winner into the place and starts its clock, from which deliver works out the finished hours and
// sends them by truck. Entering and moving both go through fortressOn, which checks the owner and
// builds the fortress at its first use, to be kept with the player. A single move is wrapped as a
// list of one, so moveAll is the one path that changes the layout.
constexpr int kFortressMap = 11; // row of ConfNpcMap

// The type is checked as well as the owner, since the player's list of places also has sites and
// limited points.
bool holds(const saved::Player& player, const Place& place)
{
    return place.type() == ResourceLand && place.player().id() == player.human().id();
}

void takeLand(const Victory& victory)
{
    if (victory.place.type() != ResourceLand) return;
    victory.place.clear_npcid();
    *victory.place.mutable_player() = asWorldPlayer(victory.player);
    // A moment, not a remaining time: the first delivery is due a full hour after the victory.
    victory.place.set_collectlefttimestamp(victory.client.world.now() + kHour);
    msg::SCPrepareEnterContestedFortress next;
    next.set_id(victory.place.id());
    victory.client.send(next);
}

void deliver(Client& client, saved::Player& player)
{
    // Several finished hours go in one truck: after three, outputOf reckons with 3 * kHour. Zero
    // hours, or a land of someone else, sends none.
    for (Place& place : *player.mutable_fortresses())
        if (const int hours = holds(player, place) ? roundsDone(client.world, place, kHour) : 0)
            sendTruck(client, player, place, field(client.world.tables, kPlaces, place.id(), "resourceType"),
                      outputOf(client.world, player, hours * kHour));
}

// ---- The fortress

// Null, and the game is told, when the land is not his.
saved::Fortress* fortressOn(Client& client, saved::Player& player, int id)
{
    World& world = client.world;
    const Place* land =
        placeOrRefuse(client, player, id, "This fortress is not yours.", [&](const Place& place) { return holds(player, place); });
    if (!land) return nullptr;
    auto& known = *player.MutableRepeatedExtension(saved::strongholds);
    // A fortress once built is returned as it was kept, so that moved buildings stay where he put
    // them.
    if (const auto found = std::ranges::find(known, id, &saved::Fortress::place); found != known.end()) return &*found;

    const int level = levelOfPlace(world, *land);
    // buildBase works on a whole player, so a temporary one takes the base, and the player's own
    // city is not touched.
    saved::Player builder = makeEnemy({}, level);
    buildBase(world, builder, level, static_cast<uint32_t>(id));
    saved::Fortress& fortress = *known.Add();
    fortress.set_place(id);
    for (const saved::Building& building : builder.buildings())
        if (building.common().type() != SceneObject) *fortress.add_buildings() = building;
    world.players.changed();
    return &fortress;
}

void showFortress(Client& client, const saved::Fortress& fortress)
{
    msg::SCEnterContestedFortress inside;
    inside.set_id(fortress.place());
    inside.set_mapid(kFortressMap);
    for (const saved::Building& building : fortress.buildings()) *inside.add_buildings() = building.common();
    // Attackers land on its margin, which stays free for them.
    const int margin = field(client.world.tables, "ConfNpcMap", kFortressMap, "attackArea");
    for (int cell = 0; cell < kBattleSide * kBattleSide; ++cell) {
        const int x = cell / kBattleSide, y = cell % kBattleSide;
        // The smallest of the four is the distance to the nearest edge. With a margin of 3, a cell
        // with x = 2 is listed, while x = y = 3 is left out unless a far edge is nearer. A margin
        // of 0 lists nothing.
        if (std::min({x, y, kBattleSide - 1 - x, kBattleSide - 1 - y}) >= margin) continue;
        inside.add_groundarea(cell);
        inside.add_blockarea(cell);
    }
    client.send(inside);
}

void enter(Client& client, saved::Player& player, const msg::CSEnterContestedFortress& request)
{
    if (const saved::Fortress* fortress = fortressOn(client, player, request.id())) showFortress(client, *fortress);
}

// The game has moved them already: when they can't stand so, it gets the fortress as it is.
void moveAll(Client& client, saved::Player& player, const msg::CSMoveContestedBuildings& request)
{
    saved::Fortress* fortress = fortressOn(client, player, request.fortressid());
    if (!fortress) return;
    // rearrange also wants a player. It works on a copy, so a refused move leaves the kept
    // fortress untouched, and the copy is written back only after success.
    saved::Player yard;
    *yard.mutable_buildings() = fortress->buildings();
    if (!rearrange(client.world, yard, request.buildings(), FixedPlaces::Ignore)) return showFortress(client, *fortress);
    *fortress->mutable_buildings() = yard.buildings();
    client.world.players.changed();
}

void move(Client& client, saved::Player& player, const msg::CSMoveContestedBuilding& request)
{
    msg::CSMoveContestedBuildings moves;
    moves.set_fortressid(request.fortressid());
    msg::DBuildingMove& only = *moves.add_buildings();
    only.set_id(request.buildingid());
    only.set_x(request.x());
    only.set_y(request.y());
    moveAll(client, player, moves);
}

const Replies resourceLands{&enter, &move, &moveAll, &deliver};
const AtVictory taking{&takeLand};

} // namespace

} // namespace server

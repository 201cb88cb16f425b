// What a player does in his city without builders: moving, collecting, buying power, and the choices of single buildings.
#include "server/Achievements.h"
#include "server/Ground.h"
#include "server/Purse.h"
#include "server/world/Reports.h"

#include <army.pb.h>
#include <city.pb.h>
#include <shared.pb.h>
#include <shop.pb.h>

namespace server {

namespace {

// ---- Moving

void move(Client& client, saved::Player& player, const msg::CSMoveBuilding& request)
{
    // rearrange() takes a list, so a single move goes in as a list of one and obeys the same rules
    // as moveAll().
    google::protobuf::RepeatedPtrField<msg::DBuildingMove> moves;
    msg::DBuildingMove& only = *moves.Add();
    only.set_id(request.id());
    only.set_x(request.x());
    only.set_y(request.y());
    msg::SCMoveBuildingResult result;
    // The id goes back on failure too, so the answer always names the building it is about.
    result.set_id(request.id());
    result.set_success(rearrange(client.world, player, moves, FixedPlaces::Keep));
    client.send(result);
}

void moveAll(Client& client, saved::Player& player, const msg::CSMoveBuildings& request)
{
    msg::SCMoveBuildingsResult result;
    // One call and one answer for the whole list; the game isn't told which of the moves was at
    // fault.
    result.set_success(rearrange(client.world, player, request.buildings(), FixedPlaces::Keep));
    client.send(result);
}

// ---- Stocks

// What the stores don't take stays in the collector.
void collect(Client& client, saved::Player& player, const msg::CSCollectBuilding& request)
{
    World& world = client.world;
    saved::Building* building = findBuilding(player, request.id());
    if (!building || building->common().status() == UnderConstruction || numberOf(world, *building, "buildingClass") != Collector)
        return client.refuse("There is nothing to collect.");
    // Brings the stock up to this moment. It has to come before anything below reads it.
    settleOutput(world, player, *building);
    Purse purse(client);
    msg::SCBuildingCurrencyChanged result;
    result.set_id(request.id());
    result.set_type(static_cast<int>(numberOf(world, *building, "producesResource")));
    // His lord's share needs no room.
    const int64_t kept = std::min(building->stock(), purse.room(result.type()));
    // Takes enough that the purse is full after the lord's share has gone. With 1000 in stock,
    // room for 400 and a lord's 20 percent, 400 * 100 / 80 gives 500: 100 for him and 400 for the
    // purse. With room for all, the outer minimum holds the result at the stock. The lower bound
    // of 1 prevents a division by zero at 100 percent.
    result.set_amount(std::min(building->stock(), kept * 100 / std::max(1, 100 - lordsPercent(player, result.type()))));
    building->set_stock(building->stock() - result.amount());
    result.set_isremainder(building->stock() > 0);
    // payLord() answers how much went to the lord. The purse gets only the rest, so the two
    // together are what left the collector.
    result.set_offer(payLord(world, player, result.type(), result.amount()));
    client.send(result);
    purse.add(result.type(), result.amount() - result.offer());
    // An empty collection is still answered, but it is no deed. A full one counts once, whatever
    // the amount.
    if (result.amount() > 0) countFeat(client, player, Feat::Collected, 1);
}

void buyResource(Client& client, saved::Player&, const msg::CSExchangeResources& request)
{
    Purse purse(client);
    // The wish is cut down to the room: 500 asked for with room for 300 buys 300, and only those
    // are paid for.
    const int64_t amount = std::min<int64_t>(request.value(), purse.room(request.id()));
    // Holds only while the numbers from Gold to Power follow one another with nothing but
    // resources between them.
    const bool isResource = request.id() >= Gold && request.id() <= Power;
    msg::SCExchangeResourcesResult result;
    result.set_functype(request.functype());
    // There is no return here: the game gets its result with success unset as well as the notice.
    if (!isResource || amount < 1) client.refuse("There is no room for this.");
    // Payment stands last in the chain, so no diamonds are taken for a wrong currency or an empty
    // amount.
    result.set_success(isResource && amount > 0 && purse.payDiamonds(diamondsFor(client.world.tables, request.id(), amount)));
    if (result.success()) purse.add(request.id(), amount);
    client.send(result);
}

// ---- Choices

// A dome's row names the other weapons that it can carry; each needs what its own first level needs.
void changeWeapon(Client& client, saved::Player& player, const msg::CSChangeWeapon& request)
{
    World& world = client.world;
    Tables& tables = world.tables;
    saved::Building* dome = findBuilding(player, request.id());
    const int weapon = request.weaponid();
    // The row is looked up first, so that the reads of the weapon's columns below find one. "w1"
    // and "w2" belong to the dome's present row.
    if (!dome || !tables.has(kBuildings, weapon) || (weapon != numberOf(world, *dome, "w1") && weapon != numberOf(world, *dome, "w2")))
        return client.refuse("This building can't carry that weapon.");
    if (dome->common().status() != Idle) return client.refuse("Builders are at work there.");
    // The levels of a weapon are numbered in sequence, so its first row can be reckoned: row 1203
    // of level 3 gives 1203 - 3 + 1 = 1201.
    const auto first = static_cast<int>(weapon - tables.number(kBuildings, weapon, "level") + 1);
    if (levelOf(world, player, Headquarters) < tables.number(kBuildings, first, "townHallLevel") ||
        levelOf(world, player, Dock) < tables.number(kBuildings, first, "seaDockLevel"))
        return client.refuse("This weapon is still locked.");
    // The weapon is nothing but the building's row. The subtype is kept beside it and has to
    // change with it.
    dome->mutable_common()->set_confid(weapon);
    dome->mutable_common()->set_sub(static_cast<int>(tables.number(kBuildings, weapon, "buildingType2")));
    world.players.changed();
    sendBuilding(client, *dome);
}

void changeGroup(Client& client, saved::Player& player, const msg::CSChangeControlGroup& request)
{
    // Squads count from 0, their functions from 2001: squad 2 needs the level in row 2003.
    constexpr int kGroups = 3, kFirstGroupFunction = 2001;
    saved::Building* building = findBuilding(player, request.id());
    // A missing building gets type 0, which has to differ from the three types below. The one test
    // then also keeps a null pointer from being used further down.
    const int type = building ? building->common().type() : 0;
    if ((type != TroopBuilding && type != LandingShip && type != SeaTroopBuilding) || request.groupid() < 0 || request.groupid() >= kGroups)
        return client.refuse("There is no such squad.");
    if (levelOf(client.world, player, Headquarters) <
        client.world.tables.number("ConfGameFunc", kFirstGroupFunction + request.groupid(), "level"))
        return client.refuse("The headquarters' level is too low.");
    building->set_controlgroup(request.groupid());
    client.world.players.changed();
    sendBuilding(client, *building);
}

// The game has changed its own record and wants no answer to these two.
void changeDeployment(Client& client, saved::Player& player, const msg::CSChangeDeploymentMode& request)
{
    // The choice holds for the whole base but is kept on the headquarters. Any number other than 0
    // means on.
    for (saved::Building& building : *player.mutable_buildings())
        if (building.common().type() == Headquarters) building.set_mode(request.mode() != 0);
    client.world.players.changed();
}

void changePatrol(Client& client, saved::Player& player, const msg::CSChangeActorState& request)
{
    saved::Building* flag = findBuilding(player, request.id());
    // Other buildings have a mode as well, the headquarters among them, so the type is checked
    // before it is written.
    if (!flag || flag->common().type() != RallyFlag) return client.refuse("There is no such flag.");
    flag->set_mode(request.state() != 0);
    client.world.players.changed();
}

// Each handler's last parameter names the request that it answers.
const Replies city{&move, &moveAll, &collect, &buyResource, &changeWeapon, &changeGroup, &changeDeployment, &changePatrol};
// The game tells of two buildings on one place; the server's own never stand so.
const Replies complaints{&takeNote<msg::CSBuildingOverlap>};

} // namespace

} // namespace server

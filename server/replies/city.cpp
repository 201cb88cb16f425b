// What a player does in his city without builders: moving, collecting, buying power, and the choices of single buildings.
#include "server/Achievements.h"
#include "server/Ground.h"
#include "server/Purse.h"

#include <city.pb.h>

namespace server {

namespace {

// ---- Moving

void put(saved::Building& building, int x, int y)
{
    building.mutable_common()->set_x(x);
    building.mutable_common()->set_y(y);
}

bool mayStand(World& world, const saved::Player& player, const saved::Building* building, Cell cell)
{
    if (!building) return false;
    const msg::DCommonBuilding& common = building->common();
    if (const std::optional<Cell> fixed = fixedPlaceOf(world, common.type(), building->place()))
        return fixed->x == cell.x && fixed->y == cell.y;
    return common.type() != SceneObject && isFree(world, player, common.type(), common.confid(), cell, common.id());
}

void move(Client& client, saved::Player& player, const msg::CSMoveBuilding& request)
{
    saved::Building* building = findBuilding(player, request.id());
    msg::SCMoveBuildingResult result;
    result.set_id(request.id());
    result.set_success(mayStand(client.world, player, building, {request.x(), request.y()}));
    if (result.success()) {
        put(*building, request.x(), request.y());
        client.world.players.changed();
    }
    client.send(result);
}

// The game has moved them already and does not look at the result.
void putBack(Client& client, saved::Player& player, const msg::CSMoveBuildings& request)
{
    msg::SCUseBuildingFormation places;
    for (const msg::DBuildingMove& asked : request.buildings()) {
        const saved::Building* building = findBuilding(player, asked.id());
        if (!building) continue;
        msg::DBuildingPositionChange& place = *places.add_buildings();
        place.set_buildingid(asked.id());
        place.set_x(building->common().x());
        place.set_y(building->common().y());
    }
    client.send(places);
}

// All or none. Buildings may take one another's places, so the city is judged as it would stand afterwards.
void moveAll(Client& client, saved::Player& player, const msg::CSMoveBuildings& request)
{
    const auto& moves = request.buildings();
    saved::Player after;
    *after.mutable_buildings() = player.buildings();
    for (const msg::DBuildingMove& m : moves)
        if (saved::Building* building = findBuilding(after, m.id())) put(*building, m.x(), m.y());
    msg::SCMoveBuildingsResult result;
    result.set_success(std::all_of(moves.begin(), moves.end(), [&](const msg::DBuildingMove& m) {
        return mayStand(client.world, after, findBuilding(after, m.id()), {m.x(), m.y()});
    }));
    client.send(result);
    if (!result.success()) return putBack(client, player, request);
    *player.mutable_buildings() = after.buildings();
    client.world.players.changed();
}

// ---- Stocks

// What the stores don't take stays in the collector.
void collect(Client& client, saved::Player& player, const msg::CSCollectBuilding& request)
{
    World& world = client.world;
    saved::Building* building = findBuilding(player, request.id());
    if (!building || building->common().status() == UnderConstruction || numberOf(world, *building, "buildingClass") != Collector)
        return client.refuse("There is nothing to collect.");
    settleOutput(world, *building);
    Purse purse(client);
    msg::SCBuildingCurrencyChanged result;
    result.set_id(request.id());
    result.set_type(static_cast<int>(numberOf(world, *building, "producesResource")));
    result.set_amount(std::min(building->stock(), purse.room(result.type())));
    building->set_stock(building->stock() - result.amount());
    result.set_isremainder(building->stock() > 0);
    client.send(result);
    purse.add(result.type(), result.amount());
    if (result.amount() > 0) countFeat(client, player, Feat::Collected, 1);
}

void buyResource(Client& client, saved::Player&, const msg::CSExchangeResources& request)
{
    Purse purse(client);
    const int64_t amount = std::min<int64_t>(request.value(), purse.room(request.id()));
    const bool isResource = request.id() >= Gold && request.id() <= Power;
    msg::SCExchangeResourcesResult result;
    result.set_functype(request.functype());
    if (!isResource || amount < 1) client.refuse("There is no room for this.");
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
    if (!dome || !tables.has(kBuildings, weapon) || (weapon != numberOf(world, *dome, "w1") && weapon != numberOf(world, *dome, "w2")))
        return client.refuse("This building can't carry that weapon.");
    if (dome->common().status() != Idle) return client.refuse("Builders are at work there.");
    const auto first = static_cast<int>(weapon - tables.number(kBuildings, weapon, "level") + 1);
    if (levelOf(world, player, Headquarters) < tables.number(kBuildings, first, "townHallLevel") ||
        levelOf(world, player, Dock) < tables.number(kBuildings, first, "seaDockLevel"))
        return client.refuse("This weapon is still locked.");
    dome->mutable_common()->set_confid(weapon);
    dome->mutable_common()->set_sub(static_cast<int>(tables.number(kBuildings, weapon, "buildingType2")));
    world.players.changed();
    sendBuilding(client, *dome);
}

void changeGroup(Client& client, saved::Player& player, const msg::CSChangeControlGroup& request)
{
    constexpr int kGroups = 3, kFirstGroupFunction = 2001;
    saved::Building* building = findBuilding(player, request.id());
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
    for (saved::Building& building : *player.mutable_buildings())
        if (building.common().type() == Headquarters) building.set_mode(request.mode() != 0);
    client.world.players.changed();
}

void changePatrol(Client& client, saved::Player& player, const msg::CSChangeActorState& request)
{
    saved::Building* flag = findBuilding(player, request.id());
    if (!flag || flag->common().type() != RallyFlag) return client.refuse("There is no such flag.");
    flag->set_mode(request.state() != 0);
    client.world.players.changed();
}

const Replies city{&move, &moveAll, &collect, &buyResource, &changeWeapon, &changeGroup, &changeDeployment, &changePatrol};

} // namespace

} // namespace server

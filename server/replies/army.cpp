// Troops: a building is filled with units of one kind in one go, and they arrive together.
#include "server/City.h"
#include "server/Purse.h"

#include <city.pb.h>

#include <algorithm>

namespace server {

namespace {

constexpr const char* kActors = "ConfActor";

// The level of a unit's line that the player has researched; 0 when he has none.
int heldLevelOf(Tables& tables, const saved::Player& player, int actor)
{
    if (!tables.has(kActors, actor)) return 0;
    for (const int tech : player.techs())
        if (tables.has(kActors, tech) && tables.number(kActors, tech, "maxLevelSn") == tables.number(kActors, actor, "maxLevelSn"))
            return tech;
    return 0;
}

bool houses(Tables& tables, int buildingType, int64_t category)
{
    constexpr const char* kTraining = "ConfTrain";
    const auto& rows = tables.rows(kTraining);
    return std::any_of(rows.begin(), rows.end(), [&](const auto& row) {
        return tables.number(kTraining, row.first, "buildingType") == buildingType &&
               tables.number(kTraining, row.first, "actorType") == category;
    });
}

// Units that are sent away for the new ones count towards their price.
std::vector<Price> trainingPrices(Tables& tables, int actor, int64_t count, int replaced = 0, int64_t replacedCount = 0)
{
    std::vector<Price> prices;
    for (const auto& [resource, cost] : {std::pair{"trainingResource", "trainingCost"}, std::pair{"trainingResource2", "trainingCost2"}}) {
        const int64_t amount = count * tables.number(kActors, actor, cost) - replacedCount * tables.number(kActors, replaced, cost);
        if (amount > 0) prices.push_back({static_cast<int>(tables.number(kActors, actor, resource)), amount});
    }
    return prices;
}

void sendTimer(Client& client, const saved::Building& building)
{
    const bool training = !building.trainees().empty();
    msg::SCBuildingTimer timer;
    timer.set_id(building.common().id());
    timer.set_lefttime(training ? building.trainedat() - client.world.now() : 0);
    timer.set_buildid(training ? building.trainees(0) : 0);
    client.send(timer);
}

void dismiss(Client& client, saved::Building& building)
{
    msg::SCRemoveActor removed;
    removed.set_id(building.common().id());
    removed.mutable_actorconfid()->Swap(building.mutable_actors());
    client.send(removed);
}

void build(Client& client, saved::Player& player, const msg::CSBuildActors& request)
{
    train(client, player, request.id(), request.sn(), Paying::FromStock);
}
void change(Client& client, saved::Player& player, const msg::CSChangeActor& request)
{
    train(client, player, request.buildingid(), request.sn(), Paying::FromStock);
}

// Half of the price comes back.
void cancel(Client& client, saved::Player& player, const msg::CSCancelBuildActors& request)
{
    saved::Building* building = findBuilding(player, request.id());
    if (!building || building->trainees().empty()) return client.refuse("Nobody trains there.");
    for (const Price& price : trainingPrices(client.world.tables, building->trainees(0), building->trainees_size()))
        Purse(client).add(price.currency, price.amount / 2);
    building->clear_trainees();
    client.world.players.changed();
    msg::SCCancelBuildActor cancelled;
    cancelled.set_id(request.id());
    cancelled.set_actor(building->actors().empty() ? 0 : building->actors(0));
    client.send(cancelled);
}

void sendTrained(Client& client, saved::Player& player)
{
    for (saved::Building& building : *player.mutable_buildings()) {
        if (building.trainees().empty() || building.trainedat() > client.world.now()) continue;
        msg::SCAddActor added;
        added.set_id(building.common().id());
        added.set_actortype(static_cast<int>(client.world.tables.number(kActors, building.trainees(0), "category")));
        added.mutable_actorconfid()->Swap(building.mutable_trainees());
        building.mutable_actors()->MergeFrom(added.actorconfid());
        client.world.players.changed();
        client.send(added);
        sendTimer(client, building);
    }
}

void finishNow(Client& client, saved::Player& player, const msg::CSCompleteBuildingActors& request)
{
    saved::Building* building = findBuilding(player, request.id());
    if (!building || building->trainees().empty()) return client.refuse("Nobody trains there.");
    const int64_t seconds = (building->trainedat() - client.world.now()) / 1000;
    if (!Purse(client).pay({{Diamond, diamondsFor(client.world.tables, kSeconds, seconds)}}, 0, {})) return;
    building->set_trainedat(client.world.now());
    sendTrained(client, player);
}

const Replies army{&build, &change, &cancel, &finishNow, &sendTrained};

} // namespace

void train(Client& client, saved::Player& player, int64_t buildingId, int wanted, Paying paying)
{
    Tables& tables = client.world.tables;
    saved::Building* building = findBuilding(player, buildingId);
    const int actor = heldLevelOf(tables, player, wanted);
    const int64_t category = tables.number(kActors, actor, "category");
    if (!building || actor == 0 || !houses(tables, building->common().type(), category))
        return client.refuse("These units can't be trained there.");
    if (building->common().status() == UnderConstruction || !building->trainees().empty()) return client.refuse("This building is busy.");

    const int held = building->actors().empty() ? actor : building->actors(0);
    const bool same = tables.number(kActors, held, "category") == category;
    const int64_t room = tables.number(kBuildings, building->common().confid(), "housingSpace") /
                         std::max<int64_t>(1, tables.number(kActors, actor, "population"));
    const auto count = static_cast<int>(same ? room - building->actors_size() : room);
    if (count <= 0) return client.refuse("There is no room for more units.");

    const std::vector<Price> prices = trainingPrices(tables, actor, count, held, same ? 0 : building->actors_size());
    Purse purse(client);
    if (!(paying == Paying::FromStock ? purse.pay(prices, same ? Train : ChangeTroops, {buildingId, category, wanted})
                                      : purse.payWithDiamonds(prices)))
        return;
    if (!same) dismiss(client, *building);
    building->mutable_trainees()->Resize(count, actor);
    building->set_trainedat(client.world.now() + count * tables.number(kActors, actor, "trainingTime") * 1000);
    client.world.players.changed();
    sendTimer(client, *building);
}

} // namespace server

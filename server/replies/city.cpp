// Buildings: moving, buying, upgrading, speeding up, collecting.
#include "server/City.h"
#include "server/Purse.h"

#include <account.pb.h>
#include <city.pb.h>
#include <monument_shop.pb.h>

#include <algorithm>

namespace server {

namespace {

constexpr const char* kGoods = "ConfShopItem";

void move(Client& client, saved::Player& player, const msg::CSMoveBuilding& request)
{
    msg::SCMoveBuildingResult result;
    result.set_id(request.id());
    saved::Building* building = findBuilding(player, request.id());
    result.set_success(building && isFree(client.world, player, building->common().confid(), request.x(), request.y(), request.id()));
    if (result.success()) {
        building->mutable_common()->set_x(request.x());
        building->mutable_common()->set_y(request.y());
        client.world.players.changed();
    }
    client.send(result);
}

// All or none. Buildings may take one another's places, so the city is judged as it would stand afterwards.
void moveAll(Client& client, saved::Player& player, const msg::CSMoveBuildings& request)
{
    const auto& moves = request.buildings();
    saved::Player after;
    *after.mutable_buildings() = player.buildings();
    for (const msg::DBuildingMove& m : moves)
        if (saved::Building* building = findBuilding(after, m.id())) {
            building->mutable_common()->set_x(m.x());
            building->mutable_common()->set_y(m.y());
        }
    msg::SCMoveBuildingsResult result;
    result.set_success(std::all_of(moves.begin(), moves.end(), [&](const msg::DBuildingMove& m) {
        const saved::Building* building = findBuilding(after, m.id());
        return building && isFree(client.world, after, building->common().confid(), m.x(), m.y(), m.id());
    }));
    if (result.success()) {
        *player.mutable_buildings() = after.buildings();
        client.world.players.changed();
    }
    client.send(result);
}

void startWork(Client& client, saved::Building& building, msg::DBuildingWorker& worker, int status, int64_t seconds)
{
    building.mutable_common()->set_status(status);
    worker.set_status(UnderConstruction);
    worker.set_buildingid(building.common().id());
    worker.set_lefttimestamp(client.world.now() + seconds * 1000);
    client.world.players.changed();
    sendBuilding(client, building);
    sendWorker(client, worker);
}

void buy(Client& client, saved::Player& player, const msg::CSBuyBuilding& request)
{
    World& world = client.world;
    Tables& tables = world.tables;
    msg::SCBuyBuildingResult result;
    result.set_id(0);
    result.set_success(false);
    const auto conf = static_cast<int>(tables.number(kGoods, request.confid(), "buildingID"));
    msg::DBuildingWorker* worker = findIdleWorker(world, player);
    if (!worker) client.refuse("All builders are busy.");
    if (!worker || !tables.has(kBuildings, conf) || !isFree(world, player, conf, request.x(), request.y(), 0) ||
        !Purse(client).pay(pricesOf(tables, kGoods, request.confid(), "buyResource", "buyCost"), BuyBuilding,
                           {request.confid(), request.x(), request.y()}))
        return client.send(result);

    saved::Building& building = *player.add_buildings();
    msg::DCommonBuilding& common = *building.mutable_common();
    common.set_id(world.players.newId());
    common.set_confid(conf);
    common.set_type(static_cast<int>(tables.number(kBuildings, conf, "buildingType1")));
    common.set_sub(static_cast<int>(tables.number(kBuildings, conf, "buildingType2")));
    common.set_x(request.x());
    common.set_y(request.y());
    building.set_since(world.now());
    building.set_place(
        static_cast<int>(std::count_if(player.buildings().begin(), player.buildings().end(), [&](const saved::Building& other) {
            return other.common().type() == common.type();
        })));
    result.set_id(common.id());
    result.set_success(true);
    client.send(result);
    startWork(client, building, *worker, UnderConstruction, tables.number(kGoods, request.confid(), "buildTime"));
}

// Why a building cannot be raised now; empty when it can.
std::string obstacle(World& world, saved::Player& player, const saved::Building* building)
{
    if (!building) return "There is no such building.";
    Tables& tables = world.tables;
    const int conf = building->common().confid();
    const auto next = static_cast<int>(tables.number(kBuildings, conf, "nextLevelSn"));
    if (next == 0 || next == conf || !tables.has(kBuildings, next)) return "This building has its highest level.";
    if (building->common().status() != Idle) return "Builders are at work there.";
    if (player.human().level() < tables.number(kBuildings, conf, "humanLevel")) return "Your level is too low.";
    const bool isSea = tables.number("ConfBuildingType", building->common().type(), "buildingLimitType") == 2;
    if (isSea && levelOf(world, player, Dock) < tables.number(kBuildings, conf, "seaDockLevel")) return "The dock's level is too low.";
    if (!isSea && levelOf(world, player, Headquarters) < tables.number(kBuildings, conf, "townHallLevel"))
        return "The headquarters' level is too low.";
    return {};
}

std::vector<Price> upgradePrices(Tables& tables, int conf) { return pricesOf(tables, kBuildings, conf, "upgradeResource", "upgradeCost"); }

void upgrade(Client& client, saved::Player& player, const msg::CSUpgradeBuilding& request)
{
    saved::Building* building = findBuilding(player, request.id());
    if (const std::string reason = obstacle(client.world, player, building); !reason.empty()) return client.refuse(reason);
    msg::DBuildingWorker* worker = findIdleWorker(client.world, player);
    if (!worker) return client.refuse("All builders are busy.");
    Tables& tables = client.world.tables;
    const int conf = building->common().confid();
    if (Purse(client).pay(upgradePrices(tables, conf), UpgradeBuilding, {request.id(), 0}))
        startWork(client, *building, *worker, Upgrading, tables.number(kBuildings, conf, "upgradeTime"));
}

// The same again after the game has asked whether diamonds may pay for what was missing.
void exchange(Client& client, saved::Player& player, const msg::CSExchangeFunc& request)
{
    const int function = request.functype();
    if ((function == Train || function == ChangeTroops) && request.params_size() == 3)
        return train(client, player, request.params(0), static_cast<int>(request.params(2)), Paying::RestInDiamonds);
    if (function == Research && request.params_size() > 0)
        return research(client, player, static_cast<int>(request.params(0)), Paying::RestInDiamonds);
    if (function != UpgradeBuilding || request.params_size() < 1) return client.refuse("This can't be exchanged.");
    saved::Building* building = findBuilding(player, request.params(0));
    if (const std::string reason = obstacle(client.world, player, building); !reason.empty()) return client.refuse(reason);
    msg::DBuildingWorker* worker = findIdleWorker(client.world, player);
    if (!worker) return client.refuse("All builders are busy.");
    Tables& tables = client.world.tables;
    const int conf = building->common().confid();
    if (Purse(client).payWithDiamonds(upgradePrices(tables, conf)))
        startWork(client, *building, *worker, Upgrading, tables.number(kBuildings, conf, "upgradeTime"));
}

void sendFinished(Client& client, saved::Player& player)
{
    const int level = player.human().level();
    const auto finished = finishWorks(client.world, player);
    for (const FinishedWork& work : finished) {
        sendWorker(client, *work.worker);
        sendBuilding(client, *work.building);
        if (work.building->common().type() == Headquarters) {
            msg::SCHeadQuartersFinishUpgrade done;
            done.set_headquartersid(work.building->common().id());
            client.send(done);
        }
    }
    if (finished.empty()) return;
    msg::SCHumanInfoChange told;
    told.mutable_human()->set_expcur(player.human().expcur());
    if (player.human().level() != level) told.mutable_human()->set_level(player.human().level());
    client.send(told);
}

void finishNow(Client& client, saved::Player& player, int64_t buildingId)
{
    msg::DBuildingWorker* worker = findWorker(player, buildingId);
    if (!worker) return client.refuse("Nobody works there.");
    const int64_t seconds = std::max<int64_t>(0, worker->lefttimestamp() - client.world.now()) / 1000;
    if (!Purse(client).pay({{Diamond, diamondsFor(client.world.tables, kSeconds, seconds)}}, 0, {})) return;
    worker->set_lefttimestamp(client.world.now());
    sendFinished(client, player);
}

void completeWorker(Client& client, saved::Player& player, const msg::CSCompleteBuildingWorker& request)
{
    finishNow(client, player, request.buildingid());
}

// Pays for the resources and the time of a whole level in diamonds.
void completeUpgrade(Client& client, saved::Player& player, const msg::CSCompleteUpgradeBuilding& request)
{
    saved::Building* building = findBuilding(player, request.id());
    if (const std::string reason = obstacle(client.world, player, building); !reason.empty()) return client.refuse(reason);
    msg::DBuildingWorker* worker = findIdleWorker(client.world, player);
    if (!worker) return client.refuse("All builders are busy.");
    Tables& tables = client.world.tables;
    int64_t diamonds = diamondsFor(tables, kSeconds, tables.number(kBuildings, building->common().confid(), "upgradeTime"));
    for (const Price& price : upgradePrices(tables, building->common().confid()))
        diamonds += diamondsFor(tables, price.currency, price.amount);
    if (!Purse(client).pay({{Diamond, diamonds}}, 0, {})) return;
    startWork(client, *building, *worker, Upgrading, 0);
    sendFinished(client, player);
}

// A second builder is hired for some days. Row 2 names price and days.
bool hire(Client& client, msg::DBuildingWorker& worker)
{
    constexpr const char* kBuilders = "ConfWorker";
    constexpr int64_t kDay = 86'400'000;
    const int64_t life = client.world.tables.number(kBuilders, 2, "time") * kDay;
    if (!Purse(client).pay({{Diamond, client.world.tables.number(kBuilders, 2, "cost")}}, 0, {})) return false;
    worker.set_lifetime(life);
    worker.set_leftlifetimestamp(client.world.now() + life);
    client.world.players.changed();
    return true;
}

void buyWorker(Client& client, saved::Player& player, const msg::CSBuyBuildingQueue&)
{
    if (player.workers_size() > 1) return client.refuse("You have all the builders.");
    msg::DBuildingWorker& worker = addWorker(client.world, player);
    if (hire(client, worker)) sendWorker(client, worker);
    else player.mutable_workers()->RemoveLast();
}

void awakenWorker(Client& client, saved::Player& player, const msg::CSAwakenBuildingWorker& request)
{
    for (msg::DBuildingWorker& worker : *player.mutable_workers())
        if (worker.id() == request.id() && worker.lifetime() > 0 && worker.leftlifetimestamp() <= client.world.now()) {
            if (hire(client, worker)) sendWorker(client, worker);
            return;
        }
    client.refuse("This builder needs no contract.");
}

void collect(Client& client, saved::Player& player, const msg::CSCollectBuilding& request)
{
    Tables& tables = client.world.tables;
    saved::Building* building = findBuilding(player, request.id());
    const int conf = building ? building->common().confid() : 0;
    if (!building || building->common().status() == UnderConstruction || tables.number(kBuildings, conf, "buildingClass") != Collector)
        return client.refuse("There is nothing to collect.");
    const int64_t passed = client.world.now() - building->since();
    const int64_t brought =
        std::min(passed * tables.number(kBuildings, conf, "resourcePerHour") / 3'600'000, tables.number(kBuildings, conf, "resourceMax"));
    const auto currency = static_cast<int>(tables.number(kBuildings, conf, "producesResource"));
    building->set_since(client.world.now());
    Purse(client).add(currency, brought);
    msg::SCBuildingCurrencyChanged result;
    result.set_id(request.id());
    result.set_type(currency);
    result.set_amount(brought);
    result.set_isremainder(false);
    client.send(result);
}

const Replies city{&move,           &moveAll,         &buy,       &upgrade,      &exchange, &sendFinished,
                   &completeWorker, &completeUpgrade, &buyWorker, &awakenWorker, &collect};

} // namespace

} // namespace server

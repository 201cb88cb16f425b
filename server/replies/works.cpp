// What builders do: new buildings, higher levels, clearing the ground; and how it is cancelled or finished early.
#include "server/Bag.h"
#include "server/Bonuses.h"
#include "server/Builders.h"
#include "server/Exchange.h"
#include "server/Ground.h"
#include "server/Purse.h"
#include "server/Research.h"
#include "server/Statues.h"

#include <city.pb.h>

#include <set>

namespace server {

namespace {

// Builds, raises and clears what stands on a player's ground, and cancels or hastens that work.
// Requests from the game and from the Exchange share buy, upgrade, upgradeWalls and clear. For a
// single work, order finds a builder, takes the payment and then starts the work or does it at
// once; walls raised together and levels bought for diamonds pass through raisable and raiseAtOnce
// and need no builder. A running work is found by its building's id: cancel releases the builder
// and refunds, while finishEarly moves the end to now and leaves the rest to finishWorks.
std::vector<Price> goodsPrices(Tables& tables, int goods) { return pricesOf(tables, kGoods, goods, "buyResource", "buyCost"); }
// The row of the present level holds the price of leaving it, so ask before the building gets its
// next row.
std::vector<Price> upgradePrices(Tables& tables, int conf) { return pricesOf(tables, kBuildings, conf, "upgradeResource", "upgradeCost"); }

// Pays for a work and begins it. One that takes no time needs no builder. `target` is asked when all is paid.
template <class Target>
bool order(Client& client, saved::Player& player, BuildingStatus status, int64_t seconds, const std::function<bool()>& pay, Target target)
{
    // The builder is looked for before the payment, so that nobody pays for a work that cannot
    // begin. No seconds means no builder, and then null is no failure.
    msg::DBuildingWorker* worker = seconds > 0 ? needWorker(client, player) : nullptr;
    if ((seconds > 0 && !worker) || !pay()) return false;
    // Only here is the target asked for. For a new building that call creates it, so a failed
    // payment leaves nothing on the ground.
    if (worker) startWork(client, target(), *worker, status, seconds);
    else workAtOnce(client, player, target(), status);
    // True says that the work was begun or done, so callers look at the seconds to know which.
    return true;
}

// ---- New buildings

int countOf(const saved::Player& player, int type, bool withExtras)
{
    // Extras are the buildings made from items. They are left out when a limit is checked, and
    // counted when the next fixed place is looked up.
    return static_cast<int>(std::count_if(player.buildings().begin(), player.buildings().end(), [&](const saved::Building& building) {
        return building.common().type() == type && (withExtras || !building.common().extra());
    }));
}

// The new building's id, or 0. One that is made from an item counts towards no limit.
int64_t build(Client& client, saved::Player& player, int goods, Cell cell, Paying paying)
{
    World& world = client.world;
    Tables& tables = world.tables;
    const int first = field(tables, kGoods, goods, "buildingID");
    // Where the goods lead to something that is researched, it is built at the level the player
    // has reached.
    const int conf = tables.has(kTechs, first) ? researchedLevelOf(tables, player, first) : first;
    const auto type = static_cast<int>(tables.number(kBuildings, conf, "buildingType1"));
    const auto item = static_cast<int>(tables.number(kGoods, goods, "needItemId"));
    // Asks for the place of the next one of its type: with two standing, extras included, for the
    // third.
    const std::optional<Cell> fixed = fixedPlaceOf(world, type, countOf(player, type, true) + 1);
    const auto refuse = [&client](const char* reason) { return client.refuse(reason), 0; };
    if (!tables.has(kBuildings, conf)) return refuse("This can't be built.");
    // An item stands in for the limit. If 4 are allowed, 3 ordinary ones and 2 extras leave room
    // for one more, but 4 ordinary ones do not.
    if (item ? countItems(player, item) < 1 : countOf(player, type, false) >= allowedOf(world, player, type))
        return refuse("You can't have more of these.");
    // A type with a fixed place goes there whatever cell was asked for, so the cell is not
    // checked.
    if (!fixed && !isFree(world, player, type, conf, cell)) return refuse("There is no room for it here.");

    // Stays 0 unless order gets as far as asking for the building, which is why its own answer is
    // not needed.
    int64_t id = 0;
    // The parameters begin in the order in which buy reads them: goods, x, y.
    const auto pay = [&] { return Purse(client).pay(paying, goodsPrices(tables, goods), BuyBuilding, {goods, cell.x, cell.y, 0}); };
    order(client, player, UnderConstruction, tables.number(kGoods, goods, "buildTime"), pay, [&]() -> saved::Building& {
        // The item is used up only now, when the price is paid and a builder, if one is needed, is
        // found.
        if (item) takeItems(client, player, item, 1);
        saved::Building& building = addBuilding(world, player, type, conf, fixed.value_or(cell));
        // This mark keeps the building out of the limit, and lets cancel give the item back.
        building.mutable_common()->set_extra(item != 0);
        id = building.common().id();
        return building;
    });
    return id;
}

// The player's record comes last: on it the game offers the next wall.
void buy(Client& client, saved::Player& player, const Parameters& asked, Paying paying)
{
    const Cell cell{static_cast<int>(asked[1]), static_cast<int>(asked[2])};
    msg::SCBuyBuildingResult result;
    result.set_id(build(client, player, static_cast<int>(asked[0]), cell, paying));
    result.set_success(result.id() != 0);
    client.send(result);
    if (result.success()) sendProgress(client, player);
}

void buyFromStock(Client& client, saved::Player& player, const msg::CSBuyBuilding& request)
{
    buy(client, player, {request.confid(), request.x(), request.y()}, Paying::FromStock);
}

// ---- Higher levels

// Why a building cannot be raised now; null when it can.
const char* obstacle(World& world, const saved::Player& player, const saved::Building* building)
{
    // The tests build on each other: the rows read further down need a building that exists and
    // has a row.
    if (!building || !world.tables.has(kBuildings, building->common().confid())) return "There is no such building.";
    const auto next = static_cast<int>(numberOf(world, *building, "nextLevelSn"));
    // A last level names itself as the next one, or one that has no row.
    if (next == building->common().confid() || !world.tables.has(kBuildings, next)) return "This building has its highest level.";
    if (world.tables.has(kTechs, next)) return "This rises by research.";
    if (building->common().status() != Idle) return "Builders are at work there.";
    if (!building->trainees().empty()) return "Units are in training there.";
    if (player.human().level() < numberOf(world, *building, "humanLevel")) return "Your level is too low.";
    // What belongs to the sea is held back by the dock, everything else by the headquarters.
    if (isOfTheSea(world, building->common().type()))
        return levelOf(world, player, Dock) < numberOf(world, *building, "seaDockLevel") ? "The dock's level is too low." : nullptr;
    return levelOf(world, player, Headquarters) < numberOf(world, *building, "townHallLevel")
               ? "The headquarters' level is too low."
               : nullptr;
}

void upgrade(Client& client, saved::Player& player, const Parameters& asked, Paying paying)
{
    saved::Building* building = findBuilding(player, asked[0]);
    // An id that is not found gives null, which obstacle answers with a reason, so the building
    // can be used below.
    if (const char* reason = obstacle(client.world, player, building)) return client.refuse(reason);
    const std::vector<Price> prices = upgradePrices(client.world.tables, building->common().confid());
    const int64_t seconds = numberOf(client.world, *building, "upgradeTime");
    const auto pay = [&] { return Purse(client).pay(paying, prices, UpgradeBuilding, {asked[0], 0}); };
    // A work that takes time has changed nothing yet that calls for progress; one without time is
    // done by now.
    if (order(client, player, Upgrading, seconds, pay, [building]() -> saved::Building& { return *building; }) && seconds == 0)
        sendProgress(client, player);
}

// Empty, and the player is told, unless all of them can be raised.
std::vector<saved::Building*> raisable(Client& client, saved::Player& player, const Parameters& ids, bool wallsOnly)
{
    std::vector<saved::Building*> buildings;
    // The set drops repeated ids, so that no building is paid for or raised twice: 7, 7, 9 gives
    // two buildings.
    for (const int64_t id : std::set(ids.begin(), ids.end())) {
        saved::Building* building = findBuilding(player, id);
        const char* reason = obstacle(client.world, player, building);
        // The type is read only if there is no reason yet, since a missing building has one and is
        // null.
        if (!reason && wallsOnly && building->common().type() != Wall) reason = "Only walls are raised together.";
        // One that cannot be raised stops them all, even those already collected.
        if (reason) return client.refuse(reason), std::vector<saved::Building*>();
        buildings.push_back(building);
    }
    // No ids give an empty list too, but without a refusal; callers test for empty before they
    // pay.
    return buildings;
}

void raiseAtOnce(Client& client, saved::Player& player, const std::vector<saved::Building*>& buildings)
{
    // Every building is raised first, and the progress goes out once for all of them.
    for (saved::Building* building : buildings) workAtOnce(client, player, *building, Upgrading);
    sendProgress(client, player);
}

void upgradeWalls(Client& client, saved::Player& player, const Parameters& ids, Paying paying)
{
    const std::vector<saved::Building*> walls = raisable(client, player, ids, true);
    std::vector<Price> prices;
    // One sum for all the walls, so that they are paid for together or not at all. Their building
    // time is not asked for.
    for (const saved::Building* wall : walls) addPrices(prices, upgradePrices(client.world.tables, wall->common().confid()));
    if (!walls.empty() && Purse(client).pay(paying, prices, UpgradeWalls, ids)) raiseAtOnce(client, player, walls);
}

// Diamonds pay for the resources and the time of a whole level. The load is taken as ever.
void buyLevels(Client& client, saved::Player& player, const std::vector<saved::Building*>& buildings)
{
    Tables& tables = client.world.tables;
    std::vector<Price> total;
    for (const saved::Building* building : buildings) {
        // Each building's time is turned into diamonds by itself and then added to the sum.
        addPrices(total, {{Diamond, diamondsFor(tables, kSeconds, numberOf(client.world, *building, "upgradeTime"))}});
        for (const Price& price : upgradePrices(tables, building->common().confid())) {
            // Load and diamonds keep their own currency. A level that costs gold and 20 load is
            // paid with diamonds for the gold, and still with the 20 load.
            const bool asItIs = price.currency == Load || price.currency == Diamond;
            addPrices(total, {asItIs ? price : Price{Diamond, diamondsFor(tables, price.currency, price.amount)}});
        }
    }
    if (!buildings.empty() && Purse(client).pay(total, 0, {})) raiseAtOnce(client, player, buildings);
}

void upgradeFromStock(Client& client, saved::Player& player, const msg::CSUpgradeBuilding& request)
{
    upgrade(client, player, {request.id()}, Paying::FromStock);
}
void upgradeNow(Client& client, saved::Player& player, const msg::CSCompleteUpgradeBuilding& request)
{
    buyLevels(client, player, raisable(client, player, {request.id()}, false));
}
void wallsFromStock(Client& client, saved::Player& player, const msg::CSUpgradeWalls& request)
{
    upgradeWalls(client, player, {request.wallids().begin(), request.wallids().end()}, Paying::FromStock);
}
void wallsNow(Client& client, saved::Player& player, const msg::CSCompleteUpgradeWalls& request)
{
    buyLevels(client, player, raisable(client, player, {request.wallids().begin(), request.wallids().end()}, true));
}

// ---- Clearing

void clear(Client& client, saved::Player& player, const Parameters& asked, Paying paying)
{
    World& world = client.world;
    saved::Building* object = findBuilding(player, asked[0]);
    // A statue is not cleared but taken back, without a builder or a price from here.
    if (object && object->common().type() == Decoration) return retrieveStatue(client, player, *object);
    if (!object || object->common().type() != SceneObject) return client.refuse("This can't be removed.");
    if (object->common().status() != Idle) return client.refuse("Builders are at work there.");
    const Price price{static_cast<int>(numberOf(world, *object, "clearResource")), numberOf(world, *object, "clearCost")};
    const int64_t seconds = numberOf(world, *object, "clearTimeSeconds");
    const auto pay = [&] { return Purse(client).pay(paying, {price}, ClearObject, {asked[0], 0}); };
    if (order(client, player, Clearing, seconds, pay, [object]() -> saved::Building& { return *object; }) && seconds == 0)
        sendProgress(client, player);
}

void clearFromStock(Client& client, saved::Player& player, const msg::CSRemoveBuilding& request)
{
    clear(client, player, {request.id()}, Paying::FromStock);
}

// ---- An early end

void cancel(Client& client, saved::Player& player, const msg::CSCancelBuilding& request)
{
    Tables& tables = client.world.tables;
    saved::Building* building = findBuilding(player, request.id());
    msg::DBuildingWorker* worker = findWorker(player, request.id());
    if (!building || !worker) return client.refuse("Nobody works there.");
    // A copy, not a reference: removeBuilding takes the building away, and its status, row and
    // mark are still needed after that.
    const msg::DCommonBuilding common = building->common();
    releaseWorker(client, *worker);
    // A building that was never finished disappears, and what is refunded is the price of its
    // goods. In the other case the building stays.
    if (common.status() == UnderConstruction) {
        const int goods = goodsFor(tables, common.confid(), common.extra());
        removeBuilding(client, player, request.id());
        if (common.extra()) giveItems(client, player, static_cast<int>(tables.number(kGoods, goods, "needItemId")), 1);
        return Purse(client).refund(goodsPrices(tables, goods));
    }
    // This runs while the building still has the status of the work; Idle is set after it.
    settleOutput(client.world, player, *building);
    building->mutable_common()->set_status(Idle);
    sendBuilding(client, *building);
    Purse(client).refund(upgradePrices(tables, common.confid()));
}

// `priceOf` gets the whole seconds that are left, and answers diamonds, or nothing when there is no such deal.
template <class PriceOf>
void finishEarly(Client& client, saved::Player& player, int64_t id, PriceOf priceOf)
{
    msg::DBuildingWorker* worker = findWorker(player, id);
    if (!worker) return client.refuse("Nobody works there.");
    // Time is kept in milliseconds, and the rest is cut off: 4,999 left count as 4 seconds. A work
    // that is overdue counts as 0.
    const std::optional<int64_t> diamonds = priceOf(std::max<int64_t>(0, worker->lefttimestamp() - client.world.now()) / 1000);
    if (!diamonds) return client.refuse("This is not free yet.");
    // A price of 0 does not go to the purse at all; nothing, as opposed to 0, was refused above.
    if (*diamonds > 0 && !Purse(client).payDiamonds(*diamonds)) return;
    // With its end set to now, the work has run out like any other, and finishWorks needs no case
    // of its own for it.
    worker->set_lefttimestamp(client.world.now());
    finishWorks(client, player);
}

void finishForDiamonds(Client& client, saved::Player& player, const msg::CSCompleteBuildingWorker& request)
{
    finishEarly(client, player, request.buildingid(), [&](int64_t seconds) { return diamondsFor(client.world.tables, kSeconds, seconds); });
}

// The game counts in whole seconds of its own clock, so it may be a little ahead.
void finishForFree(Client& client, saved::Player& player, const msg::CSFreeCompleteBuilding& request)
{
    constexpr int64_t kSlack = 2;
    finishEarly(client, player, request.id(), [&](int64_t seconds) {
        // With a bonus of 300 seconds, a work with 302 left is finished for nothing, and one with
        // 303 is refused.
        return seconds <= bonusOf(player, Effect::FreeBuildingSeconds) + kSlack ? std::optional<int64_t>(0) : std::nullopt;
    });
}

// buy reads three parameters and upgrade reads one, which the numbers here match; keep them
// together when either changes.
const Exchange buying{BuyBuilding, 3, &buy}, upgrading{UpgradeBuilding, 1, &upgrade};
const Exchange raisingWalls{UpgradeWalls, 1, &upgradeWalls}, clearing{ClearObject, 1, &clear};
const Replies works{&buyFromStock,   &upgradeFromStock, &upgradeNow,        &wallsFromStock, &wallsNow,
                    &clearFromStock, &cancel,           &finishForDiamonds, &finishForFree,  &finishWorks};

} // namespace

} // namespace server

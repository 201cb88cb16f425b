// Troops: a building is filled with units of one kind in one go, and they arrive together.
#include "server/Achievements.h"
#include "server/City.h"
#include "server/Exchange.h"
#include "server/Purse.h"
#include "server/Research.h"

#include <army.pb.h>
#include <city.pb.h>

#include <algorithm>

namespace server {

namespace {

// Turns a wish for troops into an order, charges for it, and hands over the units when their time
// is up. orderFor checks the wish and works out number and price while leaving the building as it
// is; start writes a paid order into it. Until sendTrained finds trainedat reached, actors are the
// units that are there, trainees those to come, and replaced a copy of actors if these must go.
// Cancelling drops the last two lists, and finishing early sets trainedat to now. Refilling
// several buildings uses the same two steps with one payment.
constexpr const char* kActors = "ConfActor";

// A landing ship carries no higher level than the dock allows; 0 for a kind that it doesn't.
int carriedLevelOf(World& world, const saved::Player& player, int actor)
{
    constexpr const char* kDocks = "ConfSeaLevelOrm";
    Tables& tables = world.tables;
    const auto dock = static_cast<int>(levelOf(world, player, Dock));
    // The columns are read side by side: levels[i] belongs to kinds[i]. A kind that isn't found,
    // or has no entry in a shorter list of levels, fails the test on place and ends with level 0.
    const std::vector<int64_t> kinds = tables.numbers(kDocks, dock, "actorType"), levels = tables.numbers(kDocks, dock, "actorLevel");
    const size_t place = std::ranges::find(kinds, tables.number(kActors, actor, "category")) - kinds.begin();
    const int64_t level =
        place < std::min(kinds.size(), levels.size()) ? std::min(levels[place], tables.number(kActors, actor, "level")) : 0;
    // Rows of one line share maxLevelSn and differ in level. If 8 is researched and the dock
    // allows 5, this finds the line's row for level 5; if there is none, the answer is 0.
    for (const auto& [sn, row] : tables.rows(kActors))
        if (level > 0 && tables.number(kActors, sn, "level") == level &&
            tables.number(kActors, sn, "maxLevelSn") == tables.number(kActors, actor, "maxLevelSn"))
            return sn;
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
        // Ten new units at 50 cost 500; if they replace four at 30, 120 comes off and 380 is left.
        // With the default arguments nothing comes off.
        const int64_t amount = count * tables.number(kActors, actor, cost) - replacedCount * tables.number(kActors, replaced, cost);
        // Old units that were worth more than the new ones bring nothing back: the resource is
        // left out, and the list may end up empty.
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

// They stay until those who replace them are trained.
void dismissReplaced(Client& client, saved::Building& building)
{
    if (building.replaced().empty()) return;
    building.clear_replaced();
    msg::SCRemoveActor removed;
    removed.set_id(building.common().id());
    // The message's list is still empty, so the swap empties actors. sendTrained relies on that
    // when it appends the newcomers.
    removed.mutable_actorconfid()->Swap(building.mutable_actors());
    client.send(removed);
}

// What fills a building; `refusal` says why nothing does.
struct Order {
    const char* refusal = nullptr;
    saved::Building* building = nullptr;
    int actor = 0;
    int count = 0;
    bool replaces = false; // the units that are there
    std::vector<Price> prices{};
};

// With units of that row's line, at the level that the player has researched.
Order orderFor(World& world, const saved::Player& player, saved::Building* building, int wanted)
{
    Tables& tables = world.tables;
    // The building may be null until the check further down, so its type is read behind a test.
    const bool sails = building && building->common().type() == LandingShip;
    const int researched = researchedLevelOf(tables, player, wanted),
              actor = sails ? carriedLevelOf(world, player, researched) : researched;
    const int64_t category = tables.number(kActors, actor, "category");
    if (!building || actor == 0 || !houses(tables, building->common().type(), category)) return {"These units can't be trained there."};
    const auto school = static_cast<int>(tables.number(kActors, actor, "barrackBuildingType"));
    if (levelOf(world, player, school) < tables.number(kActors, actor, "barrackLevel"))
        return {"The building that trains them is missing, or too low."};
    if (!isActivated(tables, player, actor)) return {"These units are not activated yet."};
    // start overwrites trainees and trainedat, so a second order must not get through while one is
    // running.
    if (building->common().status() == UnderConstruction || !building->trainees().empty()) return {"This building is busy."};

    // An empty building counts as holding the wanted kind, so nothing is replaced. Categories are
    // compared, not rows: units of the same category but another level stay, and the new ones join
    // them.
    const int held = building->actors().empty() ? actor : building->actors(0);
    const bool replaces = tables.number(kActors, held, "category") != category;
    // Whole units fit: a space of 40 with a population of 3 gives room for 13. A population of 0
    // counts as 1, which keeps the division valid.
    const int64_t room = tables.number(kBuildings, building->common().confid(), "housingSpace") /
                         std::max<int64_t>(1, tables.number(kActors, actor, "population"));
    // With 5 of the same category there, 8 are added to make 13; units of another category leave,
    // so 13 are trained.
    const auto count = static_cast<int>(replaces ? room : room - building->actors_size());
    if (count <= 0) return {"There is no room for more units."};
    return {nullptr, building, actor, count, replaces, trainingPrices(tables, actor, count, held, replaces ? building->actors_size() : 0)};
}

void start(Client& client, const Order& order)
{
    saved::Building& building = *order.building;
    // This is a copy. The units themselves stay in actors until the new ones are trained, so
    // cancel has nothing to bring back.
    if (order.replaces) *building.mutable_replaced() = building.actors();
    // trainees is empty here, as orderFor refuses a busy building, so Resize writes the kind into
    // each new place.
    building.mutable_trainees()->Resize(order.count, order.actor);
    building.set_lastactor(order.actor);
    const int64_t seconds = building.common().type() == LandingShip ? 0 : client.world.tables.number(kActors, order.actor, "trainingTime");
    // The units' times add up, and nobody is ready before the last: 8 units of 30 seconds take
    // 240,000 milliseconds. A ship's batch is due at once and waits for the next run of
    // sendTrained.
    building.set_trainedat(client.world.now() + order.count * seconds * 1000);
    client.world.players.changed();
    sendTimer(client, building);
}

// In that building, units of a category: those of that row.
void train(Client& client, saved::Player& player, const Parameters& asked, Paying paying)
{
    const Order order = orderFor(client.world, player, findBuilding(player, asked[0]), static_cast<int>(asked[2]));
    if (order.refusal) return client.refuse(order.refusal);
    // The same three parameters as in asked, but with the category taken from the row that was
    // found; build and change pass 0 for it.
    const Parameters again{asked[0], client.world.tables.number(kActors, order.actor, "category"), asked[2]};
    // The building stays as it was unless pay answers true. orderFor alone decides whether units
    // are replaced, so a build request can also end as ChangeTroops.
    if (Purse(client).pay(paying, order.prices, order.replaces ? ChangeTroops : Train, again)) start(client, order);
}

void build(Client& client, saved::Player& player, const msg::CSBuildActors& request)
{
    train(client, player, {request.id(), 0, request.sn()}, Paying::FromStock);
}
void change(Client& client, saved::Player& player, const msg::CSChangeActor& request)
{
    train(client, player, {request.buildingid(), 0, request.sn()}, Paying::FromStock);
}

void cancel(Client& client, saved::Player& player, const msg::CSCancelBuildActors& request)
{
    saved::Building* building = findBuilding(player, request.id());
    if (!building || building->trainees().empty()) return client.refuse("Nobody trains there.");
    const int replaced = building->replaced().empty() ? 0 : building->replaced(0);
    // The kinds and numbers are those that the order was priced with, so the credit for replaced
    // units comes off the refund too. This must come before the lists are cleared.
    Purse(client).refund(
        trainingPrices(client.world.tables, building->trainees(0), building->trainees_size(), replaced, building->replaced_size()));
    building->clear_trainees();
    building->clear_replaced();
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
        // The old units must go before the new ones are merged in, or both would be dismissed
        // together.
        dismissReplaced(client, building);
        msg::SCAddActor added;
        added.set_id(building.common().id());
        added.set_actortype(0); // they walk out of their barracks
        // Emptying trainees frees the building for another order and makes sendTimer report 0.
        // From here on the message holds the list.
        added.mutable_actorconfid()->Swap(building.mutable_trainees());
        building.mutable_actors()->MergeFrom(added.actorconfid());
        client.world.players.changed();
        client.send(added);
        sendTimer(client, building);
        countFeat(client, player, Feat::TroopsTrained, added.actorconfid_size());
    }
}

void finishNow(Client& client, saved::Player& player, const msg::CSCompleteBuildingActors& request)
{
    saved::Building* building = findBuilding(player, request.id());
    if (!building || building->trainees().empty()) return client.refuse("Nobody trains there.");
    // A begun second is not charged: 90,500 milliseconds count as 90 seconds.
    const int64_t seconds = (building->trainedat() - client.world.now()) / 1000;
    if (!Purse(client).pay({{Diamond, diamondsFor(client.world.tables, kSeconds, seconds)}}, 0, {})) return;
    building->set_trainedat(client.world.now());
    sendTrained(client, player);
}

// ---- All buildings at once

constexpr int kHomes[] = {TroopBuilding, RallyFlag, LandingShip, SeaTroopBuilding};

// Each gets what it has or had last; one that never had any, the first kind that it can get.
std::vector<Order> refills(World& world, saved::Player& player)
{
    std::vector<Order> orders;
    for (saved::Building& building : *player.mutable_buildings()) {
        if (std::ranges::count(kHomes, building.common().type()) == 0) continue;
        // The single candidate is 0 if the building never had units. Then the player's techs are
        // tried in their order until orderFor accepts one.
        std::vector<int> kinds{building.actors().empty() ? building.lastactor() : building.actors(0)};
        if (kinds[0] == 0) kinds.assign(player.techs().begin(), player.techs().end());
        for (const int kind : kinds)
            if (Order order = orderFor(world, player, &building, kind); !order.refusal) {
                // A building gets one order at most, so no two compete for the same room. A full
                // or busy one is passed over silently.
                orders.push_back(std::move(order));
                break;
            }
    }
    return orders;
}

std::vector<Price> priceOfAll(const std::vector<Order>& orders)
{
    std::vector<Price> prices;
    for (const Order& order : orders) addPrices(prices, order.prices);
    return prices;
}

constexpr const char* kNothingToRefill = "Nobody can be trained for the room that is left.";

void quoteRefills(Client& client, saved::Player& player, const Parameters&)
{
    const std::vector<Order> orders = refills(client.world, player);
    if (orders.empty()) return client.refuse(kNothingToRefill);
    sendQuote(client, TrainAll, priceOfAll(orders));
}

void refill(Client& client, saved::Player& player, const Parameters&, Paying paying)
{
    // The orders are made afresh, since the buildings may have changed after a quote.
    const std::vector<Order> orders = refills(client.world, player);
    if (orders.empty()) return client.refuse(kNothingToRefill);
    // One payment covers the whole list, so a failed one starts no order at all.
    if (!Purse(client).pay(paying, priceOfAll(orders), TrainAll, {})) return;
    for (const Order& order : orders) start(client, order);
}

void buildAll(Client& client, saved::Player& player, const msg::CSBuildAllActors&) { refill(client, player, {}, Paying::FromStock); }

// The price is that of all their times together. Ships are finished one by one.
void finishAll(Client& client, saved::Player& player, const msg::CSCompleteAllBuildingActors&)
{
    std::vector<saved::Building*> busy;
    int64_t seconds = 0;
    for (saved::Building& building : *player.mutable_buildings()) {
        if (building.trainees().empty() || (building.common().type() != TroopBuilding && building.common().type() != RallyFlag)) continue;
        busy.push_back(&building);
        // Each building is rounded down by itself: 90.5 and 45.7 seconds make 135, not 136.
        seconds += (building.trainedat() - client.world.now()) / 1000;
    }
    if (busy.empty()) return client.refuse("Nobody is in training.");
    if (!Purse(client).payDiamonds(diamondsFor(client.world.tables, kSeconds, seconds))) return;
    for (saved::Building* building : busy) building->set_trainedat(client.world.now());
    sendTrained(client, player);
}

const Exchange training{Train, 3, &train}, changing{ChangeTroops, 3, &train};
const Exchange refilling{TrainAll, 0, &refill};
const Quote refillPrice{TrainAll, 0, &quoteRefills};
const Replies army{&build, &change, &cancel, &finishNow, &sendTrained, &buildAll, &finishAll};

} // namespace

} // namespace server

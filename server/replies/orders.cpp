// Orders: a lord demands resources of a city that he holds, its player delivers them, and a truck brings them. An order
// lasts an hour, and the next one waits for its end. Neighbours deliver by themselves, or refuse while their tribute is
// low; as lords they demand once a day.
#include "server/Calendar.h"
#include "server/City.h"
#include "server/Neighbours.h"
#include "server/Purse.h"
#include "server/world/Places.h"

#include <kept/league_life.pb.h>
#include <orders.pb.h>

#include <algorithm>

namespace server {

namespace {

using Order = saved::Order;

constexpr int kResourceDemand = 2;
constexpr int kDemandPercent = 10, kLordsDemand = 500, kLowTribute = 20, kHighTribute = 60;
constexpr int64_t kOrderTime = kHour, kNeighboursDelay = 20 * kSecond;
constexpr int kCurrencies[] = {Gold, Oil, Steel};

auto& orders(World& world) { return *world.players.world().MutableRepeatedExtension(saved::orders); }
int64_t idOf(const saved::Player& player) { return player.human().id(); }

// The city of the other one on this player's map.
Place* placeOf(saved::Player& player, int64_t other, PlaceRelation relation)
{
    for (Place& place : *player.mutable_fortresses())
        if (place.relation() == relation && place.has_player() && place.player().id() == other) return &place;
    return nullptr;
}

Order* findOrder(World& world, int64_t id)
{
    const auto found = std::ranges::find(orders(world), id, &Order::id);
    return found == orders(world).end() ? nullptr : &*found;
}

// In milliseconds; longer than any order lasts when there has been none.
int64_t sinceLastOrder(World& world, int64_t lord, int64_t subject)
{
    int64_t since = INT64_MAX;
    for (const Order& order : orders(world))
        if (order.lord() == lord && order.subject() == subject) since = std::min(since, world.now() - order.given());
    return since;
}

// Each of the two finds it under the city of the other.
msg::DCommand seenBy(World& world, const Order& order, int64_t player)
{
    const bool executes = order.subject() == player;
    msg::DCommand command;
    command.set_id(order.id());
    command.set_type(kResourceDemand);
    command.set_targethumanid(executes ? order.lord() : order.subject());
    command.set_isexcuter(executes);
    command.set_status(order.status());
    command.set_createtime(order.given());
    command.set_lefttime(std::max<int64_t>(0, order.given() + kOrderTime - world.now()));
    command.set_isinfocommand(false);
    command.set_resourcetype(order.currency());
    command.set_resourceamount(order.amount());
    command.set_istaked(order.unloaded());
    return command;
}

enum class News { Given, Changed, Gone };

void tell(World& world, const Order& order, News news)
{
    world.players.changed();
    for (const int64_t player : {order.lord(), order.subject()}) {
        Client* client = world.clientOf(player);
        if (!client) continue;
        msg::SCCommandUpdate update;
        if (news == News::Gone) update.add_del(order.id());
        else *(news == News::Given ? update.add_add() : update.add_mod()) = seenBy(world, order, player);
        client->send(update);
    }
}

void give(World& world, int64_t lord, int64_t subject, int currency, int amount)
{
    Order& order = *orders(world).Add();
    order.set_id(world.players.newId());
    order.set_lord(lord);
    order.set_subject(subject);
    order.set_currency(currency);
    order.set_amount(amount);
    order.set_given(world.now());
    tell(world, order, News::Given);
}

// It moves the balance between the two. Most of what a mine brings may go to the lord, never all.
void conclude(World& world, Order& order, Order::Status status)
{
    order.set_status(status);
    tell(world, order, News::Changed);
    const int change = field(world.tables, "ConfWorldDuty", kResourceDemand, status == Order::DELIVERED ? "finish2" : "undo2");
    for (const auto& [id, other, relation] : {std::tuple(order.lord(), order.subject(), Held), {order.subject(), order.lord(), Lord}}) {
        saved::Player* player = world.players.find(id);
        Place* place = player ? placeOf(*player, other, relation) : nullptr;
        if (!place) continue;
        place->set_contribute(std::clamp(place->contribute() + change, 0, kHighTribute));
        place->set_prestige(100 - place->contribute());
        if (Client* client = world.clientOf(id)) tellPlace(*client, *place);
    }
}

// ---- The lord

// Null, and he is refused, when that is nobody whose city he holds.
saved::Player* subjectOf(Client& client, saved::Player& lord, int64_t id)
{
    saved::Player* subject = placeOf(lord, id, Held) ? client.world.players.find(id) : nullptr;
    if (!subject) client.refuse("You don't hold this city.");
    return subject ? &withBase(client.world, *subject) : nullptr;
}

int mostDemanded(const saved::Player& subject, int currency)
{
    return static_cast<int>(std::min<int64_t>(stockOf(subject.human(), currency) / 100 * kDemandPercent, INT32_MAX));
}

void sendAmounts(Client& client, saved::Player& lord, const msg::CSResourceAmount& request)
{
    const saved::Player* subject = subjectOf(client, lord, request.targethumanid());
    if (!subject) return;
    msg::SCResourceAmount answer;
    answer.set_targethumanid(request.targethumanid());
    for (const int currency : kCurrencies) {
        msg::DResource& resource = *answer.add_resources();
        resource.set_type(currency);
        resource.set_amount(mostDemanded(*subject, currency));
    }
    client.send(answer);
}

void publish(Client& client, saved::Player& lord, const msg::CSPublishCommand& request)
{
    World& world = client.world;
    const saved::Player* subject = subjectOf(client, lord, request.targethumanid());
    if (!subject) return;
    if (request.commandtype() != kResourceDemand || request.params_size() != 2 || std::ranges::count(kCurrencies, request.params(0)) == 0)
        return client.refuse("There is no such order.");
    const auto currency = static_cast<int>(request.params(0));
    if (currency == Steel && levelOf(world, lord, SteelWorks) == 0) return client.refuse("You need a steel works of your own first.");
    if (request.params(1) < 1 || request.params(1) > mostDemanded(*subject, currency))
        return client.refuse("This city can't spare so much.");
    if (sinceLastOrder(world, idOf(lord), idOf(*subject)) < kOrderTime) return client.refuse("Your last order to this city still runs.");
    give(world, idOf(lord), idOf(*subject), currency, static_cast<int>(request.params(1)));
}

void unload(Client& client, saved::Player& lord, const msg::CSObtainResource& request)
{
    Order* order = findOrder(client.world, request.commandid());
    if (!order || order->lord() != idOf(lord) || order->status() != Order::DELIVERED || order->unloaded())
        return client.refuse("There is nothing to unload.");
    Purse purse(client);
    if (purse.room(order->currency()) < order->amount()) return client.refuse("Your stores have no room for this load.");
    order->set_unloaded(true);
    tell(client.world, *order, News::Changed);
    purse.add(order->currency(), order->amount());
}

// ---- The subject

// Null, and he is refused, unless it waits for him.
Order* openOrderOf(Client& client, int64_t id)
{
    Order* order = findOrder(client.world, id);
    if (order && order->subject() == client.playerId && order->status() == Order::OPEN) return order;
    client.refuse("This order does not wait for you.");
    return nullptr;
}

void execute(Client& client, saved::Player&, const msg::CSExcuteCommand& request)
{
    Order* order = openOrderOf(client, request.commandid());
    if (order && Purse(client).pay({{order->currency(), order->amount()}}, 0, {})) conclude(client.world, *order, Order::DELIVERED);
}

void refuse(Client& client, saved::Player&, const msg::CSRefuseCommand& request)
{
    if (Order* order = openOrderOf(client, request.commandid())) conclude(client.world, *order, Order::REFUSED);
}

// ---- What happens by itself

// With the bond, or after a day; a truck waits for its lord whatever happens.
bool isPast(World& world, const Order& order, saved::Player& player)
{
    if (order.status() == Order::DELIVERED && !order.unloaded() && !isNeighbour(*world.players.find(order.lord()))) return false;
    const bool bound = order.lord() == idOf(player) ? placeOf(player, order.subject(), Held) : placeOf(player, order.lord(), Lord);
    return !bound || world.now() - order.given() >= kDay;
}

void follow(Client& client, saved::Player& player)
{
    World& world = client.world;
    for (auto order = orders(world).begin(); order != orders(world).end();) {
        const bool own = order->lord() == idOf(player) || order->subject() == idOf(player);
        if (own && order->status() == Order::OPEN) {
            const int64_t age = world.now() - order->given();
            if (age >= kNeighboursDelay && isNeighbour(*world.players.find(order->subject()))) {
                const Place* city = placeOf(player, order->subject(), Held);
                conclude(world, *order, city && city->contribute() < kLowTribute ? Order::REFUSED : Order::DELIVERED);
            } else if (age >= kOrderTime) conclude(world, *order, Order::LAPSED);
        }
        const bool past = own && isPast(world, *order, player);
        if (past) tell(world, *order, News::Gone);
        order = past ? orders(world).erase(order) : order + 1;
    }
    for (const Place& place : player.fortresses()) {
        const saved::Player* lord = place.relation() == Lord ? holderOf(world, place) : nullptr;
        if (lord && isNeighbour(*lord) && sinceLastOrder(world, idOf(*lord), idOf(player)) >= kDay)
            give(world, idOf(*lord), idOf(player), kCurrencies[dayOf(world) % 2], kLordsDemand);
    }
}

// A truck shows the head of the city that it comes from, and the weapon command tells of cities without an order: who has
// been out gets the map first.
void sendOrders(Client& client, saved::Player& player)
{
    msg::SCGetAllCommandInfo all;
    for (const Order& order : orders(client.world))
        if (order.lord() == idOf(player) || order.subject() == idOf(player))
            *all.add_commands() = seenBy(client.world, order, idOf(player));
    if (!all.commands().empty() || !player.fortresses().empty()) tellMapOnce(client, player);
    client.send(all);
}

const AtLogin greeting{&sendOrders};
const Replies ordering{&sendAmounts, &publish, &unload, &execute, &refuse, &follow};

} // namespace

} // namespace server

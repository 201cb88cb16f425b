/*
 * Keeps the orders given to players and the resources held by their cities, and turns server
 * messages into events for the screens. A full list or a set of changes passes through
 * saveDCommand, which finds or creates the entry, replaces its message and compares old and new
 * state to move the truck in CollectorYard. Removal goes by id and takes the truck away where one
 * still waits. Resources are a separate store, by player and then by type.
 */
#include "game/model/CommandModel.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/event/Time.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/model/city/CityView.h"

#include <orders.pb.h>
#include <world.pb.h>

#include <algorithm>

namespace varn {

namespace {

constexpr int32_t kDelivering = 2;
// Each order costs a look through the others, and events to the screens.
constexpr size_t kMostOrders = 500;

// For a truck to the player's city: not one that the player sends, nor one that has been emptied.
bool hasTruck(const msg::DCommand& command) { return !command.isexcuter() && !command.istaked(); }

} // namespace

// Copies of an item share one message, which is replaced as a whole and never edited. The
// countdown starts from lefttime at construction, so every update of an order restarts it. A
// default item has no message, and getData gives null.
CommandItemData::CommandItemData(const msg::DCommand& command)
    : time(command.lefttime()), m_command(std::make_shared<msg::DCommand>(command))
{}

CommandModel::CommandModel() = default;
CommandModel::~CommandModel() = default;

// After this knowsResourcesOf is false for everybody until resources arrive again.
void CommandModel::forgetPlayer()
{
    m_orders.clear();
    m_resources.clear();
}

void CommandModel::saveDCommands(const RecordList<msg::DCommand>& commands)
{
    m_orders.clear();
    for (const msg::DCommand& command : commands) saveDCommand(command);
    // Sent for an empty list too, since the orders held before are gone.
    ResponderManager::dispatch(Event::OrdersChanged);
}

CommandItemData* CommandModel::saveDCommand(const msg::DCommand& command)
{
    // An order is known by id and target player together, so one id may stand in the list once for
    // each player.
    const auto held = std::ranges::find_if(m_orders, [&](const auto& order) {
        return order->getData()->id() == command.id() && order->getData()->targethumanid() == command.targethumanid();
    });
    const bool isNew = held == m_orders.end();
    // Only new orders are refused; those already held are still updated when the list is full.
    if (isNew && m_orders.size() >= kMostOrders) {
        engine::log("order %lld is one too many", command.id());
        return nullptr;
    }
    // A known item is overwritten in place, so lists handed out by ordersOf see the new data. The
    // pointer returned below belongs to the list and lasts no longer than the entry.
    const std::shared_ptr<CommandItemData> order = isNew ? m_orders.emplace_back(std::make_shared<CommandItemData>()) : *held;

    // What the order was before decides about its truck.
    const msg::DCommand before = isNew ? command : *order->getData();
    // A truck comes when the status turns to delivering, or when a new order arrives in that
    // status. A repeated message with the same status brings no second truck.
    const bool comes = command.status() == kDelivering && (isNew || before.status() != kDelivering) && hasTruck(before);
    // For a new order, before equals command, so this can't be true.
    const bool leaves = !before.istaked() && command.istaked();
    *order = CommandItemData(command);
    if (comes) addCollector(command);
    else if (leaves) removeCollector(command);

    // Milliseconds become whole seconds: 1999 gives 1, while 999 gives 0 and no event.
    const auto secondsLeft = saturated(command.lefttime() / 1000);
    if (secondsLeft > 0)
        ResponderManager::dispatch(Event::OrderTimeChanged, command.targethumanid(), secondsLeft, Time::Instance()->getSeconds());
    return order.get();
}

void CommandModel::updateDCommands(const RecordList<msg::DCommand>& added, const RecordList<msg::DCommand>& changed,
                                   const NumberList<int64_t>& removed)
{
    for (const msg::DCommand& command : added) saveDCommand(command);
    for (const msg::DCommand& command : changed)
        if (CommandItemData* order = saveDCommand(command)) ResponderManager::dispatch(Event::OrderChanged, order);

    std::vector<int64_t> concerned;
    for (const int64_t id : removed) {
        // The remaining orders keep their sequence, which getCommands promises; the removed ones
        // gather at the end. Several may go, as only the id is compared.
        const auto rest = std::ranges::stable_partition(m_orders, [&](const auto& order) { return order->getData()->id() != id; });
        // This copy keeps the items alive past the erase, because their messages are still read
        // below.
        const Orders gone(rest.begin(), rest.end());
        if (gone.empty()) continue;
        m_orders.erase(rest.begin(), rest.end());
        for (const auto& order : gone) {
            if (hasTruck(*order->getData())) removeCollector(*order->getData());
            concerned.push_back(order->getData()->targethumanid());
        }
        // Those of the ids before as well.
        for (const int64_t player : concerned) ResponderManager::dispatch(Event::OrderRemoved, player);
    }
    if (!added.empty() || !changed.empty() || !removed.empty()) ResponderManager::dispatch(Event::OrdersChanged);
}

CommandModel::Orders CommandModel::ordersOf(int64_t playerId) const
{
    Orders his;
    std::ranges::copy_if(m_orders, std::back_inserter(his), [&](const auto& order) {
        return order->getData()->targethumanid() == playerId;
    });
    return his;
}

void CommandModel::addCollector(const msg::DCommand& command) const
{
    ResCollectorData collector;
    collector.slot = command.resourcetype();
    collector.id = command.id();
    collector.kind = ResCollectorData::OfOrder;
    // Without a city or its player the truck is added all the same, just without name, icon and
    // plane.
    const msg::DFortress* city = WorldModel::Instance()->getLeadCityById(command.targethumanid());
    if (city && city->has_player()) {
        collector.plane = true;
        collector.name = city->player().name();
        collector.icon = city->player().icon();
    }
    CollectorYard::get()->addCollector(collector);
}

void CommandModel::removeCollector(const msg::DCommand& command) const
{
    constexpr int kNoItem = -1;
    ResRemoveCollectorData load;
    // Id and kind are the pair that addCollector gave the truck, so both methods must change
    // together.
    load.id = command.id();
    load.kind = ResCollectorData::OfOrder;
    load.amounts = {{command.resourcetype(), command.resourceamount()}};
    CollectorYard::get()->removeCollector(command.resourcetype(), load, kNoItem, 0);
}

void CommandModel::saveDPulishInfo(const RecordList<msg::DPulishInfo>& infos)
{
    replaceAll(m_publishInfos, infos, &msg::DPulishInfo::type, Keep::Last);
    ResponderManager::dispatch(Event::OrderLimitsChanged);
}

void CommandModel::saveDResource(int64_t playerId, const msg::DResource& resource)
{
    put(m_resources[playerId], resource.type(), resource);
}

void CommandModel::saveDResources(int64_t playerId, const RecordList<msg::DResource>& resources)
{
    // Even an empty list makes the player known to knowsResourcesOf. Types that the message lacks
    // are left as they were.
    m_resources.try_emplace(playerId);
    for (const msg::DResource& resource : resources) saveDResource(playerId, resource);
    ResponderManager::dispatch(Event::OrderResourcesChanged, playerId);
}

const msg::DResource* CommandModel::getDResourceByIdType(int64_t playerId, int32_t type) const
{
    // A lookup with find adds no entry, so asking does not make a player count as known.
    const auto held = m_resources.find(playerId);
    return held == m_resources.end() ? nullptr : recordOf(held->second, type);
}

} // namespace varn

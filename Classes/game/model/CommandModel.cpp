#include "game/model/CommandModel.h"

#include "game/core/event/ResponderManager.h"
#include "game/core/event/Time.h"
#include "game/model/ModelEvents.h"
#include "game/model/WorldModel.h"
#include "game/model/city/CityView.h"

#include <league.pb.h>
#include <shared.pb.h>
#include <world.pb.h>

#include <algorithm>

namespace varn {

namespace {

constexpr int32_t kDelivering = 2;

// For a truck to the player's city: not one that the player sends, nor one that has been emptied.
bool hasTruck(const msg::DCommand& command) { return !command.isexcuter() && !command.istaked(); }

auto find(CommandModel::Orders& orders, int64_t id)
{
    return std::find_if(orders.begin(), orders.end(), [&](const auto& order) { return order->getData()->id() == id; });
}

} // namespace

// ---- CommandItemData

CommandItemData::CommandItemData() = default;
CommandItemData::~CommandItemData() = default;
CommandItemData::CommandItemData(const CommandItemData& other) { *this = other; }

CommandItemData& CommandItemData::operator=(const CommandItemData& other)
{
    showFlag = other.showFlag;
    saveTime = other.saveTime;
    if (this != &other) setData(other.getData());
    return *this;
}

void CommandItemData::setData(const msg::DCommand* command)
{
    if (!command) m_command.reset();
    else if (m_command) *m_command = *command;
    else m_command = std::make_unique<msg::DCommand>(*command);
}

// ---- CommandModel

CommandModel::CommandModel() = default;
CommandModel::~CommandModel() = default;

void CommandModel::saveDCommands(const RecordList<msg::DCommand>& commands)
{
    m_orders.clear();
    for (const msg::DCommand& command : commands) saveDCommand(command);
    ResponderManager::dispatch(Event::OrdersChanged);
}

CommandItemData* CommandModel::saveDCommand(const msg::DCommand& command)
{
    Orders& orders = m_orders[command.targethumanid()];
    const auto held = find(orders, command.id());
    const bool isNew = held == orders.end();
    const std::shared_ptr<CommandItemData> order = isNew ? orders.emplace_back(std::make_shared<CommandItemData>()) : *held;

    // What the order was before decides about its truck.
    const msg::DCommand& before = isNew ? command : *order->getData();
    const bool comes = command.status() == kDelivering && (isNew || before.status() != kDelivering) && hasTruck(before);
    const bool leaves = !before.istaked() && command.istaked();
    order->saveTime = Time::Instance()->getMilliseconds();
    order->setData(&command);
    if (comes) addCollector(command);
    else if (leaves) removeCollector(command);

    const auto secondsLeft = saturated(command.lefttime() / 1000);
    if (secondsLeft > 0)
        ResponderManager::dispatch(
            Event::OrderTimeChanged, command.targethumanid(), secondsLeft, Time::Instance()->getMilliseconds() / 1000);
    return order.get();
}

void CommandModel::updateDCommands(const RecordList<msg::DCommand>& added, const RecordList<msg::DCommand>& changed,
                                   const NumberList<int64_t>& removed)
{
    for (const msg::DCommand& command : added) saveDCommand(command);
    for (const msg::DCommand& command : changed) ResponderManager::dispatch(Event::OrderChanged, saveDCommand(command));

    std::vector<int64_t> concerned;
    for (const int64_t id : removed) {
        for (auto& [player, orders] : m_orders) {
            const auto held = find(orders, id);
            if (held == orders.end()) continue;
            const std::shared_ptr<CommandItemData> order = *held;
            orders.erase(held);
            if (hasTruck(*order->getData())) removeCollector(*order->getData());
            concerned.push_back(player);
        }
        // Those of the ids before as well.
        for (const int64_t player : concerned) ResponderManager::dispatch(Event::OrderRemoved, player);
    }
    if (!added.empty() || !changed.empty() || !removed.empty()) ResponderManager::dispatch(Event::OrdersChanged);
}

void CommandModel::addCollector(const msg::DCommand& command) const
{
    ResCollectorData collector;
    collector.slot = command.resourcetype();
    collector.id = command.id();
    collector.kind = ResCollectorData::OfOrder;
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
    load.id = command.id();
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
    for (const msg::DResource& resource : resources) saveDResource(playerId, resource);
    ResponderManager::dispatch(Event::OrderResourcesChanged, playerId);
}

const msg::DResource* CommandModel::getDResourceByIdType(int64_t playerId, int32_t type) const
{
    const auto held = m_resources.find(playerId);
    return held == m_resources.end() ? nullptr : recordOf(held->second, type);
}

} // namespace varn

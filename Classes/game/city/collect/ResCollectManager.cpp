/*
 * Keeps the collectors that have come to the city, by slot, each slot with its parking places and
 * a line of those waiting. An arrival goes through enqueue(), which refuses duplicates, and then
 * waitToStand(), which moves the front of the line into free places. A removal empties the place,
 * sends its truck out and calls waitToStand() again for the next in line. With no city the yard's
 * nodes are not found, so arrivals stay in line until init() brings a city.
 */
#include "game/city/collect/ResCollectManager.h"

#include "engine/base/Log.h"
#include "game/city/collect/ItemCollector.h"
#include "game/city/scene/BaseCity.h"
#include "game/city/unit/Vehicles.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/WorldModel.h"

#include <world.pb.h>

namespace varn {

namespace {

constexpr float kParkedFacing = 295;
constexpr int kRoadPoints = 5;
constexpr int32_t kFirstSlot = CurrencyType::Gold, kLastTruck = CurrencyType::Steel;
constexpr int32_t kResources = 10; // that may arrive

// Rows of ConfActor, by slot from the first.
constexpr int32_t kMachines[] = {999901, 999903, 999902, 999904};

// What has no truck comes by plane.
int32_t slotOf(const ResCollectorData& collector)
{
    // Three ways lead to the planes: the plane mark, a slot below the first truck and one above
    // the last. The mark is asked first, so a collector with it takes a plane even when its
    // resource has a truck.
    return collector.plane || collector.slot < kFirstSlot || collector.slot > kLastTruck ? ResCollectManager::kPlanes : collector.slot;
}

// Orders may be told before any city is made.
const ResCollectManager* const made = ResCollectManager::Instance();

} // namespace

ResCollectorData collectorOf(const msg::DWorldResourceCollector& collector)
{
    return {collector.resourcetype(), collector.id(), collector.has_player(), collector.player().name(), collector.player().icon()};
}

ResRemoveCollectorData loadOf(const msg::SCRemoveWorldResourceCollector& removal)
{
    ResRemoveCollectorData load{.amounts = {}, .id = removal.id()};
    for (const msg::DCurrency& currency : removal.currencys()) load.amounts.push_back({currency.key(), currency.value()});
    return load;
}

ResCollectManager* ResCollectManager::Instance()
{
    static ResCollectManager manager;
    return &manager;
}

// The world's model knows its own collectors; those of orders are known here alone.
void ResCollectManager::init(BaseCity* city)
{
    engine::log("===================initCollectors");
    m_city = city;
    // The old map is taken out whole, so enqueue() can fill a fresh one while the old is walked.
    // Collectors of orders go back in line, parked ones first; those of the world are dropped,
    // since the model gives them again below. The old places are not kept, because their trucks
    // were made for an earlier city.
    for (const auto& [number, slot] : std::exchange(m_slots, {})) {
        for (const ResCollector& place : slot.places)
            if (place.data() && place.data()->kind == ResCollectorData::OfOrder) enqueue(*place.data());
        for (const ResCollectorData& collector : slot.waiting)
            if (collector.kind == ResCollectorData::OfOrder) enqueue(collector);
    }
    for (const auto& [id, collector] : WorldModel::Instance()->getWorldResCollectors()) {
        engine::log("===================data:%lld", id);
        enqueue(collectorOf(*collector));
    }
    // These slots exist already, so the lookup in waitToStand() adds nothing to the map being
    // walked.
    for (const auto& [number, slot] : m_slots) waitToStand(number, false);
}

// ---- Arriving

void ResCollectManager::enqueue(const ResCollectorData& collector)
{
    // Without the plane mark the resource must be 0 to 9. One with the mark is let through
    // whatever its resource, as it parks with the planes anyway.
    if (!collector.plane && (collector.slot < 0 || collector.slot >= kResources))
        return engine::log("[ResCollectManager] no parking place for resource %d", collector.slot);
    Slot& slot = m_slots[slotOf(collector)];
    // Id and kind must both match: an order and a world collector with the same id are two
    // collectors.
    const auto isIt = [&](const ResCollectorData& other) { return other.id == collector.id && other.kind == collector.kind; };
    const bool parked = std::ranges::any_of(slot.places, [&](const ResCollector& place) { return place.data() && isIt(*place.data()); });
    // One that is parked or waiting already is left as it is, and the newer data is not taken
    // over.
    if (!parked && std::ranges::none_of(slot.waiting, isIt)) slot.waiting.push_back(collector);
}

void ResCollectManager::addCollector(const ResCollectorData& collector)
{
    engine::log("===================addCollector+%lld", collector.id);
    enqueue(collector);
    // enqueue() may have refused the collector and made no slot; the lookup in waitToStand() would
    // then add an empty one.
    if (m_slots.contains(slotOf(collector))) waitToStand(slotOf(collector), true);
}

engine::Node* ResCollectManager::yardNode(const std::string& path) const
{
    return m_city ? DisplayUtil::findOptional(m_city->getBgNode(), "node_tramcar." + path) : nullptr;
}

// From its start towards the yard.
std::vector<engine::Node*> ResCollectManager::road() const
{
    std::vector<engine::Node*> points;
    for (int number = 1; number <= kRoadPoints; ++number)
        if (engine::Node* point = yardNode("node_point_" + std::to_string(number))) points.push_back(point);
    return points;
}

ActorUnit* ResCollectManager::createCollectMechine(const ResCollectorData& collector, const engine::Node& start) const
{
    // The index must be 0 to 3, so the truck slots and kPlanes have to follow one another without
    // a gap, in the order of kMachines.
    const int32_t sn = kMachines[slotOf(collector) - kFirstSlot];
    const engine::Vec2 position = m_city->placeOf(start);
    ActorUnit* machine =
        slotOf(collector) == kPlanes ? PlaneActorUnit::create(m_city, sn, position) : ActorUnit::create(m_city, sn, position);
    if (!machine) {
        engine::log("[ResCollectManager] create actor error");
        return nullptr;
    }
    machine->loadResUI();
    machine->turnTo(kParkedFacing);
    m_city->addActor(machine);
    return machine;
}

void ResCollectManager::waitToStand(int32_t number, bool driveIn)
{
    Slot& slot = m_slots[number];
    for (size_t index = 0; index < kPlaces && !slot.waiting.empty(); ++index) {
        ResCollector& place = slot.places[index];
        // Bays are numbered from 1: the second place of the first slot is node_tramcar_1.node_2
        // under the yard's node.
        engine::Node* bay = yardNode(engine::format("node_tramcar_%d.node_%d", number - kFirstSlot + 1, static_cast<int>(index) + 1));
        const engine::Node* start = driveIn ? yardNode("node_in") : bay;
        // A missing bay or start skips this place and leaves the line untouched. As yardNode()
        // gives null without a city, this also keeps createCollectMechine() from being called with
        // none.
        if (place.data() || !bay || !start) continue;
        ActorUnit* truck = createCollectMechine(slot.waiting.front(), *start);
        // The data must be read before pop_front() destroys it. The place counts as taken from
        // here on, even if no machine could be made.
        place.setNode(truck, slot.waiting.front());
        slot.waiting.pop_front();
        if (!truck) {
            engine::log("[ResCollectManger][error][moveToWait] actor create error!");
        } else if (driveIn) {
            // Driving in follows the road points in rising number and ends at the bay.
            std::vector<engine::Node*> way = road();
            way.push_back(bay);
            // The callback holds its own copy of the place, with a weak link to the truck, so it
            // does not depend on the map when the truck arrives. The sign is shown only then.
            truck->addMoveCallback([place] { place.show(); });
            truck->moveByPathPoints(way, kParkedFacing);
        } else {
            place.show();
        }
    }
}

ActorUnit* ResCollectManager::truckOf(int64_t id) const
{
    for (const auto& [number, slot] : m_slots)
        for (const ResCollector& place : slot.places)
            if (place.data() && place.data()->id == id) return place.truck();
    return nullptr;
}

// ---- Leaving

// A plane is told of by its resource, as a truck is.
void ResCollectManager::removeCollector(int32_t slot, const ResRemoveCollectorData& load, int32_t dropItem, int32_t dropCount)
{
    // The slot named by the resource is tried first. What came by plane is not found there, so the
    // planes are searched next.
    if (!remove(slot, load, dropItem, dropCount)) remove(kPlanes, load, dropItem, dropCount);
}

bool ResCollectManager::remove(int32_t number, const ResRemoveCollectorData& load, int32_t dropItem, int32_t dropCount)
{
    // Asked first, because the lookup below would otherwise make an empty slot.
    if (!m_slots.contains(number)) return false;
    Slot& slot = m_slots[number];
    const auto isIt = [&](const ResCollectorData& each) { return each.id == load.id && each.kind == load.kind; };
    const auto place = std::ranges::find_if(slot.places, [&](const ResCollector& each) { return each.data() && isIt(*each.data()); });
    // One still in line has no truck to send off and frees no place: it is only struck out, and no
    // item falls.
    if (place == slot.places.end()) return std::erase_if(slot.waiting, isIt) > 0;

    // Taken before moveToLeave() empties the place, after which its truck can no longer be asked
    // for. The counted reference also holds the truck to the end of this method.
    const engine::RefPtr<ActorUnit> truck = place->truck();
    place->moveToLeave(load);
    if (truck && truck->getCity()) {
        // The way out is the road backwards, from point 5 to point 1, and then the exit.
        std::vector<engine::Node*> way = road();
        std::ranges::reverse(way);
        if (engine::Node* exit = yardNode("node_out")) way.push_back(exit);
        // A plain pointer, since a counted one inside the truck's own callback could keep the
        // truck alive through itself.
        truck->addMoveCallback([leaving = truck.get()] { leaving->getCity()->removeActor(leaving); });
        truck->moveByPathPoints(way, MapUnit::kRestFacing);
        if (dropItem > 0) ItemCollector::drop(truck->toWorld({}), dropItem, dropCount);
    }
    // The place was emptied above, so the next in line can drive in while the old truck is still
    // leaving.
    waitToStand(number, true);
    return true;
}

} // namespace varn

// What the player has gathered outside his city comes home: gold, oil and steel by truck, other resources by plane, and so
// does what names another player. Each kind of truck has two parking places, and so have the planes; the others wait in
// line, unseen, as all do while no city is shown.
#pragma once

#include "game/city/collect/ResCollector.h"
#include "game/model/city/CityView.h"

#include <array>
#include <deque>
#include <map>

namespace varn::msg {
class DWorldResourceCollector;
class SCRemoveWorldResourceCollector;
} // namespace varn::msg

namespace engine {
class Node;
}

namespace varn {

class BaseCity;

ResCollectorData collectorOf(const msg::DWorldResourceCollector& collector);
ResRemoveCollectorData loadOf(const msg::SCRemoveWorldResourceCollector& removal);

class ResCollectManager : public CollectorYard {
public:
    static constexpr int32_t kPlanes = 6; // their slot
    static constexpr size_t kPlaces = 2;

    // It lives as long as the process.
    static ResCollectManager* Instance();

    // A city has opened: what has arrived by now stands in it at once.
    void init(BaseCity* city);
    void addCollector(const ResCollectorData& collector) override;
    void removeCollector(int32_t slot, const ResRemoveCollectorData& load, int32_t dropItem, int32_t dropCount) override;
    void clearCollectors() { m_slots.clear(); }

    // Null while it waits.
    ActorUnit* truckOf(int64_t id) const;

private:
    struct Slot {
        std::array<ResCollector, kPlaces> places;
        std::deque<ResCollectorData> waiting;
    };

    void enqueue(const ResCollectorData& collector);
    bool remove(int32_t slot, const ResRemoveCollectorData& load, int32_t dropItem, int32_t dropCount);
    // Fills the free places of a slot.
    void waitToStand(int32_t slot, bool driveIn);
    ActorUnit* createCollectMechine(const ResCollectorData& collector, const engine::Node& start) const;
    engine::Node* yardNode(const std::string& path) const;
    std::vector<engine::Node*> road() const;

    engine::WeakPtr<BaseCity> m_city;
    std::map<int32_t, Slot> m_slots;
};

} // namespace varn

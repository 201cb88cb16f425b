// What the models ask of the player's city on the screen, and tell it.
#pragma once

#include "game/model/Types.h"

#include <optional>
#include <vector>

namespace varn::msg {
class DBuildingPositionChange;
} // namespace varn::msg

namespace engine {
class ScriptObject;
}

namespace varn {

class BuildingData;
class BuildingUnit;

// How the soldiers of a troop building can be changed; the scripts use the numbers.
enum class ProduceChange : int32_t { Refill = 0, Empty = 1, Full = 2 };

// What a building counts down, one bit each. Training and the golden line have the second bar, the others the first.
namespace CountdownType {
enum : int32_t {
    Build = 1,
    Training = 2,
    Research = 4,
    Removal = 8,
    StatueMaking = 16,
    StatueStrength = 32,
    Appearing = 64,
    GoldenResearch = 128,
};
} // namespace CountdownType

// A building as the player sees it now.
struct ShownBuilding {
    BuildingData* record = nullptr; // none while it is being placed
    int32_t type = 0;
    int32_t countdowns = 0; // CountdownType
    bool hasCountdowns = false;
    int32_t firstSeconds = 0;  // left of building, or of the normal line of research
    int32_t secondSeconds = 0; // left of training, or of the golden line
    bool producing = false;
    int32_t producedActor = 0; // row of ConfActor
    ProduceChange change = ProduceChange::Refill;
};

class CityView {
public:
    // The one that was made last; null while there is none.
    static CityView* shown() { return s_shown; }
    // Of the shown city; nothing without one.
    static ShownBuilding building(const BuildingUnit* unit) { return s_shown && unit ? s_shown->describe(*unit) : ShownBuilding(); }
    static std::vector<ShownBuilding> buildings(int32_t type)
    {
        return s_shown ? s_shown->describeAll(type) : std::vector<ShownBuilding>();
    }

    virtual ShownBuilding describe(const BuildingUnit& unit) const = 0;
    virtual std::vector<ShownBuilding> describeAll(int32_t buildingType) const = 0;
    virtual engine::ScriptObject* functionUnit(int64_t id) const = 0;
    virtual float zoom() const = 0;

    virtual void updateBuildingPos(const RecordList<msg::DBuildingPositionChange>& positions) = 0;
    virtual void showLevels(bool shown) = 0;
    // As the lines of research are now.
    virtual void showResearch() = 0;
    virtual void hideStatueCountdown(int64_t id) = 0;
    // What a cleared obstacle leaves flies up from it.
    virtual void showLoot(int64_t id, int32_t currency, int32_t amount) = 0;
    // The model is about to forget its buildings.
    virtual void forgetRecords() = 0;

protected:
    CityView() { s_shown = this; }
    virtual ~CityView()
    {
        if (s_shown == this) s_shown = nullptr;
    }

private:
    inline static CityView* s_shown = nullptr;
};

// Where the trucks and planes of league orders wait, also while no city is shown.
class CollectorYard {
public:
    static CollectorYard* get() { return s_yard; }

    virtual void addCollector(const ResCollectorData& collector) = 0;
    virtual void removeCollector(int32_t slot, const ResRemoveCollectorData& load, int32_t dropItem, int32_t dropCount) = 0;

protected:
    CollectorYard() : m_earlier(s_yard) { s_yard = this; }
    virtual ~CollectorYard() { s_yard = m_earlier; }

private:
    CollectorYard* m_earlier;
    inline static CollectorYard* s_yard = nullptr;
};

} // namespace varn

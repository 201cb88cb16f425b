// Buffs that speed up single buildings, and the bonuses that the server sums up for the player.
#pragma once

#include "game/core/base/Singleton.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/event/RunningTime.h"
#include "game/model/ModelUtil.h"
#include "game/model/Types.h"

#include <city.fwd.h>

namespace varn {

// Who grants a bonus, and what it raises.
namespace BuffClass {
enum : int32_t { Statue = 1, Player = 2 };
} // namespace BuffClass

namespace BuffEffect {
enum : int32_t {
    GoldOutput = 1001,
    OilOutput = 2001,
    SteelOutput = 3001,
    AllOutput = 4001,
    BuildingDamage = 5001,
    BuildingHitPoints = 6001,
    CommandPoints = 7001,
    PowerOutput = 9001,
    CrystalOutput = 12001,
    UnitHitPoints = 13001,
    UnitDamage = 14001,
    StatuePlaces = 15001,
    FreeBuildingSeconds = 22001,
    FreeResearchSeconds = 22002,
    Storage = 23001,
};
} // namespace BuffEffect

// "buffType" of a row of ConfBuff: what an item does to a building.
namespace BuffType {
enum : int32_t { ShorterWork = 1, MoreOutput = 2, FasterWork = 3, ShorterResearch = 4, FasterTraining = 5 };
// It changes how fast something goes, for a while.
constexpr bool isOfPace(int32_t type) { return type == MoreOutput || type == FasterWork || type == FasterTraining; }
constexpr bool isInPercent(int32_t type) { return type == MoreOutput || type == FasterTraining; }
} // namespace BuffType

// What speeds a single building up, a row of ConfBuff, and for how long.
struct BuildingBuff {
    int32_t buffId = 0;
    RunningTime time;
};

class BufferModel : public Singleton<BufferModel>, public IProcess {
public:
    BufferModel();
    ~BufferModel() override;

    void saveDatas(const RecordList<msg::DBuff>& buffs);
    void saveBuffInfo(const msg::SCBuffInfo& message);
    // All bonuses of that class and effect together.
    msg::DBuffInfo getBuffInfoByType(int32_t buffClass, int32_t effect) const;
    bool isHaveBuffer(int64_t buildingId) const { return runningBuffOf(buildingId) != nullptr; }
    // The building's own; null when none runs.
    const BuildingBuff* runningBuffOf(int64_t buildingId) const;
    void process(float dt) override;

private:
    std::map<int64_t, BuildingBuff> m_buildingBuffs; // by building
    std::vector<std::shared_ptr<msg::DBuffInfo>> m_buffInfos;
};

} // namespace varn

// The world of one battle: the records of all its units, the troops, what stands on each cell, which cells reach
// one another, and from these how far the battle is.
//
// Regions are bits. Every stretch of free cells gets one when the base is built, walls counting as free; a building
// has those of the cells around it, and joins them when it falls.
#pragma once

#include "game/battle/map/BAPathFinding.h"
#include "game/battle/map/GridTables.h"
#include "game/battle/server/BattleRealTimeData.h"
#include "game/battle/unit/FightUnitData.h"

#include <map>
#include <unordered_map>

namespace varn {

class FightServer;
struct BattleTroopInfo;

struct FightTroop {
    bool isAtker = false;
    engine::Vec2 position; // where it was dropped
    std::vector<std::string> members{};
};

class FightDataManager {
public:
    // In the order in which they came.
    using Records = std::vector<FightUnitData*>;
    struct CommandChange {
        std::string buildingId;
        int32_t skill, useCount, change, left;
    };

    explicit FightDataManager(FightServer& server);
    virtual ~FightDataManager();

    // One that exists stays as it is.
    void addFightTroop(const std::string& troopId, const engine::Vec2& position, bool isAtker);
    // Gives the number of those that are left.
    size_t removeFromTroop(const std::string& troopId, const std::string& unitId);
    const std::map<std::string, FightTroop>& getTroops() const { return m_troops; }

    // Also the boss and its weapons. Null for a unit that is destroyed already, and, with a line in the log, for one
    // whose id is taken, whose rows are missing or whose cell lies outside the map.
    FightUnitData* addFightUnit(const SFUAddData& request);
    // Frees its cells; the record stays.
    void removeFightUnit(const FightUnitData& unit);
    FightUnitData* getRecord(const std::string& id) const;
    const Records& getAtkArmies() const { return m_atkArmies; }
    const Records& getDefArmies() const { return m_defArmies; }
    // Those that count for the destruction.
    const Records& getDefBuildingInfo() const { return m_defBuildings; }

    // CellBit; a cell outside the map is blocked.
    uint8_t getPlaceData(int32_t x, int32_t y) const;
    const PathFindingInfo& getPathFindingInfo() const { return m_occupancy; }
    bool isPixPosPassable(const engine::Vec2& position) const;
    // The regions of a cell; 0 outside the map.
    int32_t getAreaOfGrid(int32_t x, int32_t y) const;
    // Those that a unit on that cell can reach, also when the cell itself is built on.
    int32_t getPassableAreaOfGrid(int32_t x, int32_t y) const;
    static std::vector<BALocation> getAreaAroundGrids(int32_t x, int32_t y, int32_t width, int32_t height);
    // The buildings that share an edge with this one.
    Records getAroundTowers(const FightUnitData& unit) const;
    void generateAreaConnectedInfo();

    void checkLockBeach();
    bool isLockBeach() const { return m_beachLocked; }
    // It can land only on the beach, and that is still held.
    bool isShutOut(const BattleTroopInfo& troop) const;

    void addCommandChangeInfo(CommandChange change) { m_commandChanges.push_back(std::move(change)); }
    const std::vector<CommandChange>& getCommandChanges() const { return m_commandChanges; }

    BattleRealTimeData getRealTimeCliData() const;
    BattleRealTimeData getRealTimeBossAttData() const;
    BattleRealTimeData getRealTimeNPCAttData() const;
    bool isAtkersAllDead() const;
    bool isAtkersAllRetreatedOrDead() const;
    bool isAtkerTroopAllUsed() const;
    bool isNPCDeployAll() const;
    bool isAttackOver() const;

private:
    void sort(FightUnitData& unit);
    void changePlaceData(const FightUnitData& unit, bool taken);
    bool isOpen(int32_t x, int32_t y) const;
    int32_t areasAround(int32_t x, int32_t y, int32_t width, int32_t height) const;
    int32_t newArea();
    void fillArea(int32_t x, int32_t y, std::vector<bool>& visited);
    void updateAreaWhenTowerRemove(const FightUnitData& unit);
    // The stars are the command buildings that have fallen.
    BattleRealTimeData destruction() const;

    FightServer& m_server;
    std::unordered_map<std::string, std::unique_ptr<FightUnitData>> m_records;
    Records m_present;
    std::map<std::string, FightTroop> m_troops;
    Records m_atkArmies, m_defArmies, m_defBuildings, m_beachBuildings;
    const FightUnitData* m_boss = nullptr;
    bool m_beachLocked = true;
    int32_t m_beachBuildingType;
    PathFindingInfo m_occupancy;
    AreaConnectedInfo m_areas;
    int32_t m_nextArea = 0;
    std::vector<CommandChange> m_commandChanges;
};

class SeaFightDataManager : public FightDataManager {
public:
    using FightDataManager::FightDataManager;
};

} // namespace varn

// What a battle notes for each cell of its grid, by the index y + x * rows.
#pragma once

#include "game/battle/map/GridBits.h"

#include <cstddef>
#include <vector>

namespace varn::msg {
class SCBattleInfo;
} // namespace varn::msg

namespace varn {

// Which cells reach which. Every walled-in region has a bit of its own; regions that a breach joins are merged.
struct AreaConnectedInfo {
    // An area with one of these bits is no region, and never merges.
    static constexpr int32_t kSpecialBits = 3;

    explicit AreaConnectedInfo(int cellCount = 0) : cellAreas(static_cast<size_t>(cellCount)) {}
    int32_t getAreaOfSubArea(int32_t area) const;
    int32_t getAreaOfGrid(int index) const { return getAreaOfSubArea(cellAreas[static_cast<size_t>(index)]); }
    void connectAreas(int32_t a, int32_t b);

    std::vector<int32_t> cellAreas;
    std::vector<int32_t> mergedAreas;
};

// What stands on the cells: CellBits.
struct PathFindingInfo {
    explicit PathFindingInfo(int cellCount = 0) : cells(static_cast<size_t>(cellCount)) {}
    // Indexes outside the grid are skipped.
    void initBlockArea(const std::vector<int32_t>& indexes);

    std::vector<uint8_t> cells;
};

// Where troops may be dropped: AreaBits, for the grid as it is when this is made.
struct BattleCastAreaInfo {
    BattleCastAreaInfo();
    // The air and ground cells that the battle lists; when it lists none, the map's areas clear of the buildings.
    explicit BattleCastAreaInfo(const msg::SCBattleInfo& battle);
    void reset();
    // False outside the grid.
    bool allows(int x, int y, uint8_t areaBits) const;

    std::vector<uint8_t> cells;
};

} // namespace varn

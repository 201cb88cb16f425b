// The live grid of a city: what covers each cell, which area it belongs to, and the search for a free place.
#pragma once

#include "game/city/map/MapConfig.h"

#include <vector>

namespace varn {

// What a cell holds; 0 is free.
namespace CityCell {
enum : uint8_t {
    Building = 1,
    Guarded = 2, // no troops land next to it
    TroopPad = 4,
    AirLanding = 8,
    GroundLanding = 16,
    Blocked = 32,
};
} // namespace CityCell

class MapData {
public:
    using Vec2 = engine::Vec2;
    static constexpr Vec2 kNowhere{-1, -1};

    explicit MapData(const MapConfig& config);

    int getIndex(int x, int y) const { return m_config.indexOf(x, y); }
    int cellCount() const { return static_cast<int>(m_grid.size()); }

    // What lies outside the grid is not written, and reads as 0.
    void setGridData(const Vec2& cell, const engine::Size& size, uint8_t value);
    void clearGridData(const Vec2& cell, const engine::Size& size) { setGridData(cell, size, 0); }
    void setTileData(int index, uint8_t value);
    uint8_t getTileData(int index) const { return index >= 0 && index < cellCount() ? m_grid[index] : 0; }
    uint8_t getGridValue(int x, int y) const { return getTileData(getIndex(x, y)); }
    const std::vector<uint8_t>& getRawData() const { return m_grid; }

    bool isAreaValue(int x, int y, int32_t areas) const;
    // Whether a guarded building stands on or next to the square of that size.
    bool isDefenceTile(int x, int y, int size) const;
    // Free, and within the bounds of the area; to build there, its cells must belong to the area as well.
    bool isAvailablePos(const Vec2& cell, const engine::Size& size, int32_t area) const;
    bool isPathAvailablePos(const Vec2& cell, const engine::Size& size, int32_t area) const;

    // The nearest such place to the start; kNowhere when there is none.
    void setStartPos(const Vec2& cell) { m_startPos = cell; }
    Vec2 getAvailablePos(const engine::Size& size, int32_t area);
    Vec2 getPathAvailablePos(const engine::Size& size, int32_t area);

private:
    template <class Test>
    bool allCells(const Vec2& cell, const engine::Size& size, int32_t area, Test test) const;
    template <class Test>
    Vec2 nearest(Test fits);

    const MapConfig& m_config;
    std::vector<uint8_t> m_grid;
    std::vector<int32_t> m_areas;
    std::vector<bool> m_visited;
    Vec2 m_startPos;
};

} // namespace varn

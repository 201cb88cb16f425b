// The template of one city map: the size of its grid, the areas on it, and the layout that is its ground.
#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Object.h"

#include <cstdint>
#include <string>

namespace varn {

// Where a building may stand: "areaValue" of its type. The battle has bits of its own for the same rectangles.
namespace CityArea {
enum : int32_t { Air = 1, Ground = 32, Sea = 64, Beach = 128, Port = 256, Army = 512, Decoration = 1024 };
} // namespace CityArea

class MapConfig : public engine::ScriptObject {
public:
    // Without such a row of ConfNpcMap nothing changes.
    void fromTemplate(int32_t mapSn);

    // In cells; empty for what is no area.
    engine::Rect getArea(int32_t area) const;
    engine::Vec2 getAreaCenterPos(int32_t area) const;
    // What may be built on: the ground keeps a margin free for attackers.
    int getMapMinX(int32_t area) const;
    int getMapMinY(int32_t area) const;
    int getMapMaxX(int32_t area) const;
    int getMapMaxY(int32_t area) const;
    // Cells are counted column by column; -1 outside.
    int indexOf(int x, int y) const { return x < 0 || x >= m_cols || y < 0 || y >= m_rows ? -1 : y + x * m_rows; }
    int getMapWidth() const { return m_tileWidth * m_cols; }
    int getMapHeight() const { return m_tileHeight * m_rows; }

    static constexpr int m_tileWidth = 80, m_tileHeight = 40; // a cell on the screen
    static constexpr int m_cellWidth = 40, m_cellHeight = 40; // a cell on the flat map
    int m_rows = 58, m_cols = 58;
    int m_edgeMargin = 4;
    bool m_bGroundMap = false; // its cells are the server's own
    std::string m_csbFile = "csd/map/base_map.csb";
    int m_bgWidth = 7168, m_bgHeight = 5120;
    int m_offsetX = 1930, m_offsetY = 2276; // of the grid's left corner on the ground's layout
    engine::Rect m_groundRect, m_seaRect, m_beachRect, m_armyRect, m_portRect, m_airRect, m_decoRect;

private:
    int marginOf(int32_t area) const { return area & CityArea::Ground ? m_edgeMargin : 0; }
};

} // namespace varn

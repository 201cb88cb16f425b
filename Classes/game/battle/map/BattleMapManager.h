// The geometry of the map that is fought on. There are three ways to say where something is:
//
//   cell        column x and row y
//   grid space  80 units a cell; the simulation's positions, ranges and speeds
//   map pixels  the isometric picture: a cell is a diamond of 80 by 40, x runs right and down, y right and up
#pragma once

#include "engine/base/Geometry.h"
#include "game/battle/map/AreaRect.h"
#include "game/battle/map/GridBits.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/base/Singleton.h"

#include <string>
#include <vector>

namespace varn {

class BattleMapManager : public Singleton<BattleMapManager> {
public:
    using Vec2 = engine::Vec2;
    using Cells = std::vector<Vec2>;

    static constexpr float kGridSize = 80;
    // The placement kind of units that share a cell, nine at most; all others stand at its centre.
    static constexpr int kSharedPlace = 1;

    // False, and the grid has no cells, without a row for that map.
    bool init(int mapSn);
    void initMapConf(int mapSn);
    const ConfNpcMap* getConfMap() const { return m_map; }

    int getGridXCount() const { return m_columns; }
    int getGridYCount() const { return m_rows; }
    int getGridCount() const { return m_cellCount; }
    static constexpr float getGridSize() { return kGridSize; }
    static constexpr float getGridWidth() { return 80; }
    static constexpr float getGridHeight() { return 40; }
    float getGridOriX() const { return m_origin.x; }
    float getGridOriY() const { return m_origin.y; }
    float getBGWidth() const { return m_background.width; }
    float getBGHeight() const { return m_background.height; }
    const std::string& getBgName() const { return m_name; }

    int getIndexOfXY(int x, int y) const { return y + x * m_rows; }
    void getXYOfIndex(int index, int& x, int& y) const;
    bool isGridXValid(int x) const { return x >= 0 && x < m_columns; }
    bool isGridYValid(int y) const { return y >= 0 && y < m_rows; }
    bool isGridValid(int x, int y) const { return isGridXValid(x) && isGridYValid(y); }

    // In grid space; the far edges belong to the map.
    bool isPixPosValid(float x, float y) const;
    bool isPixPosValid(const Vec2& position) const { return isPixPosValid(position.x, position.y); }
    // Brings a position back onto the map; true when it had to.
    bool revisePixPos(float& x, float& y) const;
    bool revisePixPos(Vec2& position) const { return revisePixPos(position.x, position.y); }

    void gridPosToMapPos(Vec2& position) const;
    void mapPosToGridPos(Vec2& position) const;
    void getIndexOfMapPos(Vec2 mapPosition, int& x, int& y) const;
    static void getIndexOfGridPos(const Vec2& position, int& x, int& y)
    {
        x = truncated(position.x / kGridSize);
        y = truncated(position.y / kGridSize);
    }
    // The cell of a position: cut towards 0, or rounded down.
    static Vec2 getGridOfGridPos(float x, float y, bool truncate);
    static Vec2 getGridOfGridPos(const Vec2& position, bool truncate) { return getGridOfGridPos(position.x, position.y, truncate); }
    // The centre of a cell.
    static constexpr Vec2 getGridPosOfGrid(int x, int y)
    {
        return {(static_cast<float>(x) + 0.5f) * kGridSize, (static_cast<float>(y) + 0.5f) * kGridSize};
    }
    Vec2 getMapPosOfGrid(int x, int y) const;
    static Vec2 getGridPosForPlace(int x, int y, int placeKind, int placeIndex);

    // The AreaBits of the nearest cell.
    uint8_t getCastAreaValue(float x, float y) const;
    uint8_t getCastAreaValue(const Vec2& cell) const { return getCastAreaValue(cell.x, cell.y); }
    bool isAllowAreaValue(float x, float y, uint8_t areaBits) const { return getCastAreaValue(x, y) & areaBits; }
    bool isAllowAreaValue(const Vec2& cell, uint8_t areaBits) const { return getCastAreaValue(cell) & areaBits; }

    // The cells from `from` up to, but without, `to`. With an end outside the grid, `cells` is left as it was.
    void getLineSegmentPoints(const Vec2& from, const Vec2& to, float maxDistance, Cells& cells) const;
    void getLineSegmentPointsGrid(const Vec2& from, const Vec2& to, float maxDistance, Cells& cells) const;
    // The cells from `through` onwards, away from `from`.
    void getLineRayPoints(const Vec2& from, const Vec2& through, float maxDistance, Cells& cells) const;
    void getLineRayPointsGrid(const Vec2& from, const Vec2& through, float maxDistance, Cells& cells) const;

private:
    struct CastArea {
        uint8_t bit;
        AreaRect rect;
    };

    bool isCell(const Vec2& cell) const { return isGridValid(truncated(cell.x), truncated(cell.y)); }

    int m_columns = 0;
    int m_rows = 0;
    int m_cellCount = 58 * 58;
    Vec2 m_origin{0, 1000};
    engine::Size m_background;
    std::string m_name;
    const ConfNpcMap* m_map = nullptr;
    std::vector<CastArea> m_castAreas;
};

} // namespace varn

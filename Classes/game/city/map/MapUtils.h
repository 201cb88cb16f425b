// Between the three spaces of a city: grid cells, the flat map (40 points a cell), and the isometric plane of the map's
// layers, called world. Cell (0, 0) is the left corner; x runs down to the right, y up to the right.
#pragma once

#include "game/city/map/MapConfig.h"

namespace varn {

class MapUtils : public engine::ScriptObject {
public:
    using Vec2 = engine::Vec2;

    // How soldiers stand at their building: rows and lines, and the room that each has on the flat map.
    struct Formation {
        int rows, lines;
        float width, height;
    };

    explicit MapUtils(const MapConfig& config) : m_config(config) {}

    Vec2 worldPosToMapPos(const Vec2& world) const;
    Vec2 mapPosToWorldPos(const Vec2& map) const;
    static Vec2 mapPosToTileGrid(const Vec2& map);
    static Vec2 tileGridToMapPos(const Vec2& cell);
    // The left corner of a cell, and the cell under a point.
    Vec2 cellToWorld(const Vec2& cell) const { return mapPosToWorldPos(tileGridToMapPos(cell)); }
    Vec2 worldToCell(const Vec2& world) const { return mapPosToTileGrid(worldPosToMapPos(world)); }
    // The same for distances.
    static Vec2 normalToIsometric(const Vec2& way) { return {way.x / 2 - way.y, way.x / 2 + way.y}; }
    static Vec2 isometricToNormal(const Vec2& way) { return {way.x + way.y, way.y / 2 - way.x / 2}; }
    // By half as many cells: from the left corner of a footprint to its middle.
    static Vec2 translateInIso(const Vec2& world, const engine::Size& cells);
    int getGridMapIndex(int x, int y) const { return m_config.indexOf(x, y); }

    // By the category of a unit.
    static Formation getActorStandPosDef(int32_t category);
    static Formation getActorStandPosDefInRally(int32_t category);
    static float getActorStandOrienttation(int32_t category);
    // Where a new unit comes out of its barracks, in cells from their corner.
    Vec2 getActorStartPosDef(int32_t category);
    // The server's cell for one of ours.
    static Vec2 setOffsetPos(const Vec2& cell);

private:
    const MapConfig& m_config;
    int m_nStartIndex = 0;
};

} // namespace varn

// A point of the battlefield in the three ways that commands name it.
#pragma once

#include "engine/base/Geometry.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battleview/effect/BattleEffects.h"

#include <optional>

namespace varn {

struct MapSpot {
    engine::Vec2 map, grid;
    int cellX = 0, cellY = 0;

    // Nothing outside the grid.
    static std::optional<MapSpot> at(const engine::Vec2& mapPoint)
    {
        if (!std::isfinite(mapPoint.x + mapPoint.y)) return std::nullopt;
        const BattleMapManager& geometry = *BattleMapManager::Instance();
        MapSpot spot{BattleEffects::bounded(mapPoint), {}};
        spot.grid = spot.map;
        geometry.mapPosToGridPos(spot.grid);
        geometry.getIndexOfGridPos(spot.grid, spot.cellX, spot.cellY);
        if (!geometry.isGridValid(spot.cellX, spot.cellY)) return std::nullopt;
        return spot;
    }
    engine::Vec2 cellCentre() const { return BattleMapManager::Instance()->getMapPosOfGrid(cellX, cellY); }
};

// On the map: the centre of the cell in which a point of the grid lies.
inline engine::Vec2 cellCentreOf(const engine::Vec2& gridPoint)
{
    const float size = BattleMapManager::Instance()->getGridSize();
    return BattleEffects::mapPointOf({(std::floor(gridPoint.x / size) + 0.5f) * size, (std::floor(gridPoint.y / size) + 0.5f) * size});
}

} // namespace varn

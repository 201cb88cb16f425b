// Short words for the grid of the running battle.
#pragma once

#include "game/battle/map/BALocation.h"
#include "game/battle/map/BattleMapManager.h"

namespace varn {

constexpr float kCellSize = BattleMapManager::kGridSize;

inline const BattleMapManager& battleMap() { return *BattleMapManager::Instance(); }
inline BALocation cellOf(const engine::Vec2& position) { return {truncated(position.x / kCellSize), truncated(position.y / kCellSize)}; }
inline engine::Vec2 centreOf(const BALocation& cell) { return BattleMapManager::getGridPosOfGrid(cell.x, cell.y); }

} // namespace varn

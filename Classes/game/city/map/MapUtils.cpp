/*
 * Converts points between world, flat map and cells, and looks up how and where units of a
 * category stand. The conversions chain: cellToWorld() and worldToCell() go through the flat map,
 * and the world side is shifted by half the map's height. Formations come from tables with fixed
 * fallbacks. Most of it is stateless, but getActorStartPosDef() moves a counter on.
 */
#include "game/city/map/MapUtils.h"

#include "game/config/ConfRallyActroPos.h"
#include "game/config/ConfTroopActroPos.h"
#include "game/config/ConstantsModel.h"
#include "game/core/base/CalculateUtil.h"

namespace varn {

using engine::Vec2;

namespace {

constexpr MapUtils::Formation kYardFormation{2, 3, 80, 80};
constexpr MapUtils::Formation kFlagFormation{3, 3, 45, 45};
constexpr float kStandFacing = 115;

// Categories of units, by the door that they leave their barracks through.
bool walksOut(int32_t category) { return category == 1 || category == 101; }
bool drivesOut(int32_t category)
{
    return category == 2 || category == 3 || category == 102 || category == 103 || (category >= 2002 && category <= 2010);
}

} // namespace

// The inverse of mapPosToWorldPos(), so the shift comes off before the turn. On a map 2320 high,
// flat (40, 40) is world (80, 1160), and back.
Vec2 MapUtils::worldPosToMapPos(const Vec2& world) const { return normalToIsometric(world - Vec2(0, m_config.getMapHeight() / 2)); }
Vec2 MapUtils::mapPosToWorldPos(const Vec2& map) const { return isometricToNormal(map) + Vec2(0, m_config.getMapHeight() / 2); }

Vec2 MapUtils::mapPosToTileGrid(const Vec2& map)
{
    // Whole-number division picks the cell: 79.9 is cut to 79 and gives cell 1.
    return Vec2(truncated(map.x) / MapConfig::m_cellWidth, truncated(map.y) / MapConfig::m_cellHeight);
}

Vec2 MapUtils::tileGridToMapPos(const Vec2& cell) { return {cell.x * MapConfig::m_cellWidth, cell.y * MapConfig::m_cellHeight}; }

Vec2 MapUtils::translateInIso(const Vec2& world, const engine::Size& cells)
{
    // Cells are square on the flat map, so half a cell's width serves both directions. A footprint
    // of 2 by 2 moves (40, 40) there, which is (80, 0) in the world.
    return world + isometricToNormal(Vec2(cells.width, cells.height) * (MapConfig::m_cellWidth / 2));
}

MapUtils::Formation MapUtils::getActorStandPosDef(int32_t category)
{
    const auto* row = rowOf<ConfTroopActroPos>(category);
    // A missing row and one without lines both fall back to the fixed formation.
    if (!row || row->line < 1) return kYardFormation;
    return {row->row, row->line, static_cast<float>(row->w), static_cast<float>(row->h)};
}

MapUtils::Formation MapUtils::getActorStandPosDefInRally(int32_t category)
{
    const auto* row = rowOf<ConfRallyActroPos>(category);
    if (!row || row->line < 1) return kFlagFormation;
    return {row->row, row->line, static_cast<float>(row->size), static_cast<float>(row->size)};
}

float MapUtils::getActorStandOrienttation(int32_t category)
{
    const auto* row = rowOf<ConfTroopActroPos>(category);
    return row ? static_cast<float>(row->orientation) : kStandFacing;
}

Vec2 MapUtils::getActorStartPosDef(int32_t category)
{
    if (walksOut(category)) return {CalculateUtil::Random(0, 2) > 1 ? 2.f : 3.f, 1};
    if (drivesOut(category)) return {1.5f, 1};
    // Other units take four corners in turn: (2, 2), (4, 2), (2, 4), (4, 4), then the first again.
    // Those that walk or drive out do not move the counter.
    const int corner = std::exchange(m_nStartIndex, (m_nStartIndex + 1) % 4);
    return {corner % 2 == 1 ? 4.f : 2.f, corner > 1 ? 4.f : 2.f};
}

Vec2 MapUtils::setOffsetPos(const Vec2& cell)
{
    // The conversion changes its argument in place, so it works on a copy.
    Vec2 ofServer = cell;
    ConstantsModel::Instance()->offset2ServerPos(ofServer);
    return ofServer;
}

} // namespace varn

/*
 * Ties the battle to its map: positions change between cells, grid space and map pixels, stray
 * ones are pulled back, and the cells along a line are listed. Size, origin and cast areas come
 * from the row that init looks up, so init has to run first for each map. Map pixels reach a cell
 * by way of grid space, and the line functions for grid space turn ends and distance into cells
 * before they hand over to their Grid versions.
 */
#include "game/battle/map/BattleMapManager.h"

#include "game/config/ConfNpcMap.h"
#include "game/config/ServerConfig.h"

#include <algorithm>
#include <cmath>

namespace varn {

using engine::Vec2;

namespace {

// In parts of a cell. That the second and the fifth are the same is known to the server too.
constexpr Vec2 kPlaces[] = {{0.5f, 0.5f},  {0.17f, 0.84f}, {0.84f, 0.84f}, {0.17f, 0.17f}, {0.17f, 0.84f},
                            {0.17f, 0.5f}, {0.5f, 0.84f},  {0.84f, 0.5f},  {0.5f, 0.17f}};

// True when the value had to move. With 58 cells the limit is 4640: 4640 itself passes, 4700
// becomes 4639, which lies in the last cell, and a negative value becomes 0.
bool clampAxis(float& value, int cells)
{
    const float limit = static_cast<float>(cells) * BattleMapManager::kGridSize;
    if (value >= 0 && value <= limit) return false;
    value = value > limit ? limit - 1 : 0;
    return true;
}

// A line that is walked cell by cell along its longer axis.
struct LineWalk {
    // Dividing by the longer axis makes that axis advance one whole cell a step, so none is
    // skipped. From (0,0) to (4,2) there are 4 steps of (1, 0.5), which cut to (0,0), (1,0), (2,1)
    // and (3,1).
    LineWalk(const Vec2& from, const Vec2& to)
    {
        const Vec2 way = to - from;
        const int alongX = truncated(std::round(std::fabs(way.x)));
        const int alongY = truncated(std::round(std::fabs(way.y)));
        steps = std::max(alongX, alongY);
        if (steps > 0) step = way / std::fabs(alongX >= alongY ? way.x : way.y);
    }
    Vec2 cell(const Vec2& start, int index) const
    {
        const Vec2 point = start + step * static_cast<float>(index);
        return {static_cast<float>(truncated(point.x)), static_cast<float>(truncated(point.y))};
    }

    int steps;
    Vec2 step;
};

} // namespace

bool BattleMapManager::init(int mapSn)
{
    initMapConf(mapSn);
    // Set before the return for a missing row, so that a failed init leaves no cell of the
    // previous map valid.
    m_columns = m_map ? std::max(m_map->groundWide, 0) : 0;
    m_rows = m_map ? std::max(m_map->groundHigh, 0) : 0;
    m_cellCount = m_columns * m_rows;
    if (!m_map) return false;

    m_origin = {static_cast<float>(m_map->offsetx), static_cast<float>(m_map->offsety)};
    m_background = {static_cast<float>(m_map->bgWide), static_cast<float>(m_map->bgHigh)};
    m_name = m_map->name;
    return m_cellCount > 0;
}

void BattleMapManager::initMapConf(int mapSn)
{
    m_castAreas.clear();
    m_map = ServerConfig::Instance()->getRealBattleMapConf(mapSn);
    if (!m_map) return;
    for (const uint8_t bit : AreaBit::kEach)
        if (const auto rect = AreaRect::ofMap(*m_map, bit)) m_castAreas.push_back({bit, *rect});
}

void BattleMapManager::getXYOfIndex(int index, int& x, int& y) const
{
    // Undoes y + x * rows: with 58 rows, index 120 is x 2 and y 4.
    x = m_rows > 0 ? index / m_rows : 0;
    y = m_rows > 0 ? index % m_rows : 0;
}

bool BattleMapManager::isPixPosValid(float x, float y) const { return !revisePixPos(x, y); }

bool BattleMapManager::revisePixPos(float& x, float& y) const
{
    // Each axis is corrected in a call of its own; joined in one condition, || would skip y once x
    // had moved.
    const bool movedX = clampAxis(x, m_columns);
    return clampAxis(y, m_rows) || movedX;
}

void BattleMapManager::gridPosToMapPos(Vec2& position) const
{
    // One cell along x, (80, 0), lands at (40, -20) from the origin, and one along y at (40, 20).
    // mapPosToGridPos is the inverse, so the factors of both have to change together.
    position = Vec2(0.5f * position.x + 0.5f * position.y, 0.25f * position.y - 0.25f * position.x) + m_origin;
}

void BattleMapManager::mapPosToGridPos(Vec2& position) const
{
    const Vec2 offset = position - m_origin;
    position = {offset.x - 2 * offset.y, offset.x + 2 * offset.y};
}

void BattleMapManager::getIndexOfMapPos(Vec2 mapPosition, int& x, int& y) const
{
    mapPosToGridPos(mapPosition);
    getIndexOfGridPos(mapPosition, x, y);
}

Vec2 BattleMapManager::getGridOfGridPos(float x, float y, bool truncate)
{
    // The two differ below 0: -40 is cut to column 0 but rounded down to -1. The line functions
    // round down, so a point just outside is not taken for the first cell.
    const auto cell = [truncate](float value) { return truncate ? std::trunc(value / kGridSize) : std::floor(value / kGridSize); };
    return {cell(x), cell(y)};
}

Vec2 BattleMapManager::getMapPosOfGrid(int x, int y) const
{
    Vec2 position = getGridPosOfGrid(x, y);
    gridPosToMapPos(position);
    return position;
}

Vec2 BattleMapManager::getGridPosForPlace(int x, int y, int placeKind, int placeIndex)
{
    if (placeKind != kSharedPlace || placeIndex < 0 || placeIndex >= std::ssize(kPlaces)) return getGridPosOfGrid(x, y);
    return (Vec2(static_cast<float>(x), static_cast<float>(y)) + kPlaces[placeIndex]) * kGridSize;
}

uint8_t BattleMapManager::getCastAreaValue(float x, float y) const
{
    // Areas may overlap: a cell in both Air and Ground gives 1 | 2 = 3, and one in no area gives
    // 0.
    const int column = truncated(std::round(x)), row = truncated(std::round(y));
    uint8_t bits = 0;
    for (const CastArea& area : m_castAreas)
        if (area.rect.contains(column, row)) bits |= area.bit;
    return bits;
}

void BattleMapManager::getLineSegmentPoints(const Vec2& from, const Vec2& to, float maxDistance, Cells& cells) const
{
    getLineSegmentPointsGrid(getGridOfGridPos(from, false), getGridOfGridPos(to, false), maxDistance / kGridSize, cells);
}

void BattleMapManager::getLineSegmentPointsGrid(const Vec2& from, const Vec2& to, float maxDistance, Cells& cells) const
{
    if (!isCell(from) || !isCell(to)) return;
    cells.clear();
    const LineWalk walk(from, to);
    if (walk.steps == 0) cells.push_back(from);
    for (int i = 0; i < walk.steps; ++i) {
        const Vec2 cell = walk.cell(from, i);
        // Measured straight, not in steps: on a diagonal with a distance of 2, the cell (1,1) at
        // 1.41 is kept and (2,2) at 2.83 ends the line.
        if (cell.distance(from) > maxDistance) break;
        cells.push_back(cell);
    }
}

void BattleMapManager::getLineRayPoints(const Vec2& from, const Vec2& through, float maxDistance, Cells& cells) const
{
    getLineRayPointsGrid(getGridOfGridPos(from, false), getGridOfGridPos(through, false), maxDistance / kGridSize, cells);
}

void BattleMapManager::getLineRayPointsGrid(const Vec2& from, const Vec2& through, float maxDistance, Cells& cells) const
{
    if (!isCell(from) || !isCell(through)) return;
    cells.clear();
    const LineWalk walk(from, through);
    if (walk.steps == 0) cells.push_back(from);
    // The ray has no end of its own, so the distance or the edge of the grid stops it. Along an
    // axis, a distance of 3 gives three cells, `through` included.
    for (int i = 0; walk.steps > 0 && static_cast<float>(i) < maxDistance; ++i) {
        const Vec2 cell = walk.cell(through, i);
        if (cell.distance(through) > maxDistance || !isCell(cell)) break;
        cells.push_back(cell);
    }
}

} // namespace varn

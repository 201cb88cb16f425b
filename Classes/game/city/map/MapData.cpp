/*
 * Keeps one byte per cell for what stands there and one area value per cell that is worked out
 * once in the constructor. Writers go through eachCell(), which clips to the grid, or through a
 * checked index. The searches spread out from m_startPos and try each cell with allCells(), which
 * demands free cells within the bounds of an area. All arrays share the index of
 * MapConfig::indexOf().
 */
#include "game/city/map/MapData.h"

#include "game/core/base/CalculateUtil.h"

#include <deque>

namespace varn {

using engine::Size;
using engine::Vec2;

namespace {

// A cell belongs to the first that holds it.
constexpr int32_t kAreas[] = {CityArea::Ground, CityArea::Sea, CityArea::Beach, CityArea::Port, CityArea::Army, CityArea::Decoration};

// Calls for every cell of the rectangle that lies on the grid.
template <class Visit>
void eachCell(const MapConfig& config, const engine::Rect& cells, Visit visit)
{
    // Clipping both ends means that the visitor never gets -1. A rectangle from x = -2 with a
    // width of 5 visits columns 0, 1 and 2.
    const int endX = std::min(truncated(cells.maxX()), config.m_cols), endY = std::min(truncated(cells.maxY()), config.m_rows);
    for (int x = std::max(truncated(cells.x), 0); x < endX; ++x)
        for (int y = std::max(truncated(cells.y), 0); y < endY; ++y) visit(config.indexOf(x, y));
}

} // namespace

// The config is kept by reference, so it must outlive this object, and its rows and columns must
// not change, or indexes would no longer fit the arrays. The other arrays take their size from
// m_grid, which is why it is declared before them.
MapData::MapData(const MapConfig& config)
    : m_config(config), m_grid(static_cast<size_t>(config.m_cols) * config.m_rows), m_areas(m_grid.size()), m_visited(m_grid.size()),
      m_startPos(config.m_cols / 2, config.m_rows / 2)
{
    for (const int32_t area : kAreas)
        eachCell(config, config.getArea(area), [&](int index) {
            // Where rectangles overlap, the order of kAreas decides: a cell in both Ground and
            // Beach stays Ground.
            if (m_areas[index] == 0) m_areas[index] = area;
        });
}

void MapData::setGridData(const Vec2& cell, const Size& size, uint8_t value)
{
    // The value replaces what the cells held; flags are not added to each other.
    eachCell(m_config, {cell, size}, [&](int index) { m_grid[index] = value; });
}

void MapData::setTileData(int index, uint8_t value)
{
    if (index >= 0 && index < cellCount()) m_grid[index] = value;
}

bool MapData::isAreaValue(int x, int y, int32_t areas) const
{
    const int index = getIndex(x, y);
    return index >= 0 && (m_areas[index] & areas) != 0;
}

bool MapData::isDefenceTile(int x, int y, int size) const
{
    if (getIndex(x, y) < 0) return false;
    bool guarded = false;
    // One cell more on each side: a square of 2 at (5, 5) looks at columns and rows 4 to 7.
    eachCell(m_config, engine::Rect(x - 1, y - 1, size + 2, size + 2),
             [&](int index) { guarded |= (m_grid[index] & CityCell::Guarded) != 0; });
    return guarded;
}

template <class Test>
bool MapData::allCells(const Vec2& cell, const Size& size, int32_t area, Test test) const
{
    // Sums are made in 64 bits, so that a large position plus a large size cannot overflow.
    const int64_t left = truncated(cell.x), bottom = truncated(cell.y);
    const int64_t right = left + truncated(size.width), top = bottom + truncated(size.height);
    // A footprint without cells fits anywhere, even outside the grid.
    if (right <= left || top <= bottom) return true;
    // Refusing by the bounds first also keeps the loops below no larger than the area. Right and
    // top are exclusive here, like the maxima of MapConfig.
    if (left < m_config.getMapMinX(area) || right > m_config.getMapMaxX(area)) return false;
    if (bottom < m_config.getMapMinY(area) || top > m_config.getMapMaxY(area)) return false;
    for (auto x = static_cast<int>(left); x < right; ++x)
        for (auto y = static_cast<int>(bottom); y < top; ++y)
            if (const int index = getIndex(x, y); index < 0 || m_grid[index] != 0 || !test(index)) return false;
    return true;
}

// `area` serves both as the name of the bounds and as a mask for the cells, so it should be a
// single CityArea value.
bool MapData::isAvailablePos(const Vec2& cell, const Size& size, int32_t area) const
{
    return allCells(cell, size, area, [&](int index) { return (m_areas[index] & area) != 0; });
}

bool MapData::isPathAvailablePos(const Vec2& cell, const Size& size, int32_t area) const
{
    return allCells(cell, size, area, [](int) { return true; });
}

// In rings round the start.
template <class Test>
Vec2 MapData::nearest(Test fits)
{
    // A breadth-first search in which a diagonal step counts as one. Cells are marked when they
    // are queued, not when they are tried, so none is queued twice by different neighbours. The
    // start is not marked beforehand and may be tried a second time, which changes nothing in the
    // result.
    std::fill(m_visited.begin(), m_visited.end(), false);
    for (std::deque<Vec2> open{m_startPos}; !open.empty(); open.pop_front()) {
        const Vec2 cell = open.front();
        if (fits(cell)) return cell;
        for (const float dx : {-1.f, 0.f, 1.f})
            for (const float dy : {-1.f, 0.f, 1.f}) {
                const Vec2 next = cell + Vec2(dx, dy);
                // Rounds down before truncating: -0.5 would otherwise become 0 and count as a cell
                // of the grid.
                const int index = getIndex(truncated(std::floor(next.x)), truncated(std::floor(next.y)));
                if (index < 0 || m_visited[index]) continue;
                m_visited[index] = true;
                open.push_back(next);
            }
    }
    return kNowhere;
}

Vec2 MapData::getAvailablePos(const Size& size, int32_t area)
{
    return nearest([&](const Vec2& cell) { return isAvailablePos(cell, size, area); });
}

Vec2 MapData::getPathAvailablePos(const Size& size, int32_t area)
{
    return nearest([&](const Vec2& cell) { return isPathAvailablePos(cell, size, area); });
}

} // namespace varn

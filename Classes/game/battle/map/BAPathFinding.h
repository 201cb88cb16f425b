// Ways over the battle grid, and free cells for troops that are dropped or summoned. It works on a copy of the
// cells (CellBit), which the battle hands over anew whenever something is built or destroyed.
#pragma once

#include "engine/base/Geometry.h"
#include "game/battle/map/AreaRect.h"
#include "game/battle/map/BALocation.h"
#include "game/battle/map/GridBits.h"

#include <array>
#include <deque>
#include <memory>
#include <span>
#include <vector>

namespace varn {

template <class PathFinder, class Location>
class AStarTemplate;

// The footprint of a target: a way to it may enter these cells although they are taken.
struct BAAvoidArea {
    int x = 0, y = 0, w = 0, h = 0;
};

struct BAPathFindingInitData {
    int columns = 0;
    int rows = 0;
    std::span<const uint8_t> cells;
};

class BAPathFinding {
public:
    using Cells = std::vector<BALocation>;
    using Path = Cells;
    using CellQueue = std::deque<BALocation>;

    BAPathFinding();
    virtual ~BAPathFinding();
    void init(const BAPathFindingInitData& data);

    // To a goal that can be entered. All three fail for a goal outside the grid.
    bool findPath(const BALocation& start, const BALocation& goal, const AreaRects& rects, Path& path, bool wallsPassable, int& iterations);
    // To a goal that may lie inside a target: the way ends on the last free cell before it.
    bool findOnePath(const BALocation& start, const BALocation& goal, const BAAvoidArea& target, const AreaRects& rects, Path& path,
                     bool wallsPassable, int& iterations);
    // The same way by its ends and turning points.
    bool findOptimizedPath(const BALocation& start, const BALocation& goal, const BAAvoidArea& target, const AreaRects& rects, Path& path,
                           bool wallsPassable, int& iterations);

    bool isLocationValid(int x, int y) const { return x >= 0 && x < m_columns && y >= 0 && y < m_rows; }
    bool isGridIdle(int x, int y) const { return isLocationValid(x, y) && cell(x, y) == CellBit::Free; }
    bool isWallGrid(int x, int y) const { return isLocationValid(x, y) && (cell(x, y) & CellBit::Wall); }
    // By the wall switch of the last search.
    bool isGridPassable(int x, int y, const AreaRects& rects) const;
    bool hasWallInPath(const BALocation& a, const BALocation& b) const;

    // What the search asks.
    bool isLocationPassable(const BALocation& to, const BALocation& from, const AreaRects& rects) const;
    float getHeuristic(const BALocation& a, const BALocation& b, const BALocation& beforeA) const;
    void getCheckLocations(std::array<BALocation, 8>& neighbours, const BALocation& of) const;

    // Appends whole rings of free cells of those areas until the queue holds `wanted`; what twenty rings do not give is
    // the centre itself. The rings are lopsided and overlap, so a cell may come twice.
    void findGridsAround(const BALocation& centre, int wanted, uint8_t areaBits, CellQueue& queue, int stepX, int stepY,
                         int depth = 1) const;
    // The same with all cells of the grid, free or not.
    void findGridsAroundForce(const BALocation& centre, int wanted, CellQueue& queue, int stepX, int stepY, int depth = 1) const;

    // Appends `count` random cells out of the square of that radius and the footprint `size`; a cell may come twice.
    bool rdmPositions(const BALocation& centre, const engine::Size& size, int radius, int count, Cells& cells, bool allowOccupied) const;
    // `count` cells of the square ring between the radii: each its own, or gathered around one of them.
    bool rdmPositions(Cells& cells, const BALocation& centre, const engine::Size& size, int innerRadius, int outerRadius,
                      const engine::Size& step, bool allowOccupied, int gather, int count) const;

private:
    uint8_t cell(int x, int y) const { return m_cells[static_cast<size_t>(y + x * m_rows)]; }
    bool isUsable(int x, int y, bool allowOccupied) const { return allowOccupied ? isLocationValid(x, y) : isGridIdle(x, y); }

    int m_columns = 0;
    int m_rows = 0;
    std::vector<uint8_t> m_cells;
    std::unique_ptr<AStarTemplate<BAPathFinding, BALocation>> m_search;
    bool m_wallsPassable = false;
    AreaRect m_target; // empty outside findOnePath
};

class SeaBAPathFinding : public BAPathFinding {};

} // namespace varn

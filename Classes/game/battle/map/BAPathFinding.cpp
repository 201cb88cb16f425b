/*
 * Finds ways over the battle grid and picks cells around a point. AStarTemplate runs the search
 * and calls back here for neighbours, passability and costs; the find functions set
 * m_wallsPassable, and for a blocked goal m_target, which those callbacks read. A finder thus
 * serves one search at a time. The cell pickers work apart from the search: they gather fitting
 * cells in rings or rectangles, and rdmPositions draws from them at random.
 */
#include "game/battle/map/BAPathFinding.h"

#include "game/battle/map/AStarTemplate.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/core/base/CalculateUtil.h"

namespace varn {

using engine::Size;

namespace {

// The search fails when it would touch more cells than this, even if a way exists.
constexpr unsigned kNodeLimit = 2000;
constexpr float kWallCost = 10;
constexpr int kRingLimit = 20;

// Walks ring after ring outward and stops after the first full ring that brings the queue to
// `wanted`, so it may hold more. Around (5, 5) with steps of 1, depth 1 visits (4, 4), (4, 5), (5,
// 6), (6, 6), (6, 5), (6, 4), (5, 4).
template <class Accepts>
void collectRings(const BALocation& centre, int wanted, BAPathFinding::CellQueue& queue, int stepX, int stepY, int depth, Accepts accepts)
{
    // A depth below 1 adds nothing, not even the centre that otherwise fills up a short queue.
    if (depth <= 0) return;
    for (; depth < kRingLimit; ++depth) {
        BALocation at{centre.x - depth * stepX, centre.y - depth * stepY};
        const auto run = [&](int cells, int moveX, int moveY) {
            for (; cells > 0; --cells, at.x += moveX, at.y += moveY)
                if (accepts(at)) queue.push_back(at);
        };
        run(depth + 1, 0, stepY);
        at.x += stepX;
        run(depth, stepX, 0);
        run(depth + 1, 0, -stepY);
        run(depth + 1, -stepX, 0);
        if (std::ssize(queue) >= wanted) return;
    }
    while (std::ssize(queue) < wanted) queue.push_back(centre);
}

size_t drawIndex(const BAPathFinding::Cells& cells)
{
    return static_cast<size_t>(CalculateUtil::RandomInt(0, static_cast<int32_t>(cells.size())));
}

} // namespace

// The search keeps this pointer and calls back through it, so the finder must stay at its address.
BAPathFinding::BAPathFinding() : m_search(std::make_unique<AStarTemplate<BAPathFinding, BALocation>>(this, kNodeLimit)) {}
BAPathFinding::~BAPathFinding() = default;

void BAPathFinding::init(const BAPathFindingInitData& data)
{
    m_columns = data.columns;
    m_rows = data.rows;
    m_cells.assign(data.cells.begin(), data.cells.end());
    // Fits the list to the grid: cells not given become 0, surplus ones are dropped.
    m_cells.resize(static_cast<size_t>(m_columns * m_rows));
}

bool BAPathFinding::isGridPassable(int x, int y, const AreaRects& rects) const
{
    if (!isLocationValid(x, y)) return false;
    const uint8_t value = cell(x, y);
    // Cells of m_target are open whatever they hold, but the rectangles still apply to them.
    const bool open = value == CellBit::Free || (m_wallsPassable && value == CellBit::Wall) || m_target.contains(x, y);
    return open && AreaRect::CheckInAreaRect(x, y, rects);
}

bool BAPathFinding::isLocationPassable(const BALocation& to, const BALocation&, const AreaRects& rects) const
{
    return isGridPassable(to.x, to.y, rects);
}

bool BAPathFinding::hasWallInPath(const BALocation& a, const BALocation& b) const
{
    // For a diagonal the two cells beside it count too: from (2, 2) to (3, 3) these are (3, 2) and
    // (2, 3).
    return isWallGrid(b.x, b.y) || (a.x != b.x && a.y != b.y && (isWallGrid(b.x, a.y) || isWallGrid(a.x, b.y)));
}

float BAPathFinding::getHeuristic(const BALocation& a, const BALocation& b, const BALocation& beforeA) const
{
    // Serves both as the cost of a step and as the estimate to the goal. A straight step onto a
    // wall after a right-angled turn costs 1 + 10 + 0.2 = 11.2.
    return GridSteps::distance(a, b) + (hasWallInPath(a, b) ? kWallCost : 0) + GridSteps::turn(a, b, beforeA);
}

void BAPathFinding::getCheckLocations(std::array<BALocation, 8>& neighbours, const BALocation& of) const
{
    neighbours = GridSteps::around(of);
}

bool BAPathFinding::findPath(const BALocation& start, const BALocation& goal, const AreaRects& rects, Path& path, bool wallsPassable,
                             int& iterations)
{
    m_wallsPassable = wallsPassable;
    path.clear();
    iterations = 0;
    // A closed goal is refused up front, which spares a search through all cells in reach.
    return isGridPassable(goal.x, goal.y, rects) && m_search->execute(start, goal, rects, path, iterations);
}

bool BAPathFinding::findOnePath(const BALocation& start, const BALocation& goal, const BAAvoidArea& target, const AreaRects& rects,
                                Path& path, bool wallsPassable, int& iterations)
{
    m_wallsPassable = wallsPassable;
    path.clear();
    iterations = 0;
    if (!isLocationValid(goal.x, goal.y)) return false;

    // Only a blocked goal opens the target's cells, so that the search can end inside it.
    if (!isGridPassable(goal.x, goal.y, rects)) m_target = {target.x, target.y, target.w, target.h};
    const bool found = m_search->execute(start, goal, rects, path, iterations);
    // Must come before the trimming below, or the target's cells would still count as open and
    // stay in the path.
    m_target = {};
    if (!found) return false;

    const auto taken = [&](const BALocation& at) { return !isGridPassable(at.x, at.y, rects); };
    // The start stays even if its cell is taken. From the first taken cell after it the path is
    // cut off, so it ends in front of the target.
    path.erase(std::find_if(path.begin() + 1, path.end(), taken), path.end());
    return true;
}

bool BAPathFinding::findOptimizedPath(const BALocation& start, const BALocation& goal, const BAAvoidArea& target, const AreaRects& rects,
                                      Path& path, bool wallsPassable, int& iterations)
{
    if (!findOnePath(start, goal, target, rects, path, wallsPassable, iterations)) return false;
    GridSteps::keepTurns(path);
    return true;
}

void BAPathFinding::findGridsAround(const BALocation& centre, int wanted, uint8_t areaBits, CellQueue& queue, int stepX, int stepY,
                                    int depth) const
{
    const BattleMapManager& map = *BattleMapManager::Instance();
    collectRings(centre, wanted, queue, stepX, stepY, depth, [&](const BALocation& at) {
        return isGridIdle(at.x, at.y) && map.isAllowAreaValue(static_cast<float>(at.x), static_cast<float>(at.y), areaBits);
    });
}

void BAPathFinding::findGridsAroundForce(const BALocation& centre, int wanted, CellQueue& queue, int stepX, int stepY, int depth) const
{
    collectRings(centre, wanted, queue, stepX, stepY, depth, [this](const BALocation& at) { return isLocationValid(at.x, at.y); });
}

bool BAPathFinding::rdmPositions(const BALocation& centre, const Size& size, int radius, int count, Cells& cells, bool allowOccupied) const
{
    const auto [cx, cy] = centre;
    const AreaRects within = {
        {cx - radius, cy - radius, 2 * radius + 1, 2 * radius + 1}, {cx, cy, truncated(size.width), truncated(size.height)}};
    Cells candidates;
    for (int x = 0; x < m_columns; ++x)
        for (int y = 0; y < m_rows; ++y)
            if (AreaRect::CheckInAreaRect(x, y, within) && isUsable(x, y, allowOccupied)) candidates.push_back({x, y});

    // Drawn cells stay among the candidates, so one can come twice. The result compares the whole
    // size of `cells`, including what it held before.
    for (int i = 0; i < count && !candidates.empty(); ++i) cells.push_back(candidates[drawIndex(candidates)]);
    return std::ssize(cells) == count;
}

bool BAPathFinding::rdmPositions(Cells& cells, const BALocation& centre, const Size& size, int innerRadius, int outerRadius,
                                 const Size& step, bool allowOccupied, int gather, int count) const
{
    cells.clear();
    if (outerRadius < innerRadius || innerRadius < 0) return false;
    // With a step of 0 the loops below would never end.
    const int stepX = std::max(1, truncated(step.width)), stepY = std::max(1, truncated(step.height));
    const auto [cx, cy] = centre;

    Cells ring, footprint;
    // Inner radius 1 and outer radius 3 with steps of 1 leave 49 - 9 = 40 offsets.
    for (int i = -outerRadius; i <= outerRadius; i += stepX)
        for (int j = -outerRadius; j <= outerRadius; j += stepY)
            if (std::max(std::abs(i), std::abs(j)) > innerRadius && isUsable(cx + i, cy + j, allowOccupied))
                ring.push_back({cx + i, cy + j});
    for (int i = 0; i < std::max(1, truncated(size.width)); i += stepX)
        for (int j = 0; j < std::max(1, truncated(size.height)); j += stepY)
            if (isUsable(cx + i, cy + j, allowOccupied)) footprint.push_back({cx + i, cy + j});
    if (ring.empty() && footprint.empty()) return false;
    if (footprint.empty()) footprint.push_back(ring[drawIndex(ring)]);

    if (gather == 0) {
        // Ring cells are drawn without repeats; once they run out, footprint cells fill the rest
        // and may repeat.
        while (!ring.empty() && std::ssize(cells) < count) {
            const auto drawn = ring.begin() + static_cast<std::ptrdiff_t>(drawIndex(ring));
            cells.push_back(*drawn);
            ring.erase(drawn);
        }
        while (std::ssize(cells) < count) cells.push_back(footprint[drawIndex(footprint)]);
        return true;
    }

    const Cells& source = ring.empty() ? footprint : ring;
    const BALocation middle = source[drawIndex(source)];
    CellQueue queue;
    if (allowOccupied) findGridsAroundForce(middle, count, queue, stepX, stepY);
    else findGridsAround(middle, count, AreaBit::Any, queue, stepX, stepY);
    // With a depth above 0 the finders fill the queue up to `count`, repeating `middle` if need
    // be, so front() has a cell here.
    for (; std::ssize(cells) < count; queue.pop_front()) cells.push_back(queue.front());
    return true;
}

} // namespace varn

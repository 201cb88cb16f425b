/*
 * Answers route questions for scripts by running an A* search over a grid that init() takes in.
 * The search object is given this class as its path finder, and the find methods check the ends,
 * run search() and trim what comes back. m_nearTarget is state for the length of one findOnePath()
 * call: it makes a built-up goal enterable and must be reset afterwards. The binding at the end
 * offers the same methods to Lua, with some wrapped to take extra arguments or to return lists.
 */
#include "game/city/map/CityPathFinding.h"

#include "engine/script/Binder.h"
#include "game/battle/map/AStarTemplate.h"
#include "game/city/map/MapData.h"

template <>
struct engine::ScriptType<varn::CityLocation>
    : ScriptRecord<varn::CityLocation, ScriptField<"x", &varn::CityLocation::x>, ScriptField<"y", &varn::CityLocation::y>> {
    // No grid reaches so far, and distances stay within their numbers.
    static constexpr int32_t kFarthest = 100'000;
    // Each coordinate is limited by itself, so a script's cell (5000000, 3) arrives as (100000,
    // 3).
    static varn::CityLocation get(lua_State* L, int i)
    {
        const varn::CityLocation cell = ScriptRecord::get(L, i);
        return {std::clamp(cell.x, -kFarthest, kFarthest), std::clamp(cell.y, -kFarthest, kFarthest)};
    }
};
template <>
struct engine::ScriptType<varn::CityPathFindingInitData>
    : ScriptRecord<varn::CityPathFindingInitData, ScriptField<"width", &varn::CityPathFindingInitData::width>,
                   ScriptField<"height", &varn::CityPathFindingInitData::height>,
                   ScriptField<"data", &varn::CityPathFindingInitData::data>> {};

namespace varn {

namespace {

constexpr unsigned kMostNodes = 2000;

} // namespace

// Constructor and destructor are defined here because the header only declares AStarTemplate, and
// unique_ptr needs the complete type to delete it.
CityPathFinding::CityPathFinding() = default;
CityPathFinding::~CityPathFinding() = default;

void CityPathFinding::init(CityPathFindingInitData grid)
{
    // Data shorter than the grid would be read past its end: 58 by 58 cells need 3364 bytes. The
    // signs are tested first, as a negative width would turn into a huge size_t. A grid that fails
    // becomes an empty one, on which no cell is passable and every route is empty.
    const bool whole = grid.width >= 0 && grid.height >= 0 && grid.data.size() >= static_cast<size_t>(grid.width) * grid.height;
    m_grid = whole ? std::move(grid) : CityPathFindingInitData();
    // The search object is made once and kept, and later calls just replace the grid. Since a cell
    // can only be passable after init(), the checks in the find methods also keep search() from
    // running without it.
    if (!m_aStar) m_aStar = std::make_unique<AStarTemplate<CityPathFinding, CityLocation>>(this, kMostNodes);
}

bool CityPathFinding::contains(const CityLocation& cell) const
{
    return cell.x >= 0 && cell.x < m_grid.width && cell.y >= 0 && cell.y < m_grid.height;
}

bool CityPathFinding::isGridPassable(int x, int y) const
{
    if (!contains({x, y})) return false;
    // With a height of 58, cell (2, 3) is at 3 + 2 * 58 = 119.
    const uint8_t cell = m_grid.data[y + x * m_grid.height];
    // The last test opens the 3 by 3 cells round m_nearTarget, whatever stands there. NILLocation
    // is so far off that it opens nothing on a grid.
    return cell == 0 || cell == CityCell::TroopPad || (std::abs(x - m_nearTarget.x) <= 1 && std::abs(y - m_nearTarget.y) <= 1);
}

bool CityPathFinding::isLocationPassable(const CityLocation& to, const CityLocation& from, const AreaRects&) const
{
    if (!isGridPassable(to.x, to.y)) return false;
    // A diagonal step needs both cells beside it: from (3, 3) to (4, 4), these are (3, 4) and (4,
    // 3). Whether `from` itself is free is not asked.
    return to.x == from.x || to.y == from.y || (isGridPassable(from.x, to.y) && isGridPassable(to.x, from.y));
}

void CityPathFinding::getCheckLocations(std::array<CityLocation, 8>& neighbours, const CityLocation& cell) const
{
    neighbours = GridSteps::around(cell);
}

float CityPathFinding::getHeuristic(const CityLocation& a, const CityLocation& b, const CityLocation& beforeA) const
{
    return GridSteps::distance(a, b) + GridSteps::turn(a, b, beforeA);
}

CityPathFinding::Path CityPathFinding::search(const CityLocation& start, const CityLocation& goal)
{
    Path path;
    int looks = 0;
    // Whatever a failed search has left in the path is thrown away, so that callers can take an
    // empty path for no way.
    if (!m_aStar->execute(start, goal, path, looks)) path.clear();
    return path;
}

CityPathFinding::Path CityPathFinding::findPath(const CityLocation& start, const CityLocation& goal)
{
    return isGridPassable(start.x, start.y) && isGridPassable(goal.x, goal.y) ? search(start, goal) : Path();
}

CityPathFinding::Path CityPathFinding::findOnePath(const CityLocation& start, const CityLocation& goal)
{
    if (!isGridPassable(start.x, start.y) || !contains(goal)) return {};
    // The search has to arrive at the goal itself to succeed, so a blocked goal is opened for it
    // together with its eight neighbours.
    if (!isGridPassable(goal.x, goal.y)) m_nearTarget = goal;
    Path path = search(start, goal);
    // This has to come before the cut below, which asks isGridPassable() for the real state of the
    // cells. Left set, it would also make the building passable for later calls.
    m_nearTarget = CityLocation::NILLocation;
    // Cuts from the first blocked cell on: of six cells whose fifth is built on, four remain. A
    // route to a free goal has no such cell and stays whole.
    path.erase(std::ranges::find_if(path, [this](const CityLocation& cell) { return !isGridPassable(cell.x, cell.y); }), path.end());
    return path;
}

CityPathFinding::Path CityPathFinding::findOptimizedPath(const CityLocation& start, const CityLocation& goal)
{
    Path path = findOnePath(start, goal);
    GridSteps::keepTurns(path);
    return path;
}

namespace {

// All eight cells round this one, including those that are blocked or outside the grid.
CityPathFinding::Path neighboursOf(const CityLocation& cell)
{
    const auto cells = GridSteps::around(cell);
    return {cells.begin(), cells.end()};
}

// Cells are judged as steps from the centre, so a free diagonal neighbour is left out too when a
// cell beside the step is blocked.
CityPathFinding::Path passableAround(CityPathFinding& self, const CityLocation& cell)
{
    CityPathFinding::Path cells = neighboursOf(cell);
    std::erase_if(cells, [&](const CityLocation& each) { return !self.isLocationPassable(each, cell); });
    return cells;
}

using Cell = const CityLocation&;
using Unused = std::optional<engine::ScriptValue>; // what scripts may add has no meaning here

// The method is a template argument, so one wrapper serves all three finders. It takes up to three
// more arguments from a script and ignores them.
template <CityPathFinding::Path (CityPathFinding::*Find)(Cell, Cell)>
CityPathFinding::Path find(CityPathFinding& self, Cell start, Cell goal, Unused, Unused, Unused)
{
    return (self.*Find)(start, goal);
}

const auto binding =
    engine::ScriptClass<CityPathFinding>("varnmanual", "varn.CityPathFinding")
        .constructor<>()
        .fn<&CityPathFinding::init>("init")
        .fn<&CityPathFinding::getHeuristic>("getHeuristic")
        .fn<[](CityPathFinding& self, Cell to, Cell from, Unused) { return self.isLocationPassable(to, from); }>("isLocationPassable")
        .fn<&find<&CityPathFinding::findPath>>("findPath")
        .fn<&find<&CityPathFinding::findOnePath>>("findOnePath")
        .fn<&find<&CityPathFinding::findOptimizedPath>>("findOptimizedPath")
        .fn<[](CityPathFinding& self, Cell cell) { return passableAround(self, cell); }>("findGridsAround")
        .fn<[](CityPathFinding&, Cell cell) { return neighboursOf(cell); }>("getCheckLocations");

} // namespace

} // namespace varn

// The grid of a city, and the ways over it.
#include "game/city/map/CityPathFinding.h"
#include "game/city/map/MapData.h"
#include "game/city/map/MapUtils.h"
#include "tests/support/EngineTest.h"

using namespace varn;
using engine::Vec2;
using Path = CityPathFinding::Path;

namespace {

// 20 x 30 cells: ground with a margin of 2, and sea before it.
MapConfig coast()
{
    // The sea is made wider than the grid, 25 columns against 20, and overlaps the ground in rows
    // 10 and 11. The cases below use both.
    MapConfig config;
    config.m_cols = 20;
    config.m_rows = 30;
    config.m_edgeMargin = 2;
    config.m_groundRect = {0, 10, 20, 20};
    config.m_seaRect = {0, 0, 25, 12};
    return config;
}

// A row of text for each y, from 0: '#' is built on, '=' a pad of troops.
CityPathFindingInitData gridOf(const std::vector<std::string>& rows)
{
    // The cells are written column by column, as MapConfig::indexOf counts them: y + x * height.
    // In a grid of 3 x 3 the cell (1, 0) is thus entry 3. The rows must be equally long.
    CityPathFindingInitData grid{static_cast<int32_t>(rows[0].size()), static_cast<int32_t>(rows.size()), {}};
    for (int x = 0; x < grid.width; ++x)
        for (const std::string& row : rows) grid.data.push_back(row[x] == '#' ? 3 : row[x] == '=' ? 4 : 0);
    return grid;
}

} // namespace

TEST(MapTest, CellsLieOnTheScreenAsDiamonds)
{
    const MapConfig config;
    MapUtils utils(config);
    // One step in x leads 40 to the right and 20 down, one in y 40 to the right and 20 up.
    EXPECT_EQ(utils.cellToWorld({0, 0}), Vec2(0, 1160));
    EXPECT_EQ(utils.cellToWorld({1, 0}), Vec2(40, 1140));
    EXPECT_EQ(utils.cellToWorld({0, 1}), Vec2(40, 1180));
    EXPECT_EQ(utils.mapPosToWorldPos(utils.worldPosToMapPos({123, 456})), Vec2(123, 456));
    // Cell (0, 0) is a diamond with its left corner at x = 0 and its right corner at x = 80. One
    // unit before that corner is still inside; one unit past it lies (1, 1).
    EXPECT_EQ(utils.worldToCell({79, 1160}), Vec2(0, 0));
    EXPECT_EQ(utils.worldToCell({81, 1160}), Vec2(1, 1));
    EXPECT_EQ(MapUtils::translateInIso({}, {3, 1}), Vec2(80, -20));
    // The default map has 58 rows, so (57, 57) gives 57 * 58 + 57 = 3363. A row of 58 or -1 is
    // refused with -1 and does not run over into a neighbouring column.
    EXPECT_EQ((std::vector{config.indexOf(57, 57), config.indexOf(1, 0), config.indexOf(58, 0), config.indexOf(0, -1)}),
              (std::vector{3363, 58, -1, -1}));
    // The answers depend on the calls before: four places are given out in turn, and the fifth
    // call begins again with the first.
    for (const Vec2 door : {Vec2(2, 2), Vec2(4, 2), Vec2(2, 4), Vec2(4, 4), Vec2(2, 2)}) EXPECT_EQ(utils.getActorStartPosDef(5), door);
}

TEST(MapTest, APlaceIsFreeWithinItsAreaAndItsMargin)
{
    const MapConfig config = coast();
    MapData map(config);
    map.setGridData({8, 20}, {2, 2}, CityCell::Building | CityCell::Guarded);
    // Of these 6 x 9 cells only column 0 with rows 28 and 29 is on the grid, hence the count of 2
    // below.
    map.setGridData({-5, 28}, {6, 9}, CityCell::Building);
    // With the margin the ground reaches from column 2 to 17 and row 12 to 27, so an area of 2 x 2
    // fits at (16, 26) but not at (17, 26). At (0, 10) the sea lies over the ground, where one may
    // pass but not build. The coast has no port at all.
    const struct {
        Vec2 cell;
        int32_t area;
        bool toBuild, toWalk;
    } cases[] = {
        {{2, 12}, CityArea::Ground, true, true},    {{1, 12}, CityArea::Ground, false, false}, {{16, 26}, CityArea::Ground, true, true},
        {{17, 26}, CityArea::Ground, false, false}, {{7, 19}, CityArea::Ground, false, false}, {{6, 18}, CityArea::Ground, true, true},
        {{0, 8}, CityArea::Sea, true, true},        {{0, 10}, CityArea::Sea, false, true},     {{19, 0}, CityArea::Sea, false, false},
        {{1e30f, 0}, CityArea::Sea, false, false},  {{5, 15}, CityArea::Port, false, false},
    };
    for (const auto& [cell, area, toBuild, toWalk] : cases) {
        EXPECT_EQ(map.isAvailablePos(cell, {2, 2}, area), toBuild) << cell.x << "," << cell.y;
        EXPECT_EQ(map.isPathAvailablePos(cell, {2, 2}, area), toWalk) << cell.x << "," << cell.y;
    }
    EXPECT_EQ(std::ranges::count(map.getRawData(), CityCell::Building), 2) << "only what lies on the grid is written";
    // The guarded cells begin at column 8, row 20 and end at row 21. (7, 22) touches them at a
    // corner, while column 6 is two away.
    EXPECT_TRUE(map.isDefenceTile(7, 22, 1));
    EXPECT_FALSE(map.isDefenceTile(6, 22, 1));

    map.setStartPos({8, 20});
    // The start itself is built on, so the search has to go outwards from it to the first free
    // cell.
    EXPECT_EQ(map.getAvailablePos({1, 1}, CityArea::Ground), Vec2(7, 19));
    map.setGridData({0, 0}, {20, 30}, CityCell::Building);
    EXPECT_EQ(map.getAvailablePos({1, 1}, CityArea::Ground), MapData::kNowhere);
}

TEST(MapTest, WaysGoRoundBuildingsAndOverPads)
{
    CityPathFinding finder;
    EXPECT_EQ(finder.findOnePath({0, 0}, {1, 1}), Path()) << "without a grid";
    finder.init(gridOf({"....", "....", "....", "...."}));
    EXPECT_EQ(finder.findPath({0, 0}, {3, 3}), (Path{{0, 0}, {1, 1}, {2, 2}, {3, 3}}));
    // The optimized path keeps only the ends of a straight stretch; (1, 1) and (2, 1) are left
    // out.
    EXPECT_EQ(finder.findOptimizedPath({0, 1}, {3, 1}), (Path{{0, 1}, {3, 1}}));
    EXPECT_EQ(finder.findOnePath({0, 0}, {4, 0}), Path());

    finder.init(gridOf({".#.", "#..", "..."}));
    // Both cells beside the diagonal step are built on, so the goal is out of reach though it is
    // free itself.
    EXPECT_EQ(finder.findPath({0, 0}, {1, 1}), Path()) << "no corner is cut";

    finder.init(gridOf({"..=...##", "..#...##"}));
    EXPECT_EQ(finder.findPath({0, 0}, {7, 0}), Path());
    // The goal is a building, which findPath refuses. findOnePath opens it for the search and
    // returns the way up to (5, 0), the last free cell before it. The way leads over the pad at
    // (2, 0), since the cell below is built on.
    EXPECT_EQ(finder.findOnePath({0, 0}, {7, 0}), (Path{{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}, {5, 0}}));
    EXPECT_FALSE(finder.isGridPassable(7, 0)) << "the goal was open for that search only";
}

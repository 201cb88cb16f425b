// The battle's grid, the ways over it and the free cells on it. Maps are drawn with x to the right and y downwards:
// '#' a building, 'w' a wall.
#include "game/battle/map/AStarTemplate.h"
#include "game/battle/map/BAPathFinding.h"
#include "game/battle/map/BattleMapManager.h"
#include "game/battle/map/GridTables.h"
#include "game/battle/map/PositionSynchro.h"
#include "tests/support/ModelTest.h"

#include <random>
#include <set>

using namespace varn;
using engine::Vec2;
using Path = BAPathFinding::Path;

namespace varn {
// GoogleTest finds this by the namespace of its argument, so it has to stand in varn; it makes
// failed comparisons print cells as x,y.
static void PrintTo(const BALocation& cell, std::ostream* out) { *out << cell.x << ',' << cell.y; }
}

namespace {

void draw(BAPathFinding& finder, const std::vector<std::string>& rows)
{
    std::vector<uint8_t> cells;
    // Cells are stored column by column, so x is the outer loop and cell x,y has the number x *
    // height + y. All rows must be as long as the first.
    for (size_t x = 0; x < rows[0].size(); ++x)
        for (const std::string& row : rows)
            cells.push_back(row[x] == '#' ? CellBit::Building : row[x] == 'w' ? CellBit::Wall : CellBit::Free);
    finder.init({static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), cells});
}

std::vector<std::string> open(size_t side) { return std::vector(side, std::string(side, '.')); }

// The search as the server runs it: plain containers, and every cost worked out anew.
bool searchPlainly(const BAPathFinding& finder, BALocation start, BALocation goal, Path& path, int& iterations)
{
    struct Node {
        BALocation at;
        Node* parent = nullptr;
        float cost = 0, total = 0;
    };
    // The standard heap keeps its largest element in front, so the comparison is reversed to bring
    // out the smallest total.
    const auto later = [](const Node* a, const Node* b) { return a->total > b->total; };
    const auto estimate = [&](BALocation from) { return finder.getHeuristic(from, goal, BALocation::NILLocation); };
    // The heap and the parent links hold pointers to these nodes. A std::map never moves its
    // elements, so the pointers stay valid while cells are added.
    std::map<std::pair<int, int>, Node> nodes{{{start.x, start.y}, {start, nullptr, 0, estimate(start)}}};
    std::vector<Node*> heap{&nodes.begin()->second};
    for (iterations = 0; !heap.empty();) {
        std::pop_heap(heap.begin(), heap.end(), later);
        Node* node = heap.back();
        heap.pop_back();
        // The search ends when the goal is taken from the heap, not when it is first seen, as a
        // cheaper way to it may still turn up in between.
        if (node->at == goal) {
            for (; node; node = node->parent) path.insert(path.begin(), node->at);
            return true;
        }
        for (const BALocation& at : GridSteps::around(node->at)) {
            if (!finder.isLocationPassable(at, node->at, {})) continue;
            // Counts every passable neighbour that is looked at, including cells already known, so
            // the number is larger than that of the cells visited.
            ++iterations;
            const auto [entry, fresh] = nodes.try_emplace({at.x, at.y});
            if (nodes.size() > 2000) return false;
            // The cell before the node is passed along because a turn costs extra: the same step
            // has a different price depending on where the way came from.
            const float cost = node->cost + finder.getHeuristic(node->at, at, node->parent ? node->parent->at : BALocation::NILLocation);
            // An equal total does not replace the way found first. Together with the order of the
            // neighbours this decides which of several equal ways comes out, so neither may change
            // on one side alone.
            if (!fresh && cost + estimate(at) >= entry->second.total) continue;
            entry->second = {at, node, cost, cost + estimate(at)};
            if (fresh) heap.push_back(&entry->second);
            // A better total can only move a node towards the front, so it is enough to sift it up
            // from its place. A cell that has already left the heap takes the new cost and parent
            // but is not put back.
            if (const auto place = std::ranges::find(heap, &entry->second); place != heap.end())
                std::push_heap(heap.begin(), place + 1, later);
        }
    }
    return false;
}

} // namespace

TEST(PathTest, StepsCostTheirLengthTheirTurnAndTheWallsThatTheyTouch)
{
    BAPathFinding finder;
    draw(finder, {"....", "....", "..w.", "...."});
    const BALocation none = BALocation::NILLocation;
    const struct {
        BALocation a, b, before;
        float cost;
    } cases[] = {
        {{0, 0}, {1, 1}, none, 1.314f},  {{0, 0}, {3, 1}, none, 3.414f},    {{1, 0}, {2, 0}, {0, 0}, 1},
        {{1, 0}, {1, 1}, {0, 0}, 1.2f},  {{1, 0}, {2, 1}, {0, 0}, 1.514f},  {{1, 2}, {2, 2}, {0, 2}, 11},
        {{1, 2}, {2, 1}, none, 11.314f}, {{2, 1}, {3, 2}, {1, 0}, 11.414f},
    };
    for (const auto& [a, b, before, cost] : cases) EXPECT_NEAR(finder.getHeuristic(a, b, before), cost, 1e-5) << a.x << a.y << b.x << b.y;
}

TEST(PathTest, WaysOnSmallMaps)
{
    const struct {
        const char* what;
        std::vector<std::string> map;
        BALocation goal;
        bool throughWalls;
        // The path holds only its ends and the cells where it changes direction; an empty one
        // stands for no way.
        Path turns;
        // In the straight row of five, the start has one neighbour and the next three cells have
        // two each, 1 + 3 * 2 = 7. The goal's own neighbours are not looked at.
        int iterations;
        BAAvoidArea target = {};
        AreaRects areas = {};
    } cases[] = {
        {"there already", {".."}, {0, 0}, false, {{0, 0}}, 0},
        {"next door", {"..", ".."}, {1, 1}, false, {{0, 0}, {1, 1}}, 3},
        {"straight", {"....."}, {4, 0}, false, {{0, 0}, {4, 0}}, 7},
        {"past a building's corner", {"...", "##.", "##."}, {2, 2}, false, {{0, 0}, {1, 0}, {2, 1}, {2, 2}}, 7},
        {"not past a wall's corner", {"...", "ww.", "ww."}, {2, 2}, false, {{0, 0}, {2, 0}, {2, 2}}, 9},
        {"through a wall", {"..w.."}, {4, 0}, true, {{0, 0}, {4, 0}}, 7},
        {"walled off", {"..w.."}, {4, 0}, false, {}, 2},
        {"never through a building", {"..#.."}, {4, 0}, true, {}, 2},
        {"up to a target", {"...##"}, {4, 0}, false, {{0, 0}, {2, 0}}, 7, {3, 0, 2, 1}},
        {"out of the areas", {"....."}, {4, 0}, false, {}, 2, {}, {{0, 0, 2, 1}, {3, 0, 2, 1}}},
        {"off the map", {"....."}, {5, 0}, false, {}, 0, {5, 0, 1, 1}},
    };
    // One finder serves all cases, so anything that it keeps from one map or search to the next
    // shows up as a wrong result.
    BAPathFinding finder;
    for (const auto& way : cases) {
        draw(finder, way.map);
        // The path and the count start with false values, so the failing cases also prove that a
        // search without success clears both.
        Path path{{9, 9}};
        int iterations = -1;
        EXPECT_EQ(finder.findOptimizedPath({0, 0}, way.goal, way.target, way.areas, path, way.throughWalls, iterations), !way.turns.empty())
            << way.what;
        EXPECT_EQ(path, way.turns) << way.what;
        EXPECT_EQ(iterations, way.iterations) << way.what;
    }
    // The same map as in "up to a target". The building at 3,0 could be reached there only because
    // the target covered it.
    draw(finder, {"...##"});
    Path path;
    int iterations = 0;
    EXPECT_FALSE(finder.findPath({0, 0}, {3, 0}, {}, path, true, iterations)) << "the last target is forgotten";
}

TEST(PathTest, FindsTheServersWayAmongEqualOnesAndGivesUpWithIt)
{
    // The seed is fixed and the generator's numbers are laid down by the standard. They are
    // reduced with % because the library's distributions may give other maps on other platforms.
    std::mt19937 chance(3);
    BAPathFinding finder;
    int found = 0, exhausted = 0;
    for (int round = 0; round < 60; ++round) {
        // A map of 24 by 24 has 576 cells and cannot reach the limit of 2000. Every tenth round
        // has 110 by 110 = 12100, where the search can give up.
        std::vector<std::string> map = open(round % 10 ? 24 : 110);
        const auto any = [&] { return static_cast<int>(chance() % map.size()); };
        for (std::string& row : map)
            for (char& cell : row) cell = "#ww......."[chance() % 10];
        // Braces evaluate their values from left to right, so x is drawn before y with every
        // compiler.
        const BALocation start{any(), any()}, goal{any(), any()};
        map[static_cast<size_t>(goal.y)][static_cast<size_t>(goal.x)] = '.';
        draw(finder, map);

        Path path, expected;
        int iterations = 0, expectedIterations = 0;
        const bool result = finder.findPath(start, goal, {}, path, round % 4 < 2, iterations);
        // The plain search gets no wall flag; it asks the same finder which cells are passable. It
        // therefore has to run after findPath and before the next search or map.
        ASSERT_EQ(result, searchPlainly(finder, start, goal, expected, expectedIterations)) << round;
        ASSERT_EQ(path, expected) << round;
        ASSERT_EQ(iterations, expectedIterations) << round;
        found += result;
        exhausted += !result && iterations > 2000;
    }
    // Guards the test itself: if the random maps hardly ever had a way, or never a long failing
    // search, the comparisons above would prove little.
    EXPECT_GT(found, 40);
    EXPECT_GT(exhausted, 0);
}

TEST(AreaRectTest, ACellIsDrawnBackIntoTheAreas)
{
    const struct {
        BALocation from, to;
        AreaRects areas;
        // Without areas the goal is kept. Otherwise it moves back along the line to the last cell
        // inside: from 3,9 towards 0,0 row 5 is reached after 4 of 9 steps, where x is 3 - 4 / 3 =
        // 1.67 and rounds to 2.
        bool found;
        BALocation cell;
    } cases[] = {
        {{0, 0}, {9, 4}, {}, true, {9, 4}},
        {{2, 0}, {2, 9}, {{0, 0, 5, 5}}, true, {2, 4}},
        {{0, 0}, {8, 2}, {{0, 0, 7, 7}}, true, {6, 1}}, // two steps back are half a row, which rounds away from 0
        {{3, 9}, {0, 0}, {{0, 5, 9, 9}}, true, {2, 5}},
        {{0, 0}, {3, 3}, {{7, 7, 1, 1}}, false, {0, 0}},
    };
    for (const auto& [from, to, areas, found, expected] : cases) {
        BALocation cell;
        EXPECT_EQ(AreaRect::CorrectingGridPosByAreaRect(from.x, from.y, to.x, to.y, areas, cell.x, cell.y), found);
        EXPECT_EQ(cell, expected);
    }
}

TEST(GridTablesTest, BreachesJoinRegions)
{
    AreaConnectedInfo areas(2);
    areas.cellAreas = {16, 32};
    areas.connectAreas(4, 8);
    areas.connectAreas(8, 16);
    // Areas are single bits and a joined region is their sum. The second breach shares the 8 with
    // the first, so there is one region, 4 + 8 + 16 = 28, and not two.
    EXPECT_EQ(areas.mergedAreas, std::vector{28});
    EXPECT_EQ(areas.getAreaOfGrid(0), 28);
    EXPECT_EQ(areas.getAreaOfGrid(1), 32);
    // 5 shares the bit 4 with the region but is not one of the joined areas, so it comes back
    // unchanged.
    EXPECT_EQ(areas.getAreaOfSubArea(5), 5);
}

TEST(PositionSynchroTest, FollowsItsPathAtTheSpeedOfEachStretch)
{
    PositionSynchro unit(10);
    unit.addMove(std::vector<Vec2>{{0, 0}, {3, 0}, {3, 30}});
    unit.process(0.5f);
    // Half a second at speed 10 is 5 long: 3 to the corner and the remaining 2 along the next
    // stretch. What is left of a step must not be lost at a corner.
    EXPECT_NEAR(unit.getRealPosition().distance({3, 2}), 0, 1e-5);
    unit.process(1);
    unit.setSpeed(2);
    unit.process(1);
    // The new speed counts only from here on: 2 + 10 at the old speed, then 2 more, gives 14.
    EXPECT_NEAR(unit.getRealPosition().distance({3, 14}), 0, 1e-5);
    unit.process(100);
    EXPECT_EQ(unit.getRealPosition(), Vec2(3, 30));
    EXPECT_EQ(unit.state(), PositionSynchro::State::Stopped);

    // A path of one point has no length, yet the unit counts as moving until the next step puts it
    // there and stops it.
    unit.addMove(std::vector<Vec2>{{7, 7}});
    EXPECT_EQ(unit.state(), PositionSynchro::State::Moving);
    unit.process(0.1f);
    EXPECT_EQ(unit.getRealPosition(), Vec2(7, 7));
    EXPECT_EQ(unit.state(), PositionSynchro::State::Stopped);
}

class MapTest : public test::ModelTest {
protected:
    void SetUp() override
    {
        ModelTest::SetUp();
        tables(R"(ConfNpcMap = { { sn = 2, battleMapSn = 2, groundWide = 10, groundHigh = 8, offsetx = 100, offsety = 500,
                                   groundArea = "0,0,10,6", beachArea = "0,5,10,2", shipArea = "1,2,3" } })");
        ASSERT_TRUE(map.init(2));
        // The finder is given an open map of the same 10 by 8 cells as the table's row, so that a
        // cell means the same to both.
        draw(finder, std::vector<std::string>(8, std::string(10, '.')));
    }

    BattleMapManager map;
    BAPathFinding finder;
};

TEST_F(MapTest, CellsGridSpaceAndPixels)
{
    EXPECT_EQ(map.getIndexOfXY(3, 2), 26);
    EXPECT_EQ(map.getMapPosOfGrid(2, 0), Vec2(220, 460));
    int x = 0, y = 0;
    map.getIndexOfMapPos({220, 460}, x, y);
    EXPECT_EQ(BALocation(x, y), BALocation(2, 0));
    // A cell is 80 wide, so 90 lies in row 1. The flag pulls the -1 left of the map back to 0;
    // without it the caller gets the cell outside.
    EXPECT_EQ(map.getGridOfGridPos(-0.5f, 90, true), Vec2(0, 1));
    EXPECT_EQ(map.getGridOfGridPos(-0.5f, 90, false), Vec2(-1, 1));
    EXPECT_NEAR(map.getGridPosForPlace(1, 1, 1, 4).distance({93.6f, 147.2f}), 0, 1e-4);
    EXPECT_EQ(map.getGridPosForPlace(1, 1, 2, 4), Vec2(120, 120));

    // 10 columns end at 800, which itself still passes. Beyond it a point is set to 799, inside
    // the last column, and not to the edge.
    Vec2 edge{800, 0}, beyond{800.5f, -1};
    EXPECT_FALSE(map.revisePixPos(edge));
    EXPECT_TRUE(map.revisePixPos(beyond));
    EXPECT_EQ(beyond, Vec2(799, 0));

    // The row is rounded: 4.5 becomes 5, where the ground's last row and the beach's first
    // overlap, while 4.4 stays on 4.
    EXPECT_EQ(map.getCastAreaValue(2, 4.5f), AreaBit::Ground | AreaBit::Beach);
    EXPECT_EQ(map.getCastAreaValue(2, 4.4f), AreaBit::Ground) << "three numbers are no area";
    EXPECT_FALSE(map.init(9));
    // A failed init also drops the map loaded before, so not even 0,0 is valid.
    EXPECT_FALSE(map.isGridValid(0, 0));
}

TEST_F(MapTest, LinesAndRays)
{
    using Cells = BattleMapManager::Cells;
    Cells cells;
    map.getLineSegmentPointsGrid({0, 0}, {3, 1}, 9, cells);
    EXPECT_EQ(cells, (Cells{{0, 0}, {1, 0}, {2, 0}}));
    map.getLineSegmentPoints({200, 360}, {0, 0}, 200, cells);
    // The length is in pixels here: 200 are 2.5 cells, which leads from 2.5,4.5 to about 1.3,2.3,
    // the cell 1,2.
    EXPECT_EQ(cells, (Cells{{2, 4}, {1, 3}, {1, 2}}));
    map.getLineRayPointsGrid({0, 0}, {2, 0}, 3, cells);
    EXPECT_EQ(cells, (Cells{{2, 0}, {3, 0}, {4, 0}}));
    map.getLineRayPointsGrid({4, 4}, {6, 6}, 9, cells);
    // A ray begins at its second cell, not its first, and ends at the border: row 7 is the last,
    // although 9 cells were asked for.
    EXPECT_EQ(cells, (Cells{{6, 6}, {7, 7}}));
    map.getLineRayPointsGrid({0, 0}, {10, 0}, 3, cells);
    EXPECT_EQ(cells.size(), 2u) << "an end outside leaves the list alone";
}

TEST_F(MapTest, RingsAroundADrop)
{
    using Queue = BAPathFinding::CellQueue;
    Queue queue;
    finder.findGridsAround({4, 3}, 2, AreaBit::Ground, queue, 1, 1);
    // The order is compared as well: down the left side, along the bottom, up the right and back
    // along the top.
    EXPECT_EQ(queue, (Queue{{3, 2}, {3, 3}, {4, 4}, {5, 4}, {5, 3}, {5, 2}, {4, 2}}));
    queue.clear();
    finder.findGridsAround({4, 3}, 1, AreaBit::Beach, queue, 2, 2);
    // Neighbours lie one footprint apart. With 2 by 2 cells the ring around 4,3 reaches row 5,
    // where the beach begins.
    EXPECT_EQ(queue, (Queue{{4, 5}, {6, 5}}));
    queue.clear();
    finder.findGridsAround({4, 3}, 2, AreaBit::Sea, queue, 1, 1);
    // This map has no sea area, so no cell fits and the drop's own cell is given instead.
    EXPECT_EQ(queue, (Queue{{4, 3}, {4, 3}}));
}

TEST_F(MapTest, RandomCellsForSummoning)
{
    draw(finder, {"....", ".##.", ".#..", "...."});
    BAPathFinding::Cells cells;
    // The cells are drawn at random and may repeat, so they are compared as a set, which is built
    // anew from the list at each call.
    const auto distinct = [&cells] {
        std::set<std::pair<int, int>> seen;
        for (const BALocation& cell : cells) seen.emplace(cell.x, cell.y);
        return seen;
    };
    using Seen = decltype(distinct());
    // Of the four cells only 2,2 is free, and three were asked for. That is still a success.
    EXPECT_TRUE(finder.rdmPositions({1, 1}, {2, 2}, 0, 3, cells, false));
    EXPECT_EQ(distinct(), (Seen{{2, 2}}));
    cells.clear();
    EXPECT_FALSE(finder.rdmPositions({1, 1}, {1, 1}, 0, 3, cells, false));

    EXPECT_TRUE(finder.rdmPositions(cells, {1, 1}, {1, 1}, 0, 1, {1, 1}, false, 0, 6));
    // Two of the eight neighbours are buildings. Six are asked for and all six free ones must
    // come, so none may be drawn twice while another is left.
    EXPECT_EQ(distinct(), (Seen{{0, 0}, {0, 1}, {0, 2}, {1, 0}, {2, 0}, {2, 2}}));
    EXPECT_TRUE(finder.rdmPositions(cells, {1, 1}, {1, 1}, 1, 1, {1, 1}, true, 0, 2)) << "no ring: its own cell";
    EXPECT_EQ(cells, (BAPathFinding::Cells{{1, 1}, {1, 1}}));
    EXPECT_TRUE(finder.rdmPositions(cells, {1, 1}, {1, 1}, 1, 1, {1, 1}, true, 1, 3)) << "gathered around it";
    EXPECT_EQ(cells, (BAPathFinding::Cells{{0, 0}, {0, 1}, {1, 2}}));
    EXPECT_FALSE(finder.rdmPositions(cells, {1, 1}, {1, 1}, 2, 1, {1, 1}, true, 0, 2));
}

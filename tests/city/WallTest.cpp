// Walls join, and a row of them is handled as one.
#include "game/city/wall/WallGroupUnit.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "server/Reply.h"
#include "tests/support/CityTest.h"

using namespace varn;

namespace {

// Checks how walls pick their shape from their neighbours and how a row of them is selected,
// dragged, turned and given back as one unit. The tests move units in the city and then compare
// the result with the messages that the local server received. A unit on a taken place isn't laid
// down: letting go returns it to where it last lay, and it is laid by itself if the obstacle goes
// first. Later tests let the server interfere by refusing a move, or by changing and removing
// walls while a row is held.
constexpr int kBush = 261005;

// In the city's cells: a row from 10,40 to 17,40 with a branch from 14,41 to 14,43; four alone from 10,50; a corner at 30,60;
// a bush at 37,56.
test::Base walled()
{
    // These are the server's cells, whose y is 24 less than the city's: the row starting at 10,16
    // here is found at 10,40 in the tests.
    test::Base base;
    base.add(1, 5, 20, 24).walls(10, 16, 1, 0, 8).walls(14, 17, 0, 1, 3).walls(10, 26, 1, 0, 4);
    base.walls(29, 36, 1, 0, 2).add(8, 1, 30, 37).add(9, 1, 11, 28).addRow(kBush, 37, 32);
    return base;
}

} // namespace

class WallTest : public test::CityTest {
protected:
    WallTest() : CityTest(walled()) {}
    static WallUnit* wallAt(int x, int y) { return unitById<WallUnit>(city().getWallUseId(x, y)); }
    // The wall gathers its row into a group, and touching the group makes it the selected unit
    // that the drags then move.
    static WallGroupUnit* selectRow(int x, int y)
    {
        WallGroupUnit* row = wallAt(x, y)->selectWalls();
        city().touchUnit(row);
        return row;
    }
    static std::string spanOf(const WallGroupUnit* row)
    {
        const Vec2 first = row->getWalls().front()->getGridPos(), last = row->getWalls().back()->getGridPos();
        return engine::format("%g,%g-%g,%g", first.x, first.y, last.x, last.y);
    }
};

TEST_F(WallTest, ShapesAndRowsFollowTheNeighbours)
{
    // In these cases 5 is a wall with neighbours on both sides along x, 7 one with both along y,
    // and 2 the wall at 14,40 where the branch starts. A row taken at 12,40 stops at 13,40 before
    // that junction and reports more; taken at 13,40 it runs through to 17,40.
    const struct {
        int x, y, shape;
        const char* row;
        bool more;
    } cases[] = {
        {10, 40, 3, "10,40-13,40", true},  {12, 40, 5, "10,40-13,40", true},  {13, 40, 5, "10,40-17,40", false},
        {14, 40, 2, "10,40-17,40", false}, {17, 40, 4, "15,40-17,40", true},  {14, 42, 7, "14,41-14,43", true},
        {14, 43, 3, "14,41-14,43", true},  {30, 60, 1, "30,60-30,61", false},
    };
    for (const auto& [x, y, shape, span, more] : cases) {
        SCOPED_TRACE(engine::format("%d,%d", x, y));
        EXPECT_EQ(wallAt(x, y)->getWallType(), shape);
        const WallGroupUnit* row = selectRow(x, y);
        EXPECT_EQ(spanOf(row), span);
        EXPECT_EQ(row->hasMoreNeibour(), more);
        // Letting go dissolves the selection, and the shape must be the same as before it.
        city().touchUnit(nullptr);
        EXPECT_EQ(wallAt(x, y)->getWallType(), shape);
    }
    // Asking a row that has more neighbours to select again widens it to the whole line.
    WallGroupUnit* whole = selectRow(10, 40)->selectWalls();
    city().touchUnit(whole);
    EXPECT_EQ(spanOf(whole), "10,40-17,40");
    city().touchUnit(nullptr);

    select(wallAt(14, 41));
    // Taking away the start of the branch turns the junction at 14,40 into a plain 5. The wall at
    // 10,40 gains a neighbour at 9,40 and becomes 5 too.
    dragTo(wallAt(14, 41), {9, 40});
    EXPECT_EQ((std::vector{wallAt(14, 40)->getWallType(), wallAt(10, 40)->getWallType()}), (std::vector{5, 5}));
    // The building at 20,48 is in the way, so the wall returns to 9,40, its last good place, and
    // not to 14,41.
    dragTo(wallAt(9, 40), {20, 48});
    tapGround();
    EXPECT_EQ(wallAt(10, 40)->getWallType(), 5) << "it is back from a taken place";
    expectServerAgrees();
}

TEST_F(WallTest, ARowIsDraggedAndTurnedAndReportedOnce)
{
    WallGroupUnit* row = selectRow(11, 50);
    // The row turns about its second wall: 10,50 to 13,50 would become 11,49 to 11,52, and the
    // tower stands at 11,52.
    row->rotate();
    EXPECT_FALSE(row->isLayDown()) << "the tower is in the way";
    lookAt(row);
    picture("city-row-taken");
    tapGround();
    sync();
    // A row that goes back to where it started is no news for the server.
    EXPECT_TRUE(received<msg::CSMoveBuildings>().empty());
    EXPECT_TRUE(wallAt(10, 50) && wallAt(13, 50) && isInOrder());

    row = selectRow(11, 50);
    dragTo(row, {36, 44});
    row->rotate();
    EXPECT_EQ(spanOf(row), "37,43-37,46");
    row->rotate();
    EXPECT_EQ(spanOf(row), "36,44-39,44");
    row->rotate();
    // The row was last laid upright from 37,43 to 37,46, so it returns there from the taken place.
    // All the turns and drags end in one message with the four walls.
    dragTo(row, {20, 48});
    tapGround();
    sync();
    ASSERT_EQ(received<msg::CSMoveBuildings>().size(), 1u) << "it has come back to where it was last laid, which is news";
    EXPECT_EQ(last<msg::CSMoveBuildings>().buildings_size(), 4);
    EXPECT_TRUE(received<msg::CSMoveBuilding>().empty());
    EXPECT_EQ(wallAt(37, 44)->getWallType(), 7);
    expectServerAgrees();
}

TEST_F(WallTest, WhatWaitsForARockToGoStandsThereThen)
{
    WallGroupUnit* row = selectRow(11, 50);
    dragTo(row, {36, 54});
    // Turned, the row would cover 37,53 to 37,56, and the bush stands on the last of these cells.
    row->rotate();
    EXPECT_FALSE(row->isLayDown());
    BuildingCSHelper::CSRemoveBuilding(city().getBuildingByConfId(kBush)->getUUID(), 0);
    ASSERT_TRUE(waitFor([] { return !city().getBuildingByConfId(kBush); }));
    // Nobody touches the row here: the removal of the bush alone lays it down and hides the grid.
    EXPECT_TRUE(row->isLayDown());
    EXPECT_FALSE(city().getMapLayer(MapLayer::Grid)->isVisible());
    tapGround();
    EXPECT_TRUE(wallAt(37, 53) && wallAt(37, 56));

    // The same with a single building and a bush that comes and goes by the server's messages;
    // 20,30 there is 20,54 in the city.
    say<msg::SCCommonBuilding>("building { id: 900 confId: 261005 type: 26 sub: 1 x: 20 y: 30 status: 0 }");
    BuildingUnit* tower = unitOf(BuildingType::GunTower);
    select(tower);
    dragTo(tower, {20, 54});
    EXPECT_FALSE(tower->isLayDown());
    say<msg::SCRemoveBuilding>("ids: 900");
    EXPECT_TRUE(tower->isLayDown());
    expectServerAgrees();
    EXPECT_EQ(unitOf(BuildingType::GunTower)->getGridPos(), Vec2(20, 54));
}

TEST_F(WallTest, ARowGivesWayToTheServer)
{
    // The server knows of a rock that the city doesn't.
    auto& kept = *server.world().players.find(human().id())->mutable_buildings();
    msg::DCommonBuilding& rock = *kept.Add()->mutable_common();
    rock = kept.at(0).common();
    rock.set_id(999);
    rock.set_x(36);
    rock.set_y(20);
    // The city sees free ground and sends the move, but the server's rock at 36,20 lies under the
    // first wall. The refusal brings all four back.
    dragTo(selectRow(11, 50), {36, 44});
    tapGround();
    sync();
    EXPECT_EQ(last<msg::CSMoveBuildings>().buildings_size(), 4);
    EXPECT_TRUE(wallAt(10, 50) && wallAt(13, 50) && isInOrder()) << "refused";
    // The rock must go again, or the drag to the same place below would meet it.
    kept.RemoveLast();

    const int64_t second = wallAt(11, 50)->getUUID();
    WallGroupUnit* row = selectRow(11, 50);
    // The last argument keeps the finger down, so the messages that follow arrive while the row is
    // in the hand.
    dragTo(row, {36, 44}, true);
    say<msg::SCCommonBuilding>(engine::format("building { id: %d confId: 81002 type: 8 sub: 1 x: 11 y: 26 status: 0 }", second));
    run("city = varn.MainCityModel:Instance():getCity() city:getBuildingUnitByID(-2):updateData(city:getBuildingByType(9):getData())");
    EXPECT_TRUE(selected() == row && spanOf(row) == "36,44-39,44") << "neither an upgrade nor a script takes it out of the hand";
    say<msg::SCRemoveBuilding>(engine::format("ids: %d", second));
    lift();
    EXPECT_FALSE(selected());
    // The wall at 11,50 was removed in mid-drag. The others are home again with a gap: 10,50
    // stands alone and 12,50 has only 13,50 beside it.
    EXPECT_EQ((std::vector{wallAt(10, 50)->getNeibourCount(), wallAt(12, 50)->getNeibourCount()}), (std::vector{0, 1}));
    EXPECT_TRUE(isInOrder());

    // A second wall arrives on 10,26, the cell of the wall at 10,50. The city answers by naming
    // both; the ids of a row run on, so the first wall's is one below the second's.
    say<msg::SCCommonBuilding>("building { id: 900 confId: 81001 type: 8 sub: 1 x: 10 y: 26 status: 0 }");
    sync();
    EXPECT_EQ(last<msg::CSBuildingOverlap>().overlay().ShortDebugString(), engine::format("id: %d anotherId: 900", second - 1));

    // Logging in again while a row is selected must leave no trace of the group in the city.
    selectRow(14, 42);
    logInAgain();
    EXPECT_TRUE(isInOrder());
}

// A battle from its beginning to its result: the clock, the end rules, what the game server is told.
#include "tests/battle/BattleTest.h"

using namespace varn;
using namespace test;

namespace {

using ServerLife = BattleTest;

TEST_F(ServerLife, ThreeSoldiersRazeABase)
{
    building("hq", Headquarters, 28, 28);
    building("tower", Tower, 33, 28);
    building("wall", Wall, 24, 29);
    troop("t", Soldier, 3);
    ASSERT_TRUE(begin());
    drop("t", 20, 29);
    ASSERT_TRUE(until([&] { return field.ended(); }));
    EXPECT_EQ(said<msg::SCBattleRealTimeData>().back().stars(), 3);
    EXPECT_EQ(said<msg::SCBattleRealTimeData>().back().percent(), 100);
    EXPECT_LT(battle.getTime(), 60);
}

} // namespace

// Every kind of battle by touches alone: from the city through the war room to the result, and home again.
#include "game/battleview/hud/BattleTroopItem.h"
#include "game/battleview/screen/BattleCasting.h"
#include "game/model/PlayerModel.h"
#include "tests/battleview/BattleViewTest.h"

using namespace varn;

namespace {

struct Way {
    const char* row; // of the missions
    const char* button;
    int screen;
    int x, y; // where the troops are dropped
    // These words name what the result screen must show for this mission; "Battle at sea" says
    // nothing of winning.
    const char* result;
};

class Journey : public test::BattleViewTest, public testing::WithParamInterface<Way> {
protected:
    // One sum over three stores, so the test need not know which of them a mission pays into: it
    // compares the sum from before the battle with the one after it.
    static int64_t riches()
    {
        const msg::DHuman& human = PlayerModel::Instance()->getHuman();
        return human.gold() + human.oil() + human.steel();
    }
    // Taps the same cell as long as the battle still offers a troop to add. Twelve taps are the
    // limit, so a cell that takes no troops ends in the failed expectation below instead of an
    // endless loop.
    void dropAllThatIsOffered(int x, int y)
    {
        for (int tries = 0; tries < 12 && live()->casting().operation().kind() == EBattleOperation::AddTroop; ++tries) tapCell(x, y);
        EXPECT_NE(live()->casting().operation().kind(), EBattleOperation::AddTroop) << screen();
    }
};

TEST_P(Journey, LeadsFromTheCityToTheResultAndBack)
{
    const Way& way = GetParam();
    ASSERT_TRUE(sees("War room"));
    runFor(3);
    const int64_t before = riches();
    tapNear("btn_chat", "War room");
    tapNear("btn_1", "Break one enemy base*");
    CalculateUtil::RandomInt(0, 1, 1);
    tapNear(way.button, way.row);
    awaitTouches();
    ASSERT_EQ(live()->getModuleType(), way.screen);
    EXPECT_FALSE(module(ModuleId::MainCity)->isVisible());
    runFor(2);
    dropAllThatIsOffered(way.x, way.y);

    // Looks halfway between the drop and row 28: for mission_1 that is (31 + 28) / 2 = 29 in whole
    // numbers, for harbour (6 + 28) / 2 = 17.
    lookAt(way.x, (way.y + 28) / 2, 0.55f);
    for (int picture = 1; picture <= 4 && battle().inBattle(); ++picture) {
        // The waits grow with the picture, 2, 5, 8 and 11 seconds, so four pictures span 26
        // seconds; a battle that ends sooner gives fewer.
        runFor(3 * picture - 1);
        snapshot(engine::format("journey_%s_%d", way.row, picture));
    }
    // At sea the first drop is followed by a landing: the test waits until the beach is no longer
    // locked, then chooses the first beach troop and drops at a second cell.
    if (way.screen == ModuleId::SeaBattle) {
        ASSERT_TRUE(until([] { return !field()->isLockBeach(); }));
        runFor(1);
        tap(find("btn_1", all<BattleBeachTroopItem>().at(0)));
        dropAllThatIsOffered(12, 25);
    }
    ASSERT_TRUE(stepUntil([] { return module(ModuleId::BattleResult); }, 200, 0.2));
    EXPECT_TRUE(sees(way.result));
    runFor(12);
    snapshot(engine::format("journey_%s_result", way.row));
    tap(find("Return", module(ModuleId::BattleResult)));

    ASSERT_TRUE(sees("War room"));
    EXPECT_EQ(battle().getState(), BattleState::Idle);
    EXPECT_TRUE(module(ModuleId::MainCity)->isVisible());
    EXPECT_GT(riches(), before);
    runFor(2);
    snapshot(engine::format("journey_%s_home", way.row));
    EXPECT_TRUE(sees("Border post")) << "she chose this battle from the list";
}

INSTANTIATE_TEST_SUITE_P(Missions, Journey,
                         testing::Values(Way{"mission_1", "Attack", ModuleId::Battle, 9, 31, "Victory"},
                                         Way{"waves", "Defend", ModuleId::NpcBattle, 28, 16, "The base holds"},
                                         Way{"boss", "Attack", ModuleId::BossBattle, 29, 18, "Boss battle over"},
                                         Way{"harbour", "Attack", ModuleId::SeaBattle, 28, 6, "Battle at sea"}),
                         [](const auto& way) { return way.param.row; });

} // namespace

// Each press of the back key takes one step back, from wherever the player is; in the bare city it asks whether to leave the game.
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/screen/BattleCasting.h"
#include "game/battleview/screen/BattleModule.h"
#include "game/core/config/LangManager.h"
#include "game/ui/dialogs/TipsPanelAskModule.h"
#include "tests/support/MapVisitor.h"

using namespace varn;

namespace {

// Opens one thing after another in the city, on the map and in battle, and presses the back key
// after each. A press has to close just the uppermost thing, leave what lies below it, and not
// bring up the question whether to leave. That question may come only in the bare city. The player
// starts with the base built here, whose soldiers are needed for the attack.
test::Base armedBase()
{
    test::Base base;
    base.add(1, 3, 26, 17).add(19, 3, 20, 17).add(31, 3, 20, 25);
    base.add(2, 5, 30, 25, "place: 1" + test::Base::soldiers(1003, 16));
    return base;
}

class BackKeyTest : public test::MapVisitor {
protected:
    BackKeyTest() : MapVisitor(armedBase()) {}

    void back()
    {
        // The wait lets closing and opening screens finish before anything is looked for.
        press(engine::Key::Back);
        visitor.wait(0.6);
    }
    static bool asksToLeave() { return find(LangManager::Instance()->getStr("confirm_quit")); }
    // Gone with one press, and nothing else with it.
    void expectBackFrom(const std::string& what, const std::string& remains)
    {
        // A failed assertion leaves only this helper, and the test goes on with its next step.
        ASSERT_TRUE(sees(what)) << what;
        back();
        EXPECT_FALSE(find(what)) << what;
        // Finding what lay beneath shows that the press did not close two things at once.
        EXPECT_TRUE(sees(remains)) << "after " << what;
        EXPECT_FALSE(asksToLeave()) << "after " << what;
    }
};

} // namespace

TEST_F(BackKeyTest, InTheCity)
{
    ModuleManager& modules = *ModuleManager::Instance();
    modules.showModule(ModuleId::Bag);
    modules.showTipAskModule("", "Really?", "", "", "", nullptr, nullptr);
    modules.showNotice("A notice", {});
    // The notice was shown last, yet the press has to go to the question.
    expectBackFrom("Really?", "Bag");
    back();
    EXPECT_FALSE(module(ModuleId::Bag));
    // Back counts as "no" here: onNo opens a module, and the next line looks for its "Bag".
    run("require('dialogs').ask { text = 'By a script?', onNo = function() varn.ModuleManager:Instance():showModule(113) end }");
    expectBackFrom("By a script?", "Bag");
    back();

    tap("Build");
    ASSERT_TRUE(sees("Gold mine"));
    // Other entries can have a btn_info too, so it is looked for only beside the Gold mine.
    tap(find("btn_info", find("Gold mine")->parent()));
    expectBackFrom("node_desc", "Economy");
    expectBackFrom("Economy", "Build");
    ASSERT_TRUE(order(BuildingType::Wall));
    back();
    // One press drops both the building not yet placed and the selection.
    EXPECT_FALSE(pending() || selected());
    select(unitOf(BuildingType::Headquarters));
    back();
    EXPECT_FALSE(selected() || asksToLeave());

    // With nothing left open, the first press asks, the second takes the question away, and the
    // third asks again.
    for (const bool asked : {true, false, true}) {
        back();
        EXPECT_EQ(asksToLeave(), asked);
    }
}

TEST_F(BackKeyTest, OnTheMapAndInBattles)
{
    constexpr int32_t kGarrison = 1001001;
    goOut();
    tapPlace(kGarrison);
    expectBackFrom("btn_spy", "btn_home");
    tap("btn_report");
    expectBackFrom("btn_tab_1", "btn_home");
    tap("btn_chat");
    expectBackFrom("btn_send", "btn_home");

    tapPlace(kGarrison);
    tap("btn_spy");
    // Waits until the Wait module is gone too, so that the next press meets the scouting screen.
    ASSERT_TRUE(waitFor([] { return module(ModuleId::ScoutUi) && !module(ModuleId::Wait); })) << screen();
    ModuleManager::Instance()->showModule(ModuleId::PowerUp);
    back();
    EXPECT_FALSE(module(ModuleId::PowerUp));
    EXPECT_TRUE(module(ModuleId::ScoutUi));
    back();
    awaitMap();

    tapPlace(kGarrison);
    tap("btn_attack");
    ASSERT_TRUE(sees("Retreat"));
    const auto* battle = dynamic_cast<BattleModule*>(module(ModuleId::Battle));
    ASSERT_TRUE(waitFor([battle] { return battle->isTouchOn(); }));
    // A troop is already chosen when the battle opens, so the first press only drops that choice
    // and the battle goes on.
    ASSERT_EQ(battle->casting().operation().kind(), EBattleOperation::AddTroop);
    back();
    EXPECT_EQ(battle->casting().operation().kind(), EBattleOperation::None);
    EXPECT_TRUE(find("Retreat"));
    back();
    EXPECT_TRUE(find("Confirm"));
    // Unlike the other questions, this one is not just closed by the press: the battle's result
    // has to follow.
    back();
    ASSERT_TRUE(waitFor([] { return module(ModuleId::BattleResult); }));
    visitor.wait(3);
    back();
    awaitMap();

    tap("btn_report");
    tap("btn_tab_1");
    tap("btn_view");
    visitor.wait(1);
    tap("btn_replay");
    ASSERT_TRUE(waitFor([] { return module(ModuleId::BattleReport); })) << screen();
    visitor.wait(1);
    // Leaving a replay leads straight to the map, without asking for a retreat.
    back();
    awaitMap();
    EXPECT_FALSE(asksToLeave());
    back();
    back();
    ASSERT_TRUE(sees("Build"));
}

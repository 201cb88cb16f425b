// Research by touches, and what the server then holds and sends into battle.
#include "game/city/panels/tech/TechRules.h"
#include "game/config/ConfTech.h"
#include "game/model/CurrencyModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "server/Research.h"
#include "server/battle/BattleInput.h"
#include "tests/support/CityTest.h"

namespace varn {

namespace {

test::Base researcher()
{
    test::Base base;
    base.human += " zhanji: 3000000000";
    base.more = "items { itemId: 1 sn: 40001 num: 4 type: 2 position: 0 } items { itemId: 2 sn: 40002 num: 5 type: 2 position: 1 }";
    base.add(1, 8, 26, 17).add(5, 3, 20, 17).add(31, 2, 20, 24).add(32, 3, 26, 24).add(27, 3, 32, 24);
    base.add(2, 5, 34, 10, "place: 1" + test::Base::soldiers(1002, 2));
    return base;
}

class ResearchTest : public test::CityTest {
protected:
    ResearchTest() : CityTest(researcher()) {}
    server::saved::Player& kept() { return *server.world().players.find(7700); }
    void openResearch()
    {
        select(unitOf(BuildingType::Research));
        step(2, 0.5);
        tap("btn_tech");
        ASSERT_TRUE(sees("Golden line"));
    }
    // The first soldier that he would attack with.
    msg::DBattleActor fighter()
    {
        msg::SCBattleInfo battle;
        server::addAttacker(server.world(), battle, kept());
        return battle.atksoldiers(0).soldiers(0);
    }
};

TEST_F(ResearchTest, BothLinesWorkAndDiamondsNeedNone)
{
    openResearch();
    picture("screen");
    tap("Rifleman");
    picture("soldier");
    tap("btn_no");
    sync();
    EXPECT_EQ(kept().lines(0).techid(), 1001);
    EXPECT_EQ(human().gold(), 8500);

    openResearch();
    tap("btn_cashLine");
    tap("btn_yes");
    ASSERT_TRUE(sees("Idle"));
    EXPECT_EQ(human().diamond(), 4900);
    tap("Skills");
    tap("Bombing");
    picture("skill");
    tap("btn_no");
    sync();
    ASSERT_EQ(kept().lines_size(), 2);
    EXPECT_EQ(kept().lines(1).techid(), 20101);

    openResearch();
    tap("Skills");
    picture("running");
    tap("Army");
    tap("Gunner");
    const int64_t price = CurrencyModel::Instance()->completeTechDiamond(rowOf<ConfTech>(1002));
    tap("btn_yes");
    ASSERT_TRUE(sees("Spend * diamonds to raise Gunner now?"));
    tap(find("btn_yes", module(ModuleId::TradeDialog)));
    sync();
    EXPECT_EQ(human().diamond(), 4900 - price);
    EXPECT_EQ(fighter().sn(), 1102);

    ASSERT_TRUE(waitFor([&] { return step(1, 4), kept().lines(1).techid() == 0; }, 200));
    logInAgain();
    EXPECT_EQ(std::ranges::count(model().getResearchData()->techIds, 20102), 1);
    ModuleManager::Instance()->showTechUpgradeModule(1102);
    EXPECT_TRUE(sees("Locked"));
    picture("locked");
    BuildingCSHelper::CSCompleteUpgradeTech(1102, 0);
    EXPECT_TRUE(sees("A building's level is too low for this."));
}

TEST_F(ResearchTest, StarsActivationAndMilitaryTechnologiesAreKeptAndFight)
{
    openResearch();
    tap("Military");
    ASSERT_TRUE(sees("3000000000"));
    tapNear("btn_2", "Army's hit points +0%");
    ASSERT_TRUE(sees("Army's hit points +2%"));
    EXPECT_TRUE(sees("2999999825"));
    picture("military");
    tap("Army");
    tap("Gunner");
    tap("btn_advanced");
    tap("OK");
    ASSERT_TRUE(sees("A new star"));
    picture("star");
    module(ModuleId::StarResult)->close();
    EXPECT_TRUE(sees("From level 2 on"));
    tap(find("btn_tips", find("node_BuildingUpgradeBtn_0")));
    EXPECT_TRUE(sees("Where to find it"));
    picture("sources");
    module(ModuleId::ItemDrop)->close();
    EXPECT_EQ(fighter().hp(), 1120);
    EXPECT_EQ(fighter().atkadd(), 8);
    BuildingCSHelper::CSSoldierStarUpgrade(1);
    EXPECT_TRUE(sees("You have too few blueprints."));

    BuildingCSHelper::CSUpgradeTech(1010, 0);
    EXPECT_TRUE(sees("These units are not activated yet."));
    ModuleManager::Instance()->showTechUpgradeModule(1010);
    picture("inactive");
    tap("btn_unlock");
    tap("OK");
    EXPECT_TRUE(sees("New units"));
    picture("activated");

    logInAgain();
    EXPECT_TRUE(model().isSoldierActive(10));
    EXPECT_EQ(model().militaryTechPercent(MilitaryTech::UnitHitPoints), 2);
    EXPECT_EQ(server::starsOf(kept(), 2), 2);
    EXPECT_EQ(heldItems(40001), 1);
    EXPECT_EQ(heldItems(40002), 0);
}

TEST(ResearchLines, TheFirstIdleLineDecides)
{
    ResearchWorker normal, golden;
    normal.type = ResearchWorker::Normal;
    golden.type = ResearchWorker::Golden;
    golden.golden = true;
    golden.lifeEnd = 3600'999;
    EXPECT_EQ(chooseLine({normal, golden}, {2, 1}, 3600, 0), LineChoice::RentTooShort);
    EXPECT_EQ(chooseLine({normal, golden}, {}, 1, 0), LineChoice::AllBusy);
    EXPECT_EQ(chooseLine({}, {1}, 1, 0), LineChoice::Free);
    normal.techId = normal.leftTime = 1;
    EXPECT_EQ(chooseLine({normal}, {1, 2}, 1, 0), LineChoice::AllBusy);
    EXPECT_EQ(chooseLine({normal, golden}, {1, 2}, 3599, 0), LineChoice::Free);
}

} // namespace

} // namespace varn

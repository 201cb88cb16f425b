// Research by touches, and what the server then holds and sends into battle.
#include "engine/widget/Controls.h"
#include "game/city/CityEvents.h"
#include "game/city/panels/tech/TechRules.h"
#include "game/city/panels/tech/TechUpgradeModule.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuildStarLevel.h"
#include "game/config/ConfStarLevel.h"
#include "game/config/ConfTech.h"
#include "game/model/CurrencyModel.h"
#include "game/model/SettingModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/FightCSHelper.h"
#include "server/Research.h"
#include "server/battle/BattleInput.h"
#include "tests/support/CityTest.h"
#include "tests/support/ModelTest.h"

#include <bag.pb.h>
#include <session.pb.h>

namespace varn {

namespace {

// The tests count on these amounts. Of 40001 he holds 4: the gunner's star takes 3 and leaves 1,
// the mine's takes 2 and leaves 2. The 5 of 40002 go in one activation, and the 2 of 20011 in one
// shortened research. Changing a number here changes what several tests expect.
test::Base researcher()
{
    test::Base base;
    // More than a signed 32-bit number can hold (2147483647), so a count cut short on its way to
    // the screen would show.
    base.human += " zhanji: 3000000000";
    base.more = "items { itemId: 1 sn: 40001 num: 4 type: 2 position: 0 } items { itemId: 2 sn: 40002 num: 5 type: 2 position: 1 } "
                "items { itemId: 3 sn: 20011 num: 2 type: 1 position: 2 }";
    base.add(1, 8, 26, 17).add(5, 3, 20, 17).add(31, 2, 20, 24).add(32, 3, 26, 24).add(27, 3, 32, 24);
    base.add(2, 5, 34, 10, "place: 1" + test::Base::soldiers(1002, 2));
    base.add(BuildingType::GroundMine, 1, 34, 18);
    return base;
}

class ResearchTest : public test::CityTest {
protected:
    ResearchTest() : CityTest(researcher()) {}
    // This is the server's own record. Writing to it sends the client nothing by itself, so a test
    // that changes it logs in again, or sends a request, to bring the difference out.
    server::saved::Player& kept() { return *server.world().players.find(7700); }
    // An ASSERT in a helper ends the helper and not the test that called it, so the test goes on
    // even when the panel has not opened.
    void openResearch()
    {
        useBuilding(BuildingType::Research, "btn_tech");
        ASSERT_TRUE(sees("Golden line"));
    }
    // The first soldier that he would attack with.
    msg::DBattleActor fighter()
    {
        // The battle is put together anew at each call, so the soldier reflects the server's
        // record at that moment. He is returned as a copy, because the battle ends with the
        // function.
        msg::SCBattleInfo battle;
        server::addAttacker(server.world(), battle, kept());
        return battle.atksoldiers(0).soldiers(0);
    }
    msg::DBattleBuilding mineInBattle()
    {
        msg::SCBattleInfo battle = server::newBattle(server.world(), server::CityBattle);
        server::addDefender(server.world(), battle, kept(), server::Spoils::None);
        // Needs a ground mine in the player's city, since the element found is read directly.
        return *std::ranges::find(battle.buildings(), BuildingType::GroundMine, &msg::DBattleBuilding::type);
    }
    // Opens the panel through the manager and not by touch, so a test can begin at a technology
    // without finding its row.
    void openTechnology(int32_t sn)
    {
        ModuleManager::Instance()->showTechUpgradeModule(sn);
        visitor.wait(0.5);
    }
};

TEST_F(ResearchTest, BothLinesWorkAndDiamondsNeedNone)
{
    openResearch();
    picture("screen");
    // The button belongs to the gunner's row, so the tap must open his information and not count
    // for the row as well.
    tapNear("btn_info", "Gunner");
    ASSERT_TRUE(module(ModuleId::ArmyInfo));
    EXPECT_FALSE(module(ModuleId::TechUpgrade));
    module(ModuleId::ArmyInfo)->close();
    tap("Rifleman");
    picture("soldier");
    // On this panel btn_no begins research that takes time and a line, while btn_yes raises the
    // technology at once for diamonds.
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
    tap("btn_cashLine");
    EXPECT_TRUE(sees("Spend * diamonds to finish the research of Bombing now?")) << "the tapped line's, though the other one ends first";
    // Back leaves the question unanswered, so Bombing goes on and the 4900 diamonds stay whole for
    // the sum below.
    Visitor::press(engine::Key::Back);
    tap("Army");
    tap("Gunner");
    const int64_t price = CurrencyModel::Instance()->completeTechDiamond(rowOf<ConfTech>(1002));
    tap("btn_yes");
    ASSERT_TRUE(sees("Spend * diamonds to raise Gunner now?"));
    // The panel underneath has a btn_yes of its own, so the search is kept to the dialog.
    tap(find("btn_yes", module(ModuleId::TradeDialog)));
    sync();
    // Both lines are still taken, by 1001 and 20101, when the gunner rises: the purchase needs no
    // idle line.
    EXPECT_EQ(human().diamond(), 4900 - price);
    EXPECT_EQ(fighter().sn(), 1102);

    // The comma first moves the time on and then gives the comparison as the answer, so the wait
    // ends once the server has finished Bombing.
    ASSERT_TRUE(waitFor([&] { return step(1, 4), kept().lines(1).techid() == 0; }, 200));
    logInAgain();
    // Counted and not just looked for, so that a form listed twice fails too.
    EXPECT_EQ(std::ranges::count(model().getResearchData()->techIds, 20102), 1);
    ModuleManager::Instance()->showTechUpgradeModule(1102);
    EXPECT_TRUE(sees("Locked"));
    picture("locked");
    // Asked without the panel's buttons: diamonds do not get round the building's level either.
    BuildingCSHelper::CSCompleteUpgradeTech(1102, 0);
    EXPECT_TRUE(sees("A building's level is too low for this."));
}

TEST_F(ResearchTest, StarsActivationAndMilitaryTechnologiesAreKeptAndFight)
{
    openResearch();
    tap("Military");
    ASSERT_TRUE(sees("3000000000"));
    // Found before the tap, since the label beside it changes from +0% to +2% and could not be
    // searched for again. The panel must move this very bar and not build a new one, or the
    // pointer would be left without its object.
    const auto* bar = dynamic_cast<engine::LoadingBar*>(Eyes::findNear("bar", "Army's hit points +0%"));
    ASSERT_TRUE(bar);
    tapNear("btn_2", "Army's hit points +0%");
    EXPECT_TRUE(waitFor([&] { return bar->percent() == 100; }));
    ASSERT_TRUE(sees("Army's hit points +2%"));
    // One tap of btn_2 pays for the whole level: 3000000000 - 175 = 2999999825, the price of seven
    // injections of 25.
    EXPECT_TRUE(sees("2999999825"));
    picture("military");
    tap("Army");
    tap("Gunner");
    tap("btn_advanced");
    tap("OK");
    ASSERT_TRUE(sees("A new star"));
    picture("star");
    module(ModuleId::StarResult)->close();
    EXPECT_TRUE(sees("Needs level 2"));
    tap(find("btn_tips", find("node_BuildingUpgradeBtn_0")));
    EXPECT_TRUE(sees("Where to find it"));
    picture("sources");
    module(ModuleId::ItemDrop)->close();
    // Read from a battle that the server puts together after the technology and the star, so this
    // checks what goes out to fight and not what the panel shows.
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

    // A new login fills the model from the server's record, so the checks below concern what was
    // saved and not what the panels had remembered.
    logInAgain();
    EXPECT_TRUE(model().isSoldierActive(10));
    EXPECT_EQ(model().militaryTechPercent(MilitaryTech::UnitHitPoints), 2);
    EXPECT_EQ(server::starsOf(kept(), 2), 2);
    EXPECT_EQ(heldItems(40001), 1);
    EXPECT_EQ(heldItems(40002), 0);
}

// Seven injections lead to the first level, and cost all the merits that there are.
TEST_F(ResearchTest, AHastyFingerSeesEachMilitaryTechnologyRiseOnce)
{
    constexpr const char* kRisen = "A new level is reached.";
    kept().mutable_human()->set_zhanji(175);
    openResearch();
    tap("Military");
    // The server reaches the level with the seventh tap, 7 x 25 = 175, while the row still says
    // +0%, because the screen follows behind. The tap after the loop relies on that label and
    // arrives with no merits left. It must not swallow the news of the level.
    for (int i = 0; i < 7; ++i) {
        tapNear("btn_1", "Army's hit points +0%");
        sync();
    }
    tapNear("btn_1", "Army's hit points +0%");
    EXPECT_TRUE(sees(kRisen, 3));
    EXPECT_TRUE(sees("Army's hit points +2%"));

    // One that still moves does not take another's level for its own.
    ASSERT_TRUE(waitFor([&] { return !find(kRisen); }));
    // At 25 for an injection, 100 pays for four, and a level that takes seven stays out of reach.
    // The rise in the message below belongs to another technology, 301, so its row changes but the
    // announcement must not appear.
    kept().mutable_human()->set_zhanji(100);
    tapNear("btn_2", "Army's damage +0%");
    say<msg::SCMilitaryUpdateNew>("militaryTech { id: 301 exp: 0 } criticalNum: 0 isUpgrade: true");
    EXPECT_TRUE(sees("Defences' damage +2%"));
    EXPECT_FALSE(sees(kRisen, 3));
}

TEST_F(ResearchTest, ASlowAnswerTellsOfItsLevelToo)
{
    openResearch();
    tap("Military");
    // Set after the panel is open, so that it is the answer to the tap that comes late. The
    // announcement has to wait for that answer and not for a fixed time.
    server.behave({.delay = 5000});
    tapNear("btn_2", "Army's hit points +0%");
    EXPECT_TRUE(sees("A new level is reached."));
}

TEST_F(ResearchTest, AStarIsPaidAtThePriceThatWasNamed)
{
    openTechnology(1002);
    tap("btn_advanced");
    ASSERT_TRUE(sees("OK"));
    // The gunner gets the star while the question is still open, so the price that it names is no
    // longer that of his next star. Saying yes now must send nothing, which the empty list of
    // received requests shows.
    say<msg::SCSoldierStarUpgrade>("soldierStar { actorType: 2 level: 2 }"); // asked for by an earlier tap
    tap(find("btn_yes", module(ModuleId::AskDialog)));
    sync();
    EXPECT_TRUE(received<msg::CSSoldierStarUpgrade>().empty());
}

TEST_F(ResearchTest, AStarNamesItsGainAlsoForWhoHurtsNobody)
{
    // The row has to change before the panel opens, so that his damage is nought when the star
    // arrives. The result must then still list the gain, as +0, and not leave it out.
    ConfActor::m_rows.at(1002).damage1 = 0;
    openTechnology(1002);
    say<msg::SCSoldierStarUpgrade>("soldierStar { actorType: 2 level: 2 }");
    EXPECT_TRUE(find("+0", module(ModuleId::StarResult)));
}

TEST_F(ResearchTest, AnOpenTechnologyFollowsTheBagAndTheLines)
{
    openTechnology(1002);
    ASSERT_TRUE(sees("4/3"));
    // The number in the message is the new total and not a difference: 4/3 becomes 1/3.
    say<msg::SCItemChange>("mod { itemId: 1 sn: 40001 num: 1 }");
    EXPECT_TRUE(sees("1/3"));
    BuildingCSHelper::CSUpgradeTech(1002, 0); // by an earlier tap
    EXPECT_TRUE(sees("Being researched*"));
    // Looks the mark up again at each call, because the panel may fill itself anew between the two
    // readings. The cast to a reference throws if the node is no image, so a wrong node can't pass
    // unnoticed.
    const auto markOfRequirement = [] {
        return dynamic_cast<engine::ImageView&>(*find("icon_info", find("node_BuildingUpgradeUnlock"))).textureName();
    };
    const std::string tick = markOfRequirement();
    say<msg::SCUpgradeTechCompleteResult>("techId: 1002 nextTechId: 1102");
    EXPECT_NE(markOfRequirement(), tick) << "the next level asks for more";
}

TEST_F(ResearchTest, AnActivationThatIsAnsweredDuringABattleLeavesItAlone)
{
    FightCSHelper::CSSelfBattle();
    ASSERT_TRUE(waitFor([] { return module(ModuleId::Battle); }));
    // In the city this news opens the announcement of new units. Here the battle must still be the
    // open module afterwards.
    say<msg::SCSoldierActive>("activeActor { actorTypes: 3 sn: 1010 }");
    EXPECT_TRUE(module(ModuleId::Battle));
}

TEST_F(ResearchTest, AnOpenPanelShowsWhateverScriptsGiveIt)
{
    constexpr int32_t kBombing = 20101, kInactive = 1010, kCarrier = 1014;
    openTechnology(kBombing);
    auto& panel = dynamic_cast<TechUpgradeModule&>(*module(ModuleId::TechUpgrade));
    EXPECT_FALSE(find("btn_info", &panel));
    // The same panel is given another technology without being closed, so parts of the one before,
    // such as its buttons, must go or come according to the new one.
    panel.setData(kInactive);
    EXPECT_TRUE(find("btn_info", &panel));
    EXPECT_TRUE(find("node_hitpoints", &panel)); // of his stars
    EXPECT_FALSE(find("btn_advanced", &panel));
    picture("stars_of_inactive");

    // The panel itself names the dock that is missing.
    panel.setData(kCarrier);
    EXPECT_TRUE(sees("*Dock*"));
    EXPECT_FALSE(find("Build a dock first."));
    picture("no_dock");
}

TEST_F(ResearchTest, MinesRiseByResearchAndGetStars)
{
    // Kept from before the research, because the mine's rise is checked by comparison and not by a
    // fixed number.
    const float damage = mineInBattle().damage1();
    BuildingCSHelper::CSUpgradeBuilding(unitOf(BuildingType::GroundMine)->getUUID(), 0);
    EXPECT_TRUE(sees("This rises by research."));
    openResearch();
    tap("Mine");
    picture("mine");
    tap(find("btn_tips", find("node_IconItem_1")));
    ASSERT_TRUE(sees("Where to find it") && sees("Smugglers' Den"));
    module(ModuleId::ItemDrop)->close();
    tap("btn_upstar");
    ASSERT_TRUE(sees("A new star"));
    picture("mine_star");
    module(ModuleId::StarResult)->close();
    EXPECT_TRUE(sees("Needs level 2"));
    EXPECT_EQ(heldItems(40001), 2);
    // The mine is still at level 1 here, so the level is what refuses the second star. Once the
    // research is done, the same wish gets as far as the materials.
    BuildingCSHelper::CSTechBuildingUpStar(BuildingType::GroundMine);
    EXPECT_TRUE(sees("These buildings' level is too low."));
    BuildingCSHelper::CSTechBuildingUpStar(BuildingType::Headquarters);
    EXPECT_TRUE(sees("These buildings can't get another star."));

    tap("btn_no");
    openResearch();
    picture("mine_running");
    tap("btn_normalLine");
    tap(find("btn_yes"));
    sync();
    EXPECT_EQ(unitOf(BuildingType::GroundMine)->getData()->confid, 121002);
    EXPECT_GT(mineInBattle().damage1(), damage);
    EXPECT_EQ(mineInBattle().atkadd(), 10);

    // The second star takes two materials, and neither goes while one is short.
    openTechnology(121002);
    // Two of 40001 are left after the first star. The request is refused as a whole, so the 5 of
    // 40002 must still be there.
    tap("btn_upstar");
    EXPECT_TRUE(sees("You have too few of the materials."));
    EXPECT_EQ(heldItems(40002), 5);

    logInAgain();
    // A mine's stars count from 0 and a soldier's from 1: after one star the mine stands at 1,
    // while the gunner stands at 2.
    EXPECT_EQ(model().getTbStarCur(BuildingType::GroundMine)->starLevel, 1);
    // A mine that is built after the research starts at the researched level, not at the first.
    order(BuildingType::GroundMine);
    confirm();
    sync();
    EXPECT_EQ(kept().buildings().rbegin()->common().confid(), 121002);
}

TEST_F(ResearchTest, WhatStandsInTheWayIsOfferedForDiamonds)
{
    // This tells the client alone. Its own count decides that the question about missing diamonds
    // appears.
    say<msg::SCHumanInfoChange>("human { diamond: 10 }");
    openResearch();
    tap("btn_cashLine");
    tap("btn_yes");
    EXPECT_TRUE(sees("You don't have enough diamonds*"));
    visitor.wait(0.5); // she reads what has come in the question's place
    tap("Cancel");
    say<msg::SCHumanInfoChange>("human { diamond: 5000 }");

    openTechnology(1001);
    // Scripts hear of news that it follows, and of no others.
    test::EventLog hooks({Event::TechPanelFilling, Event::TechPanelFilled});
    // The price is 500, so 9000 still covers it and the panel has nothing to show anew. With 100
    // it no longer does, and the panel fills itself once.
    say<msg::SCHumanInfoChange>("human { gold: 9000 }");
    EXPECT_EQ(hooks.take(), std::vector<int>());
    say<msg::SCHumanInfoChange>("human { gold: 100 }");
    EXPECT_EQ(hooks.take(), (std::vector<int>{Event::TechPanelFilling, Event::TechPanelFilled}));
    // The message above changed the client's count, so the server's is brought to the same 100. Of
    // the price of 500 that leaves 400 to be paid in diamonds, and the gold ends at 0.
    kept().mutable_human()->set_gold(100);
    tap("btn_no");
    ASSERT_TRUE(sees("400"));
    tap("btn_yes");
    sync();
    EXPECT_EQ(kept().lines(0).techid(), 1001);
    EXPECT_EQ(human().gold(), 0);
    EXPECT_EQ(human().diamond(), 5000 - CurrencyModel::Instance()->convertDiamond(CurrencyType::Gold, 400));

    openTechnology(1002);
    tap("btn_no");
    ASSERT_TRUE(sees("All lines of research are busy"));
    tap("btn_yes");
    sync();
    // With the gold at 0 the freed line stays idle. In the next test the waiting research moves
    // onto it.
    EXPECT_EQ(kept().lines(0).techid(), 0);
    EXPECT_EQ(std::ranges::count(kept().techs(), 1101), 1);

    kept().add_techs(1312);
    BuildingCSHelper::CSCompleteUpgradeTech(1312, 0);
    EXPECT_TRUE(sees("Your VIP level is too low for this."));
}

TEST_F(ResearchTest, DiamondsFreeALineThatLastsForWhatWaits)
{
    BuildingCSHelper::CSBuyResearchQueue();
    BuildingCSHelper::CSUpgradeTech(1001, 0);
    BuildingCSHelper::CSUpgradeTech(20101, 0);
    sync();
    // The rented line would be idle in one minute, but its rent ends in two, too soon for the
    // gunner's research. The offer must therefore name Rifleman on the lasting line, though
    // Bombing has less time left.
    msg::DResearchWorker& rented = *kept().mutable_lines(1);
    rented.set_lefttimestamp(server.world().now() + 60'000);
    rented.set_leftlifetimestamp(server.world().now() + 120'000);
    logInAgain();
    openTechnology(1002);
    tap("btn_no");
    ASSERT_TRUE(sees("Spend * diamonds to finish the research of Rifleman now?"));
    tap("btn_yes");
    sync();
    EXPECT_EQ(kept().lines(0).techid(), 1002);
    EXPECT_EQ(kept().lines(1).techid(), 20101);
}

TEST_F(ResearchTest, AHastyFingerRentsTheLineOnce)
{
    // Without the question a tap sends its request directly, so nothing but the panel itself can
    // hold back the second one.
    SettingModel::Instance()->setConsumeConfirm(false);
    openResearch();
    using Phase = engine::EventDispatcher::Phase;
    // The place is taken beforehand and the touches go straight to the dispatcher, with no frame
    // between them. Both taps are over before an answer can change the button.
    const Vec2 button = Eyes::middleOf(find("btn_cashLine"));
    for (const Phase phase : {Phase::Began, Phase::Ended, Phase::Began, Phase::Ended}) // before the server can answer
        engine::Director::instance().events().touch(phase, {{0, button}});
    ASSERT_TRUE(sees("Idle"));
    sync();
    EXPECT_EQ(human().diamond(), 4900);
}

TEST_F(ResearchTest, FreeTimeEndsOnlyWhatItCoversAndTheRentRunsOut)
{
    BuildingCSHelper::CSBuyResearchQueue();
    BuildingCSHelper::CSUpgradeTech(1001, 0);
    // Far too much time is left for this to work, so 1001 stays on its line. With 900 milliseconds
    // left the same request ends it.
    BuildingCSHelper::CSFreeCompleteTechUpgrade({1001});
    sync();
    ASSERT_EQ(kept().lines_size(), 2);
    EXPECT_EQ(kept().lines(0).techid(), 1001);
    kept().mutable_lines(0)->set_lefttimestamp(server.world().now() + 900);
    BuildingCSHelper::CSFreeCompleteTechUpgrade({1001});
    sync();
    EXPECT_EQ(kept().lines(0).techid(), 0);

    openResearch();
    kept().mutable_lines(1)->set_leftlifetimestamp(server.world().now() + 1000);
    EXPECT_TRUE(sees("Tap to rent"));
    EXPECT_EQ(kept().lines_size(), 1);
}

TEST_F(ResearchTest, ALineIsAtWorkUntilTheServerSaysOtherwise)
{
    BuildingUnit* agency = unitOf(BuildingType::Research);
    // Ten minutes are 600000 milliseconds, so the pattern 00:09:5* fits for the first ten seconds
    // after the news. The building and the open panel must both show the time.
    const auto isShown = [&] { return agency->isCounting(CountdownType::Research) && find("00:09:5*", module(ModuleId::Technology)); };
    say<msg::SCHumanInfoChange>("human { unionId: 1 }");
    const auto isHelpOffered = [&] { return find("Ask for help", agency->getNodeByVarStr("m_ui_node")) != nullptr; };
    const std::string line = std::to_string(model().getResearchWorkers()->front().id);
    // The removal comes last, because it takes away the line that the other two rounds work on.
    const std::function<void()> ends[] = {
        [&] { say<msg::SCUpgradeTechCompleteResult>("techId: 1001 nextTechId: 1101"); },
        [&] { say<msg::SCCancelUpgradeTechResult>("success: true techId: 1001"); },
        [&] { say<msg::SCRemoveResearchWorker>("ids: " + line); },
    };
    for (const auto& end : ends) {
        openResearch();
        say<msg::SCUpgradeTechResult>("techId: 1001 leftTime: 600000"); // not on which line
        EXPECT_TRUE(isShown() && isHelpOffered());
        say<msg::SCResearchWorker>(
            "worker { id: " + line + " techId: 1001 leftTime: 600000 lifeTime: 0 leftLifeTime: 0 hasSpeedUp: true type: 1 }");
        EXPECT_TRUE(isShown() && !isHelpOffered()) << "she has asked";
        end();
        EXPECT_FALSE(agency->isCounting(CountdownType::Research) || find("00:09:5*", module(ModuleId::Technology)));
        EXPECT_FALSE(isHelpOffered());
    }
}

TEST_F(ResearchTest, AnItemShortensItOrEndsIt)
{
    openTechnology(1001);
    tap("btn_no");
    sync();
    // From 20 minutes one item leads to a little under 5, so it is worth 15. The second would
    // waste about 10 of its minutes, which is why the game asks before using it.
    kept().mutable_lines(0)->set_lefttimestamp(server.world().now() + 20 * 60'000);
    logInAgain();
    useBuilding(BuildingType::Research, "Speed up");
    tap("Use item");
    tapNear("Use", "Flash of genius");
    EXPECT_TRUE(sees("00:04:*"));
    picture("item");
    tapNear("Use", "Flash of genius");
    ASSERT_TRUE(sees("This item saves more time*"));
    tap("OK");
    sync();
    EXPECT_FALSE(module(ModuleId::BuildingSpeed));
    EXPECT_FALSE(unitOf(BuildingType::Research)->isCounting(CountdownType::Research));
    EXPECT_EQ(std::ranges::count(model().getResearchData()->techIds, 1101), 1);
    EXPECT_EQ(heldItems(20011), 0);
}

TEST_F(ResearchTest, AnswersThatFindNoPanelAreKept)
{
    openTechnology(1002);
    tap("btn_advanced");
    ASSERT_TRUE(sees("OK"));
    // The question outlives its panel. Its answer must still reach the server and the model, with
    // no result shown since nobody looks at the gunner any more.
    module(ModuleId::TechUpgrade)->removeFromParent();
    tap("OK");
    sync();
    EXPECT_FALSE(module(ModuleId::StarResult));
    EXPECT_EQ(model().getStarLevelData(2)->starLevel, 2);
    openTechnology(1003);
    say<msg::SCSoldierStarUpgrade>("soldierStar { actorType: 2 level: 2 }");
    EXPECT_FALSE(module(ModuleId::StarResult)); // that soldier has no new star

    // The question was about the gunner, whatever the panel shows by now.
    openTechnology(1002);
    tap("btn_yes");
    ASSERT_TRUE(sees("Spend * diamonds to raise Gunner now?"));
    // The technology has to be remembered when the question is asked. Reading it from the panel at
    // the answer would buy 1003.
    dynamic_cast<TechUpgradeModule&>(*module(ModuleId::TechUpgrade)).setData(1003);
    tap(find("btn_yes", module(ModuleId::TradeDialog)));
    sync();
    EXPECT_EQ(last<msg::CSCompleteUpgradeTech>().techid(), 1002);
}

TEST_F(ResearchTest, ABlueprintsSourceLeadsOntoTheMap)
{
    openTechnology(1002);
    tap(find("btn_tips", find("node_BuildingUpgradeBtn_0")));
    ASSERT_TRUE(sees("3/3"));
    tapNear("Go", "Smugglers' Den");
    EXPECT_TRUE(sees("Scout"));
    EXPECT_FALSE(module(ModuleId::ItemDrop));
    tap("btn_home");
    EXPECT_TRUE(sees("Build"));
}

TEST_F(ResearchTest, AnActivatedGoldenFormTakesItsKindsPlace)
{
    constexpr int32_t kGunner = 1002, kGolden = 5002;
    ConfActor& unit = ConfActor::m_rows[kGolden] = ConfActor::m_rows.at(kGunner);
    ConfTech& tech = ConfTech::m_rows[kGolden] = ConfTech::m_rows.at(kGunner);
    // Both of the gunner's rows must point to the golden form, and the copies need their own
    // number, or the list could not put one in the place of the other.
    unit.sn = tech.sn = ConfActor::m_rows.at(kGunner).upgradeGold = ConfTech::m_rows.at(kGunner).upgradeGold = kGolden;
    unit.name = tech.techName = "Golden gunner";
    unit.isGoldArms = 1;
    say<msg::SCSoldierActive>("activeActor { actorTypes: 2 sn: 5002 }");
    // The announcement would otherwise lie over the agency's panel.
    module(ModuleId::SoldierActivated)->removeFromParent();
    openResearch();
    tap("Golden gunner");
    tap("btn_no");
    sync();
    EXPECT_EQ(last<msg::CSUpgradeTech>().techid(), kGolden);
}

TEST(ResearchLines, TheFirstIdleLineDecides)
{
    // The clock stands still, so the running times below keep exactly the values they are given.
    engine::setManualTime(0);
    const Time clock;
    ResearchWorker normal, golden;
    normal.type = ResearchWorker::Normal;
    golden.type = ResearchWorker::Golden;
    golden.golden = true;
    golden.rentTime = RunningTime(3600'999);
    // The golden line is asked first, as 2 stands before 1. Its 3600.999 seconds of rent do not
    // suffice for 3600, and the idle normal line after it is not tried. For 3599 seconds, in the
    // last check, the rent is enough.
    EXPECT_EQ(chooseLine({normal, golden}, {2, 1}, 3600), LineChoice::RentTooShort);
    EXPECT_EQ(chooseLine({normal, golden}, {}, 1), LineChoice::AllBusy);
    // A player without lines still counts as having the first one free, but a missing second line
    // does not help when the first is busy, as the check of {normal} shows.
    EXPECT_EQ(chooseLine({}, {1}, 1), LineChoice::Free);
    normal.techId = 1;
    normal.researchTime = RunningTime(1);
    EXPECT_EQ(chooseLine({normal}, {1, 2}, 1), LineChoice::AllBusy);
    EXPECT_EQ(chooseLine({normal, golden}, {1, 2}, 3599), LineChoice::Free);
}

} // namespace

} // namespace varn

// The buttons of a building, the build menu and the panels behind them: by touches, to the local server and back.
#include "engine/audio/Audio.h"
#include "game/city/CityEvents.h"
#include "game/city/building/TroopUnits.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSceneObject.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfSkillType.h"
#include "game/model/CurrencyModel.h"
#include "game/model/ItemModel.h"
#include "game/model/ModelEvents.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/ItemCSHelper.h"
#include "server/league/Leagues.h"
#include "tests/support/CityTest.h"
#include "tests/support/ModelTest.h"

#include <bag.pb.h>
#include <league.pb.h>
#include <session.pb.h>

using namespace varn;

namespace {

// An sn belongs to one level of a building, so the row has to be fetched anew after an upgrade. A
// row taken earlier still describes the old level. The unit must exist.
const ConfBuilding& rowOfUnit(const BuildingUnit* unit) { return *rowOf<ConfBuilding>(unit->getSn()); }

// Adds two ways through the panels to the fixture and takes over its constructors, so that a
// derived fixture can start from another base.
class BuildingsTest : public test::CityTest {
protected:
    using CityTest::CityTest;

    // In the upgrade panel btn_no starts the work for resources and time, while btn_yes would
    // finish it at once for diamonds. When no builder is free or something is short, a question
    // stays open afterwards, and the caller has to answer it.
    void upgrade(int32_t type)
    {
        useBuilding(type, "btn_update");
        tap("btn_no");
        sync();
    }
    // Ends with a tap on the building's line in the menu. That leaves either a building waiting to
    // be placed or a word on why it is not allowed, so the caller checks pending(). The pauses let
    // the menu and then the page come in before anything is looked for.
    void pick(const std::string& tab, const std::string& building)
    {
        tap("btn_shop");
        visitor.wait(0.4);
        tap(tab);
        visitor.wait(1);
        tapNear("size", building);
    }
};

// A fourth-level base with little in its stores.
test::Base poorBase()
{
    test::Base base;
    // The stores are chosen to fall short: 120 gold is less than three walls at 50 or a yard at
    // 200, and 300 diamonds pay for a second builder only as long as nothing else has been bought.
    base.human = "level: 9 diamond: 300 gold: 120 oil: 20 steel: 4000 crystal: 300 power: 100 loadMax: 100";
    base.add(1, 4, 26, 16).add(2, 1, 34, 15, "place: 1").add(10, 1, 20, 16).add(24, 1, 22, 22).add(11, 1, 33, 21, "actors: 1001");
    // Three walls of the first level begin at x 26 and one of the second level continues the row
    // at x 29. An upgrade of the row therefore has three lowest walls to raise and one to leave
    // alone.
    base.walls(26, 14, 1, 0, 3).walls(29, 14, 1, 0, 1, 2).addRow(261003, 30, 24);
    return base;
}

// The same helpers on the poor base, for the tests in which something has to be bought or is
// refused.
class PoorBuildingsTest : public BuildingsTest {
protected:
    PoorBuildingsTest() : BuildingsTest(poorBase()) {}
};

} // namespace

TEST_F(BuildingsTest, AnUpgradeIsCancelledSpedUpAndOutlastsALogin)
{
    // Taken before the work begins, because it is the price of the first level that is compared
    // below.
    const ConfBuilding& first = rowOfUnit(unitOf(BuildingType::Headquarters));
    const int64_t gold = human().gold();
    // Counts over everything played so far, so the later expectation of 1 also says that the
    // cancelled work made no sound.
    const auto completions = [] {
        return std::ranges::count(engine::audio::played(), "sounds/ui_construction_complete.ogg", &engine::audio::Played::path);
    };
    upgrade(BuildingType::Headquarters);
    EXPECT_TRUE(sees("At work") && sees("0/1") && sees(std::to_string(gold - first.upgradeCost1)));
    tap("Cancel");
    tap("OK");
    sync();
    // Cancelling gives half of the price back: with a cost of 100 the stores end up 50 lower than
    // before.
    EXPECT_EQ(human().gold(), gold - first.upgradeCost1 / 2);
    EXPECT_TRUE(sees("Idle") && sees("Upgrade"));
    EXPECT_FALSE(module(ModuleId::BuildingUnlock)) << "nothing was unlocked";
    EXPECT_EQ(completions(), 0);

    upgrade(BuildingType::Headquarters);
    // The second work is left running over the login. Units are looked up by type again
    // afterwards, as the city has been loaded anew.
    logInAgain();
    const int64_t diamonds = human().diamond();
    useBuilding(BuildingType::Headquarters, "btn_finishnow");
    ASSERT_TRUE(sees("Spend 1 of your diamonds to finish the Headquarters now?"));
    tap("btn_yes");
    ASSERT_TRUE(sees("Your headquarters has reached level 2*"));
    EXPECT_EQ(completions(), 1);
    EXPECT_EQ(human().diamond(), diamonds - 1);
    tap("OK");
    EXPECT_TRUE(sees("Headquarters(lv2)"));
    expectServerAgrees();
}

TEST_F(BuildingsTest, TheLastSecondsAreFree)
{
    upgrade(BuildingType::GunTower);
    lookAt(unitOf(BuildingType::GunTower));
    // Looks only at the signs over the tower itself, and finds the unit afresh on each call. It
    // gives null as long as the rest of the work still has a price.
    const auto freeButton = [] { return find("btn_free", unitOf(BuildingType::GunTower)->getNodeByVarStr("m_ui_node")); };
    EXPECT_FALSE(freeButton());
    // Waits up to 120 seconds for the work to come near its end. The tap must follow soon, before
    // the work is over by itself.
    ASSERT_TRUE(waitFor(freeButton, 120));
    picture("free_finish");
    tap(freeButton());
    sync();
    EXPECT_EQ(rowOfUnit(unitOf(BuildingType::GunTower)).level, 2);
}

TEST_F(BuildingsTest, AQuestionAboutAWorkFollowsItsPriceAndEndsWithIt)
{
    const int64_t diamonds = human().diamond();
    upgrade(BuildingType::GunTower);
    upgrade(BuildingType::GoldMine);
    ASSERT_TRUE(sees("Your builder is busy.*"));
    // The question stays open while the tower's time runs down. Once the rest is free it changes
    // its words instead of keeping the old price.
    ASSERT_TRUE(sees("A builder can start now. Go on?", 200));
    EXPECT_TRUE(unitOf(BuildingType::GunTower)->isCounting(CountdownType::Build)) << "his last seconds are free";
    EXPECT_FALSE(unitOf(BuildingType::GoldMine)->isCounting(CountdownType::Build)) << "nobody has said yes";
    // One yes does two things: it finishes the tower for nothing and gives the freed builder to
    // the mine.
    tap("btn_yes");
    sync();
    EXPECT_EQ(rowOfUnit(unitOf(BuildingType::GunTower)).level, 2);
    EXPECT_TRUE(unitOf(BuildingType::GoldMine)->isCounting(CountdownType::Build));

    useBuilding(BuildingType::GoldMine, "btn_finishnow");
    ASSERT_TRUE(sees("Spend 1 of your diamonds*"));
    // The price in the open question falls from 1 to 0 with the time left, and the question closes
    // by itself when the mine is done.
    EXPECT_TRUE(sees("Spend 0 of your diamonds*", 200));
    EXPECT_TRUE(waitFor([] { return !module(ModuleId::TradeDialog); }, 20));
    EXPECT_EQ(rowOfUnit(unitOf(BuildingType::GoldMine)).level, 2);
    // Compared with the amount from before both works, so neither answer may have cost a diamond.
    EXPECT_EQ(human().diamond(), diamonds);
}

TEST_F(BuildingsTest, TheStripCollectsTurnsARowAndCallsTheLeague)
{
    BuildingUnit* mine = unitOf(BuildingType::GoldMine);
    // The log has to listen before the mine is selected, or an event sent on selection would be
    // missed.
    test::EventLog news({Event::MainFaceIn});
    select(mine);
    // Lets time pass, both for the mine to yield something to collect and for an unwanted event to
    // turn up.
    step(31, 1);
    EXPECT_TRUE(news.take().empty()) << "the main screen has been there all the time";
    const int64_t gold = human().gold();
    tap("btn_collect_res");
    sync();
    EXPECT_GT(human().gold(), gold);

    useBuilding(BuildingType::Wall, "Select row");
    dragTo(selected(), {16, 34});
    tap("btn_wall_turn");
    // The row of five stood along the other axis; after the turn it is five fields high.
    EXPECT_EQ(selected()->getSize().height, 5);
    tapGround();
    sync();
    // The whole row goes to the server in one request with five entries.
    EXPECT_EQ(last<msg::CSMoveBuildings>().buildings_size(), 5);

    // The scripts decide when the league may be called so.
    server::joinLeague(server.world(), *server.world().players.find(human().id()), *server::leaguesOn(server.world(), 1).front());
    // The hook has to be set before the building's strip comes up with the next upgrade, as it is
    // asked then and shows the button on the strip.
    run(R"(require("handovers").onRequest(2, function()
               local strip = varn.ModuleManager:Instance():getBuildingInfoModule()
               varn.DisplayUtil.SetNodeVisible(strip:getContentNode("btn_node"), "btn_guild_help", true)
           end))");
    upgrade(BuildingType::GunTower);
    picture("league_help_button");
    tap("btn_guild_help");
    sync();
    EXPECT_EQ(last<msg::CSApplyBuildingHelp>().buildingid(), unitOf(BuildingType::GunTower)->getUUID());
    EXPECT_TRUE(isInOrder());
}

TEST_F(BuildingsTest, ABusyBuilderIsFinishedOrJoinedByASecond)
{
    upgrade(BuildingType::Headquarters);
    upgrade(BuildingType::GoldMine);
    ASSERT_TRUE(sees("Your builder is busy.*"));
    // Back takes away the question but leaves the upgrade panel beneath it, which needs its own
    // close button.
    Visitor::press(engine::Key::Back);
    EXPECT_FALSE(find("Your builder is busy.*"));
    tap("btn_close");
    // The mine's upgrade was stopped at the question, so the server has heard of the headquarters
    // alone.
    EXPECT_EQ(received<msg::CSUpgradeBuilding>().size(), 1u);
    upgrade(BuildingType::Wall);
    EXPECT_EQ(rowOfUnit(unitOf(BuildingType::Wall)).level, 2) << "a wall needs nobody";

    // The counter shows free builders out of all. With one at the headquarters, hiring a second
    // gives 1/2, and the tower then takes him: 0/2.
    tap("btn_buy");
    tap("btn_yes");
    ASSERT_TRUE(sees("1/2"));
    upgrade(BuildingType::GunTower);
    EXPECT_TRUE(sees("0/2"));
    tap("btn_buy");
    EXPECT_TRUE(sees("You have all the builders you can hire."));

    // The work that ends first makes room.
    upgrade(BuildingType::GoldMine);
    // Of the two works it is the tower's that is finished, and the mine starts with the same tap.
    // The headquarters keeps its builder.
    tap("btn_yes");
    sync();
    EXPECT_EQ(rowOfUnit(unitOf(BuildingType::GunTower)).level, 2);
    EXPECT_TRUE(unitOf(BuildingType::GoldMine)->isCounting(CountdownType::Build));
}

TEST_F(BuildingsTest, AWorkLastsAsLongAsTheServerSaidWhateverTheClock)
{
    upgrade(BuildingType::Headquarters);
    BuildingUnit* hall = unitOf(BuildingType::Headquarters);
    // The server gave the builder his id, so it is read from the queue. The upgrade before it
    // makes sure that the queue is not empty.
    const std::string builder = std::to_string(model().getWorkerQueue().begin()->first);
    // The time left is in milliseconds: 3600000 is one hour.
    say<msg::SCBuildingWorker>(
        "workers { id: " + builder + " status: 2 buildingId: 0 leftTime: 3600000 lifeTime: 0 leftLifeTime: 0 hasSpeedUp: false }");
    msg::SCServerTime word;
    // The jump is as long as the work itself. If its end were kept by the old clock, the hour
    // would now seem to be over and nothing would be left to pay for; the price above 1 shows that
    // it still runs.
    word.set_time(engine::now() + 3600'000); // the player's is an hour slow
    server.send(word);
    step(5);
    // Asks for a builder while the only one is busy, which brings up the dialog with both offers.
    model().checkWorker({});
    ASSERT_TRUE(module(ModuleId::TwoPricesDialog));
    const int32_t price = CurrencyModel::Instance()->speedDiamond(hall->getUpgradeLeftTime());
    ASSERT_GT(price, 1);
    EXPECT_TRUE(find(std::to_string(price), module(ModuleId::TwoPricesDialog)));
    Visitor::press(engine::Key::Back);

    // Taking the builder away stops the count without finishing the work, so the strip offers the
    // upgrade again.
    say<msg::SCRemoveBuildingWorker>("ids: " + builder);
    EXPECT_FALSE(hall->isCounting(CountdownType::Build)) << "nobody is at work there";
    select(hall);
    EXPECT_TRUE(sees("btn_update"));
}

TEST_F(BuildingsTest, AContractRunsToItsEnd)
{
    upgrade(BuildingType::Headquarters);
    say<msg::SCBuildingWorker>(
        engine::format("workers { id: 9 status: 2 buildingId: %d leftTime: 30000 lifeTime: 9000 leftLifeTime: 3500 hasSpeedUp: false }",
                       unitOf(BuildingType::GoldMine)->getUUID()));
    // 3500 milliseconds show as 3 s for half a second, so the first sure sight is 2 s. Each wait
    // of 1.5 seconds is long enough for one step of the countdown.
    for (const char* left : {"2 s", "1 s", "0 s", "Contract ended"}) EXPECT_TRUE(sees(left, 1.5));
    tap("btn_buy");
    EXPECT_TRUE(module(ModuleId::TradeDialog)) << "he can be hired again";
    Visitor::press(engine::Key::Back);
    // The dialog for hiring is closed first. This asks about a builder directly, and the yes that
    // follows picks the work to be finished.
    model().checkWorker([] {});
    tap("btn_yes");
    EXPECT_EQ(last<msg::CSCompleteBuildingWorker>().buildingid(), unitOf(BuildingType::Headquarters)->getUUID())
        << "the end of the other's work would free nobody";
}

TEST_F(BuildingsTest, WhoHasOneBuilderIsOfferedBothWays)
{
    upgrade(BuildingType::GunTower);
    upgrade(BuildingType::Headquarters);
    ASSERT_TRUE(sees("Finish now"));
    picture("two_prices");
    // btn_yes finishes the running work, here the tower, and the headquarters starts in its place.
    tap("btn_yes");
    sync();
    EXPECT_FALSE(unitOf(BuildingType::GunTower)->isCounting(CountdownType::Build));

    const int64_t diamonds = human().diamond();
    upgrade(BuildingType::GoldMine);
    // The other button hires the second builder for 300 diamonds. He goes to the mine while the
    // first stays at the headquarters, so both works run and 0 of 2 are free.
    tap("btn_yes_0");
    ASSERT_TRUE(sees("0/2"));
    EXPECT_EQ(human().diamond(), diamonds - 300);
    for (const int32_t type : {BuildingType::Headquarters, BuildingType::GoldMine})
        EXPECT_TRUE(unitOf(type)->isCounting(CountdownType::Build));
}

TEST_F(BuildingsTest, ItemsShortenAWorkAndBoostAMine)
{
    useBuilding(BuildingType::GoldMine, "Use item");
    tap("Use");
    // The boost lasts an hour. The star stands for the last digit, so any time from 59:50 to 59:59
    // will do.
    EXPECT_TRUE(sees("+100%") && sees("00:59:5*"));
    EXPECT_FALSE(module(ModuleId::BuildingSpeed));

    upgrade(BuildingType::Headquarters);
    tap("Use item");
    // The builder in this news is at building 2 and not at the headquarters, so the open panel
    // must not take it for the end of its own work.
    say<msg::SCBuildingWorker>("workers { id: 1 status: 0 buildingId: 2 leftTime: 0 lifeTime: 0 leftLifeTime: 0 hasSpeedUp: false }");
    EXPECT_TRUE(module(ModuleId::BuildingSpeed)) << "that was another work";
    // With the building deselected the panel has lost its subject and closes.
    ResponderManager::dispatch(Event::CityDeselectAsked);
    EXPECT_TRUE(waitFor([] { return !module(ModuleId::BuildingSpeed); })) << "there is nothing to use them on";
    useBuilding(BuildingType::Headquarters, "Use item");
    // Sets the time left for the headquarters as the server would, so that the test need not wait
    // for the real work to run down.
    const auto leave = [&](int milliseconds) {
        say<msg::SCBuildingWorker>(
            engine::format("workers { id: 1 status: 1 buildingId: %d leftTime: %d lifeTime: 0 leftLifeTime: 0 hasSpeedUp: false }",
                           unitOf(BuildingType::Headquarters)->getUUID(), milliseconds));
    };
    leave(1000);
    // The game's own count has reached 0, but the server has not yet said that the work is done.
    // In this gap the item still asks before it is spent.
    ASSERT_TRUE(waitFor([] { return unitOf(BuildingType::Headquarters)->getUpgradeLeftTime() == 0; }));
    tapNear("Use", "Night shift");
    ASSERT_TRUE(sees("This item saves more time*")) << "the server's word that it is done may be late";
    tap("Cancel");
    leave(90000);
    // 90000 milliseconds are a minute and a half, so seconds in the twenties show that the panel
    // counts down from the new time and not from the old.
    EXPECT_TRUE(waitFor([] { return find("00:01:2*", module(ModuleId::BuildingSpeed)); })) << "the time that is left now";
    tapNear("Use", "Night shift");
    ASSERT_TRUE(sees("This item saves more time*"));
    tap("OK");
    EXPECT_TRUE(sees("The base grows"));
    EXPECT_FALSE(module(ModuleId::BuildingSpeed));
}

// Of the small items the last is used up; the next kind takes its place.
TEST_F(BuildingsTest, AHastyFingerUsesNoLargerItem)
{
    upgrade(BuildingType::Headquarters);
    tap("Use item");
    ASSERT_TRUE(sees("Overtime"));
    // A fixed point, since the next kind of item moves up to where the button was.
    const engine::Vec2 finger = Eyes::middleOf(Eyes::findNear("Use", "Overtime"));
    // The first item of the list is the small one by the name of Overtime. The news takes it from
    // the game, which leaves the larger kind first.
    say<msg::SCItemChange>(engine::format("del: %lld", ItemModel::Instance()->getSpeedBuildItems()[0]->itemid()));
    // The tap right after the change is ignored and brings no question. A second later the same
    // tap counts, and the larger item asks first.
    for (const bool asked : {false, true}) {
        tapAt(finger);
        EXPECT_EQ(find("This item saves more time*") != nullptr, asked);
        visitor.wait(1);
    }

    // The work ends while the question waits.
    ItemCSHelper::CSItemUse(ItemModel::Instance()->getSpeedBuildItems()[0]->itemid(), 1, unitOf(BuildingType::Headquarters)->getUUID(), "");
    sync();
    tap("OK");
    sync();
    // The one request is the direct one above. The late OK must not spend a second item on a
    // finished work.
    EXPECT_EQ(received<msg::CSItemUse>().size(), 1u);
}

TEST_F(BuildingsTest, TheMenuPlacesWhatIsAllowedAndSaysWhyNotMore)
{
    pick("Defence", "Flak");
    EXPECT_TRUE(sees("Needs headquarters level 3"));
    EXPECT_EQ(pending(), nullptr);
    // The menu is still open after the refusal, so another line can be tapped at once; a permitted
    // building closes it.
    tapNear("size", "Gun tower");
    ASSERT_NE(pending(), nullptr);
    EXPECT_FALSE(find("Defence"));

    // The menu again gives up what was being placed.
    visitor.wait(1);
    pick("Defence", "Gun tower");
    visitor.wait(1);
    confirm();
    sync();
    // The base had one tower. The one given up when the menu was opened again does not count, so
    // there are 2 and not 3.
    EXPECT_EQ(model().getBuildingNum(BuildingType::GunTower), 2);
    tap("btn_shop");
    EXPECT_TRUE(sees("Built 2/2") && sees("More at headquarters level 2"));
    // Walks down from the stage and names the layout of whatever has one but is no panel. The
    // search that follows succeeds only if the scripts could reach a cell in this way.
    run("local function walk(node) if node.getCSBNode and not node.getModuleType then node:getCSBNode():setName('cell') end "
        "for _, child in ipairs(node:children()) do walk(child) end end walk(varn.Game:Instance():getStage())");
    EXPECT_TRUE(find("cell")) << "the scripts get at a cell's layout";
    tapAt({568, 450});
    EXPECT_TRUE(waitFor([] { return !find("Built 2/2"); }));
    expectServerAgrees();
}

TEST_F(BuildingsTest, PanelsFollowABuildingThatTheServerChangesOrRemoves)
{
    const BuildingData& record = *unitOf(BuildingType::GunTower)->getData();
    // Copied by value, because the building is removed further down and then brought back with the
    // same id, place and first level.
    const struct {
        int64_t id;
        int32_t confid, x, y;
    } tower{record.id, record.confid, record.x, record.y};
    // The levels lie one after another in the table: level 10 is the first confid plus 9. The
    // server's y is 24 less than the game's, so it is taken off again. After a removal the same
    // news creates the building.
    const auto raiseTo = [&](int level) {
        say<msg::SCBuildingCommonDefence>(engine::format("building { id: %d confId: %d type: 9 sub: 1 x: %d y: %d status: 0 }", tower.id,
                                                         tower.confid + level - 1, tower.x, tower.y - 24));
    };
    useBuilding(BuildingType::GunTower, "btn_update");
    raiseTo(2);
    EXPECT_TRUE(sees("Upgrade to level 3") && sees("Needs headquarters level 2"));
    raiseTo(1);
    // The price that was asked is that of another level by the time it is confirmed.
    tap("btn_yes");
    // The level changes between the question and the answer. The yes was meant for the price at
    // level 1, so no request may go out.
    raiseTo(2);
    tap("btn_yes");
    sync();
    EXPECT_TRUE(received<msg::CSCompleteUpgradeBuilding>().empty());

    raiseTo(10);
    tap("btn_update");
    EXPECT_TRUE(sees("This is at its highest level."));
    tap("btn_info");
    tapNear("btn_info", "Hit points");
    EXPECT_TRUE(sees(engine::format("Base: %d", rowOf<ConfBuilding>(tower.confid + 9)->hp.getVal())));
    // Removing the building closes both what hangs on it, the detail panel and the strip.
    say<msg::SCRemoveBuilding>(engine::format("ids: %d", tower.id));
    EXPECT_FALSE(module(ModuleId::BuildingDetail));
    EXPECT_FALSE(find("btn_update"));

    tap("btn_shop");
    visitor.wait(0.4);
    tap("Defence");
    visitor.wait(1);
    EXPECT_FALSE(find("Built 1/2"));
    // The tower comes back while the menu is open, and its line must count it without being opened
    // again.
    raiseTo(1);
    EXPECT_TRUE(sees("Built 1/2")) << "in the open menu";
    tap("panel_close_self");
    ASSERT_TRUE(waitFor([] { return !find("Built 1/2"); }));

    // Says what the bunker holds: type 3 is gold and type 5 is steel. Oil is left out of the news
    // on purpose of the check below, where it has to read 0.
    const auto keep = [&](int gold) {
        say<msg::SCBuildingBunker>(engine::format("building { id: 990 confId: 31001 type: 3 sub: 1 x: 40 y: 26 status: 0 } "
                                                  "currencyList { type: 3 amount: %d } currencyList { type: 5 amount: 777 }",
                                                  gold));
    };
    keep(555);
    useBuilding(BuildingType::Bunker, "btn_info");
    // The panel was opened with 555 and must change to 666 while it is open.
    keep(666);
    const char* kept[] = {"0", "666", "777"}; // oil, gold, steel
    for (int line = 1; line <= 3; ++line)
        EXPECT_TRUE(find(kept[line - 1], find("node_" + std::to_string(line), find("node_have")))) << line;
}

TEST_F(BuildingsTest, WhatASkillNeedsIsToldAtItsLevelOnly)
{
    int32_t level = 2;
    // Gives the skills levels 2, 3, 4 and so on in the order of the table, and a VIP condition to
    // the first alone. The condition is set before the level is counted up, as it depends on the
    // same number.
    for (const auto& [sn, kind] : ConfSkillType::m_rows) {
        ConfSkill& skill = ConfSkill::m_rows.at(kind.skillSn);
        skill.needVipSn = level == 2 ? 3 : 0;
        skill.barrackLevel = level++;
    }
    const BuildingData& record = *unitOf(BuildingType::WeaponCommand)->getData();
    useBuilding(BuildingType::WeaponCommand, "btn_update");
    EXPECT_TRUE(sees("With VIP 3"));
    // Raised by one level, the open panel turns to level 3. The skill there has no VIP condition,
    // so the line about it must go while the unlock itself stays.
    say<msg::SCCommonBuilding>(engine::format(
        "building { id: %d confId: %d type: 27 sub: 1 x: %d y: %d status: 0 }", record.id, record.confid + 1, record.x, record.y - 24));
    EXPECT_TRUE(find("Unlocks", module(ModuleId::BuildingUpgrade)));
    EXPECT_FALSE(find("With VIP 3"));
}

TEST_F(PoorBuildingsTest, WhatIsMissingIsOfferedForDiamonds)
{
    // She has the gold for two of the three lowest walls.
    useBuilding(BuildingType::Wall, "Select row");
    visitor.wait(0.3);
    tap("btn_update");
    // Three walls at 50 make 150 gold. She has 120, so the dialog offers the missing 30.
    EXPECT_TRUE(sees("x 3"));
    EXPECT_TRUE(sees("150"));
    tap("btn_no");
    ASSERT_TRUE(module(ModuleId::TradeResDialog) && sees("30"));
    tap("btn_yes");
    sync();
    // Also true of the fourth wall, which was at level 2 before and must not have been raised with
    // the others.
    for (const BuildingUnit* wall : city().getBuildingsByType(BuildingType::Wall)) EXPECT_EQ(rowOfUnit(wall).level, 2);
    EXPECT_EQ(human().diamond(), 300 - CurrencyModel::Instance()->convertDiamond(CurrencyType::Gold, 30));

    // The scripts sell what a rock lacks.
    tapGround();
    const int64_t steel = human().steel();
    useBuilding(BuildingType::Obstacle, "Remove");
    ASSERT_TRUE(sees("You are short of this. Buy it with diamonds?") && sees("130"));
    // The first yes buys what is missing and lets the removal begin; the later one pays for
    // finishing it at once.
    tap("btn_yes");
    tap("btn_remove_speed");
    tap("btn_yes");
    ASSERT_TRUE(waitFor([] { return !unitOf(BuildingType::Obstacle); }));
    EXPECT_EQ(human().steel(), steel + rowOf<ConfSceneObject>(261003)->lootCount);

    tap("btn_buy");
    tap("btn_yes");
    // A builder costs 300 diamonds, and some of her 300 went into the purchases above. The game
    // refuses by itself, without a request to the server.
    EXPECT_TRUE(sees("You don't have enough diamonds*"));
    EXPECT_TRUE(received<msg::CSBuyBuildingQueue>().empty());
    tap("Cancel");
    expectServerAgrees();
}

TEST_F(PoorBuildingsTest, APriceFollowsFromWhatAnUnansweredPurchaseLeaves)
{
    // She has 120 gold, the wall takes 50 and the yard 200.
    server.behave({.delay = 1500});
    BuildingCSHelper::CSUpgradeBuilding(unitOf(BuildingType::Wall)->getUUID(), 0);
    useBuilding(BuildingType::Troops, "btn_update");
    tap("btn_no");
    // The wall's 50 count as spent already: 120 less 50 leaves 70, and 200 less 70 is 130. From
    // the untouched 120 the offer would have been 80, too little once the wall is paid.
    ASSERT_TRUE(sees("130"));
    const int64_t diamonds = human().diamond();
    tap("btn_yes");
    ASSERT_TRUE(waitFor([&] { return human().diamond() < diamonds; }));
    EXPECT_EQ(human().diamond(), diamonds - CurrencyModel::Instance()->convertDiamond(CurrencyType::Gold, 130));
}

TEST_F(PoorBuildingsTest, ChoicesAreKeptByTheServer)
{
    ModuleManager::Instance()->showModule(ModuleId::ChangeDeploy);
    tap("One by one");
    tap("Confirm");
    useBuilding(BuildingType::Troops, "Squad");
    tap("Second squad");
    // The third squad is refused, so the choice remains on the second, and that is what Confirm
    // sends.
    tap("Third squad");
    EXPECT_TRUE(sees("Needs headquarters level 6"));
    tap("Confirm");
    useBuilding(BuildingType::Dome, "Weapon");
    tap("Missile dome");
    // What was let go meanwhile keeps its weapon; news of it change no choice.
    ResponderManager::dispatch(Event::CityDeselectAsked);
    tap("Confirm");
    sync();
    EXPECT_TRUE(received<msg::CSChangeWeapon>().empty());
    useBuilding(BuildingType::Dome, "Weapon");
    tap("Missile dome");
    // News of the same dome arrives between choice and Confirm. The chosen weapon must survive it,
    // and this time the change is made.
    ResponderManager::dispatch(Event::BuildingChanged, unitOf(BuildingType::Dome)->getData());
    tap("Confirm");
    EXPECT_TRUE(sees("Missile dome(lv1)"));
    useBuilding(BuildingType::RallyFlag, "Patrol");
    // The button now offers the opposite of the order just given.
    EXPECT_TRUE(sees("Hold"));
    sync();

    // Everything below is read after a fresh login, so it comes from what the server stored.
    logInAgain();
    EXPECT_EQ(static_cast<HeaderQuarterData*>(unitOf(BuildingType::Headquarters)->getData())->mode, 1);
    // Squads count from 0, so the second is 1.
    EXPECT_EQ(unitOf<TroopUnit>(BuildingType::Troops)->getTroopData()->controlGroup, 1);
    EXPECT_EQ(rowOfUnit(unitOf(BuildingType::Dome)).name, "Missile dome");
    EXPECT_EQ(unitOf<RallyUnit>(BuildingType::RallyFlag)->getActorState(), RallyUnit::Patrolling);
}

// Room for units, production, stocks, and the property lines of the panels.
#include "engine/script/ScriptEngine.h"
#include "engine/text/Label.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuildStarLevel.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfSkill.h"
#include "game/config/CurrencyIcons.h"
#include "tests/support/WatchedScreens.h"
#include "game/config/ModuleId.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/BufferModel.h"
#include "game/model/CommonModel.h"
#include "game/model/CurrencyModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/MsgManager.h"
#include "tests/support/ModelTest.h"
#include "tests/support/ShownCity.h"
#include "game/city/scene/BaseCity.h"

#include <city.pb.h>
#include <lua.hpp>
#include <shared.pb.h>
#include <tech.pb.h>

using namespace varn;

// Checks the sums behind the city's army and stocks: room for units, costs, storage, refunds, and
// the lines that panels show for them. Each test loads small configuration tables, the helpers
// build server messages and hand them straight to the city model, and the results are read as
// return values, requests, events, notices or label texts. The selected building is looked up by
// selectedId at each call, so select() may come before the message that brings the building, and a
// later message changes what is found.
class CityArmyTest : public test::ModelTest {
protected:
    void SetUp() override
    {
        ModelTest::SetUp();
        shownCity.ofUnit = [this] { return ShownBuilding{city().getBuildingDataById(selectedId)}; };
        screens.onShowNotice = [this](const std::string& text, engine::Color3B) { notices.push_back(text); };
    }
    static MainCityModel& city() { return *MainCityModel::Instance(); }
    static msg::DHuman& player() { return PlayerModel::Instance()->getMutableHuman(); }
    // Sends the whole state of building 1, row 20, so each call replaces the units and the
    // remaining time of the call before. The returned record is the one that the model holds.
    static BaseTroopData* barracks(const std::vector<int32_t>& actors, int64_t leftTime = 0, int32_t status = 0)
    {
        msg::SCBuildingTroopTarmac message;
        message.mutable_building()->set_id(1);
        message.mutable_building()->set_confid(20);
        message.mutable_building()->set_status(status);
        message.set_lefttime(leftTime);
        for (const int32_t actor : actors) message.add_actors(actor);
        city().processTroopTarmacData(message);
        return city().getTroopDataById(1);
    }
    void select(int64_t id)
    {
        // The id is set before the model is told, so that a lookup during the call already finds
        // the right record. The unit is the same for all ids.
        selectedId = id;
        city().setCurrentSelectBuilding(unit);
    }
    // Sends a building without a production queue; for a troop building this is not the same as
    // barracks().
    static void build(int64_t id, int32_t confId, int32_t status = 0)
    {
        msg::SCCommonBuilding message;
        message.mutable_building()->set_id(id);
        message.mutable_building()->set_confid(confId);
        message.mutable_building()->set_status(status);
        city().processCommonBuildingData(message);
    }
    static void buff(int32_t buffClass, int32_t effect, int32_t value, int32_t percentage)
    {
        msg::SCBuffInfo message;
        auto* info = message.add_buffs();
        info->set_buffclass(buffClass);
        info->set_buffeffecttype(effect);
        info->set_addvalue(value);
        info->set_addpercentage(percentage);
        BufferModel::Instance()->saveBuffInfo(message);
    }
    static void share(const char* global, engine::Object* object)
    {
        // lua_setglobal takes the pushed object off the stack again, so the stack is left as it
        // was.
        engine::ScriptEngine::current()->stack()->pushObject(object);
        lua_setglobal(engine::ScriptEngine::current()->state(), global);
    }
    // The lines of a panel: panel.node_1.txt_num ...
    engine::Node* panel(int lines)
    {
        auto* panel = engine::Node::create();
        panel->setName("panel");
        scene->addChild(panel);
        for (int i = 1; i <= lines; ++i) {
            auto* line = engine::Node::create();
            line->setName("node_" + std::to_string(i));
            panel->addChild(line);
            for (const char* name : {"txt_name", "txt_num", "txt_other"}) {
                auto* label = engine::Label::create();
                label->setName(name);
                line->addChild(label);
            }
        }
        // The parent is returned, not the panel, because the paths used with it start with
        // "panel".
        return scene;
    }
    // The visible lines: "name number".
    std::vector<std::string> shown() const
    {
        std::vector<std::string> lines;
        // The loop ends at the first number without a node. Hidden lines are skipped, so the
        // position in the result may differ from the number of the node.
        for (int i = 1;; ++i) {
            const std::string path = "panel.node_" + std::to_string(i);
            const engine::Node* line = DisplayUtil::GetChildByName(scene, path);
            if (!line) return lines;
            if (!line->isVisible()) continue;
            const auto* number = DisplayUtil::find<engine::Label>(scene, path + ".txt_num");
            // A hidden number leaves the name with a trailing space, as in "gun ", which tells it
            // from a number that is shown.
            lines.push_back(
                DisplayUtil::find<engine::Label>(scene, path + ".txt_name")->text() + " " + (number->isVisible() ? number->text() : ""));
        }
    }

    test::ShownCity shownCity;
    BuildingUnit* const unit = shownCity.unit;
    int64_t selectedId = 0;
    std::vector<std::string> notices;

    test::WatchedScreens screens;
};

// Row 20 has room for 20. Unit 31 takes 5, so four fit; unit 41 takes 4, so five fit; unit 51
// takes 30 and never fits; unit 61 has no size at all.
constexpr const char* kArmy =
    "ConfBuilding = { { sn = 20, buildingType1 = 2, level = 3, housingSpace = 20 } },"
    "ConfActor = { { sn = 31, category = 3, population = 5, level = 2, trainingResource = 3, trainingCost = 10 }, { sn = 41, category = 4, population = 4, trainingResource = 3, trainingCost = 30 },"
    " { sn = 51, category = 5, population = 30 }, { sn = 61, category = 6 } }";

TEST_F(CityArmyTest, RoomForOneMore)
{
    tables(kArmy);
    select(1);
    struct Case {
        std::vector<int32_t> actors;
        int64_t leftTime;
        int32_t status;
        bool more, moreInBuilding, speedUp;
    };
    // Three units fill 15 of 20: a fourth still fits, but canAddArmyInBuilding() already says no.
    // With four the room is used up. While 500 is left of a production nothing can be added but it
    // can be sped up, and under construction neither is possible.
    for (const Case& c : {Case{{}, 0, 0, true, true, false}, Case{{31, 31}, 0, 0, true, true, false},
                          Case{{31, 31, 31}, 0, 0, true, false, false}, Case{{31, 31, 31, 31}, 0, 0, false, false, false},
                          Case{{}, 500, 0, false, false, true}, Case{{}, 0, BuildingStatus::UnderConstruction, false, false, false}}) {
        const BaseTroopData* troops = barracks(c.actors, c.leftTime, c.status);
        // The overload that takes a record and the one that takes none must give the same answer.
        EXPECT_EQ(city().canAddArmy(troops), c.more);
        EXPECT_EQ(city().canAddArmy(), c.more);
        EXPECT_EQ(city().canAddArmyInBuilding(unit), c.moreInBuilding);
        EXPECT_EQ(city().canSpeedUpAddArmy(), c.speedUp);
        EXPECT_EQ(city().isMyArmyEmpty(2), c.actors.empty());
        // Units of one kind form a single entry, however many there are.
        EXPECT_EQ(city().getMyArmyData().size(), c.actors.empty() ? 0u : 1u);
    }
    EXPECT_FALSE(city().canAddArmy(nullptr));
    EXPECT_EQ(logged("MainCityModel::canAddArmy:troopData is nullptr"), 1);
    barracks({999});
    EXPECT_TRUE(city().getMyArmyData().empty()); // a unit without a row
}

TEST_F(CityArmyTest, ProductionFillsTheBuildingOrOffersWhatIsMissing)
{
    tables(kArmy);
    // Collects each event for the scripts, so that a case can look into the offer it caused or
    // prove that there was none.
    run("offers = {} varn.ScriptEventManager:Instance():setEventName('CPP_2_LUA', function(event) offers[#offers + 1] = event end)");
    test::EventLog events({Event::ProductionAsked, Event::ProductionSwitchAsked});
    select(1);
    struct Case {
        std::vector<int32_t> held;
        int32_t type, sn;
        int64_t gold;
        std::vector<int> requests, events;
        size_t notices;
        const char* offer;
    };
    // Production fills the free room in one go: four units at 10 cost 40, so 39 gold lack 1 and
    // lead to an offer of '3,1'. With three held, one more costs 10. A full building gives a
    // notice however much gold there is. Changing to unit 41 costs 110, so 100 gold lack 10, and
    // that offer also carries the old type.
    const Case cases[] = {
        {{}, 3, 31, 40, {4015}, {170034}, 0, "#offers == 0"},
        {{},
         3,
         31,
         39,
         {},
         {},
         0,
         "offers[1].type == 1 and offers[1].data.funcType == '7' and offers[1].data.currencys == '3,1' and offers[1].data.params == '1,3,31' and offers[1].data.oldType == nil"},
        {{31, 31, 31}, 3, 31, 10, {4015}, {170034}, 0, "#offers == 0"},
        {{31, 31, 31, 31}, 3, 31, 99, {}, {}, 1, "#offers == 0"},
        {{31, 31, 31, 31}, 4, 41, 110, {4027}, {170035}, 0, "#offers == 0"}, // 5 x 30 - 4 x 10
        {{31, 31, 31, 31},
         4,
         41,
         100,
         {},
         {},
         0,
         "offers[1].data.funcType == '18' and offers[1].data.currencys == '3,10' and offers[1].data.oldType == '3'"},
        {{}, 5, 51, 99, {}, {}, 1, "#offers == 0"}, // too big
        {{}, 6, 61, 99, {}, {}, 1, "#offers == 0"}, // a row without a size
    };
    for (const Case& c : cases) {
        barracks(c.held);
        player().set_gold(c.gold);
        MsgManager::Instance()->deeds().clear(); // the last one has been answered
        city().createArmy(c.type, c.sn, false);
        EXPECT_EQ(sent(), c.requests);
        EXPECT_EQ(events.take(), c.events);
        EXPECT_EQ(std::exchange(notices, {}).size(), c.notices);
        // The last offer made is kept for the end, and the list starts empty for the next case.
        // Cases without an offer leave the kept one alone.
        run("assert(" + std::string(c.offer) + ") last, offers = offers[1] or last, {}");
    }
    // The kept offer is the one for the change of units, so the event is that of a change. Calling
    // its function twice must not ask twice.
    run("last.data.objects[1]:doFunc() last.data.objects[1]:doFunc()"); // bought: told once
    EXPECT_EQ(events.take(), std::vector<int>{170035});
}

TEST_F(CityArmyTest, StocksAndStorage)
{
    tables(
        "ConfBuilding = { { sn = 1, buildingType1 = 4, storedResourceType1 = 3, maxStoredResource1 = 1000, storedResourceType2 = 6, maxStoredResource2 = 70 }, { sn = 2, buildingType1 = 5 } }");
    // Adds a fixed 50 and 10 percent to the storage.
    buff(2, 23001, 50, 10);
    build(1, 1);
    build(2, 2);
    // A storage under construction holds nothing yet; if it counted, the maximum would be higher
    // by another 1000 and its share.
    build(3, 1, BuildingStatus::UnderConstruction);
    city().updateResMaxValues();
    // The row's 1000 and its 10 percent make 1100, and the fixed 50 counts twice. Resource 4 has
    // no storage of its own and shows the same two 50s as 100, while resource 6 gets no bonus and
    // stays at 70.
    EXPECT_EQ(city().getResMax(3), 50 + 1000 + 100 + 50);
    EXPECT_EQ(city().getResMax(4), 100);
    EXPECT_EQ(city().getResMax(6), 70);

    player().set_gold(5'000'000'000); // beyond 32 bits
    player().set_crystal(90);
    player().set_load(450);
    player().set_loadmax(500);
    player().set_challenge(7);
    // Amounts are returned in 32 bits: five thousand million is cut to the largest value instead
    // of wrapping round to a wrong or negative one.
    EXPECT_EQ(city().getResCurrent(3), INT32_MAX);
    EXPECT_TRUE(city().isResFull(3));
    EXPECT_FALSE(city().isResFull(6));
    // Number 8 reads the load, 450, and not its limit of 500.
    EXPECT_EQ(city().getResCurrent(8), 450);
    EXPECT_EQ(city().getResCurrent(10), 0);

    tables("ConfBuilding = { { sn = 1, storedResourceType1 = 3, maxStoredResource1 = 2000000000 } }");
    city().updateResMaxValues();
    // 2,000,000,000 and 10 percent are 2,200,000,000, above the limit of 2,147,483,647, so the sum
    // has to be cut off too.
    EXPECT_EQ(city().getResMax(3), INT32_MAX);
}

TEST_F(CityArmyTest, OnlyABuildingWhoseQueueWasToldIsATroopBuilding)
{
    tables(kArmy);
    build(1, 20);
    // The row alone already makes a troop record, but it does not count as room for units until
    // the message with its queue has come.
    EXPECT_TRUE(dynamic_cast<TroopData*>(city().getBuildingDataById(1)));
    EXPECT_FALSE(city().canAddArmy());
    barracks({31, 31, 31});
    // The id is set without select(), so this test has not yet told the model of a selected
    // building when canAddArmy() is asked; the unit still finds its record.
    selectedId = 1;
    share("node", unit);
    // The script calls reach the same answers: 15 of 20 leaves room in general but not for
    // canAddArmyInBuilding(). The count of 0 shows that getTroopData(1) returns no value at all,
    // not even nil.
    run("city = varn.MainCityModel:Instance() assert(city:canAddArmy() and not city:canAddArmyInBuilding(node) and select('#', city:getTroopData(1)) == 0)");
    barracks({31});
    // A missing unit gives false instead of an error, and the selected id reaches the scripts as a
    // text.
    run("assert(city:canAddArmyInBuilding(node) and not city:canAddArmyInBuilding(nil))"
        "city:setCurrentSelectBuilding(node) assert(city:getCurrentSelectBuildingId() == '1')");
}

TEST_F(CityArmyTest, FinishingAllProductionCostsTheSumOfItsSeconds)
{
    // One second costs one diamond, so the cost below is simply the sum of the seconds.
    tables("ConfTimePrice = { { sn = 1, time = 1, diamond = 1 } }");
    const auto map = engine::RefPtr<BaseCity>::adopt(new BaseCity());
    screens.onIsModuleShown = [](int module) { return module == ModuleId::MainCity; };
    const auto training = [](int32_t seconds) { return ShownBuilding{.firstSeconds = 5000, .secondSeconds = seconds, .producing = true}; };
    // The middle building is not producing, so its 30 seconds must not count, and neither do the
    // firstSeconds of the others. That leaves 100 + 100 + 7 = 207, with the rally flag included.
    shownCity.ofType[BuildingType::Troops] = {training(100), {.secondSeconds = 30}, training(100)};
    shownCity.ofType[BuildingType::RallyFlag] = {training(7)};
    // Before a city is set there are no buildings to add up, and the cost is 1, not 0.
    EXPECT_EQ(CurrencyModel::Instance()->getAllActorSpeedUpCost(), 1);
    city().setCity(map.get());
    EXPECT_EQ(CurrencyModel::Instance()->getAllActorSpeedUpCost(), 207);
}

TEST_F(CityArmyTest, CancellingWarnsOfARefundThatNoStorageHolds)
{
    tables("ConfBuilding = { { sn = 20, name = 'Yard', buildingType1 = 2, storedResourceType1 = 3, maxStoredResource1 = 100 } },"
           "ConfActor = { { sn = 31, name = 'Tank', trainingResource = 3, trainingCost = 10 } }");
    texts("tips_res_full_content_army = 'full: %s', tips_speedup_army_cancel_content = 'cancel: %s'");
    barracks({}, 500);
    // The maximum is worked out by this call from the buildings known so far, so it has to follow
    // the message that brings the building.
    city().updateResMaxValues();
    select(1);
    shownCity.ofUnit = [] { return ShownBuilding{.record = city().getBuildingDataById(1), .producing = true, .producedActor = 31}; };
    // The question is not answered, so nothing is cancelled and the second round meets the same
    // production.
    screens.onShowTipAskModule = [this](const std::string&, const std::string& text, auto&&...) { notices.push_back(text); };
    // The storage holds 100. The text changes between 95 and 96, which fits a refund of 5, half
    // the cost of 10: 95 + 5 just fits, 96 + 5 does not.
    for (const int64_t gold : {95, 96}) {
        player().set_gold(gold);
        CommonModel::Instance()->showDefendArmyModule();
    }
    EXPECT_EQ(notices, (std::vector<std::string>{"cancel: Yard", "full: Tank"}));
}

TEST_F(CityArmyTest, CostsFillTheirSlotsAndWhatIsMissingIsRed)
{
    tables(
        "ConfBuilding = { { sn = 1, upgradeResource1 = 3, upgradeCost1 = 100, upgradeResource2 = 4, upgradeResource3 = 5, upgradeCost3 = 20 } },"
        "ConfTech = { { sn = 1, upgradeResource2 = 3, upgradeCost2 = 9 } }");
    player().set_gold(300);
    share("node", panel(5));
    const auto colorOf = [&](const char* slot) {
        return DisplayUtil::find<engine::Label>(scene, std::string("panel.") + slot + ".txt_num")->color();
    };
    // The costs are taken three times: 100 becomes 300 and 20 becomes 60. The second resource has
    // no cost and is passed over, so the third moves up into node_2.
    run("varn.MainCityModel:Instance():setupBuildingCostNode(node, 'panel', 1, 3)");
    EXPECT_EQ(shown(), (std::vector<std::string>{" 300", " 60"}));
    // Exactly 300 gold is held, which is enough; of the other resource there is nothing, so its 60
    // is red.
    EXPECT_EQ(colorOf("node_1"), engine::Color3B(255, 255, 255));
    EXPECT_EQ(colorOf("node_2"), amountColor(false));
    run("varn.MainCityModel:Instance():setupTechCostNode(node, 'panel', 1)");
    EXPECT_EQ(shown(), std::vector<std::string>{" 9"});
    // The slot was red from the call before, so the colour has to be set again also when there is
    // enough.
    EXPECT_EQ(colorOf("node_2"), engine::Color3B(255, 255, 255));
}

TEST_F(CityArmyTest, SkillLinesCompareWithTheNextLevelOrTheUpgrade)
{
    // Row 2 is the next level of row 1 and row 9 is its upgrade. Damage goes from 30 to 42, the
    // duration from 5 to 4.5, the range from 10 to 25.
    tables(
        "ConfSkill = { { sn = 1, nextLevelSn = 2, damage1 = 30, skillPersist = 5, addRange = 10, attributeInfo1 = 14, attributeInfo2 = 23, attributeInfo3 = 15, special2Desc = 'burns' },"
        " { sn = 2, damage1 = 42, skillPersist = 4.5, upgradeExp = 6, attributeInfo1 = 15, attributeInfo2 = 14 }, { sn = 9, addRange = 25, attributeInfo1 = 46 } },"
        "ConfSkillAttributeInfo = { { sn = 14, info = 'damage' }, { sn = 15, info = 'exp' }, { sn = 23, info = 'lasts' }, { sn = 46, info = 'range' } },"
        "ConfTacticalUpgrade = { { sn = 9 } }");
    share("node", panel(10));
    using Lines = std::vector<std::string>;
    // The cases share one panel and build on each other. In the first, damage is the second
    // attribute and stands in node_2, since exp has nothing to show without a next level; so the
    // second case can fill node_1 above it. With upgrade 9, node_2 holds the description: its
    // number is hidden and the name 'lasts' is left from the case before.
    const std::pair<const char*, Lines> cases[] = {
        {"Node(node, 'panel', 2, true, true)", {"damage 42"}},
        {"Value(node, 'panel.node_1', 14, 1, true)", {"damage 30+12", "damage 42"}},
        {"Node(node, 'panel', 1, true, true)", {"damage 30+12", "lasts 5", "exp +6", " "}}, // half a second less is not 50
        {"Node(node, 'panel', 1, true, false, 9)", {"range 10%+15%", "lasts "}},
        {"Value(node, 'panel.node_2', 23, 1, true)", {"range 10%+15%", "lasts 5"}}, // where the description stood
    };
    for (const auto& [call, lines] : cases) {
        run(std::string("varn.MainCityModel:Instance():setupSkillProperty") + call);
        EXPECT_EQ(shown(), lines) << call;
    }
    // The description goes into the third label. In the case with four lines it stood in node_4,
    // where name and number showed nothing.
    EXPECT_EQ(DisplayUtil::find<engine::Label>(scene, "panel.node_4.txt_other")->text(), "burns");
}

TEST_F(CityArmyTest, BuildingLinesAddUpEveryBonus)
{
    tables(
        "ConfBuilding = { { sn = 1, buildingType1 = 9, buildingClass = 7, level = 1, nextLevelSn = 2, hp = 1000, damage = 50, attributeInfo1 = 45, attributeInfo2 = 44, attributeInfo3 = 1, attributeInfo4 = 15, attributeInfo5 = 10, weapon1Desc = 'gun' },"
        " { sn = 2, buildingType1 = 9, level = 2, hp = 1200, buildExp = 7, storedResourceType1 = 3, maxStoredResource1 = 30 }, { sn = 50, buildingType1 = 5, level = 1 } },"
        "ConfBuildAttributeInfo = { { sn = 1, info = 'hp' }, { sn = 10, info = 'gold' }, { sn = 15, info = 'exp' }, { sn = 44, info = 'item' }, { sn = 45, info = 'levels' } },"
        "ConfTechnology = { { sn = 600, technologyType = 6, effectNum = 10 } }, ConfBuildStarLevel = { { sn = 5, hitpointsAdd = 20 } }");
    // The technique reaches the model as a research building with technique 600, whose effect of
    // 10 raises the hit points by 10 percent.
    msg::SCBuildingResearchAgency research;
    research.mutable_building()->set_id(9);
    research.mutable_building()->set_confid(50);
    research.add_militarytechs()->set_id(600);
    city().processResearchAgencyData(research);

    engine::Node* node = panel(16);
    const auto* level = rowOf<ConfBuilding>(1);
    using Lines = std::vector<std::string>;
    // Neither levels that are allowed nor an item: both leave their line to the next attribute.
    city().setupBuildingPropertyNode(node, "panel", level, true, true, nullptr);
    // With the technique 1000 becomes 1100, and the next level's 1200 becomes 1320, hence +220.
    // Exp and gold come from the next row alone: +7, and 0 growing by 30.
    EXPECT_EQ(shown(), (Lines{"hp 1100+220", "exp +7", "gold 0+30", "gun "}));
    city().setupBuildingPropertyNode(node, "panel", level, false, false, rowOf<ConfBuildStarLevel>(5));
    // The 10 percent of the technique and the 20 of the star level are added before they are
    // applied: 1000 x 1.3 = 1300, not 1000 x 1.1 x 1.2 = 1320. Exp, a gain of the next level,
    // disappears without it.
    EXPECT_EQ(shown(), (Lines{"hp 1300", "gold 0", "gun "}));
    buff(1, 6001, 100, 10); // before the other bonuses
    // The defense of 950 counts as 10 percent, and the entry that cannot be parsed adds nothing.
    city().setHeroAdditionInfo({{"9", R"({"defense":950})"}, {"x", "no json"}});
    build(1, 1);
    select(1);
    city().setupBuildingPropertyNode(node, "panel", level, false, false, nullptr);
    // The buff comes first: 1000 + 100 + 10 percent of 1000 = 1200. The other two shares are added
    // up and applied to that: 1200 x 1.2 = 1440.
    EXPECT_EQ(shown()[0], "hp 1440"); // 1200, and 10 % of techniques and 10 % of the hero
    city().setupBuildingPropertyNode(node, "panel", rowOf<ConfBuilding>(2), true, false, nullptr);
    // Row 2 names no attributes, so the lines left from the call before must all be hidden.
    EXPECT_EQ(shown(), Lines());
}

TEST_F(CityArmyTest, UnitLinesLeaveOutSkinsWhenAskedFor)
{
    tables(
        "ConfActor = { { sn = 1, category = 3, hp = 100, damage1 = 10, nextLevelSn = 2, attributeInfo1 = 1, attributeInfo2 = 14, attributeInfo3 = 36, attackTargetText = 'land', special1Desc = 'runs' },"
        " { sn = 2, category = 3, hp = 150, damage1 = 12 } },"
        "ConfActorAttributeInfo = { { sn = 1, info = 'hp' }, { sn = 14, info = 'damage' }, { sn = 36, info = 'target' } },"
        "ConfStarLevel = { { sn = 1, category = 3, starLevel = 1, hitpointsAdd = 10 }, { sn = 2, category = 3, starLevel = 1, hitpointsAdd = 50 } }");
    engine::Node* node = panel(12);
    using Lines = std::vector<std::string>;
    // The script answers with whatever the global holds at the time of the call, so each case has
    // to share its answer before the panel is filled.
    run("varn.ScriptEventManager:Instance():setEventName('CAL_ACTOR_SKIN_CALLBACK', function(unit) assert(unit['14'] == '1') return answer end)");
    struct Case {
        const char* answer;
        bool plain;
        Lines lines;
    };
    // The star level adds 50 percent: 100 becomes 150, and the next level's 150 becomes 225, hence
    // +75. The skin then raises 150 by 20 percent to 180 and damage 10 by 5 to 15, but leaves the
    // differences alone. An answer without three parts counts as no skin.
    for (const Case& c :
         {Case{"5,20,1", false, {"hp 180+75", "damage 15+2", "target land", "runs "}}, // the last of equal star levels counts
          Case{"5,20,1", true, {"hp 150+75", "damage 10+2", "target land", "runs "}},
          Case{"120", false, {"hp 150+75", "damage 10+2", "target land", "runs "}}}) {
        const engine::RefPtr<engine::StringObject> answer = engine::StringObject::create(c.answer);
        share("answer", answer);
        // The result is 5, one more than the four lines that were filled.
        EXPECT_EQ(city().setupActorPropertyNode(node, "panel", rowOf<ConfActor>(1), true, false, c.plain), 5);
        EXPECT_EQ(shown(), c.lines);
    }
}

// A scouted city and a resource city, over the player's own.
#include "game/animation/ActorAnimation.h"
#include "game/animation/FAnimation.h"
#include "game/city/building/TroopUnits.h"
#include "game/city/scene/OtherCityModules.h"
#include "game/city/scene/ResCity.h"
#include "game/city/scene/ScoutCity.h"
#include "game/city/unit/ActorUnit.h"
#include "game/config/ConfActor.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/net/requests/WorldCSHelper.h"
#include "server/Neighbours.h"
#include "tests/support/CityTest.h"
#include "tests/support/SampleUnits.h"

#include <army.pb.h>
#include <world.pb.h>

using namespace varn;

class OtherCitiesTest : public test::CityTest {
protected:
    // The type is part of the number: 171002 / 10000 = 17. The coordinates are those of the
    // messages, in which y is 24 less than in the fortress on the screen.
    static std::string building(int id, int confId, int x, int y)
    {
        return engine::format("{ id: %d confId: %d type: %d sub: 1 x: %d y: %d status: 0 }", id, confId, confId / 10000, x, y);
    }
    // The view is moved to the building first, so that it can be touched. The point holds only
    // until the view moves again and should be asked for just before its use.
    Vec2 pointOf(BaseCity& other, int64_t id)
    {
        other.setToPos(other.getBuildingUnitByID(id)->position());
        return other.getBuildingUnitByID(id)->toWorld({0, 10});
    }
    // One of the nodes shown is not a marker and is taken off.
    static size_t markersOf(BaseCity& other) { return shown(other.getMapLayer(MapLayer::Defence)).size() - 1; }
};

TEST_F(OtherCitiesTest, AScoutSeesBuildingsButNoMinesAndNoSecrets)
{
    const auto viewed = [](int id, int confId, int x, int y, const std::string& more = {}) {
        return " buildings { buildingInfo " + building(id, confId, x, y) + more + " }";
    };
    // Of the five landing cells -4 and 9999999 lie on no map, which leaves the three markers
    // counted below. Buildings 7 and 8 are of one kind on the same cell: the second is left out
    // and the server is told of the overlap, with the owner's id.
    say<msg::SCViewFortress>(
        "isPlayer: true isVisit: false isOwner: true crystalReward: 0 stageId: 1 humanInfo { id: 42 } groundArea: [0, 59, -4, 9999999] airArea: 1" +
        viewed(1, 11004, 26, 16, " hp: 7800") + viewed(2, 171002, 20, 16, " hp: 1500 damage1: 60 atkAdd: 50 atkValueAdd: 5") +
        viewed(3, 101001, 32, 16, " hp: 2600 damage1: 130") + viewed(4, 121001, 24, 12) +
        viewed(5, 111001, 26, 10, " soldiers: [1001, 1001]") + viewed(6, 181001, 20, 10) + viewed(7, 81001, 25, 14) +
        viewed(8, 81001, 25, 14) + viewed(9, 141001, 32, 10, " hp: 1800 damage1: 90 leftTime: 600000"));
    ScoutCity& other = *ModuleManager::Instance()->get<ScoutCityModule>(ModuleId::ScoutedCity)->getCity();
    // The message says row 16, and the city puts 24 rows before it.
    EXPECT_EQ(other.getBuildingUnitByID(1)->getGridPos(), Vec2(26, 40));
    EXPECT_FALSE(other.getBuildingUnitByID(4) || other.getBuildingUnitByID(8));
    EXPECT_EQ(other.getActors().size(), 2u);
    EXPECT_TRUE(other.getBuildingUnitByID(1)->getConf()->image.ends_with("_foe")) << "in the enemy's colour, be he the lord of a place";
    EXPECT_FALSE(find("btn_collect", &other));
    EXPECT_EQ(markersOf(other), 3u);
    EXPECT_EQ(other.getMapData().getGridValue(1, 25), 0);
    sync();
    EXPECT_EQ(last<msg::CSBuildingOverlap>().humanid(), 42);

    // Besides the words the number of lines is compared, so a line too many would show up as well.
    // The mortar's damage is 60 with 50 per cent and then 5 added: 60 * 1.5 + 5 = 95.
    const struct {
        int64_t id;
        std::vector<std::string> lines;
    } cases[] = {
        {1, {"Headquarters", "Level 4", "Hit points: 7800"}},
        {3, {"????", "????", "????", "????"}},
        {9, {"Cannon Level 1", "Hit points: 1800", "Damage: 90", "Powered up for*"}},
        {2, {"Mortar Level 2", "Hit points: 1500", "Damage: 95"}},
    };
    for (const auto& [id, lines] : cases) {
        tapAt(pointOf(other, id));
        for (const std::string& line : lines)
            EXPECT_TRUE(find(line, other.getBuildingInfoView())) << line << " in " << screen(other.getBuildingInfoView());
        EXPECT_EQ(std::ranges::count_if(shown(other.getBuildingInfoView()), [](engine::Node* node) { return !wordsOf(node).empty(); }),
                  std::ssize(lines));
    }
    EXPECT_TRUE(other.getBuildingInfoView()->parent() == &other && other.getBuildingInfoView()->localZ() == 6) << "as scripts expect it";
    picture("city-scouted");
    visitor.drag(pointOf(other, 2), {100, 100});
    // The drag may move the view but not the building, which still stands at row 16 + 24 = 40.
    EXPECT_EQ(other.getBuildingUnitByID(2)->getGridPos(), Vec2(20, 40));
    // The last building looked at was number 2, so this second tap on it closes its description.
    tapAt(pointOf(other, 2));
    EXPECT_TRUE(waitFor([&] { return !other.getBuildingInfoView()->isShown(); }));
    EXPECT_FALSE(selected()) << "no touch has reached the own city";

    ModuleManager::Instance()->removeModule(ModuleId::ScoutedCity);
    step();
    // With the scouted city gone the player's own has to take touches again.
    select(unitOf(BuildingType::Headquarters));
    EXPECT_TRUE(isInOrder());
}

TEST_F(OtherCitiesTest, SoldiersWearTheSkinsOfTheCitysOwner)
{
    const auto& rifleman = *rowOf<ConfActor>(test::kRifleman);
    // The player wears this skin herself. In the first round the city's owner wears none, so a
    // skin taken from the wrong person would show at once.
    say<msg::SCActorSkinInit>("skinInfos { actorType: 1 skinId: 101 }");
    for (const auto& [worn, image] :
         {std::pair<std::string, std::string>{"", rifleman.battleImage}, {"actorType: 1 skinSn: 101", "grenadier"}}) {
        say<msg::SCViewFortress>(
            "isPlayer: true isVisit: true crystalReward: 0 stageId: 1 humanInfo { id: 42 } buildings { buildingInfo " +
            building(5, 111001, 26, 10) + " soldiers: 1001 }" + (worn.empty() ? "" : " targetSkinInfos { " + worn + " }"));
        const ScoutCity& other = *ModuleManager::Instance()->get<ScoutCityModule>(ModuleId::ScoutedCity)->getCity();
        EXPECT_EQ(other.getActors().front()->getConf()->image, image);
    }
}

TEST_F(OtherCitiesTest, AResourceCityIsRearrangedClearOfItsLandingAreas)
{
    // Cells are numbered column by column, with 58 to a column.
    const auto indexOf = [](int x, int y) { return std::to_string(y + x * 58); };
    // One of the three landing cells is on the map, (33, 28), and gives the single marker below.
    // The other two lie outside and must be passed over.
    say<msg::SCEnterContestedFortress>(
        "id: 31 mapId: 11 buildings " + building(1, 91001, 28, 28) + " buildings " + building(2, 191001, 22, 22) + " airArea: [" +
        indexOf(33, 28) + ", -1, 99999] blockArea: " + indexOf(10, 10));
    ResCity& other = *ModuleManager::Instance()->get<ResCityModule>(ModuleId::ResourceCity)->getCity();
    BuildingUnit* tower = other.getBuildingUnitByID(1);
    const auto dragBy = [&](const Vec2& cells) {
        // A cell is 40 units long. The way is turned from the grid to the screen and multiplied by
        // the scale, because a finger moves in units of the screen and not of the city.
        const Vec2 from = pointOf(other, 1), way = MapUtils::isometricToNormal(cells * 40) * other.scale();
        visitor.drag(from, from + way * (8.f / 7));
        sync();
    };
    EXPECT_EQ(markersOf(other), 1u);
    const auto lookOfStore = [&] {
        std::vector<engine::SpriteFrame*> frames;
        // The frames on display are compared one by one, so the store's picture must not change in
        // any part during the ten steps below.
        for (const FAnimation* part : other.getBuildingUnitByID(2)->getActor()->getFAnimations()) frames.push_back(part->spriteFrame());
        return frames;
    };
    const auto full = lookOfStore();
    for (int i = 0; i < 10; ++i) {
        step(1, 0.1);
        EXPECT_EQ(lookOfStore(), full) << "nobody takes anything out";
    }
    tapAt(pointOf(other, 1));
    // Only a selected building follows the finger, so without this the drags below would test
    // nothing.
    ASSERT_EQ(other.getCurrentBuilding(), tower);

    // The tower is brought from (28, 28) to (32, 28), against the landing cell (33, 28). It may
    // not be put down there and stays in the hand. Four rows further on it is clear, and only this
    // last place is sent.
    dragBy({4, 0});
    EXPECT_FALSE(tower->isLayDown());
    EXPECT_EQ(markersOf(other), 2u);
    picture("city-resource");
    dragBy({0, 4});
    EXPECT_EQ(markersOf(other), 1u);
    EXPECT_EQ(last<msg::CSMoveContestedBuilding>().ShortDebugString(), "fortressId: 31 buildingId: 1 x: 32 y: 32");
    // The message for the player's own city must not be used here, or a building with the same id
    // at home would be moved.
    EXPECT_TRUE(received<msg::CSMoveBuilding>().empty());
}

TEST_F(OtherCitiesTest, NewsFromHomeLeaveAVisitAloneAndAreToldAfterwards)
{
    // ASSERT_TRUE leaves only the lambda when it fails, not the test, and can stand here because
    // the lambda returns nothing.
    const auto visit = [this] {
        CommonCSHelper::CSViewPlayer(server::neighbours(server.world()).front()->human().id());
        ASSERT_TRUE(sees("Home"));
    };
    visit();
    const BuildingUnit* headquarters = unitOf(BuildingType::Headquarters);
    const Vec2 cell = headquarters->getGridPos();
    // The message counts y from another row than the map, so the 24 that the city adds are taken
    // off again. The number 11002 stands for the second level.
    say<msg::SCBuildingHeadQuarters>("mode: 0 building " + building(static_cast<int>(headquarters->getUUID()), 11002,
                                                                    static_cast<int>(cell.x), static_cast<int>(cell.y) - 24));
    // The window about the new level must not open over the visit. It is held back until the
    // player is at home again.
    EXPECT_FALSE(module(ModuleId::BuildingUnlock));
    tap("Home");
    EXPECT_TRUE(waitFor([] { return module(ModuleId::BuildingUnlock); })) << "what the new level brings";

    visit();
    // A soldier unlocked at home is another piece of news that must not end the visit.
    say<msg::SCSoldierActive>("activeActor { actorTypes: 3 sn: 1010 }");
    EXPECT_TRUE(module(ModuleId::ScoutedCity) && module(ModuleId::VisitUi));
}

TEST_F(OtherCitiesTest, ANeighbourIsVisitedAndLeft)
{
    // The list is global, so the script at the end can read it. The order in which pairs goes
    // through the table does not matter, since every event brings its own word.
    run(R"(heard = {}
           for event, word in pairs { [970811] = "entered", [970605] = "removed", [970812] = "left" } do
               require("handovers").onEvent(event, function() table.insert(heard, word) end)
           end)");
    const auto neighbours = server::neighbours(server.world());
    CommonCSHelper::CSViewPlayer(neighbours.front()->human().id());
    ASSERT_TRUE(sees(neighbours.front()->human().name()));
    const server::saved::Player& neighbour = *neighbours.back();
    // The second visit begins during the first. The words at the end show the order: the first
    // city is removed and left before the next is entered.
    CommonCSHelper::CSViewPlayer(neighbour.human().id());
    ASSERT_TRUE(sees(neighbour.human().name()));
    ScoutCity& other = *ModuleManager::Instance()->get<ScoutCityModule>(ModuleId::ScoutedCity)->getCity();
    ASSERT_TRUE(other.getBuildingByType(BuildingType::Headquarters));
    // A city that is visited keeps its usual look; the enemy's colour belongs to scouting.
    EXPECT_FALSE(other.getBuildingByType(BuildingType::Headquarters)->getConf()->image.ends_with("_foe"));
    picture("city-visited");
    tap("Home");
    ASSERT_TRUE(sees("Build"));
    EXPECT_FALSE(module(ModuleId::ScoutedCity) || module(ModuleId::VisitUi));
    run(R"(heard = table.concat(heard, " ") assert(heard == "entered removed left entered removed left", heard))");

    CommonCSHelper::CSViewPlayer(-5);
    EXPECT_TRUE(sees("There is no such player."));
}

TEST_F(OtherCitiesTest, OnASlowLineABaseOpensOnlyForWhoStillWaits)
{
    constexpr int32_t kGarrison = 1001001;
    server.behave({.delay = 3'000});
    CommonCSHelper::CSViewPlayer(server::neighbours(server.world()).back()->human().id());
    // The answer takes 3 seconds. After one the player opens her bag, and 4 more let the answer
    // arrive: it comes too late and must not open the city over the bag.
    visitor.wait(1);
    tap("Bag");
    visitor.wait(4);
    EXPECT_TRUE(module(ModuleId::Bag) && !module(ModuleId::ScoutedCity));
    press(engine::Key::Back);

    // The busy case goes first, because the other leaves the scouted city open, and after that its
    // absence could no longer be checked. The 8 seconds are well beyond the server's delay of 3,
    // so the answer is in before the look.
    for (const bool isBusy : {true, false}) {
        WorldCSHelper::CSViewFortress(kGarrison, false);
        if (isBusy) select(unitOf(BuildingType::Headquarters));
        visitor.wait(8);
        EXPECT_EQ(module(ModuleId::ScoutedCity) == nullptr, isBusy) << "with a building in her hand";
    }
}

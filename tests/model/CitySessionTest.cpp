// A player who has come far logs in at the local server. His city is read back through the models and the scripts,
// and follows what he trains and researches.
#include "engine/base/Format.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfBuilding.h"
#include "game/config/ConfTech.h"
#include "game/model/CurrencyModel.h"
#include "game/model/PlayerModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/requests/BuildingCSHelper.h"
#include "game/net/requests/ResourceCSHelper.h"
#include "host/NewFolder.h"
#include "tests/net/Connected.h"
#include "tests/support/SampleUnits.h"

#include <shop.pb.h>

#include <fstream>
#include <typeindex>

using namespace varn;

namespace {

using test::kGunner, test::kPatrolBoat, test::kRifleman, test::kTank;
// The order fixes the numbers, and the scripts below write them out: one(2) is the yard, one(7)
// the tower, one(12) the statue. The x position is derived from them too. A new building therefore
// belongs at the end, as Factory does.
enum Id : int64_t {
    Base = 1,
    Yard,
    Lab,
    Flag,
    Command,
    Vault,
    Tower,
    Mine,
    Barracks,
    Bunker,
    Smelter,
    Statue,
    Dock,
    Ship,
    Harbour,
    SeaFlag,
    Factory
};

// One building as the server's file has it, together with what the client must make of it. kind is
// the C++ type of the record and className the name scripts see; they may differ, as for the dock,
// which scripts know as plain BuildingData.
struct Standing {
    Id id;
    int32_t type;
    int32_t level;
    const char* more;
    std::type_index kind;
    const char* className;
};
// The flag at sea is left out on purpose: the building list must be as long as this table, and
// that flag is looked up separately.
const Standing kCity[] = {
    {Base, 1, 4, "", typeid(HeaderQuarterData), "HeaderQuarterData"},
    {Yard, 2, 1, "place: 1 actors: [1001, 1001, 1001]", typeid(TroopData), "BaseTroopData"},
    {Lab, 5, 2, "", typeid(ResearchData), "ResearchData"},
    {Flag, 11, 1, "actors: 1002", typeid(FlagData), "FlagData"},
    {Command, 27, 1, "", typeid(WeaponCommandData), "BuildingData"},
    {Vault, 19, 1, "", typeid(StorageData), "StorageData"},
    {Tower, 9, 3, "", typeid(DefenceData), "DefenceData"},
    {Mine, 18, 1, "", typeid(BuildingData), "BuildingData"},
    {Barracks, 31, 2, "", typeid(BuildingData), "BuildingData"},
    {Factory, 32, 2, "", typeid(BuildingData), "BuildingData"},
    {Bunker, 3, 1, "", typeid(BunkerData), "BunkerData"},
    {Smelter, 37, 1, "", typeid(TitaniumData), "TitaniumData"},
    {Statue, 45, 1, "place: 2", typeid(DecoData), "DecoData"},
    {Dock, 71, 1, "", typeid(DockData), "BuildingData"},
    {Ship, 72, 1, "place: 1", typeid(LandingShipData), "BaseTroopData"},
    {Harbour, 73, 1, "place: 1 actors: 1004", typeid(NavyTroopData), "BaseTroopData"},
};

// Gives the configuration row of a type and level, for example 9 * 10000 + 1000 + 3 = 91003 for
// the tower at level 3.
int32_t rowOfLevel(int32_t type, int32_t level) { return type * 10000 + 1000 + level; }

// Writes one entry in protobuf text format. more is pasted in as it stands, so it has to be valid
// fields of the same message. With x at three times the id, a test can tell from the position
// which building it got.
std::string building(int64_t id, int32_t type, int32_t level, const char* more)
{
    return engine::format("buildings { common { id: %d confId: %d type: %d sub: 1 x: %d y: 10 status: 0 } %s }\n", id,
                          rowOfLevel(type, level), type, 3 * id, more);
}

// As the server has kept her.
std::string folderWithAnna()
{
    const std::filesystem::path folder = newFolder();
    std::ofstream file(folder / "players.txt");
    // The brace of the player stays open here and is closed after the technologies, so that
    // buildings, workers and lines become part of the player.
    file << "players { account: 'anna' human { id: 77 name: 'Anna' level: 9 diamond: 400 gold: 6000 oil: 100 steel: 2000 }\n";
    for (const Standing& each : kCity) file << building(each.id, each.type, each.level, each.more);
    file << building(SeaFlag, 11, 1, "atSea: true actors: 1004")
         << "workers { id: 50 status: 0 buildingId: 0 leftTime: 0 lifeTime: 0 leftLifeTime: 0 hasSpeedUp: false }\n"
         << "lines { id: 60 techId: 0 leftTime: 0 lifeTime: 0 leftLifeTime: 0 hasSpeedUp: false type: 1 }\n"
         << "techs: [1001, 1102, 1003, 1004] }";
    // The stream is closed when the function returns, so the file is complete on disk before the
    // server is given the folder.
    return folder;
}

} // namespace

// Runs a whole login against the local server for each test, with a folder of its own. Requests go
// out through the CSHelper classes; the tests then step until the model shows the answer, and
// compare it with the configuration rows and with what scripts read.
class CitySessionTest : public test::Connected {
protected:
    CitySessionTest() : Connected({.folder = folderWithAnna()}) {}

    void SetUp() override
    {
        Connected::SetUp();
        enterGame();
        // The buildings arrive in messages of their own after the login, so the tests must not
        // start before this one ends the series.
        await<msg::SCBuildingInfoEnd>();
        // These Lua globals are what the conditions given to scriptsSee are built on. one turns
        // the number into text, since scripts look buildings up by text, and takes the first entry
        // of the list.
        run("city, player, prices = varn.MainCityModel:Instance(), varn.PlayerModel:Instance(), varn.CurrencyModel:Instance()"
            " function one(id) return city:getBuildingDataById(tostring(id))[1] end");
    }
    static MainCityModel& city() { return *MainCityModel::Instance(); }
    static const msg::DHuman& human() { return PlayerModel::Instance()->getHuman(); }
    // Looks the yard up anew at each call. Like the other accessors it is static, so lambdas
    // without a capture can use it.
    static const BaseTroopData& yard() { return *city().getTroopDataById(Yard); }
    // A false condition and an error while evaluating it, such as indexing nil, both end as a
    // failure, and the message shows the condition.
    static testing::AssertionResult scriptsSee(const std::string& condition)
    {
        if (engine::ScriptEngine::current()->execute("assert(" + condition + ")")) return testing::AssertionSuccess();
        return testing::AssertionFailure() << condition;
    }
    // For conditions that have to wait until building, training or research time has run out,
    // rather than just for an answer.
    bool waitFor(const std::function<bool()>& condition) { return stepUntil(condition, 600, 0.5); }
};

TEST_F(CitySessionTest, BuildingsOfEveryFamilyArrive)
{
    // The loop below dereferences each record, so a wrong count ends the test here.
    ASSERT_EQ(city().getBuildingList().size(), std::size(kCity));
    for (const Standing& each : kCity) {
        const BuildingData& record = *city().getBuildingDataById(each.id);
        // typeid on the reference gives the type of the actual record, which shows that each
        // message created the right class and not just a BuildingData.
        EXPECT_EQ(std::type_index(typeid(record)), each.kind) << each.id;
        EXPECT_TRUE(scriptsSee(engine::format(
            "one(%d).className == '%s' and one(%d).confid == %d", +each.id, each.className, +each.id, rowOfLevel(each.type, each.level))));
    }
    // In the client's grid; the second statue on its fixed place, a flag at sea where the server has it.
    const engine::Vec2 plinth = city().getDecoStaticGridPos(BuildingType::Decoration, 1, 2);
    // The mine has id 8, so x is 3 * 8 = 24. The server's y of 10 has become 34 in the client's
    // grid, while the flag at sea below keeps its 10.
    EXPECT_TRUE(scriptsSee("one(8).x == 24 and one(8).y == 34 and city:getDecoNum() == 1"));
    // The file puts the statue at x = 36, but place 2 decides; being beyond 58 shows that the
    // position in the file was not used.
    EXPECT_TRUE(scriptsSee(engine::format("one(12).x == %g and one(12).y == %g and one(12).x > 58", plinth.x, plinth.y)));
    ASSERT_TRUE(city().getSeaFlagDataById(SeaFlag));
    EXPECT_EQ(city().getSeaFlagDataById(SeaFlag)->y, 10);
    EXPECT_EQ(city().getSeaFlagDataById(SeaFlag)->actors, std::vector<int32_t>{kPatrolBoat});
    EXPECT_EQ(static_cast<BunkerData*>(city().getBuildingDataById(Bunker))->getResource(CurrencyType::Gold), 600);
    EXPECT_TRUE(scriptsSee(
        "one(6).amount > 0 and one(6).amount < 6000 and one(6).currency == 3 and one(10).currencyList[1].currency == '600' and one(4).actors[1] == 1002"));
    // The three are yard, landing ship and harbour; the flag has actors as well but does not count
    // as a troop building.
    EXPECT_TRUE(
        scriptsSee("#city:getTroopData() == 3 and #city:getDefenceBuildingList() == 1 and city:getDefenceBuildingList()[1].id == '7'"));
    EXPECT_TRUE(scriptsSee(
        "city:getDefenceBuilding(7):getId() == '7' and city:getDefenceBuilding(7):getX() == 21 and varn.BuildingData:new():getExtra() == false"));
    EXPECT_TRUE(scriptsSee(
        "city:getHeadquartersLevel() == 4 and city:getBuildingMaxNum(9) == 4 and city:getBuildingMaxNum(73) == 1 and city:getResourcePerHour(3) == 240"));
    // The limit for gold is the sum of what headquarters and vault can store at their levels.
    EXPECT_EQ(city().getResMax(CurrencyType::Gold),
              rowOf<ConfBuilding>(rowOfLevel(1, 4))->maxStoredResource1 + rowOf<ConfBuilding>(rowOfLevel(19, 1))->maxStoredResource1);
    EXPECT_TRUE(scriptsSee(
        "player:getHuman().name == 'Anna' and player:getHuman().id == '77' and player:getResByType(3) == 6000 and city:getResCurrent(5) == 2000"));

    // Stands last so that whatever the queries above have logged is covered too.
    EXPECT_FALSE(logged("error!!!") || logged("is not a sub table") || logged("does not have data"))
        << "the content has every field of every table";
}

TEST_F(CitySessionTest, ABuilderWorksAndTheServerTakesThePriceThatTheGameShows)
{
    EXPECT_TRUE(scriptsSee(
        "city:getWorkerQueueString() == '1/1' and city:GetBuildingWorkerOwer().id == '50' and city:getBuildingWorkerBuy() == nil"));
    const BuildingData* tower = city().getBuildingDataById(Tower);
    // The row is taken before the upgrade, because the confid of the tower changes with it and the
    // price and time belong to the old level.
    const auto* level = rowOf<ConfBuilding>(tower->confid);
    EXPECT_TRUE(scriptsSee("city:isBuildingCanUpdate(one(7).confid) and player:isBuildingResourceEnough(one(7).confid)"));
    BuildingCSHelper::CSUpgradeBuilding(Tower, 0);
    ASSERT_TRUE(stepUntil([] { return city().GetCanBuildingWorker() == 0; }));
    EXPECT_EQ(human().gold(), 6000 - level->upgradeCost1);
    // Scripts get the time as text and a thousand times the value of the row, hence the three
    // zeros after the number.
    EXPECT_TRUE(scriptsSee(
        engine::format("one(7).status == 2 and city:getWorkerQueue()[1].buildingId == '7' and city:getWorkerQueue()[1].leftTime == '%d000'",
                       level->upgradeTime)));
    // Waits for both the free worker and the finished tower, so it does not matter which of the
    // two the client learns first.
    ASSERT_TRUE(waitFor([] { return city().GetCanBuildingWorker() == 1 && city().getBuildingDataById(Tower)->status == 0; }));
    ASSERT_EQ(city().getBuildingDataById(Tower), tower) << "the record stays where screens hold it";
    EXPECT_EQ(tower->confid, level->nextLevelSn);

    // The price is worked out before the request and compared with what the server takes. That it
    // is above 0 is checked separately, or a free upgrade would pass as well.
    const int32_t price = CurrencyModel::Instance()->completeBuildingDiamond(rowOf<ConfBuilding>(rowOfLevel(1, 4)));
    BuildingCSHelper::CSCompleteUpgradeBuilding(Base, 0);
    ASSERT_TRUE(stepUntil([] { return city().getHeadquartersLevel() == 5; }));
    EXPECT_GT(price, 0);
    EXPECT_EQ(human().diamond(), 400 - price);
    EXPECT_TRUE(scriptsSee("prices:speedDiamond(1800) == 11 and prices:convertDiamond(3, 10000) == 80"));
}

// The steps build on each other: the yard is filled, its riflemen are exchanged for tanks, that is
// cancelled, and gunners follow. Prices and counts of later steps rest on the earlier ones.
TEST_F(CitySessionTest, TroopsAreTrainedCancelledAndChanged)
{
    EXPECT_TRUE(scriptsSee("city:canAddArmy() and city:getMyArmyData()[1].confid == 1001 and city:getMyArmyData()[1].count == 3"));
    const ConfActor& rifleman = *rowOf<ConfActor>(kRifleman);
    BuildingCSHelper::CSBuildActors(Yard, rifleman.category, kRifleman);
    ASSERT_TRUE(stepUntil([] { return city().canSpeedUpAddArmy(); }));
    // One request fills all the free room: the yard holds 20, three are there, so 17 are paid for
    // and trained.
    EXPECT_EQ(human().gold(), 6000 - 17 * rifleman.trainingCost);
    EXPECT_TRUE(scriptsSee(engine::format(
        "city:getProducingTroopCount() == 1 and one(2).leftTime == '%d000' and one(2).actorId == 1001", 17 * rifleman.trainingTime)));
    ASSERT_TRUE(waitFor([] { return !city().canSpeedUpAddArmy(); }));
    EXPECT_TRUE(scriptsSee("#one(2).actors == 20 and city:getMyArmyData()[1].count == 20"));
    EXPECT_FALSE(city().canAddArmy(&yard()));

    // Game and server miss the same for two tanks, and ask the same diamonds for it.
    const ConfActor* tank = rowOf<ConfActor>(kTank);
    // The first call takes the full price of two tanks, without anything to set against it, and
    // serves as the base for the comparison below.
    const std::vector<ResPair> missing = PlayerModel::Instance()->getNotEnoughRes(tank, 2, nullptr, 0);
    BuildingCSHelper::CSBuildActors(Harbour, tank->category, kTank);
    EXPECT_FALSE(await<msg::SCErrorNotice>().content().empty()) << "no tanks in the harbour";
    BuildingCSHelper::CSChangeActor(Yard, tank->category, kTank);
    const auto alert = await<msg::SCAlertNotEnoughCurrencys>();
    // The 20 riflemen that give way are credited at their training cost. They were paid in gold,
    // yet the amount is taken off the oil that is lacking.
    const std::vector<ResPair> changing = PlayerModel::Instance()->getNotEnoughRes(tank, 2, &rifleman, 20);
    ASSERT_EQ(changing, (std::vector<ResPair>{{CurrencyType::Oil, missing[0].amount - 20 * rifleman.trainingCost}}));
    EXPECT_EQ(alert.currencys(0).value(), changing[0].amount);
    EXPECT_EQ(alert.diamond(), CurrencyModel::Instance()->buyResDiamond(changing));
    // Pays with diamonds. The type and the params of the alert go back unchanged, and the exchange
    // of the troops then goes ahead without being requested again.
    ResourceCSHelper::CSExchangeFunc(alert.type(), {alert.params().begin(), alert.params().end()});
    ASSERT_TRUE(stepUntil([] { return yard().buildId == kTank; }));
    EXPECT_EQ(human().diamond(), 400 - alert.diamond());
    EXPECT_TRUE(scriptsSee("#one(2).actors == 20 and player:getResByType(4) == 0")) << "they stay until the others are trained";

    BuildingCSHelper::CSCancelBuildActors(Yard);
    // Cancelling sets the production time to 0. The riflemen had not left yet, so all 20 are still
    // there.
    ASSERT_TRUE(stepUntil([] { return yard().productionTime.told() == 0; }));
    EXPECT_EQ(human().oil(), (2 * tank->trainingCost - 20 * rifleman.trainingCost) / 2) << "half of the price";
    EXPECT_EQ(yard().actors, std::vector<int32_t>(20, kRifleman));

    // Gunners come at the level that she has researched.
    BuildingCSHelper::CSBuildActors(Yard, rowOf<ConfActor>(kGunner)->category, kGunner);
    // Must follow the order for the gunners, as there would be no training to complete before it.
    BuildingCSHelper::CSCompleteBuildingActors(Yard);
    ASSERT_TRUE(stepUntil([] { return yard().actors.size() == 5; }, 5));
    // The order names the basic gunner, but the yard gets the row of the researched level. Five
    // gunners take the place of the 20 riflemen.
    EXPECT_EQ(yard().actors, std::vector<int32_t>(5, city().getCurrentTechActorConf(*rowOf<ConfActor>(kGunner))->sn));
    EXPECT_TRUE(scriptsSee("city:getMyArmyData()[1].level == 2"));
}

TEST_F(CitySessionTest, ResearchRaisesATechnologyAndItsUnits)
{
    EXPECT_TRUE(scriptsSee("#one(3).techids == 4 and city:isCanResearch() and city:canResearchTech(1) and not city:canResearchTech(2)"));
    // Kept as a number to compare with after the research has begun.
    const int32_t researchable = city().getAllTechList(city().getCurTechList()).researchable[0];
    // The gunners' third level needs higher barracks.
    BuildingCSHelper::CSUpgradeTech(kGunner + 100, 0);
    EXPECT_FALSE(await<msg::SCErrorNotice>().content().empty());

    const ConfTech& tech = *rowOf<ConfTech>(kRifleman);
    BuildingCSHelper::CSUpgradeTech(kRifleman, 0);
    ASSERT_TRUE(stepUntil([] { return city().getResearchData()->getTechId1() == kRifleman; }));
    // The full amount less one price also shows that the refused request cost nothing.
    EXPECT_EQ(human().gold(), 6000 - tech.upgradeCost1);
    // The count drops by the technology in progress alone, although the one line is busy and
    // scripts are told that nothing more can be started.
    EXPECT_EQ(city().getAllTechList(city().getCurTechList()).researchable[0], researchable - 1);
    EXPECT_TRUE(
        scriptsSee(engine::format("not city:isCanResearch() and city:getResearchWorkers()[1].upgradeTime == '%d000'", tech.upgradeTime)));

    // The riflemen already in the yard are raised too, not just those trained later.
    ASSERT_TRUE(waitFor([&] { return yard().actors.front() == tech.nextLevelSn; }));
    // 1001 was first in the list, but its successor 1101 stands fourth, so a technology does not
    // keep its position when it rises.
    EXPECT_TRUE(scriptsSee(
        "city:isCanResearch() and one(3).techids[4] == 1101 and one(3).workers[1].upgradingId == 0 and city:getMyArmyData()[1].level == 2"));

    // Needs the line that the finished research has just freed. Both requests go out back to back,
    // so the price is that of the whole upgrade time; the riflemen's research ran its course and
    // cost no diamonds.
    BuildingCSHelper::CSUpgradeTech(kTank, 0);
    BuildingCSHelper::CSFinishUpgradeTech(kTank);
    ASSERT_TRUE(stepUntil([] { return city().getCurrentTechActorConf(*rowOf<ConfActor>(kTank))->level == 2; }, 5));
    EXPECT_EQ(human().diamond(), 400 - CurrencyModel::Instance()->speedDiamond(rowOf<ConfTech>(kTank)->upgradeTime));
}

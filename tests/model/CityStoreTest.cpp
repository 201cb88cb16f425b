// What server messages do to the city's records.
#include "engine/base/Object.h"
#include "game/config/ConstantsModel.h"
#include "tests/support/WatchedScreens.h"
#include "game/config/ModuleId.h"
#include "game/model/ModelEvents.h"
#include "game/model/city/MainCityModel.h"
#include "tests/support/ModelTest.h"

#include <army.pb.h>
#include <city.pb.h>
#include <monument.pb.h>
#include <tech.pb.h>

using namespace varn;

// Feeds server messages into the MainCityModel singleton and checks the records, events and
// requests that result. A test first sets up the config rows it needs with tables, then builds a
// message, often through about, and hands it to the model. The outcome is read from the model's
// getters, from an EventLog that listens from its creation on, and from sent and lastRequest. Both
// take and sent empty what they return, so an expectation covers just what happened since the last
// look. The model is one shared object, so a record made early in a test is still there for its
// later steps.
class CityStoreTest : public test::ModelTest {
protected:
    // Works for a message type that has a building field, since the common part is filled through
    // mutable_building. x and y are in the server's grid, where y is 24 less than in the records:
    // 16 arrives as 40, and 3 as 27.
    template <class Message>
    static Message about(int64_t id, int32_t confId, int32_t x = 0, int32_t y = 0, int32_t status = 0)
    {
        Message message;
        auto* building = message.mutable_building();
        building->set_id(id);
        building->set_confid(confId);
        building->set_x(x);
        building->set_y(y);
        building->set_status(status);
        building->set_type(0);
        building->set_sub(7);
        return message;
    }
    static MainCityModel& city() { return *MainCityModel::Instance(); }

    test::WatchedScreens screens;
};

TEST_F(CityStoreTest, NewBuildingsMoveToTheirFixedPlaceAndTheServerLearnsIt)
{
    // The fixed place is found by the building's kind and its number among that kind: buildingType
    // 2 with building 1 matches config 201 with serial number 1. Both building rows are of one
    // kind, so a change from 201 to 202 keeps the place.
    tables("ConfBuilding = { { sn = 201, buildingType1 = 2, level = 2 }, { sn = 202, buildingType1 = 2, level = 2 } },"
           "ConfStaticLocation = { { sn = 1, buildingType = 2, building = 1, gridX = 10, gridY = 40 } }");
    test::EventLog events(
        {Event::BuildingAdded, Event::BuildingChanged, Event::BuildingDataChanged, Event::TroopBuildingChanged, Event::GuideTriggered});

    // The server puts it at 5,5, which is not its fixed place 10,40, so the model has to correct
    // the position and report it.
    auto troops = about<msg::SCBuildingTroopTarmac>(7, 201, 5, 5);
    troops.set_serialnumber(1);
    troops.add_actors(31);
    city().processTroopTarmacData(troops);
    EXPECT_EQ(sent(), std::vector<int>{4004});
    EXPECT_EQ(lastRequest<msg::CSMoveBuilding>().x(), 10);
    // The request is converted back from the record's grid: 40 - 24 = 16.
    EXPECT_EQ(lastRequest<msg::CSMoveBuilding>().y(), 16); // the server's grid
    EXPECT_EQ(
        logged(
            "a building has been moved to a staticLocation and now call the Server, id:7, buildingType1:2, serialNumber:1, pos:10.000000,40.000000"),
        1);
    // The first number tells a new building from a known one: 170004 here, 170003 when the same id
    // comes again below. 170021 ends both lists.
    EXPECT_EQ(events.take(), (std::vector<int>{170004, 170021}));
    const BaseTroopData* record = city().getTroopDataById(7);
    ASSERT_TRUE(record);
    EXPECT_EQ(record->x, 10);
    EXPECT_EQ(record->y, 40);

    // Known by now: moved without a word, and still the same record. It has a new level, so it is finished.
    troops.mutable_building()->set_confid(202);
    // The list of actors is replaced as a whole, so a message without actors empties the one in
    // the record.
    troops.clear_actors();
    city().processTroopTarmacData(troops);
    EXPECT_TRUE(sent().empty());
    EXPECT_EQ(events.take(), (std::vector<int>{170003, 980707, 910004, 170021}));
    // The same pointer is expected: a known building of the same class is updated in place, so
    // whoever holds the record keeps a current one.
    EXPECT_EQ(city().getTroopDataById(7), record);
    EXPECT_EQ(record->x, 10);
    EXPECT_TRUE(record->actors.empty());

    // At its place already, and one of a kind without places.
    auto second = about<msg::SCBuildingTroopTarmac>(8, 201, 10, 16);
    // Building 8 arrives at 10,16, which is 10,40 in the record's grid, so there is nothing to
    // correct and nothing to send.
    second.set_serialnumber(1);
    city().processTroopTarmacData(second);
    second.mutable_building()->set_id(9);
    // No location row has building = 2, so building 9 keeps the server's position: 16 + 24 = 40.
    second.set_serialnumber(2);
    city().processTroopTarmacData(second);
    EXPECT_TRUE(sent().empty());
    EXPECT_EQ(city().getBuildingDataById(9)->y, 40);
}

TEST_F(CityStoreTest, DecorationsHaveTheirPlacesUnlessTheFunctionIsClosed)
{
    for (const char* open : {"1", "0"}) {
        tables("ConfDeco = { { sn = 900, buildingType1 = 45, buildingType2 = 3 } },"
               "ConfDecoStaticLocation = { { sn = 1, buildingType1 = 45, buildingType2 = 3, building = 2, gridX = 8, gridY = 50 } },"
               "ConfConstants = { { sn = 1, field = 'DECO_FUNC_OPEN', value = '" +
               std::string(open) + "' } }");
        // The table has changed, so the constants must be read again before the decoration
        // arrives. The city is cleared as well, or the second round would meet the first round's
        // record of id 1.
        ConstantsModel::Instance()->initConstant(1);
        city().clear();
        auto deco = about<msg::SCBuildingDeco>(1, 900, 3, 3);
        // 2 matches building = 2 in the location row, as the serial number does for other
        // buildings.
        deco.set_statuepos(2);
        city().processDecoData(deco);
        const BuildingData* record = city().getBuildingDataById(1);
        // Open, the fixed place 8,50 wins. Closed, the server's 3,3 stays and becomes 3,27.
        EXPECT_EQ(std::make_pair(record->x, record->y), *open == '1' ? std::make_pair(8, 50) : std::make_pair(3, 27));
    }
}

TEST_F(CityStoreTest, ABuildingOfAnotherClassReplacesTheRecordWhichLivesToTheEndOfTheFrame)
{
    tables("ConfBuilding = { { sn = 301, buildingType1 = 9, level = 3 } }");
    city().processDefenceBuildingData(about<msg::SCBuildingCommonDefence>(5, 301));
    // A weak pointer does not keep the record alive, so it shows when the model really lets go of
    // it.
    engine::WeakPtr<BuildingData> old = city().getDefenceBuilding(5);
    ASSERT_TRUE(old);
    city().processCommonBuildingData(about<msg::SCCommonBuilding>(5, 301));
    // The old record still exists here, so its address cannot have been used again for the new
    // one, and the comparison means something.
    EXPECT_NE(city().getBuildingDataById(5), old.get());
    // The id is known now, but as a common building, so the lookup and the list for defence
    // buildings must both have dropped it.
    EXPECT_FALSE(city().getDefenceBuilding(5));
    EXPECT_TRUE(city().getDefenceBuildingList().empty());
    ASSERT_TRUE(old);
    EXPECT_EQ(old->confid, 301);
    // The replaced record was held by the autorelease pool alone. Code that has fetched a raw
    // pointer may use it until the pool is drained, but not after.
    engine::drainAutoreleasePool();
    EXPECT_FALSE(old);

    old = city().getBuildingDataById(5);
    // Listeners to the removal may still read the record. The check runs for both removals, as the
    // pool is drained after the second one.
    test::EventLog events({Event::BuildingRemoved}, [&](int, const EventArgs&) { EXPECT_TRUE(old); });
    city().removeBuildingData(5);
    city().removeBuildingData(5); // told, though it is not there
    EXPECT_EQ(events.take().size(), 2u);
    engine::drainAutoreleasePool();
    EXPECT_FALSE(old);
}

TEST_F(CityStoreTest, AFinishedUpgradeWaitsUntilThePlayerIsToldOfIt)
{
    tables(
        "ConfBuilding = { { sn = 1, buildingType1 = 1, level = 1 }, { sn = 27, buildingType1 = 27, level = 2 }, { sn = 71, buildingType1 = 71, level = 2 } }");
    bool looks = false; // at his city
    // Stands for the code that shows an upgrade: setting the pending id to 0 says the player has
    // been told. While looks is false the events are ignored and the ids stay pending.
    test::EventLog events({Event::HeadquartersUpgraded, Event::WeaponCommandUpgraded, Event::DockUpgraded}, [&](int id, const EventArgs&) {
        if (!looks) return;
        if (id == Event::HeadquartersUpgraded) city().setPendingHeadquarters(0);
        if (id == Event::WeaponCommandUpgraded) city().setPendingWeaponCommand(0);
        if (id == Event::DockUpgraded) city().setPendingDock(0);
    });
    const std::vector all{170016, 170017, 170018};
    for (const bool looking : {true, false}) {
        looks = looking;
        // Each building is reported as upgrading twice and then with status 0. The unary plus
        // makes a plain integer of the constant, so the list has a single element type.
        for (const int32_t status : {+BuildingStatus::Upgrading, +BuildingStatus::Upgrading, 0})
            for (const int32_t conf : {1, 27, 71})
                city().processCommonBuildingData(about<msg::SCCommonBuilding>(conf * 10, conf, 0, 0, status));
        // Nine messages give three events, one for each kind of building; the repeated upgrading
        // status adds none.
        if (looking) EXPECT_EQ(events.take(), all);
    }
    looks = true;
    // Throws away what the round with nobody looking has logged, so that the loop below sees just
    // what tellOfUpgrades sends.
    events.take();
    // The first call repeats all three events, and the listener acknowledges them. The second
    // therefore has nothing left to tell.
    for (const auto& told : {all, std::vector<int>()}) {
        city().tellOfUpgrades();
        EXPECT_EQ(events.take(), told);
    }
    city().setPendingHeadquarters(10);
    city().setPendingDock(710);
    // Clearing the city forgets the pending headquarters but keeps the pending dock, 710. Code
    // that relies on clear for a fresh start must reset the dock itself.
    city().clear();
    EXPECT_EQ(city().getPendingHeadquarters(), 0);
    EXPECT_EQ(city().getPendingDock(), 710);
}

TEST_F(CityStoreTest, PartialMessagesChangeOnlyBuildingsOfTheirKind)
{
    tables("ConfBuilding = { { sn = 201, buildingType1 = 2, level = 2 }, { sn = 301, buildingType1 = 9, level = 3 } }");
    auto troops = about<msg::SCBuildingTroopTarmac>(1, 201);
    // 31 is there twice, to show that a removal takes out one entry and not all equal ones.
    for (const int32_t actor : {31, 32, 31}) troops.add_actors(actor);
    city().processTroopTarmacData(troops);
    city().processDefenceBuildingData(about<msg::SCBuildingCommonDefence>(2, 301));
    test::EventLog events({Event::ActorsAdded, Event::ActorsRemoved, Event::ProductionTimeChanged, Event::DefenceStrengthened});

    msg::SCRemoveActor remove;
    msg::SCBuildingTimer timer;
    msg::SCBuildingStrengthenUpdate strengthen;
    timer.set_lefttime(5000);
    timer.set_buildid(33);
    remove.add_actorconfid(31);
    // 1 is a troop building, 2 a defence building and 3 is unknown. Of the nine calls three have
    // an effect: the removal and the timer on 1, and the strengthening on 2. The others pass
    // without an event.
    for (const int64_t id : {1, 2, 3}) {
        remove.set_id(id);
        timer.set_id(id);
        strengthen.set_id(id);
        city().removeActor(remove);
        city().updateActorTime(timer);
        city().processBuildingStrengthenUpdate(strengthen);
    }
    EXPECT_EQ(events.take(), (std::vector<int>{4024, 4022, 170044}));
    const BaseTroopData* record = city().getTroopDataById(1);
    EXPECT_EQ(record->actors, (std::vector<int32_t>{32, 31})); // the first one went
    EXPECT_EQ(record->productionTime.left(), 5000);
    timer.set_id(1);
    // A build id of 0 means that nothing is in production. It clears buildId, while actorId keeps
    // the 33 of the timer before.
    timer.set_buildid(0);
    city().updateActorTime(timer);
    EXPECT_EQ(record->buildId, 0);
    EXPECT_EQ(record->actorId, 33); // what was produced last
}

TEST_F(CityStoreTest, ResearchTakesAsLongAsTheServerSays)
{
    tables("ConfBuilding = { { sn = 5, buildingType1 = 5, level = 2 } }");
    city().processResearchAgencyData(about<msg::SCBuildingResearchAgency>(1, 5));
    ResearchData* research = city().getResearchData();
    ASSERT_TRUE(research);

    msg::SCResearchWorker message;
    auto* worker = message.mutable_worker();
    worker->set_id(70);
    worker->set_type(ResearchWorker::Third);
    worker->set_techid(9);
    worker->set_lefttime(3000);
    constexpr int64_t kServersLead = 3600'000;
    // The stamp is in the server's time, an hour ahead of the local clock. Taken against that
    // clock it would give 3603000 instead of the 3000 left.
    worker->set_lefttimestamp(engine::now() + kServersLead + 3000);
    // Sent twice, as the same worker id must update its line and not add another; the size is
    // checked further down.
    for (int told = 0; told < 2; ++told) {
        research->addWorker(message);
        EXPECT_EQ(research->getTechId3(), 9);
        EXPECT_EQ(research->getCountTime3(), 3000) << "the player's clock is an hour slow";
    }
    // Once the server's time is known the countdown must not jump by the hour that was added.
    TimeUtil::resetServerTime(engine::now() + kServersLead);
    EXPECT_EQ(research->getCountTime3(), 3000) << "now the game knows it";
    // Scripts get the end of the research in the same time as getCurTime, so they can subtract the
    // two.
    run("local line = varn.MainCityModel:Instance():getResearchWorkers()[1] "
        "assert(line.upgradeTimeEnd - varn.TimeUtil:getCurTime() == 3000)");
    // Takes the hour's lead away again, so that the golden line's end can be compared with
    // engine::now below.
    TimeUtil::setDifferenceTime(0);
    EXPECT_EQ(research->workers.size(), 1u);
    worker->set_lefttime(0);
    research->addWorker(message);
    EXPECT_EQ(research->getCountTime3(), -1); // nothing is researched, whatever the stamp says

    EXPECT_EQ(research->getTechId2(), -1);
    worker->set_id(71);
    // The golden worker is read through the getters ending in 2, the third through those ending in
    // 3. Before this message getTechId2 gives -1.
    worker->set_type(ResearchWorker::Golden);
    worker->set_lifetime(60000);
    worker->set_leftlifetime(60000);
    research->addWorker(message);
    EXPECT_EQ(research->getLineLifeTime2(), engine::now() + 60000);
    EXPECT_TRUE(city().isCanResearch()); // the golden line alone will do
    // 61 seconds go past the 60000 milliseconds that the line was lent for.
    engine::advanceTime(61);
    EXPECT_FALSE(city().isCanResearch());
    // A lifetime of 0 is no limit, rather than a line that has already run out.
    worker->set_lifetime(0);
    worker->set_leftlifetime(0);
    research->addWorker(message);
    EXPECT_TRUE(city().isCanResearch()) << "it is hers for good";

    msg::SCRemoveResearchWorker removed;
    // The repeated 70 and the unknown 99 do no harm; the golden worker 71 is the one left.
    for (const int64_t id : {70, 70, 99}) removed.add_ids(id);
    research->removeWorker(removed);
    EXPECT_EQ(research->workers.size(), 1u);

    msg::SCUpgradeTechCompleteResult done;
    // Of two equal entries one 9 goes, 8 keeps its place, and the next tech 10 is put at the end.
    research->techIds = {9, 8, 9};
    done.set_techid(9);
    done.set_nexttechid(10);
    city().onUpgradeTechCompleteResult(done);
    EXPECT_EQ(research->techIds, (std::vector<int32_t>{8, 9, 10}));
}

TEST_F(CityStoreTest, AStrengthenedSkillHasOneEntryForItsWholeLine)
{
    // Skills with the same maxLevelSn form one line: 1 and 2 share 3, while 9 is a line by itself.
    tables("ConfBuilding = { { sn = 27, buildingType1 = 27, level = 2 } },"
           "ConfSkill = { { sn = 1, maxLevelSn = 3 }, { sn = 2, maxLevelSn = 3 }, { sn = 9, maxLevelSn = 9 } }");
    city().processWeaponCommandBuildingData(about<msg::SCBuildingWeaponCommand>(1, 27));
    int32_t told = 0;
    test::EventLog events({Event::SkillPowerChanged}, [&](int, const EventArgs& args) { told = args.get(Event::SkillPowerChanged).sn; });
    struct Case {
        int32_t sn, level;
        std::vector<int32_t> held;
    };
    // Each case builds on the one before. Level 0 adds nothing when nothing is held. Skill 2 takes
    // the place of 1, as they are of one line, and level 0 for 1 then removes 2 for the same
    // reason. 77 has no config row and is not stored, yet the event still names it.
    for (const Case& c : {Case{1, 0, {}}, Case{1, 1, {1}}, Case{9, 1, {1, 9}}, Case{2, 2, {2, 9}}, Case{1, 0, {9}}, Case{77, 1, {9}}}) {
        msg::SCPowerStrengthenSkillChange message;
        message.mutable_skill()->set_sn(c.sn);
        message.mutable_skill()->set_strengenlevel(c.level);
        city().processPowerStrengthenSkillChange(message);
        EXPECT_EQ(told, c.sn);
        std::vector<int32_t> held;
        for (const PowerUpSkill& skill : dynamic_cast<WeaponCommandData*>(city().getBuildingDataById(1))->skills) held.push_back(skill.sn);
        EXPECT_EQ(held, c.held);
    }
    EXPECT_EQ(city().getSkillPowerUp(9)->strengenLevel, 1);
    EXPECT_FALSE(city().getSkillPowerUp(3));
}

TEST_F(CityStoreTest, BuildersKeepTheirBuildingWhileTheyWork)
{
    msg::SCBuildingQueue queue;
    auto* worker = queue.add_workers();
    worker->set_id(1);
    worker->set_status(0);
    worker->set_buildingid(50);
    // 40 days are 3456000000 milliseconds, more than 32 bits hold with a sign. The product starts
    // from an int64_t so that it is not computed in int.
    constexpr int64_t kLongWork = int64_t{40} * 24 * 3600 * 1000;
    worker->set_lefttime(kLongWork);
    city().initBuildingQueue(queue);
    EXPECT_EQ(city().getWorkLeftTime(1), kLongWork);
    worker->set_buildingid(51);
    city().initBuildingQueue(queue); // known ones stay
    EXPECT_EQ(city().getWorkerQueue().at(1)->buildingid(), 50);

    int notices = 0;
    screens.onShowNotice = [&](const std::string&, engine::Color3B) { ++notices; };
    msg::SCBuildingWorker update;
    *update.mutable_workers() = *worker;
    struct Case {
        int32_t status;
        int64_t building, expected;
    };
    // The building is taken over just when an idle worker starts. 60 is taken, 61 is ignored as he
    // is at work, 62 is ignored as he stops, and 63 is taken as he starts again.
    for (const Case& c : {Case{1, 60, 60}, Case{1, 61, 60}, Case{0, 62, 60}, Case{1, 63, 63}}) {
        update.mutable_workers()->set_status(c.status);
        update.mutable_workers()->set_buildingid(c.building);
        update.mutable_workers()->set_hasspeedup(true);
        city().updateBuildingWorker(update);
        EXPECT_EQ(city().getWorkerQueue().at(1)->buildingid(), c.expected);
    }
    // hasspeedup is set in all four updates, but the player sees a single notice.
    EXPECT_EQ(notices, 1);
    EXPECT_EQ(city().getWorkLeftTime(1), kLongWork);

    int32_t allIdle = -1;
    test::EventLog events({Event::WorkersCounted}, [&](int, const EventArgs& args) { allIdle = args.get(Event::WorkersCounted); });
    update.mutable_workers()->set_id(2);
    update.mutable_workers()->set_status(0);
    city().updateBuildingWorker(update);
    // Idle workers over all workers: 2 is idle and 1 still works at 63. With 1 removed, 1/1 is
    // left and the event reports that all are idle.
    EXPECT_EQ(city().getWorkerQueueString(), "1/2");
    EXPECT_EQ(allIdle, 0);
    // Finds a worker other than the one with the given id.
    EXPECT_EQ(city().getBuildingWorkerExpect(1)->id(), 2);
    city().RemoveBuildingWorker(1);
    EXPECT_EQ(city().getWorkerQueueString(), "1/1");
    EXPECT_EQ(allIdle, 1);

    // Worker 1 was removed above, so his update adds him again, with status 0. Both now name
    // building 70, and the lookup must choose the one with status 1.
    for (const int id : {1, 2}) { // the first has finished there, and the second goes on
        update.mutable_workers()->set_id(id);
        update.mutable_workers()->set_buildingid(70);
        update.mutable_workers()->set_status(id - 1);
        city().updateBuildingWorker(update);
    }
    EXPECT_EQ(city().GetBuildingWorkerWithBuildingId(70)->id(), 2);
}

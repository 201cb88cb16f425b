// The world map of the player: fortresses, reports, collectors, clouds, missions, boxes.
#include "engine/script/Binder.h"
#include "game/config/ModuleId.h"
#include "game/core/app/MsgStoreManager.h"
#include "tests/support/WatchedScreens.h"
#include "game/model/CommandModel.h"
#include "game/model/GuideModel.h"
#include "game/model/ModelEvents.h"
#include "game/model/Types.h"
#include "game/model/WorldBoxModel.h"
#include "game/model/WorldModel.h"
#include "game/model/WorldView.h"
#include "game/net/handlers/HandlerEvents.h"
#include "tests/support/MessageTest.h"

#include <battle.pb.h>
#include <battle_report.pb.h>
#include <missions.pb.h>
#include <orders.pb.h>
#include <shared.pb.h>
#include <shop.fwd.h>
#include <shop.pb.h>
#include <world.pb.h>

using namespace varn;
using test::EventLog;

// Feeds the world models with server frames, direct calls and scripts, then checks their state,
// the events they send and the requests that go out. The fixture is itself the WorldView, so a
// test decides through cityOnMap whether a journey is accepted, and through arrived when it ends.
// The watched screens report the world map as visible or hidden by worldVisible and collect the
// shown modules in shown. Frames act on models that keep their state within a test, so the order
// of the frames is part of each case.
class WorldTest : public test::MessageTest, WorldView {
protected:
    void SetUp() override
    {
        MessageTest::SetUp();
        screens.onShowModule = [this](int module) { shown.push_back(module); };
        // Modules other than the world map are reported as hidden, whatever worldVisible says.
        screens.onIsModuleVisible = [this](int module) { return worldVisible && module == ModuleId::World; };
    }
    // Plays the map's part: it accepts a journey to cityOnMap alone and keeps the callback instead
    // of calling it. The test calls arrived() when the map is to have got there. A false return
    // means that no arrival will follow, so the caller has to go on by itself.
    bool moveTo(int32_t city, std::function<void()> callback) override
    {
        if (city != cityOnMap) return false;
        arrived = std::move(callback);
        return true;
    }
    static WorldModel& world() { return *WorldModel::Instance(); }
    // Gives just the keys of the lead cities, which are player ids, in the order of the container.
    static std::vector<int64_t> leads()
    {
        std::vector<int64_t> players;
        for (const auto& [player, city] : world().getLeadCitys()) players.push_back(player);
        return players;
    }

    std::vector<int> shown;
    bool worldVisible = false;
    // With -1 the map knows none of the cities that the tests name, so a journey is refused until
    // a test sets this.
    int cityOnMap = -1;
    Screens::Callback arrived;

    // Declared after the members that its callbacks write to, because members are destroyed in
    // reverse order and the callbacks must go first.
    test::WatchedScreens screens;
};

TEST_F(WorldTest, LeadCitiesAndTheLordFollowTheFortresses)
{
    using Ids = std::vector<int64_t>;
    EventLog events({Event::LeadCitiesChanged});
    // The rows are steps of one story about fortress 1, each starting from the state that the row
    // before has left. Relation 2 with a player makes a lead city, relation 3 makes the lord's
    // city, and relation 2 without a player makes neither. A frame that changes just invadeStatus
    // leaves the lead cities as they were and is not announced.
    const struct {
        const char* fortress;
        Ids leads;
        bool lord;
        bool announced;
    } cases[] = {
        {"relation: 2 player { id: 7 }", {7}, false, true},
        {"relation: 2 player { id: 7 } invadeStatus: 1", {7}, false, false},
        {"relation: 2 player { id: 8 }", {8}, false, true}, // conquered by another
        {"relation: 3 player { id: 8 }", {}, true, true},
        {"relation: 2 player { id: 8 }", {8}, false, true},
        {"relation: 2", {}, false, true},
        {"relation: 2 player { id: 9 }", {9}, false, true},
        {"relation: 0 player { id: 9 }", {}, false, true},
    };
    const msg::DFortress* record = nullptr;
    for (const auto& each : cases) {
        // Put back before each step, so that each one shows for itself whether it drops the
        // resources of player 7. Just the third does, where the city passes from 7 to 8.
        receive<msg::SCResourceAmount>("targetHumanId: 7 resources { type: 3 amount: 5 }");
        receive<msg::SCFortress>(std::string("fortress { id: 1 type: 3 ") + each.fortress + " }");
        EXPECT_EQ(leads(), each.leads) << each.fortress;
        EXPECT_EQ(world().getLordCity(), each.lord ? world().getFortressById(1) : nullptr) << each.fortress;
        EXPECT_EQ(events.take().size(), each.announced) << each.fortress;
        // The address is taken in the first round, and later frames must update the record in
        // place rather than replace it.
        if (!record) record = world().getFortressById(1);
        EXPECT_EQ(world().getFortressById(1), record) << "screens hold the record";
        // What an order could bring from a city goes with the city.
        EXPECT_EQ(CommandModel::Instance()->getDResourceByIdType(7, 3) == nullptr, &each == &cases[2]) << each.fortress;
    }

    // A player's city stands elsewhere now, whichever of the two the server names first.
    receive<msg::SCFortress>("fortress { id: 1 type: 3 relation: 2 player { id: 7 } }");
    // Fortress 2 takes over player 7 before fortress 1 gives him up. Removing the entry by player
    // alone in the second step would lose the new city, so the entry has to be compared with the
    // fortress that is being released.
    receive<msg::SCFortress>("fortress { id: 2 type: 3 relation: 2 player { id: 7 } } fortress { id: 1 type: 3 relation: 0 }");
    EXPECT_EQ(world().getLeadCityById(7), world().getFortressById(2));

    // A reset leaves the world and forgets the lead cities together.
    world().reset();
    EXPECT_FALSE(world().isEnterWorld());
    EXPECT_TRUE(leads().empty());
}

TEST_F(WorldTest, FortressesAreCountedByTheirKind)
{
    // The limit of 2 is reached by the two fortresses of type 2 below. The one of type 0 is
    // counted as an oil point and not towards the limit.
    tables("ConfWorldNPCLimit = { { sn = 0, playerLimit = 2 } }");
    receive<msg::SCFortress>("fortress { id: 1 type: 0 } fortress { id: 2 type: 2 } fortress { id: 3 type: 2 }");
    EXPECT_EQ(world().getOilPointCount(), 1);
    EXPECT_TRUE(world().isFullFortress());
    EXPECT_FALSE(world().getLastFortressCleared());

    // Turning from type 2 to type 0 moves the fortress from one count to the other: oil points go
    // from 1 to 2, and the limit is no longer reached. It also sets the cleared mark.
    receive<msg::SCFortress>("fortress { id: 2 type: 0 }");
    EXPECT_EQ(world().getOilPointCount(), 2);
    EXPECT_FALSE(world().isFullFortress());
    EXPECT_TRUE(world().getLastFortressCleared());
    // A change to type 4 leaves the cleared mark as it was.
    receive<msg::SCFortress>("fortress { id: 1 type: 4 }");
    EXPECT_TRUE(world().getLastFortressCleared());
    // Coming back to type 0 from type 4 counts as an oil point again, but it takes the cleared
    // mark away, since the fortress was not of type 2 before.
    receive<msg::SCFortress>("fortress { id: 1 type: 0 }");
    EXPECT_EQ(world().getOilPointCount(), 2);
    EXPECT_FALSE(world().getLastFortressCleared());
}

TEST_F(WorldTest, ReportsComeNewestFirstAndKeepTheirWholeId)
{
    const auto ids = [](const std::vector<msg::DBattleReport*>& reports) {
        std::vector<int64_t> list;
        for (const auto* report : reports) list.push_back(report->id());
        return list;
    };
    // This is 4294967301. Cut to 32 bits it would be 5, and the two reports would be taken for
    // one.
    constexpr int64_t kFar = (int64_t(1) << 32) + 5; // the same low half as 5
    receive<msg::SCBattleReportInfo>(
        "reports { id: 5 reportClass: 1 type: 1 date: 100 }"
        "reports { id: 4294967301 reportClass: 1 type: 1 date: 300 read: true }"
        "reports { id: 6 reportClass: 1 type: 2 date: 200 } reports { id: 7 reportClass: 2 type: 2 date: 900 }");
    // Report 7 is the newest of all but has class 2, so it is missing from the list of class 1.
    // The others are sorted by date: 300, 200, 100.
    EXPECT_EQ(ids(world().getBattleReportList(1)), (std::vector<int64_t>{kFar, 6, 5}));
    // The far report is already read, and report 6 is unread but has type 2, so 5 is what remains.
    EXPECT_EQ(ids(world().getNoReadPlayerBattleReportList(1)), (std::vector<int64_t>{5}));
    EXPECT_TRUE(world().hasNoReadPlayerBattleReports());

    EventLog events({Event::BattleReportsChanged});
    // Held across the change below, to show that a modified report keeps its address.
    const auto* held = world().getBattleReport(5);
    // One frame modifies, adds and deletes. The unknown id 77 is passed over. The added report 8
    // is unread but has type 3, so it doesn't count among the unread ones of players, and its date
    // of 1 puts it last.
    receive<msg::SCBattleReportInfoChange>(
        "mod { id: 5 reportClass: 1 type: 1 date: 100 read: true } add { id: 8 reportClass: 1 type: 3 date: 1 } del: 6 del: 77");
    EXPECT_EQ(world().getBattleReport(5), held);
    EXPECT_FALSE(world().hasNoReadPlayerBattleReports());
    EXPECT_EQ(ids(world().getBattleReportList(1)), (std::vector<int64_t>{kFar, 5, 8}));
    receive<msg::SCBattleReportUpdateRevenge>("id: 5 canRevenge: true");
    receive<msg::SCBattleReportUpdateRevenge>("id: 6 canRevenge: true");
    EXPECT_TRUE(held->canrevenge());
    // Three frames make two events, because report 6 was deleted before its revenge came and
    // nothing is left to change.
    EXPECT_EQ(events.take().size(), 2u);
}

TEST_F(WorldTest, CollectorsAndCloudsAreAnnounced)
{
    std::vector<int32_t> carried;
    // The callback copies the arguments while the event is being sent. It reads the id out of the
    // message, so a removal has to carry one in any case.
    EventLog events({Event::CollectorArrived, Event::CollectorChanged, Event::CollectorRemoved, Event::GuideTriggered, Event::CloudsOpened},
                    [&](int id, const EventArgs& args) {
                        if (id == Event::GuideTriggered) carried = {args.get(Event::GuideTriggered)};
                        if (id != Event::CollectorRemoved) return;
                        const auto& [resource, message, item, count] = args.get(Event::CollectorRemoved);
                        carried = {resource, message->id(), item, count};
                    });
    receive<msg::SCWorldResourceCollectors>("collectors { id: 1 resourceType: 4 }");
    // The known id 1 is a change, and the new id 2 is an arrival, both within one frame.
    receive<msg::SCWorldResourceCollectors>("collectors { id: 1 resourceType: 5 } collectors { id: 2 resourceType: 3 }");
    EXPECT_EQ(events.take(), (std::vector<int>{Event::CollectorArrived, Event::CollectorChanged, Event::CollectorArrived}));
    receive<msg::SCRemoveWorldResourceCollector>("id: 1 dropItemId: 900 dropItemCount: 2");
    // The removal frame names no resource. The 5 comes from the collector as it was last changed,
    // not from its first listing with 4.
    EXPECT_EQ(carried, (std::vector<int32_t>{5, 1, 900, 2}));
    // Collector 3 is not known and makes no event, so the two ids give a single removal.
    receive<msg::SCRemoveWorldResourceCollectors>("ids: 2 ids: 3");
    EXPECT_TRUE(world().getWorldResCollectors().empty());
    EXPECT_EQ(events.take(), std::vector<int>{Event::CollectorRemoved});

    receive<msg::SCOpenedClouds>("clouds: 3 clouds: 4");
    receive<msg::SCOpenedClouds>("clouds: 5");
    // The first frame is announced without the guide. The second triggers the guide with its cloud
    // 5, and does so before the clouds are announced.
    EXPECT_EQ(events.take(), (std::vector<int>{Event::CloudsOpened, Event::GuideTriggered, Event::CloudsOpened}));
    EXPECT_EQ(carried, std::vector<int32_t>{5});
    EXPECT_EQ(world().getOpenedClouds(), (std::vector<int32_t>{3, 4, 5}));
}

TEST_F(WorldTest, AScoutedCityWaitsForTheScriptsAndNumbersItsBuildings)
{
    MsgStoreManager store;
    EventLog events({Event::FortressViewed});
    // The frame is parked in the store, so neither the screen nor the model shows anything of it
    // yet.
    receive<msg::SCViewFortress>("buildings { buildingInfo { confId: 11 } } buildings { buildingInfo { id: 40 } } buildings {}");
    EXPECT_TRUE(shown.empty());
    EXPECT_FALSE(world().getViewFortress());

    store.doSCViewFortress();
    EXPECT_EQ(shown, std::vector<int>{ModuleId::ScoutedCity});
    EXPECT_EQ(events.take().size(), 1u);
    std::vector<int64_t> ids;
    for (const auto& building : world().getViewFortress()->buildings()) ids.push_back(building.buildinginfo().id());
    // Buildings without an id are numbered from 1 in their order, and one that has an id keeps it
    // and uses up no number. Hence 1, 40, 2.
    EXPECT_EQ(ids, (std::vector<int64_t>{1, 40, 2}));

    // This frame doesn't wait in the store: its screen is shown as soon as it is received.
    receive<msg::SCEnterContestedFortress>("id: 9");
    EXPECT_EQ(shown.back(), ModuleId::ResourceCity);
    EXPECT_EQ(world().getContestFortreeInfo()->id(), 9);
}

// What resources were missing for is asked again when the map has arrived there.
TEST_F(WorldTest, AnAttackWaitsForTheMap)
{
    const auto params = [this] {
        const auto request = lastRequest<msg::CSExchangeFunc>();
        return std::vector<int64_t>(request.params().begin(), request.params().end());
    };
    // Set beforehand, so that the journey further down can be seen to clear it.
    world().journey().isWon = true;
    cityOnMap = 12;
    world().doResExAttackFortress(12, true); // nobody sees the map
    EXPECT_EQ(sent(), std::vector<int>{MsgId::CSExchangeFunc});
    // The parameters are the city, the flag from the call and the attack type, which is 1 unless
    // it has been set.
    EXPECT_EQ(params(), (std::vector<int64_t>{12, 1, 1}));
    EXPECT_FALSE(world().journey().isUnderWay);

    worldVisible = true;
    // Now the map is visible and accepts city 12, so the request is held back until arrived() is
    // called. Setting out also forgets the last victory.
    world().doResExAttackFortress(12, false);
    EXPECT_TRUE(world().journey().isUnderWay);
    EXPECT_FALSE(world().journey().isWon);
    // sent() empties its list with each call, so this sees just what was sent since the check
    // above.
    EXPECT_TRUE(sent().empty());
    // Changed while the journey is under way. The request below carries 2, so the attack type is
    // read on arrival and not when the journey begins.
    world().setAttackType(2);
    arrived();
    EXPECT_EQ(sent(), std::vector<int>{MsgId::CSExchangeFunc});
    EXPECT_EQ(params(), (std::vector<int64_t>{12, 0, 2}));

    // The battle's end reaches the map when the player comes back there.
    receive<msg::SCBattleResult>("isWin: true");
    EXPECT_TRUE(world().journey().isWon);
    // Once the journey is called off, a battle's result no longer touches isWon, and the later
    // defeat leaves the victory standing.
    world().journey().callOff();
    receive<msg::SCBattleResult>("isWin: false");
    EXPECT_TRUE(world().journey().isWon);

    world().doResExRevenge(); // the own base is not on the map
    // The map refuses the journey, so the request goes out at once instead of waiting for an
    // arrival.
    EXPECT_EQ(sent().size(), 1u);
    EXPECT_EQ(lastRequest<msg::CSExchangeFunc>().functype(), 9);
}

TEST_F(WorldTest, MarkersOfInvasionsStandRoundTheBase)
{
    std::vector<engine::Vec2> places;
    for (int i = 0; i < 6; ++i) places.push_back(world().getMyInvasionPlace());
    EXPECT_NEAR(places[0].x, 0, 1e-3);
    EXPECT_NEAR(places[0].y, -50.9, 1e-3);
    // The remainder closes the ring: the sixth place is compared with the first and must be as far
    // from it as any two neighbours are.
    for (size_t i = 0; i < 6; ++i) EXPECT_NEAR(places[i].distance(places[(i + 1) % 6]), 100, 1e-2) << i;
    world().resetMyInvasionPlace();
    // After the reset the ring begins again at its first place, and the comparison is made without
    // a tolerance.
    EXPECT_EQ(world().getMyInvasionPlace(), places[0]);
}

// Frames without a native handler: the scripts hand them over and read the state back.
TEST_F(WorldTest, ScriptsKeepTheEliteMissions)
{
    lua_State* L = engine::ScriptEngine::instance()->state();
    // Hands a serialized message to the scripts as a global. The bytes may contain zeros, so they
    // are pushed as a std::string, which knows its length.
    const auto give = [&](const char* name, const std::string& bytes) {
        engine::ScriptType<std::string>::push(L, bytes);
        lua_setglobal(L, name);
    };
    give(
        "chapter",
        test::messageOf<msg::SCEliteChapter>(
            "chapter { chapterId: 1 star: 2 receivedChapterItem: false receivedMissionItems: 31 receivedMissionItems: 30"
            " missions { id: 9 star: 1 count: 2 totalCount: 3 refreshCount: 4 currentRefreshCount: 5 } missions { id: 8 star: 0 count: 0 totalCount: 3 refreshCount: 0 currentRefreshCount: 0 } }")
            .SerializeAsString());
    give("mission",
         test::messageOf<msg::SCEliteMission>("mission { id: 8 star: 3 count: 1 totalCount: 3 refreshCount: 0 currentRefreshCount: 0 }")
             .SerializeAsString());
    EventLog events({Event::EliteChapterReceived, Event::EliteMissionChanged});
    // The chapter lists missions 9 and 8 and items 31 and 30, and the scripts get both in
    // ascending order. Updating mission 8 raises its stars from 0 to 3 and leaves mission 9, now
    // second, with its 5 refreshes.
    run(R"(
        world = varn.WorldModel:Instance()
        world:saveSCEliteChapter(chapter)
        world:updateOneMission(mission)
        local missions, items = world:getEliteMission(), world:getResiveMissionItems()
        assert(#missions == 2 and missions[1].id == 8 and missions[1].star == 3 and missions[2].currentrefreshcount == 5)
        assert(#items == 2 and items[1][1] == 30 and items[2][2] == 31)
    )");
    EXPECT_EQ(events.take(), (std::vector<int>{Event::EliteChapterReceived, Event::EliteMissionChanged}));

    // The player's id is 2^53 + 1, which a Lua number can't hold exactly, so ids of this size pass
    // between scripts and models as text.
    receive<msg::SCFortress>("fortress { id: 1 type: 3 relation: 1 player { id: 9007199254740993 name: 'Ann' } }");
    receive<msg::SCBaseFortress>("player { id: 5 }");
    // Fortress 2 is unknown and comes as nil, which addLeadCity() must bear. A nil base fortress
    // clears the stored one. The comparison takes dates as text and puts the later one first.
    run(R"(
        local city = world:getFortressById(1)
        assert(city.player.name == 'Ann' and world:getFortressById(2) == nil)
        world:addLeadCity(city)
        world:addLeadCity(world:getFortressById(2))
        assert(world:getLeadCityById('9007199254740993').id == 1 and world:getLeadCitys()['9007199254740993'].id == 1)
        assert(world:getMyFortress().player.id == '5')
        world:saveBaseFortress(nil)
        assert(world:getMyFortress() == nil)
        assert(world:battleReportCompairFunc({ date = '9' }, { date = '8' }))
    )");
}

TEST_F(WorldTest, ScriptsParkValuesForTheScreens)
{
    // Rows without a fifth value give nil for reset, hence the comparison with true. A parked
    // value must differ from the first one, or the check after the reset would prove nothing. The
    // conquer queue counts as full before its numbers are known, and the third deletion must not
    // take the count below zero.
    run(R"(
        local world = varn.WorldModel:Instance()
        -- getter, setter, at first, what is parked, whether another login takes it back
        for _, each in ipairs({
            { 'getLastBattleCityId', 'setLastBattleCityId', -1, 11, true }, { 'getLastCloudId', 'setLastCloudId', -1, 12, true },
            { 'getGoSelectCityId', 'setGoSelectCityId', -1, 13, true }, { 'getOilPointCount', 'setOilPointCount', 0, 14, true },
            { 'getPrepareEnterContestedFortressId', 'setPrepareEnterContestedFortressId', -1, 15, true },
            { 'isBattleBackToWorld', 'setBattleBackToWorld', false, true, true }, { 'getLastBattleWin', 'setLastBattleWin', false, true, true },
            { 'getLastClickCityId', 'setLastClickCityId', -1, 16 }, { 'getSearchType', 'setSearchType', 0, 2 }, { 'getAttackType', 'setAttackType', 1, 3 },
            { 'getCurMissionSn', 'setCurMissionSn', 0, 17 }, { 'getSweepNum', 'setSweepNum', 0, 18 },
            { 'getLastBattleConquer', 'setLastBattleConquer', false, true }, { 'isOpenFightReport', 'setOpenFightReport', false, true },
        }) do
            local get, set, first, parked, reset = world[each[1]], world[each[2]], unpack(each, 3, 5)
            assert(get(world) == first, each[1])
            set(world, parked)
            assert(get(world) == parked, each[2])
            world:reset()
            assert((get(world) == first) == (reset == true), each[1] .. ' after a reset')
        end
        world:setLastBattleWinCityPosition({ x = 3, y = 4 })
        assert(world:getLastBattleWinCityPosition().y == 4 and world:getMyInvasionPlace().y < -50)

        assert(world:isConquerFull())
        world:saveConquerQueueInfo(2, 2)
        assert(world:isConquerFull())
        for i = 1, 3 do world:deleteOneConquer() end
        assert(not world:isConquerFull() and world:getConquerCount() == 0)

        world:viewFortress(5, true, 6)
        world:enterContestedFortress(7)
        assert(world:getCityInfoID() == 5 and world:getNpcId() == 6)
        world:enterFortress(8)
        assert(world:getCityInfoID() == 8)
    )");
    // Entering a fortress and entering a contested one send the same request. They differ in that
    // enterFortress() also changes the city info id, while enterContestedFortress() leaves it at
    // 5.
    EXPECT_EQ(sent(), (std::vector<int>{MsgId::CSViewFortress, MsgId::CSEnterContestedFortress, MsgId::CSEnterContestedFortress}));
    EventLog events({Event::BattleReportsChanged});
    // The script names the event by its number, and native listeners receive it as
    // BattleReportsChanged.
    run("varn.WorldModel:Instance():doLuaDispatchEvent(210012)");
    EXPECT_EQ(events.take().size(), 1u);
}

TEST_F(WorldTest, BoxesRunDownAndOutliveTheirListing)
{
    EventLog events({Event::WorldBoxesChanged, Event::BoxStoreFilled});
    const auto& boxes = WorldBoxModel::Instance()->getBoxes();
    receive<msg::SCBoxInfo>("boxes { type: 1 postion: 4 leftTime: 65000 } boxes { type: 1 postion: 5 leftTime: 95000 }");
    // The boxes are taken over while the world map is hidden, but nothing is announced.
    EXPECT_TRUE(events.take().empty());
    ASSERT_EQ(boxes.size(), 2u);
    // A box runs 3000 milliseconds shorter than the server says: 65000 becomes 62000. After 61
    // seconds 1000 are left.
    EXPECT_EQ(boxes.at(4)->time.left(), 62000);
    pass(61);
    EXPECT_EQ(boxes.at(4)->time.left(), 1000);

    worldVisible = true;
    // A shared hold on the box, so that its clock can still be read once the model has dropped it.
    const WorldBoxModel::Box seen = boxes.at(5);
    // Box 4 is listed again with the same type, so it keeps its running clock at 1000 and ignores
    // the 65000. Box 5 is missing from the list and is removed, with its time set to zero for
    // those who still hold it.
    receive<msg::SCBoxInfo>("boxes { type: 1 postion: 4 leftTime: 65000 } store { type: 1 amount: 0 } store { type: 2 amount: 1 }");
    ASSERT_EQ(boxes.size(), 1u);
    EXPECT_EQ(boxes.at(4)->time.left(), 1000);
    EXPECT_EQ(seen->time.left(), 0);
    EXPECT_EQ(events.take(), (std::vector<int>{Event::WorldBoxesChanged, Event::BoxStoreFilled}));

    const WorldBoxModel::Box plain = boxes.at(4);
    // Another type in the same place is a new box: it gets a fresh clock of 62000, and the one it
    // replaces is stopped at zero.
    receive<msg::SCBoxInfo>("boxes { type: 3 postion: 4 leftTime: 65000 }");
    EXPECT_EQ(boxes.at(4)->type, 3) << "another box in that place, or another player's";
    EXPECT_EQ(boxes.at(4)->time.left(), 62000);
    EXPECT_EQ(plain->time.left(), 0);
}

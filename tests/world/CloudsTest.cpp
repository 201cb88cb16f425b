// The clouds of the world map, from their marks to the server and back.
#include "game/config/ConfCloud.h"
#include "game/config/ConfFortress.h"
#include "game/model/WorldModel.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/world/WorldEvents.h"
#include "server/world/Places.h"
#include "tests/support/MapVisitor.h"
#include "tests/support/ModelTest.h"

#include <world.pb.h>

using namespace varn;
using test::EventLog;
using Ids = std::vector<int>;

namespace {

// With the radar levels that they need.
constexpr int32_t kEast1 = 1003000, kWest1 = 1004000, kNorth2 = 2001000, kNorth3 = 2002000, kSouth4 = 3001000;

test::Base withRadar(int level, const std::string& stocks)
{
    test::Base base;
    base.human = "level: 9 " + stocks;
    return base.add(BuildingType::Headquarters, 10, 26, 17).add(BuildingType::Radar, level, 20, 10);
}

class CloudTest : public test::MapVisitor {
protected:
    using MapVisitor::MapVisitor;

    static std::string markOf(int32_t id)
    {
        return find("img_radar", cloud(id).getNode()) ? "prompt" : find("img_lock", cloud(id).getNode()) ? "lock" : "none";
    }
};

struct RadarTest : CloudTest {
    RadarTest() : CloudTest(withRadar(2, "diamond: 5000 oil: 700")) {}
};

struct BestRadarTest : CloudTest {
    BestRadarTest() : CloudTest(withRadar(10, "oil: 900000")) {}
};

} // namespace

TEST_F(CloudTest, WithoutARadarTheNearestBearALock)
{
    EventLog events({Event::CloudTipAsked, Event::CloudUnlockAsked, Event::WorldShown});
    goOut();
    EXPECT_EQ(events.take(), Ids{Event::WorldShown}) << "she holds no record yet";
    EXPECT_EQ(markOf(kEast1) + markOf(kWest1) + markOf(kNorth2), "locklocknone");
    tapCloud(kNorth2);
    EXPECT_TRUE(events.take().empty());
    tapCloud(kEast1);
    EXPECT_EQ(events.take(), Ids{Event::CloudTipAsked});
    picture("world_cloud_lock");
    WorldCSHelper::CSOpenedCloud(kEast1);
    EXPECT_TRUE(sees("Your radar does not reach that far."));
    map().showWithAni();
    EXPECT_TRUE(events.take().empty()) << "there is much to attack without a radar";
}

TEST_F(RadarTest, CloudsOpenInTheirTurnAndForTheirPrice)
{
    goOut();
    EXPECT_EQ(markOf(kEast1) + markOf(kWest1) + markOf(kNorth2) + markOf(kNorth3) + markOf(kSouth4), "promptpromptnonelocknone");
    tapCloud(kNorth2);
    EXPECT_TRUE(sees("Explore the nearer regions first."));
    for (const int32_t refused : {kNorth2, 1001000, 77}) WorldCSHelper::CSOpenedCloud(refused);
    sync();
    EXPECT_EQ(WorldModel::Instance()->getOpenedClouds().size(), 2u);
    EXPECT_EQ(human().oil(), 700);

    // The cloud of the open menu pulses.
    tapCloud(kWest1);
    step(8, 0.1);
    EXPECT_LT(cloud(kWest1).getNode()->opacity(), 230);
    tapSea();
    step(3, 0.1);
    EXPECT_EQ(cloud(kWest1).getNode()->opacity(), 255);

    tapCloud(kEast1);
    picture("world_cloud_prompt");
    server.behave({.delay = 1000});
    tap("btn_unlock");
    tapCloud(kEast1); // before the answer
    EXPECT_TRUE(find("btn_unlock"));
    ASSERT_TRUE(sees("Harbour Fort"));
    EXPECT_FALSE(find("btn_unlock"));
    server.behave({});
    EXPECT_TRUE(waitFor([] { return !cloud(kEast1).getNode()->isVisible(); }));
    EXPECT_EQ(human().oil(), 500);
    EXPECT_EQ(markOf(kNorth2), "none");

    // Out of the west comes an invader, who is her lord when nobody stops him.
    tapCloud(kWest1);
    tap("btn_unlock");
    ASSERT_TRUE(waitFor([] { return WorldModel::Instance()->getFortressById(1004001); }));
    sync();
    EXPECT_FALSE(map().getMyLordCityUi());
    server::findPlace(server.world(), *server.world().clientOf(human().id())->player(), 1004001)->set_rematchlefttime(1);
    ASSERT_TRUE(waitFor([] { return map().getMyLordCityUi(); }));
    sync();
    EXPECT_EQ(map().getMyLordCityUi(), &place(1004001));
    EXPECT_EQ(place(kOwnBaseId).getCityMenuType(), CityMenuType::ConquerHome);
    EXPECT_EQ(markOf(kNorth2), "prompt");

    // Diamonds pay for the oil that she lacks.
    tapCloud(kNorth2);
    tap("btn_unlock");
    ASSERT_TRUE(sees("1400"));
    picture("world_cloud_missing");
    tap("btn_yes");
    ASSERT_TRUE(sees("North Watch"));
    EXPECT_TRUE(human().oil() == 0 && human().diamond() < 5000);

    logInAgain();
    server.behave({.delay = 6000});
    tap("btn_attack");
    ASSERT_TRUE(waitFor([] { return isOnMap() && !map().isInAnyAni(); }));
    EXPECT_EQ(markOf(kEast1), "none") << "nobody has told yet whether it is open";
    server.behave({});
    awaitMap();
    EXPECT_TRUE(cloud(kEast1).isHide() && cloud(kNorth2).isHide() && find("North Watch"));
    EXPECT_EQ(markOf(kNorth3), "lock");
}

TEST_F(RadarTest, ACloudRestsWhenAnotherMenuTakesItsMenusPlace)
{
    goOut();
    say<msg::SCFortress>("fortress { id: 1001003 type: 2 player { id: 9 } invadeStatus: 1 leftFortressTime: 300000 }");
    tap("btn_report");
    sync();
    for (const bool march : {false, true}) {
        tapSea();
        tapCloud(kWest1);
        step(8, 0.1);
        EXPECT_LT(cloud(kWest1).getNode()->opacity(), 230);
        if (march) say<msg::SCInvadeSuccess>("id: 1001003");
        else tapNear("btn_view", "Victory");
        ASSERT_TRUE(waitFor([=] { return march ? find("txt_dimon") : find("WorldReportMenuUi"); })) << screen();
        step(3, 0.1);
        EXPECT_EQ(cloud(kWest1).getNode()->opacity(), 255);
    }
}

TEST_F(RadarTest, TheScriptsMayStandInForACloud)
{
    // Theirs writes down what it is told, and then does what any cloud does.
    run(R"(
        calls = {}
        local function cloud()
            local view
            local native = {
                setData = function(call) view:setData(call.node, call.sn) end,
                show = function() view:show(true) end,
                updateView = function() view:updateView(true) end,
                hide = function(call) view:hide(call.fadeOutAni, true) end,
            }
            view = varn.WorldCloudUiDelegate:new(function(call)
                table.insert(calls, call.funcName .. tostring(call.sn or call.fadeOutAni or ""))
                native[call.funcName](call)
            end)
            return view
        end
        varn.WorldMap.create = function(_, path)
            local map = varn.WorldMap:new()
            map:setLuaHandler(function()
                local holder = varn.lua2CXXDataDelegate:new()
                holder:setUserData(cloud())
                return holder
            end)
            map:addDelegateMap("WorldCloudUi", { 1003000 })
            return map:initWithFile(path) and map
        end
    )");
    logInAgain();
    goOut();
    EXPECT_EQ(markOf(kEast1), "prompt");
    tapCloud(kEast1);
    tap("btn_unlock");
    EXPECT_TRUE(waitFor([] { return !cloud(kEast1).getNode()->isVisible(); }));
    EXPECT_TRUE(cloud(kEast1).isHide() && !cloud(kWest1).isHide());
    run("assert(table.concat(calls, ' '):find '^setData1003000 show updateView .*hidetrue', table.concat(calls, ' ')) print 'all told'");
    EXPECT_TRUE(logged("all told"));
}

TEST_F(BestRadarTest, SeesTheWholeMap)
{
    goOut();
    for (const auto& [id, row] : ConfCloud::m_rows)
        if (!row.open) WorldCSHelper::CSOpenedCloud(id);
    sync();
    EXPECT_EQ(map().getFirstNotOpenedCloudLevel(), WorldModel::kNoCloud);
    for (const auto& [id, row] : ConfFortress::m_rows) EXPECT_TRUE(place(id).getNode()->isShown()) << row.name;
    visitor.pinch({568, 320}, 0.3f);
    for (const int32_t id : {1003002, 1004002, 2001001, 2002003, 3002002, 3001003, 4001002}) {
        bring(place(id).getPosNode());
        picture("world_around_" + std::to_string(id));
    }
}

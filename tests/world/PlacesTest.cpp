// What the places and marches of the world map show, and what a tap on them asks for.
#include "game/config/ConfFortress.h"
#include "game/config/ConfWorldIcon.h"
#include "game/core/node/DisplayUtil.h"
#include "game/core/node/SpriteEx.h"
#include "game/world/WorldEvents.h"
#include "tests/support/MapVisitor.h"
#include "tests/support/ModelTest.h"
#include "tests/world/Commander.h"

#include <world.pb.h>

using namespace varn;
using test::EventLog;
using Ids = std::vector<int>;

namespace {

// The helpers look a place or march up by its id on each call and keep no pointer, so a test can
// use them again after a message has given a place another layout.
class WorldPlacesTest : public test::MapVisitor {
protected:
    // The argument is either a node name such as "txt_time" or a text such as "Old Mine". The
    // search starts at the place's own position node, so a match in another place does not count.
    static bool shows(int32_t id, const std::string& what) { return find(what, place(id).getPosNode()) != nullptr; }
    static bool draws(int32_t id, const std::string& path, const std::string& picture)
    {
        // The sprite frame is compared, not just the node's presence, so a sprite with the wrong
        // picture fails. A missing or hidden sprite gives false too.
        const auto* sprite = DisplayUtil::find<engine::Sprite>(place(id).getNode(), path);
        return sprite && sprite->isShown() && sprite->spriteFrame() == DisplayUtil::GetSpriteFrameByName(picture);
    }
    // A march stands on the city that is not the own base.
    static engine::Node* marchOf(int32_t id)
    {
        // A march is recognised by where it stands, not by an id: its origin must be less than 1
        // unit from that of the city. Null means that no march stands there.
        for (engine::Node* march : map().getNodeCover()->children())
            if (march->toWorld({}).distance(place(id).getPosNode()->toWorld({})) < 1) return march;
        return nullptr;
    }
    // The line has to be the first child of the march. Call this only while the march exists, as
    // the result of marchOf is dereferenced unchecked.
    static bool hasLine(int32_t id) { return dynamic_cast<SpriteEx&>(*marchOf(id)->children().front()).isVisible(); }
    static engine::Node* planeOf(int32_t id) { return find("ui_node", marchOf(id)); }
    // Brings origins of nodes with different parents into the map's space, so that distances
    // between them stay comparable when the map is moved.
    static Vec2 onMap(const engine::Node* node) { return map().toNode(node->toWorld({})); }
};

} // namespace

TEST_F(WorldPlacesTest, APlaceInEveryStateHasItsLook)
{
    // The world is filled before the map is opened, so the tables below can be checked against
    // what goOut brings up.
    test::campaign(server.world(), *server.world().clientOf(human().id())->player());
    goOut();
    picture("world_home");
    const struct {
        int32_t id;
        CityMenuType menu;
        // A null bubble means that icon_head must not show. The signs are the node names expected
        // at the place, in one string.
        const char *base, *bubble, *signs;
    } cities[] = {
        {kOwnBaseId, CityMenuType::Home, "world_base_myself.png", "pao_ziji.png", "node_invasion"},
        {1001001, CityMenuType::Attack, "world_fort_1_red.png", nullptr, ""},
        {1001003, CityMenuType::InvasionDetail, "world_town_1_red.png", "pao_diren.png", "node_change"},
        {1001004, CityMenuType::InvasionDetail, "world_town_2_red.png", "pao_diren.png", "node_conquer"},
        {1001005, CityMenuType::InvasionDetail, "world_town_3_red.png", "pao_jingying.png", ""},
        {1001006, CityMenuType::InvasionDetail, "world_town_1_red.png", "pao_diren.png", "txt_time"},
        {1001007, CityMenuType::ConquerMy, "world_town_1.png", "pao_ziji.png", "node_conquer"},
        {1001008, CityMenuType::InvasionStart, "world_town_1_red.png", "pao_diren.png", "node_conquer node_invasion txt_time"},
        {1001009, CityMenuType::Attack, "world_town_2_red.png", "pao_diren.png", "txt_time"},
    };
    for (const auto& city : cities) {
        SCOPED_TRACE(city.id);
        EXPECT_EQ(place(city.id).getCityMenuType(), city.menu);
        EXPECT_TRUE(draws(city.id, "img_base", city.base));
        EXPECT_TRUE(city.bubble ? draws(city.id, "icon_head", city.bubble) : !shows(city.id, "icon_head"));
        // All four signs are checked for each city, the absent ones too: 1001008 must show three
        // of them and not node_change. The substring search works because none of the names is
        // part of another.
        for (const char* sign : {"node_conquer", "node_change", "node_invasion", "txt_time"})
            EXPECT_EQ(shows(city.id, sign), std::strstr(city.signs, sign) != nullptr) << sign;
    }
    const struct {
        int32_t id;
        ResMenuType menu;
        // A null name means that the place must not show txt_1 at all.
        const char *base, *name;
    } others[] = {
        {1001002, ResMenuType::Collect, "world_point_gold.png", "Old Mine"},
        {1002001, ResMenuType::CollectDetail, "world_base_occupy.png", nullptr},
        {1002002, ResMenuType::LandDetail, "world_land_gold_red.png", "Gold Creek"},
        {1002003, ResMenuType::OtherLand, "world_land_steel_red.png", "*'s Iron Hill"},
        {1002004, ResMenuType::OwnLand, "world_land_oil.png", "Your Tar Flats"},
        {1002005, ResMenuType::LimitedPoint, "world_depot.png", "Smugglers' Den 3/3"},
        {1002006, ResMenuType::LimitedPoint, "world_depot.png", "Arms Depot 0/3"},
    };
    for (const auto& other : others) {
        SCOPED_TRACE(other.id);
        EXPECT_EQ(place(other.id).getResMenuType(), other.menu);
        EXPECT_TRUE(draws(other.id, "img_base", other.base));
        EXPECT_TRUE(other.name ? shows(other.id, other.name) : !shows(other.id, "txt_1"));
    }
    EXPECT_TRUE(shows(1001001, "Border Post") && !shows(1003001, "img_base"));
    // A config row whose id has no place in the map layout, or whose icon is no existing image,
    // fails here.
    for (const auto& [id, row] : ConfFortress::m_rows) {
        EXPECT_TRUE(map().getCityUiById(id)) << id << " is not in the layout";
        EXPECT_TRUE(DisplayUtil::IsImageExist(row.icon)) << row.icon;
    }

    // A tap selects until its menu closes, also while records come.
    EventLog taps({Event::CityMenuAsked, Event::ResourceMenuAsked, Event::CityViewTapped});
    // The own base raises two events in this order, the resource place below only one. Each take
    // also empties the log for the next check.
    tapPlace(kOwnBaseId);
    EXPECT_EQ(taps.take(), (Ids{Event::CityMenuAsked, Event::CityViewTapped}));
    tapSea();
    tapPlace(1001002);
    EXPECT_EQ(taps.take(), Ids{Event::ResourceMenuAsked});
    // The record is for another place than the selected one, so the selection of 1001002 has to
    // survive it.
    say<msg::SCFortress>("fortress { id: 1001003 type: 2 leftFortressTime: 5000 collectLeftTime: 9000 }");
    EXPECT_TRUE(shows(1001002, "img_bottom"));
    tapSea();
    EXPECT_FALSE(shows(1001002, "img_bottom"));

    // A span that has the same end goes on, also when another place has changed.
    const char* news = "fortress { id: 1001003 type: 2 leftFortressTime: 5000 collectLeftTime: 9000 collectLeftTimeStamp: 7 }";
    // Only the collect span carries a stamp; the fortress span has none. The checks below rest on
    // that difference.
    say<msg::SCFortress>(news);
    EventLog timers({Event::CityTimersChanged});
    // Two seconds pass, so about 3000 of the 5000 are left. The record for 1001002 that follows
    // must not wind 1001003 back.
    step(1, 2);
    say<msg::SCFortress>("fortress { id: 1001002 type: 1 }");
    EXPECT_LT(place(1001003).fortressTimeLeft(), 3500);
    // Drops what the record for the other place raised, so that the next take sees only the effect
    // of the repeated news.
    timers.take();
    say<msg::SCFortress>(news);
    EXPECT_EQ(timers.take(), Ids{Event::CityTimersChanged});
    // Without a stamp the fortress span starts again at 5000. The collect span came with the same
    // time and stamp, so it runs on: 9000 less 2000 leaves 7000.
    EXPECT_GT(place(1001003).fortressTimeLeft(), 4500);
    EXPECT_LT(place(1001003).collectTimeLeft(), 7500);
    // The stamp is still 7 but the time is another one, so the new time counts: 2000 instead of
    // the 7000 that were left.
    say<msg::SCFortress>("fortress { id: 1001003 type: 2 collectLeftTime: 2000 collectLeftTimeStamp: 7 }");
    EXPECT_LT(place(1001003).collectTimeLeft(), 2500);

    // Another kind brings its layout, and the picture of its row where it has one.
    ConfWorldIcon site;
    site.sn = FortressType::Site;
    site.icon1 = "world_base_occupy.png";
    // The row has to be there before the message that turns a place into this kind.
    ConfWorldIcon::Instance()->add(site);
    // Three cases in one message: a kind with a layout, a kind that gets no node, and an id that
    // the test uses nowhere else.
    say<msg::SCFortress>("fortress { id: 1002007 type: 0 } fortress { id: 1001004 type: 77 } fortress { id: 5 type: 2 }");
    EXPECT_EQ(place(1002007).getNode()->name(), "csd/world/world_city_ui_0.csb");
    // A single child shows that the former layout was taken out and not left under the new one.
    EXPECT_EQ(place(1002007).getPosNode()->childCount(), 1u);
    // The place's own row names a picture too, and it wins over the icon1 of the kind.
    EXPECT_EQ(rowOf<ConfFortress>(1002007)->icon, "world_base_occupy_1.png");
    EXPECT_TRUE(draws(1002007, "img_base", "world_base_occupy_1.png"));
    EXPECT_FALSE(place(1001004).getNode());
}

TEST_F(WorldPlacesTest, UntilTheMapHasComeOnlyTheOwnBaseIsKnown)
{
    // The answers are held back long enough to look at the map before any record is in.
    server.behave({.delay = 8000});
    tap("btn_attack");
    ASSERT_TRUE(waitFor([] { return isOnMap() && !map().isInAnyAni(); }));
    snapshot("world_first_look");
    EXPECT_TRUE(find("loading_effect"));
    EXPECT_TRUE(draws(kOwnBaseId, "icon_head", "pao_ziji.png"));
    for (const char* sign : {"node_conquer", "node_change", "node_invasion", "node_level_2"}) EXPECT_FALSE(shows(kOwnBaseId, sign)) << sign;
    EXPECT_EQ(place(kOwnBaseId).getCityMenuType(), CityMenuType::Home);
    EXPECT_FALSE(find("0 / 0"));

    ASSERT_TRUE(sees("Border Post"));
    step();
    EXPECT_FALSE(find("loading_effect"));
}

TEST_F(WorldPlacesTest, AMarchFliesLandsAndShowsItsLineOnDemand)
{
    constexpr int32_t kTarget = 1001003, kInvader = 1001009;
    goOut();
    const Vec2 home = onMap(place(kOwnBaseId).getPosNode()), target = onMap(place(kTarget).getPosNode()), shadow(0, -50);
    say<msg::SCFortress>("fortress { id: 1001003 type: 2 player { id: 9 name: 'Pip' } invadeStatus: 1 invadeLeftTime: 400000 "
                         "leftFortressTime: 300000 }");
    // Of 400000 in all 300000 are left, so a quarter of the way is done. The plane is drawn 50
    // below the straight line, and the time left reads 05:00.
    EXPECT_LT(onMap(planeOf(kTarget)).distance(home + (target - home) * 0.25f + shadow), 2);
    EXPECT_TRUE(hasLine(kTarget) && find("05:00", marchOf(kTarget)));

    tapPlace(kInvader);
    EXPECT_TRUE(shows(kInvader, "img_bottom"));
    EventLog asked({Event::MarchMenuAsked, Event::CityMenuAsked});
    // The success message opens the march's menu by itself, and that must close the one open at
    // the invader's city.
    say<msg::SCInvadeSuccess>("id: 1001003");
    EXPECT_EQ(asked.take(), Ids{Event::MarchMenuAsked});
    EXPECT_FALSE(shows(kInvader, "img_bottom")) << "another menu is open";
    tapSea();
    tapAt(bring(planeOf(kTarget)) + Vec2(0, 40));
    EXPECT_EQ(asked.take(), Ids{Event::MarchMenuAsked});
    // A record for a third place must leave the march's menu open.
    say<msg::SCFortress>("fortress { id: 1001001 type: 2 }");
    EXPECT_TRUE(find("img_bottom", marchOf(kTarget)));
    tapSea();
    EXPECT_FALSE(find("img_bottom", marchOf(kTarget)));

    // Sped up, and under a second in all.
    say<msg::SCFortress>("fortress { id: 1001003 type: 2 player { id: 9 } invadeStatus: 1 invadeLeftTime: 900 leftFortressTime: 900 }");
    // Ten steps of 0.1 make a full second, more than the 900 of the flight, so the plane has
    // landed.
    step(10, 0.1);
    EXPECT_LT(onMap(planeOf(kTarget)).distance(target + shadow), 1);
    EXPECT_FALSE(hasLine(kTarget) || find("node_time", marchOf(kTarget)));
    // Selecting the own base brings back the line of a landed march. It outlasts the closing of
    // the menu and is gone six seconds later.
    tapPlace(kOwnBaseId);
    tapSea();
    EXPECT_TRUE(hasLine(kTarget));
    step(6, 1);
    EXPECT_FALSE(hasLine(kTarget));
    asked.take();
    // Once landed, a tap on the plane asks for the city's menu and no longer for the march's.
    tapThere(bring(planeOf(kTarget)));
    EXPECT_EQ(asked.take(), Ids{Event::CityMenuAsked});
    step(6, 1);
    EXPECT_TRUE(hasLine(kTarget)) << "as long as the menu is open";
    tapSea();
    step(6, 1);
    EXPECT_FALSE(hasLine(kTarget));

    // An invader lands before the own base; the swords over it stay until he has left.
    say<msg::SCFortress>("fortress { id: 1001009 type: 2 invadeStatus: 2 }");
    // Only the plane is at the own base. The march node still stands on the invader's city, which
    // is why marchOf finds it by that id.
    EXPECT_LT(onMap(planeOf(kInvader)).distance(home + Vec2(0, -50.9f)), 1);
    // A new record of the own base must not wipe the swords, as they depend on the invader's
    // record.
    say<msg::SCBaseFortress>("player { id: 1 }");
    EXPECT_TRUE(shows(kOwnBaseId, "node_invasion"));
    say<msg::SCFortress>("fortress { id: 1001009 type: 2 }");
    EXPECT_FALSE(marchOf(kInvader) || shows(kOwnBaseId, "node_invasion"));
}

TEST_F(WorldPlacesTest, TheScriptsMayDrawPlacesAndClouds)
{
    goOut();
    // The script logs each callback, so the joined list checks their order as well. Its handler
    // returns no holder on the third call, and garbage is collected before a holder is handed over
    // and after the map is built, so views must live without a script variable holding them. The
    // variables map and mine are global because the next script still needs mine.
    run(R"(
        calls = {}
        local function note(call) table.insert(calls, call.funcName .. (call.sn and " " .. call.sn or "")) end
        local function city()
            local view
            view = varn.WorldCityUiDelegate:new(function(call)
                note(call)
                if call.funcName == "setNodeData" then view:setNodeData(call.node, call.sn, call.sn, true) end
                if call.funcName == "setData" then data = call.data; view:setData(call.sn, call.sn, true) end
            end)
            return view
        end
        local made = 0
        map = varn.WorldMap:new()
        map:setLuaHandler(function(class)
            made = made + 1
            if made == 3 then return end
            local holder = varn.lua2CXXDataDelegate:new()
            holder:setUserData(class == "WorldCityUi" and city() or varn.WorldCloudUiDelegate:new(note))
            collectgarbage()
            return holder
        end)
        map:addDelegateMap("WorldCityUi", 1001003)
        assert(not map:addDelegateMap("WorldCityUi", "1001002") and not map:isInCreate4LuaMap("WorldCityUi", 1001003))
        map:addDelegateMap("WorldCloudUi", { 1003000 }):addDelegateMap("WorldCloudUi", { 1004000 })
        map:addDelegateMap("WorldCityUi", { 1001002 }):addDelegateMap("WorldCityUi", 1001001)
        assert(map:initWithFile("csd/map/world_map.csb"))
        collectgarbage()

        assert(table.concat(calls, ", ") == "setData 1003000, setNodeData 1001002, setData 1001002, clearPath", table.concat(calls, ", "))
        assert(data:find '"id":1001002' and map:getCityUiById(1001001) == nil)
        mine = map:getCityUiById(1001002)
        assert(mine:getNode() and mine:getResMenuType() == 3 and mine:getConfData().name == "Old Mine" and mine:getFortressData().type == 1)
        assert(map:getCloudUiById(1003000):getNode() == nil and map:getCloudUiById(1004000):getConf().openCost == 400)
        assert(map:createClassByLua("Other", 1):getUserData() == nil and varn.WorldMap:create("csd/none.csb", 0) == nil)
        print("delegates work")
    )");
    step();
    // The script object outlives the place behind it, so a call on it must raise an error that
    // pcall can catch.
    run("assert(not pcall(mine.getNode, mine)); collectgarbage(); print('views end with their map')");
    // A failed assert ends its script before the print, so a missing log line tells which of the
    // two scripts failed.
    EXPECT_TRUE(logged("delegates work") && logged("views end with their map"));
}

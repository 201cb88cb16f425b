// A player who goes out from her city to the world map, and her finger on it.
#pragma once

#include "game/config/ModuleId.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/scene/WorldCloudUi.h"
#include "game/world/scene/WorldMap.h"
#include "game/world/scene/WorldModule.h"
#include "tests/support/CityTest.h"

namespace test {

class MapVisitor : public CityTest {
protected:
    using CityTest::CityTest;

    static varn::WorldMap& map() { return *varn::WorldModule::map(); }
    static varn::WorldCityUi& place(int32_t id) { return *map().getCityUiById(id); }
    static varn::WorldCloudUi& cloud(int32_t id) { return *map().getCloudUiById(id); }
    static bool isOnMap() { return varn::WorldModule::map() && map().isShown(); }

    void goOut()
    {
        tap("btn_attack");
        awaitMap();
    }
    // Until it is seen, the camera rests and the server has answered.
    void awaitMap()
    {
        ASSERT_TRUE(waitFor([] { return isOnMap() && !map().isInAnyAni() && !module(varn::ModuleId::Wait); })) << screen();
        sync();
    }
    // Brings a node of the map to a point of the screen, as far as the map's edges allow; answers where it is then.
    static Vec2 bring(engine::Node* node, const Vec2& point = {568, 260})
    {
        map().setDragPosition(map().position() + point - node->toWorld({}));
        return node->toWorld({});
    }
    // After a look at what has come to where the finger was.
    void tapThere(const Vec2& point)
    {
        visitor.wait(0.3);
        tapAt(point);
    }
    void tapPlace(int32_t id) { tapThere(bring(place(id).getPosNode())); }
    // With a tap on the sea south-east of the oil rig.
    void tapSea()
    {
        bring(place(1002007).getPosNode(), {568, 500});
        tapAt({960, 250});
    }
    void tapCloud(int32_t id) { tapThere(bring(cloud(id).getNode())); }
};

} // namespace test

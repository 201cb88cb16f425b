// A frame of the world map while it is dragged, with its overlay: 300 places, most of them cities with all their signs,
// and 10 marches under way.
#include "benchmarks/Drag.h"

#include "game/config/ConfFortress.h"
#include "game/core/base/TimeUtil.h"
#include "game/core/node/DisplayUtil.h"
#include "game/model/WorldModel.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/scene/WorldMap.h"
#include "game/world/scene/WorldModule.h"

#include <world.pb.h>

using namespace varn;

namespace {

constexpr int kPlaces = 300, kMarches = 10, kColumns = 20, kRows = kPlaces / kColumns;
constexpr int32_t kPattern = 1001004; // a city with a player and a lord

// Beside the places that the map has, on a lattice over all of it.
msg::SCFortress crowd(WorldMap& map)
{
    const WorldModel& model = *WorldModel::Instance();
    engine::Node* area = DisplayUtil::GetChildByName(&map, "root.node_content.node_world_map_item.node_base.node_1");
    msg::SCFortress places;
    for (int i = 0; i < kPlaces - std::ssize(model.getFortresses()); ++i) {
        engine::Node* node = engine::Node::create();
        node->setPosition(map.contentSize().width * (i % kColumns + 0.5f) / kColumns,
                          map.contentSize().height * (i / kColumns + 0.5f) / kRows);
        area->addChild(node, 0, engine::format("1_9_%d", i + 1));
        ConfFortress row = *rowOf<ConfFortress>(kPattern);
        row.sn = WorldMap::getCityIdByName(1, node->name());
        ConfFortress::Instance()->add(row);

        msg::DFortress& place = *places.add_fortress() = *model.getFortressById(kPattern);
        place.set_id(row.sn);
        place.set_relation(i % 4 == 0 ? FortressRelation::Rematch : FortressRelation::Stranger);
        place.set_rematchlefttime(TimeUtil::getCurTime() + 3'600'000);
        if (i % (kPlaces / kMarches) != 7) continue;
        place.set_invadestatus(i % 60 == 7 ? InvadeStatus::Outgoing : InvadeStatus::Incoming);
        place.set_invadelefttime(600'000);
        place.set_leftfortresstime(200'000);
    }
    map.initDatas();
    return places;
}

} // namespace

BENCH(world, 0.06, "a sixtieth of a second for each frame")
{
    bench::GrownPlayer player;
    const auto rests = [] { return WorldModule::map()->isShown() && !WorldModule::isMapInAction(); };
    if (!player.visitor.tap("btn_attack") || !player.visitor.waitFor(rests)) std::abort();
    WorldMap& map = *WorldModule::map();
    player.game.server.send(crowd(map));
    player.visitor.wait(2);
    if (WorldModel::Instance()->getFortresses().size() != kPlaces || map.getNodeCover()->childCount() < kMarches) std::abort();
    return player.costOfDragging(map);
}

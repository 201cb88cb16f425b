#include "game/world/menus/PlaceDeeds.h"

#include "game/model/WorldModel.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/scene/WorldMap.h"
#include "game/world/scene/WorldModule.h"

#include <world.pb.h>

namespace varn::PlaceDeeds {

namespace {

void closeInOn(const WorldCityUi& place, std::function<void(int32_t id)> send)
{
    const int32_t id = place.getFortressData()->id();
    WorldModel::Instance()->journey().begin(id);
    if (WorldMap* map = WorldModule::map())
        map->doMoveToScaleAction(place.getPosNode(), WorldMap::kBattleScale, [id, send = std::move(send)] { send(id); });
}

} // namespace

void scout(const WorldCityUi* place, int32_t searchType)
{
    // The attack that may follow from there, by the search type.
    constexpr int32_t kAttacks[] = {AttackType::Plain, AttackType::Invaded, AttackType::Lord};
    WorldModel::Instance()->setSearchType(searchType);
    WorldModel::Instance()->setAttackType(kAttacks[searchType]);
    if (!place) return;
    closeInOn(*place, [owner = searchType == SearchType::Lord, garrison = place->getFortressData()->npcid()](int32_t id) {
        WorldModel::Instance()->viewFortress(id, owner, garrison);
    });
}

void attack(const WorldCityUi* place, bool conquer)
{
    if (!place) return;
    WorldModel::Instance()->journey().isConquest = conquer;
    closeInOn(*place, [conquer](int32_t id) { WorldCSHelper::CSAttackFortress(id, conquer); });
}

void revolt(const WorldCityUi* place)
{
    if (!place) return;
    WorldModel::Instance()->journey().isConquest = false;
    closeInOn(*place, WorldCSHelper::CSAbandonFortress);
}

} // namespace varn::PlaceDeeds

/*
 * Leads from a menu to a scouting view or a fight. Each deed notes its intent in WorldModel and
 * hands closeInOn() the request to send. That begins the journey, moves the camera, and sends the
 * request on arrival if the defender still passes the check.
 */
#include "game/world/menus/PlaceDeeds.h"

#include "game/model/WorldModel.h"
#include "game/net/requests/WorldCSHelper.h"
#include "game/world/city/WorldCityUi.h"
#include "game/world/scene/WorldMap.h"
#include "game/world/scene/WorldModule.h"

#include <world.pb.h>

namespace varn::PlaceDeeds {

namespace {

// With `lord` it is the place's lord who is meant, if it has one.
void closeInOn(const WorldCityUi& place, bool lord, std::function<void(int32_t id)> send)
{
    WorldModel& world = *WorldModel::Instance();
    const int32_t id = place.getFortressData()->id();
    world.journey().begin(id);
    // The defender is noted before the camera starts, because the place may change hands on the
    // way; if checkDefender() refuses, nothing is sent.
    const auto arrived = [&world, id, lord, defender = world.defenderAt(id, lord), send = std::move(send)] {
        if (world.checkDefender(defender, id, lord)) send(id);
    };
    if (WorldMap* map = WorldModule::map()) map->doMoveToScaleAction(place.getPosNode(), WorldMap::kBattleScale, arrived);
}

} // namespace

void scout(const WorldCityUi* place, int32_t searchType)
{
    // The attack that may follow from there, by the search type.
    constexpr int32_t kAttacks[] = {AttackType::Plain, AttackType::Invaded, AttackType::Lord};
    // The search type is an index into kAttacks and must be 0 to 2; Lord, 2, gives
    // AttackType::Lord, 4. Both are stored even without a place.
    WorldModel::Instance()->setSearchType(searchType);
    WorldModel::Instance()->setAttackType(kAttacks[searchType]);
    if (!place) return;
    const bool lord = searchType == SearchType::Lord;
    closeInOn(*place, lord, [lord, garrison = place->getFortressData()->npcid()](int32_t id) {
        WorldModel::Instance()->viewFortress(id, lord, garrison);
    });
}

void attack(const WorldCityUi* place, bool conquer)
{
    if (!place) return;
    WorldModel::Instance()->journey().isConquest = conquer;
    closeInOn(*place, conquer, [conquer](int32_t id) { WorldCSHelper::CSAttackFortress(id, conquer); });
}

void revolt(const WorldCityUi* place)
{
    if (!place) return;
    WorldModel::Instance()->journey().isConquest = false;
    // A revolt goes out as the same request with which onBtnCancel() gives up a held place.
    closeInOn(*place, false, WorldCSHelper::CSAbandonFortress);
}

} // namespace varn::PlaceDeeds

/*
 * Brings the player's city, its research and its formation into MainCityModel. The end of the
 * city's transfer also refreshes PlayerCacheModel. Research is reached through the city and may be
 * null, in which case the change is dropped. Where a handler also publishes its message, the model
 * is changed first, so receivers find the new state.
 */
#include "game/net/handlers/MsgHelper.h"

#include "game/config/ConstantsModel.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/Bounds.h"
#include "game/model/BufferModel.h"
#include "game/model/PlayerCacheModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <msgCpp.pb.h>

namespace varn {

#define LIST "game/net/handlers/building.def"
#include "game/net/handlers/bodies.def"

// The city comes as many messages between these two.
static void handle(msg::SCBuildingInfoStart&) { MainCityModel::Instance()->startBuildingInfo(); }

static void handle(msg::SCBuildingInfoEnd&)
{
    MainCityModel* city = MainCityModel::Instance();
    // Has to come before the cache is filled, which reads the buildings and troops back from the
    // city.
    city->endBuildingInfo();
    // The next start loads the pictures of this city before it is shown.
    PlayerCacheModel* cache = PlayerCacheModel::Instance();
    cache->insert(city->getBuildingList());
    cache->insertTroop(city->getTroopData());
    cache->save();
}

static void handle(msg::SCCancelUpgradeTechResult& message)
{
    ResearchData* research = MainCityModel::Instance()->getResearchData();
    // Only a successful cancel ends the research. The event goes out either way, so receivers must
    // look at the result themselves.
    if (research && message.success()) research->endResearch(message.techid());
    ResponderManager::dispatch(Event::SCCancelUpgradeTechResult, &message);
}

static void handle(msg::SCBuildingBonus& message)
{
    MainCityModel::Instance()->setFreeRecastCount(message.monumentcrystalfreerecastcount());
    MainCityModel::Instance()->setDiscountLeftTimes(message.diamondrecastdiscountlefttimes());
}

static void handle(msg::SCSoldierStarUpgrade& message)
{
    MainCityModel::Instance()->setSoldierStar(message.soldierstar().actortype(), message.soldierstar().level());
    ResponderManager::dispatch(Event::SCSoldierStarUpgrade, &message);
}

static void handle(msg::SCResearchWorker& message)
{
    if (ResearchData* research = MainCityModel::Instance()->getResearchData()) research->addWorker(message);
}

static void handle(msg::SCRemoveResearchWorker& message)
{
    if (ResearchData* research = MainCityModel::Instance()->getResearchData()) research->removeWorker(message);
}

// The places come in the server's grid.
static void handle(msg::SCUseBuildingFormation& message)
{
    // The places are rewritten inside the message, hence the mutable list: updateBuildingData
    // below then reads client positions from it.
    for (msg::DBuildingPositionChange& place : *message.mutable_buildings()) {
        int32_t x = boundedCell(place.x());
        int32_t y = boundedCell(place.y());
        // Converts x and y together and in place, so both are read and bounded before it and
        // written back after it.
        ConstantsModel::Instance()->offset2ClientPos(x, y);
        place.set_x(x);
        place.set_y(y);
    }
    MainCityModel::Instance()->updateBuildingData(message.buildings());
}

} // namespace varn

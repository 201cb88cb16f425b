#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/BufferModel.h"
#include "game/model/PlayerCacheModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <city.pb.h>

namespace varn {

#define LIST "game/net/handlers/building.def"
#include "game/net/handlers/bodies.def"

// The city comes as many messages between these two.
static void handle(msg::SCBuildingInfoStart&) { MainCityModel::Instance()->startBuildingInfo(); }

static void handle(msg::SCBuildingInfoEnd&)
{
    MainCityModel* city = MainCityModel::Instance();
    city->endBuildingInfo();
    // The next start loads the pictures of this city before it is shown.
    PlayerCacheModel* cache = PlayerCacheModel::Instance();
    cache->insert(city->getBuildingList());
    cache->insertTroop(city->getTroopData());
    cache->save();
}

} // namespace varn

#include "game/net/handlers/MsgHelper.h"

#include "game/core/event/ResponderManager.h"
#include "game/model/city/CityView.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <msgCpp.pb.h>

namespace varn {

#define LIST "game/net/handlers/monument.def"
#include "game/net/handlers/bodies.def"

// The factory's statue has found its place in the city. The attribute that it was made with stays.
static void handle(msg::SCClearPlaceMonument& message)
{
    auto* factory = dynamic_cast<TitaniumData*>(MainCityModel::Instance()->getBuildingDataById(message.id()));
    if (!factory) return;
    factory->monumentId = 0;
    factory->place = false;
    factory->monumentTime = {};
    if (CityView* city = CityView::shown()) city->hideStatueCountdown(message.id());
}

} // namespace varn

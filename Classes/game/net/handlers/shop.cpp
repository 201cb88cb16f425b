#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <payment_mail.pb.h>

namespace varn {

#define LIST "game/net/handlers/shop.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCMonthCardGet& message)
{
    if (message.daypay()) ResponderManager::dispatch(Event::MonthCardReceived);
}

} // namespace varn

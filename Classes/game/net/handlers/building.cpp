#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/BufferModel.h"
#include "game/model/city/MainCityModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <city.pb.h>

namespace varn {

#define LIST "game/net/handlers/building.def"
#include "game/net/handlers/bodies.def"

} // namespace varn

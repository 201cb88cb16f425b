#include "game/net/handlers/MsgHelper.h"

#include "engine/base/Log.h"
#include "game/core/event/ResponderManager.h"
#include "game/model/ItemModel.h"
#include "game/model/SkinModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <chat_items.pb.h>
#include <skins.pb.h>

namespace varn {

#define LIST "game/net/handlers/items.def"
#include "game/net/handlers/bodies.def"

} // namespace varn

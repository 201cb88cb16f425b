/*
 * Keeps the skins in SkinModel: the whole set at the start, and a single change when a trial runs
 * out.
 */
#include "game/net/handlers/MsgHelper.h"

#include "game/core/event/ResponderManager.h"
#include "game/model/ItemModel.h"
#include "game/model/PlayerCacheModel.h"
#include "game/model/SkinModel.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <msgCpp.pb.h>

namespace varn {

#define LIST "game/net/handlers/items.def"
#include "game/net/handlers/bodies.def"

// The next start loads the images of the worn skins ahead.
static void handle(msg::SCActorSkinInit& message)
{
    SkinModel::Instance()->savedatas(message);
    PlayerCacheModel::Instance()->insert(message.skininfos());
    PlayerCacheModel::Instance()->save();
}

static void handle(msg::SCActorSkinTrialExpire& message)
{
    // The expired skin and the current one go in separately, along with the message's changed
    // flag; what follows from them is left to the model.
    SkinModel::Instance()->resetdata(message.actortype(), message.expiredactorskininfo(), message.currskinid(), message.changed());
}

} // namespace varn

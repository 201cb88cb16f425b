/*
 * Announces RoleNameChanged when the server's answer to a change of name and photo reports
 * success; a refusal raises no such event.
 */
#include "game/net/handlers/MsgHelper.h"

#include "game/core/event/ResponderManager.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/handlers/MessageEvents.h"

#include <msgCpp.pb.h>

namespace varn {

#define LIST "game/net/handlers/account.def"
#include "game/net/handlers/bodies.def"

static void handle(msg::SCChangeNameAndPhoto& message)
{
    if (message.result()) ResponderManager::dispatch(Event::RoleNameChanged);
}

} // namespace varn

// Events of the core itself, and those that only scripts raise for every screen.
#pragma once

#include "game/core/event/EventId.h"

namespace varn::Event {

EVENT(Connected, 100001)
EVENT(ConnectFailed, 100002)
EVENT(Disconnected, 100004)
EVENT(GameDisconnected, 970600)
EVENT(ScriptHeartbeat, 970607)
EVENT(CloseDialogs, 980702)

} // namespace varn::Event

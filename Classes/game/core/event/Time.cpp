/*
 * Applies the MANAGER macro to Time, whose methods are all inline.
 */
#include "game/core/event/Time.h"

#include "game/core/app/Managers.h"

namespace varn {

MANAGER(Time)

} // namespace varn

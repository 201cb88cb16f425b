/*
 * Ties the plain actor class to infantry, vehicles and phantoms.
 */
#include "game/battleview/actor/RegularArmyActor.h"

#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/actor/ActorFactory.h"

namespace varn {

ACTOR(RegularArmyActor, UnitType::Infantry, UnitType::Vehicle, UnitType::Phantom)

} // namespace varn

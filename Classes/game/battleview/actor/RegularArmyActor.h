// Soldiers and vehicles: the plain actor.
#pragma once

#include "game/battleview/actor/FightActor.h"

namespace varn {

class RegularArmyActor : public FightActor {
public:
    ENGINE_CREATE(RegularArmyActor)
};

} // namespace varn

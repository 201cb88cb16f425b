// The beam of the particle cannon, from beyond the top of the screen down to the node's position.
#pragma once

#include "engine/node/Node.h"

namespace varn {

class ParticleWeapon : public engine::Node {
public:
    ENGINE_CREATE(ParticleWeapon)
    bool init() override;
};

} // namespace varn

// A ring that goes round while something is on its way that the player waits for: somebody's base, his own land, a replay, a
// battle, or the world map. It takes no touches: who has enough of waiting turns to something else, and the ring goes.
#pragma once

#include "engine/node/Node.h"

#include <cstdint>

namespace varn {

class OnItsWay : public engine::Node {
public:
    ENGINE_CREATE(OnItsWay)
    bool init() override;
    void update(float dt) override;

private:
    int64_t m_restedAt = 0; // when nothing was on its way
};

// A view that he has asked for is to come, and he has not turned to anything else.
bool isViewAwaited();

} // namespace varn

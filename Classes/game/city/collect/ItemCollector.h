// An item that came with a truck's load: it floats down on a parachute, and flies into the player's bag.
#pragma once

#include "engine/node/Node.h"

namespace varn {

class ItemCollector : public engine::Node {
public:
    ENGINE_CREATE(ItemCollector)
    bool init() override;

    // Above everything, at a point of the screen. It removes itself.
    static void drop(const engine::Vec2& point, int32_t item, int32_t count);

private:
    void onLandDown(int32_t item, int32_t count);

    engine::WeakPtr<engine::Node> m_parachute;
};

} // namespace varn

// One of the player's own squads over a scouted city: its unit, how many there are, and how long those in training take.
#pragma once

#include "engine/node/Layer.h"

namespace varn::msg {
class DBattleTroopViewInfo;
} // namespace varn::msg

namespace varn {

class ScoutTroopItem : public engine::Layer {
public:
    ENGINE_CREATE(ScoutTroopItem)
    bool init() override;
    // In the skin that the viewed fortress names for its unit.
    void setData(const msg::DBattleTroopViewInfo& squad, int32_t controlGroup);

private:
    engine::WeakPtr<engine::Node> m_root;
    int64_t m_timeTold = -1; // milliseconds
};

} // namespace varn

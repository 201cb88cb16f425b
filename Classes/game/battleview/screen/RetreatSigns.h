// The signs on the ground that heroes and the super weapon retreat to, and their farewell when they get there.
#pragma once

#include "engine/node/Node.h"

#include <map>

namespace varn::msg {
class SCFightRetreat;
} // namespace varn::msg

namespace varn {

class RetreatSigns {
public:
    explicit RetreatSigns(engine::Node* layer) : m_layer(layer) {}
    void showForSuperWeapon(const msg::SCFightRetreat& message);
    void showForHeroes();
    void superWeaponLeaves(int32_t animationSn);
    void heroLeaves(const std::string& unitId);

private:
    using Sign = engine::WeakPtr<engine::Node>;

    Sign raise(const std::string& layout, const engine::Vec2& point);
    void replace(Sign& sign, const std::string& farewell);

    engine::RefPtr<engine::Node> m_layer;
    Sign m_superWeapon;
    std::map<std::string, Sign> m_heroes;
};

} // namespace varn

// The beam of the particle cannon on its way over the map: it sets off fast towards each new aim, and slows down.
#pragma once

#include "engine/node/Node.h"

namespace varn {

class ParticleBeam {
public:
    explicit ParticleBeam(engine::Node* layer) : m_layer(layer) {}

    void show(const engine::Vec2& point);
    void hide();
    // Null while it is not shown.
    engine::Node* node() const { return m_weapon; }
    // False while it is not shown, and for a point outside the grid.
    bool aimAt(const engine::Vec2& point);
    void process(float dt);

private:
    engine::RefPtr<engine::Node> m_layer;
    engine::WeakPtr<engine::Node> m_weapon;
    engine::Vec2 m_start, m_target;
    float m_elapsed = 0, m_travelTime = 0;
};

} // namespace varn

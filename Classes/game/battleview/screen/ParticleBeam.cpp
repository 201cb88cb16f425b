/*
 * Moves a single weapon node over the map. show puts it at rest on a point, aimAt notes where it
 * stands and how long the way to the new point takes, and process places it between the two on
 * each tick.
 */
#include "game/battleview/screen/ParticleBeam.h"

#include "game/battleview/effect/ParticleWeapon.h"
#include "game/battleview/screen/MapSpot.h"

namespace varn {

void ParticleBeam::show(const engine::Vec2& point)
{
    if (!m_weapon) {
        m_weapon = ParticleWeapon::create();
        m_layer->addChild(m_weapon);
    }
    m_weapon->setPosition(point);
    m_start = m_target = point;
    m_elapsed = m_travelTime = 0;
}

void ParticleBeam::hide()
{
    if (const auto weapon = std::exchange(m_weapon, nullptr)) weapon->removeFromParent();
}

bool ParticleBeam::aimAt(const engine::Vec2& point)
{
    constexpr float kSpeed = 600;
    if (!m_weapon || !MapSpot::at(point)) return false;
    m_start = m_weapon->position();
    m_target = point;
    m_elapsed = 0;
    m_travelTime = m_start.distance(m_target) / kSpeed;
    return true;
}

void ParticleBeam::process(float dt)
{
    if (!m_weapon) return;
    m_elapsed += dt;
    // A travel time of 0, as after show, gives 1 here without a division.
    const float u = m_elapsed < m_travelTime ? m_elapsed / m_travelTime : 1;
    // The factor runs from 0 to 1, at 4/3 of the mean speed first and 2/3 at the end: half the
    // time covers (2 - 0.25) / 3, about 58% of the way.
    m_weapon->setPosition(m_start + (m_target - m_start) * ((4 * u - u * u) / 3));
}

} // namespace varn

/*
 * Interpolates between two neighbouring keys, copied into m_from and m_to. process moves on to the
 * next pair and counts the time within it; the getters only read that state. Keys therefore have
 * to be added before the ticks that should reach them.
 */
#include "game/battleview/effect/TransportCalc.h"

#include "game/core/base/CalculateUtil.h"

#include <algorithm>

namespace varn {

void TransportCalc::addParam(float time, float value1, float value2, engine::Ease easing)
{
    m_keys.push_back({time, value1, value2, easing});
    // With one key both ends are equal, so the getters already give its values before the first
    // tick.
    if (m_keys.size() == 1) m_from = m_to = m_keys.front();
}

void TransportCalc::process(float dt)
{
    m_total += dt;
    if (m_index + 1 < m_keys.size() && m_total > m_keys[m_index].time) {
        m_from = m_keys[m_index];
        m_to = m_keys[++m_index];
        m_elapsed = 0;
    }
    m_elapsed = std::min(m_elapsed + dt, m_to.time - m_from.time);
}

float TransportCalc::progress() const
{
    const float length = m_to.time - m_from.time;
    return length > 0 ? engine::ease(m_from.easing, m_elapsed / length) : 1;
}

float TransportCalc::getAngle() const
{
    constexpr float kDegreesPerSecond = 180;
    float turn = m_to.value1 - m_from.value1;
    // From 350 to 10 the difference of -340 becomes +20; after 0.05 seconds the heading is 359.
    if (turn > 180) turn -= 360;
    else if (turn < -180) turn += 360;
    const float turned = m_elapsed * kDegreesPerSecond;
    return turned < std::fabs(turn) ? CalculateUtil::NormalizeRotation(m_from.value1 + std::copysign(turned, turn)) : m_to.value1;
}

} // namespace varn

/*
 * Turns gathered time into movement along the waypoints, at the speed that held while the time was
 * gathered.
 */
#include "game/battle/map/PositionSynchro.h"

#include <utility>

namespace varn {

void PositionSynchro::addMove(std::span<const engine::Vec2> path)
{
    if (path.empty()) return;
    m_elapsed = 0;
    m_state = State::Moving;
    m_position = path.front();
    m_path.assign(path.begin() + 1, path.end());
    m_reached = 0;
}

void PositionSynchro::addStop(const engine::Vec2& position)
{
    m_elapsed = 0;
    m_state = State::Stopped;
    m_position = position;
    m_path.clear();
    m_reached = 0;
}

void PositionSynchro::calculatePosition()
{
    // The time is used up even when the unit cannot move, so a wait at speed 0 is not made up
    // later.
    float elapsed = std::exchange(m_elapsed, 0.0f);
    if (!(m_speed > 0) || m_state != State::Moving) return;
    while (elapsed > 0) {
        if (m_reached == m_path.size()) return addStop(m_position);
        const engine::Vec2 way = m_path[m_reached] - m_position;
        const float distance = way.length();
        if (distance > elapsed * m_speed) {
            m_position += way / distance * (elapsed * m_speed);
            return;
        }
        m_position = m_path[m_reached++];
        // Time left at a waypoint carries over: at speed 100, 0.5 seconds cover 20 to the first
        // point and 30 beyond it.
        elapsed -= distance / m_speed;
    }
}

void PositionSynchro::setSpeed(float speed)
{
    calculatePosition();
    m_speed = speed;
}

} // namespace varn

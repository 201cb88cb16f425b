// Moves a unit along its path between two events. Simulation and screen each have one, give it the same paths and
// so agree on where the unit is. Time is only gathered; the position is worked out when somebody asks.
#pragma once

#include "engine/base/Geometry.h"

#include <span>
#include <vector>

namespace varn {

class PositionSynchro {
public:
    enum class State { Idle, Moving, Stopped };

    // In grid space, a second.
    explicit PositionSynchro(float speed = 0) : m_speed(speed) {}

    // The path begins where the unit is.
    void addMove(std::span<const engine::Vec2> path);
    void addStop(const engine::Vec2& position);
    void process(float dt)
    {
        if (m_state == State::Moving) m_elapsed += dt;
    }
    void calculatePosition();
    const engine::Vec2& getRealPosition()
    {
        calculatePosition();
        return m_position;
    }
    void setSpeed(float speed);
    float getSpeed() const { return m_speed; }

    // As of the last calculation.
    State state() const { return m_state; }
    bool isMoving() const { return m_state == State::Moving; }
    const engine::Vec2& position() const { return m_position; }
    std::span<const engine::Vec2> waypoints() const { return std::span(m_path).subspan(m_reached); }

private:
    State m_state = State::Idle;
    float m_elapsed = 0;
    float m_speed;
    engine::Vec2 m_position;
    std::vector<engine::Vec2> m_path;
    size_t m_reached = 0;
};

} // namespace varn

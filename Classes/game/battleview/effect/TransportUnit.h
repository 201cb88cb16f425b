// The helicopters that bring troops and fetch them. They only decorate: the troops come and go by the battle's messages.
// A screen starts one, adds it to its actor layer, ticks it, and removes it when it is complete.
#pragma once

#include "engine/node/Node.h"
#include "game/battleview/effect/TransportCalc.h"

namespace varn {

class PlaneActorAnimation;

class TransportUnit : public engine::Node {
public:
    bool init() override;
    // To a point of the map, in about so many seconds; the size is that of the map's background.
    virtual void start(const engine::Vec2& point, float time, float mapWidth, float mapHeight) = 0;
    void process(float dt);
    bool getComplete() const { return m_complete; }

protected:
    // Keys the way in and the hovering, and chooses the way out.
    void approach(const engine::Vec2& from, const engine::Vec2& point, float time, float mapWidth);

    TransportCalc m_positionTrack, m_heightTrack, m_headingTrack;
    engine::Vec2 m_exit;
    float m_exitHeading = 0;
    float m_heading = 0;
    float m_total = 0, m_duration = 0;
    bool m_active = false;

private:
    void place();
    void raiseDust(float dt);

    PlaneActorAnimation* m_plane = nullptr; // a child
    float m_dustTimer = 0;
    bool m_complete = false;
};

class TroopCastAirplane : public TransportUnit {
public:
    ENGINE_CREATE(TroopCastAirplane)
    void start(const engine::Vec2& point, float time, float mapWidth, float mapHeight) override;

protected:
    virtual engine::Vec2 getStartPoint(const engine::Vec2& target, float mapWidth, float mapHeight) const;
};

// Comes from the side on which the sea lies.
class SeaTroopCastAirplane : public TroopCastAirplane {
public:
    ENGINE_CREATE(SeaTroopCastAirplane)

protected:
    engine::Vec2 getStartPoint(const engine::Vec2& target, float mapWidth, float mapHeight) const override;
};

// Hovers until it is told to leave.
class TroopRetreatAirplane : public TransportUnit {
public:
    ENGINE_CREATE(TroopRetreatAirplane)
    void start(const engine::Vec2& point, float time, float mapWidth, float mapHeight) override;
    void leave();

private:
    float m_time = 0;
};

} // namespace varn

/*
 * Flies a helicopter along three key-frame tracks: position, height and heading. start keys them
 * through approach, then each process ticks all three and place puts the results on the node and
 * its plane. A delivery keys its way out at the start; a pick-up hovers without limit until leave
 * replaces the tracks. Once the duration has passed, the unit reports that it is complete and
 * moves no more.
 */
#include "game/battleview/effect/TransportUnit.h"

#include "game/animation/ActorKinds.h"
#include "game/battleview/control/BattleManager.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/base/CalculateUtil.h"

namespace varn {

using engine::Ease;
using engine::Vec2;
using namespace BattleEffects;

namespace {

constexpr float kCruiseHeight = 260;
constexpr float kHoverHeight = 10;
// Seconds from the time of arrival: it is down a little before, turns while it comes down, and hovers on.
constexpr float kDown = -0.25f, kTurning = -0.75f, kHovered = 1.25f;

Vec2 nearestCorner(const Vec2& point, float mapWidth, float mapHeight)
{
    return {point.x < mapWidth / 2 ? 0 : mapWidth, point.y < mapHeight / 2 ? 0 : mapHeight};
}

} // namespace

// ---- TransportUnit

bool TransportUnit::init()
{
    const bool isFoe = BattleManager::Instance()->isDefender(); // only attackers fly in
    addChild(m_plane = PlaneActorAnimation::create(ActorAnimation::idOfSide("10000000", isFoe)));
    return true;
}

// Appends to the tracks without a reset, so a unit is started once. The keys ascend only if the
// time is above 0.75 seconds, since the turn begins that long before arrival.
void TransportUnit::approach(const Vec2& from, const Vec2& to, float time, float mapWidth)
{
    constexpr float kExitAside = 500;
    const Vec2 point = bounded(to);
    m_active = true;
    m_total = 0;
    // The way out ends 500 points aside from the way in: entering at x = 0 it leaves at 500,
    // entering at 3000 it leaves at 2500.
    m_exit = {std::fabs(from.x - kExitAside), from.y};
    m_exitHeading = heading(m_exit - point);

    m_positionTrack.addParam(0, from.x, from.y, Ease::CubicOut);
    m_positionTrack.addParam(time + kDown, point.x, point.y);
    // This key and the last one of the height are where the way out begins, so their easing shapes
    // the departure that a delivery adds.
    m_positionTrack.addParam(time + kHovered, point.x, point.y, Ease::CubicIn);
    m_heightTrack.addParam(0, kCruiseHeight, 0, Ease::QuadIn);
    m_heightTrack.addParam(time + kDown, kHoverHeight, 0);
    m_heightTrack.addParam(time + kHovered, kHoverHeight, 0, Ease::QuadOut);
    m_headingTrack.addParam(0, heading(point - from), 0);
    m_headingTrack.addParam(time + kTurning, heading(point - from), 0);
    // While it comes down it turns to 90 in the left half of the map and to 270 in the right half.
    m_headingTrack.addParam(time + kHovered, point.x < mapWidth / 2 ? 90 : 270, 0);

    place();
    AudioManager::playSound("JUChopp_movStarta", false);
}

void TransportUnit::process(float dt)
{
    if (!m_active) return;
    m_total += dt;
    if (m_total > m_duration) {
        m_active = false;
        m_complete = true;
        return;
    }
    for (TransportCalc* track : {&m_positionTrack, &m_heightTrack, &m_headingTrack}) track->process(dt);
    place();
    raiseDust(dt);
}

void TransportUnit::place()
{
    const float height = m_heightTrack.getData1();
    m_heading = m_headingTrack.getAngle();
    setPosition(m_positionTrack.getData1(), m_positionTrack.getData2());
    setLocalZ(depthAt(position().y, height));
    m_plane->doTurn(m_heading);
    m_plane->setHeight(height);
}

void TransportUnit::raiseDust(float dt)
{
    constexpr float kDustHeight = 25, kDustInterval = 0.2f;
    // The timer also runs high up, so the first puff comes as soon as the plane sinks below 25;
    // later ones follow at least 0.2 seconds apart.
    m_dustTimer += dt;
    if (m_plane->getHeight() >= kDustHeight || m_dustTimer <= kDustInterval || !parent()) return;
    m_dustTimer = 0;
    // Played on the parent, so the dust stays where it rose while the plane moves on.
    playOnce("effect_5_0_0", parent(), position());
}

// ---- Delivery

void TroopCastAirplane::start(const Vec2& point, float time, float mapWidth, float mapHeight)
{
    approach(getStartPoint(point, mapWidth, mapHeight), point, time, mapWidth);
    // In, hover, and out in the same time as in: with 4 seconds it is down at 3.75, leaves at 5.25
    // and is complete at 9.25.
    m_duration = 2 * time + kHovered;
    m_positionTrack.addParam(m_duration, m_exit.x, m_exit.y);
    m_heightTrack.addParam(m_duration, kCruiseHeight, 0);
    m_headingTrack.addParam(m_duration, m_exitHeading, 0);
}

Vec2 TroopCastAirplane::getStartPoint(const Vec2& target, float mapWidth, float mapHeight) const
{
    return nearestCorner(target, mapWidth, mapHeight);
}

Vec2 SeaTroopCastAirplane::getStartPoint(const Vec2& target, float mapWidth, float mapHeight) const
{
    // The middle of one of two edges: y = 0 for a target in the right half, x = 0 for the others.
    return target.x > mapWidth / 2 ? Vec2(mapWidth / 2, 0) : Vec2(0, mapHeight / 2);
}

// ---- Pick-up

void TroopRetreatAirplane::start(const Vec2& point, float time, float mapWidth, float mapHeight)
{
    // Several come at once, and should not fly as one.
    approach(nearestCorner(point, mapWidth, mapHeight), point, CalculateUtil::Random(0.75f * time, 1.25f * time), mapWidth);
    // process can never pass this, so the unit does not complete before leave sets a real
    // duration.
    m_duration = std::numeric_limits<float>::infinity();
    m_time = time;
}

void TroopRetreatAirplane::leave()
{
    // Its troop may be gone before it is down: it climbs from where it is.
    const float height = m_heightTrack.getData1();
    // The clock starts again together with the new keys, which count from 0.
    m_total = 0;
    m_duration = m_time;
    for (TransportCalc* track : {&m_positionTrack, &m_heightTrack, &m_headingTrack}) track->reset();
    m_positionTrack.addParam(0, position().x, position().y, Ease::CubicIn);
    m_positionTrack.addParam(m_time, m_exit.x, m_exit.y);
    m_heightTrack.addParam(0, height, 0, Ease::QuadOut);
    m_heightTrack.addParam(m_time, kCruiseHeight, 0);
    m_headingTrack.addParam(0, m_heading, 0);
    m_headingTrack.addParam(m_time, m_exitHeading, 0);
}

} // namespace varn

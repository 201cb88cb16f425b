/*
 * Moves aircraft up and down: a living plane that is not travelling hovers around its flying
 * height, a dead one spins down and is then removed. The carrier's plane adds a cycle of Parked,
 * TakingOff, Flying and Landing, each timed by m_phaseTime against m_phaseDuration. It finds its
 * carrier by id and has the picture on deck switched off at the start and on again after the
 * landing.
 */
#include "game/battleview/actor/RegularPlaneActor.h"

#include "game/animation/ActorKinds.h"
#include "game/battle/unit/UnitTypes.h"
#include "game/battleview/actor/ActorFactory.h"
#include "game/battleview/actor/ActorManager.h"
#include "game/battleview/actor/RegularShipActor.h"
#include "game/battleview/control/BattleSounds.h"
#include "game/config/ServerConfig.h"

#include <battle_events.pb.h>

#include <algorithm>

namespace varn {

ACTOR(RegularPlaneActor, UnitType::Aircraft, UnitType::PhantomSecond)
ACTOR(RegularAircraftPlaneActor, UnitType::CarrierPlane)

// ---- RegularPlaneActor

bool RegularPlaneActor::init(const msg::DFightUnit& unit)
{
    if (!FightActor::init(unit)) return false;
    // A plane takes up no cells on the ground.
    m_footprint.width = m_footprint.height = 0;
    setHeight(kFlyingHeight);
    return true;
}

ActorAnimation* RegularPlaneActor::createAnimation() { return PlaneActorAnimation::create(inOwnColours(m_animationId)); }

void RegularPlaneActor::process(float dt)
{
    FightActor::process(dt);
    if (m_bDead) processFall(dt);
    else if (!isMoving()) processWait(dt);
}

void RegularPlaneActor::processWait(float dt)
{
    constexpr float kSpeed = 15, kLowest = kFlyingHeight - 3, kHighest = kFlyingHeight + 3;
    float height = m_height + (m_descending ? -kSpeed : kSpeed) * dt;
    if (m_descending ? height < kLowest : height > kHighest) {
        // What goes past the limit is turned back: going down to 256 with the limit at 257 gives
        // 258, and the plane climbs from there. After a long frame the turned value can pass the
        // other limit, which the clamp below catches: 245 becomes 269 and then 263.
        height = 2 * (m_descending ? kLowest : kHighest) - height;
        m_descending = !m_descending;
    }
    setHeight(std::clamp(height, kLowest, kHighest));
}

void RegularPlaneActor::doDie()
{
    if (m_bDead) return;
    reportLoss();
    doWait();
    beginDying();
    // The fall starts from the height the hover had reached, so the plane does not jump.
    m_fallHeight = m_height;
    playSound(&BattleUnitAudio::crash);
}

void RegularPlaneActor::processFall(float dt)
{
    constexpr float kFallSeconds = 1.3f, kSpinPerFrame = 12;
    // Height falls evenly with time: after 0.65 of the 1.3 seconds half of m_fallHeight is left.
    // The spin goes by frames, not by dt.
    m_fallTime += dt;
    if (m_fallTime >= kFallSeconds) return doRemoveForDeath();
    setHeight((1 - m_fallTime / kFallSeconds) * m_fallHeight);
    const float angle = m_pAnimation->getAngle() - kSpinPerFrame;
    m_pAnimation->doTurn(angle < 0 ? angle + 360 : angle);
}

// ---- RegularAircraftPlaneActor

bool RegularAircraftPlaneActor::init(const msg::DFightUnit& unit)
{
    m_parentId = unit.parentid();
    m_index = unit.index();
    setVisible(false);
    return RegularPlaneActor::init(unit);
}

void RegularAircraftPlaneActor::process(float dt)
{
    RegularPlaneActor::process(dt);
    if (m_bDead) return;
    m_phaseTime += dt;
    if (m_phase == Phase::TakingOff) processTakeOff();
    else if (m_phase == Phase::Landing) processLanding();
}

void RegularAircraftPlaneActor::processWait(float dt)
{
    // In the other phases the height belongs to the phase, or the plane is out of sight on deck.
    if (m_phase == Phase::Flying) RegularPlaneActor::processWait(dt);
}

void RegularAircraftPlaneActor::showOnDeck(bool shown) const
{
    const ActorManager* actors = ActorManager::Instance();
    // The carrier is looked up at each call and may be gone; then nothing is switched.
    auto* carrier = actors ? dynamic_cast<RegularAircraftCarriersActor*>(actors->getActor(m_parentId)) : nullptr;
    if (carrier && shown) carrier->aircraftPlaneLanding(m_index);
    else if (carrier) carrier->aircraftPlaneTakeOff(m_index);
}

void RegularAircraftPlaneActor::doPlaneTakeOff(const engine::Vec2& point)
{
    if (m_bDead) return;
    setGridPosition(point);
    m_phase = Phase::TakingOff;
    m_phaseTime = 0;
    m_phaseDuration = ServerConfig::Instance()->getSwitchFloat("SEA_AIRCRAFT_PLANE_TAKE_OFF_TIME", 1);
    showOnDeck(false);
}

void RegularAircraftPlaneActor::processTakeOff()
{
    // A duration of 0 gives 1 at once, without a division.
    const float part = m_phaseTime < m_phaseDuration ? m_phaseTime / m_phaseDuration : 1;
    if (m_phaseTime > m_phaseDuration) m_phase = Phase::Flying;
    setVisible(part > 0.1f);
    setHeight(part * kFlyingHeight);
}

// It is down when its path ends, whatever time the message names.
void RegularAircraftPlaneActor::doPlaneLanding(float)
{
    const auto way = m_synchro.waypoints();
    m_phase = Phase::Landing;
    m_phaseTime = 0;
    // Time for the straight line to the last waypoint. With no path or no speed it is 0, and
    // processLanding sets the plane down on its next call without dividing.
    m_phaseDuration = way.empty() || m_speed <= 0 ? 0 : m_gridPos.distance(way.back()) / m_speed;
}

void RegularAircraftPlaneActor::processLanding()
{
    const bool down = m_phaseTime >= m_phaseDuration;
    setHeight(down ? 0 : (1 - m_phaseTime / m_phaseDuration) * kFlyingHeight);
    if (!down) return;
    setVisible(false);
    m_phase = Phase::Parked;
    showOnDeck(true);
}

void RegularAircraftPlaneActor::doDie()
{
    if (m_bDead) return;
    // Only a plane that is moving or attacking is seen to crash; in any other state it is just
    // marked for removal.
    if (getState() == EFSMStateType::Move || getState() == EFSMStateType::Attack) return RegularPlaneActor::doDie();
    doWait();
    beginDying();
    m_bRemove = true;
}

} // namespace varn

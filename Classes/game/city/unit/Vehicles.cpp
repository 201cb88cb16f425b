/*
 * Gives planes, tanks, ships and carriers their own movement on top of the common actor unit. A
 * plane's flight is a chain of tweens in which each step names the next as a member function:
 * climb, turn, fly, turn, land. A tank turns in place a little each frame until hull and turret
 * both point along the leg. A ship's height follows a phase that advances with time and is pinned
 * while it sails. The carrier only adds its plane's picture to the config before its animation is
 * made.
 */
#include "game/city/unit/Vehicles.h"

#include "game/animation/ActorKinds.h"
#include "game/animation/AnimationDataUtil.h"
#include "game/battle/input/SkinUtils.h"
#include "game/city/scene/BaseCity.h"
#include "game/config/ConfActor.h"
#include "game/config/ConfActorSkinDisplay.h"
#include "game/config/ConfAircraftCarriers.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/node/TweenManager.h"

namespace varn {

using engine::Ease;
using engine::Vec2;

// ---- Planes

namespace {

constexpr int kFlyingZ = 10000;
constexpr float kFlyHeight = 260;
constexpr float kClimbSeconds = 0.8f;

} // namespace

bool PlaneActorUnit::setUp(int32_t sn, const Vec2& position)
{
    if (!ActorUnit::setUp(sn, position)) return false;
    groundShadow();
    return true;
}

ActorAnimation* PlaneActorUnit::makeActor(const std::string& id) const { return PlaneActorAnimation::create(id); }

// A plane that has not flown yet was put that much above its place.
void PlaneActorUnit::groundShadow()
{
    if (auto* plane = dynamic_cast<PlaneActorAnimation*>(m_actor.get())) plane->setShadowPositionY(-static_cast<float>(m_row->stayHeight));
}

void PlaneActorUnit::resetCSNode(const std::string& id)
{
    // Read before the base call replaces the actor, so that a plane in the air keeps its height
    // and one on the ground gets its shadow offset again.
    const float height = m_actor ? m_actor->getHeight() : 0;
    ActorUnit::resetCSNode(id);
    if (height > 0) m_actor->setHeight(height);
    else groundShadow();
}

// Its flight is a chain of tweens, not a process.
void PlaneActorUnit::setUnderWay(bool underWay)
{
    m_underWay = underWay;
    // Each new order passes through here first, so the steps of the former flight cannot run on
    // beside the new ones.
    if (TweenManager::Instance()) TweenManager::Instance()->killTween(this, false);
}

void PlaneActorUnit::moveTo(const Vec2& target, float finalFacing)
{
    if (!isAlive() || !m_actor) return;
    m_target = target;
    m_finalFacing = finalFacing;
    setUnderWay(true);
    // A plane already at 260, as between two patrol legs, skips the climb and turns at once.
    const Step first = m_actor->getHeight() < kFlyHeight ? &PlaneActorUnit::takeOff : &PlaneActorUnit::turnToFly;
    // The tween from 0 to 0 serves as a timer. The delay is cleared as it is read, so later moves
    // start without it.
    if (m_delay > 0) tween(0, 0, std::exchange(m_delay, 0), Ease::Linear, [](float) {}, first);
    else (this->*first)();
}

void PlaneActorUnit::moveToDirect(const Vec2& target, float finalFacing)
{
    // A plane resting on its target gets no flight and no moveComplete from this call.
    if (target != position() || m_underWay) moveTo(target, finalFacing);
}

void PlaneActorUnit::moveByPathPoints(const Route& points, float finalFacing)
{
    // Planes ignore the road between: only the last point counts, and an empty route does nothing.
    if (isAlive() && !points.empty()) moveTo(m_city->placeOf(*points.back()), finalFacing);
}

// A tween ends without a word when its node dies.
void PlaneActorUnit::tween(float from, float to, float seconds, Ease curve, std::function<void(float)> apply, Step next)
{
    TweenManager::Instance()
        ->tweenFromTo(this, TweenProperty::None, from, to, seconds, static_cast<int>(curve))
        ->onTween([apply = std::move(apply)](float first, float last, float progress) { apply(std::lerp(first, last, progress)); })
        ->onComplete([this, next] { (this->*next)(); });
}

void PlaneActorUnit::climb(float height, Ease curve, Step next)
{
    play(ActorAction::RUN);
    tween(m_actor->getHeight(), height, kClimbSeconds, curve, [this](float now) { m_actor->setHeight(now); }, next);
}

void PlaneActorUnit::swing(float angle, Step next)
{
    const float from = m_actor->getAngle();
    // The added 1 keeps a turn speed of 0 from dividing by zero. At a speed of 89, a turn of 180
    // degrees takes 180 / 90 = 2 seconds.
    const float seconds = std::abs(angle - from) / (static_cast<float>(m_row->turnSpeed) + 1);
    tween(from, angle, seconds, Ease::Linear, [this](float now) { turnTo(CalculateUtil::NormalizeRotation(now)); }, next);
}

void PlaneActorUnit::takeOff() { climb(kFlyHeight, Ease::SineIn, &PlaneActorUnit::turnToFly); }

void PlaneActorUnit::turnToFly()
{
    // A target equal to the position gives a vector of length zero, which has no angle, so the
    // plane keeps its own.
    swing(m_target == position() ? m_actor->getAngle() : AnimationDataUtil::getAngleOfVector(m_target - position()), &PlaneActorUnit::fly);
}

void PlaneActorUnit::fly()
{
    setLocalZ(kFlyingZ);
    play(ActorAction::RUN);
    const Vec2 from = position(), way = m_target - from;
    // Short hops still last one second; 300 points at a run speed of 99 take 300 / 100 = 3
    // seconds.
    const float seconds = std::max(1.f, way.length() / (static_cast<float>(m_row->runSpeed) + 1));
    tween(0, 1, seconds, Ease::SineOut, [this, from, way](float part) { setPosition(from + way * part); }, &PlaneActorUnit::turnToLand);
}

void PlaneActorUnit::turnToLand()
{
    setPosition(m_target);
    swing(m_finalFacing == kAnyFacing ? m_actor->getAngle() : m_finalFacing, &PlaneActorUnit::landDown);
}

void PlaneActorUnit::landDown()
{
    // On patrol the leg ends here without descending, so the next moveTo finds the plane at flying
    // height.
    if (isPatrolling()) moveComplete();
    else climb(static_cast<float>(m_row->stayHeight), Ease::SineOut, &PlaneActorUnit::onLandComplete);
}

void PlaneActorUnit::onLandComplete()
{
    play(ActorAction::IDLE1);
    moveComplete();
}

// ---- Tanks

void TankUnit::headFor(float angle)
{
    m_heading = angle;
    m_turret = m_facing = CalculateUtil::NormalizeRotation(m_facing);
    play(ActorAction::RUN);
}

bool TankUnit::steer(float dt)
{
    if (!m_heading) return true;
    // Without a turn speed the step is a full circle, so hull and turret each need just one call.
    const float step = m_row->turnSpeed > 0 ? dt * static_cast<float>(m_row->turnSpeed) : 360;
    // The turret waits until the hull matches exactly, which it does because the last step assigns
    // the heading itself.
    float& turning = m_facing != *m_heading ? m_facing : m_turret;
    // The remainder lies between -180 and 180 and so gives the shorter way: from 350 to 10 it is
    // +20. With a step of 15 the angle goes 350, 5, 10.
    const float left = std::remainder(*m_heading - turning, 360.f);
    turning = std::abs(left) <= step ? *m_heading : std::fmod(turning + std::copysign(step, left) + 360, 360.f);
    if (m_actor) m_actor->doFullyTurn(m_facing, m_turret, m_turret);
    if (m_facing == *m_heading && m_turret == *m_heading) m_heading.reset();
    return !m_heading;
}

// ---- Ships

namespace {

constexpr float kBobSeconds = 2, kBobHeight = 2;

} // namespace

bool ShipActorUnit::setUp(int32_t sn, const Vec2& position)
{
    // A random start keeps ships set up together from bobbing in step.
    m_bobPhase = CalculateUtil::Random(0, kBobSeconds);
    schedule([this](float dt) { processWait(dt); }, "bob");
    return ActorUnit::setUp(sn, position);
}

// Up and down at an even pace; it sails at the top.
void ShipActorUnit::processWait(float dt)
{
    m_bobPhase = m_underWay ? kBobSeconds / 2 : std::fmod(m_bobPhase + dt, kBobSeconds);
    // Phases of 0, 0.5, 1 and 1.5 seconds give heights of -2, 0, 2 and 0. Sailing pins the phase
    // at 1, so a ship that stops sinks from the top without a jump.
    const float belowTop = std::abs(m_bobPhase / (kBobSeconds / 2) - 1);
    if (m_actor) m_actor->setHeight(kBobHeight * (1 - 2 * belowTop));
}

std::optional<UnitConfig> AircraftCarriersActorUnit::initConfData(int32_t sn) const
{
    std::optional<UnitConfig> conf = ActorUnit::initConfData(sn);
    const auto* skin = rowOf<ConfActorSkinDisplay>(m_skinSn);
    const auto* group = rowOf<ConfAircraftCarriers>(SkinUtils::GetAircraftCarriersInfoSn(sn, skin ? skin->defaultSkinSn : 0));
    if (const auto* plane = group ? rowOf<ConfActor>(group->planSn) : nullptr) conf->secondImage = plane->battleImage;
    return conf;
}

ActorAnimation* AircraftCarriersActorUnit::makeActor(const std::string& id) const
{
    // Reads the plane's picture from m_conf, which must therefore hold the result of initConfData
    // by now.
    return ShipAircraftCarriersAnimation::create(id, m_conf.secondImage);
}

} // namespace varn

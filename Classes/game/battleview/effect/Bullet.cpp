/*
 * Carries shots and beams from the muzzle to the target. setData resets an object for a new shot,
 * so one object can serve many; process waits out the delay, calls initBullet once and then counts
 * the flight until m_done. GunBullet asks its track for a place on each tick and turns its picture
 * along the way, whereas LaserBullet builds its whole beam in initBullet and takes its duration
 * from the frames. Both read their pictures from the weapon's row, and getAttMulBulletId may
 * exchange them according to the state of the shooter.
 */
#include "game/battleview/effect/Bullet.h"

#include "game/animation/ActorAnimation.h"
#include "game/animation/FAnimation.h"
#include "game/battle/units/Bullet.h"
#include "game/battleview/actor/ActorManager.h"
#include "game/battleview/actor/FightActor.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/config/ConfBattleEffect.h"
#include "game/config/ConfWeapon.h"
#include "game/config/TemplateDataUtil.h"
#include "game/core/base/CalculateUtil.h"

#include <algorithm>

namespace varn {

using engine::Vec2;
using namespace BattleEffects;

namespace {

constexpr float kLongestFlight = 60; // seconds
constexpr float kSmokeInterval = 0.02f;

FightActor* actorOf(const std::string& id) { return ActorManager::Instance() ? ActorManager::Instance()->getActor(id) : nullptr; }

// Shots at one target do not all land on one spot.
Vec2 scattered(const Vec2& point) { return {point.x + CalculateUtil::Random(-10, 10), point.y}; }

} // namespace

// ---- Bullet

bool Bullet::init(const SBulletShowData& data)
{
    setData(data);
    return true;
}

void Bullet::setData(const SBulletShowData& data)
{
    // Stands in for a weapon without a row, so that m_weapon can be used without a test after
    // setData.
    static const ConfWeapon unknown;
    m_data = data;
    m_data.targetPos = bounded(data.targetPos);
    m_weapon = rowOf<ConfWeapon>(data.weapon);
    if (!m_weapon) m_weapon = &unknown;
    // A time of -1 becomes 0 and one of 90 becomes 60; bounded comes first because clamp would let
    // NaN through.
    m_duration = std::clamp(bounded(data.time), 0.0f, kLongestFlight);
    m_elapsed = m_curHeight = 0;
    m_fixedZOrder = 0;
    m_started = m_done = m_cancelled = false;
}

void Bullet::process(float dt)
{
    if (m_done) return;
    m_elapsed += dt;
    if (!m_started) {
        if (m_elapsed < m_data.delay) return;
        // What is left over belongs to the flight: with a delay of 0.1, a tick that reaches 0.12
        // starts the shot 0.02 seconds in.
        m_elapsed -= m_data.delay;
        m_started = true;
        initBullet();
    }
    // Stays behind initBullet, which may change m_duration for a beam. The time is then cut to the
    // duration, so that a track is never asked for a place beyond its end here.
    m_done = m_elapsed >= m_duration;
    if (m_done) m_elapsed = m_duration;
}

void Bullet::setFixedZOrder(int z)
{
    m_fixedZOrder = z;
    setDepth(localZ());
}

const std::string& Bullet::getAttMulBulletId(const std::string& name) const
{
    const std::vector<std::string>& variants = m_weapon->attMulBullets;
    const FightActor* shooter = variants.empty() ? nullptr : actorOf(m_data.atkId);
    const int32_t count = shooter ? shooter->effects().getAttMulCount() : 0;
    // With two variants, a count of 1 takes the first, and 2 or more the second. The result may
    // refer to the name passed in, so that must outlive its use; a temporary would not do.
    return count > 0 ? variants[std::min(static_cast<size_t>(count), variants.size()) - 1] : name;
}

// ---- GunBullet

void GunBullet::setData(const SBulletShowData& data)
{
    // First, because the weapon and the duration that it sets are used below.
    Bullet::setData(data);
    const std::string& picture = getAttMulBulletId(m_weapon->bulletId);
    if (m_animation) m_animation->setDataById(picture, false);
    else addChild(m_animation = ActorAnimation::create(picture));
    m_animation->setVisible(false);

    // Drawn once for each shot, so that the aim does not jump about during the flight.
    const Vec2 target = scattered(m_data.targetPos);
    m_track.init(m_weapon->trackId, {m_duration, data.targetHeight, data.targetTopHeight, data.atkTopHeight, target, data.startPos});
    // Starts full, so that the first tick of the flight already leaves smoke.
    m_smokeTimer = kSmokeInterval;
    // Without a delay this places and shows the shot at once, so the track has to be ready by now.
    // With a delay it stays hidden until its time.
    process(0);
}

void GunBullet::initBullet()
{
    constexpr float kFirstGlance = 0.0175f; // seconds ahead, for the first heading
    // A shot without a flight hits where it was aimed, not at the muzzle.
    const BulletTrackCalculator::Place place = m_track.calculate(0);
    m_curHeight = place.height;
    setPosition(place.position);
    setDepth(depthAt(position().y, m_curHeight));
    // A heading needs two points, and at time 0 the shot has not moved yet.
    const Vec2 direction = m_track.calculate(kFirstGlance).position - m_data.startPos;
    m_animation->setVisible(true);
    m_animation->doActionAndTurn(ActorAction::IDLE1, heading(direction));
    face(direction);
}

void GunBullet::process(float dt)
{
    // Tested before the tick and not after it, so that the tick which ends the flight still moves
    // the shot to its last place.
    if (m_done) return;
    Bullet::process(dt);
    if (!m_started || dt <= 0) return;
    if (!m_weapon->smokeEffect.empty()) processSmoke(dt);
    // Before the place is calculated, so that this tick already follows the target's new position.
    if (m_track.isHoming()) home();
    const BulletTrackCalculator::Place place = m_track.calculate(m_elapsed);
    m_curHeight = place.height;
    // Before the move, while the old position is still there to give the direction.
    if (place.position != position()) face(place.position - position());
    setPosition(place.position);
    setDepth(depthAt(position().y, m_curHeight));
}

void GunBullet::processSmoke(float dt)
{
    m_smokeTimer += dt;
    if (m_smokeTimer <= kSmokeInterval) return;
    // Set to zero and not reduced by the interval, so a long tick of 0.1 seconds leaves one puff
    // and not five.
    m_smokeTimer = 0;
    ask(m_weapon->smokeEffect, position(), m_curHeight);
}

// When the target is gone, the last aim stays.
void GunBullet::home()
{
    if (const FightActor* target = actorOf(m_data.targetId)) m_track.setTarget(target->position());
}

// The nearest drawing is turned by what is left of the angle.
void GunBullet::face(const Vec2& direction)
{
    const float angle = heading(direction);
    m_animation->doTurn(angle);
    m_animation->setRotation(angle - m_animation->getStandardAngle());
}

const std::string& GunBullet::getHitEffect() const { return m_weapon->hitEffect; }

Vec2 GunBullet::getNextTimePosition(float seconds) const
{
    // A negative time or NaN counts as now.
    return m_track.calculate(m_elapsed + std::max(bounded(seconds), 0.0f)).position;
}

// ---- LaserBullet

const std::string& LaserBullet::getHitEffect() const
{
    // Empty because initBullet plays the hit itself at the end of the beam. It is static, since a
    // reference to it is returned.
    static const std::string none;
    return none;
}

void LaserBullet::initBullet()
{
    constexpr float kAboveAll = 10000;
    // The node stands at the muzzle, so this vector serves both as the beam's direction and as the
    // place of the hit.
    const Vec2 toTarget = scattered(m_data.targetPos + Vec2(0, m_data.targetHeight)) - m_data.startPos;
    setPosition(m_data.startPos);
    setDepth(depthAt(position().y, kAboveAll));
    addBeam(toTarget);
    // After addBeam, which overwrites the duration: a loop of 0.4 seconds with a front effect of
    // 0.6 lasts 0.6.
    if (!m_data.isSplash && !m_weapon->frontEffect.empty())
        m_duration = std::max(m_duration, playOnce(m_weapon->frontEffect, this)->getLoopTime());
    if (rowOf<ConfBattleEffect>(m_weapon->hitEffect)) playOnce(TemplateDataUtil::getBattleEffect(m_weapon->hitEffect, 0), this, toTarget);
}

// A beam that pierces has its own length on the grid, wherever its target stands.
float LaserBullet::beamLength(const Vec2& toTarget) const
{
    if (m_weapon->laserLength <= 0 || m_weapon->laserWidth <= 0) return toTarget.length();
    const Vec2 end = beamEnd(m_data.atkGridPos, m_data.targetGridPos, static_cast<float>(m_weapon->laserLength));
    // Both ends are converted before measuring, because the length in the row is in grid units and
    // the beam is drawn in those of the map.
    return mapPointOf(m_data.atkGridPos).distance(mapPointOf(end));
}

void LaserBullet::addBeam(const Vec2& toTarget)
{
    constexpr float kSegment = 31.5f;
    constexpr int kMostSegments = 64; // twice the longest reach
    Node* beam = Node::create();
    beam->setRotation(CalculateUtil::AngleToRotation(std::atan2(toTarget.y, toTarget.x)));
    addChild(beam);
    const std::string frames = getAttMulBulletId(m_weapon->laserEffect) + "_0";
    // Roughly rounds to whole segments: a length of 100 gives 115 / 31.5 and so 3, while 112 gives
    // 4. Below 16.5 there are none, and the duration stays that of the data.
    const int segments = std::min(truncated((beamLength(toTarget) + 15) / kSegment), kMostSegments);
    // The segments lie along the x axis of the beam node, whose rotation points them all at the
    // target.
    for (int i = 0; i < segments; ++i) m_duration = playLoop(frames, beam, {kSegment * static_cast<float>(i), 0})->getLoopTime();
}

} // namespace varn

/*
 * Flies planes over an aim, lets each drop one bomb and shows the blast. begin adds the runs with
 * addBomber; each step then moves the planes with fly and the falling bombs with fall, both timed
 * by m_total. The figures of a flight come from the Plan that a derived class hands up, and its
 * hooks make the bomb and react to the fall and the blast. Planes are in the top layer and need
 * m_point added to their positions, while bombs and blasts are children of the show and stand
 * relative to it.
 */
#include "game/battleview/effect/BombSkillShows.h"

#include "game/animation/ActorKinds.h"
#include "game/battleview/control/BattleSounds.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/config/ConfSkillEffect.h"
#include "game/core/base/CalculateUtil.h"
#include "game/core/node/CSBAnimation.h"
#include "game/core/node/DisplayUtil.h"

namespace varn {

using engine::Vec2;
using BattleEffects::heading;

namespace {

constexpr float kBomberHeight = 260;
// Longer than the whole flight, so that a plane with this veerAt keeps its course.
constexpr float kNever = 1000;

} // namespace

// ---- BombRunShow

void BombRunShow::addBomber(float delay)
{
    constexpr float kScatter = 50, kSpeedInTheTurn = 0.75f;
    Run run;
    run.delay = delay;
    // Shifts the whole run, so the plane's course and the place of the blast stay matched.
    run.aim = {CalculateUtil::Random(-kScatter, kScatter), CalculateUtil::Random(-kScatter, kScatter)};
    // The way is twice from, in the opposite direction. For from (1250, -750) in 1.5 seconds, at
    // three quarters of the speed, this gives (-1250, 750) a second. It sets the first heading and
    // moves the plane only from veerAt on.
    run.velocity = m_plan.from * (-2 * kSpeedInTheTurn / m_plan.seconds);
    run.plane = PlaneActorAnimation::create("1080");
    run.plane->setHeight(kBomberHeight);
    run.plane->doTurn(heading(run.velocity));
    run.plane->setPosition(m_point + run.aim + m_plan.from);
    run.plane->setVisible(false);
    m_topLayer->addChild(run.plane, 1);
    m_runs.push_back(run);
}

void BombRunShow::step(float dt)
{
    // Set before the loop, so that the last step still removes the planes: they are in the top
    // layer and would not go with the show.
    m_finished = m_total > m_plan.showSeconds;
    for (Run& run : m_runs) {
        if (run.plane && m_total > run.delay) fly(run, dt);
        if (run.bomb) fall(run);
        // Clearing the pointer ends the flight for this run, while a bomb still in the air goes on
        // falling.
        if (run.plane && (m_finished || m_total > run.delay + m_plan.seconds)) std::exchange(run.plane, nullptr)->removeFromParent();
    }
}

void BombRunShow::fly(Run& run, float dt)
{
    constexpr Vec2 kVeer(50, 400); // a frame
    const float time = m_total - run.delay;
    // The factor runs from 1 to -1: from at the start, the aim at half time, and the opposite
    // point at the end.
    const auto onCourse = [&](float seconds) { return run.aim + m_plan.from * (1 - 2 * seconds / m_plan.seconds); };
    const Vec2 before = run.plane->position();
    // The sum is scaled back to the old speed, so only the direction turns. A tick of no length
    // must not turn it.
    if (time >= m_plan.veerAt && dt > 0) run.velocity = (run.velocity + kVeer).normalized() * run.velocity.length();
    run.plane->setPosition(time < m_plan.veerAt ? m_point + onCourse(time) : before + run.velocity * dt);
    run.plane->setVisible(true);
    // A plane that has not moved has no direction to turn to.
    if (run.plane->position() != before) run.plane->doTurn(heading(run.plane->position() - before));

    if (run.dropped || time < m_plan.releaseAt) return;
    run.dropped = true;
    run.releaseTime = m_total;
    // Uses the planned moment and not the tick's, so a late tick does not shift the fall. For the
    // carpet bombing the factor at 0.65 of 1.5 seconds is about 0.133, which puts the release
    // about (167, 160) from the aim, the plane's height included.
    run.releasePoint = onCourse(m_plan.releaseAt) + Vec2(0, kBomberHeight);
    addChild(run.bomb = createBomb(run.aim - run.releasePoint));
}

void BombRunShow::fall(Run& run)
{
    const float time = m_total - run.releaseTime;
    if (time <= m_plan.fallSeconds) {
        run.bomb->setPosition(run.releasePoint + (run.aim - run.releasePoint) * (time / m_plan.fallSeconds));
        // The time since the release; the carpet bomb grows with it from scale 0.5 to 1 in its
        // half second.
        onFalling(*run.bomb, time);
        return;
    }
    // Clearing the pointer keeps the blast, the shake and the sound to one for each bomb.
    std::exchange(run.bomb, nullptr)->removeFromParent();
    BattleEffects::playOnce(m_plan.explosion, this, run.aim);
    shake(m_plan.shake);
    onExplosion();
}

// ---- BattleBombSkillShow

BattleBombSkillShow::BattleBombSkillShow()
    : BombRunShow({.from = {1250, -750},
                   .seconds = 1.5f,
                   .releaseAt = 0.65f,
                   .veerAt = 0.9f,
                   .fallSeconds = 0.5f,
                   .explosion = "effect_1_12_0",
                   .shake = 5,
                   .showSeconds = 8})
{}

void BattleBombSkillShow::begin(const Operations&)
{
    const ConfSkillEffect* effect = firstEffect();
    // The interval between the planes comes from this row, so without it the show ends before
    // anything is seen.
    m_finished = !effect;
    if (!effect) return;
    CSBAnimationUtil::playAniOnce("csd/battle/fight_skill_10000101_effect.csb", m_topLayer, m_point, true, 1);
    for (const auto list : {&BattleSkillAudio::audio1, &BattleSkillAudio::audio2, &BattleSkillAudio::audio3}) playSound(list);
    // With an interval of 1 the third plane drops at 2.65 seconds and its bomb bursts at about
    // 3.15, well within the 8 seconds of the show.
    for (const float place : {0.0f, 1.0f, 2.0f}) addBomber(place * effect->attackInterval);
}

engine::Node* BattleBombSkillShow::createBomb(const Vec2&)
{
    engine::Sprite* bomb = engine::Sprite::create();
    DisplayUtil::SetSpriteImg(bomb, "skill_10000101_1_0_0.png");
    return bomb;
}

void BattleBombSkillShow::onExplosion() { playSound(&BattleSkillAudio::audio4); }

// ---- BattleAirBombSkillReplayShow

BattleAirBombSkillReplayShow::BattleAirBombSkillReplayShow()
    : BombRunShow({.from = {-1800, -1200},
                   .seconds = 5,
                   .releaseAt = 1.5f,
                   .veerAt = kNever,
                   .fallSeconds = 0.75f,
                   .explosion = "effect_1_10_0",
                   .shake = 2,
                   .showSeconds = 10})
{}

// The player has steered it: it falls where he aimed last.
void BattleAirBombSkillReplayShow::begin(const Operations& operations)
{
    // Must come before addBomber, which places the plane by m_point.
    moveTo(operations.back());
    addBomber(0);
}

engine::Node* BattleAirBombSkillReplayShow::createBomb(const Vec2& way)
{
    ActorAnimation* bomb = ActorAnimation::create("skill_10000301");
    bomb->doActionAndTurn(ActorAction::IDLE1, heading(way));
    // Only after the turn, since the standard angle belongs to the drawing that the turn has
    // chosen.
    bomb->setRotation(heading(way) - bomb->getStandardAngle());
    bomb->setScale(2.5f);
    return bomb;
}

} // namespace varn

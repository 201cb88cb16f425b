/*
 * Plays skills on an area of the map as chains of animations. StagedFrames takes one animation
 * from intro through loop to outro; LastingSkillShow steps a list of them and is finished when the
 * end time has passed and all have played out. The flare and the pulse only fill that list in
 * begin(), while the missile goes through marking, launch and fall before it adds its fire and
 * uses the shared step. BattleCommonSkillShow instead plays the effects named in the skill's row
 * and goes by time alone.
 */
#include "game/battleview/effect/AreaSkillShows.h"

#include "game/animation/ActorAnimation.h"
#include "game/animation/FAnimation.h"
#include "game/battleview/control/BattleSounds.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/battleview/effect/EffectLayout.h"
#include "game/config/ConfSkill.h"
#include "game/config/ConfSkillEffect.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/CSBAnimation.h"

namespace varn {

// ---- StagedFrames

StagedFrames::StagedFrames(engine::Node* parent, const char* intro, const char* loop, const char* outro)
    : m_frames(BattleEffects::playLoop(intro ? intro : loop, parent)), m_loop(loop), m_outro(outro),
      m_stage(intro ? Stage::Intro : Stage::Loop)
{
    // playLoop starts it endless; an intro must run out for the loop to follow.
    if (intro) m_frames->resetLoops(1);
}

FAnimation* StagedFrames::node() const { return m_frames; }

// True once nothing is left to play, also when the node has gone with its parent.
bool StagedFrames::step(bool ended)
{
    if (!m_frames || m_stage == Stage::Over) return true;
    // The end does not cut the loop short: it gets one last pass before the outro. If the end
    // comes during the intro, the loop still follows for that one pass.
    if (m_stage == Stage::Loop && ended) {
        m_frames->resetLoops(1);
        m_stage = Stage::LastPass;
    }
    if (m_stage == Stage::Loop || m_frames->isInProcess()) return false;
    if (m_stage == Stage::Intro) m_frames->play(m_loop, FAnimation::kEndless);
    else if (m_stage == Stage::LastPass) m_frames->play(m_outro, 1);
    else m_frames->removeFromParent();
    // Counts on the stages being declared in playing order, with the outro's stage between
    // LastPass and Over.
    m_stage = static_cast<Stage>(static_cast<int>(m_stage) + 1);
    return m_stage == Stage::Over;
}

// ---- Flare and pulse

void LastingSkillShow::step(float)
{
    m_ended = m_ended || m_total > m_endTime;
    m_finished = true;
    // step() stands before the && so that each animation advances even when an earlier one is
    // unfinished.
    for (StagedFrames& frames : m_staged) m_finished = frames.step(m_ended) && m_finished;
}

void BattleMassSkillShow::begin(const Operations&)
{
    const ConfSkillEffect* effect = firstEffect();
    m_finished = !effect;
    if (!effect) return;
    // This is when the ending begins, not when the show is over: with a persist of 5 the loops get
    // their last pass after 5.75 seconds, and the outros follow.
    m_endTime = effect->persist + 0.75f;
    m_staged.emplace_back(this, nullptr, "skill_20000201_1_0", "skill_20000201_5_0");
    m_staged.emplace_back(this, "skill_20000201_2_0", "skill_20000201_3_0", "skill_20000201_4_0");
    playSound(&BattleSkillAudio::audio1);
    playSound(&BattleSkillAudio::audio2);
}

void BattleEMPSkillShow::begin(const Operations&)
{
    const ConfSkillEffect* effect = firstEffect();
    // Without the effect's row there is no duration to go by, so the show is finished before it
    // has begun.
    m_finished = !effect;
    if (!effect) return;
    m_endTime = effect->persist + 0.5f;
    m_staged.emplace_back(this, "skill_50000601_0_0", "skill_50000601_1_0", "skill_50000601_2_0");
    playSound(&BattleSkillAudio::audio1);
}

// ---- Missile

void BattleNukeSkillShow::begin(const Operations&)
{
    constexpr float kSecondsToImpact = 3.75f;
    if (const auto* fire = rowOf<ConfSkillEffect>(m_skill->skillEffect2)) {
        // m_total runs from the marking on, so the time until the impact is added: a persist of 4
        // gives 7.75.
        m_endTime = fire->persist + kSecondsToImpact;
        m_radius = fire->maxDamageRadius;
    }
    m_topLayer->addChild(this);
    m_awaited = BattleEffects::playOnce("skill_10000901_0_0", this);
    playSound(&BattleSkillAudio::audio1);
}

void BattleNukeSkillShow::step(float dt)
{
    // An animation counts as running while it has a parent. One that could not be made counts as
    // done, so the missile moves on to the next stage.
    const bool shown = m_awaited && m_awaited->parent();
    switch (m_stage) {
    case Stage::Marking: return shown ? void() : launch();
    case Stage::Launching: return shown ? void() : letFall();
    case Stage::Falling: return fall();
    case Stage::Burning:
        LastingSkillShow::step(dt);
        // The fire may burn out before the explosion has played; the show waits for both.
        m_finished = m_finished && !shown;
        return;
    }
}

void BattleNukeSkillShow::launch()
{
    m_stage = Stage::Launching;
    m_awaited = CSBAnimationUtil::playAniOnce("csd/battle/fight_skill_10000901_launch.csb", m_hudHolder, true, 1);
    if (m_awaited) ViewSizeManager::onResizeWindow(m_awaited);
}

void BattleNukeSkillShow::letFall()
{
    m_stage = Stage::Falling;
    m_fallStart = m_total;
    addChild(m_awaited = ActorAnimation::create("skill_10000901"));
    // Places the missile at its full height in the same frame; otherwise it would first appear on
    // the ground.
    fall();
}

void BattleNukeSkillShow::fall()
{
    constexpr float kSeconds = 0.5f, kHeight = 1000;
    const float time = m_total - m_fallStart;
    if (time > kSeconds) return explode();
    // Falls evenly: after 0.25 seconds it is at 500, with a shake of 2.5.
    m_awaited->setPositionY((1 - time / kSeconds) * kHeight);
    shake(10 * time);
}

void BattleNukeSkillShow::explode()
{
    constexpr float kDrawnRadius = 250;
    m_stage = Stage::Burning;
    m_awaited->removeFromParent();
    m_awaited = BattleEffects::playOnce("effect_1_11_0", this);
    FAnimation* fire = m_staged.emplace_back(m_groundLayer, nullptr, "skill_10000901_2_0", "skill_10000901_3_0").node();
    // The fire hangs in the ground layer, not under this show, so it needs the position set for
    // itself.
    fire->setPosition(m_point);
    // Scaled from the drawn size to the radius of the damage: a radius of 500 doubles it.
    fire->setAAScale(m_radius / kDrawnRadius);
    playSound(&BattleSkillAudio::audio2);
    shake(8);
}

// ---- BattleCommonSkillShow

void BattleCommonSkillShow::begin(const Operations&)
{
    const auto play = [this](const std::string& aniName, engine::Node* layer) {
        // An empty name means that the skill has no effect in that layer and is no failure.
        if (!aniName.empty() && !CSBAnimationUtil::playAniOnce(EffectLayout::fileOf(aniName), layer, m_point, true, 1)) m_finished = true;
    };
    play(m_skill->succEffectTop, m_topLayer);
    play(m_skill->succEffectBottom, m_groundLayer);
    for (const auto list : {&BattleSkillAudio::audio1, &BattleSkillAudio::audio2, &BattleSkillAudio::audio3}) playSound(list);
}

void BattleCommonSkillShow::step(float) { m_finished = m_total > static_cast<float>(m_skill->delayTime) / 1000 + 1; }

} // namespace varn

/*
 * Runs the skills with sights on the screen, and the replay of the particle cannon, which has
 * none. Each show starts in begin(), advances in step() by its timeline or by m_total, and tells
 * the screen of its progress through events. end() may be reached from outside as well as from a
 * step, so finish() lets the closing event out only once.
 */
#include "game/battleview/effect/AimedSkillShows.h"

#include "engine/layout/Layout.h"
#include "game/battleview/BattleViewEvents.h"
#include "game/battleview/control/BattleSounds.h"
#include "game/battleview/effect/BattleEffects.h"
#include "game/config/ConfSkillEffect.h"
#include "game/core/config/LangManager.h"
#include "game/core/event/ResponderManager.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/DisplayUtil.h"

#include <algorithm>

namespace varn {

namespace {

// Seconds from the use of the particle cannon until its beam is there.
constexpr float kAimDelay = 0.5f;

} // namespace

// ---- SightsSkillShow

engine::Timeline* SightsSkillShow::showSights(const char* layout, void (*fitToWindow)(engine::Node*))
{
    // Nothing is attached until the timeline has proved usable, so after a null m_sights is still
    // empty and end() can run as usual.
    engine::Node* sights = m_hudHolder ? DisplayUtil::CsbnodeByName(layout) : nullptr;
    engine::Timeline* timeline = engine::LayoutLoader::runningTimeline(sights);
    if (!timeline || timeline->duration() == 0) return nullptr;
    fitToWindow(sights);
    m_hudHolder->addChild(m_sights = sights);
    return timeline;
}

bool SightsSkillShow::finish()
{
    if (m_sights) m_sights->removeFromParent();
    return !std::exchange(m_finished, true);
}

// ---- BattleAirBombSkillShow

void BattleAirBombSkillShow::begin(const Operations&)
{
    m_timeline = showSights("csd/battle/fight_missile.csb", ViewSizeManager::onResizeWindow);
    if (!m_timeline) return end();
    m_timeline->play("fight_in", false);
    playSound(&BattleSkillAudio::audio1);
    ResponderManager::dispatch(Event::AirBombAiming);
}

void BattleAirBombSkillShow::step(float)
{
    // Comes to a stop twice: after "fight_in" the bomb is released and "fight" plays, after that
    // the show ends. It also ends if the timeline has vanished.
    if (m_timeline && m_timeline->isPlaying()) return;
    if (!m_timeline || std::exchange(m_released, true)) return end();
    m_timeline->play("fight", false);
    playSound(&BattleSkillAudio::audio2);
    ResponderManager::dispatch(Event::AirBombReleased, m_point);
}

void BattleAirBombSkillShow::end()
{
    if (!finish()) return;
    ResponderManager::dispatch(Event::AirBombOver, m_id);
    shake(2);
}

// ---- The particle cannon

bool ParticleSkillLayer::init()
{
    if (!GameLayer::init()) return false;
    addOneTouchEvent();
    setEventSwallow(true); // the map would follow the finger too
    return true;
}

bool ParticleSkillLayer::doETouchBegan(engine::Touch* touch, engine::Event* event)
{
    // The first touch already counts as a move, so a tap aims without any dragging.
    doETouchMoved(touch, event);
    return true;
}

void ParticleSkillLayer::doETouchMoved(engine::Touch* touch, engine::Event*)
{
    ResponderManager::dispatch(Event::ParticleAimMoved, touch->location());
}

void BattleParticleSkillShow::begin(const Operations&)
{
    if (const ConfSkillEffect* effect = firstEffect()) {
        m_shots = effect->damageNum;
        m_persist = effect->persist;
        m_interval = effect->attackInterval;
        m_deadline = kAimDelay + m_persist;
    }
    // Counting from the arrival of the beam puts the first shot one interval later: with an
    // interval of 0.25 it falls just after 0.75 seconds.
    m_lastShot = kAimDelay;
    engine::Timeline* timeline = showSights("csd/battle/fight_emp.csb", ViewSizeManager::DoLayout);
    if (!timeline) return end();
    timeline->play(0, true);
    m_sights->addChild(ParticleSkillLayer::create());
    playSound(&BattleSkillAudio::audio1);
    ResponderManager::dispatch(Event::ParticleShown, m_point);
}

void BattleParticleSkillShow::step(float)
{
    // The countdown stands still until the beam is there. With a persist of 3 the deadline is 3.5:
    // at 0.2 seconds it shows 3, at 1.5 it shows 2, and it never drops below 0.
    const float left = std::max(std::min(m_persist, m_deadline - m_total), 0.0f);
    DisplayUtil::SetTextString(m_sights, "node_time.txt", LangManager::Instance()->getFormatStr("battle_particle_countdown", left));
    if (m_total > kAimDelay && !std::exchange(m_aiming, true)) ResponderManager::dispatch(Event::ParticleAiming, m_point);
    // A long frame costs the player no shots.
    while (!m_finished && m_shots > 0 && m_total - m_lastShot > m_interval) {
        --m_shots;
        // Moves on by one interval, not to the present, so the remainder counts for the next shot.
        // With an interval of 0.2, a last shot at 0.5 and a total of 1.15, three shots follow at
        // once.
        m_lastShot += m_interval;
        ResponderManager::dispatch(Event::ParticleShot, m_id);
    }
    if (m_total > m_deadline || m_shots <= 0) end();
}

void BattleParticleSkillShow::end()
{
    if (finish()) ResponderManager::dispatch(Event::ParticleOver);
}

void BattleParticleSkillReplayShow::begin(const Operations& operations)
{
    m_operations = operations;
    playSound(&BattleSkillAudio::audio1);
}

// The beam sets out for the next aim as soon as it has fired at the last.
void BattleParticleSkillReplayShow::step(float)
{
    // The clock starts kAimDelay before the first recorded aim: if that was at 12, it starts at
    // 11.5 and passes 12 after half a second.
    const float clock = m_operations.front().time - kAimDelay + m_total;
    // Written as a negation so that a time that is not a number is passed over instead of holding
    // the show up for good. m_finished is checked each time because a receiver of the events may
    // end the show.
    while (!m_finished && !(clock <= m_operations[m_next].time)) {
        if (m_next == 0) ResponderManager::dispatch(Event::ParticleAiming, m_point);
        if (++m_next == m_operations.size()) return end();
        const BattleSkillOperationInfo& aim = m_operations[m_next];
        ResponderManager::dispatch(Event::ParticleAimReplayed, BattleEffects::mapPointOf({aim.x, aim.y}));
    }
}

void BattleParticleSkillReplayShow::end()
{
    if (finish()) ResponderManager::dispatch(Event::ParticleOver);
}

} // namespace varn

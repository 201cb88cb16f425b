/*
 * Counts two spans in turn, a lead-in and then the shaking itself, and yields random offsets
 * within the reach on each axis.
 */
#include "game/battleview/actor/ScreenShakeAction.h"

#include "game/core/base/CalculateUtil.h"

namespace varn {

void BattleBaseAction::reset()
{
    m_stopped = true;
    m_elapsed = m_duration = 0;
}

void BattleBaseAction::process(float dt)
{
    if (m_stopped) return;
    m_elapsed += dt;
    if (m_elapsed > m_duration) stop();
}

void ScreenShakeAction::start(const ScreenShakeInfo& info)
{
    reset();
    m_info = info;
    m_stopped = false;
    m_duration = info.duration;
    m_frontTime = 0;
}

void ScreenShakeAction::process(float dt)
{
    // With a lead-in of 0.5 and ticks of 0.2, the third tick ends it at 0.6 and already counts its
    // full 0.2 as shaking.
    m_frontTime += dt;
    if (!isInFront()) BattleBaseAction::process(dt);
}

float ScreenShakeAction::getX() const { return CalculateUtil::Random(-m_info.shakeX, m_info.shakeX); }
float ScreenShakeAction::getY() const { return CalculateUtil::Random(-m_info.shakeY, m_info.shakeY); }

} // namespace varn

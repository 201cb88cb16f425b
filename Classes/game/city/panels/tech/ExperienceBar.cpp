/*
 * Moves the bar at once or in a linear climb, and reports the arrival of a climb to its owner.
 */
#include "game/city/panels/tech/ExperienceBar.h"

namespace varn {

ExperienceBar::ExperienceBar(engine::LoadingBar* bar, std::function<void(bool)> arrived) : m_bar(bar), m_progress(bar)
{
    m_progress.addCallback([this, arrived = std::move(arrived)] {
        m_climbs = false;
        // The flag is cleared before the owner is called, so what the owner starts from there
        // begins without it.
        arrived(std::exchange(m_levelGained, false));
    });
}

void ExperienceBar::show(float percent)
{
    ProcessManager::remove(&m_progress);
    m_climbs = m_levelGained = false;
    if (m_bar) m_bar->setPercent(percent);
}

void ExperienceBar::climb(float percent, bool levelGained)
{
    constexpr float kFull = 100, kPercentASecond = 100, kPercentASecondToEnd = 50;
    m_climbs = true;
    // A gained level survives a climb that is restarted before it arrived.
    m_levelGained |= levelGained;
    const float from = m_bar ? m_bar->percent() : 0, to = m_levelGained ? kFull : percent;
    // From 40 to 70 takes 0.3 seconds; with a level gained, 40 to 100 takes 1.2.
    m_progress.tweenFromTo(from, to, std::abs(to - from) / (m_levelGained ? kPercentASecondToEnd : kPercentASecond), engine::Ease::Linear);
}

} // namespace varn

/*
 * tweenFromTo() stores the tween and registers with ProcessManager, whose process() calls then
 * move the bar until it has arrived.
 */
#include "game/ui/widgets/ProgressBar.h"

namespace varn {

void ProgressBar::tweenFromTo(float from, float to, float seconds, engine::Ease curve)
{
    m_from = from;
    m_to = to;
    m_seconds = seconds;
    m_curve = curve;
    m_elapsed = 0;
    m_there = false;
    if (m_bar) m_bar->setPercent(from);
    ProcessManager::add(this);
}

void ProgressBar::process(float dt)
{
    if (m_there) {
        ProcessManager::remove(this);
        // A copy, because the callback may replace m_arrived or start the next tween while it
        // runs.
        const auto arrived = m_arrived;
        if (arrived) arrived();
        return;
    }
    m_elapsed += dt;
    m_there = m_elapsed >= m_seconds;
    // Exactly 1 at the end, so the bar lands on m_to however long the last frame was, and a
    // duration of 0 is never divided by. From 20 to 80, a way of 0.5 gives 50.
    const float way = m_there ? 1 : engine::ease(m_curve, m_elapsed / m_seconds);
    if (m_bar) m_bar->setPercent(m_from + way * (m_to - m_from));
}

} // namespace varn

#include "game/battle/server/BattlePause.h"

#include "game/core/event/ProcessManager.h"

#include <utility>

namespace varn {

constexpr int kAnimations = 1; // their group of processes

void BattlePause::end()
{
    m_byStory = m_byPlayer = false;
    endCutIn();
}

void BattlePause::endCutIn()
{
    if (std::exchange(m_cutIn, std::nullopt) && ProcessManager::Instance()) ProcessManager::Instance()->resumeProcess(kAnimations);
}

void BattlePause::process(float dt)
{
    if (!m_cutIn) return;
    if ((*m_cutIn -= dt) < 0) endCutIn();
    else ProcessManager::Instance()->pauseProcess(kAnimations); // again and again: others use the group too
}

} // namespace varn

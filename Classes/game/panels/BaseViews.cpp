/*
 * Covers the screen with the wait module and sends a request for a base.
 */
#include "game/panels/BaseViews.h"

#include "game/config/ModuleId.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/panels/OnItsWay.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/WaitUIModule.h"

namespace varn {

void awaitBase(const std::function<void()>& request)
{
    constexpr float kCovered = 5;
    // The cover goes up before the request is sent. Without a wait module the request is sent all
    // the same.
    if (auto* wait = dynamic_cast<WaitUIModule*>(ModuleManager::Instance()->showModule(ModuleId::Wait)))
        wait->waitWhile(isViewAwaited, 0, kCovered);
    request();
}

void visitBase(int64_t playerId)
{
    awaitBase([playerId] { CommonCSHelper::CSViewPlayer(playerId); });
}

} // namespace varn

#include "game/panels/BaseViews.h"

#include "game/model/ModelEvents.h"
#include "game/net/handlers/HandlerEvents.h"
#include "game/net/requests/CommonCSHelper.h"
#include "game/ui/ModuleManager.h"

namespace varn {

void awaitBase(std::function<void()> request)
{
    constexpr float kLongestWait = 5;
    ModuleManager::Instance()->showWaitModuleByNetFunc(std::move(request), Event::FortressViewed, 0, kLongestWait);
}

void visitBase(int64_t playerId)
{
    awaitBase([playerId] { CommonCSHelper::CSViewPlayer(playerId); });
}

} // namespace varn

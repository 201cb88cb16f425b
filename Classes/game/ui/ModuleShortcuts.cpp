// One-call openers of the module manager: waiting for the server, loading screens, the way out of the game.
#include "engine/script/Binder.h"
#include "game/core/app/Game.h"
#include "game/core/app/Upcalls.h"
#include "game/core/script/ScriptEventManager.h"
#include "game/model/GuildWarModel.h"
#include "game/model/PlayerModel.h"
#include "game/ui/ModuleManager.h"
#include "game/ui/WaitUIModule.h"
#include "game/ui/widgets/FuncRef.h"

namespace varn {

void ModuleManager::showWaitModule(int id, Callback callback, float delay, float timeout)
{
    if (auto* wait = dynamic_cast<WaitUIModule*>(showModule(WaitUIModule::kType))) wait->setParam(id, std::move(callback), delay, timeout);
}

void ModuleManager::showWaitModuleByNetFunc(Callback request, int id, float delay, float timeout, bool)
{
    if (!request) return;
    showWaitModule(id, nullptr, delay, timeout);
    request();
}

BaseUIModule* ModuleManager::showModule(ModuleType type, Callback request, int id, float delay, float timeout)
{
    if (!request) return showModule(type);
    showWaitModule(id, [type] { Instance()->showModule(type); }, delay, timeout);
    request();
    return nullptr;
}

void ModuleManager::showDeepReleaseLoading(Callback front, Callback tail, int fromType, int toType)
{
    FuncRef* frontRef = FuncRef::create(std::move(front));
    FuncRef* tailRef = FuncRef::create(std::move(tail));
    if (!frontRef || !tailRef) return;
    ScriptEventManager::Instance()->dispatchEvent("showDeepReleaseLoading",
        {{"frontFuncRef", engine::ScriptValue(frontRef, "varn.FuncRef")}, {"tailFuncRef", engine::ScriptValue(tailRef, "varn.FuncRef")},
         {"fromType", fromType}, {"toType", toType}});
}

void ModuleManager::cleanDatas()
{
    constexpr float kLongest = 5;
    Instance()->showWaitModule(0, nullptr, 0, kLongest);
    PlayerModel::Instance()->clearGameTips();
    Upcalls::clearSavedPassword();
    GuildWarModel::Instance()->reset();
    Game::Instance()->reqDisconnect(Game::DisconnectQuietly);
}

} // namespace varn

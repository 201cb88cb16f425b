#include "game/ui/ModuleManager.h"

#include "engine/layout/Layout.h"
#include "engine/script/Binder.h"
#include "game/core/app/Game.h"
#include "game/core/app/Managers.h"
#include "game/core/script/LuaFuncList.h"

namespace varn {

MANAGER(ModuleManager)

engine::ScriptObject* ModuleManager::showModule(int type) { return LuaFuncList::sendShowModuleHOOK(type); }

static const auto moduleBinding = engine::ScriptClass<ModuleManager>("varnui", "varn.ModuleManager")
    .fn<&ModuleManager::Instance>("Instance")
    .fn<&ModuleManager::showModule>("showModule");

} // namespace varn

// Managers register themselves in their own .cpp: MANAGER(BattleManager). Game makes and deletes them in the order of its
// table, which names them all.
#pragma once

#include "engine/base/Object.h"

namespace varn {

using ManagerMaker = engine::ScriptObject* (*)();
bool registerManager(const char* name, ManagerMaker maker);

#define MANAGER(Type) \
    static const bool Type##Registered = ::varn::registerManager(#Type, []() -> engine::ScriptObject* { return new Type(); });

} // namespace varn

// Managers register themselves in their own .cpp: MANAGER(BattleManager). Game makes and deletes them in
// the order of its table and skips a name that nobody has registered.
#pragma once

#include "engine/base/Object.h"

namespace varn {

using ManagerMaker = engine::ScriptObject* (*)();
bool registerManager(const char* name, ManagerMaker maker);
ManagerMaker findManager(const char* name);

#define MANAGER(Type) \
    static const bool Type##Registered = ::varn::registerManager(#Type, []() -> engine::ScriptObject* { return new Type(); });

} // namespace varn

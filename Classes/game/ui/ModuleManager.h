// The registry of the modules that are shown.
#pragma once

#include "game/core/base/Singleton.h"

namespace varn {

class ModuleManager : public Singleton<ModuleManager> {
public:
    engine::ScriptObject* showModule(int type);
};

} // namespace varn

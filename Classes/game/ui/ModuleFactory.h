// Which class a module type is. A class registers itself in its own .cpp: MODULE(BattleModule, 5, 20, 51, 52).
#pragma once

#include "engine/base/Object.h"
#include "game/ui/BaseUIModule.h"

#include <initializer_list>

namespace varn {

// What makes a module, and who may ask for it.
enum class ModuleKind { Logic, Scene, Kept };

struct ModuleEntry {
    ModuleType type;
    const char* className;
    ModuleKind kind;
};

class ModuleFactory {
public:
    using Maker = BaseUIModule* (*)(ModuleType type);

    static bool add(Maker maker, std::initializer_list<ModuleType> types);
    // Null for an unknown type, and with a log line for one whose class is not there.
    static BaseUIModule* create(ModuleType type, ModuleKind kind);
    static bool has(ModuleType type);
    static const std::vector<ModuleEntry>& entries();
};

template <class T>
BaseUIModule* makeModule(ModuleType type)
{
    // Every class inherits BaseUIModule's create(), so it counts only where the class cannot be made without it.
    if constexpr (!requires { new T; }) {
        return T::create(type);
    } else {
        T* module = engine::make<T>();
        if (module) module->setModuleType(type);
        return module;
    }
}

} // namespace varn

#define MODULE(Class, ...) static const bool Class##IsModule = ::varn::ModuleFactory::add(&::varn::makeModule<Class>, {__VA_ARGS__});

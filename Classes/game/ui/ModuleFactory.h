// Which class a module type is. A class registers itself in its own .cpp: MODULE(BattleModule, ModuleId::Battle, ModuleId::SeaBattle).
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

    // The last one for a type holds, so that a test can put its own in.
    static bool add(const char* className, Maker maker, std::initializer_list<ModuleType> types);
    // Null for an unknown type, and with a log line for one whose class is not there.
    static BaseUIModule* create(ModuleType type, ModuleKind kind);
    // The name of the class that has registered for a type; null while there is none.
    static const char* builtAs(ModuleType type);
    static bool has(ModuleType type) { return builtAs(type) != nullptr; }
    static const std::vector<ModuleEntry>& entries();
};

// It knows its type before init() runs.
template <class T>
BaseUIModule* makeModule(ModuleType type)
{
    static_assert(!std::is_abstract_v<T>);
    // Every class inherits BaseUIModule's create(), so it counts only where the class cannot be made without it.
    if constexpr (!requires { new T; }) {
        return T::create(type);
    } else {
        const auto module = engine::RefPtr<BaseUIModule>::adopt(new T);
        module->setModuleType(type);
        if (!module->init()) return nullptr;
        module->keepForFrame();
        return module;
    }
}

} // namespace varn

#define MODULE(Class, ...) \
    static const bool Class##IsModule = ::varn::ModuleFactory::add(#Class, &::varn::makeModule<Class>, {__VA_ARGS__});

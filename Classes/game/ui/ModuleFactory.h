// Which class a module type is. A class registers itself in its own .cpp: MODULE(BattleModule, ModuleId::Battle, ModuleId::SeaBattle).
#pragma once

#include "engine/base/Object.h"
#include "game/ui/BaseUIModule.h"

#include <initializer_list>

namespace varn {

// What a module is to the player; the manager treats it accordingly. Scripts know the kinds by other numbers, their belong
// types, and push those for modules of their own. What they push none for is a panel.
enum class ModuleKind {
    Panel,   // which he opens
    News,    // a panel that opens by itself, whatever he does
    Dialog,  // above all others
    View,    // a full screen, which hides all behind it
    Battle,  // a view, over which no panel opens
    Display, // lies on a view, and leads out of it
    Scene,   // one at a time
    Fixed,   // made once for each login, and only hidden
    Special, // the same, but it goes when the panels are cleared away
};

struct ModuleEntry {
    ModuleType type;
    const char* className;
    ModuleKind kind = ModuleKind::Panel;
    // Whether scripts may make it anew at any time. The world is made both ways.
    bool isFree() const;
};

class ModuleFactory {
public:
    using Maker = BaseUIModule* (*)(ModuleType type);

    // The last one for a type holds, so that a test can put its own in.
    static bool add(const char* className, Maker maker, std::initializer_list<ModuleType> types);
    // Null for an unknown type, and with a log line for one whose class is not there.
    static BaseUIModule* create(ModuleType type);
    // The name of the class that has registered for a type; null while there is none.
    static const char* builtAs(ModuleType type);
    static bool has(ModuleType type) { return builtAs(type) != nullptr; }
    static const std::vector<ModuleEntry>& entries();
    // Null for an unknown type.
    static const ModuleEntry* entryOf(ModuleType type);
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

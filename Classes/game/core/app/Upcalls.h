// Calls to rooms further down, or to classes that are not built yet. Each does nothing, and answers an empty
// value, until the room that has the thing sets its own:
//
//     static const bool set = (Upcalls::clearSavedPassword = [] { ... }, true);
#pragma once

#include "engine/base/Color.h"
#include "engine/base/Geometry.h"
#include "engine/base/Object.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace engine {
class Node;
}

namespace varn {

class ByteArray;
class IResponder;
struct ResPair;
namespace msg {
class SCBattleInfo;
}

template <class Signature>
class Upcall;

template <class R, class... Args>
class Upcall<R(Args...)> {
public:
    template <class F>
    Upcall& operator=(F function)
    {
        m_function = std::move(function);
        return *this;
    }
    explicit operator bool() const { return static_cast<bool>(m_function); }
    R operator()(Args... args) const { return m_function ? m_function(std::forward<Args>(args)...) : R(); }

private:
    std::function<R(Args...)> m_function;
};

struct Upcalls {
    using Callback = std::function<void()>;
    using Text = const std::string&;

    static inline Upcall<void(Text text, engine::Color3B color)> showNotice;
    static inline Upcall<void(Text title, Text content, Text buttonLabel, Callback onClose)> showTipInfoModule;
    // A question with two answers.
    static inline Upcall<void(Text title, Text content, Text tag, Text yesLabel, Text noLabel, Callback yes, Callback no)> showTipAskModule;
    // Offers what is missing for diamonds. A player who wants no such questions has confirmed at once.
    static inline Upcall<void(const std::vector<ResPair>& missing, Callback confirm, Callback cancel, bool exchange)>
        showTipsTradeResModule;

    // Modules by their number.
    static inline Upcall<bool(int module)> isModuleShown; // made and not removed; it may be hidden
    static inline Upcall<bool(int module)> isModuleVisible;
    static inline Upcall<int()> currentScene; // the module that is the scene
    static inline Upcall<void(int module)> showModule;
    static inline Upcall<void(int module)> removeModule;
    static inline Upcall<void()> removeNormalModules;

    // Head image of a unit in a skin.
    static inline Upcall<int(int actor, int skinLogicId)> iconOfActor;

    // Above everything and bound to no module; it stays when the back key closes dialogs. Null when it cannot be made.
    static inline Upcall<engine::Node*(Text title, Text content, Text buttonLabel, Callback onClose)> showSpecialTipInfoModule;

    // The account's saved password is forgotten.
    static inline Upcall<void()> clearSavedPassword;

    // Names of sounds: a row of the table of sound files, selecting a building, collecting a resource.
    static inline Upcall<std::string(int sn)> soundOfFile;
    static inline Upcall<std::string(int buildingType)> soundOfBuilding;
    static inline Upcall<std::string(int currencyType)> soundOfCurrency;
};

} // namespace varn

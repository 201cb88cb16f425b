// Calls to rooms further down, or to classes that are not built yet. Each does nothing, and answers an empty
// value, until the room that has the thing sets its own:
//
//     static const bool set = (Upcalls::removeBattle = [] { BattleManager::Instance()->removeBattle(); }, true);
#pragma once

#include "engine/base/Color.h"

#include <functional>
#include <string>

namespace varn {

class ByteArray;
namespace msg { class SCBattleInfo; class SCViewFortress; }

template <class Signature> class Upcall;

template <class R, class... Args>
class Upcall<R(Args...)> {
public:
    template <class F> Upcall& operator=(F function)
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

    // Battles: from a server message, or as the replay of a record.
    static inline Upcall<void(ByteArray* record, const msg::SCBattleInfo* info, int mode)> startBattle;
    static inline Upcall<void(ByteArray& record)> playServerReport;

    static inline Upcall<void(const msg::SCViewFortress& view)> saveViewFortress;

    // Names of sounds: a row of the table of sound files, selecting a building, collecting a resource.
    static inline Upcall<std::string(int sn)> soundOfFile;
    static inline Upcall<std::string(int buildingType)> soundOfBuilding;
    static inline Upcall<std::string(int currencyType)> soundOfCurrency;
};

} // namespace varn

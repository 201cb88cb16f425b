// What the rooms above ui/ ask of the screens: a word to the player, a question, a module by its number.
#pragma once

#include "engine/base/Color.h"

#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace engine {
class Node;
}

namespace varn {

struct ResPair;

class Screens {
public:
    using Callback = std::function<void()>;
    using Text = const std::string&;

    // The one that was made last. The module manager's is there from the start.
    static Screens& get() { return *s_current; }

    virtual void showNotice(Text text, engine::Color3B color) = 0;
    virtual void showTipInfoModule(Text title, Text content, Text buttonLabel, Callback onClose) = 0;
    // Above everything and bound to no module; it stays when the back key closes dialogs. Null when it cannot be made.
    virtual engine::Node* showSpecialTipInfoModule(Text title, Text content, Text buttonLabel, Callback onClose) = 0;
    virtual void showTipAskModule(Text title, Text content, Text tag, Text yesLabel, Text noLabel, Callback yes, Callback no) = 0;
    // Offers what is missing for diamonds. A player who wants no such questions has confirmed at once.
    virtual void showTipsTradeResModule(const std::vector<ResPair>& missing, Callback confirm, Callback cancel, bool exchange) = 0;

    // Made and not removed; it may be hidden.
    virtual bool isModuleShown(int module) = 0;
    virtual bool isModuleVisible(int module) = 0;
    virtual void showModule(int module) = 0;
    virtual void removeModule(int module) = 0;
    virtual void removeNormalModules() = 0;

protected:
    Screens() : m_replaced(std::exchange(s_current, this)) {}
    Screens(const Screens&) = delete;
    ~Screens() { s_current = m_replaced; }

    Screens* const m_replaced;

private:
    static inline Screens* s_current = nullptr;
};

} // namespace varn

// Takes the place of the screens for as long as it lives. What a test does not answer itself goes on to the real ones.
#pragma once

#include "game/core/layer/Screens.h"

namespace test {

// Puts a test between the game and its screens. Each override hands its arguments to ask, which
// runs the matching std::function if the test has set one and otherwise calls the same operation
// on m_replaced. A handler takes the place of the real call entirely: nothing is passed on after
// it, and what it returns is what the caller gets. The overrides are private, so callers come in
// through Screens and tests through the public handlers.
class WatchedScreens final : public varn::Screens {
public:
    std::function<void(Text, engine::Color3B)> onShowNotice;
    std::function<void(Text, Text, Text, Callback)> onShowTipInfoModule;
    std::function<engine::Node*(Text, Text, Text, Callback)> onShowSpecialTipInfoModule;
    std::function<void(Text, Text, Text, Text, Text, Callback, Callback)> onShowTipAskModule;
    std::function<void(const std::vector<varn::ResPair>&, Callback, Callback, bool)> onShowTipsTradeResModule;
    std::function<bool(int)> onIsModuleShown;
    std::function<bool(int)> onIsModuleVisible;
    std::function<void(int)> onShowModule;
    std::function<void(int)> onRemoveModule;
    std::function<void()> onRemoveNormalModules;

private:
    // The result type is taken from the handler's std::function, so one body serves the void, bool
    // and pointer operations; returning a void expression from a void function is legal. With an
    // empty handler m_replaced must point to a screen. The call through the member pointer is
    // virtual, so that object's own override runs.
    template <class Own, class Real, class... Args>
    typename Own::result_type ask(const Own& own, Real real, const Args&... args)
    {
        return own ? own(args...) : (m_replaced->*real)(args...);
    }

    void showNotice(Text text, engine::Color3B color) override { return ask(onShowNotice, &Screens::showNotice, text, color); }
    void showTipInfoModule(Text title, Text content, Text button, Callback onClose) override
    {
        return ask(onShowTipInfoModule, &Screens::showTipInfoModule, title, content, button, onClose);
    }
    engine::Node* showSpecialTipInfoModule(Text title, Text content, Text button, Callback onClose) override
    {
        return ask(onShowSpecialTipInfoModule, &Screens::showSpecialTipInfoModule, title, content, button, onClose);
    }
    void showTipAskModule(Text title, Text content, Text tag, Text yesLabel, Text noLabel, Callback yes, Callback no) override
    {
        return ask(onShowTipAskModule, &Screens::showTipAskModule, title, content, tag, yesLabel, noLabel, yes, no);
    }
    void showTipsTradeResModule(const std::vector<varn::ResPair>& missing, Callback confirm, Callback cancel, bool exchange) override
    {
        return ask(onShowTipsTradeResModule, &Screens::showTipsTradeResModule, missing, confirm, cancel, exchange);
    }
    bool isModuleShown(int module) override { return ask(onIsModuleShown, &Screens::isModuleShown, module); }
    bool isModuleVisible(int module) override { return ask(onIsModuleVisible, &Screens::isModuleVisible, module); }
    void showModule(int module) override { return ask(onShowModule, &Screens::showModule, module); }
    void removeModule(int module) override { return ask(onRemoveModule, &Screens::removeModule, module); }
    void removeNormalModules() override { return ask(onRemoveNormalModules, &Screens::removeNormalModules); }
};

} // namespace test

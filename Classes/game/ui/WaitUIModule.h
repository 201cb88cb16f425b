// Lies over the screen while the server is awaited: unseen at first, dimmed with an animation when it takes
// long. It goes when the awaited event comes, after its callback, or when time is up, without it.
#pragma once

#include "game/config/ModuleId.h"
#include "game/ui/BaseUIModule.h"

#include <functional>

namespace varn {

class WaitUIModule : public BaseUIModule {
public:
    ENGINE_CREATE(WaitUIModule)
    WaitUIModule() : BaseUIModule(ModuleId::Wait) {}
    bool init() override;
    void show() override { onFadeInOver(); }
    void remove() override { onFadeOutOver(); }
    bool goBack() override { return true; }
    void handleResponder(int id, const EventArgs& args) override;

    void setParam(int id, std::function<void()> callback, float delay, float timeout);
    // Whatever comes, until the condition holds no more.
    void waitWhile(std::function<bool()> condition, float delay, float timeout);
    void showView();

private:
    std::function<void()> m_callback;
    engine::WeakPtr<engine::Action> m_countdown;
    int32_t m_awaited = 0;
    bool m_waiting = false;
};

} // namespace varn

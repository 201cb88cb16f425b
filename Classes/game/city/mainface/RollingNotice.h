// What the server tells everybody runs across the top of the screen, from right to left. The next text starts when those
// before it have made room. While there is none, it is hidden and costs nothing.
#pragma once

#include "engine/node/Layer.h"
#include "game/core/event/ProcessManager.h"
#include "game/core/event/ResponderManager.h"

#include <deque>

namespace varn {

class RollingNotice : public engine::Layer, public IProcess, public IResponder {
public:
    ENGINE_CREATE(RollingNotice)
    bool init() override;
    void listResponder() override;
    void handleResponder(int id, const EventArgs& args) override;
    void process(float dt) override;

    void addNotice(const std::string& text);
    void play();
    bool hasIdle() const { return !m_idle.empty(); }
    bool hasNotice() const { return !m_pending.empty(); }

private:
    using Slot = engine::RefPtr<engine::Node>;

    std::deque<std::string> m_pending;
    std::deque<Slot> m_idle;
    std::deque<Slot> m_rolling; // oldest first
    bool m_running = false;
};

} // namespace varn

// Moves a loading bar from one percentage to another, and calls back in the frame after it has arrived.
#pragma once

#include "engine/base/Easing.h"
#include "engine/widget/Controls.h"
#include "game/core/event/ProcessManager.h"

#include <functional>

namespace varn {

class ProgressBar : public IProcess {
public:
    explicit ProgressBar(engine::LoadingBar* bar) : m_bar(bar) {}
    void tweenFromTo(float from, float to, float seconds, engine::Ease curve);
    void addCallback(std::function<void()> callback) { m_arrived = std::move(callback); }
    void process(float dt) override;

private:
    engine::WeakPtr<engine::LoadingBar> m_bar;
    std::function<void()> m_arrived;
    engine::Ease m_curve = engine::Ease::Linear;
    float m_from = 0, m_to = 0;
    float m_seconds = 0, m_elapsed = 0;
    bool m_there = false;
};

} // namespace varn

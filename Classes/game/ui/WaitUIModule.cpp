/*
 * Covers the screen until an awaited event comes or the time runs out. setParam begins a wait: it
 * subscribes to the event, keeps the callback and starts one action sequence that dims the screen
 * after the delay and later removes the overlay. handleResponder ends the wait early and runs the
 * callback. waitWhile uses the same countdown with a condition in place of an event.
 */
#include "game/ui/WaitUIModule.h"

#include "engine/node/Actions.h"
#include "game/core/layer/ViewSizeManager.h"
#include "game/core/node/DisplayUtil.h"
#include "game/ui/ModuleFactory.h"

#include <algorithm>

namespace varn {

MODULE(WaitUIModule, ModuleId::Wait)

namespace {

constexpr const char* CSDWait = "csd/panel/wait_view.csb";
constexpr uint8_t kDim = 168;
constexpr float kAtOnce = 0.000001f;

} // namespace

// The background blocks touches from the start, while it is still transparent.
bool WaitUIModule::init()
{
    if (!GameLayer::init() || !loadLayout(CSDWait)) return false;
    ViewSizeManager::Instance()->onResizeWindow(this);
    if (engine::Node* background = getContentNode("bg")) {
        background->setVisible(true);
        background->setOpacity(0);
    }
    DisplayUtil::SetNodeVisible(m_pCSBNode, "loading_effect", false);
    return true;
}

void WaitUIModule::showView()
{
    if (engine::Node* background = getContentNode("bg")) {
        background->setVisible(true);
        background->setOpacity(kDim);
    }
    DisplayUtil::SetNodeVisible(m_pCSBNode, "loading_effect", true);
    DisplayUtil::PlayNodeAnimation(m_pCSBNode, "loading_effect", true);
}

void WaitUIModule::setParam(int id, std::function<void()> callback, float delay, float timeout)
{
    if (id > 0) {
        m_awaited = id;
        // Ids collect in m_ids without duplicates, while handleResponder answers only to the one
        // in m_awaited.
        if (std::find(m_ids.begin(), m_ids.end(), id) == m_ids.end()) m_ids.push_back(id);
        ResponderManager::add(this);
    }
    m_callback = std::move(callback);
    m_waiting = true;

    // What ends an earlier wait would end this one too soon.
    standWhile(nullptr);
    stopAction(m_countdown);
    std::vector<engine::Action*> steps;
    // The timeout counts from the end of the delay: with a delay of 2 and a timeout of 10, the
    // overlay is removed after 12.
    if (delay <= kAtOnce) {
        showView();
    } else {
        steps.push_back(engine::actions::delay(delay));
        steps.push_back(engine::actions::call([this] { showView(); }));
    }
    steps.push_back(engine::actions::delay(timeout));
    steps.push_back(engine::actions::call([this] { remove(); }));
    m_countdown = runAction(engine::actions::sequence(std::move(steps)));
}

void WaitUIModule::waitWhile(std::function<bool()> condition, float delay, float timeout)
{
    setParam(0, nullptr, delay, timeout);
    // Has to follow setParam, which clears the condition.
    standWhile(std::move(condition));
}

// The callback may begin the next wait; then the overlay stays.
void WaitUIModule::handleResponder(int id, const EventArgs&)
{
    if (id != m_awaited || hasLeft()) return;
    // The callback or remove() may release this overlay while the function still runs.
    const engine::RefPtr<engine::Object> held = this;
    // The state is cleared before the call, so that a setParam made inside the callback keeps its
    // new values and sets m_waiting again.
    const auto callback = std::exchange(m_callback, nullptr);
    m_awaited = 0;
    m_waiting = false;
    if (callback) callback();
    if (!m_waiting) remove();
}

} // namespace varn

#include "engine/base/Director.h"

#include "engine/audio/Audio.h"
#include "engine/base/Clock.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Layer.h"
#include "engine/platform/Window.h"
#include "engine/render/Renderer.h"
#include "engine/text/Font.h"
#include "engine/widget/EditBox.h"

#include <algorithm>
#include <mutex>

namespace engine {

namespace {

struct PostedFunctions {
    std::mutex mutex;
    std::vector<std::function<void()>> functions;
};

PostedFunctions& posted()
{
    static auto* queue = new PostedFunctions();
    return *queue;
}

// What nobody will run any more may hold whole screens.
void forgetPostedFunctions()
{
    std::vector<std::function<void()>> functions;
    const std::lock_guard lock(posted().mutex);
    functions.swap(posted().functions);
}

} // namespace

Director& Director::instance()
{
    // Never destroyed: whatever lives to the very end may hold nodes.
    static auto* director = new Director();
    return *director;
}

Director::Director() : m_scheduler(std::make_unique<Scheduler>()), m_renderer(std::make_unique<Renderer>()) {}
Director::~Director() = default;

void Director::setWindow(Window* window)
{
    m_ownedWindow.reset(window);
    m_window = window;
    m_renderer->setContext(window != nullptr);
}

Size Director::windowSize() const { return m_window ? m_window->designSize() : Size(); }

void Director::replaceScene(Scene* scene)
{
    if (m_scene) {
        m_nextScene = scene;
        return;
    }
    m_scene = scene;
    if (m_scene) m_scene->onEnter();
}

void Director::stopAnimation()
{
    m_animating = false;
    m_events.letGo();
}

void Director::startAnimation()
{
    m_animating = true;
    m_startedAt = now();
}

void Director::step(float dt)
{
    const float running = static_cast<float>(now() - m_startedAt) / 1000;
    advanceTime(dt);
    if (!m_animating) return;
    dt = std::min({std::max(0.0f, dt), std::max(running, m_interval), kLongestFrame});
    if (m_nextScene) {
        const RefPtr<Scene> old = std::exchange(m_scene, std::exchange(m_nextScene, nullptr));
        old->onExit();
        old->cleanUp();
        m_scene->onEnter();
    }
    m_scheduler->tick(dt);
    runPostedFunctions();
    audio::update();
    drawScene();
    drainAutoreleasePool();
}

void Director::drawScene()
{
    if (!m_scene) return;
    if (m_window && m_window->designSize().width > 0) Font::setResolution(m_window->viewport().width / m_window->designSize().width);
    const uint32_t flags = m_renderer->beginFrame();
    m_scene->visit(*m_renderer, AffineTransform(), flags);
    EditBox::drawInput(*m_renderer);
    m_renderer->endFrame();
    if (m_window && m_renderer->isDrawing()) m_window->present();
}

void Director::shutDown()
{
    m_nextScene = nullptr;
    if (const RefPtr<Scene> scene = std::exchange(m_scene, nullptr)) {
        scene->onExit();
        scene->cleanUp();
    }
    m_scheduler->clear();
    m_events.reset();
    forgetPostedFunctions();
    drainAutoreleasePool();
    m_animating = true;
    m_ending = false;
}

void postToMainThread(std::function<void()> function)
{
    const std::lock_guard lock(posted().mutex);
    posted().functions.push_back(std::move(function));
}

void postToMainThread(ScriptObject* target, std::function<void()> function) { postToMainThread(whileAlive(target, std::move(function))); }

void runPostedFunctions()
{
    std::vector<std::function<void()>> functions;
    {
        const std::lock_guard lock(posted().mutex);
        functions.swap(posted().functions);
    }
    for (const auto& function : functions) function();
}

} // namespace engine

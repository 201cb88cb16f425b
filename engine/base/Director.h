// The frame loop: one step handles input, runs actions, updates and timers, then what was posted from
// other threads, draws, and lets go of what was released.
#pragma once

#include "engine/base/Events.h"
#include "engine/base/Geometry.h"
#include "engine/base/Object.h"

#include <functional>
#include <memory>
#include <string>

namespace engine {

class Renderer;
class Scene;
class Scheduler;
class Window;

class Director {
public:
    static Director& instance();

    Window* window() const { return m_window; }
    void setWindow(Window* window);
    // In design points; follows the window's design resolution.
    Size windowSize() const;

    Scene* runningScene() const { return m_scene; }
    // Starts the scene when none runs yet; otherwise it takes over before the next frame is drawn.
    void replaceScene(Scene* scene);

    void setAnimationInterval(float seconds) { m_interval = seconds; }
    // No frames, and nothing stays pressed. What has passed until the start belongs to no frame, whichever the host adds it to.
    void stopAnimation();
    void startAnimation();
    bool isAnimating() const { return m_animating; }

    // The game ends after the current frame.
    void end() { m_ending = true; }
    bool isEnding() const { return m_ending; }

    // Nobody plays through a longer one: the device slept, or the host has miscounted.
    static constexpr float kLongestFrame = 2;
    void step(float dt);
    // Drops the scene and everything that still waits to be released. Another may begin then.
    void shutDown();

    EventDispatcher& events() { return m_events; }
    Scheduler& scheduler() { return *m_scheduler; }
    Renderer& renderer() { return *m_renderer; }

private:
    Director();
    ~Director();
    void drawScene();

    RefPtr<Scene> m_scene;
    RefPtr<Scene> m_nextScene;
    std::unique_ptr<Window> m_ownedWindow;
    Window* m_window = nullptr;
    EventDispatcher m_events;
    std::unique_ptr<Scheduler> m_scheduler;
    std::unique_ptr<Renderer> m_renderer;
    float m_interval = 1 / 60.0f;
    int64_t m_startedAt = 0; // in milliseconds of now(), which go on while the app is away
    bool m_animating = true;
    bool m_ending = false;
};

// Runs on the main thread, after the timers of the current or the next frame; callable from any thread.
void postToMainThread(std::function<void()> function);
// Dropped when the target has died by then. Main thread only: it takes a weak handle.
void postToMainThread(ScriptObject* target, std::function<void()> function);
void runPostedFunctions();

} // namespace engine

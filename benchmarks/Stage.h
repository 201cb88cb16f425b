// An off-screen window with an empty scene. Measured is the main thread's time up to the frame's first OpenGL call:
// behind it works a driver that in software would hide everything else.
#pragma once

#include "benchmarks/Bench.h"
#include "engine/base/Director.h"
#include "engine/node/Layer.h"
#include "engine/platform/Window.h"
#include "engine/render/Renderer.h"

#include <GLES2/gl2.h>

#include <cstdlib>

namespace bench {

class Stage {
public:
    static constexpr float kWidth = 960, kHeight = 640;

    Stage()
    {
        // The driver's own threads would push the measured one from core to core, into cold caches.
        setenv("LP_NUM_THREADS", "0", 1);
        engine::Window::setOffscreen(true);
        engine::Director& director = engine::Director::instance();
        director.setWindow(engine::Window::create("bench", {0, 0, kWidth, kHeight}).release());
        m_scene = engine::Scene::create();
        director.replaceScene(m_scene);
    }

    engine::Scene& scene() { return *m_scene; }

    // Seconds until OpenGL is called.
    double draw()
    {
        engine::Director& director = engine::Director::instance();
        engine::Renderer& renderer = director.renderer();
        const double start = cpuTime();
        const uint32_t flags = renderer.beginFrame();
        director.runningScene()->visit(renderer, {}, flags);
        const double seconds = cpuTime() - start;
        renderer.endFrame();
        director.window()->present();
        glFinish(); // nothing of it may fall into the next measure
        return seconds;
    }

private:
    engine::Scene* m_scene;
};

} // namespace bench

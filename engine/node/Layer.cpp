#include "engine/node/Layer.h"

#include "engine/base/Director.h"
#include "engine/render/Renderer.h"

namespace engine {

Layer::Layer() { setAnchor({0.5f, 0.5f}); }

bool Layer::init()
{
    setContentSize(Director::instance().windowSize());
    return true;
}

void Layer::setKeyboardEnabled(bool enabled)
{
    if (enabled == isKeyboardEnabled()) return;
    if (!enabled) {
        removeListener(m_keys);
        m_keys = nullptr;
        return;
    }
    m_keys = KeyListener::create();
    m_keys->pressed = [this](Key key, Event* event) { onKeyPressed(key, event); };
    m_keys->released = [this](Key key, Event* event) { onKeyReleased(key, event); };
    addListener(m_keys);
}

bool ColorLayer::init(const Color4B& color)
{
    return init(color, Director::instance().windowSize());
}

bool ColorLayer::init(const Color4B& color, const Size& size)
{
    setContentSize(size);
    setColor({color.r, color.g, color.b});
    setOpacity(color.a);
    return true;
}

void ColorLayer::draw(Renderer& renderer, const AffineTransform& transform, uint32_t)
{
    const Size& s = contentSize();
    const Vec2 corners[] = {{0, 0}, {s.width, 0}, {0, s.height}, {s.width, s.height}};
    Vertex quad[4];
    for (int i = 0; i < 4; ++i) {
        const Vec2 p = transform.apply(corners[i]);
        quad[i] = {p.x, p.y, Color4B(color(), displayedOpacity()), 0, 0};
    }
    renderer.drawQuad({nullptr, kBlendAlpha, programState()}, quad);
}

bool Scene::init()
{
    setContentSize(Director::instance().windowSize());
    setAnchor({0.5f, 0.5f});
    return true;
}

} // namespace engine

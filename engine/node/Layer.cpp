/*
 * Sets up the roots of screens: layers and scenes take the window's size, and a layer can pass key
 * events on to its own virtual methods. A colour layer keeps its fill in the node's colour and
 * opacity, so tints and fades work on it.
 */
#include "engine/node/Layer.h"

#include "engine/base/Director.h"
#include "engine/render/PlainQuad.h"

namespace engine {

Layer::Layer() { setAnchor({0.5f, 0.5f}); }

bool Layer::init()
{
    setContentSize(Director::instance().windowSize());
    return true;
}

void Layer::setKeyboardEnabled(bool enabled)
{
    // A second listener would replace the first in m_keys while the node still held both.
    if (enabled == isKeyboardEnabled()) return;
    if (!enabled) {
        removeListener(m_keys);
        m_keys = nullptr;
        return;
    }
    m_keys = KeyListener::create();
    // The bare this is enough, because a node takes off its listeners when it is destroyed.
    m_keys->pressed = [this](Key key, Event* event) { onKeyPressed(key, event); };
    m_keys->released = [this](Key key, Event* event) { onKeyReleased(key, event); };
    addListener(m_keys);
}

bool ColorLayer::init(const Color4B& color) { return init(color, Director::instance().windowSize()); }

bool ColorLayer::init(const Color4B& color, const Size& size)
{
    setContentSize(size);
    setColor({color.r, color.g, color.b});
    setOpacity(color.a);
    return true;
}

void ColorLayer::draw(Renderer& renderer, const AffineTransform& transform, uint32_t)
{
    drawPlainQuad(renderer, transform, contentSize(), Color4B(color(), displayedOpacity()), programState());
}

bool Scene::init()
{
    setContentSize(Director::instance().windowSize());
    setAnchor({0.5f, 0.5f});
    return true;
}

} // namespace engine

// Layers and scenes: roots of screens. A layer stands on its own lower-left corner, whatever its anchor.
#pragma once

#include "engine/base/Events.h"
#include "engine/node/Node.h"

namespace engine {

class Layer : public Node {
public:
    ENGINE_CREATE(Layer)
    Layer();
    // Gives the layer the window's size; a layer that was merely constructed works too.
    bool init() override;

    bool isKeyboardEnabled() const { return m_keys != nullptr; }
    void setKeyboardEnabled(bool enabled);
    virtual void onKeyPressed(Key, Event*) {}
    virtual void onKeyReleased(Key, Event*) {}

protected:
    Node* newInstance() const override { return new Layer(); }
    bool ignoresAnchor() const override { return true; }

private:
    RefPtr<KeyListener> m_keys;
};

// A layer filled with one colour.
class ColorLayer : public Layer {
public:
    ENGINE_CREATE(ColorLayer)
    using Layer::init;
    bool init(const Color4B& color);
    bool init(const Color4B& color, const Size& size);
    void draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags) override;

protected:
    Node* newInstance() const override { return new ColorLayer(); }
};

class Scene : public Node {
public:
    ENGINE_CREATE(Scene)
    bool init() override;

protected:
    bool ignoresAnchor() const override { return true; }
};

} // namespace engine

// A circular band with a picture that repeats along it: the range of a building.
#pragma once

#include "engine/node/Node.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"

#include <string>
#include <vector>

namespace varn {

class TexturedRing : public engine::Node {
public:
    ENGINE_CREATE(TexturedRing)
    // Null without a texture, without a radius, and with fewer than 4 segments.
    bool init(float radius, unsigned segments, engine::Texture* texture) { return initWithTexture(radius, segments, texture); }
    bool init(float radius, unsigned segments, const std::string& imageFile);
    bool initWithTexture(float radius, unsigned segments, engine::Texture* texture);
    // The radius is that of the band's middle. False, and no change, for a ring that can't be.
    bool buildGeometry(float radius, unsigned segments);

    virtual engine::Texture* getTexture() const { return m_texture; }
    virtual void setTexture(engine::Texture* texture);
    virtual const engine::BlendFunction& getBlendFunc() const { return m_blend; }
    virtual void setBlendFunc(const engine::BlendFunction& blend) { m_blend = blend; }
    // Of the picture's height, which is the width of the band.
    virtual float getStrokeScale() const { return m_strokeScale; }
    virtual void setStrokeScale(float scale);
    // Else the picture is stretched around the ring once.
    virtual bool getIsTextureRepeated() const { return m_repeated; }
    virtual void setIsTextureRepeated(bool repeated);

    const std::vector<engine::Vertex>& vertices() const { return m_vertices; }
    void draw(engine::Renderer& renderer, const engine::AffineTransform& transform, uint32_t flags) override;
    // Hands the band to the frame that is being drawn.
    void onDraw(const engine::AffineTransform& transform, uint32_t flags);

protected:
    engine::Node* newInstance() const override { return new TexturedRing(); }
    void copyFrom(const engine::Node& other) override;
    void onLookChanged() override { m_stale = true; }

private:
    engine::RefPtr<engine::Texture> m_texture;
    engine::BlendFunction m_blend;
    std::vector<engine::Vertex> m_vertices; // inner and outer edge in turn, in the node's own space
    std::vector<engine::Vertex> m_drawn;    // triangles on the screen
    float m_strokeScale = 1;
    float m_radius = 0;
    unsigned m_segments = 0;
    bool m_repeated = true;
    bool m_stale = true;
};

} // namespace varn

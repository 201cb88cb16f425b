// Whether a node shows a visible pixel at a point, so that a touch hits a picture only where it is drawn.
//
// The node is drawn alone, with the tested point on the one pixel of a small target, which is read back at once:
// outside the drawing of a frame only.
#pragma once

#include "engine/node/Node.h"

#include <cstdint>

namespace engine {
class RenderTarget;
}

class HitDetectHelper {
public:
    // The point is counted from the node's lower left corner, in its parent's units: the node's own scale
    // applies, its rotation and its parents do not. A colour without opacity is a hit too.
    static bool hitTest(engine::Node* node, const engine::Vec2& point);

    // Reads one pixel back when its turn to be drawn comes.
    class HitDetectHelperNode : public engine::Node {
    public:
        ENGINE_CREATE(HitDetectHelperNode)
        using Node::init;
        bool init(const engine::Vec2& pixelPoint);
        void reset();
        void draw(engine::Renderer& renderer, const engine::AffineTransform& transform, uint32_t flags) override;
        void readPixel();
        // Red, green, blue, opacity.
        uint8_t getPixelValue(int i) const { return m_pixel[i]; }
        bool getPixelRead() const { return m_read; }
        void setPixelRead(bool read) { m_read = read; }
        const engine::Vec2& getPixelPoint() const { return m_point; }
        void setPixelPoint(const engine::Vec2& point) { m_point = point; }

    private:
        engine::Vec2 m_point;
        uint8_t m_pixel[4] = {};
        bool m_read = false;
    };

private:
    // Made by the first test and kept.
    static engine::RenderTarget* _sharedRenderTexture;
    static HitDetectHelperNode* _helperNode;
};

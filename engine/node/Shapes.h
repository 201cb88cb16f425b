// Nodes that draw without a picture of their own, or change how others are drawn.
#pragma once

#include "engine/node/Sprite.h"

#include <span>

namespace engine {

// Lines, circles and areas; widths and positions in points. Edges fade over one pixel of the window, so that a line
// is equally bright wherever it lies, also one that is thinner than a pixel.
class DrawNode : public Node {
public:
    ENGINE_CREATE(DrawNode)
    void clear();
    void drawSegment(const Vec2& from, const Vec2& to, float width, const Color4F& color);
    void drawLine(const Vec2& from, const Vec2& to, const Color4F& color) { drawSegment(from, to, 1, color); }
    void drawCircle(const Vec2& center, float radius, int segments, const Color4F& color, float width = 1);
    // Only a convex one is filled right.
    void drawPolygon(const Vec2* points, int count, const Color4F& fill, float borderWidth, const Color4F& border);
    void drawRect(const Vec2& lowerLeft, const Vec2& upperRight, const Color4F& color);
    void drawSolidRect(const Vec2& lowerLeft, const Vec2& upperRight, const Color4F& color);
    void draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags) override;

protected:
    Node* newInstance() const override { return new DrawNode(); }
    void copyFrom(const Node& other) override;
    void onLookChanged() override { m_pixel = 0; }

private:
    struct Shape {
        enum class Kind { Line, Ring, Area };
        Kind kind;
        size_t first, count; // of the points
        float width;
        Color4F color;
    };
    void add(Shape::Kind kind, std::span<const Vec2> points, float width, const Color4F& color);

    std::vector<Shape> m_shapes;
    std::vector<Vec2> m_points;
    std::vector<Vertex> m_drawn;
    float m_pixel = 0; // how wide one was, in the node's points, when they were made; 0 = make them anew
};

// Shows its children only inside the stencil; a sprite counts with its whole rectangle. Clips nest.
class ClippingNode : public Node {
public:
    ENGINE_CREATE(ClippingNode)
    bool init(Node* stencil)
    {
        m_stencil = stencil;
        return true;
    }
    void onEnter() override;
    void onExit() override;
    void cleanUp() override;
    void visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags) override;

protected:
    Node* newInstance() const override { return new ClippingNode(); }
    void copyFrom(const Node& other) override;

private:
    RefPtr<Node> m_stencil;
};

// Uncovers a sprite clockwise from the top, in percent. The sprite gives the size, the colour and, about the middle,
// its scale; the opacity is the timer's.
class ProgressTimer : public Node {
public:
    ENGINE_CREATE(ProgressTimer)
    bool init(Sprite* sprite);
    Sprite* sprite() const { return m_sprite; }
    float percentage() const { return m_percentage; }
    void setPercentage(float percent);
    void draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags) override;

protected:
    Node* newInstance() const override { return new ProgressTimer(); }
    void copyFrom(const Node& other) override;

private:
    RefPtr<Sprite> m_sprite;
    float m_percentage = 0;
};

} // namespace engine

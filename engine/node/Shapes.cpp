#include "engine/node/Shapes.h"

#include <algorithm>
#include <cmath>

namespace engine {

// ---- DrawNode

void DrawNode::clear() { m_vertices.clear(); }

void DrawNode::triangle(const Vec2& a, const Vec2& b, const Vec2& c, const Color4F& color)
{
    const auto byte = [](float v) { return static_cast<uint8_t>(std::clamp(v, 0.0f, 1.0f) * 255 + 0.5f); };
    const Color4B tint(byte(color.r), byte(color.g), byte(color.b), byte(color.a));
    for (const Vec2& p : {a, b, c}) m_vertices.push_back({p.x, p.y, tint, 0, 0});
}

void DrawNode::drawSegment(const Vec2& from, const Vec2& to, float width, const Color4F& color)
{
    const Vec2 along = (to - from).normalized();
    const Vec2 side = Vec2(-along.y, along.x) * (width / 2);
    triangle(from + side, from - side, to + side, color);
    triangle(to + side, from - side, to - side, color);
}

void DrawNode::drawCircle(const Vec2& center, float radius, int segments, const Color4F& color, float width)
{
    const auto at = [&](int i) { return center + Vec2(radius, 0).rotated(2 * kPi * static_cast<float>(i) / static_cast<float>(segments)); };
    for (int i = 0; i < segments; ++i) drawSegment(at(i), at(i + 1), width, color);
}

void DrawNode::drawDot(const Vec2& center, float radius, const Color4F& color)
{
    constexpr int kSegments = 24;
    const auto at = [&](int i) { return center + Vec2(radius, 0).rotated(2 * kPi * static_cast<float>(i) / kSegments); };
    for (int i = 0; i < kSegments; ++i) triangle(center, at(i), at(i + 1), color);
}

void DrawNode::drawPolygon(const Vec2* points, int count, const Color4F& fill, float borderWidth, const Color4F& border)
{
    if (fill.a > 0)
        for (int i = 1; i + 1 < count; ++i) triangle(points[0], points[i], points[i + 1], fill);
    if (borderWidth <= 0) return;
    for (int i = 0; i < count; ++i) drawSegment(points[i], points[(i + 1) % count], borderWidth, border);
}

void DrawNode::drawRect(const Vec2& low, const Vec2& high, const Color4F& color)
{
    const Vec2 points[] = {low, {high.x, low.y}, high, {low.x, high.y}};
    drawPolygon(points, 4, {0, 0, 0, 0}, 1, color);
}

void DrawNode::drawSolidRect(const Vec2& low, const Vec2& high, const Color4F& color)
{
    const Vec2 points[] = {low, {high.x, low.y}, high, {low.x, high.y}};
    drawPolygon(points, 4, color, 0, color);
}

void DrawNode::draw(Renderer& renderer, const AffineTransform& transform, uint32_t)
{
    m_drawn = m_vertices;
    for (Vertex& v : m_drawn) {
        const Vec2 p = transform.apply(Vec2(v.x, v.y));
        v.x = p.x;
        v.y = p.y;
        v.color.a = static_cast<uint8_t>(v.color.a * displayedOpacity() / 255);
    }
    renderer.drawTriangles({nullptr, kBlendAlpha, programState()}, m_drawn.data(), m_drawn.size());
}

// ---- ClippingNode

void ClippingNode::setStencil(Node* stencil)
{
    if (m_stencil && isOnStage()) m_stencil->onExit();
    m_stencil = stencil;
    if (m_stencil && isOnStage()) m_stencil->onEnter();
}

void ClippingNode::onEnter()
{
    Node::onEnter();
    if (m_stencil) m_stencil->onEnter();
}

void ClippingNode::onExit()
{
    if (m_stencil) m_stencil->onExit();
    Node::onExit();
}

void ClippingNode::visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags)
{
    if (!isVisible()) return;
    if (!m_stencil) {
        Node::visit(renderer, parentTransform, parentFlags);
        return;
    }
    renderer.beginClip();
    const AffineTransform own = parentTransform * localTransform();
    if (dynamic_cast<Sprite*>(m_stencil.get())) {
        const AffineTransform t = own * m_stencil->localTransform();
        const Size& s = m_stencil->contentSize();
        const Vec2 p[4] = {t.apply(Vec2(0, 0)), t.apply(Vec2(s.width, 0)), t.apply(Vec2(0, s.height)), t.apply(Vec2(s.width, s.height))};
        const Color4B any;
        renderer.drawQuad({}, {{p[0].x, p[0].y, any, 0, 0}, {p[1].x, p[1].y, any, 0, 0}, {p[2].x, p[2].y, any, 0, 0}, {p[3].x, p[3].y, any, 0, 0}});
    } else {
        m_stencil->visit(renderer, own, kTransformChanged);
    }
    renderer.clipContent();
    Node::visit(renderer, parentTransform, parentFlags);
    renderer.endClip();
}

// ---- ProgressTimer

bool ProgressTimer::init(Sprite* sprite)
{
    if (!sprite) return false;
    m_sprite = sprite;
    setAnchor({0.5f, 0.5f});
    setContentSize(sprite->contentSize());
    return true;
}

void ProgressTimer::setPercentage(float percent) { m_percentage = percent > 0 ? std::min(percent, 100.0f) : 0; }

// A fan from the middle to the border of the rectangle, with a corner wherever the border turns.
void ProgressTimer::draw(Renderer& renderer, const AffineTransform& transform, uint32_t)
{
    Texture* texture = m_sprite ? m_sprite->texture() : nullptr;
    if (!texture || m_percentage <= 0) return;
    const Size& size = contentSize();
    const Vec2 middle(0.5f, 0.5f);
    const auto border = [](float turn) {
        const float angle = turn * 2 * kPi;
        const Vec2 way(std::sin(angle), std::cos(angle));
        return Vec2(0.5f, 0.5f) + way * (0.5f / std::max(std::fabs(way.x), std::fabs(way.y)));
    };
    const Rect& rect = m_sprite->textureRect();
    const bool turned = m_sprite->isFrameRotated();
    const Color4B tint(m_sprite->color(), displayedOpacity());
    const auto vertex = [&](const Vec2& part) {
        const Vec2 p = transform.apply(Vec2((m_reversed ? 1 - part.x : part.x) * size.width, part.y * size.height));
        const float across = m_reversed ? 1 - part.x : part.x;
        const float down = 1 - part.y;
        const float u = turned ? rect.x + (1 - down) * rect.height : rect.x + across * rect.width;
        const float v = turned ? rect.y + across * rect.width : rect.y + down * rect.height;
        return Vertex{p.x, p.y, tint, u / static_cast<float>(texture->pixelWidth()), v / static_cast<float>(texture->pixelHeight())};
    };
    std::vector<Vertex> fan;
    const float end = m_percentage / 100;
    float from = 0;
    for (const float corner : {0.125f, 0.375f, 0.625f, 0.875f, 1.0f}) {
        const float to = std::min(corner, end);
        if (to > from) {
            fan.push_back(vertex(middle));
            fan.push_back(vertex(border(from)));
            fan.push_back(vertex(border(to)));
        }
        from = corner;
        if (corner >= end) break;
    }
    renderer.drawTriangles({texture, m_sprite->blend(), m_sprite->programState()}, fan.data(), fan.size());
}

} // namespace engine

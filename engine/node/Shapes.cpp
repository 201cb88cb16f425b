/*
 * Turns shapes into soft-edged triangles, clips children to a stencil and uncovers a sprite like a
 * clock hand. DrawNode collects shapes and their points; its draw makes vertices from them through
 * Path and keeps these until the pixel width, the transform or the look changes, which a stored
 * pixel width of 0 forces. ClippingNode draws its stencil first and its children after it, between
 * renderer calls that must keep their order. ProgressTimer cuts the sprite's rectangle with lines
 * through its middle and sends the pieces as textured triangles.
 */
#include "engine/node/Shapes.h"

#include "engine/base/Director.h"
#include "engine/platform/Window.h"
#include "engine/render/PlainQuad.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr float kLongestCorner = 4; // in widths: a sharper one is drawn thinner instead of longer

float cross(const Vec2& a, const Vec2& b) { return a.x * b.y - a.y * b.x; }
Vec2 leftOf(const Vec2& way) { return Vec2(-way.y, way.x).normalized(); }

std::vector<Vec2> circle(const Vec2& center, float radius, int segments)
{
    std::vector<Vec2> points;
    for (int i = 0; i < segments; ++i)
        points.push_back(center + Vec2(radius, 0).rotated(2 * kPi * static_cast<float>(i) / static_cast<float>(segments)));
    return points;
}

// Makes the triangles along one row of points. They lie between edges that run beside the row, each at its own
// distance and with its own share of the colour's opacity.
class Path {
public:
    struct Edge {
        float left, share;
    };

    Path(std::span<const Vec2> points, bool closed, const Color4F& color, const AffineTransform& transform, std::vector<Vertex>& triangles)
        : m_points(points), m_closed(closed), m_color(color), m_transform(transform), m_triangles(triangles)
    {}

    void stroke(float width, float pixel)
    {
        // Half of the fully opaque width. With width 3 and pixel 1 the core runs from -1 to 1 and
        // the fades end at -2 and 2, which together shine like a width of 3. With width 0.5 the
        // core is 0 and the fades peak at a share of 0.5.
        const float core = std::max(width - pixel, 0.0f) / 2;
        const float share = std::min(width / pixel, 1.0f);
        band({-core - pixel, 0}, {-core, share});
        if (core > 0) band({-core, share}, {core, share});
        band({core, share}, {core + pixel, 0});
    }

    void fill(float pixel)
    {
        float area = 0;
        // Twice the signed area, as a fan from the first point. Its sign tells on which side of
        // the edges the inside lies.
        for (size_t i = 2; i < m_points.size(); ++i) area += cross(m_points[i - 1] - m_points[0], m_points[i] - m_points[0]);
        if (area == 0) return;
        // Positive when the points run counterclockwise. The full part stops half a pixel inside
        // the outline and the fade ends half a pixel outside, so the shape keeps its apparent
        // size.
        const Edge inside{std::copysign(pixel / 2, area), 1};
        const Vertex first = vertex(0, inside);
        for (size_t i = 2; i < m_points.size(); ++i)
            m_triangles.insert(m_triangles.end(), {first, vertex(i - 1, inside), vertex(i, inside)});
        band(inside, {-inside.left, 0});
    }

private:
    // From a point to where the edges one point to the left of its two sides meet.
    Vec2 corner(size_t i) const
    {
        // Open rows have two points here, so an end needs just the normal of its one side. The
        // index wraps to stay in range.
        const size_t count = m_points.size();
        const Vec2 before = leftOf(m_points[i] - m_points[(i + count - 1) % count]);
        const Vec2 after = leftOf(m_points[(i + 1) % count] - m_points[i]);
        if (!m_closed) return i == 0 ? after : before;
        // The divisor below is the cosine of half the turn. At a right angle it is 0.71, so the
        // corner reaches 1.41 distances out and the sides keep their width. Held at a quarter, it
        // caps the reach at 4.
        const Vec2 middle = (before + after).normalized();
        return middle / std::max(middle.dot(after), 1 / kLongestCorner);
    }

    Vertex vertex(size_t i, const Edge& edge) const
    {
        // The test v > 0 also sends NaN to 0, which could not be converted to a byte.
        const auto byte = [](float v) { return static_cast<uint8_t>(v > 0 ? std::min(v, 1.0f) * 255 + 0.5f : 0); };
        const Vec2 p = m_transform.apply(m_points[i] + corner(i) * edge.left);
        return {p.x, p.y, {byte(m_color.r), byte(m_color.g), byte(m_color.b), byte(m_color.a * edge.share)}, 0, 0};
    }

    void band(const Edge& one, const Edge& other)
    {
        Vertex a = vertex(0, one), b = vertex(0, other);
        // A closed row takes one more step, back to point 0.
        for (size_t i = 1; i < m_points.size() + (m_closed ? 1 : 0); ++i) {
            const Vertex c = vertex(i % m_points.size(), one), d = vertex(i % m_points.size(), other);
            m_triangles.insert(m_triangles.end(), {a, b, c, c, b, d});
            a = c;
            b = d;
        }
    }

    std::span<const Vec2> m_points;
    bool m_closed;
    Color4F m_color;
    const AffineTransform& m_transform;
    std::vector<Vertex>& m_triangles;
};

// How many points of a node one pixel of the window is wide.
float pixelIn(const AffineTransform& t)
{
    const Window* window = Director::instance().window();
    const float pixelsPerPoint = window ? window->viewport().width / window->designSize().width : 1;
    // The root of the determinant is the mean scale. With 2 pixels per point and a node scaled by
    // 2, a pixel is 0.25 points wide. A transform squeezed to no area gives infinity, for which
    // draw makes no vertices.
    return 1 / (pixelsPerPoint * std::sqrt(std::fabs(t.a * t.d - t.b * t.c)));
}

// What lies of a convex polygon on the left of a line.
std::vector<Vec2> leftPart(const std::vector<Vec2>& polygon, const Vec2& through, const Vec2& way)
{
    std::vector<Vec2> part;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vec2& from = polygon[i];
        const Vec2& to = polygon[(i + 1) % polygon.size()];
        const float fromSide = cross(way, from - through), toSide = cross(way, to - through);
        if (fromSide >= 0) part.push_back(from);
        // The ends lie on different sides here, so the divisor is not 0. Values of 3 and -1 put
        // the cut three quarters of the way along.
        if ((fromSide >= 0) != (toSide >= 0)) part.push_back(from + (to - from) * (fromSide / (fromSide - toSide)));
    }
    return part;
}

} // namespace

// ---- DrawNode

void DrawNode::clear()
{
    m_shapes.clear();
    m_points.clear();
    m_pixel = 0;
}

void DrawNode::add(Shape::Kind kind, std::span<const Vec2> points, float width, const Color4F& color)
{
    // A side without a length has no direction.
    const size_t first = m_points.size();
    std::unique_copy(points.begin(), points.end(), std::back_inserter(m_points));
    // A closed shape drops an end that repeats its start, or its closing side would have no
    // length.
    if (kind != Shape::Kind::Line && m_points.size() > first && m_points.back() == m_points[first]) m_points.pop_back();
    const size_t count = m_points.size() - first;
    // The points of a refused shape are taken off again, so the array holds just those of stored
    // shapes. The negated tests refuse NaN too.
    if (count < 2 || !(color.a > 0) || !(width > 0)) return m_points.resize(first);
    // The sides of a two-point ring run back on each other and share no usable corner, so it
    // becomes an open line.
    m_shapes.push_back({count == 2 && kind == Shape::Kind::Ring ? Shape::Kind::Line : kind, first, count, width, color});
    m_pixel = 0;
}

void DrawNode::drawSegment(const Vec2& from, const Vec2& to, float width, const Color4F& color)
{
    const Vec2 points[] = {from, to};
    add(Shape::Kind::Line, points, width, color);
}

void DrawNode::drawCircle(const Vec2& center, float radius, int segments, const Color4F& color, float width)
{
    add(Shape::Kind::Ring, circle(center, radius, segments), width, color);
}

void DrawNode::drawPolygon(const Vec2* points, int count, const Color4F& fill, float borderWidth, const Color4F& border)
{
    const std::span corners(points, static_cast<size_t>(std::max(count, 0)));
    // The width of 1 serves to pass the test in add; fill ignores it. The border follows to lie on
    // top.
    add(Shape::Kind::Area, corners, 1, fill);
    add(Shape::Kind::Ring, corners, borderWidth, border);
}

void DrawNode::drawRect(const Vec2& low, const Vec2& high, const Color4F& color)
{
    const Vec2 points[] = {low, {high.x, low.y}, high, {low.x, high.y}};
    add(Shape::Kind::Ring, points, 1, color);
}

void DrawNode::drawSolidRect(const Vec2& low, const Vec2& high, const Color4F& color)
{
    const Vec2 points[] = {low, {high.x, low.y}, high, {low.x, high.y}};
    add(Shape::Kind::Area, points, 1, color);
}

void DrawNode::draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags)
{
    const float pixel = pixelIn(transform);
    // Vertices hold transformed positions, so a moved node needs new ones. A resized window can
    // change the pixel while the node stays where it is.
    if (pixel != m_pixel || (flags & kTransformChanged)) {
        m_pixel = pixel;
        m_drawn.clear();
        if (!std::isfinite(pixel)) return;
        for (const Shape& shape : m_shapes) {
            Color4F tint = shape.color;
            tint.a *= static_cast<float>(displayedOpacity()) / 255;
            Path path({m_points.data() + shape.first, shape.count}, shape.kind != Shape::Kind::Line, tint, transform, m_drawn);
            if (shape.kind == Shape::Kind::Area) path.fill(pixel);
            else path.stroke(shape.width, pixel);
        }
    }
    renderer.drawTriangles({nullptr, kBlendAlpha, programState()}, m_drawn.data(), m_drawn.size());
}

void DrawNode::copyFrom(const Node& other)
{
    const auto& from = static_cast<const DrawNode&>(other);
    // The vertices are left behind: the copy starts with a pixel of 0 and makes its own.
    m_shapes = from.m_shapes;
    m_points = from.m_points;
    Node::copyFrom(other);
}

// ---- ClippingNode

void ClippingNode::onEnter()
{
    Node::onEnter();
    // The stencil is held apart from the children and is told here; the check keeps it from
    // entering twice.
    if (m_stencil && isOnStage() && !m_stencil->isOnStage()) m_stencil->onEnter();
}

void ClippingNode::onExit()
{
    if (m_stencil && m_stencil->isOnStage()) m_stencil->onExit();
    Node::onExit();
}

void ClippingNode::cleanUp()
{
    if (m_stencil) m_stencil->cleanUp();
    Node::cleanUp();
}

void ClippingNode::visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags)
{
    if (!m_stencil || !isVisible()) return Node::visit(renderer, parentTransform, parentFlags);
    const AffineTransform own = parentTransform * localTransform();
    renderer.beginClip();
    // What is drawn before clipContent forms the clip. A sprite gives its bare rectangle, without
    // its children; another node is visited with the changed flag, so that a DrawNode, for
    // example, does not reuse vertices from an earlier transform.
    if (dynamic_cast<Sprite*>(m_stencil.get())) drawPlainQuad(renderer, own * m_stencil->localTransform(), m_stencil->contentSize());
    else m_stencil->visit(renderer, own, kTransformChanged);
    renderer.clipContent();
    Node::visit(renderer, parentTransform, parentFlags);
    renderer.endClip();
}

void ClippingNode::copyFrom(const Node& other)
{
    if (const Node* stencil = static_cast<const ClippingNode&>(other).m_stencil) m_stencil = stencil->clone();
    Node::copyFrom(other);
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

// Each half of the turn is convex: what two lines through the middle leave of the picture's rectangle.
void ProgressTimer::draw(Renderer& renderer, const AffineTransform& transform, uint32_t)
{
    if (!m_sprite || !m_sprite->texture()) return;
    const Material material =
        Material::of(m_sprite->texture(), m_sprite->blend(), programState() ? programState() : m_sprite->programState());
    const Color4B tint = material.tint(m_sprite->color(), displayedOpacity());
    const Vec2 middle(m_sprite->contentSize().width / 2, m_sprite->contentSize().height / 2);
    // Scales the picture about its middle and puts that on the middle of the timer. The sprite's
    // own position and rotation play no part.
    const AffineTransform place =
        transform * AffineTransform{m_sprite->scaleX(), 0, 0, m_sprite->scaleY(), contentSize().width / 2, contentSize().height / 2};
    const auto vertex = [&](const Vec2& point) {
        const Vec2 p = place.apply(point - middle), uv = m_sprite->texCoord(point);
        return Vertex{p.x, p.y, tint, uv.x, uv.y};
    };

    const Rect area = m_sprite->pictureArea();
    const std::vector<Vec2> picture{{area.x, area.y}, {area.maxX(), area.y}, {area.maxX(), area.maxY()}, {area.x, area.maxY()}};
    const Vec2 hand = Vec2(0, 1).rotated(-2 * kPi * m_percentage / 100);
    // The first half is the right one, the second the left. The hand points up at 0 percent and
    // right at 25. At 75 the right half stays whole and the hand cuts the left one; at 100 neither
    // is cut.
    for (int half = 0; half < 2 && m_percentage > static_cast<float>(50 * half); ++half) {
        std::vector<Vec2> part = leftPart(picture, middle, {0, half == 0 ? -1.0f : 1.0f});
        if (m_percentage < static_cast<float>(50 * (half + 1))) part = leftPart(part, middle, hand);
        for (size_t i = 2; i < part.size(); ++i) {
            const Vertex triangle[] = {vertex(part[0]), vertex(part[i - 1]), vertex(part[i])};
            renderer.drawTriangles(material, triangle, 3);
        }
    }
}

void ProgressTimer::copyFrom(const Node& other)
{
    const auto& from = static_cast<const ProgressTimer&>(other);
    if (from.m_sprite) m_sprite = static_cast<Sprite*>(from.m_sprite->clone());
    m_percentage = from.m_percentage;
    Node::copyFrom(other);
}

} // namespace engine

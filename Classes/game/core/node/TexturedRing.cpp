/*
 * Draws a ring as a strip of triangles between an inner and an outer circle. Texture, radius,
 * stroke scale and repetition all feed buildGeometry, which works out the points in the node's own
 * space and marks the drawn triangles as stale. draw then turns the points into coloured triangles
 * on the screen and keeps these until the transform, the look or the geometry changes. A setter
 * may be called before there is a radius: its value is kept, and the geometry follows with init.
 */
#include "game/core/node/TexturedRing.h"

#include "engine/base/Director.h"
#include "engine/script/Binder.h"

#include <cmath>
#include <numbers>

namespace engine {

template <>
struct ScriptType<BlendFunction>
    : ScriptRecord<BlendFunction, ScriptField<"src", &BlendFunction::source>, ScriptField<"dst", &BlendFunction::destination>> {};

} // namespace engine

namespace varn {

bool TexturedRing::init(float radius, unsigned segments, const std::string& imageFile)
{
    return initWithTexture(radius, segments, engine::TextureCache::instance().add(imageFile));
}

bool TexturedRing::initWithTexture(float radius, unsigned segments, engine::Texture* texture)
{
    if (!texture) return false;
    setAnchor({0.5f, 0.5f});
    // On a fresh ring this builds nothing yet, as the radius is still 0; the call at the end does.
    setTexture(texture);
    m_blend = texture->isPremultiplied() ? engine::kBlendPremultiplied : engine::kBlendAlpha;
    return buildGeometry(radius, segments);
}

void TexturedRing::setTexture(engine::Texture* texture)
{
    using Wrap = engine::TextureParameters::Wrap;
    m_texture = texture;
    // Along the ring the texture coordinate runs past 1 and has to wrap; across the band it stays
    // between 0 and 1.
    if (texture && m_repeated) texture->setParameters({engine::TextureParameters::Filter::Linear, Wrap::Repeat, Wrap::Clamp});
    buildGeometry(m_radius, m_segments);
}

void TexturedRing::setStrokeScale(float scale)
{
    if (std::exchange(m_strokeScale, scale) != scale) buildGeometry(m_radius, m_segments);
}

void TexturedRing::setIsTextureRepeated(bool repeated)
{
    // Goes through setTexture because the wrapping has to be set as well as the points rebuilt.
    if (std::exchange(m_repeated, repeated) != repeated) setTexture(m_texture);
}

// The first and the last pair of points are the same place, with the two ends of the picture.
bool TexturedRing::buildGeometry(float radius, unsigned segments)
{
    constexpr unsigned kMostSegments = 1 << 14;
    // Written as a negation so that a radius that is not a number fails too. Nothing has been
    // changed at this point, so the earlier ring stays.
    if (!(radius > 0) || segments < 4 || segments > kMostSegments || !m_texture) return false;
    constexpr float kTurn = 2 * std::numbers::pi_v<float>;
    const engine::Size picture = m_texture->contentSize() * m_strokeScale;
    // A picture of 64 by 20 at scale 1 on a radius of 100 gives a band from 90 to 110.
    const float inner = radius - picture.height / 2, outer = radius + picture.height / 2;
    // Rounded to whole pictures so that the ends meet without a seam: 628.3 / 64 is 9.8, which
    // makes 10. A ring shorter than half a picture would round to 0 and still gets one.
    const float repeats =
        m_repeated && picture.width > 0 ? std::max(1.0f, std::round(static_cast<float>(2 * std::numbers::pi * radius / picture.width))) : 1;
    m_vertices.resize(2 * (segments + 1));
    for (unsigned i = 0; i <= segments; ++i) {
        const float turn = static_cast<float>(i) / static_cast<float>(segments), angle = turn * kTurn;
        const float x = std::cos(angle), y = std::sin(angle);
        // The centre lies at (outer, outer), so the ring fills its content box from the lower left
        // corner. With the band from 90 to 110, the first pair is (200, 110) and (220, 110).
        m_vertices[2 * i] = {outer + x * inner, outer + y * inner, {255, 255, 255, 255}, turn * repeats, 0};
        m_vertices[2 * i + 1] = {outer + x * outer, outer + y * outer, {255, 255, 255, 255}, turn * repeats, 1};
    }
    setContentSize({2 * outer, 2 * outer});
    m_radius = radius;
    m_segments = segments;
    m_stale = true;
    return true;
}

void TexturedRing::draw(engine::Renderer& renderer, const engine::AffineTransform& transform, uint32_t flags)
{
    if (!m_texture || m_vertices.empty()) return;
    if (m_stale || (flags & kTransformChanged)) {
        m_stale = false;
        // A premultiplied texture needs its colour dimmed along with the opacity: at opacity 128
        // the light is 128 too, else it stays 255.
        const uint8_t alpha = displayedOpacity(), light = m_texture->isPremultiplied() ? alpha : 255;
        std::vector<engine::Vertex> strip = m_vertices;
        for (engine::Vertex& v : strip) {
            const engine::Vec2 place = transform.apply({v.x, v.y});
            v = {place.x, place.y, {light, light, light, alpha}, v.u, v.v};
        }
        m_drawn.clear();
        // Each point from the third on closes a triangle with the two before it: 4 segments have
        // 10 points and give 8 triangles, 24 vertices.
        for (size_t i = 2; i < strip.size(); ++i) m_drawn.insert(m_drawn.end(), {strip[i - 2], strip[i - 1], strip[i]});
    }
    renderer.drawTriangles({m_texture, m_blend, programState()}, m_drawn.data(), m_drawn.size());
}

void TexturedRing::onDraw(const engine::AffineTransform& transform, uint32_t flags)
{
    draw(engine::Director::instance().renderer(), transform, flags);
}

// The triangles on the screen are not copied: a new ring starts out stale and makes its own at its
// first draw.
void TexturedRing::copyFrom(const engine::Node& other)
{
    Node::copyFrom(other);
    const auto& from = static_cast<const TexturedRing&>(other);
    m_texture = from.m_texture;
    m_blend = from.m_blend;
    m_vertices = from.m_vertices;
    m_strokeScale = from.m_strokeScale;
    m_radius = from.m_radius;
    m_segments = from.m_segments;
    m_repeated = from.m_repeated;
}

static const auto ringBinding =
    engine::ScriptClass<TexturedRing>("varn", "varn.TexturedRing")
        .base<engine::Node>()
        .constructor<>()
        .fn<[](float radius, unsigned segments, engine::Texture* texture) { return TexturedRing::create(radius, segments, texture); },
            [](float radius, unsigned segments, const std::string& file) { return TexturedRing::create(radius, segments, file); }>("create")
        .fn<engine::overload<float, unsigned, const std::string&>(&TexturedRing::init)>("init")
        .fn<&TexturedRing::initWithTexture>("initWithTexture")
        .fn<&TexturedRing::buildGeometry>("buildGeometry")
        // Scripts have no transforms to give: it is drawn where it stands.
        .fn<[](TexturedRing& self, std::optional<engine::ScriptValue>, std::optional<uint32_t>) {
            // The flag forces new triangles, since those kept may come from another transform.
            self.onDraw(self.worldTransform(), engine::Node::kTransformChanged);
        }>("onDraw")
        .fn<&TexturedRing::getTexture>("getTexture")
        .fn<&TexturedRing::setTexture>("setTexture")
        .fn<&TexturedRing::getBlendFunc>("getBlendFunc")
        .fn<&TexturedRing::setBlendFunc>("setBlendFunc")
        .fn<&TexturedRing::getStrokeScale>("getStrokeScale")
        .fn<&TexturedRing::setStrokeScale>("setStrokeScale")
        .fn<&TexturedRing::getIsTextureRepeated>("getIsTextureRepeated")
        .fn<&TexturedRing::setIsTextureRepeated>("setIsTextureRepeated");

} // namespace varn

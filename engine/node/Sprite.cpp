#include "engine/node/Sprite.h"

#include "engine/render/Program.h"

#include <algorithm>

namespace engine {

Sprite::Sprite() { setAnchor({0.5f, 0.5f}); }

bool Sprite::init() { return true; }

bool Sprite::init(const std::string& path)
{
    Texture* texture = TextureCache::instance().add(path);
    return texture && init(texture);
}

bool Sprite::init(Texture* texture)
{
    return texture && init(texture, Rect({}, texture->contentSize()));
}

bool Sprite::init(Texture* texture, const Rect& rect)
{
    setTexture(texture);
    setTextureRect(rect);
    return true;
}

bool Sprite::init(SpriteFrame* frame)
{
    if (!frame) return false;
    setSpriteFrame(frame);
    return true;
}

Sprite* Sprite::createWithFrame(const std::string& frameName)
{
    if (SpriteFrame* frame = FrameCache::instance().get(frameName)) return create(frame);
    return create(frameName);
}

void Sprite::setTexture(Texture* texture)
{
    m_texture = texture;
    m_blend = texture && texture->isPremultiplied() ? kBlendPremultiplied : kBlendAlpha;
    m_quadDirty = true;
}

void Sprite::setTexture(const std::string& path)
{
    Texture* texture = TextureCache::instance().add(path);
    if (!texture) return;
    setTexture(texture);
    setTextureRect(Rect({}, texture->contentSize()));
}

void Sprite::setSpriteFrame(SpriteFrame* frame)
{
    if (!frame) return;
    const RefPtr<SpriteFrame> held = frame;
    if (m_texture != frame->texture()) setTexture(frame->texture());
    setTextureRect(frame->rect());
    m_frame = frame;
    m_rotated = frame->isRotated();
    m_trimOffset = frame->offset();
    m_originalSize = frame->originalSize();
    Node::setContentSize(m_originalSize);
}

void Sprite::setSpriteFrame(const std::string& frameName) { setSpriteFrame(FrameCache::instance().get(frameName)); }

void Sprite::setTextureRect(const Rect& rect)
{
    m_frame = nullptr;
    m_rect = rect;
    m_rotated = false;
    m_trimOffset = {};
    m_originalSize = rect.size();
    m_quadDirty = true;
    Node::setContentSize(rect.size());
}

void Sprite::shiftTexture(float u, float v)
{
    m_textureShift += Vec2(u, v);
    m_quadDirty = true;
}

void Sprite::setBlend(const BlendFunction& blend) { m_blend = blend; }
void Sprite::setFlippedX(bool flipped) { m_flipX = flipped; m_quadDirty = true; }
void Sprite::setFlippedY(bool flipped) { m_flipY = flipped; m_quadDirty = true; }

// The picture fills the size that it is given.
void Sprite::setContentSize(const Size& size)
{
    Node::setContentSize(size);
    m_quadDirty = true;
}

void Sprite::updateQuad(const AffineTransform& transform)
{
    const Size& size = contentSize();
    const float stretchX = m_originalSize.width > 0 ? size.width / m_originalSize.width : 1;
    const float stretchY = m_originalSize.height > 0 ? size.height / m_originalSize.height : 1;
    const float offsetX = m_flipX ? -m_trimOffset.x : m_trimOffset.x;
    const float offsetY = m_flipY ? -m_trimOffset.y : m_trimOffset.y;
    const float left = ((m_originalSize.width - m_rect.width) / 2 + offsetX) * stretchX;
    const float bottom = ((m_originalSize.height - m_rect.height) / 2 + offsetY) * stretchY;
    const float right = left + m_rect.width * stretchX;
    const float top = bottom + m_rect.height * stretchY;

    const float width = m_texture ? static_cast<float>(m_texture->pixelWidth()) : 1;
    const float height = m_texture ? static_cast<float>(m_texture->pixelHeight()) : 1;
    // Lower left, lower right, upper left, upper right; a turned frame lies clockwise in its sheet.
    float u0 = m_rect.x / width, v0 = m_rect.y / height;
    float u1 = (m_rect.x + (m_rotated ? m_rect.height : m_rect.width)) / width;
    float v1 = (m_rect.y + (m_rotated ? m_rect.width : m_rect.height)) / height;
    Vec2 uv[4] = {{u0, v1}, {u1, v1}, {u0, v0}, {u1, v0}};
    if (m_rotated) {
        const Vec2 turned[4] = {{u0, v0}, {u0, v1}, {u1, v0}, {u1, v1}};
        std::copy(turned, turned + 4, uv);
    }
    if (m_flipX) { std::swap(uv[0], uv[1]); std::swap(uv[2], uv[3]); }
    if (m_flipY) { std::swap(uv[0], uv[2]); std::swap(uv[1], uv[3]); }

    const Color4B tint(color(), displayedOpacity());
    const Vec2 corners[4] = {{left, bottom}, {right, bottom}, {left, top}, {right, top}};
    for (int i = 0; i < 4; ++i) {
        const Vec2 p = transform.apply(corners[i]);
        m_quad[i] = {p.x, p.y, tint, uv[i].x + m_textureShift.x, uv[i].y + m_textureShift.y};
    }
}

void Sprite::draw(Renderer& renderer, const AffineTransform& transform, uint32_t flags)
{
    if (!m_texture) return;
    if (m_quadDirty || (flags & kTransformChanged)) {
        updateQuad(transform);
        m_quadDirty = false;
    }
    renderer.drawQuad({m_texture, m_blend, programState()}, m_quad);
}

void Sprite::copyFrom(const Node& other)
{
    const auto& from = static_cast<const Sprite&>(other);
    m_texture = from.m_texture;
    m_frame = from.m_frame;
    m_rect = from.m_rect;
    m_trimOffset = from.m_trimOffset;
    m_originalSize = from.m_originalSize;
    m_textureShift = from.m_textureShift;
    m_blend = from.m_blend;
    m_rotated = from.m_rotated;
    m_flipX = from.m_flipX;
    m_flipY = from.m_flipY;
    Node::copyFrom(other);
    m_quadDirty = true;
}

// ---- NineSlice

NineSlice::NineSlice() : m_inner(Sprite::create())
{
    setAnchor({0.5f, 0.5f});
    setPassOpacityOn(true);
}

bool NineSlice::init() { return true; }

bool NineSlice::init(SpriteFrame* frame, const Rect& capInsets)
{
    m_insets = capInsets;
    setSpriteFrame(frame);
    return true;
}

bool NineSlice::init(const std::string& frameName, const Rect& capInsets)
{
    return init(FrameCache::instance().get(frameName), capInsets);
}

void NineSlice::setSpriteFrame(SpriteFrame* frame)
{
    if (!frame) {
        m_inner = Sprite::create();
        m_inner->setProgramState(programState());
        return;
    }
    m_inner->setSpriteFrame(frame);
    if (contentSize() == Size()) setContentSize(frame->originalSize());
}

void NineSlice::setProgramState(ProgramState* state)
{
    Node::setProgramState(state);
    m_inner->setProgramState(state);
}

// A trimmed frame covers only its part of the whole: `from` are places in the picture, `to` where they are shown.
static void trimStops(float (&from)[4], float (&to)[4], float low, float high)
{
    float shown[4];
    for (int i = 0; i < 4; ++i) {
        const float at = std::clamp(from[i], low, high);
        int part = 0;
        while (part < 2 && at > from[part + 1]) ++part;
        const float length = from[part + 1] - from[part];
        shown[i] = length > 0 ? to[part] + (to[part + 1] - to[part]) * (at - from[part]) / length : to[part];
    }
    for (int i = 0; i < 4; ++i) {
        from[i] = std::clamp(from[i], low, high);
        to[i] = shown[i];
    }
}

void NineSlice::visit(Renderer& renderer, const AffineTransform& parentTransform, uint32_t parentFlags)
{
    if (!isVisible()) return;
    const uint32_t flags = updateDrawTransform(parentTransform, parentFlags);
    SpriteFrame* frame = m_inner->spriteFrame();
    Texture* texture = m_inner->texture();
    if (frame && texture) {
        const Size whole = frame->originalSize();
        const Size& size = contentSize();
        Rect insets = m_insets;
        if (insets.width <= 0 || insets.height <= 0) insets = {whole.width / 3, whole.height / 3, whole.width / 3, whole.height / 3};
        if (!m_sliced) insets = {0, 0, whole.width, whole.height};
        // Borders shrink together when the whole is smaller than they are.
        const float borderX = whole.width - insets.width;
        const float borderY = whole.height - insets.height;
        const float fitX = borderX > size.width ? size.width / borderX : 1;
        const float fitY = borderY > size.height ? size.height / borderY : 1;
        float sx[4] = {0, insets.x, insets.x + insets.width, whole.width};
        float sy[4] = {0, insets.y, insets.y + insets.height, whole.height};        // from the top
        float dx[4] = {0, insets.x * fitX, size.width - (whole.width - insets.x - insets.width) * fitX, size.width};
        float dy[4] = {size.height, size.height - insets.y * fitY, (whole.height - insets.y - insets.height) * fitY, 0};
        const Vec2 trim((whole.width - frame->rect().width) / 2 + frame->offset().x, (whole.height - frame->rect().height) / 2 - frame->offset().y);
        trimStops(sx, dx, trim.x, trim.x + frame->rect().width);
        trimStops(sy, dy, trim.y, trim.y + frame->rect().height);
        const Color4B tint(m_inner->color() == Color3B() ? color() : m_inner->color(), displayedOpacity());
        const auto corner = [&](int i, int j) {
            const Vec2 p = drawTransform().apply(Vec2(dx[i], dy[j]));
            const float px = sx[i] - trim.x;
            const float py = sy[j] - trim.y;
            const float u = frame->isRotated() ? frame->rect().x + frame->rect().height - py : frame->rect().x + px;
            const float v = frame->isRotated() ? frame->rect().y + px : frame->rect().y + py;
            return Vertex{p.x, p.y, tint, u / static_cast<float>(texture->pixelWidth()), v / static_cast<float>(texture->pixelHeight())};
        };
        const Material material{texture, m_inner->blend(), m_inner->programState()};
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) {
                if (dx[i + 1] <= dx[i] || dy[j] <= dy[j + 1]) continue;
                renderer.drawQuad(material, {corner(i, j + 1), corner(i + 1, j + 1), corner(i, j), corner(i + 1, j)});
            }
    }
    for (Node* child : children()) child->visit(renderer, drawTransform(), flags);
}

void NineSlice::copyFrom(const Node& other)
{
    const auto& from = static_cast<const NineSlice&>(other);
    m_insets = from.m_insets;
    m_sliced = from.m_sliced;
    m_inner = static_cast<Sprite*>(from.m_inner->clone());
    Node::copyFrom(other);
}

} // namespace engine

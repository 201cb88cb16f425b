/*
 * Draws a frame of a texture as one quad, or as up to nine for a picture whose borders keep their
 * size. Setters of Sprite change the frame, shift, blend or flips and mark the look as dirty; draw
 * then works out the area and texture coordinates once and reuses them until the next change. The
 * geometry comes from pictureArea, which places a trimmed frame in the node's size, and texCoord,
 * which maps a point of the node into the sheet. NineSlice keeps an inner Sprite for its frame,
 * colour and blend and uses its mapping, but builds its own quads.
 */
#include "engine/node/Sprite.h"

#include "engine/render/Program.h"

#include <algorithm>
#include <cmath>

namespace engine {

Sprite::Sprite() { setAnchor({0.5f, 0.5f}); }

bool Sprite::init() { return true; }

bool Sprite::init(const std::string& path)
{
    Texture* texture = TextureCache::instance().add(path);
    return texture && init(texture);
}

bool Sprite::init(Texture* texture) { return texture && init(texture, Rect({}, texture->contentSize())); }

bool Sprite::init(Texture* texture, const Rect& rect)
{
    setSpriteFrame(SpriteFrame::create(texture, rect));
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
    // A cached frame goes first; without one the name is taken as a path.
    if (SpriteFrame* frame = FrameCache::instance().get(frameName)) return create(frame);
    return create(frameName);
}

void Sprite::show(SpriteFrame* frame)
{
    // Compared before the frame is replaced. The blend follows the texture's alpha, but a blend
    // set by hand survives a change of frame within the same sheet.
    if (frame && frame->texture() != texture())
        m_blend = frame->texture() && frame->texture()->isPremultiplied() ? kBlendPremultiplied : kBlendAlpha;
    m_frame = frame;
    m_lookDirty = true;
}

void Sprite::setTexture(Texture* texture)
{
    // Goes through show, so the node's size stays as it is. A later texture takes over the old
    // frame's rectangle, turn and trimming and must therefore be laid out like the one before.
    if (!texture) show(nullptr);
    else if (!m_frame) show(SpriteFrame::create(texture, Rect({}, texture->contentSize())));
    else show(SpriteFrame::create(texture, m_frame->rect(), m_frame->isRotated(), m_frame->offset(), m_frame->originalSize()));
}

void Sprite::setTexture(const std::string& path)
{
    if (Texture* texture = TextureCache::instance().add(path))
        setSpriteFrame(SpriteFrame::create(texture, Rect({}, texture->contentSize())));
}

void Sprite::setSpriteFrame(SpriteFrame* frame)
{
    // Showing the same frame again changes nothing, so a size set since then is kept.
    if (!frame || frame == m_frame) return;
    show(frame);
    Node::setContentSize(frame->originalSize());
}

void Sprite::setSpriteFrame(const std::string& frameName) { setSpriteFrame(FrameCache::instance().get(frameName)); }

// A frame that lies turned in its sheet stays so: callers cut a piece off it.
void Sprite::setTextureRect(const Rect& rect) { setTextureRect(rect, isFrameRotated(), rect.size()); }

void Sprite::setTextureRect(const Rect& rect, bool rotated, const Size& contentSize)
{
    show(SpriteFrame::create(texture(), rect, rotated, {}, contentSize));
    Node::setContentSize(contentSize);
}

void Sprite::shiftTexture(float u, float v)
{
    m_textureShift += Vec2(u, v);
    // Of a repeated texture only the fraction shows; a number that grows for hours would lose it.
    constexpr float kRound = 64;
    const TextureParameters parameters = texture() ? texture()->parameters() : TextureParameters();
    // Taking off whole repeats does not move the picture: 64.25 becomes 0.25. Without repetition
    // the shift must stay as it is.
    if (parameters.wrapX == TextureParameters::Wrap::Repeat) m_textureShift.x = std::fmod(m_textureShift.x, kRound);
    if (parameters.wrapY == TextureParameters::Wrap::Repeat) m_textureShift.y = std::fmod(m_textureShift.y, kRound);
    m_lookDirty = true;
}

void Sprite::setBlend(const BlendFunction& blend)
{
    m_blend = blend;
    m_lookDirty = true;
}
void Sprite::setFlippedX(bool flipped)
{
    m_flipX = flipped;
    m_lookDirty = true;
}
void Sprite::setFlippedY(bool flipped)
{
    m_flipY = flipped;
    m_lookDirty = true;
}

// The picture fills the size that it is given.
void Sprite::setContentSize(const Size& size)
{
    Node::setContentSize(size);
    m_lookDirty = true;
}

Rect Sprite::pictureArea() const
{
    const Size& size = contentSize();
    if (!m_frame) return Rect({}, size);
    const Size& whole = m_frame->originalSize();
    const Rect& part = m_frame->rect();
    const Vec2& offset = m_frame->offset();
    // A 100 by 100 picture trimmed to 40 by 60 with offset 10, 0 begins at 30 + 10 = 40. In a node
    // 200 wide that becomes 80, with a width of 80. Flipped, the offset changes sign and it begins
    // at 20, so at 40 in the node.
    const float stretchX = whole.width > 0 ? size.width / whole.width : 1;
    const float stretchY = whole.height > 0 ? size.height / whole.height : 1;
    const float left = (whole.width - part.width) / 2 + (m_flipX ? -offset.x : offset.x);
    const float bottom = (whole.height - part.height) / 2 + (m_flipY ? -offset.y : offset.y);
    return {left * stretchX, bottom * stretchY, part.width * stretchX, part.height * stretchY};
}

Vec2 Sprite::texCoord(const Vec2& point) const
{
    if (!texture()) return {};
    const Rect area = pictureArea();
    // The width and height are those of the upright picture. Turned, one of 30 by 50 at 10, 20
    // takes 50 by 30 of the sheet, and its upper left corner lies at 60, 20.
    const Rect& part = m_frame->rect();
    // A single row or column is sampled in its middle: stretched, its neighbours in the sheet would shine through.
    const auto along = [](float fraction, bool flipped, float length) {
        return length <= 1 ? length / 2 : (flipped ? 1 - fraction : fraction) * length;
    };
    const float right = along(area.width != 0 ? (point.x - area.x) / area.width : 0, m_flipX, part.width);
    const float down = along(area.height != 0 ? (area.maxY() - point.y) / area.height : 0, m_flipY, part.height);
    // Turned frames lie clockwise in their sheet.
    const Vec2 inSheet = m_frame->isRotated() ? Vec2(part.x + part.height - down, part.y + right) : Vec2(part.x + right, part.y + down);
    const Size sheet = texture()->contentSize();
    return {inSheet.x / sheet.width + m_textureShift.x, inSheet.y / sheet.height + m_textureShift.y};
}

void Sprite::updateLook()
{
    m_lookDirty = false;
    m_stamp = 0;
    m_area = pictureArea();
    // The mapping is linear, so one corner and the steps along two sides give all four corners.
    m_uv = texCoord(m_area.origin());
    m_uvRight = texCoord({m_area.maxX(), m_area.y}) - m_uv;
    m_uvUp = texCoord({m_area.x, m_area.maxY()}) - m_uv;
}

void Sprite::draw(Renderer& renderer, const AffineTransform& t, uint32_t flags)
{
    Texture* picture = texture();
    if (!picture) return;
    if (m_lookDirty) updateLook();
    if (flags & kTransformChanged) m_stamp = 0;
    const Material material = Material::of(picture, m_blend, programState());
    // The stamp was set to 0 above if the look or the transform changed. Without a pointer there
    // are no corners to fill in, and the rest is skipped.
    Vertex* corners = renderer.addQuad(material, m_stamp);
    if (!corners) return;
    const Color4B tint = material.tint(color(), displayedOpacity());
    const Vec2 low = t.apply(m_area.origin());
    // Sides are directions, so the transform's translation is left out; it is already in the low
    // corner.
    const Vec2 right(t.a * m_area.width, t.b * m_area.width);
    const Vec2 up(t.c * m_area.height, t.d * m_area.height);
    corners[0] = {low.x, low.y, tint, m_uv.x, m_uv.y};
    corners[1] = {low.x + right.x, low.y + right.y, tint, m_uv.x + m_uvRight.x, m_uv.y + m_uvRight.y};
    corners[2] = {low.x + up.x, low.y + up.y, tint, m_uv.x + m_uvUp.x, m_uv.y + m_uvUp.y};
    corners[3] = {low.x + right.x + up.x, low.y + right.y + up.y, tint, m_uv.x + m_uvRight.x + m_uvUp.x, m_uv.y + m_uvRight.y + m_uvUp.y};
}

void Sprite::copyFrom(const Node& other)
{
    const auto& from = static_cast<const Sprite&>(other);
    // Must come before the blend is copied, since show may choose one by the texture. It also
    // marks the look as dirty for the values that follow.
    show(from.m_frame);
    m_textureShift = from.m_textureShift;
    m_blend = from.m_blend;
    m_flipX = from.m_flipX;
    m_flipY = from.m_flipY;
    Node::copyFrom(other);
}

// ---- NineSlice

NineSlice::NineSlice() : m_inner(Sprite::create())
{
    setAnchor({0.5f, 0.5f});
    setPassOpacityOn(true);
}

void NineSlice::setSpriteFrame(SpriteFrame* frame)
{
    if (!frame) {
        m_inner->setTexture(nullptr);
        return;
    }
    m_inner->setSpriteFrame(frame);
    // The first picture gives the size if there is none yet; later ones are stretched to it.
    if (contentSize() == Size()) setContentSize(frame->originalSize());
}

void NineSlice::setProgramState(ProgramState* state)
{
    Node::setProgramState(state);
    m_inner->setProgramState(state);
}

namespace {

// Where the borders of one direction lie, in the picture and in what it is stretched to.
struct Cuts {
    float source[4], target[4];

    Cuts(float begin, float end, float whole, float stretched) : source{0, begin, end, whole}
    {
        // Borders shrink together when the whole is smaller than they are.
        const float borders = begin + whole - end;
        // Borders of 20 and 20 in a width of 30 shrink by 0.75 to 15 each, and the middle
        // vanishes.
        const float fit = borders > stretched ? stretched / borders : 1;
        const float targets[4] = {0, begin * fit, stretched - (whole - end) * fit, stretched};
        std::copy(targets, targets + 4, target);
    }

    // Nothing is drawn where a trimmed picture has no pixels.
    void trim(float low, float high)
    {
        // The old cuts are copied because each new one is interpolated between them. Sources 0,
        // 10, 20, 30 on targets 0, 10, 90, 100, trimmed to 5 and 15, become 5, 10, 15, 15 on 5,
        // 10, 50, 50. The last piece is then empty, and draw skips it.
        const Cuts all = *this;
        for (int i = 0; i < 4; ++i) {
            source[i] = std::clamp(all.source[i], low, high);
            int k = 0;
            while (k < 2 && source[i] > all.source[k + 1]) ++k;
            const float length = all.source[k + 1] - all.source[k];
            const float part = length > 0 ? (source[i] - all.source[k]) / length : 0;
            target[i] = all.target[k] + part * (all.target[k + 1] - all.target[k]);
        }
    }
};

} // namespace

void NineSlice::draw(Renderer& renderer, const AffineTransform& transform, uint32_t)
{
    Texture* texture = m_inner->texture();
    if (!texture) return;
    const Size& whole = m_inner->contentSize();
    Rect middle = m_insets;
    if (middle.width <= 0 || middle.height <= 0) middle = {whole.width / 3, whole.height / 3, whole.width / 3, whole.height / 3};
    // With the whole as the middle the borders are 0 wide, and one stretched quad remains.
    if (!m_sliced) middle = Rect({}, whole);
    const Rect area = m_inner->pictureArea();
    Cuts across(middle.x, middle.maxX(), whole.width, contentSize().width);
    // The insets count from the top, the node from the bottom. For a height of 30, a middle from 5
    // to 15 becomes 15 to 25.
    Cuts up(whole.height - middle.maxY(), whole.height - middle.y, whole.height, contentSize().height);
    across.trim(area.x, area.maxX());
    up.trim(area.y, area.maxY());

    const Material material = Material::of(texture, m_inner->blend(), m_inner->programState());
    const Color3B& own = color();
    const Color3B& inner = m_inner->color();
    const Color4B tint = material.tint({static_cast<uint8_t>(own.r * inner.r / 255), static_cast<uint8_t>(own.g * inner.g / 255),
                                        static_cast<uint8_t>(own.b * inner.b / 255)},
                                       displayedOpacity());
    Vertex corners[4][4];
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) {
            // The target places the corner, the source picks its texture coordinates; the
            // difference between them is the stretching.
            const Vec2 p = transform.apply(Vec2(across.target[i], up.target[j]));
            const Vec2 uv = m_inner->texCoord({across.source[i], up.source[j]});
            corners[i][j] = {p.x, p.y, tint, uv.x, uv.y};
        }
    // Pieces without width or height, from shrunken borders, trimming or an unsliced picture, are
    // left out.
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            if (across.target[i + 1] > across.target[i] && up.target[j + 1] > up.target[j])
                renderer.drawQuad(material, {corners[i][j], corners[i + 1][j], corners[i][j + 1], corners[i + 1][j + 1]});
}

} // namespace engine

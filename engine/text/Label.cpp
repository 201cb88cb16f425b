#include "engine/text/Label.h"

#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/text/Font.h"

#include <algorithm>

namespace engine {

Label::Label() { setAnchor({0.5f, 0.5f}); }

bool Label::init(const std::string& text, const std::string& fontName, float fontSize)
{
    m_fontName = fontName;
    m_fontSize = fontSize;
    setText(text);
    return true;
}

void Label::setText(const std::string& text)
{
    if (m_text == text && !m_lines.empty()) return;
    m_text = text;
    layOut();
}

void Label::setFontName(const std::string& name) { m_fontName = name; layOut(); }
void Label::setFontSize(float size) { m_fontSize = size; layOut(); }
void Label::setTextColor(const Color4B& color) { m_textColor = color; }
void Label::setDimensions(const Size& size) { m_dimensions = size; layOut(); }

void Label::setAlignment(TextAlign horizontal, VerticalAlign vertical)
{
    m_align = horizontal;
    m_verticalAlign = vertical;
}

void Label::enableOutline(const Color4B& color, int width)
{
    m_outlineColor = color;
    m_outline = std::clamp(width, 0, 32);
    layOut();
}

void Label::enableShadow(const Color4B& color, const Size& offset, int)
{
    m_shadow = true;
    m_shadowColor = color;
    m_shadowOffset = offset;
}

void Label::enableGlow(const Color4B& color)
{
    m_glow = true;
    m_glowColor = color;
}

void Label::disableEffects()
{
    m_outline = 0;
    m_shadow = m_glow = false;
    layOut();
}

int Label::lineCount() const { return static_cast<int>(m_lines.size()); }

// Breaks at spaces, inside a word only when it is wider than the box by itself.
void Label::layOut()
{
    Font& font = Font::get(m_fontName, m_fontSize);
    const float limit = m_dimensions.width;
    m_lines.clear();
    std::u32string line;
    float width = 0;
    size_t lastSpace = std::u32string::npos;
    const auto finish = [&](std::u32string_view text) {
        float w = 0;
        for (const char32_t c : text) w += font.advance(c);
        m_lines.push_back({encodeUtf8(text), w});
    };
    for (const char32_t c : decodeUtf8(m_text)) {
        if (c == U'\n') {
            finish(line);
            line.clear();
            width = 0;
            lastSpace = std::u32string::npos;
            continue;
        }
        const float advance = font.advance(c);
        if (limit > 0 && width + advance > limit && !line.empty() && c != U' ') {
            if (lastSpace != std::u32string::npos) {
                finish(std::u32string_view(line).substr(0, lastSpace));
                line.erase(0, lastSpace + 1);
            } else {
                finish(line);
                line.clear();
            }
            lastSpace = std::u32string::npos;
            width = 0;
            for (const char32_t kept : line) width += font.advance(kept);
        }
        if (c == U' ') lastSpace = line.size();
        line += c;
        width += advance;
    }
    finish(line);

    float widest = 0;
    for (const Line& l : m_lines) widest = std::max(widest, l.width);
    const float border = 2.0f * static_cast<float>(m_outline);
    const float height = font.lineHeight() * static_cast<float>(m_lines.size());
    setContentSize({m_dimensions.width > 0 ? m_dimensions.width : widest + border, m_dimensions.height > 0 ? m_dimensions.height : height + border});
}

void Label::draw(Renderer& renderer, const AffineTransform& transform, uint32_t)
{
    if (m_text.empty()) return;
    Font& font = Font::get(m_fontName, m_fontSize);
    const Size& size = contentSize();
    const auto border = static_cast<float>(m_outline);
    const float textHeight = font.lineHeight() * static_cast<float>(m_lines.size());
    const float spare = size.height - textHeight - 2 * border;
    const float top = size.height - border - (m_verticalAlign == VerticalAlign::Top ? 0 : m_verticalAlign == VerticalAlign::Center ? spare / 2 : spare);

    const auto pass = [&](const Color4B& tint, const Vec2& offset, int outline) {
        const Color4B shade(static_cast<uint8_t>(tint.r * color().r / 255), static_cast<uint8_t>(tint.g * color().g / 255),
                            static_cast<uint8_t>(tint.b * color().b / 255), static_cast<uint8_t>(tint.a * displayedOpacity() / 255));
        float baseline = top - font.ascent();
        for (const Line& line : m_lines) {
            const float free = size.width - line.width - 2 * border;
            float pen = border + (m_align == TextAlign::Left ? 0 : m_align == TextAlign::Center ? free / 2 : free);
            for (const char32_t c : decodeUtf8(line.text)) {
                const Glyph& glyph = font.glyph(c, outline);
                if (glyph.texture) {
                    const float x = pen + glyph.offset.x + offset.x;
                    const float y = baseline + glyph.offset.y + offset.y;
                    const auto page = glyph.texture->contentSize();
                    const float u0 = glyph.rect.x / page.width, v0 = glyph.rect.y / page.height;
                    const float u1 = glyph.rect.maxX() / page.width, v1 = glyph.rect.maxY() / page.height;
                    const Vec2 p[4] = {transform.apply(Vec2(x, y - glyph.rect.height)), transform.apply(Vec2(x + glyph.rect.width, y - glyph.rect.height)),
                                       transform.apply(Vec2(x, y)), transform.apply(Vec2(x + glyph.rect.width, y))};
                    renderer.drawQuad({glyph.texture, kBlendAlpha, programState()},
                                      {{p[0].x, p[0].y, shade, u0, v1}, {p[1].x, p[1].y, shade, u1, v1}, {p[2].x, p[2].y, shade, u0, v0}, {p[3].x, p[3].y, shade, u1, v0}});
                }
                pen += glyph.advance;
            }
            baseline -= font.lineHeight();
        }
    };
    if (m_glow) pass(m_glowColor, {}, std::max(2, m_outline + 2));
    if (m_shadow) pass(m_shadowColor, {m_shadowOffset.width, m_shadowOffset.height}, m_outline);
    if (m_outline > 0) pass(m_outlineColor, {}, m_outline);
    pass(m_textColor, {}, 0);
}

void Label::copyFrom(const Node& other)
{
    const auto& from = static_cast<const Label&>(other);
    m_kind = from.m_kind;
    m_text = from.m_text;
    m_fontName = from.m_fontName;
    m_fontSize = from.m_fontSize;
    m_textColor = from.m_textColor;
    m_dimensions = from.m_dimensions;
    m_align = from.m_align;
    m_verticalAlign = from.m_verticalAlign;
    m_outline = from.m_outline;
    m_outlineColor = from.m_outlineColor;
    m_shadow = from.m_shadow;
    m_shadowColor = from.m_shadowColor;
    m_shadowOffset = from.m_shadowOffset;
    m_glow = from.m_glow;
    m_glowColor = from.m_glowColor;
    m_lines = from.m_lines;
    Node::copyFrom(other);
}

} // namespace engine

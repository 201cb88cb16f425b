/*
 * Breaks a text into lines, places them in a box and draws their letters as textured quads.
 * Setters note what they have made stale: the layout, or just the pictures. The layout is made by
 * measure() and has to be current before lines or font are read, which is why methods ask for
 * contentSize() first. Drawing then gathers quads in the label's own space, keeps them between
 * frames, and gathers again when the look, the font's generation or the visible part of a long
 * text has changed.
 */
#include "engine/text/Label.h"

#include "engine/base/Director.h"
#include "engine/render/Texture.h"
#include "engine/text/Font.h"
#include "engine/text/ReadingOrder.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

namespace {

// In points, added to the outline's width, so that the glow shows beyond it.
constexpr int kGlowWidth = 2;
constexpr int kGlowBlur = 6;

} // namespace

Label::Label() { setAnchor({0.5f, 0.5f}); }
Label::~Label() = default;

bool Label::init(const std::string& text, const std::string& fontName, float fontSize)
{
    m_fontName = fontName;
    m_fontSize = fontSize;
    setText(text);
    return true;
}

void Label::changed()
{
    // A changed text may fit at full size again, so shrinking starts over. The font is dropped
    // just when it was a smaller one; otherwise it still suits.
    if (std::exchange(m_tenths, kFullSize) != kFullSize) m_font = nullptr;
    m_picturesStale = true;
    markSizeStale();
}

void Label::setText(const std::string& text)
{
    if (m_text == text) return;
    m_text = text;
    changed();
}

void Label::setFontName(const std::string& name)
{
    if (m_fontName == name) return;
    m_fontName = name;
    m_font = nullptr;
    changed();
}

void Label::setFontSize(float size)
{
    if (m_fontSize == size) return;
    m_fontSize = size;
    m_font = nullptr;
    changed();
}

void Label::setTextColor(const Color4B& color)
{
    // Colours are written into the corners of the pictures, so these are stale while the layout is
    // not.
    m_textColor = color;
    m_picturesStale = true;
}

void Label::setDimensions(const Size& size)
{
    m_dimensions = size;
    changed();
}

void Label::setAlignment(TextAlign horizontal, VerticalAlign vertical)
{
    m_align = horizontal;
    m_verticalAlign = vertical;
    // Alignment moves lines within the box without changing their breaks, so no new measuring is
    // needed.
    m_picturesStale = true;
}

void Label::setShrinks(bool shrinks)
{
    m_shrinks = shrinks;
    changed();
}

float Label::letterSize() const
{
    // Shrinking happens while measuring, so m_tenths is not settled before this. With 7 tenths, a
    // font size of 20 answers 14.
    contentSize();
    return m_fontSize * static_cast<float>(m_tenths) / kFullSize;
}

void Label::enableOutline(const Color4B& color, int width)
{
    m_outlineColor = color;
    // The limit also keeps outline and glow within the 8 bits that Font::glyph() has for them in
    // its key.
    m_outline = std::clamp(width, 0, 32);
    // The outline takes room on both sides and so changes size and line breaks. Shadow and glow
    // lie outside the measured size.
    changed();
}

void Label::enableShadow(const Color4B& color, const Size& offset, int blur)
{
    m_shadow = true;
    m_shadowColor = color;
    setShadowOffset(offset);
    setShadowBlur(blur);
}

void Label::setShadowOffset(const Size& offset)
{
    m_shadowOffset = offset;
    m_picturesStale = true;
}
void Label::setShadowBlur(int blur)
{
    m_shadowBlur = std::clamp(blur, 0, 32);
    m_picturesStale = true;
}

void Label::enableGlow(const Color4B& color)
{
    m_glow = true;
    m_glowColor = color;
    m_picturesStale = true;
}

void Label::disableEffects()
{
    m_outline = 0;
    m_shadow = m_glow = false;
    changed();
}

int Label::lineCount() const
{
    contentSize();
    return static_cast<int>(m_lines.size());
}

// Breaks at spaces, inside a word only when it is wider than the box by itself.
void Label::measure()
{
    if (!m_font) m_font = &Font::get(m_fontName, m_fontSize * static_cast<float>(m_tenths) / kFullSize);
    m_characters = decodeUtf8(m_text);
    // Leaves one line end of a CR LF pair. Indices of characters count from here on without the
    // CR.
    std::erase(m_characters, U'\r');
    // Found for the whole text, since directions depend on more than one line; the lines are
    // arranged once their ends are known.
    m_order = ReadingOrder::of(m_characters);
    m_lines.clear();

    const float border = 2.0f * static_cast<float>(m_outline);
    // At least 1, so that an outline wider than the box leaves a limit that still works. Without a
    // fixed width nothing wraps.
    const float limit = m_dimensions.width > 0 ? std::max(m_dimensions.width - border, 1.0f) : INFINITY;
    size_t begin = 0;
    size_t mayBreak = 0;    // where the next line would begin; 0 = nowhere yet
    float width = 0;        // of the line so far
    float widthAtBreak = 0; // of its part before the last possible break, without trailing spaces
    float widthOfText = 0;  // without trailing spaces
    const auto endLine = [&](size_t end, size_t next, float w) {
        m_lines.push_back({begin, end, w});
        begin = next;
        // 0 can stand for nowhere because a break needs i > begin, and so is at least 1.
        mayBreak = 0;
    };
    for (size_t i = 0; i < m_characters.size(); ++i) {
        const char32_t c = m_characters[i];
        if (c == U'\n') {
            // The line end itself belongs to no line: one line stops before it and the next begins
            // behind it.
            endLine(i, i + 1, widthOfText);
            width = widthOfText = 0;
            continue;
        }
        const float advance = m_font->advance(c);
        if (i > begin && c != U' ' && (m_characters[i - 1] == U' ' || breaksBefore(c))) {
            mayBreak = i;
            widthAtBreak = widthOfText;
        }
        // Spaces do not wrap but hang over the edge. i > begin leaves each line at least one
        // character, so even a box narrower than a letter comes to an end.
        if (width + advance > limit && i > begin && c != U' ') {
            const size_t next = mayBreak ? mayBreak : i;
            const float cut = mayBreak ? widthAtBreak : widthOfText;
            // Take "ab cd" with 10 points a character and a limit of 40. The d would make 50, so
            // the line ends at the break before c with width 20, its space not counted. The c is
            // carried over, and the next line becomes 20 wide as well.
            endLine(next, next, cut);
            width = 0;
            // The part of the word that was already passed moves to the new line, so its width is
            // added up again.
            for (size_t k = next; k < i; ++k) width += m_font->advance(m_characters[k]);
        }
        width += advance;
        // In a label that grows with its text, spaces at the end count, so they widen it.
        if (c != U' ' || limit == INFINITY) widthOfText = width;
    }
    // Added even when empty, so there is at least one line, which characterPosition() needs.
    m_lines.push_back({begin, m_characters.size(), widthOfText});

    float widest = 0;
    for (const Line& line : m_lines) {
        widest = std::max(widest, line.width);
        if (m_order) m_order->arrange(line.begin, line.end);
    }
    const float height = m_font->lineHeight() * static_cast<float>(m_lines.size());
    // Width is dealt with by wrapping, so height alone decides. Each round takes one tenth off and
    // breaks the lines anew, at most five times, from 10 down to 5.
    if (m_shrinks && m_dimensions.height > 0 && height + border > m_dimensions.height && m_tenths > kSmallest) {
        --m_tenths;
        m_font = nullptr;
        return measure();
    }
    // The label's own setContentSize() would take the result for fixed dimensions and make the
    // size stale again, hence the call to the base class.
    Node::setContentSize(
        {m_dimensions.width > 0 ? m_dimensions.width : widest + border, m_dimensions.height > 0 ? m_dimensions.height : height + border});
}

// The pen's place on the baseline.
Vec2 Label::lineStart(size_t line) const
{
    const Size& size = contentSize();
    const auto border = static_cast<float>(m_outline);
    // May be negative when the text is larger than its box; centred text then sticks out equally
    // on both sides.
    const float freeX = size.width - m_lines[line].width - 2 * border;
    const float freeY = size.height - m_font->lineHeight() * static_cast<float>(m_lines.size()) - 2 * border;
    const float left = m_align == TextAlign::Left ? 0 : m_align == TextAlign::Center ? freeX / 2 : freeX;
    const float above = m_verticalAlign == VerticalAlign::Top ? 0 : m_verticalAlign == VerticalAlign::Center ? freeY / 2 : freeY;
    // y grows upwards. In a box 60 high with lines of 24, an ascent of 18, top alignment and no
    // outline, the baselines lie at 42 and 18.
    return {border + left, size.height - border - above - m_font->ascent() - m_font->lineHeight() * static_cast<float>(line)};
}

// Places are counted from the left, line after line.
size_t Label::characterAt(size_t place) const { return m_order ? m_order->characterAt(place) : place; }

Vec2 Label::characterPosition(size_t index) const
{
    contentSize();
    index = std::min(index, m_characters.size());
    size_t line = m_lines.size() - 1;
    while (line > 0 && m_lines[line].begin > index) --line;
    Vec2 at = lineStart(line);
    // From the baseline down to the foot of the line: 18 - 24 moves it down by 6.
    at.y += m_font->ascent() - m_font->lineHeight();
    // The end of the line is behind its last character.
    const auto [begin, end, width] = m_lines[line];
    // True for an index on the line end or the end of the text. An empty line has no character to
    // stand behind, so its start is the answer.
    const bool behind = index >= end && end > begin;
    const size_t neighbour = behind ? end - 1 : index;
    for (size_t place = begin; place < end; ++place) {
        const size_t i = characterAt(place);
        const float advance = m_font->advance(m_characters[i]);
        if (i == neighbour) {
            // A character read to the right begins at its left edge and ends at its right one; for
            // one read to the left it is the other way round. The advance is added when exactly
            // one of the two conditions holds.
            if (behind != (m_order && m_order->runsLeft(i))) at.x += advance;
            break;
        }
        at.x += advance;
    }
    return at;
}

// Of the letters in the window and some lines round it: a long text may have more different ones than there is room for.
void Label::collectPictures(const Rect& window)
{
    const float margin = 4 * m_font->lineHeight();
    m_reach = {window.x - margin, window.y - margin, window.width + 2 * margin, window.height + 2 * margin};
    m_isCut = false;
    m_pictures.clear();
    m_picturesStale = false;
    // Noted before the first glyph is asked for. Should glyph() clear the cache halfway, the
    // generations differ and the next draw gathers again.
    m_picturesOf = Font::generation();
    const float pixel = 1 / Font::resolution();
    const auto shadeOf = [&](const Color4B& tint) {
        // Tint and node colour are multiplied: 200 with 128 gives 100. Being fixed in the corners,
        // they need new pictures when the node's look changes.
        return Color4B(static_cast<uint8_t>(tint.r * color().r / 255), static_cast<uint8_t>(tint.g * color().g / 255),
                       static_cast<uint8_t>(tint.b * color().b / 255), static_cast<uint8_t>(tint.a * displayedOpacity() / 255));
    };
    const auto pass = [&](const Color4B& tint, const Vec2& offset, const GlyphStyle& style, bool coloured = false) {
        // Pictures with colours of their own are not tinted by the text colour; they take over
        // just its opacity.
        const Color4B plain = shadeOf(tint), own = shadeOf({255, 255, 255, tint.a});
        for (size_t n = 0; n < m_lines.size(); ++n) {
            Vec2 pen = lineStart(n);
            // Whole pixels keep the strokes sharp.
            pen.y = std::round(pen.y / pixel) * pixel;
            for (size_t place = m_lines[n].begin; place < m_lines[n].end; ++place) {
                const char32_t character = m_characters[characterAt(place)];
                const float advance = m_font->advance(character);
                // A letter outside is left out, but the pen still moves on, or the ones after it
                // would be misplaced.
                if (!m_reach.contains(pen)) {
                    m_isCut = true;
                    pen.x += advance;
                    continue;
                }
                const Glyph& glyph = m_font->glyph(character, style);
                // Coloured pictures appear in the last pass alone. A shadow without blur or
                // outline asks for the plain style and would otherwise draw them twice.
                if (glyph.texture && (coloured || !glyph.coloured)) {
                    const Color4B& shade = glyph.coloured ? own : plain;
                    // Rounds the letter's place and not the pen, so the rounding errors do not add
                    // up along the line.
                    const float x = std::round(pen.x / pixel) * pixel + glyph.box.x + offset.x;
                    const float y = pen.y + glyph.box.y + offset.y;
                    const float right = x + glyph.box.width, top = y + glyph.box.height;
                    const Rect& uv = glyph.uv;
                    // Corners go from lower left over lower right and upper left to upper right.
                    // Texture rows run downwards, so the lower corners take maxY.
                    m_pictures.push_back({glyph.texture,
                                          {{x, y, shade, uv.x, uv.maxY()},
                                           {right, y, shade, uv.maxX(), uv.maxY()},
                                           {x, top, shade, uv.x, uv.y},
                                           {right, top, shade, uv.maxX(), uv.y}}});
                }
                pen.x += advance;
            }
        }
    };
    // Later passes cover earlier ones, so the order runs from the glow at the back to the text in
    // front.
    if (m_glow) pass(m_glowColor, {}, {m_outline + kGlowWidth, kGlowBlur});
    if (m_shadow) pass(m_shadowColor, {m_shadowOffset.width, m_shadowOffset.height}, {m_outline, m_shadowBlur});
    if (m_outline > 0) pass(m_outlineColor, {}, {m_outline, 0});
    pass(m_textColor, {}, {}, true);
}

void Label::draw(Renderer& renderer, const AffineTransform& transform, uint32_t)
{
    if (m_text.empty()) return;
    contentSize();
    const bool isStale = m_picturesStale || m_picturesOf != Font::generation();
    // When no letter was left out, the pictures hold for any place of the label, and the window
    // need not be looked at.
    if (isStale || m_isCut) {
        // The window is brought into the label's space, where m_reach and the pictures are.
        const Rect window = transform.inverted().apply(Rect({}, Director::instance().windowSize()));
        if (isStale || !m_reach.contains(window.origin()) || !m_reach.contains({window.maxX(), window.maxY()})) collectPictures(window);
    }
    AffineTransform place = transform;
    // Rounds to whole pixels unless the label is scaled or turned. At resolution 2, 10.3 becomes
    // 10.5.
    if (place.a == 1 && place.b == 0 && place.c == 0 && place.d == 1) {
        place.tx = std::round(place.tx * Font::resolution()) / Font::resolution();
        place.ty = std::round(place.ty * Font::resolution()) / Font::resolution();
    }
    for (const Picture& picture : m_pictures) {
        Vertex* corners = renderer.addQuad({picture.texture, kBlendAlpha, programState()});
        for (int i = 0; i < 4; ++i) {
            // The transform is applied to the renderer's copy, so the kept pictures can serve the
            // next frame, wherever the label is then.
            corners[i] = picture.corners[i];
            const Vec2 p = place.apply(Vec2(corners[i].x, corners[i].y));
            corners[i].x = p.x;
            corners[i].y = p.y;
        }
    }
}

void Label::copyFrom(const Node& other)
{
    const auto& from = static_cast<const Label&>(other);
    Node::copyFrom(other);
    m_kind = from.m_kind;
    m_text = from.m_text;
    m_fontName = from.m_fontName;
    m_fontSize = from.m_fontSize;
    // The pointer can be shared, as fonts live as long as the program.
    m_font = from.m_font;
    m_textColor = from.m_textColor;
    m_dimensions = from.m_dimensions;
    m_align = from.m_align;
    m_verticalAlign = from.m_verticalAlign;
    m_shrinks = from.m_shrinks;
    // Goes together with m_font, which was chosen for this size; changed() then resets both if the
    // label was shrunk.
    m_tenths = from.m_tenths;
    m_outline = from.m_outline;
    m_outlineColor = from.m_outlineColor;
    m_shadow = from.m_shadow;
    m_shadowColor = from.m_shadowColor;
    m_shadowOffset = from.m_shadowOffset;
    m_shadowBlur = from.m_shadowBlur;
    m_glow = from.m_glow;
    m_glowColor = from.m_glowColor;
    // Lines and pictures are not copied, so the copy has to make its own.
    changed();
}

} // namespace engine

// Glyphs and their measures. Measures need no drawing context; pictures are made when a glyph is first drawn.
#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

struct FT_FaceRec_;

namespace engine {

class Texture;

// Any byte prefix of UTF-8 is accepted: a cut character at the end is left out, and so are stray bytes.
std::u32string decodeUtf8(std::string_view text);
std::string encodeUtf8(std::u32string_view text);
size_t utf8Length(std::string_view text);
// How many of the first `most` characters can be kept without cutting an emoji of several parts. A letter stays without the
// marks that find no room: they are typed one by one.
size_t wholeSigns(std::u32string_view text, size_t most);
// Scripts without spaces may begin a new line with any character.
inline bool breaksBefore(char32_t c) { return (c >= 0x2e80 && c < 0xfb00) || (c >= 0xff00 && c < 0x1f000); }

// In points, round the glyph's own shape.
struct GlyphStyle {
    int outline = 0;
    int blur = 0;
};

struct Glyph {
    Texture* texture = nullptr; // null for characters without a picture
    Rect uv;                    // texture coordinates, from the picture's upper left
    Rect box;                   // points, from the pen on the baseline
    bool coloured = false;      // has colours of its own, and no outline or blur
};

// One face at one size. Fonts live as long as the program; only their pictures come and go.
// Characters that a font lacks are those of the default font, or else of one of the system's.
class Font {
public:
    static constexpr const char* kDefaultPath = "font/default.ttf";
    // A name that is no font file means the default font, and without that one texts are as wide as nothing.
    static Font& get(const std::string& name, float size);

    float advance(char32_t character);
    float width(std::string_view text);
    float lineHeight() const { return m_lineHeight; }
    float ascent() const { return m_ascent; }
    const Glyph& glyph(char32_t character, const GlyphStyle& style = {});

    // Pictures have this many pixels a point, so that texts stay sharp in large windows.
    static void setResolution(float pixelsPerPoint);
    static float resolution();
    // Changes whenever earlier pictures are no longer valid.
    static unsigned generation();
    // Lets go of all pictures; fonts and measures stay.
    static void clearCache();

private:
    Font(FT_FaceRec_* face, float size);
    static Font& of(FT_FaceRec_* face, float size);
    Font& fontWith(char32_t character);
    void draw(char32_t character, const GlyphStyle& style, Glyph& glyph);
    void drawColoured(char32_t character, Glyph& glyph);

    FT_FaceRec_* m_face; // null when even the default font is missing
    float m_size;
    float m_lineHeight;
    float m_ascent;
    std::unordered_map<char32_t, float> m_advances;
    std::unordered_map<uint64_t, Glyph> m_glyphs;
};

} // namespace engine

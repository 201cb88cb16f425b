// Glyphs and their measures. Works without a drawing context; pictures are made when a glyph is first drawn.
#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Object.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {

class Texture;

// Any byte prefix of UTF-8 is accepted: a cut character at the end is left out.
std::u32string decodeUtf8(std::string_view text);
std::string encodeUtf8(std::u32string_view text);
size_t utf8Length(std::string_view text);

struct Glyph {
    float advance = 0;
    Texture* texture = nullptr;      // null for characters without a picture
    Rect rect;                       // in the texture, pixels from the upper left
    Vec2 offset;                     // of the picture's upper left from the pen on the baseline
};

class Font {
public:
    // The font that text in no particular font uses: "font/default.ttf".
    static constexpr const char* kDefaultPath = "font/default.ttf";
    // Never null: a missing or broken font is replaced by the default one, and that by empty glyphs.
    static Font& get(const std::string& name, float size);
    static void clearCache();

    float advance(char32_t character);
    float width(std::string_view text);
    float lineHeight() const { return m_lineHeight; }
    float ascent() const { return m_ascent; }
    // With the picture, for outlines of the given width in points.
    const Glyph& glyph(char32_t character, int outline = 0);

    ~Font();

private:
    Font();
    struct Face;
    std::unique_ptr<Face> m_face;
    float m_lineHeight = 0;
    float m_ascent = 0;
    std::unordered_map<char32_t, float> m_advances;
    std::unordered_map<uint64_t, Glyph> m_glyphs;
};

} // namespace engine

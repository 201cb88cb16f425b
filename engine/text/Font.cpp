#include "engine/text/Font.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/render/Texture.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include <algorithm>
#include <cmath>
#include <map>

namespace engine {

// ---- UTF-8

std::u32string decodeUtf8(std::string_view text)
{
    std::u32string out;
    out.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        const auto lead = static_cast<unsigned char>(text[i]);
        const int length = lead < 0x80 ? 1 : lead >= 0xf0 ? 4 : lead >= 0xe0 ? 3 : lead >= 0xc0 ? 2 : 0;
        if (length == 0 || i + static_cast<size_t>(length) > text.size()) {
            ++i;
            continue;
        }
        char32_t character = length == 1 ? lead : lead & (0x7f >> length);
        bool whole = true;
        for (int k = 1; k < length; ++k) {
            const auto next = static_cast<unsigned char>(text[i + static_cast<size_t>(k)]);
            whole = whole && (next & 0xc0) == 0x80;
            character = (character << 6) | (next & 0x3f);
        }
        if (!whole) {
            ++i;
            continue;
        }
        out.push_back(character);
        i += static_cast<size_t>(length);
    }
    return out;
}

std::string encodeUtf8(std::u32string_view text)
{
    std::string out;
    for (const char32_t c : text) {
        if (c < 0x80) out += static_cast<char>(c);
        else if (c < 0x800) {
            out += static_cast<char>(0xc0 | (c >> 6));
            out += static_cast<char>(0x80 | (c & 0x3f));
        } else if (c < 0x10000) {
            out += static_cast<char>(0xe0 | (c >> 12));
            out += static_cast<char>(0x80 | ((c >> 6) & 0x3f));
            out += static_cast<char>(0x80 | (c & 0x3f));
        } else {
            out += static_cast<char>(0xf0 | (c >> 18));
            out += static_cast<char>(0x80 | ((c >> 12) & 0x3f));
            out += static_cast<char>(0x80 | ((c >> 6) & 0x3f));
            out += static_cast<char>(0x80 | (c & 0x3f));
        }
    }
    return out;
}

size_t utf8Length(std::string_view text) { return decodeUtf8(text).size(); }

struct Font::File {
    std::string bytes;
    FT_Face face = nullptr;
    ~File()
    {
        if (face) FT_Done_Face(face);
    }
};

namespace {

// ---- Glyph pictures lie in pages of one size, filled row by row.

constexpr int kPageSize = 1024;
constexpr size_t kMaxPages = 12;
constexpr float kMaxPicturePixels = 200; // a larger size is stretched from this one
constexpr float kMaxSize = 1000;

struct Page {
    RefPtr<Texture> texture;
    int x = 1, y = 1, rowHeight = 0;
};

struct Library {
    FT_Library handle = nullptr;
    std::map<std::pair<std::string, int>, std::unique_ptr<Font>> fonts; // by path and quarter points
    std::vector<Page> pages;
    float resolution = 1;
    unsigned generation = 1;
    Library() { FT_Init_FreeType(&handle); }
};

Library& library()
{
    static auto* instance = new Library();
    return *instance;
}

Texture* place(int width, int height, const std::vector<uint8_t>& rgba, Rect& uv)
{
    if (width + 2 > kPageSize || height + 2 > kPageSize) return nullptr;
    std::vector<Page>& pages = library().pages;
    if (!pages.empty() && pages.back().x + width + 1 > kPageSize) {
        pages.back().x = 1;
        pages.back().y += pages.back().rowHeight + 1;
        pages.back().rowHeight = 0;
    }
    if (pages.empty() || pages.back().y + height + 1 > kPageSize) {
        std::vector<uint8_t> empty(size_t(kPageSize) * kPageSize * 4, 255);
        for (size_t i = 3; i < empty.size(); i += 4) empty[i] = 0;
        Page page;
        page.texture = Texture::create(Image::fromPixels(kPageSize, kPageSize, std::move(empty)));
        pages.push_back(std::move(page));
    }
    Page& page = pages.back();
    page.texture->replacePixels(page.x, page.y, width, height, rgba.data());
    uv = Rect(static_cast<float>(page.x) / kPageSize, static_cast<float>(page.y) / kPageSize, static_cast<float>(width) / kPageSize,
              static_cast<float>(height) / kPageSize);
    page.x += width + 1;
    page.rowHeight = std::max(page.rowHeight, height);
    return page.texture;
}

// Two passes of averages over the neighbours, rows and columns, come close to a soft round edge.
void blur(std::vector<uint8_t>& alpha, int width, int height, int radius)
{
    std::vector<uint8_t> source;
    const auto pass = [&](int lines, int length, int lineStep, int step) {
        source = alpha;
        for (int line = 0; line < lines; ++line) {
            int sum = 0;
            const auto at = [&](int i) { return i < 0 || i >= length ? 0 : source[static_cast<size_t>(line * lineStep + i * step)]; };
            for (int i = -radius; i < radius; ++i) sum += at(i);
            for (int i = 0; i < length; ++i) {
                sum += at(i + radius);
                alpha[static_cast<size_t>(line * lineStep + i * step)] = static_cast<uint8_t>(sum / (2 * radius + 1));
                sum -= at(i - radius);
            }
        }
    };
    for (int i = 0; i < 2; ++i) {
        pass(height, width, width, 1);
        pass(width, height, 1, width);
    }
}

} // namespace

Font::Font(File* file, float size) : m_file(file), m_size(size), m_lineHeight(size * 1.2f), m_ascent(size)
{
    if (!file) return;
    const float unit = size / static_cast<float>(std::max<int>(file->face->units_per_EM, 1));
    if (file->face->height > 0) m_lineHeight = static_cast<float>(file->face->height) * unit;
    m_ascent = static_cast<float>(file->face->ascender) * unit;
}

Font::~Font() = default;

Font& Font::get(const std::string& name, float size)
{
    // Read once; a broken one is remembered as null.
    static auto* files = new std::map<std::string, std::unique_ptr<File>>();
    const auto open = [&](const std::string& path) -> File* {
        const auto [entry, fresh] = files->try_emplace(path);
        if (!fresh || path.empty()) return entry->second.get();
        auto file = std::make_unique<File>();
        file->bytes = files::read(path);
        const FT_Error error = FT_New_Memory_Face(library().handle, reinterpret_cast<const FT_Byte*>(file->bytes.data()),
                                                  static_cast<FT_Long>(file->bytes.size()), 0, &file->face);
        if (error == 0 && FT_IS_SCALABLE(file->face)) entry->second = std::move(file);
        else log("font %s cannot be used: %s", path, error ? "it is damaged or no font" : "it has no outlines");
        return entry->second.get();
    };

    Library& lib = library();
    const int quarters = static_cast<int>(std::lround(std::clamp(size, 1.0f, kMaxSize) * 4));
    std::string path = name.empty() ? std::string() : files::fullPath(name);
    if (path.empty() || files::isFolder(path) || !open(path)) path = files::fullPath(kDefaultPath);
    auto& font = lib.fonts[{path, quarters}];
    if (!font) font.reset(new Font(open(path), static_cast<float>(quarters) / 4));
    return *font;
}

void Font::setResolution(float pixelsPerPoint)
{
    // In steps, so that a window being resized does not draw all glyphs anew for each of its sizes.
    const float wanted = std::clamp(std::ceil(pixelsPerPoint * 4 - 0.01f) / 4, 1.0f, 4.0f);
    if (wanted == library().resolution || !std::isfinite(wanted)) return;
    library().resolution = wanted;
    clearCache();
}

float Font::resolution() { return library().resolution; }
unsigned Font::generation() { return library().generation; }

void Font::clearCache()
{
    Library& lib = library();
    for (auto& [key, font] : lib.fonts) font->m_glyphs.clear();
    // The frame that is being drawn may show them still.
    for (const Page& page : lib.pages) page.texture->keepForFrame();
    lib.pages.clear();
    ++lib.generation;
}

// This font, or the default one for characters that only that one has.
Font* Font::fontWith(char32_t character)
{
    if (!m_file || FT_Get_Char_Index(m_file->face, character) != 0) return this;
    Font& standard = get({}, m_size);
    return standard.m_file && FT_Get_Char_Index(standard.m_file->face, character) != 0 ? &standard : this;
}

float Font::advance(char32_t character)
{
    const auto known = m_advances.find(character);
    if (known != m_advances.end()) return known->second;
    float width = 0;
    Font* font = fontWith(character);
    if (character >= U' ' && font->m_file && FT_Load_Char(font->m_file->face, character, FT_LOAD_NO_SCALE) == 0) {
        const FT_Face face = font->m_file->face;
        width = static_cast<float>(face->glyph->advance.x) * m_size / static_cast<float>(std::max<int>(face->units_per_EM, 1));
    }
    m_advances.emplace(character, width);
    return width;
}

float Font::width(std::string_view text)
{
    float total = 0;
    for (const char32_t c : decodeUtf8(text)) total += advance(c);
    return total;
}

const Glyph& Font::glyph(char32_t character, const GlyphStyle& style)
{
    const uint64_t key = (static_cast<uint64_t>(style.outline & 0xff) << 48) | (static_cast<uint64_t>(style.blur & 0xff) << 32) | character;
    if (const auto known = m_glyphs.find(key); known != m_glyphs.end()) return known->second;
    if (library().pages.size() > kMaxPages) clearCache();
    Glyph& glyph = m_glyphs[key];
    if (Font* font = fontWith(character); character > U' ' && font->m_file) font->draw(character, style, glyph);
    return glyph;
}

void Font::draw(char32_t character, const GlyphStyle& style, Glyph& glyph)
{
    const float pixels = std::min(m_size * resolution(), kMaxPicturePixels);
    const float scale = pixels / m_size;
    const FT_Face face = m_file->face;
    FT_Glyph shape = nullptr;
    if (FT_Set_Char_Size(face, 0, static_cast<FT_F26Dot6>(std::lround(pixels * 64)), 72, 72) != 0) return;
    if (FT_Load_Char(face, character, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0 || FT_Get_Glyph(face->glyph, &shape) != 0) return;
    FT_Stroker stroker = nullptr;
    if (style.outline > 0 && FT_Stroker_New(library().handle, &stroker) == 0) {
        FT_Stroker_Set(stroker, std::lround(static_cast<float>(style.outline) * scale * 64), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&shape, stroker, 0, 1);
        FT_Stroker_Done(stroker);
    }
    // A damaged outline may be as large as it likes.
    FT_BBox box;
    FT_Glyph_Get_CBox(shape, FT_GLYPH_BBOX_PIXELS, &box);
    const bool fits = box.xMax - box.xMin < kPageSize && box.yMax - box.yMin < kPageSize;
    if (fits && FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, 1) == 0) {
        const auto* picture = reinterpret_cast<FT_BitmapGlyph>(shape);
        const FT_Bitmap& bitmap = picture->bitmap;
        const int soft = static_cast<int>(std::lround(static_cast<float>(style.blur) * scale / 2));
        const int margin = 2 * soft;
        const int width = static_cast<int>(bitmap.width) + 2 * margin;
        const int height = static_cast<int>(bitmap.rows) + 2 * margin;
        std::vector<uint8_t> alpha(static_cast<size_t>(width) * static_cast<size_t>(height));
        for (int y = 0; y < static_cast<int>(bitmap.rows); ++y)
            std::copy_n(bitmap.buffer + y * bitmap.pitch, bitmap.width, alpha.begin() + (y + margin) * width + margin);
        if (soft > 0) blur(alpha, width, height, soft);
        std::vector<uint8_t> rgba(alpha.size() * 4, 255);
        for (size_t i = 0; i < alpha.size(); ++i) rgba[i * 4 + 3] = alpha[i];
        if (bitmap.width > 0) glyph.texture = place(width, height, rgba, glyph.uv);
        glyph.box = Rect(static_cast<float>(picture->left - margin) / scale, static_cast<float>(picture->top + margin - height) / scale,
                         static_cast<float>(width) / scale, static_cast<float>(height) / scale);
    }
    FT_Done_Glyph(shape);
}

} // namespace engine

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
        else if (c < 0x800) { out += static_cast<char>(0xc0 | (c >> 6)); out += static_cast<char>(0x80 | (c & 0x3f)); }
        else if (c < 0x10000) {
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

// ---- Glyph pictures lie in pages of one size, filled row by row.

namespace {

constexpr int kPageSize = 1024;

struct Page {
    RefPtr<Texture> texture;
    int x = 1, y = 1, rowHeight = 0;
};

struct Library {
    FT_Library handle = nullptr;
    std::map<std::string, std::string> files;                 // fonts are read once
    std::map<std::pair<std::string, int>, std::unique_ptr<Font>> fonts;
    std::vector<Page> pages;
    Library() { FT_Init_FreeType(&handle); }
};

Library& library()
{
    static auto* instance = new Library();
    return *instance;
}

Texture* place(int width, int height, const std::vector<uint8_t>& rgba, Rect& rect)
{
    if (width + 2 > kPageSize || height + 2 > kPageSize) return nullptr;
    std::vector<Page>& pages = library().pages;
    if (!pages.empty() && pages.back().x + width + 1 > kPageSize) {
        pages.back().x = 1;
        pages.back().y += pages.back().rowHeight + 1;
        pages.back().rowHeight = 0;
    }
    if (pages.empty() || pages.back().y + height + 1 > kPageSize) {
        std::vector<uint8_t> empty(size_t(kPageSize) * kPageSize * 4, 0);
        for (size_t i = 0; i < empty.size(); i += 4) empty[i] = empty[i + 1] = empty[i + 2] = 255;
        Page page;
        page.texture = Texture::create(Image::fromPixels(kPageSize, kPageSize, std::move(empty)));
        pages.push_back(std::move(page));
    }
    Page& page = pages.back();
    page.texture->replacePixels(page.x, page.y, width, height, rgba.data());
    rect = Rect(static_cast<float>(page.x), static_cast<float>(page.y), static_cast<float>(width), static_cast<float>(height));
    page.x += width + 1;
    page.rowHeight = std::max(page.rowHeight, height);
    return page.texture;
}

} // namespace

struct Font::Face {
    FT_Face handle = nullptr;
    ~Face()
    {
        if (handle) FT_Done_Face(handle);
    }
};

Font::Font() : m_face(std::make_unique<Face>()) {}
Font::~Font() = default;

Font& Font::get(const std::string& name, float size)
{
    Library& lib = library();
    const int pixels = std::clamp(static_cast<int>(std::lround(size)), 1, 400);
    std::string path = files::fullPath(name);
    if (path.empty() || files::isFolder(path)) path = files::fullPath(kDefaultPath);
    auto& font = lib.fonts[{path, pixels}];
    if (font) return *font;

    font.reset(new Font());
    std::string& bytes = lib.files[path];
    if (bytes.empty() && !path.empty()) bytes = files::read(path);
    FT_Face face = nullptr;
    if (bytes.empty() || FT_New_Memory_Face(lib.handle, reinterpret_cast<const FT_Byte*>(bytes.data()), static_cast<FT_Long>(bytes.size()), 0, &face) != 0) {
        log("font %s cannot be read", name);
        const std::string standard = files::fullPath(kDefaultPath);
        if (path != standard && !standard.empty()) {
            lib.fonts.erase({path, pixels});
            return get(kDefaultPath, size);
        }
        font->m_lineHeight = static_cast<float>(pixels) * 1.2f;
        font->m_ascent = static_cast<float>(pixels);
        return *font;
    }
    font->m_face->handle = face;
    FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(pixels));
    font->m_ascent = static_cast<float>(face->size->metrics.ascender) / 64;
    font->m_lineHeight = static_cast<float>(face->size->metrics.height) / 64;
    return *font;
}

void Font::clearCache()
{
    library().fonts.clear();
    library().pages.clear();
    library().files.clear();
}

float Font::advance(char32_t character)
{
    const auto known = m_advances.find(character);
    if (known != m_advances.end()) return known->second;
    float width = 0;
    if (m_face->handle && FT_Load_Char(m_face->handle, character, FT_LOAD_DEFAULT) == 0)
        width = static_cast<float>(m_face->handle->glyph->advance.x) / 64;
    m_advances.emplace(character, width);
    return width;
}

float Font::width(std::string_view text)
{
    float total = 0;
    for (const char32_t c : decodeUtf8(text)) total += advance(c);
    return total;
}

const Glyph& Font::glyph(char32_t character, int outline)
{
    const uint64_t key = (static_cast<uint64_t>(outline) << 32) | character;
    const auto [entry, fresh] = m_glyphs.try_emplace(key);
    Glyph& glyph = entry->second;
    if (!fresh) return glyph;
    glyph.advance = advance(character);
    if (!m_face->handle || FT_Load_Char(m_face->handle, character, FT_LOAD_NO_BITMAP) != 0) return glyph;

    FT_Glyph shape = nullptr;
    if (FT_Get_Glyph(m_face->handle->glyph, &shape) != 0) return glyph;
    if (outline > 0) {
        FT_Stroker stroker = nullptr;
        FT_Stroker_New(library().handle, &stroker);
        FT_Stroker_Set(stroker, outline * 64, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&shape, stroker, 0, 1);
        FT_Stroker_Done(stroker);
    }
    if (FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, 1) == 0) {
        const auto* picture = reinterpret_cast<FT_BitmapGlyph>(shape);
        const FT_Bitmap& bitmap = picture->bitmap;
        std::vector<uint8_t> rgba(static_cast<size_t>(bitmap.width) * bitmap.rows * 4, 255);
        for (unsigned y = 0; y < bitmap.rows; ++y)
            for (unsigned x = 0; x < bitmap.width; ++x)
                rgba[(static_cast<size_t>(y) * bitmap.width + x) * 4 + 3] = bitmap.buffer[static_cast<int>(y) * bitmap.pitch + static_cast<int>(x)];
        if (!rgba.empty()) glyph.texture = place(static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows), rgba, glyph.rect);
        glyph.offset = {static_cast<float>(picture->left), static_cast<float>(picture->top)};
    }
    FT_Done_Glyph(shape);
    return glyph;
}

} // namespace engine

/*
 * Turns UTF-8 into characters, and characters into measures and pictures by way of FreeType. A
 * font is found by file and size, then asked for advances, which need no picture, or for glyphs,
 * which are drawn on first request and packed into shared texture pages. A character that the face
 * lacks is taken from the default font or a system face, yet remembered in the font that was
 * asked. Clearing the cache drops pages and glyphs together and raises the generation, so whoever
 * keeps texture pointers has to compare it before using them again.
 */
#include "engine/text/Font.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/render/Texture.h"
#include "engine/text/SystemFonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H
#include <fribidi/fribidi.h>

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
        // The lead byte tells the length of the sequence. 0x80 to 0xbf can only continue one, so
        // it gets 0 and is skipped below.
        const int length = lead < 0x80 ? 1 : lead >= 0xf0 ? 4 : lead >= 0xe0 ? 3 : lead >= 0xc0 ? 2 : 0;
        if (length == 0 || i + static_cast<size_t>(length) > text.size()) {
            ++i;
            continue;
        }
        // The mask strips the length bits from the lead: 0x1f for two bytes, 0x0f for three, 0x07
        // for four. For C3 A9 that leaves 3, and (3 << 6) | 0x29 gives 0xe9.
        char32_t character = length == 1 ? lead : lead & (0x7f >> length);
        bool whole = true;
        for (int k = 1; k < length; ++k) {
            const auto next = static_cast<unsigned char>(text[i + static_cast<size_t>(k)]);
            whole = whole && (next & 0xc0) == 0x80;
            character = (character << 6) | (next & 0x3f);
        }
        // Skips just the lead byte, so that the bytes after it get their own chance: C3 41 still
        // yields the letter A.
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

namespace {

constexpr char32_t kJoiner = 0x200d;

// A flag is two letters of its country.
constexpr bool isFlagLetter(char32_t c) { return c >= 0x1f1e6 && c <= 0x1f1ff; }

// Accents, vowel signs, skin tones, and the letters behind a region's flag.
bool belongsToTheLast(char32_t c)
{
    return c == kJoiner || fribidi_get_bidi_type(c) == FRIBIDI_TYPE_NSM || (c >= 0x1f3fb && c <= 0x1f3ff) || (c >= 0xe0020 && c < 0xe0080);
}

} // namespace

size_t wholeSigns(std::u32string_view text, size_t most)
{
    // From here on text[most] exists, which the checks below rely on.
    if (most >= text.size()) return text.size();
    const size_t room = most;
    while (most > 0 && (belongsToTheLast(text[most]) || text[most - 1] == kJoiner)) --most;
    // Going back ended on a letter, so what was cut are its marks, and they may be parted from it.
    // For an e with two accents and room for 2, the loop goes back to 0, finds the e and returns
    // 2.
    if (most < room && FRIBIDI_IS_LETTER(fribidi_get_bidi_type(text[most]))) return room;
    size_t flagLetters = 0;
    while (flagLetters < most && isFlagLetter(text[most - 1 - flagLetters])) ++flagLetters;
    // Flag letters pair up from the start of their run, so an odd number before the cut means that
    // it splits a flag. With four of them and room for 3, one is given back and 2 remain.
    return isFlagLetter(text[most]) ? most - flagLetters % 2 : most;
}

namespace {

// Marks that only say how their neighbours are read or shown.
constexpr bool isSilent(char32_t c)
{
    // Line ends and other control characters fall under this too, so they get neither width nor
    // picture.
    return c < U' ' || (c >= 0x200b && c < 0x2010) || (c >= 0x202a && c < 0x202f) || (c >= 0x2060 && c < 0x2070) ||
           (c >= 0xfe00 && c < 0xfe10) || c == 0xfeff || c >= 0xe0000;
}

// What the face measures its advances in, for each em.
float emOf(FT_Face face)
{
    // A face without outlines has no units per em. Its first bitmap size is given in 64ths of a
    // pixel, as are the advances of its glyphs, so dividing one by the other works for both kinds
    // of face.
    const FT_Long em = FT_IS_SCALABLE(face) ? face->units_per_EM : face->available_sizes[0].y_ppem;
    return static_cast<float>(std::max<FT_Long>(em, 1));
}

// ---- Glyph pictures lie in pages of one size, filled row by row. Letters have pages of their own: they take half the room
// of pictures with colours.

constexpr int kPageSize = 1024;
// Once there are more pages than this, glyph() clears the whole cache before it makes the next
// picture.
constexpr size_t kMaxPages = 12;
constexpr float kMaxPicturePixels = 200; // a larger size is stretched from this one
constexpr float kMaxSize = 1000;

// x and y are the next free place, and rowHeight is the tallest picture of the current row.
// Starting at 1 keeps an empty pixel at the page's edge.
struct Page {
    Texture::Sheet kind;
    RefPtr<Texture> texture;
    int x = 1, y = 1, rowHeight = 0;
};

struct Library {
    FT_Library handle = nullptr;
    // Each font lies behind its own pointer, so references given out by Font::of() stay good while
    // the map grows.
    std::map<std::pair<FT_Face, int>, std::unique_ptr<Font>> fonts; // by quarter points
    std::vector<Page> pages;
    float resolution = 1;
    // Starts at 1 while a label's m_picturesOf starts at 0, so a new label does not take its
    // pictures for current.
    unsigned generation = 1;
    Library() { FT_Init_FreeType(&handle); }
};

Library& library()
{
    // Not deleted at exit, so fonts and faces stay usable for objects that are destroyed late.
    static auto* instance = new Library();
    return *instance;
}

// Returns null when the picture is too large for a page. Otherwise the pointer is held by the page
// alone and is good until clearCache().
Texture* place(Texture::Sheet kind, int width, int height, const std::vector<uint8_t>& pixels, Rect& uv)
{
    if (width + 2 > kPageSize || height + 2 > kPageSize) return nullptr;
    std::vector<Page>& pages = library().pages;
    // Searching from the back finds the newest page of this kind; older ones are not filled any
    // further.
    auto page = std::find_if(pages.rbegin(), pages.rend(), [kind](const Page& p) { return p.kind == kind; });
    // The row is changed before the height is checked, since the new row may be the one that no
    // longer fits. A picture 30 wide at x 1000 would need 1031 of 1024 pixels, so it starts the
    // next row at x 1.
    if (page != pages.rend() && page->x + width + 1 > kPageSize) {
        page->x = 1;
        page->y += page->rowHeight + 1;
        page->rowHeight = 0;
    }
    if (page == pages.rend() || page->y + height + 1 > kPageSize) {
        pages.push_back({kind, Texture::createSheet(kPageSize, kind)});
        // push_back may have moved the pages, which makes the old iterator useless.
        page = pages.rbegin();
    }
    page->texture->writeOnSheet(page->x, page->y, width, height, pixels.data());
    uv = Rect(static_cast<float>(page->x) / kPageSize, static_cast<float>(page->y) / kPageSize, static_cast<float>(width) / kPageSize,
              static_cast<float>(height) / kPageSize);
    page->x += width + 1;
    page->rowHeight = std::max(page->rowHeight, height);
    return page->texture;
}

// Two passes of averages over the neighbours, rows and columns, come close to a soft round edge.
void blur(std::vector<uint8_t>& alpha, int width, int height, int radius)
{
    std::vector<uint8_t> source;
    // One loop serves rows and columns: pixel i of a line lies at line * lineStep + i * step. For
    // columns the two steps change places.
    const auto pass = [&](int lines, int length, int lineStep, int step) {
        // The averages overwrite alpha, so they have to be taken from a copy.
        source = alpha;
        for (int line = 0; line < lines; ++line) {
            int sum = 0;
            const auto at = [&](int i) { return i < 0 || i >= length ? 0 : source[static_cast<size_t>(line * lineStep + i * step)]; };
            // The sum starts without its last pixel, which the loop adds before it writes and
            // makes up for by taking off the first. The cost of a pixel thus does not grow with
            // the radius.
            for (int i = -radius; i < radius; ++i) sum += at(i);
            for (int i = 0; i < length; ++i) {
                sum += at(i + radius);
                alpha[static_cast<size_t>(line * lineStep + i * step)] = static_cast<uint8_t>(sum / (2 * radius + 1));
                sum -= at(i - radius);
            }
        }
    };
    // Each round spreads the shape by the radius, so two need the margin of twice the radius that
    // draw() leaves. With radius 1, a lone 255 becomes 85 85 85 in a row, then 28 56 85 56 28.
    for (int i = 0; i < 2; ++i) {
        pass(height, width, width, 1);
        pass(width, height, 1, width);
    }
}

// Each pixel becomes the average of all that falls on it. The bitmap's colours are multiplied with their opacity.
std::vector<uint8_t> shrink(const FT_Bitmap& bitmap, unsigned width, unsigned height)
{
    std::vector<uint8_t> rgba;
    rgba.reserve(size_t{width} * height * 4);
    for (unsigned row = 0; row < height; ++row)
        for (unsigned column = 0; column < width; ++column) {
            unsigned sum[4] = {}, count = 0;
            // The ranges of neighbouring pixels meet without gap or overlap: 136 rows shrunk to 40
            // give rows 0 to 2, then 3 to 5. The target must not be larger than the bitmap, or a
            // range could be empty and count 0.
            for (unsigned y = row * bitmap.rows / height; y < (row + 1) * bitmap.rows / height; ++y)
                for (unsigned x = column * bitmap.width / width; x < (column + 1) * bitmap.width / width; ++x, ++count) {
                    const uint8_t* bgra = bitmap.buffer + static_cast<int>(y) * bitmap.pitch + x * 4;
                    for (int i = 0; i < 4; ++i) sum[i] += bgra[i];
                }
            // At least 1, so that a wholly transparent spot does not divide by zero.
            const unsigned opacity = std::max(sum[3], 1u);
            // Dividing by the summed opacity undoes the multiplication, and the order 2, 1, 0
            // turns BGR into RGB. Red 128 at opacity 128 becomes 255 again.
            for (const int i : {2, 1, 0}) rgba.push_back(static_cast<uint8_t>(std::min(sum[i] * 255 / opacity, 255u)));
            rgba.push_back(static_cast<uint8_t>(sum[3] / count));
        }
    return rgba;
}

} // namespace

Font::Font(FT_Face face, float size) : m_face(face), m_size(size), m_lineHeight(size * 1.2f), m_ascent(size)
{
    if (!face) return;
    // Points for each unit of the face. At size 20 with 1000 units per em, a height of 1200 makes
    // lines of 24 points.
    const float unit = size / emOf(face);
    if (face->height > 0) m_lineHeight = static_cast<float>(face->height) * unit;
    m_ascent = static_cast<float>(face->ascender) * unit;
}

Font& Font::of(FT_Face face, float size)
{
    // Sizes are rounded to quarter points, so 12.1 and 12 share one font of size 12. The clamp
    // bounds the key to 4 up to 4000.
    const int quarters = static_cast<int>(std::lround(std::clamp(size, 1.0f, kMaxSize) * 4));
    auto& font = library().fonts[{face, quarters}];
    if (!font) font.reset(new Font(face, static_cast<float>(quarters) / 4));
    return *font;
}

Font& Font::get(const std::string& name, float size)
{
    // Read once; a broken one is remembered without a face.
    struct File {
        // FreeType reads from these bytes as long as the face is open and makes no copy, so they
        // must stay in place. Entries of a std::map do not move.
        std::string bytes;
        FT_Face face = nullptr;
    };
    static auto* files = new std::map<std::string, File>();
    const auto open = [&](const std::string& path) {
        const auto [entry, fresh] = files->try_emplace(path);
        File& file = entry->second;
        // An entry that was there before is answered as it is, null included, so a broken file is
        // neither read nor logged twice.
        if (!fresh || path.empty()) return file.face;
        file.bytes = files::read(path);
        const FT_Error error = FT_New_Memory_Face(
            library().handle, reinterpret_cast<const FT_Byte*>(file.bytes.data()), static_cast<FT_Long>(file.bytes.size()), 0, &file.face);
        if (error == 0 && FT_IS_SCALABLE(file.face)) return file.face;
        log("font %s cannot be used: %s", path, error ? "it is damaged or no font" : "it has no outlines");
        // The face has to be closed before the next line frees the bytes it reads from.
        if (error == 0) FT_Done_Face(file.face);
        file = {};
        return file.face;
    };

    const std::string path = name.empty() ? std::string() : files::fullPath(name);
    FT_Face face = path.empty() || files::isFolder(path) ? nullptr : open(path);
    if (!face) face = open(files::fullPath(kDefaultPath));
    return of(face, size);
}

void Font::setResolution(float pixelsPerPoint)
{
    // In steps, so that a window being resized does not draw all glyphs anew for each of its sizes.
    const float wanted = std::clamp(std::ceil(pixelsPerPoint * 4 - 0.01f) / 4, 1.0f, 4.0f);
    // A NaN passes through the clamp and is refused here. As for the steps, 1.3 pixels a point
    // become 1.5, while the 0.01 keeps 1.25 from being pushed up by a rounding error.
    if (wanted == library().resolution || !std::isfinite(wanted)) return;
    library().resolution = wanted;
    clearCache();
}

float Font::resolution() { return library().resolution; }
unsigned Font::generation() { return library().generation; }

void Font::clearCache()
{
    Library& lib = library();
    // Glyphs hold plain pointers into the pages, so they must go together with them. Advances do
    // not depend on pictures and stay.
    for (auto& [key, font] : lib.fonts) font->m_glyphs.clear();
    // The frame that is being drawn may show them still.
    for (const Page& page : lib.pages) page.texture->keepForFrame();
    lib.pages.clear();
    ++lib.generation;
}

Font& Font::fontWith(char32_t character)
{
    const auto has = [character](const Font& font) { return font.m_face && FT_Get_Char_Index(font.m_face, character) != 0; };
    if (has(*this)) return *this;
    if (Font& standard = get({}, m_size); has(standard)) return standard;
    const FT_Face face = systemFaceWith(character, library().handle);
    // Without any face that has the character, this font is used after all, and FreeType then
    // loads the face's glyph for missing characters.
    return face ? of(face, m_size) : *this;
}

float Font::advance(char32_t character)
{
    const auto known = m_advances.find(character);
    if (known != m_advances.end()) return known->second;
    float width = 0;
    if (const FT_Face face = isSilent(character) ? nullptr : fontWith(character).m_face) {
        // Unscaled advances come in units of the face, whatever size draw() has last set on it. An
        // advance of 500 in an em of 1000 is 10 points at size 20.
        const int how = FT_IS_SCALABLE(face) ? FT_LOAD_NO_SCALE : FT_LOAD_COLOR | FT_LOAD_BITMAP_METRICS_ONLY;
        if (FT_Load_Char(face, character, how) == 0) width = static_cast<float>(face->glyph->advance.x) * m_size / emOf(face);
    }
    // Zero widths are remembered too, so a character that fails to load is not tried again.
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
    // The character fills the low 32 bits, the blur starts at bit 32 and the outline at bit 48.
    // Each has 8 bits, so styles must stay below 256 to be told apart.
    const uint64_t key = (static_cast<uint64_t>(style.outline & 0xff) << 48) | (static_cast<uint64_t>(style.blur & 0xff) << 32) | character;
    if (const auto known = m_glyphs.find(key); known != m_glyphs.end()) return known->second;
    // This has to come before the entry is made: clearing empties m_glyphs, and a reference taken
    // earlier would point nowhere.
    if (library().pages.size() > kMaxPages) clearCache();
    // The entry stays even if no picture comes of it, so a failure is not repeated for each frame.
    Glyph& glyph = m_glyphs[key];
    if (isSilent(character) || character == U' ') return glyph;
    Font& font = fontWith(character);
    if (!font.m_face) return glyph;
    if (FT_IS_SCALABLE(font.m_face)) font.draw(character, style, glyph);
    else if (style.outline == 0 && style.blur == 0) font.drawColoured(character, glyph);
    return glyph;
}

void Font::draw(char32_t character, const GlyphStyle& style, Glyph& glyph)
{
    const float pixels = std::min(m_size * resolution(), kMaxPicturePixels);
    // Pixels for each point of the picture. Size 150 at resolution 2 would need 300 pixels, is
    // drawn with 200, and gets a scale of 1.33; dividing by it below brings the box back to
    // points.
    const float scale = pixels / m_size;
    FT_Glyph shape = nullptr;
    // At 72 dpi a point is a pixel, given in 64ths. The size belongs to the face, which fonts of
    // other sizes share, so it is set anew for each glyph.
    if (FT_Set_Char_Size(m_face, 0, static_cast<FT_F26Dot6>(std::lround(pixels * 64)), 72, 72) != 0) return;
    if (FT_Load_Char(m_face, character, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0 || FT_Get_Glyph(m_face->glyph, &shape) != 0) return;
    FT_Stroker stroker = nullptr;
    if (style.outline > 0 && FT_Stroker_New(library().handle, &stroker) == 0) {
        FT_Stroker_Set(stroker, std::lround(static_cast<float>(style.outline) * scale * 64), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        // Takes the outer border, which is filled when rendered: the result is a thicker letter,
        // not a ring. The text is drawn over it.
        FT_Glyph_StrokeBorder(&shape, stroker, 0, 1);
        FT_Stroker_Done(stroker);
    }
    // A damaged outline may be as large as it likes.
    FT_BBox box;
    // Measured before rendering, so that no huge bitmap is ever allocated.
    FT_Glyph_Get_CBox(shape, FT_GLYPH_BBOX_PIXELS, &box);
    const bool fits = box.xMax - box.xMin < kPageSize && box.yMax - box.yMin < kPageSize;
    if (fits && FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, 1) == 0) {
        const auto* picture = reinterpret_cast<FT_BitmapGlyph>(shape);
        const FT_Bitmap& bitmap = picture->bitmap;
        // A blur of 6 at scale 2 gives a radius of 6 pixels and a margin of 12 on each side.
        const int soft = static_cast<int>(std::lround(static_cast<float>(style.blur) * scale / 2));
        const int margin = 2 * soft;
        const int width = static_cast<int>(bitmap.width) + 2 * margin;
        const int height = static_cast<int>(bitmap.rows) + 2 * margin;
        std::vector<uint8_t> alpha(static_cast<size_t>(width) * static_cast<size_t>(height));
        for (int y = 0; y < static_cast<int>(bitmap.rows); ++y)
            std::copy_n(bitmap.buffer + y * bitmap.pitch, bitmap.width, alpha.begin() + (y + margin) * width + margin);
        if (soft > 0) blur(alpha, width, height, soft);
        // Two bytes a pixel, white and opacity; the colour comes from the corners when the picture
        // is drawn.
        std::vector<uint8_t> white(alpha.size() * 2, 255);
        for (size_t i = 0; i < alpha.size(); ++i) white[i * 2 + 1] = alpha[i];
        if (bitmap.width > 0) glyph.texture = place(Texture::Sheet::White, width, height, white, glyph.uv);
        // FreeType counts top upwards from the baseline, and the box starts at its lower edge.
        // With top 10, 12 rows and no margin that is -2, two pixels below the baseline.
        glyph.box = Rect(static_cast<float>(picture->left - margin) / scale, static_cast<float>(picture->top + margin - height) / scale,
                         static_cast<float>(width) / scale, static_cast<float>(height) / scale);
    }
    FT_Done_Glyph(shape);
}

// The picture has one size; it is made as small as it is shown.
void Font::drawColoured(char32_t character, Glyph& glyph)
{
    if (FT_Load_Char(m_face, character, FT_LOAD_COLOR) != 0) return;
    const FT_GlyphSlot slot = m_face->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA || bitmap.width == 0 || bitmap.rows == 0) return;
    // The em is in 64ths of a pixel, hence the 64. A picture size of 128 pixels has an em of 8192,
    // so at size 32 each pixel is a quarter point.
    const float point = m_size * 64 / emOf(m_face); // a pixel of the picture in points
    const auto shrunk = [&](unsigned pixels) {
        // Never larger than the bitmap, which shrink() relies on, and never 0.
        return std::clamp(static_cast<unsigned>(std::lround(static_cast<float>(pixels) * point * resolution())), 1u, pixels);
    };
    const unsigned width = shrunk(bitmap.width), height = shrunk(bitmap.rows);
    glyph.texture =
        place(Texture::Sheet::Coloured, static_cast<int>(width), static_cast<int>(height), shrink(bitmap, width, height), glyph.uv);
    // Taken from the full bitmap and not the shrunk one, so the place in points does not vary with
    // the resolution.
    glyph.box =
        Rect(static_cast<float>(slot->bitmap_left) * point, static_cast<float>(slot->bitmap_top - static_cast<int>(bitmap.rows)) * point,
             static_cast<float>(bitmap.width) * point, static_cast<float>(bitmap.rows) * point);
    glyph.coloured = true;
}

} // namespace engine

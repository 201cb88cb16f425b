#include "engine/render/Texture.h"

#include "engine/base/Director.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/render/FrameList.h"
#include "engine/render/Renderer.h"

#include <GLES2/gl2.h>
#include <SDL_image.h>

#include <algorithm>

namespace engine {

// ---- Images

namespace {

constexpr uint32_t kLongestSide = 8192;
constexpr uint32_t kLargestArea = 4096 * 4096;

struct Extent {
    uint32_t width = 0, height = 0;
};

uint32_t bigEndian(std::string_view bytes, size_t at, size_t count)
{
    uint32_t value = 0;
    for (size_t i = at; i < at + count && i < bytes.size(); ++i) value = value << 8 | static_cast<uint8_t>(bytes[i]);
    return value;
}

// A JPG is a row of blocks, each with 0xff, its kind and its length; the size stands in the one that opens the frame.
Extent extentOfJpg(std::string_view bytes)
{
    for (size_t at = 2; bigEndian(bytes, at, 1) == 0xff;) {
        const uint32_t kind = bigEndian(bytes, at + 1, 1);
        if (kind >= 0xc0 && kind <= 0xc2) return {bigEndian(bytes, at + 7, 2), bigEndian(bytes, at + 5, 2)};
        at += kind == 0xff ? 1 : 2 + bigEndian(bytes, at + 2, 2);
    }
    return {};
}

// Null with the reason as the library's error. The decoders take memory for whatever size a damaged head claims.
SDL_Surface* decodeSurface(std::string_view bytes)
{
    [[maybe_unused]] static const int ready = IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG);
    const bool png = bytes.starts_with("\x89PNG"), jpg = bytes.starts_with("\xff\xd8");
    const Extent extent = png ? Extent{bigEndian(bytes, 16, 4), bigEndian(bytes, 20, 4)} : jpg ? extentOfJpg(bytes) : Extent();
    const bool empty = extent.width == 0 || extent.height == 0;
    if (empty || std::max(extent.width, extent.height) > kLongestSide || extent.width * extent.height > kLargestArea) {
        SDL_SetError("%s", !png && !jpg ? "it is neither PNG nor JPG" : empty ? "it tells no size" : "it is too large");
        return nullptr;
    }
    SDL_RWops* source = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    if (!source) return nullptr;
    SDL_Surface* surface = png ? IMG_LoadPNG_RW(source) : IMG_LoadJPG_RW(source);
    SDL_RWclose(source);
    return surface;
}

SDL_Surface* toRgba(SDL_Surface* from)
{
    if (from->format->BytesPerPixel != 2) return SDL_ConvertSurfaceFormat(from, SDL_PIXELFORMAT_RGBA32, 0);
    // A grey PNG with one transparent shade is decoded to pairs of grey and opacity, whatever the format says.
    SDL_Surface* to = SDL_CreateRGBSurfaceWithFormat(0, from->w, from->h, 32, SDL_PIXELFORMAT_RGBA32);
    for (int y = 0; to && y < from->h; ++y) {
        const uint8_t* pair = static_cast<const uint8_t*>(from->pixels) + y * from->pitch;
        uint8_t* pixel = static_cast<uint8_t*>(to->pixels) + y * to->pitch;
        for (int x = 0; x < from->w; ++x, pair += 2, pixel += 4) {
            pixel[0] = pixel[1] = pixel[2] = pair[0];
            pixel[3] = pair[1];
        }
    }
    return to;
}

} // namespace

RefPtr<Image> Image::load(const std::string& fullPath) { return load(fullPath, files::read(fullPath)); }

RefPtr<Image> Image::load(const std::string& fullPath, std::string_view bytes, bool* isDamaged)
{
    if (bytes.empty()) {
        log("picture %s is %s", fullPath, files::exists(fullPath) ? "empty" : "missing");
        return nullptr;
    }
    RefPtr<Image> image = decode(bytes, fullPath, isDamaged);
    if (image) image->m_file = fullPath;
    return image;
}

RefPtr<Image> Image::decode(std::string_view bytes, const std::string& name, bool* isDamaged)
{
    SDL_Surface* surface = decodeSurface(bytes);
    const uint32_t stored = surface ? surface->format->format : SDL_PIXELFORMAT_RGBA32;
    // A picture without opacity may still have one colour that stands for nothing.
    if (stored != SDL_PIXELFORMAT_RGBA32 && (stored != SDL_PIXELFORMAT_RGB24 || SDL_HasColorKey(surface)))
        SDL_FreeSurface(std::exchange(surface, toRgba(surface)));
    if (surface) return RefPtr<Image>::adopt(new Image(surface));
    if (isDamaged) *isDamaged = SDL_GetError() != std::string_view("Out of memory"); // as SDL_OutOfMemory() says it
    log("picture %s cannot be read: %s", name, SDL_GetError());
    SDL_TLSCleanup(); // the reason is kept for each thread, and this one may be about to end
    return nullptr;
}

RefPtr<Image> Image::fromPixels(int width, int height, std::span<const uint8_t> rgba)
{
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
    std::copy(rgba.begin(), rgba.end(), static_cast<uint8_t*>(surface->pixels));
    return RefPtr<Image>::adopt(new Image(surface));
}

Image::~Image() { SDL_FreeSurface(m_surface); }

int Image::width() const { return m_surface->w; }
int Image::height() const { return m_surface->h; }
bool Image::hasOpacity() const { return m_surface->format->BytesPerPixel == 4; }

std::span<const uint8_t> Image::pixels() const
{
    return {static_cast<const uint8_t*>(m_surface->pixels), static_cast<size_t>(m_surface->pitch) * static_cast<size_t>(m_surface->h)};
}

bool Image::savePng(const std::string& path) const { return IMG_SavePNG(m_surface, path.c_str()) == 0; }

// ---- Textures

namespace {

int formatOf(Texture::Sheet sheet) { return sheet == Texture::Sheet::White ? GL_LUMINANCE_ALPHA : GL_RGBA; }

} // namespace

Texture* Texture::create(Image* image, bool premultiplied)
{
    if (!image) return nullptr;
    auto* texture = new Texture();
    texture->m_image = image;
    texture->m_file = image->file();
    texture->m_width = image->width();
    texture->m_height = image->height();
    texture->m_premultiplied = premultiplied;
    texture->autorelease();
    return texture;
}

Texture* Texture::createSheet(int size, Sheet kind)
{
    auto* texture = new Texture();
    texture->m_width = texture->m_height = size;
    texture->m_sheet = kind;
    texture->autorelease();
    return texture;
}

Texture::~Texture()
{
    if (!m_handle) return;
    glDeleteTextures(1, &m_handle);
    Director::instance().renderer().forgetState();
}

void Texture::setParameters(const TextureParameters& parameters)
{
    m_parameters = parameters;
    m_parametersDirty = true;
}

void Texture::upload()
{
    const auto fill = [](int channels, int width, int height, const void* pixels) {
        glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
        glTexImage2D(GL_TEXTURE_2D, 0, channels, width, height, 0, static_cast<unsigned>(channels), GL_UNSIGNED_BYTE, pixels);
    };
    if (!m_image && !m_file.empty()) m_image = Image::load(m_file);
    if (m_image) {
        fill(m_image->hasOpacity() ? GL_RGBA : GL_RGB, m_image->width(), m_image->height(), m_image->pixels().data());
        if (!m_file.empty()) m_image = nullptr;
        return;
    }
    // A sheet, or one pixel for a file that has gone meanwhile. White, since the edges of what is drawn mix with it.
    const int side = m_file.empty() ? m_width : 1;
    const size_t bytes = m_sheet == Sheet::White ? 2 : 4;
    std::vector<uint8_t> empty(static_cast<size_t>(side) * static_cast<size_t>(side) * bytes, 255);
    for (size_t i = bytes - 1; i < empty.size(); i += bytes) empty[i] = 0;
    fill(formatOf(m_sheet), side, side, empty.data());
}

unsigned Texture::handle()
{
    Renderer& renderer = Director::instance().renderer();
    if (!renderer.hasContext()) return 0;
    const bool fresh = !m_handle;
    if (fresh) glGenTextures(1, &m_handle);
    if (fresh || m_parametersDirty) {
        m_parametersDirty = false;
        renderer.bindTexture(m_handle);
        const int filter = m_parameters.filter == TextureParameters::Filter::Linear ? GL_LINEAR : GL_NEAREST;
        const auto wrap = [](TextureParameters::Wrap w) { return w == TextureParameters::Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE; };
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap(m_parameters.wrapX));
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap(m_parameters.wrapY));
    }
    // After the filter, which tells the driver that it needs no room for smaller copies.
    if (fresh) upload();
    return m_handle;
}

void Texture::writeOnSheet(int x, int y, int width, int height, const uint8_t* pixels)
{
    if (!handle()) return;
    Director::instance().renderer().bindTexture(m_handle);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, static_cast<unsigned>(formatOf(m_sheet)), GL_UNSIGNED_BYTE, pixels);
}

// ---- Frames

SpriteFrame* SpriteFrame::create(Texture* texture, const Rect& rect) { return create(texture, rect, false, {}, rect.size()); }

SpriteFrame* SpriteFrame::create(Texture* texture, const Rect& rect, bool rotated, const Vec2& offset, const Size& originalSize)
{
    auto* frame = new SpriteFrame();
    frame->m_texture = texture;
    frame->m_rect = rect;
    frame->m_rotated = rotated;
    frame->m_offset = offset;
    frame->m_originalSize = originalSize;
    frame->autorelease();
    return frame;
}

// ---- Texture cache

TextureCache& TextureCache::instance()
{
    static auto* cache = new TextureCache();
    return *cache;
}

std::string TextureCache::keyOf(const std::string& path)
{
    const std::string full = files::fullPath(path);
    return full.empty() ? path : full;
}

Texture* TextureCache::keep(const std::string& path, Texture* texture)
{
    texture->setPath(path);
    texture->setEtc(path.ends_with(".pkm"));
    m_textures[keyOf(path)] = texture;
    if (m_created) m_created(path, texture);
    return texture;
}

Texture* TextureCache::add(const std::string& path)
{
    if (Texture* held = get(path)) return held;
    const std::string full = files::fullPath(path);
    if (full.empty() || m_damaged.contains({full, files::size(full)})) return nullptr;
    const std::string bytes = files::read(full);
    bool isDamaged = false;
    if (const RefPtr<Image> image = Image::load(full, bytes, &isDamaged)) return keep(path, Texture::create(image));
    if (isDamaged) m_damaged.emplace(full, bytes.size()); // else the file or its memory was refused, and may be there later
    return nullptr;
}

Texture* TextureCache::add(Image* image, const std::string& key)
{
    if (Texture* held = get(key)) return held;
    return image ? keep(key, Texture::create(image)) : nullptr;
}

Texture* TextureCache::get(const std::string& path) const
{
    const auto it = m_textures.find(keyOf(path));
    return it == m_textures.end() ? nullptr : it->second.get();
}

void TextureCache::removeUnused()
{
    m_damaged.clear();
    std::erase_if(m_textures, [](const auto& entry) { return entry.second->referenceCount() == 1; });
}

void TextureCache::clear()
{
    m_damaged.clear();
    m_textures.clear();
}

// ---- Frame cache

FrameCache& FrameCache::instance()
{
    static auto* cache = new FrameCache();
    return *cache;
}

bool FrameCache::addList(const std::string& listPath) { return addList(listPath, nullptr); }

bool FrameCache::addList(const std::string& listPath, const std::string& texturePath)
{
    if (isListLoaded(listPath) || texturePath.empty()) return addList(listPath);
    Texture* texture = TextureCache::instance().add(texturePath);
    return texture && addList(listPath, texture);
}

bool FrameCache::addList(const std::string& listPath, Texture* texture)
{
    if (isListLoaded(listPath)) return true;
    const std::optional<FrameList> frames = readFrameList(listPath, texture);
    if (!frames) return false;
    std::vector<std::string>& names = m_lists[listPath];
    for (const auto& [name, frame] : *frames) {
        add(frame, name);
        names.push_back(name);
    }
    return true;
}

void FrameCache::removeList(const std::string& listPath)
{
    const auto it = m_lists.find(listPath);
    if (it == m_lists.end()) return;
    for (const std::string& name : it->second) m_frames.erase(name);
    m_lists.erase(it);
}

void FrameCache::add(SpriteFrame* frame, const std::string& name)
{
    if (!frame) return;
    frame->setName(name);
    m_frames[name] = frame;
}

SpriteFrame* FrameCache::get(const std::string& name)
{
    SpriteFrame* frame = held(name);
    if (frame || !m_finder) return frame;
    m_finder(name);
    return held(name);
}

SpriteFrame* FrameCache::held(const std::string& name) const
{
    const auto it = m_frames.find(name);
    return it == m_frames.end() ? nullptr : it->second.get();
}

void FrameCache::clear()
{
    m_frames.clear();
    m_lists.clear();
}

std::vector<std::string> FrameCache::namesOf(const std::string& listPath) const
{
    const auto it = m_lists.find(listPath);
    return it == m_lists.end() ? std::vector<std::string>() : it->second;
}

} // namespace engine

// Pictures: decoded images, textures, the frames of atlases, and the caches that hold one of each.
#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Object.h"
#include "engine/render/ContextObject.h"

#include <cstdint>
#include <functional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

struct SDL_Surface;

namespace engine {

// As the decoder has left it, since a map has 20 megabytes: RGB or RGBA from the top, rows of whole four bytes.
// Decoding may run on any thread.
class Image : public Object {
public:
    // Null for a missing or damaged picture, or without memory for it, which is logged with its reason.
    static RefPtr<Image> load(const std::string& fullPath);
    static RefPtr<Image> load(const std::string& fullPath, std::string_view bytes, bool* isDamaged = nullptr); // which were read from there
    static RefPtr<Image> decode(std::string_view bytes, const std::string& name, bool* isDamaged = nullptr);
    static RefPtr<Image> fromPixels(int width, int height, std::span<const uint8_t> rgba);

    int width() const;
    int height() const;
    bool hasOpacity() const;
    std::span<const uint8_t> pixels() const;
    // Where it was loaded from; empty for one that was made otherwise.
    const std::string& file() const { return m_file; }
    bool savePng(const std::string& path) const;

private:
    explicit Image(SDL_Surface* surface) : m_surface(surface) {}
    ~Image() override;
    SDL_Surface* m_surface;
    std::string m_file;
};

struct TextureParameters {
    enum class Filter : uint8_t { Nearest, Linear };
    enum class Wrap : uint8_t { Clamp, Repeat };
    Filter filter = Filter::Linear;
    Wrap wrapX = Wrap::Clamp;
    Wrap wrapY = Wrap::Clamp;
};

// Knows its size without a drawing context too. The pixels of a file are kept until the context has them, and read again
// when that is lost.
class Texture : public Object, private ContextObject {
public:
    static Texture* create(Image* image, bool premultiplied = false);
    // An empty sheet for pixels that are written one by one. They are in the context alone, and go with it.
    enum class Sheet : uint8_t { Coloured, White }; // with four bytes a pixel, or two: white and its opacity
    static Texture* createSheet(int size, Sheet kind);

    int pixelWidth() const { return m_width; }
    int pixelHeight() const { return m_height; }
    Size contentSize() const { return {static_cast<float>(m_width), static_cast<float>(m_height)}; }
    const std::string& path() const { return m_path; }
    void setPath(const std::string& path) { m_path = path; }

    bool isPremultiplied() const { return m_premultiplied; }
    void setPremultiplied(bool premultiplied) { m_premultiplied = premultiplied; }
    const TextureParameters& parameters() const { return m_parameters; }
    void setParameters(const TextureParameters& parameters);
    // Compressed on the phone; here an ordinary picture that asks for the other program.
    bool isEtc() const { return m_etc; }
    void setEtc(bool etc) { m_etc = etc; }

    // The name in the drawing context; made on first use, 0 without a context.
    unsigned handle();
    void writeOnSheet(int x, int y, int width, int height, const uint8_t* pixels);

private:
    ~Texture() override;
    void onContextLost() override { m_handle = 0; }
    void upload();
    RefPtr<Image> m_image;
    std::string m_file; // that has the same pixels
    Sheet m_sheet = Sheet::Coloured;
    std::string m_path;
    TextureParameters m_parameters;
    unsigned m_handle = 0;
    int m_width = 0;
    int m_height = 0;
    bool m_premultiplied = false;
    bool m_etc = false;
    bool m_parametersDirty = true;
};

// A part of a sheet. Trimmed frames keep the size of the whole picture and where their part lies in it.
class SpriteFrame : public Object {
public:
    static SpriteFrame* create(Texture* texture, const Rect& rect);
    static SpriteFrame* create(Texture* texture, const Rect& rect, bool rotated, const Vec2& offset, const Size& originalSize);

    Texture* texture() const { return m_texture; }
    const Rect& rect() const { return m_rect; } // in the sheet, from its upper left, before turning
    bool isRotated() const { return m_rotated; }
    const Vec2& offset() const { return m_offset; } // of the trimmed part's centre from the whole's
    const Size& originalSize() const { return m_originalSize; }
    const std::string& name() const { return m_name; }
    void setName(const std::string& name) { m_name = name; }

private:
    RefPtr<Texture> m_texture;
    Rect m_rect;
    Vec2 m_offset;
    Size m_originalSize;
    std::string m_name;
    bool m_rotated = false;
};

class TextureCache {
public:
    static TextureCache& instance();

    // From the file, unless it is held already under this or its full path. Null when there is none.
    Texture* add(const std::string& path);
    Texture* add(Image* image, const std::string& key);
    Texture* get(const std::string& path) const;
    // Lets go of textures that nobody else holds.
    void removeUnused();
    void clear();
    // Runs for every texture that the cache makes, with the path that was asked for.
    void setCreatedCallback(std::function<void(const std::string&, Texture*)> callback) { m_created = std::move(callback); }
    size_t count() const { return m_textures.size(); }

private:
    static std::string keyOf(const std::string& path);
    Texture* keep(const std::string& path, Texture* texture);
    std::unordered_map<std::string, RefPtr<Texture>> m_textures; // by full path
    // By full path and size: a sheet is asked for with each of its frames, and a download may still complete it.
    std::set<std::pair<std::string, int64_t>> m_damaged;
    std::function<void(const std::string&, Texture*)> m_created;
};

class FrameCache {
public:
    static FrameCache& instance();

    // Reads a ".plist" frame list; its texture is the named one, or the sheet that the list itself names.
    bool addList(const std::string& listPath);
    bool addList(const std::string& listPath, const std::string& texturePath);
    bool addList(const std::string& listPath, Texture* texture);
    bool isListLoaded(const std::string& listPath) const { return m_lists.contains(listPath); }
    // Its frames live on with those who show them.
    void removeList(const std::string& listPath);

    void add(SpriteFrame* frame, const std::string& name);
    // Null when the finder has none either.
    SpriteFrame* get(const std::string& name);
    SpriteFrame* held(const std::string& name) const;
    // Adds the list of a frame that was asked for and is not held, if there is one.
    void setFinder(std::function<void(const std::string& name)> finder) { m_finder = std::move(finder); }
    void clear();
    // The names that a list brought in.
    std::vector<std::string> namesOf(const std::string& listPath) const;

private:
    std::unordered_map<std::string, RefPtr<SpriteFrame>> m_frames;
    std::unordered_map<std::string, std::vector<std::string>> m_lists;
    std::function<void(const std::string&)> m_finder;
};

} // namespace engine

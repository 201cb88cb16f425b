/*
 * Computes pictures pixel by pixel, wraps each in a texture with one frame that covers it, and
 * puts that frame into the shared FrameCache under its name, so that widgets find it without a
 * file. Saving what the window shows is separate from this.
 */
#include "tests/support/Pictures.h"

#include "engine/base/Director.h"
#include "engine/platform/Window.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>

namespace test {

using namespace engine;

namespace {

template <class Pixel>
void add(const std::string& name, int width, int height, Pixel pixel)
{
    std::vector<uint8_t> rgba;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // Pixels are sampled at their centres, so a width of 10 runs from 0.5 to 9.5 and both
            // sides come out alike.
            const Color4B c = pixel(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
            rgba.insert(rgba.end(), {c.r, c.g, c.b, c.a});
        }
    Texture* texture = Texture::create(Image::fromPixels(width, height, std::move(rgba)));
    FrameCache::instance().add(SpriteFrame::create(texture, Rect({}, texture->contentSize())), name);
}

} // namespace

void addPlain(const std::string& name, int width, int height, const Color4B& color)
{
    add(name, width, height, [&](float, float) { return color; });
}

void addRounded(const std::string& name, int width, int height, float radius, const Color4B& color)
{
    add(name, width, height, [&](float x, float y) {
        // How far the point reaches into the corner strips, 0 between them. With width 20, radius
        // 5 and x 0.5, dx is 4.5; halfway down a tall box dy is 0, so inside is 0.5: a dark rim
        // pixel at half the colour's alpha.
        const float dx = std::max({radius - x, x - (static_cast<float>(width) - radius), 0.0f});
        const float dy = std::max({radius - y, y - (static_cast<float>(height) - radius), 0.0f});
        const float inside = radius - std::hypot(dx, dy);
        const float shade = inside < 2 ? 0.6f : 1;
        const auto part = [&](uint8_t c) { return static_cast<uint8_t>(static_cast<float>(c) * shade); };
        return Color4B(part(color.r), part(color.g), part(color.b), static_cast<uint8_t>(std::clamp(inside, 0.0f, 1.0f) * color.a));
    });
}

void saveToGallery(const std::string& name)
{
    const char* gallery = std::getenv("GALLERY");
    if (!gallery) return;
    std::filesystem::create_directories(gallery);
    Director::instance().window()->savePicture(std::string(gallery) + "/" + name + ".png");
}

} // namespace test

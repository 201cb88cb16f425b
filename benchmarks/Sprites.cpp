// What it costs to draw many sprites.
#include "benchmarks/Bench.h"
#include "benchmarks/Stage.h"

#include "engine/node/Sprite.h"

#include <GLES2/gl2.h>
#include <SDL.h>

#include <cmath>

using namespace engine;

namespace {

constexpr float kWidth = bench::Stage::kWidth, kHeight = bench::Stage::kHeight;
constexpr int kSheet = 256, kFrame = 32, kFrames = 64;

// The same sheet for both: 64 frames of different colours, half transparent.
RefPtr<Image> sheet()
{
    std::vector<uint8_t> pixels;
    for (int y = 0; y < kSheet; ++y)
        for (int x = 0; x < kSheet; ++x)
            pixels.insert(pixels.end(), {static_cast<uint8_t>(x / kFrame * 32), static_cast<uint8_t>(y / kFrame * 32), 128, 128});
    return Image::fromPixels(kSheet, kSheet, std::move(pixels));
}

// Where every sprite stands in a frame; worked out before the clock runs.
struct Place {
    float x, y, degrees;
};

std::vector<Place> placesOf(int count, int frame)
{
    std::vector<Place> places;
    const auto f = static_cast<float>(frame);
    for (int i = 0; i < count; ++i) {
        const auto s = static_cast<float>(i);
        places.push_back({std::fmod(s * 37 + f * 3, kWidth), std::fmod(s * 23 + f * 2, kHeight), std::fmod(s * 11 + f * 5, 360.0f)});
    }
    return places;
}

Rect frameOf(int sprite)
{
    const int across = kSheet / kFrame;
    return {static_cast<float>(sprite % across * kFrame), static_cast<float>(sprite / across % across * kFrame), kFrame, kFrame};
}

class Crowd : private bench::Stage {
public:
    explicit Crowd(int count)
    {
        Texture* texture = Texture::create(sheet().get());
        std::vector<SpriteFrame*> frames;
        for (int i = 0; i < kFrames; ++i) frames.push_back(SpriteFrame::create(texture, frameOf(i)));
        for (int i = 0; i < count; ++i) {
            sprites.push_back(Sprite::create(frames[static_cast<size_t>(i % kFrames)]));
            scene().addChild(sprites.back());
        }
        frame(1, 0);
    }

    // Every `step`th sprite moves and turns.
    double frame(size_t step, int number)
    {
        const std::vector<Place> places = placesOf(static_cast<int>(sprites.size()), number);
        const double start = bench::cpuTime();
        for (size_t i = 0; i < sprites.size(); i += step) {
            sprites[i]->setPosition(places[i].x, places[i].y);
            sprites[i]->setRotation(places[i].degrees);
        }
        return bench::cpuTime() - start + draw();
    }

private:
    std::vector<Sprite*> sprites;
};

// The library's own renderer in a window of its own.
class Reference {
public:
    explicit Reference(int count) : m_count(count)
    {
        SDL_Window* ours = SDL_GL_GetCurrentWindow();
        SDL_GLContext context = SDL_GL_GetCurrentContext();
        SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
        SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
        m_window = SDL_CreateWindow("reference", 0, 0, static_cast<int>(kWidth), static_cast<int>(kHeight), SDL_WINDOW_OPENGL);
        m_renderer = SDL_CreateRenderer(m_window, -1, SDL_RENDERER_ACCELERATED);
        const RefPtr<Image> image = sheet();
        m_texture = SDL_CreateTexture(m_renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, kSheet, kSheet);
        SDL_UpdateTexture(m_texture, nullptr, image->pixels().data(), kSheet * 4);
        SDL_SetTextureBlendMode(m_texture, SDL_BLENDMODE_BLEND);
        SDL_GL_MakeCurrent(ours, context);
    }

    double frame(int number)
    {
        SDL_Window* ours = SDL_GL_GetCurrentWindow();
        SDL_GLContext context = SDL_GL_GetCurrentContext();
        const std::vector<Place> places = placesOf(m_count, number);
        const double start = bench::cpuTime();
        for (int i = 0; i < m_count; ++i) {
            const Place& place = places[static_cast<size_t>(i)];
            const Rect frame = frameOf(i);
            const SDL_Rect source{static_cast<int>(frame.x), static_cast<int>(frame.y), kFrame, kFrame};
            const SDL_FRect target{place.x - kFrame / 2, kHeight - place.y - kFrame / 2, kFrame, kFrame};
            SDL_RenderCopyExF(m_renderer, m_texture, &source, &target, place.degrees, nullptr, SDL_FLIP_NONE);
        }
        const double seconds = bench::cpuTime() - start;
        SDL_RenderPresent(m_renderer);
        glFinish();
        SDL_GL_MakeCurrent(ours, context);
        return seconds;
    }

private:
    int m_count;
    SDL_Window* m_window;
    SDL_Renderer* m_renderer;
    SDL_Texture* m_texture;
};

} // namespace

BENCH(sprites, 1.0, "10,000 calls of SDL_RenderCopyExF for the same picture")
{
    constexpr int kCount = 10000;
    Crowd crowd(kCount);
    Reference reference(kCount);
    int ours = 0, theirs = 0;
    return bench::ratioOfTimes([&] { return crowd.frame(1, ++ours); }, [&] { return reference.frame(++theirs); });
}

BENCH(nodes, 0.5, "all 20,000 sprites moving, instead of 1 % of them")
{
    constexpr int kCount = 20000;
    Crowd crowd(kCount);
    int number = 0;
    return bench::ratioOfTimes([&] { return crowd.frame(100, ++number); }, [&] { return crowd.frame(1, ++number); });
}

// Starts the 2D layer alone: an off-screen window, an empty scene, frames stepped by hand.
#pragma once

#include "engine/base/Clock.h"
#include "engine/base/Color.h"
#include "engine/base/Director.h"
#include "engine/node/Layer.h"
#include "engine/render/Texture.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <ostream>
#include <string>
#include <vector>

namespace engine {

// So that a failed comparison shows its values.
inline void PrintTo(const Color4B& c, std::ostream* out) { *out << int(c.r) << ' ' << int(c.g) << ' ' << int(c.b) << ' ' << int(c.a); }
inline void PrintTo(const Vec2& v, std::ostream* out) { *out << v.x << ", " << v.y; }
inline void PrintTo(const Size& s, std::ostream* out) { *out << s.width << " x " << s.height; }

} // namespace engine

namespace test {

class EngineTest : public testing::Test {
protected:
    static constexpr float kWidth = 480, kHeight = 320;

    void SetUp() override;
    void TearDown() override;

    void step(int frames = 1, float seconds = 1 / 60.0f);
    // What the last frame shows at a design point.
    engine::Color4B colorAt(const engine::Vec2& point);
    engine::Color4B colorAt(float x, float y) { return colorAt(engine::Vec2(x, y)); }
    // Each channel within a few steps; drawing rounds.
    testing::AssertionResult shows(const engine::Vec2& point, const engine::Color4B& color, int tolerance = 3);

    // One finger, in design points.
    void press(const engine::Vec2& point);
    void drag(const engine::Vec2& point);
    void lift(const engine::Vec2& point);
    // After a look at what has come there.
    void tap(const engine::Vec2& point)
    {
        engine::advanceTime(0.5);
        press(point);
        lift(point);
    }

    // A picture made of code: the colour of each pixel, counted from the upper left.
    static engine::Texture* picture(int width, int height, const std::function<engine::Color4B(int x, int y)>& pixel);
    static engine::Texture* picture(int width, int height, const engine::Color4B& color);
    // A file in this test's own folder, which is the first search path; returns its full path.
    std::string write(const std::string& name, std::string_view bytes) const;
    bool logged(const std::string& text) const;
    // Keeps the last frame as a picture when GALLERY names a folder.
    void show(const std::string& name);

    engine::Scene* scene = nullptr;
    std::filesystem::path folder;
    std::vector<std::string> log;

private:
    std::vector<uint8_t> m_pixels; // of the last frame, read when first asked for
};

} // namespace test

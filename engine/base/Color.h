// Colours in bytes, as layouts and labels use them, and in floats, as shapes do.
#pragma once

#include <cstdint>

namespace engine {

struct Color3B {
    uint8_t r = 255, g = 255, b = 255;
    constexpr bool operator==(const Color3B&) const = default;
};

struct Color4B {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    constexpr Color4B() = default;
    constexpr Color4B(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha = 255) : r(red), g(green), b(blue), a(alpha) {}
    constexpr explicit Color4B(const Color3B& c, uint8_t alpha = 255) : r(c.r), g(c.g), b(c.b), a(alpha) {}
    constexpr bool operator==(const Color4B&) const = default;
};

struct Color4F {
    float r = 1, g = 1, b = 1, a = 1;
    constexpr Color4F() = default;
    constexpr Color4F(float red, float green, float blue, float alpha = 1) : r(red), g(green), b(blue), a(alpha) {}
    constexpr explicit Color4F(const Color4B& c) : r(c.r / 255.0f), g(c.g / 255.0f), b(c.b / 255.0f), a(c.a / 255.0f) {}
    constexpr bool operator==(const Color4F&) const = default;
};

} // namespace engine

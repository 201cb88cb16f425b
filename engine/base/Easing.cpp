#include "engine/base/Easing.h"

#include "engine/base/Geometry.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr float kFarthest = 8; // where exponential curves still have a value

float bounceOut(float t)
{
    constexpr float k = 7.5625f;
    if (t < 1 / 2.75f) return k * t * t;
    if (t < 2 / 2.75f) {
        t -= 1.5f / 2.75f;
        return k * t * t + 0.75f;
    }
    if (t < 2.5f / 2.75f) {
        t -= 2.25f / 2.75f;
        return k * t * t + 0.9375f;
    }
    t -= 2.625f / 2.75f;
    return k * t * t + 0.984375f;
}

float inOut(float t, float power)
{
    t *= 2;
    return t < 1 ? 0.5f * std::pow(t, power) : 1 - 0.5f * std::pow(std::fabs(2 - t), power);
}

} // namespace

float ease(Ease curve, float t)
{
    // Curves have no value at infinity; the far ends stand for it.
    if (std::isnan(t)) return 0;
    if (std::isinf(t)) t = t > 0 ? 1.0f : 0.0f;
    switch (curve) {
    case Ease::SineIn: return 1 - std::cos(t * kPi / 2);
    case Ease::SineOut: return std::sin(t * kPi / 2);
    case Ease::SineInOut: return 0.5f * (1 - std::cos(t * kPi));
    case Ease::QuadIn: return t * t;
    case Ease::QuadOut: return t * (2 - t);
    case Ease::QuadInOut: return inOut(t, 2);
    case Ease::CubicIn: return t * t * t;
    case Ease::CubicOut: {
        const float u = t - 1;
        return u * u * u + 1;
    }
    case Ease::CubicInOut: return inOut(t, 3);
    case Ease::ExponentialIn: return t == 0 ? 0 : std::pow(2.0f, 10 * (std::min(t, kFarthest) - 1));
    case Ease::ExponentialOut: return t == 1 ? 1 : 1 - std::pow(2.0f, -10 * std::max(t, -kFarthest));
    case Ease::BounceOut: return bounceOut(t);
    case Ease::Linear: break;
    }
    return t;
}

} // namespace engine

// Progress curves, usable without any action. Progress may lie outside 0..1, also infinitely far.
#pragma once

namespace engine {

enum class Ease {
    Linear = 0,
    SineIn = 1,
    SineOut = 2,
    SineInOut = 3,
    QuadIn = 4,
    QuadOut = 5,
    QuadInOut = 6,
    CubicIn = 7,
    CubicOut = 8,
    CubicInOut = 9,
    ExponentialIn = 10,
    ExponentialOut = 11,
    BounceOut = 12,
};

float ease(Ease curve, float progress);
// A number that names no curve is linear.
inline float ease(int curve, float progress) { return ease(static_cast<Ease>(curve), progress); }

} // namespace engine

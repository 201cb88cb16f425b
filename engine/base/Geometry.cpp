/*
 * Turns and normalises vectors, bounds transformed rectangles and inverts affine transforms; each
 * function returns a new value and changes nothing.
 */
#include "engine/base/Geometry.h"

#include <algorithm>

namespace engine {

Vec2 Vec2::rotated(float radians) const
{
    const float s = std::sin(radians);
    const float c = std::cos(radians);
    return {x * c - y * s, x * s + y * c};
}

Vec2 Vec2::normalized() const
{
    const float l = length();
    return l > 0 ? *this / l : Vec2();
}

Rect AffineTransform::apply(const Rect& r) const
{
    // All four corners are needed, since a turn or a negative scale can make any of them the
    // lowest or the leftmost.
    const Vec2 corners[] = {apply(Vec2(r.x, r.y)), apply(Vec2(r.maxX(), r.y)), apply(Vec2(r.x, r.maxY())), apply(Vec2(r.maxX(), r.maxY()))};
    Vec2 low = corners[0];
    Vec2 high = corners[0];
    for (const Vec2& p : corners) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

AffineTransform AffineTransform::inverted() const
{
    const float determinant = a * d - b * c;
    if (determinant == 0 || !std::isfinite(determinant)) return {};
    const float k = 1 / determinant;
    // With scale 2 and tx 10 the determinant is 4 and k is 0.25, so the inverse has scale 0.5 and
    // tx -5, which takes 20 back to 5.
    return {d * k, -b * k, -c * k, a * k, (c * ty - d * tx) * k, (b * tx - a * ty) * k};
}

} // namespace engine

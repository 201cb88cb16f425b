// Points, sizes, rectangles and affine transforms in design points: origin at the lower left, y up.
#pragma once

#include <cmath>

namespace engine {

// The compound operators change the vector in place and return it for chaining; the others leave
// it alone and return a new one.
struct Vec2 {
    float x = 0, y = 0;

    constexpr Vec2() = default;
    constexpr Vec2(float px, float py) : x(px), y(py) {}

    constexpr Vec2 operator+(const Vec2& o) const { return {x + o.x, y + o.y}; }
    constexpr Vec2 operator-(const Vec2& o) const { return {x - o.x, y - o.y}; }
    constexpr Vec2 operator-() const { return {-x, -y}; }
    constexpr Vec2 operator*(float s) const { return {x * s, y * s}; }
    // Does not check s: who divides rules out zero first, as normalized() does.
    constexpr Vec2 operator/(float s) const { return {x / s, y / s}; }
    Vec2& operator+=(const Vec2& o)
    {
        x += o.x;
        y += o.y;
        return *this;
    }
    Vec2& operator-=(const Vec2& o)
    {
        x -= o.x;
        y -= o.y;
        return *this;
    }
    Vec2& operator*=(float s)
    {
        x *= s;
        y *= s;
        return *this;
    }
    // Compares exactly, with no tolerance, so results that differ by rounding alone are unequal.
    constexpr bool operator==(const Vec2&) const = default;

    // Positive when the two point less than 90 degrees apart, 0 when they are perpendicular,
    // negative beyond that.
    constexpr float dot(const Vec2& o) const { return x * o.x + y * o.y; }
    float length() const { return std::sqrt(x * x + y * y); }
    float distance(const Vec2& o) const { return (*this - o).length(); }
    // About the origin, counter-clockwise.
    Vec2 rotated(float radians) const;
    // A zero vector stays zero.
    Vec2 normalized() const;
};

struct Vec3 {
    float x = 0, y = 0, z = 0;

    constexpr Vec3() = default;
    constexpr Vec3(float px, float py, float pz) : x(px), y(py), z(pz) {}
    constexpr bool operator==(const Vec3&) const = default;
};

struct Vec4 {
    float x = 0, y = 0, z = 0, w = 0;
    constexpr bool operator==(const Vec4&) const = default;
};

struct Size {
    float width = 0, height = 0;

    constexpr Size() = default;
    constexpr Size(float w, float h) : width(w), height(h) {}
    constexpr Size operator*(float s) const { return {width * s, height * s}; }
    constexpr bool operator==(const Size&) const = default;
};

// Kept as a corner and a size; the far edges are worked out on demand. contains() counts on a size
// that is not negative: with width -5 the right edge lies left of x, and no point is inside.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    constexpr Rect() = default;
    constexpr Rect(float px, float py, float w, float h) : x(px), y(py), width(w), height(h) {}
    constexpr Rect(const Vec2& origin, const Size& size) : x(origin.x), y(origin.y), width(size.width), height(size.height) {}
    constexpr bool operator==(const Rect&) const = default;

    constexpr Vec2 origin() const { return {x, y}; }
    constexpr Size size() const { return {width, height}; }
    constexpr float minX() const { return x; }
    constexpr float minY() const { return y; }
    constexpr float midX() const { return x + width / 2; }
    constexpr float midY() const { return y + height / 2; }
    constexpr float maxX() const { return x + width; }
    constexpr float maxY() const { return y + height; }
    // All four edges belong to the rectangle.
    constexpr bool contains(const Vec2& p) const { return p.x >= x && p.x <= maxX() && p.y >= y && p.y <= maxY(); }
    // Rules out the four ways to lie apart. The comparisons are strict, so touching counts: a
    // rectangle from x 0 to 10 meets one that starts at 10, if they meet in y as well.
    constexpr bool intersects(const Rect& o) const { return !(maxX() < o.x || o.maxX() < x || maxY() < o.y || o.maxY() < y); }
};

// x' = a*x + c*y + tx, y' = b*x + d*y + ty
struct AffineTransform {
    // The defaults are the identity, which leaves points where they are.
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    constexpr bool operator==(const AffineTransform&) const = default;
    // Adds the translation, so this is for positions. An offset v is carried by apply(v) -
    // apply(Vec2()), where the translation cancels out.
    constexpr Vec2 apply(const Vec2& p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    // The smallest upright rectangle round the transformed one.
    Rect apply(const Rect& r) const;
    // A transform that cannot be undone (scale 0) gives the identity.
    AffineTransform inverted() const;
    // First `inner`, then this.
    constexpr AffineTransform operator*(const AffineTransform& inner) const
    {
        // The inner translation goes through this matrix before the outer one is added, so order
        // matters: scale 2 times a move by 5 gives tx 2 * 5 + 0 = 10, while the move times the
        // scale gives tx 5.
        return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
                b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
    }
};

constexpr float kPi = 3.14159265358979f;
// 90 gives about 1.5708. Vec2::rotated() takes radians, so angles in degrees go through here
// first.
constexpr float toRadians(float degrees) { return degrees * (kPi / 180.0f); }

} // namespace engine

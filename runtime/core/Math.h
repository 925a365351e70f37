// Vectors, colours, boxes and the 2D transform that every object's place is made of.
#pragma once

#include <algorithm>
#include <cmath>
#include <compare>
#include <limits>

namespace Runtime {

struct Vec2 {
    float x = 0, y = 0;

    friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vec2 operator*(Vec2 a, float s) { return {a.x * s, a.y * s}; }
    // Part by part, not a dot product: (2, 3) * (4, 5) is (8, 15).
    friend Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
    friend Vec2 operator/(Vec2 a, float s) { return {a.x / s, a.y / s}; }
    Vec2 operator-() const { return {-x, -y}; }
    Vec2& operator+=(Vec2 b) { return *this = *this + b; }
    Vec2& operator-=(Vec2 b) { return *this = *this - b; }
    friend bool operator==(Vec2, Vec2) = default;

    // hypot does not overflow where the squares of large parts would.
    float Length() const { return std::hypot(x, y); }
};

struct Vec3 {
    float x = 0, y = 0, z = 0;

    constexpr Vec3() = default;
    constexpr Vec3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    // Not explicit, so a Vec2 can be given where a Vec3 is expected; its depth is then 0.
    constexpr Vec3(Vec2 v, float z = 0) : x(v.x), y(v.y), z(z) {}

    friend Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vec3 operator*(Vec3 a, float s) { return {a.x * s, a.y * s, a.z * s}; }
    friend Vec3 operator/(Vec3 a, float s) { return {a.x / s, a.y / s, a.z / s}; }
    Vec3 operator-() const { return {-x, -y, -z}; }
    Vec3& operator+=(Vec3 b) { return *this = *this + b; }
    Vec3& operator-=(Vec3 b) { return *this = *this - b; }
    friend bool operator==(Vec3, Vec3) = default;

    Vec2 XY() const { return {x, y}; }
    float Length() const { return std::hypot(x, y, z); }
};

inline float Clamp01(float t) {
    return std::clamp(t, 0.0f, 1.0f);
}
// Does not clamp t: Lerp(10, 20, 1.5) is 25. Use Clamp01 first where the ends must hold.
inline float Lerp(float a, float b, float t) {
    return a + (b - a) * t;
}
inline Vec2 Lerp(Vec2 a, Vec2 b, float t) {
    return a + (b - a) * t;
}
inline Vec3 Lerp(Vec3 a, Vec3 b, float t) {
    return a + (b - a) * t;
}
inline constexpr float Pi = 3.14159265358979f;
inline float Radians(float degrees) {
    return degrees * (Pi / 180);
}
inline float Degrees(float radians) {
    return radians * (180 / Pi);
}

// Not premultiplied, each part from 0 to 1.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    // Sums are not clamped and can leave the range from 0 to 1.
    friend Color operator+(Color p, Color q) { return {p.r + q.r, p.g + q.g, p.b + q.b, p.a + q.a}; }
    friend Color operator*(Color p, Color q) { return {p.r * q.r, p.g * q.g, p.b * q.b, p.a * q.a}; }
    friend bool operator==(Color, Color) = default;

    static constexpr Color White() { return {1, 1, 1, 1}; }
    static constexpr Color Black() { return {0, 0, 0, 1}; }
    static constexpr Color Clear() { return {0, 0, 0, 0}; }
};
// Alpha and colour move apart from each other: halfway from White to Clear is 0.5 in all four
// parts, a half-transparent grey. To fade without darkening, go to the same colour WithAlpha(0).
inline Color Lerp(Color p, Color q, float t) {
    return {Lerp(p.r, q.r, t), Lerp(p.g, q.g, t), Lerp(p.b, q.b, t), Lerp(p.a, q.a, t)};
}

// An axis-aligned box. An empty one (the default) contains nothing and vanishes in a union.
struct Box {
    // Minimum and maximum start at the wrong ends of the range, so the first point included
    // becomes both.
    Vec2 min{std::numeric_limits<float>::max(), std::numeric_limits<float>::max()};
    Vec2 max{std::numeric_limits<float>::lowest(), std::numeric_limits<float>::lowest()};

    // A negative size gives an empty box.
    static Box FromSize(Vec2 corner, Vec2 size) { return {corner, corner + size}; }
    static Box Around(Vec2 center, Vec2 size) { return {center - size * 0.5f, center + size * 0.5f}; }

    // A box around a single point has no size but is not empty, as only max below min counts.
    bool IsEmpty() const { return max.x < min.x || max.y < min.y; }
    // Without the check, the default box would give a hugely negative size.
    Vec2 Size() const { return IsEmpty() ? Vec2{} : max - min; }
    // Means little for an empty box: the extremes of the default one cancel out to (0, 0).
    Vec2 Center() const { return (min + max) * 0.5f; }
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    // The edges belong to the box.
    bool Contains(Vec2 p) const { return p.x >= min.x && p.y >= min.y && p.x <= max.x && p.y <= max.y; }
    // Boxes that only touch overlap too, as one from 0 to 1 and one from 1 to 2 do.
    bool Overlaps(const Box& o) const {
        return min.x <= o.max.x && o.min.x <= max.x && min.y <= o.max.y && o.min.y <= max.y;
    }
    void Include(Vec2 p) {
        min = {std::min(min.x, p.x), std::min(min.y, p.y)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y)};
    }
    void Include(const Box& o) {
        // The corners of an empty box are extreme values; including them would stretch this one
        // over the whole float range.
        if (!o.IsEmpty()) Include(o.min), Include(o.max);
    }
    friend bool operator==(const Box&, const Box&) = default;
};

// Maps local to parent or world coordinates: x' = a x + c y + tx, y' = b x + d y + ty. Depth only adds up.
struct Affine {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0, tz = 0;

    Vec2 Apply(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    Vec3 Apply(Vec3 p) const { return {Apply(p.XY()), p.z + tz}; }
    // Leaves out the translation, for offsets and directions that have no place of their own.
    Vec2 ApplyDirection(Vec2 p) const { return {a * p.x + c * p.y, b * p.x + d * p.y}; }
    Box Apply(const Box& box) const {
        Box out;
        if (box.IsEmpty()) return out;
        // All four corners are needed, because a rotation can make any of them the outermost. A
        // square of side 2 turned by 45 degrees gives a box of side 2.83.
        for (Vec2 corner : {box.min, Vec2{box.max.x, box.min.y}, box.max, Vec2{box.min.x, box.max.y}})
            out.Include(Apply(corner));
        return out;
    }
    // First the right one, then this one.
    friend Affine operator*(const Affine& l, const Affine& r) {
        // The right one's translation goes through the left one's scale and rotation. With a = d =
        // 2 and tx = 10 on the left and tx = 3 on the right, the new tx is 2 * 3 + 10 = 16.
        // Swapping the two gives another result.
        return {l.a * r.a + l.c * r.b,
                l.b * r.a + l.d * r.b,
                l.a * r.c + l.c * r.d,
                l.b * r.c + l.d * r.d,
                l.a * r.tx + l.c * r.ty + l.tx,
                l.b * r.tx + l.d * r.ty + l.ty,
                l.tz + r.tz};
    }
    // A transform without area (scale 0) has no inverse: it gives one that maps everything to 0.
    Affine Inverse() const {
        float det = a * d - b * c;
        if (det == 0) return {0, 0, 0, 0, 0, 0, -tz};
        float i = 1 / det;
        // The translation is undone after scale and rotation are. For a = d = 2 and tx = 10, i is
        // 0.25, the new a is 0.5 and the new tx is -5, so 16 goes back to 3.
        return {d * i, -b * i, -c * i, a * i, (c * ty - d * tx) * i, (b * tx - a * ty) * i, -tz};
    }
};

}

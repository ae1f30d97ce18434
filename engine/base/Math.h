// Vector math. Coordinates are left-handed: x right, y up, z forward. Angles are in degrees; a positive yaw
// turns right.
#pragma once

#include <cmath>
#include <cstdint>

namespace engine {

inline constexpr float kPi = 3.14159265f;
inline constexpr float kRadians = kPi / 180.0f;  // degrees * kRadians = radians
inline constexpr float kDegrees = 180.0f / kPi;

struct Vector2 {
    float x = 0, y = 0;

    friend bool operator==(const Vector2&, const Vector2&) = default;
    Vector2& operator+=(Vector2 o) { return x += o.x, y += o.y, *this; }
    Vector2& operator-=(Vector2 o) { return x -= o.x, y -= o.y, *this; }
    Vector2& operator*=(float f) { return x *= f, y *= f, *this; }
    friend Vector2 operator+(Vector2 a, Vector2 b) { return a += b; }
    friend Vector2 operator-(Vector2 a, Vector2 b) { return a -= b; }
    friend Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
    friend Vector2 operator*(Vector2 a, float f) { return a *= f; }
    friend Vector2 operator*(float f, Vector2 a) { return a *= f; }
    friend Vector2 operator/(Vector2 a, float f) { return {a.x / f, a.y / f}; }
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    static constexpr Vector3 Zero() { return {}; }
    static constexpr Vector3 One() { return {1, 1, 1}; }
    static constexpr Vector3 Right() { return {1, 0, 0}; }
    static constexpr Vector3 Up() { return {0, 1, 0}; }
    static constexpr Vector3 Forward() { return {0, 0, 1}; }

    friend bool operator==(const Vector3&, const Vector3&) = default;
    Vector3& operator+=(Vector3 o) { return x += o.x, y += o.y, z += o.z, *this; }
    Vector3& operator-=(Vector3 o) { return x -= o.x, y -= o.y, z -= o.z, *this; }
    Vector3& operator*=(float f) { return x *= f, y *= f, z *= f, *this; }
    friend Vector3 operator+(Vector3 a, Vector3 b) { return a += b; }
    friend Vector3 operator-(Vector3 a, Vector3 b) { return a -= b; }
    friend Vector3 operator-(Vector3 a) { return {-a.x, -a.y, -a.z}; }
    friend Vector3 operator*(Vector3 a, float f) { return a *= f; }
    friend Vector3 operator*(float f, Vector3 a) { return a *= f; }
    friend Vector3 operator/(Vector3 a, float f) { return {a.x / f, a.y / f, a.z / f}; }
};

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;
    friend bool operator==(const Vector4&, const Vector4&) = default;
};

inline float Dot(Vector2 a, Vector2 b) {
    return a.x * b.x + a.y * b.y;
}
inline float Dot(Vector3 a, Vector3 b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Vector3 Cross(Vector3 a, Vector3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
/// Component-wise minimum and maximum.
inline Vector3 ComponentMin(Vector3 a, Vector3 b) {
    return {b.x < a.x ? b.x : a.x, b.y < a.y ? b.y : a.y, b.z < a.z ? b.z : a.z};
}
inline Vector3 ComponentMax(Vector3 a, Vector3 b) {
    return {a.x < b.x ? b.x : a.x, a.y < b.y ? b.y : a.y, a.z < b.z ? b.z : a.z};
}
/// Component-wise product.
inline Vector3 Scale(Vector3 a, Vector3 b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
inline float Length(Vector2 v) {
    return std::sqrt(Dot(v, v));
}
inline float Length(Vector3 v) {
    return std::sqrt(Dot(v, v));
}
inline float Distance(Vector2 a, Vector2 b) {
    return Length(a - b);
}
inline float Distance(Vector3 a, Vector3 b) {
    return Length(a - b);
}
/// A zero (or nearly zero) vector gives zero.
Vector2 Normalized(Vector2 v);
Vector3 Normalized(Vector3 v);
/// Projects `v` onto the plane through the origin with this normal (of any length).
Vector3 ProjectOnPlane(Vector3 v, Vector3 normal);
/// The angle between two directions, 0 to 180.
float Angle(Vector3 a, Vector3 b);

/// A rotation. `a * b` rotates by b first, then by a.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static constexpr Quaternion Identity() { return {}; }
    /// Roll around z first, then pitch around x, then yaw around y.
    static Quaternion Euler(Vector3 degrees);
    static Quaternion Euler(float pitch, float yaw, float roll) { return Euler({pitch, yaw, roll}); }
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    /// Rotates z to `forward` and y as close to `up` as possible; a zero direction gives the identity.
    static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3::Up());
    static Quaternion FromTo(Vector3 from, Vector3 to);

    friend bool operator==(const Quaternion&, const Quaternion&) = default;
    friend Quaternion operator*(Quaternion a, Quaternion b) {
        return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
                a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
    }
    friend Vector3 operator*(Quaternion q, Vector3 v) {
        const Vector3 axis = {q.x, q.y, q.z};
        const Vector3 t = Cross(axis, v) * 2;
        return v + t * q.w + Cross(axis, t);
    }
};

Quaternion Inverse(Quaternion q);
Quaternion Normalized(Quaternion q);
/// Pitch, yaw and roll, each in 0..360.
Vector3 EulerAngles(Quaternion q);
float Angle(Quaternion a, Quaternion b);

/// Interpolations clamp `t` to 0..1; the Unclamped form does not.
inline float Clamp(float value, float low, float high) {
    return value < low ? low : value > high ? high : value;
}
inline float Clamp01(float value) {
    return Clamp(value, 0, 1);
}
float Lerp(float a, float b, float t);
Vector2 Lerp(Vector2 a, Vector2 b, float t);
Vector3 Lerp(Vector3 a, Vector3 b, float t);
inline float LerpUnclamped(float a, float b, float t) {
    return a + (b - a) * t;
}
inline Vector3 LerpUnclamped(Vector3 a, Vector3 b, float t) {
    return a + (b - a) * t;
}
/// Cubic Hermite easing from 0 to 1.
inline float SmoothStep(float t) {
    t = Clamp01(t);
    return t * t * (3 - 2 * t);
}
/// Where `value` lies between a and b, as 0..1; 0 when they are equal.
float InverseLerp(float a, float b, float value);
/// Turns the shorter way round.
float LerpAngle(float a, float b, float t);
Quaternion Slerp(Quaternion a, Quaternion b, float t);
/// Moves by at most `step`, without overshooting.
float MoveTowards(float from, float to, float step);
Vector2 MoveTowards(Vector2 from, Vector2 to, float step);
Vector3 MoveTowards(Vector3 from, Vector3 to, float step);
float MoveTowardsAngle(float from, float to, float step);
Quaternion RotateTowards(Quaternion from, Quaternion to, float degrees);
/// The shortest turn from one angle to the other, -180..180.
float DeltaAngle(float from, float to);
/// `value` wrapped into 0..length.
float Repeat(float value, float length);
/// Moves `from` towards `to` with a critically damped spring; the caller keeps `speed` between calls.
float SmoothDamp(float from, float to, float& speed, float seconds, float dt, float maxSpeed = INFINITY);
Vector3 SmoothDamp(Vector3 from, Vector3 to, Vector3& speed, float seconds, float dt,
                   float maxSpeed = INFINITY);
/// Deterministic 2D gradient noise in 0..1.
float PerlinNoise(float x, float y);

/// Rounds half to even: 0.5 gives 0, 1.5 gives 2.
float Round(float value);
double Round(double value);
int RoundToInt(float value);
int RoundToInt(double value);
/// Truncates towards zero and saturates; NaN gives 0.
int TruncateToInt(double value);

/// Column-major, as OpenGL expects; transforms column vectors.
struct Matrix4 {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static Matrix4 Compose(Vector3 position, Quaternion rotation, Vector3 scale);
    friend Matrix4 operator*(const Matrix4& a, const Matrix4& b);
    friend bool operator==(const Matrix4&, const Matrix4&) = default;
    Vector3 Translation() const { return {m[12], m[13], m[14]}; }
    /// Ignores the translation.
    Vector3 Direction(Vector3 d) const {
        return {m[0] * d.x + m[4] * d.y + m[8] * d.z, m[1] * d.x + m[5] * d.y + m[9] * d.z,
                m[2] * d.x + m[6] * d.y + m[10] * d.z};
    }
    Vector3 Point(Vector3 p) const { return Direction(p) + Translation(); }
    /// With perspective division.
    Vector3 Project(Vector3 p) const;
};
Matrix4 Inverse(const Matrix4& m);

/// RGBA, 0..1 (HDR colours may exceed 1).
struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    static constexpr Color White() { return {}; }
    static constexpr Color Black() { return {0, 0, 0, 1}; }
    static constexpr Color Clear() { return {0, 0, 0, 0}; }
    friend bool operator==(const Color&, const Color&) = default;
    friend Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
};
Color Lerp(Color a, Color b, float t);

/// RGBA with 8 bits per channel.
struct Color32 {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;
    friend bool operator==(const Color32&, const Color32&) = default;
};
Color32 ToColor32(Color color);
Color ToColor(Color32 color);

/// A rectangle by its lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    Vector2 Min() const { return {x, y}; }
    Vector2 Max() const { return {x + width, y + height}; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    Vector2 Size() const { return {width, height}; }
    bool Contains(Vector2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
    friend bool operator==(const Rect&, const Rect&) = default;
};
/// Without an area when they don't overlap.
Rect Intersection(const Rect& a, const Rect& b);

/// An axis-aligned bounding box (AABB) by its centre and half size.
struct Bounds {
    Vector3 center, extents;
    static Bounds FromMinMax(Vector3 min, Vector3 max) { return {(min + max) / 2, (max - min) / 2}; }
    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    Vector3 Size() const { return extents * 2; }
    bool Contains(Vector3 p) const;
    bool Intersects(const Bounds& other) const;
    /// Grows to contain the point or box.
    void Include(Vector3 p);
    void Include(const Bounds& other);
    friend bool operator==(const Bounds&, const Bounds&) = default;
};
/// The AABB of a transformed box.
Bounds Transformed(const Bounds& box, const Matrix4& transform);

struct Ray {
    Vector3 origin, direction;  // the direction is normalized
    Vector3 At(float distance) const { return origin + direction * distance; }
};

}  // namespace engine

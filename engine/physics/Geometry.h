// Geometric primitives shared by the shapes.
#pragma once

#include <algorithm>

#include "engine/base/Math.h"

namespace engine {

/// Four floats in one SIMD register.
using Float4 = float __attribute__((vector_size(16)));

/// As x, y, z and an unused lane.
inline Float4 ToFloat4(Vector3 v) {
    return Float4{v.x, v.y, v.z, 0};
}

inline Float4 Min(Float4 a, Float4 b) {
    return a < b ? a : b;
}
inline Float4 Max(Float4 a, Float4 b) {
    return a > b ? a : b;
}

/// Whether two AABBs overlap, tested on all axes at once.
inline bool BoxesOverlap(Float4 minA, Float4 maxA, Float4 minB, Float4 maxB) {
    const auto onAxis = (minA <= maxB) & (maxA >= minB);
    return (onAxis[0] & onAxis[1] & onAxis[2]) != 0;
}

/// A rigid transform as basis and origin: cheaper than a quaternion when many points are transformed.
struct Pose {
    Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin;

    static Pose At(Vector3 position, Quaternion q) {
        return {{1 - 2 * (q.y * q.y + q.z * q.z), 2 * (q.x * q.y + q.w * q.z), 2 * (q.x * q.z - q.w * q.y)},
                {2 * (q.x * q.y - q.w * q.z), 1 - 2 * (q.x * q.x + q.z * q.z), 2 * (q.y * q.z + q.w * q.x)},
                {2 * (q.x * q.z + q.w * q.y), 2 * (q.y * q.z - q.w * q.x), 1 - 2 * (q.x * q.x + q.y * q.y)},
                position};
    }
    friend bool operator==(const Pose&, const Pose&) = default;
    Vector3 DirectionToWorld(Vector3 v) const { return x * v.x + y * v.y + z * v.z; }
    Vector3 DirectionToLocal(Vector3 v) const { return {Dot(x, v), Dot(y, v), Dot(z, v)}; }
    Vector3 ToWorld(Vector3 point) const { return origin + DirectionToWorld(point); }
    Vector3 ToLocal(Vector3 point) const { return DirectionToLocal(point - origin); }
    /// Composition: `inner` is given relative to this pose.
    Pose operator*(const Pose& inner) const {
        return {DirectionToWorld(inner.x), DirectionToWorld(inner.y), DirectionToWorld(inner.z),
                ToWorld(inner.origin)};
    }
    Pose Inverse() const {
        return {{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}, -DirectionToLocal(origin)};
    }
    /// `other` in this pose's space.
    Pose Relative(const Pose& other) const {
        return {DirectionToLocal(other.x), DirectionToLocal(other.y), DirectionToLocal(other.z),
                ToLocal(other.origin)};
    }
};

inline bool IsFinite(Vector3 v) {
    return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

inline bool IsFinite(Quaternion q) {
    return std::isfinite(q.x) && std::isfinite(q.y) && std::isfinite(q.z) && std::isfinite(q.w);
}

/// An axis-aligned bounding box.
struct Aabb {
    Vector3 min{INFINITY, INFINITY, INFINITY}, max{-INFINITY, -INFINITY, -INFINITY};

    void Include(Vector3 p) {
        min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
    }
    void Include(const Aabb& o) {
        min = {std::min(min.x, o.min.x), std::min(min.y, o.min.y), std::min(min.z, o.min.z)};
        max = {std::max(max.x, o.max.x), std::max(max.y, o.max.y), std::max(max.z, o.max.z)};
    }
    bool Contains(const Aabb& o) const {
        return min.x <= o.min.x && max.x >= o.max.x && min.y <= o.min.y && max.y >= o.max.y &&
               min.z <= o.min.z && max.z >= o.max.z;
    }
    bool Overlaps(const Aabb& o) const {
        return min.x <= o.max.x && max.x >= o.min.x && min.y <= o.max.y && max.y >= o.min.y &&
               min.z <= o.max.z && max.z >= o.min.z;
    }
    Aabb Expanded(float by) const { return {min - Vector3::One() * by, max + Vector3::One() * by}; }
    Vector3 Center() const { return (min + max) * 0.5f; }
    /// The world-space AABB of this box at `pose`.
    Aabb At(const Pose& pose) const {
        const Vector3 center = pose.ToWorld(Center()), half = (max - min) * 0.5f;
        const Vector3 reach = {
            std::abs(pose.x.x) * half.x + std::abs(pose.y.x) * half.y + std::abs(pose.z.x) * half.z,
            std::abs(pose.x.y) * half.x + std::abs(pose.y.y) * half.y + std::abs(pose.z.y) * half.z,
            std::abs(pose.x.z) * half.x + std::abs(pose.y.z) * half.y + std::abs(pose.z.z) * half.z};
        return {center - reach, center + reach};
    }
};

/// A ray prepared for slab tests against AABBs.
struct SlabRay {
    Vector3 origin, inverse;
    SlabRay(Vector3 origin, Vector3 direction)
        : origin(origin),
          inverse{1 / Nonzero(direction.x), 1 / Nonzero(direction.y), 1 / Nonzero(direction.z)} {}

    /// Where it enters the box (0 from inside), or infinity when it doesn't before `limit`.
    float Enter(Vector3 min, Vector3 max, float limit) const {
        const float x1 = (min.x - origin.x) * inverse.x, x2 = (max.x - origin.x) * inverse.x;
        const float y1 = (min.y - origin.y) * inverse.y, y2 = (max.y - origin.y) * inverse.y;
        const float z1 = (min.z - origin.z) * inverse.z, z2 = (max.z - origin.z) * inverse.z;
        const float enter =
            std::max(std::max(std::min(x1, x2), std::min(y1, y2)), std::max(std::min(z1, z2), 0.0f));
        const float leave =
            std::min(std::min(std::max(x1, x2), std::max(y1, y2)), std::min(std::max(z1, z2), limit));
        return enter <= leave ? enter : INFINITY;
    }

private:
    static float Nonzero(float value) {
        return std::abs(value) < 1e-20f ? std::copysign(1e-20f, value) : value;
    }
};

inline float LengthSquared(Vector3 v) {
    return Dot(v, v);
}

Vector3 NearestOnSegment(Vector3 point, Vector3 a, Vector3 b);
/// `edges` receives the feature: 0 for the face, 1 << k for the edge from vertex k to k + 1, two bits for a
/// vertex.
Vector3 NearestOnTriangle(Vector3 point, const Vector3 (&vertices)[3], int* edges = nullptr);
/// The points of the segments a0-a1 and b0-b1 that are nearest to each other.
void NearestOfSegments(Vector3 a0, Vector3 a1, Vector3 b0, Vector3 b1, Vector3& onA, Vector3& onB);

}  // namespace engine

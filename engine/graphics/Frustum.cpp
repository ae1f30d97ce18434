/*
 * Derives six clipping planes from a view-projection matrix and tests boxes against them.
 */
#include "engine/graphics/Frustum.h"

#include <cmath>

namespace engine {

Frustum::Frustum(const Matrix4& m) {
    const auto row = [&](int i) { return Vector4{m.m[i], m.m[4 + i], m.m[8 + i], m.m[12 + i]}; };
    const Vector4 w = row(3);
    for (int axis = 0; axis < 3; ++axis) {
        const Vector4 r = row(axis);
        // Clip space keeps -w <= r <= w, so w + r and w - r are both at least 0 inside.
        planes[axis * 2] = {w.x + r.x, w.y + r.y, w.z + r.z, w.w + r.w};
        planes[axis * 2 + 1] = {w.x - r.x, w.y - r.y, w.z - r.z, w.w - r.w};
    }
}

bool Frustum::Intersects(const Bounds& box) const {
    for (const Vector4& p : planes) {
        // The box's reach along the plane's normal. Both sides of the test scale alike, so planes
        // needn't be normalized. Boxes near a corner may pass although they are outside.
        const float radius =
            std::abs(p.x) * box.extents.x + std::abs(p.y) * box.extents.y + std::abs(p.z) * box.extents.z;
        if (p.x * box.center.x + p.y * box.center.y + p.z * box.center.z + p.w < -radius) return false;
    }
    return true;
}

}  // namespace engine

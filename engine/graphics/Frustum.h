// Internal: frustum culling.
#pragma once

#include "engine/base/Math.h"

namespace engine {

/// The view frustum of a camera or a shadow cascade, for culling.
struct Frustum {
    Vector4 planes[6];
    explicit Frustum(const Matrix4& viewProjection);
    bool Intersects(const Bounds& box) const;
};

}  // namespace engine

#pragma once

#include <vector>

#include "engine/base/Math.h"

namespace engine {

class Collider;

/// Like Collider::AddTriangles, but of a concave mesh only the triangles that may overlap a world-space box.
void AddTrianglesNear(const Collider& collider, const Bounds& box, std::vector<Vector3>& vertices);

}  // namespace engine

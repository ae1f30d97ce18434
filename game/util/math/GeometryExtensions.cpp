/*
 * Computes with points and axis-aligned boxes. The matrix form of Transform ties the parts
 * together: GetCorners lists the box's corners, the matrix moves them, and Min and Max enclose the
 * result in a new box. Nothing is kept between calls, and arguments are not modified.
 */
#include "game/util/math/GeometryExtensions.h"

#include <cmath>

#include "engine/scene/SceneObject.h"

using namespace engine;

namespace Vector3Extensions {

Vector3 SetAxes(Vector3 point, int axis, float value) {
    if (axis < 0 || axis > 2) throw Error("there is no axis " + std::to_string(axis));
    (axis == 0 ? point.x : axis == 1 ? point.y : point.z) = value;
    return point;
}
Vector3 RotatePointAroundPivot(Vector3 point, Vector3 pivot, Vector3 angles) {
    // The pivot is moved to the origin for the turn and back afterwards.
    return Quaternion::Euler(angles) * (point - pivot) + pivot;
}
bool IsNaNAny(Vector3 point) {
    return std::isnan(point.x) || std::isnan(point.y) || std::isnan(point.z);
}

}  // namespace Vector3Extensions

namespace ArrayExtensions {

Vector3 Min(std::span<const Vector3> points) {
    // Starting at infinity lets the first point replace every component. Without points, Min stays
    // above Max.
    Vector3 min{INFINITY, INFINITY, INFINITY};
    for (const Vector3 point : points)
        min = ComponentMin(min, point);
    return min;
}
Vector3 Max(std::span<const Vector3> points) {
    Vector3 max{-INFINITY, -INFINITY, -INFINITY};
    for (const Vector3 point : points)
        max = ComponentMax(max, point);
    return max;
}

}  // namespace ArrayExtensions

namespace BoundsExtensions {

Vector3 RelativePosition(const Bounds& bounds, Vector3 point) {
    const Vector3 from = point - bounds.Min(), size = bounds.Max() - bounds.Min();
    // Not clamped: in a box from 2 to 6, 3 gives 0.25 and 8 gives 1.5. The box needs a size along
    // each axis, as it is the divisor.
    return {from.x / size.x, from.y / size.y, from.z / size.z};
}

std::array<Vector3, 8> GetCorners(const Bounds& bounds) {
    const Vector3 a = bounds.Min(), b = bounds.Max();
    return {{{a.x, a.y, a.z},
             {a.x, a.y, b.z},
             {b.x, a.y, b.z},
             {b.x, a.y, a.z},
             {a.x, b.y, a.z},
             {a.x, b.y, b.z},
             {b.x, b.y, b.z},
             {b.x, b.y, a.z}}};
}

Bounds Transform(const Bounds& bounds, const SceneObject& space, bool inverse) {
    return Transformed(bounds, inverse ? space.WorldToLocal() : space.LocalToWorld());
}
Bounds Transform(const Bounds& bounds, const Matrix4& matrix, bool inverse) {
    const Matrix4 transform = inverse ? Inverse(matrix) : matrix;
    // All eight are needed, because after a turn any corner can be the outermost. A square of side
    // 1 turned by 45 degrees needs a box about 1.41 wide.
    std::array<Vector3, 8> corners = GetCorners(bounds);
    for (Vector3& corner : corners)
        corner = transform.Project(corner);
    return Bounds::FromMinMax(ArrayExtensions::Min(corners), ArrayExtensions::Max(corners));
}

}  // namespace BoundsExtensions

// Vectors and boxes.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <span>

#include "engine/base/Math.h"

namespace engine {
class SceneObject;
}

namespace Vector3Extensions {

// --- A copy with one component replaced, or increased
inline engine::Vector3 SetX(engine::Vector3 point, float x) {
    return {x, point.y, point.z};
}
inline engine::Vector3 SetY(engine::Vector3 point, float y) {
    return {point.x, y, point.z};
}
inline engine::Vector3 SetZ(engine::Vector3 point, float z) {
    return {point.x, point.y, z};
}
inline engine::Vector3 AddX(engine::Vector3 point, float x) {
    return {point.x + x, point.y, point.z};
}
inline engine::Vector3 AddY(engine::Vector3 point, float y) {
    return {point.x, point.y + y, point.z};
}
inline engine::Vector3 AddZ(engine::Vector3 point, float z) {
    return {point.x, point.y, point.z + z};
}

/// Replaces x, y or z (axis 0 to 2); throws an Error for any other axis.
engine::Vector3 SetAxes(engine::Vector3 point, int axis, float value);
/// Rotated around the pivot by these Euler angles in degrees.
engine::Vector3 RotatePointAroundPivot(engine::Vector3 point, engine::Vector3 pivot, engine::Vector3 angles);
bool IsNaNAny(engine::Vector3 point);

}  // namespace Vector3Extensions

/// For vectors of two, three and four numbers.
namespace VectorsExtensions {

template <class Vector>
auto Components(Vector vector) {
    return std::bit_cast<std::array<float, sizeof(Vector) / sizeof(float)>>(vector);
}
template <class Vector>
float MaxComponent(Vector vector) {
    return std::ranges::max(Components(vector));
}
template <class Vector>
float MinComponent(Vector vector) {
    return std::ranges::min(Components(vector));
}
/// Over the components whose flag is set; NaN when none is.
template <class Vector, class... Flags>
float AverageComponent(Vector vector, Flags... flags) {
    const std::array<bool, sizeof(Vector) / sizeof(float)> counts = {flags...};
    float sum = 0, count = 0;
    for (std::size_t i = 0; i < counts.size(); ++i) {
        if (!counts[i]) continue;
        sum += Components(vector)[i];
        ++count;
    }
    return sum / count;
}

}  // namespace VectorsExtensions

namespace ArrayExtensions {

/// The corners of the box around the points; infinity for none.
engine::Vector3 Min(std::span<const engine::Vector3> points);
engine::Vector3 Max(std::span<const engine::Vector3> points);

}  // namespace ArrayExtensions

namespace BoundsExtensions {

/// 0 at the lower side, 1 at the upper one, along each axis.
engine::Vector3 RelativePosition(const engine::Bounds& bounds, engine::Vector3 point);
/// Those below first, each time around.
std::array<engine::Vector3, 8> GetCorners(const engine::Bounds& bounds);
/// The AABB of a local box in world space, or the other way round.
engine::Bounds Transform(const engine::Bounds& bounds, const engine::SceneObject& space,
                         bool inverse = false);
/// The same for any matrix, also of a projection.
engine::Bounds Transform(const engine::Bounds& bounds, const engine::Matrix4& matrix, bool inverse = false);

}  // namespace BoundsExtensions

/*
 * Computes positions for light probes over the walkable ground. SampleNavigationMesh lays a grid
 * over the triangles of the navigation mesh and adds the mesh's vertices.
 * CalculateLightProbesPositions shuffles these points, takes them into the object's local space,
 * drops those inside static colliders and can add a second layer above the rest.
 */
#include "game/render/authoring/LightProbesScatter.h"

#include <algorithm>
#include <optional>

#include "engine/base/Random.h"
#include "engine/navigation/NavigationMesh.h"
#include "engine/physics/Collider.h"
#include "engine/scene/World.h"
#include "game/util/math/GeometryExtensions.h"

using namespace engine;

ENGINE_MEMBERS(LightProbesScatter, engine::Component) {
    members.Field("pointsLimit", &LightProbesScatter::pointsLimit);
    members.Field("gridSize", &LightProbesScatter::gridSize);
    members.Field("verticalOffset", &LightProbesScatter::verticalOffset);
    members.Field("secondLayer", &LightProbesScatter::secondLayer);
    members.Field("secondLayerOffset", &LightProbesScatter::secondLayerOffset);
}

namespace {

/// The triangle's point above or below x, z, by barycentric coordinates; edges count as inside.
std::optional<Vector3> PointOnTriangle(std::span<const Vector3, 3> triangle, float x, float z) {
    // Twice the signed area as seen from above. Its sign depends on the winding, which cancels out
    // in the divisions by the whole.
    const auto area = [](Vector3 a, Vector3 b, Vector3 c) { return Cross(b - a, c - a).y; };
    const Vector3 a = triangle[0], b = triangle[1], c = triangle[2], p = {x, 0, z};
    const float whole = area(a, b, c);
    // A triangle that is vertical or has no area covers nothing seen from above, and would divide
    // by zero.
    if (whole == 0) return std::nullopt;
    const float u = area(p, b, c) / whole, v = area(a, p, c) / whole, w = area(a, b, p) / whole;
    if (u < 0 || v < 0 || w < 0) return std::nullopt;
    return Vector3{x, a.y * u + b.y * v + c.y * w, z};
}

// A mesh that is not convex is treated as a surface without a volume, so it removes no points.
bool HasInside(const Collider& collider) {
    const auto* const mesh = dynamic_cast<const MeshCollider*>(&collider);
    return !mesh || mesh->IsConvex();
}

}  // namespace

std::vector<Vector3> LightProbesScatter::SampleNavigationMesh(const NavigationMeshData& navigation) const {
    // A step of 0 or less would never reach the end of the loops below.
    if (gridSize <= 0) throw Error("the grid of light probes needs a size");
    std::vector<Vector3> points;
    for (const NavigationMeshData::Triangle& triangle : navigation.detailTriangles) {
        const Vector3 min = ArrayExtensions::Min(triangle.vertices),
                      max = ArrayExtensions::Max(triangle.vertices);
        // The grid starts at each triangle's own corner: with a size of 2, a triangle from x 0 to
        // 5 is sampled at 0, 2 and 4.
        for (float x = min.x; x < max.x; x += gridSize) {
            for (float z = min.z; z < max.z && std::ssize(points) < pointsLimit; z += gridSize) {
                if (const auto point = PointOnTriangle(triangle.vertices, x, z)) points.push_back(*point);
            }
        }
    }
    // The vertices come on top of pointsLimit, which bounds only the grid's points.
    points.insert(points.end(), navigation.vertices.begin(), navigation.vertices.end());
    return points;
}

std::vector<Vector3> LightProbesScatter::CalculateLightProbesPositions(
    const NavigationMeshData& navigation) const {
    std::vector<Vector3> points = SampleNavigationMesh(navigation);
    for (int i = static_cast<int>(points.size()) - 1; i > 0; --i)  // Fisher-Yates
        std::swap(points[i], points[Random::Shared().Int(0, i + 1)]);
    for (Vector3& point : points)
        point = GetObject().PointToLocal(point) + Vector3::Up() * verticalOffset;

    for (const Collider* collider : World::Current().FindAll<Collider>()) {
        if (!collider->IsEnabled() || !collider->GetObject().IsStatic() || !HasInside(*collider)) continue;
        std::erase_if(points, [&](Vector3 local) {
            const Vector3 world = GetObject().PointToWorld(local);
            // The closest point of a collider to a point inside it is that point itself.
            return collider->ClosestPoint(world) == world;
        });
    }
    // The count is taken before the loop, so the added points are not raised again; indices stay
    // valid when push_back reallocates.
    for (std::size_t i = 0, count = secondLayer ? points.size() : 0; i < count; ++i)
        points.push_back(points[i] + Vector3::Up() * secondLayerOffset);
    return points;
}

/*
 * Chooses positions for light probes above a navigation mesh. SampleNavigationMesh collects grid
 * points and vertices in the mesh's space; CalculateLightProbesPositions shuffles them, moves them
 * into the object's space, lifts them and drops those inside solid static colliders. The second
 * layer comes last and copies the points that are left.
 */
#include "engine/navigation/LightProbesScatter.h"

#include <algorithm>
#include <optional>
#include <set>
#include <tuple>

#include "engine/base/Random.h"
#include "engine/navigation/NavigationMesh.h"
#include "engine/physics/Collider.h"

namespace engine {
namespace {

/// The triangle's point above or below x, z, by barycentric coordinates; edges count as inside.
std::optional<Vector3> PointOnTriangle(std::span<const Vector3, 3> triangle, float x, float z) {
    // The y of the cross product is twice the signed area seen from above. Factor and sign cancel
    // out in the quotients below, so either winding works.
    const auto area = [](Vector3 a, Vector3 b, Vector3 c) { return Cross(b - a, c - a).y; };
    const Vector3 a = triangle[0], b = triangle[1], c = triangle[2], p = {x, 0, z};
    const float whole = area(a, b, c);
    // Seen from above an upright triangle has no area, and the weights would divide by zero.
    if (whole == 0) return std::nullopt;
    const float u = area(p, b, c) / whole, v = area(a, p, c) / whole, w = area(a, b, p) / whole;
    if (u < 0 || v < 0 || w < 0) return std::nullopt;
    // The weights add up to 1: halfway between a and b they are 0.5, 0.5 and 0, which gives the
    // mean of both heights.
    return Vector3{x, a.y * u + b.y * v + c.y * w, z};
}

/// Only a solid has an inside.
bool IsObstacle(const Collider& collider) {
    // Null for a collider that isn't a mesh, such as a box, which then counts as solid.
    const auto* const mesh = dynamic_cast<const MeshCollider*>(&collider);
    return collider.IsEnabled() && collider.GetObject().IsStatic() && (!mesh || mesh->IsConvex());
}

}  // namespace

std::vector<Vector3> LightProbesScatter::SampleNavigationMesh(const NavigationMeshData& navigation) const {
    // A step of zero would keep the loops below from ever ending.
    if (gridSize <= 0) throw Error("the grid of light probes needs a size");
    std::vector<Vector3> points;
    for (const NavigationMeshData::Triangle& triangle : navigation.detailTriangles) {
        const auto& [a, b, c] = triangle.vertices;
        const auto [minX, maxX] = std::minmax({a.x, b.x, c.x});
        const auto [minZ, maxZ] = std::minmax({a.z, b.z, c.z});
        // The grid starts at the triangle's own lower corner, so the grids of neighbours needn't
        // line up. The upper bound is excluded: 0 to 10 in steps of 1 ends at 9.
        for (float x = minX; x < maxX; x += gridSize) {
            for (float z = minZ; z < maxZ && std::ssize(points) < pointsLimit; z += gridSize) {
                if (const auto point = PointOnTriangle(triangle.vertices, x, z)) points.push_back(*point);
            }
        }
    }
    // Vertices come on top of pointsLimit, so the outline of the mesh is covered even when the
    // grid uses up the limit.
    std::set<std::tuple<float, float, float>> added;  // each triangle has copies of its vertices
    for (const NavigationMeshData::Triangle& triangle : navigation.detailTriangles) {
        for (const Vector3 vertex : triangle.vertices) {
            if (added.insert({vertex.x, vertex.y, vertex.z}).second) points.push_back(vertex);
        }
    }
    return points;
}

std::vector<Vector3> LightProbesScatter::CalculateLightProbesPositions(
    const NavigationMeshData& navigation, std::span<Component* const> scene) const {
    std::vector<Vector3> points = SampleNavigationMesh(navigation);
    Random random(1);                                              // packing has to be deterministic
    // The index is signed so that an empty list starts at -1 and skips the loop. Int has to
    // exclude its upper bound, or the first swap could reach past the end.
    for (int i = static_cast<int>(points.size()) - 1; i > 0; --i)  // Fisher-Yates
        std::swap(points[i], points[random.Int(0, i + 1)]);
    const Matrix4 toLocal = GetObject().WorldToLocal();
    // The offset is added after the transform, so it follows the object's own up axis and scale.
    for (Vector3& point : points)
        point = toLocal.Point(point) + Vector3::Up() * verticalOffset;

    for (const Component* component : scene) {
        const auto* const collider = dynamic_cast<const Collider*>(component);
        if (!collider || !IsObstacle(*collider)) continue;
        const Bounds bounds = collider->WorldBounds();
        std::erase_if(points, [&](Vector3 local) {
            const Vector3 world = GetObject().PointToWorld(local);
            // The bounds rule out most points cheaply. A point inside a solid is its own closest
            // point.
            return bounds.Contains(world) && collider->ClosestPoint(world) == world;
        });
    }
    // The count is taken beforehand because the loop appends to the list it reads.
    for (std::size_t i = 0, count = secondLayer ? points.size() : 0; i < count; ++i)
        points.push_back(points[i] + Vector3::Up() * secondLayerOffset);
    return points;
}

}  // namespace engine

ENGINE_MEMBERS(engine::LightProbesScatter, engine::Component) {
    members.Field("pointsLimit", &LightProbesScatter::pointsLimit);
    members.Field("gridSize", &LightProbesScatter::gridSize);
    members.Field("verticalOffset", &LightProbesScatter::verticalOffset);
    members.Field("secondLayer", &LightProbesScatter::secondLayer);
    members.Field("secondLayerOffset", &LightProbesScatter::secondLayerOffset);
}

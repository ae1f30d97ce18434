// The geometry that the decal builders share.
#pragma once

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "engine/base/Math.h"

namespace Vequor::DecalSystem {

struct AABB {
    explicit AABB(const engine::Bounds& bounds) : min(bounds.Min()), max(bounds.Max()) {}
    explicit AABB(std::span<const engine::Vector3> points);

    /// Touching counts.
    bool Intersect(const AABB& other) const;
    /// A point on a face is not inside.
    bool IsPointInside(engine::Vector3 point) const;
    bool IsTrisInside(engine::Vector3 p0, engine::Vector3 p1, engine::Vector3 p2) const;
    /// Whether the triangle's own bounding box misses this one.
    bool IsTrisOutside(engine::Vector3 p0, engine::Vector3 p1, engine::Vector3 p2) const;

    engine::Vector3 min, max;
};

struct Vertex {
    engine::Vector3 position, normal = engine::Vector3::Up();
};

struct Edge {
    engine::Vector3 pos0, pos1;
};

/// A convex polygon.
struct MeshDecalPolygon {
    std::vector<Vertex> vertices;

    /// Sutherland-Hodgman: keeps what lies behind or on the plane Dot(normal, p) = distance; may leave nothing.
    void ClipPolygon(engine::Vector3 normal, float distance);
    /// Clips by the six faces of the box.
    void ClipToBox(const engine::Bounds& box);
    /// To the nearest multiple of `delta`, halves to even.
    static engine::Vector3 RoundVector(engine::Vector3 vec, float delta);
};

namespace MeshDecalUtility {

/// Merges the vertices whose positions and normals agree to a ten-thousandth, keeping the order of first appearance.
void Weld(std::vector<Vertex>& vertices, std::vector<std::uint32_t>& indices);
/// For each vertex the normalized sum of all normals at its position.
std::vector<engine::Vector3> CalculateSmoothNormals(std::span<const Vertex> vertices);
/// The index pairs that only one triangle uses.
std::vector<std::pair<std::uint32_t, std::uint32_t>> CalculateNativeEdgeIndices(
    std::span<const std::uint32_t> triangles);
/// The edges of only one triangle, judged by position: a seam between different normals is not open.
std::vector<Edge> GetOpenEdges(std::span<const Vertex> vertices, std::span<const std::uint32_t> indices);
/// For each vertex whether it lies at the end of an open edge.
std::vector<bool> GetBorderVertices(std::span<const Vertex> vertices, std::span<const Edge> openEdges);

}  // namespace MeshDecalUtility

/// A triangle filter for worker threads: projects vertices to (x, z) and collapses the triangles that miss the box.
/// It touches only the arrays that it is given.
struct DecalBuilderJob {
    std::span<const engine::Vector3> vertices;
    std::span<std::uint32_t> indices;
    std::span<engine::Vector2> uvs;
    AABB meshAABB;

    void Execute(std::size_t triangle) const;
    void Execute() const;
};

}  // namespace Vequor::DecalSystem

/*
 * Cuts polygons, tests triangles against boxes and analyses the edges of indexed meshes, on data
 * that the caller owns. Matching by position goes through GetVertexKey, so separate copies of a
 * corner count as one place. The edge functions form a chain: CalculateNativeEdgeIndices drops
 * edges shared by index, GetOpenEdges filters the rest by position, and GetBorderVertices marks
 * the vertices at their ends.
 */
#include "game/render/decals/MeshDecalGeometry.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "game/util/math/GeometryExtensions.h"

using namespace engine;

namespace Vequor::DecalSystem {
namespace {

using Key = std::array<std::int64_t, 3>;

// Close values match only if they round to the same step: 1.00002 and 1.00004 both give 10000, but
// 1.00006 gives 10001.
Key GetVertexKey(Vector3 v) {
    const auto quantize = [](float value) { return static_cast<std::int64_t>(Round(value * 10000)); };
    return {quantize(v.x), quantize(v.y), quantize(v.z)};
}

/// The items whose key no other item has.
template <class Item, class KeyOf>
std::vector<Item> Unpaired(std::vector<Item> items, KeyOf keyOf) {
    // Counting has to finish before anything is erased. A repeated key then loses all its items,
    // not just the surplus: a, b, a leaves b. An empty list is fine, as decltype does not evaluate
    // front().
    std::map<decltype(keyOf(items.front())), int> counts;
    for (const Item& item : items)
        ++counts[keyOf(item)];
    std::erase_if(items, [&](const Item& item) { return counts[keyOf(item)] > 1; });
    return items;
}

}  // namespace

AABB::AABB(std::span<const Vector3> points)
    : min(ArrayExtensions::Min(points)), max(ArrayExtensions::Max(points)) {}

bool AABB::Intersect(const AABB& other) const {
    return min.x <= other.max.x && max.x >= other.min.x && min.y <= other.max.y && max.y >= other.min.y &&
           min.z <= other.max.z && max.z >= other.min.z;
}

bool AABB::IsPointInside(Vector3 p) const {
    return p.x > min.x && p.x < max.x && p.y > min.y && p.y < max.y && p.z > min.z && p.z < max.z;
}

// Three corners are enough, because a box is convex.
bool AABB::IsTrisInside(Vector3 p0, Vector3 p1, Vector3 p2) const {
    return IsPointInside(p0) && IsPointInside(p1) && IsPointInside(p2);
}

// Errs towards keeping: a slanted triangle can miss the box while its bounding box still overlaps
// it, and then this returns false. False therefore does not mean that the triangle touches the
// box.
bool AABB::IsTrisOutside(Vector3 p0, Vector3 p1, Vector3 p2) const {
    return !Intersect(AABB(std::array{p0, p1, p2}));
}

void MeshDecalPolygon::ClipPolygon(Vector3 normal, float distance) {
    const auto height = [&](const Vertex& vertex) { return Dot(normal, vertex.position) - distance; };
    // Also true of an empty polygon, so further clips can follow one that left nothing.
    if (std::ranges::all_of(vertices, [&](const Vertex& vertex) { return height(vertex) <= 0; })) return;
    std::vector<Vertex> kept;
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        const Vertex &current = vertices[i], &next = vertices[(i + 1) % vertices.size()];
        if (height(current) <= 0) kept.push_back(current);
        if ((height(current) <= 0) == (height(next) <= 0)) continue;
        // Here one height is above zero and the other is not, so the divisor cannot be zero. With
        // current at -1 and next at 3, t is 3 / 4: the cut lies three quarters of the way from
        // next back to current.
        const float t = height(next) / (height(next) - height(current));
        // The blended normal is not normalized again, so it can be shorter than one.
        kept.push_back({Lerp(next.position, current.position, t), Lerp(next.normal, current.normal, t)});
    }
    vertices = std::move(kept);
}

void MeshDecalPolygon::ClipToBox(const Bounds& box) {
    for (const Vector3 axis : {Vector3::Right(), Vector3::Up(), Vector3::Forward()}) {
        ClipPolygon(axis, Dot(axis, box.Max()));
        // The lower faces are turned round to fit the same test: for a minimum x of -0.5, the
        // normal (-1, 0, 0) with distance 0.5 keeps x >= -0.5.
        ClipPolygon(-axis, -Dot(axis, box.Min()));
    }
}

Vector3 MeshDecalPolygon::RoundVector(Vector3 vec, float delta) {
    // Steps match `delta` only if its reciprocal is whole: 0.01 gives 100, and 0.126 becomes 12.6,
    // then 13, then 0.13.
    const float scale = Round(1 / delta);
    return Vector3{Round(vec.x * scale), Round(vec.y * scale), Round(vec.z * scale)} / scale;
}

void MeshDecalUtility::Weld(std::vector<Vertex>& vertices, std::vector<std::uint32_t>& indices) {
    std::map<std::pair<Key, Key>, std::uint32_t> groups;
    std::vector<Vertex> welded;
    std::vector<std::uint32_t> remap;
    for (const Vertex& vertex : vertices) {
        // The size before the push is the index that a new group will get. For vertices A, B, A,
        // remap becomes 0, 1, 0, so index 2 turns into 0.
        const auto [group, isNew] =
            groups.try_emplace({GetVertexKey(vertex.position), GetVertexKey(vertex.normal)},
                               static_cast<std::uint32_t>(welded.size()));
        if (isNew) welded.push_back(vertex);
        remap.push_back(group->second);
    }
    for (std::uint32_t& index : indices)
        index = remap[index];
    vertices = std::move(welded);
}

std::vector<Vector3> MeshDecalUtility::CalculateSmoothNormals(std::span<const Vertex> vertices) {
    std::map<Key, Vector3> sums;
    for (const Vertex& vertex : vertices)
        sums[GetVertexKey(vertex.position)] += vertex.normal;
    std::vector<Vector3> normals;
    for (const Vertex& vertex : vertices)
        normals.push_back(Normalized(sums[GetVertexKey(vertex.position)]));
    return normals;
}

std::vector<std::pair<std::uint32_t, std::uint32_t>> MeshDecalUtility::CalculateNativeEdgeIndices(
    std::span<const std::uint32_t> triangles) {
    std::vector<std::pair<std::uint32_t, std::uint32_t>> edges;
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        std::array sorted = {triangles[i], triangles[i + 1], triangles[i + 2]};
        // Sorted corners give an edge the same pair in either direction. Triangles 0 1 2 and 2 1 3
        // share (1, 2), which drops out and leaves the four outer edges.
        std::ranges::sort(sorted);
        edges.insert(edges.end(), {{sorted[0], sorted[1]}, {sorted[0], sorted[2]}, {sorted[1], sorted[2]}});
    }
    return Unpaired(std::move(edges), [](auto edge) { return edge; });
}

std::vector<Edge> MeshDecalUtility::GetOpenEdges(std::span<const Vertex> vertices,
                                                 std::span<const std::uint32_t> indices) {
    std::vector<Edge> edges;
    for (const auto& [from, to] : CalculateNativeEdgeIndices(indices))
        edges.push_back({vertices[from].position, vertices[to].position});
    return Unpaired(std::move(edges), [](const Edge& edge) {
        const Key a = GetVertexKey(edge.pos0), b = GetVertexKey(edge.pos1);
        // Ordering the two ends makes edges match even if the neighbouring triangles run through
        // them in opposite directions.
        return std::pair(std::min(a, b), std::max(a, b));
    });
}

std::vector<bool> MeshDecalUtility::GetBorderVertices(std::span<const Vertex> vertices,
                                                      std::span<const Edge> openEdges) {
    std::set<Key> ends;
    for (const Edge& edge : openEdges)
        ends.insert({GetVertexKey(edge.pos0), GetVertexKey(edge.pos1)});
    std::vector<bool> borders;
    for (const Vertex& vertex : vertices)
        borders.push_back(ends.contains(GetVertexKey(vertex.position)));
    return borders;
}

void DecalBuilderJob::Execute(std::size_t triangle) const {
    const std::span<std::uint32_t> own = indices.subspan(triangle * 3, 3);
    // Must come before the fill below, which overwrites the indices that this loop reads.
    for (const std::uint32_t index : own)
        uvs[index] = {vertices[index].x, vertices[index].z};
    if (meshAABB.IsTrisOutside(vertices[own[0]], vertices[own[1]], vertices[own[2]]))
        std::ranges::fill(own, 0);
}

void DecalBuilderJob::Execute() const {
    for (std::size_t triangle = 0; triangle < indices.size() / 3; ++triangle)
        Execute(triangle);
}

}  // namespace Vequor::DecalSystem

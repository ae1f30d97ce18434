/*
 * Answers ray queries against a triangle list through a tree of boxes. The constructor turns
 * vertices into an origin and two edges, then Build reorders the triangles in place so that a leaf
 * is a contiguous range. Cast walks the finished tree with its own stack and calls
 * Triangle::Intersect in the leaves whose boxes the ray enters. Because of the reordering, a
 * triangle carries its original index, which is what a hit reports.
 */
#include "engine/recipes/Bvh.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr std::uint32_t kLeafSize = 4;
constexpr int kMaxDepth = 62;
constexpr float kMinDistance = 1e-4f;  // keeps a ray from hitting the surface that it starts on

}  // namespace

Bvh::Bvh(const std::vector<Vector3>& vertices) {
    for (std::size_t i = 0; i + 2 < vertices.size(); i += 3) {
        triangles.push_back({vertices[i], vertices[i + 1] - vertices[i], vertices[i + 2] - vertices[i],
                             static_cast<std::uint32_t>(i / 3)});
    }
    if (!triangles.empty()) Build(0, static_cast<std::uint32_t>(triangles.size()), 0);
}

// Splits in the middle of the centroids' longest axis, which separates props from the empty space around them.
std::uint32_t Bvh::Build(std::uint32_t first, std::uint32_t count, int depth) {
    const auto begin = triangles.begin() + first, end = begin + count;
    const auto centroid = [](const Triangle& t) { return t.origin + (t.edge1 + t.edge2) / 3; };
    Node node = {begin->origin, begin->origin, first, count};
    Vector3 low = centroid(*begin), high = low;
    for (auto t = begin; t != end; ++t) {
        for (const Vector3 vertex : {t->origin, t->origin + t->edge1, t->origin + t->edge2}) {
            node.min = ComponentMin(node.min, vertex);
            node.max = ComponentMax(node.max, vertex);
        }
        low = ComponentMin(low, centroid(*t));
        high = ComponentMax(high, centroid(*t));
    }
    const auto index = static_cast<std::uint32_t>(nodes.size());
    // Pushed as a leaf and before the children, so that the left child lands at index + 1, where
    // Cast looks for it.
    nodes.push_back(node);
    if (count <= kLeafSize || depth == kMaxDepth) return index;

    const Vector3 size = high - low;
    const auto axis = size.x > size.y && size.x > size.z ? &Vector3::x
                      : size.y > size.z                  ? &Vector3::y
                                                         : &Vector3::z;
    const float middle = (low.*axis + high.*axis) / 2;
    const auto isLeft = [&](const Triangle& t) { return centroid(t).*axis < middle; };
    const auto leftCount = static_cast<std::uint32_t>(std::partition(begin, end, isLeft) - begin);
    // Coinciding centroids leave one side empty, so the node stays a leaf, even with more than
    // kLeafSize triangles.
    if (leftCount == 0 || leftCount == count) return index;
    Build(first, leftCount, depth + 1);
    const std::uint32_t right = Build(first + leftCount, count - leftCount, depth + 1);
    // Looked up again by index, since the recursive calls grow the vector and may have moved its
    // nodes.
    nodes[index].first = right;
    nodes[index].count = 0;
    return index;
}

float Bvh::Triangle::Intersect(const Ray& ray) const {
    const Vector3 h = Cross(ray.direction, edge2), s = ray.origin - origin;
    const float determinant = Dot(edge1, h);
    // Near zero when the ray runs parallel to the triangle or the triangle has no area.
    if (std::abs(determinant) < 1e-9f) return INFINITY;
    const float u = Dot(s, h) / determinant;
    if (u < 0 || u > 1) return INFINITY;
    const Vector3 q = Cross(s, edge1);
    const float v = Dot(ray.direction, q) / determinant, distance = Dot(edge2, q) / determinant;
    return v < 0 || u + v > 1 || distance <= kMinDistance ? INFINITY : distance;
}

std::optional<Bvh::Hit> Bvh::Cast(const Ray& ray, float maxDistance, bool anyHit) const {
    // Never infinite, or an axis-parallel ray on a box's face would give 0 * infinity.
    const auto reciprocal = [](float value) { return value == 0 ? 1e30f : 1 / value; };
    const Vector3 inverse = {reciprocal(ray.direction.x), reciprocal(ray.direction.y),
                             reciprocal(ray.direction.z)};
    std::optional<Hit> hit;
    // An inner node pops one entry and pushes two, so the stack gains one per level: 1 + 62
    // entries at the deepest.
    std::uint32_t stack[kMaxDepth + 2];
    int pending = 0;
    if (!nodes.empty()) stack[pending++] = 0;
    while (pending > 0) {
        const std::uint32_t index = stack[--pending];
        const Node& node = nodes[index];
        const Vector3 a = Scale(node.min - ray.origin, inverse), b = Scale(node.max - ray.origin, inverse);
        const Vector3 enter = ComponentMin(a, b), leave = ComponentMax(a, b);
        // The ray misses the box when it enters the last slab after leaving the first. The 0 and
        // maxDistance limit this to the part of the ray in question.
        if (std::max(std::max(enter.x, enter.y), std::max(enter.z, 0.0f)) >
            std::min(std::min(leave.x, leave.y), std::min(leave.z, maxDistance)))
            continue;
        if (node.count == 0) {
            stack[pending++] = node.first;
            stack[pending++] = index + 1;
        }
        for (std::uint32_t i = node.first; i < node.first + node.count; ++i) {
            const float distance = triangles[i].Intersect(ray);
            // Misses come back as infinity and are dropped here even if maxDistance is infinite.
            if (distance >= maxDistance) continue;
            hit = {triangles[i].index, distance};
            if (anyHit) return hit;
            // Later boxes and triangles must beat this hit, so farther branches are skipped.
            maxDistance = distance;
        }
    }
    return hit;
}

}  // namespace engine

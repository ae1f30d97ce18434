#include "engine/recipes/AmbientOcclusion.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

namespace engine {
namespace {

constexpr int kRays = 40;

/// Cosine-weighted directions over the hemisphere around z.
const std::array<Vector3, kRays>& Directions() {
    static const std::array<Vector3, kRays> directions = [] {
        std::array<Vector3, kRays> made;
        for (int i = 0; i < kRays; ++i) {
            const float part = (i + 0.5f) / kRays, turn = i * 2.399963f;
            const float out = std::sqrt(part) * 0.98f;
            made[i] = {std::cos(turn) * out, std::sin(turn) * out, std::sqrt(1 - out * out)};
        }
        return made;
    }();
    return directions;
}

Vector3 Least(Vector3 a, Vector3 b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
Vector3 Most(Vector3 a, Vector3 b) {
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

}  // namespace

AmbientOcclusionBaker::AmbientOcclusionBaker(std::vector<Vector3> vertices, float reach)
    : triangles(std::move(vertices)), reach(reach) {
    order.resize(triangles.size() / 3);
    std::iota(order.begin(), order.end(), 0u);
    if (!order.empty()) Build(0, static_cast<std::uint32_t>(order.size()));
}

std::uint32_t AmbientOcclusionBaker::Build(std::uint32_t first, std::uint32_t count) {
    const std::uint32_t at = static_cast<std::uint32_t>(nodes.size());
    Node node = {triangles[order[first] * 3], triangles[order[first] * 3], first, count};
    for (std::uint32_t i = first; i < first + count; ++i) {
        for (int vertex = 0; vertex < 3; ++vertex) {
            node.min = Least(node.min, triangles[order[i] * 3 + vertex]);
            node.max = Most(node.max, triangles[order[i] * 3 + vertex]);
        }
    }
    nodes.push_back(node);
    if (count <= 4) return at;
    const Vector3 size = node.max - node.min;
    const int axis = size.x > size.y && size.x > size.z ? 0 : size.y > size.z ? 1 : 2;
    const auto middle = [&](std::uint32_t triangle) {
        const Vector3 sum =
            triangles[triangle * 3] + triangles[triangle * 3 + 1] + triangles[triangle * 3 + 2];
        return axis == 0 ? sum.x : axis == 1 ? sum.y : sum.z;
    };
    const std::uint32_t half = count / 2;
    std::nth_element(order.begin() + first, order.begin() + first + half, order.begin() + first + count,
                     [&](std::uint32_t a, std::uint32_t b) { return middle(a) < middle(b); });
    Build(first, half);
    const std::uint32_t right = Build(first + half, count - half);
    nodes[at].first = right;
    nodes[at].count = 0;
    return at;
}

bool AmbientOcclusionBaker::IsHit(Vector3 from, Vector3 direction) const {
    const Vector3 inverse = {1 / direction.x, 1 / direction.y, 1 / direction.z};
    std::uint32_t waiting[64];
    int depth = 0;
    waiting[depth++] = 0;
    while (depth > 0) {
        const std::uint32_t at = waiting[--depth];
        const Node& node = nodes[at];
        const Vector3 a = Scale(node.min - from, inverse), b = Scale(node.max - from, inverse);
        const Vector3 low = Least(a, b), high = Most(a, b);
        const float enter = std::max({low.x, low.y, low.z, 0.0f}),
                    leave = std::min({high.x, high.y, high.z, reach});
        if (!(enter <= leave)) continue;
        if (node.count == 0) {
            waiting[depth++] = node.first;
            waiting[depth++] = at + 1;
            continue;
        }
        for (std::uint32_t i = node.first; i < node.first + node.count; ++i) {
            const Vector3 &p = triangles[order[i] * 3], e1 = triangles[order[i] * 3 + 1] - p,
                          e2 = triangles[order[i] * 3 + 2] - p;
            const Vector3 h = Cross(direction, e2);
            const float det = Dot(e1, h);
            if (std::abs(det) < 1e-9f) continue;
            const Vector3 s = from - p;
            const float u = Dot(s, h) / det;
            if (u < 0 || u > 1) continue;
            const Vector3 q = Cross(s, e1);
            const float v = Dot(direction, q) / det;
            if (v < 0 || u + v > 1) continue;
            const float t = Dot(e2, q) / det;
            if (t > 1e-4f && t < reach) return true;
        }
    }
    return false;
}

float AmbientOcclusionBaker::At(Vector3 position, Vector3 normal) const {
    if (nodes.empty()) return 1;
    const Vector3 right =
        Normalized(Cross(std::abs(normal.y) < 0.9f ? Vector3::Up() : Vector3::Right(), normal));
    const Vector3 up = Cross(normal, right);
    int open = 0;
    for (const Vector3& d : Directions())
        open += !IsHit(position + normal * 0.01f, right * d.x + up * d.y + normal * d.z);
    return static_cast<float>(open) / kRays;
}

}  // namespace engine

// The triangles of a collision mesh, sorted into nested boxes so that a ray or a small box meets few of them.
#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/physics/Geometry.h"

namespace engine {

class TriangleBvh {
public:
    struct Triangle {
        Vector3 vertices[3];
        /// Not of length 1. Its side is the front.
        Vector3 Normal() const { return Cross(vertices[1] - vertices[0], vertices[2] - vertices[0]); }
    };

    static Aabb BoxOf(const Triangle& triangle) {
        Aabb box;
        for (const Vector3 vertex : triangle.vertices)
            box.Include(vertex);
        return box;
    }

    TriangleBvh() = default;
    /// Every triangle must have an area.
    explicit TriangleBvh(std::vector<Triangle> triangles);

    std::span<const Triangle> Triangles() const { return triangles; }
    /// Bit k is set where the edge from corner k to k + 1 stands out. Bodies slide over all others as if the
    /// two triangles were one.
    int ConvexEdges(std::uint32_t triangle) const { return convexEdges[triangle]; }
    const Aabb& Bounds() const { return bounds; }

    /// The first triangle that the ray meets from its front before `distance`, which then becomes that of the
    /// hit; -1 when there is none. The direction may have any length: distances count in it.
    int CastRay(Vector3 origin, Vector3 direction, float& distance) const;

    /// Calls visit(index of a triangle) for those whose own box touches this one. A call that returns false
    /// ends the search.
    template <class Visit>
    void ForEachIn(const Aabb& box, Visit&& visit) const;

    void Write(ByteWriter& to) const;
    /// Throws when the bytes don't hold a sound tree.
    static TriangleBvh Read(ByteReader& from);

private:
    using Four = float __attribute__((vector_size(16)));
    /// Up to four boxes, looked at together.
    struct Node {
        Four sides[2][3];        // the low ones by axis, then the high ones; unused boxes are inside out
        std::uint32_t first[4];  // triangle of a leaf, or another node
        std::uint32_t count[4];  // triangles of a leaf, 0 for a node
    };
    static constexpr int kMaxDepth = 64;
    struct Builder;

    void FindConvexEdges();

    Aabb bounds{{}, {}};
    std::vector<Node> nodes;
    std::vector<Triangle> triangles;
    std::vector<std::uint8_t> convexEdges;
};

template <class Visit>
void TriangleBvh::ForEachIn(const Aabb& box, Visit&& visit) const {
    if (nodes.empty()) return;
    std::uint32_t waiting[3 * kMaxDepth + 1];
    int waitingCount = 0;
    waiting[waitingCount++] = 0;
    while (waitingCount > 0) {
        const Node& node = nodes[waiting[--waitingCount]];
        const Four *const low = node.sides[0], *const high = node.sides[1];
        const auto touches = (low[0] <= box.max.x) & (high[0] >= box.min.x) & (low[1] <= box.max.y) &
                             (high[1] >= box.min.y) & (low[2] <= box.max.z) & (high[2] >= box.min.z);
        for (int k = 0; k < 4; ++k) {
            if (!touches[k]) continue;
            if (node.count[k] == 0) {
                waiting[waitingCount++] = node.first[k];
                continue;
            }
            for (std::uint32_t i = node.first[k]; i < node.first[k] + node.count[k]; ++i) {
                if (!BoxOf(triangles[i]).Overlaps(box)) continue;
                if constexpr (std::is_same_v<decltype(visit(i)), void>) {
                    visit(i);
                } else {
                    if (!visit(i)) return;
                }
            }
        }
    }
}

}  // namespace engine

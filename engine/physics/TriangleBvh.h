// A four-wide bounding volume hierarchy (BVH) over the triangles of a collision mesh.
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
        /// Not normalized; points to the front.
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
    /// Bit k is set where the edge from vertex k to k + 1 is convex. The others are internal edges, which
    /// bodies slide over as if the two triangles were one.
    int ConvexEdges(std::uint32_t triangle) const { return convexEdges[triangle]; }
    const Aabb& Bounds() const { return bounds; }

    /// The first front face that the ray hits before `distance`, which is then set to the hit; -1 for none.
    /// Distances are in multiples of the direction's length.
    int CastRay(Vector3 origin, Vector3 direction, float& distance) const;

    /// Calls visit(triangle index) for each triangle whose AABB overlaps the box. Returning false ends the
    /// traversal.
    template <class Visit>
    void ForEachIn(const Aabb& box, Visit&& visit) const;

    void Write(ByteWriter& to) const;
    /// Throws when the bytes don't hold a valid tree.
    static TriangleBvh Read(ByteReader& from);

private:
    /// Up to four children, tested together with SIMD.
    struct Node {
        Float4 sides[2][3];      // min then max, by axis; unused boxes are inverted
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
    std::uint32_t stack[3 * kMaxDepth + 1];
    int stackSize = 0;
    stack[stackSize++] = 0;
    while (stackSize > 0) {
        const Node& node = nodes[stack[--stackSize]];
        const Float4 *const low = node.sides[0], *const high = node.sides[1];
        const auto touches = (low[0] <= box.max.x) & (high[0] >= box.min.x) & (low[1] <= box.max.y) &
                             (high[1] >= box.min.y) & (low[2] <= box.max.z) & (high[2] >= box.min.z);
        for (int k = 0; k < 4; ++k) {
            if (!touches[k]) continue;
            if (node.count[k] == 0) {
                stack[stackSize++] = node.first[k];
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

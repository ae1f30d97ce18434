// The triangles around a moving body. Internal to engine/physics.
//
// All colliders of a body meet the same few triangles of the ground, step after step. The cache queries a mesh's
// BVH once for all of them, and again only when the body has left the cached region.
#pragma once

#include <array>
#include <span>

#include "engine/physics/Contacts.h"

namespace engine {

class TriangleCache {
public:
    /// At least those triangles of the mesh whose AABBs overlap `box`. Both are in the mesh's space. Valid until
    /// the next call.
    std::span<const MeshTriangle> Near(const Shape& mesh, const Aabb& box);

private:
    struct Region {
        std::shared_ptr<const TriangleBvh> mesh;
        Vector3 scale;
        Aabb box;
        std::vector<MeshTriangle> triangles;
        std::uint64_t lastUse = 0;

        bool IsOf(const Shape& shape) const { return mesh == shape.triangles && scale == shape.scale; }
        void Fill(const Shape& shape, const Aabb& newBox);
    };
    std::array<Region, 4> regions;  // of different meshes; the least recently used one is replaced
    std::uint64_t uses = 0;
};

}  // namespace engine

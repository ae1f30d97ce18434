// Triangle meshes for collision.
#pragma once

#include <cstdint>
#include <span>

#include "engine/base/Bytes.h"
#include "engine/content/Asset.h"

namespace engine {

struct Hull;
class TriangleBvh;

/// Triangles are one-sided: A, B, C collides on the side that (B-A) x (C-A) points to.
class CollisionMesh : public Asset {
    ENGINE_CLASS(CollisionMesh)
public:
    CollisionMesh();
    /// `triangles` holds three indices per triangle. Degenerate triangles, non-finite vertices and invalid
    /// indices are skipped, and logged in one line with `name`.
    CollisionMesh(std::string_view name, std::span<const Vector3> vertices,
                  std::span<const std::uint32_t> triangles);

    explicit CollisionMesh(std::shared_ptr<const TriangleBvh> triangles);

    /// Serializes it for content.
    void Write(ByteWriter& packed) const;

    std::size_t TriangleCount() const;
    Bounds GetBounds() const;

    // --- For the colliders
    const std::shared_ptr<const TriangleBvh>& Triangles() const { return triangles; }
    /// The convex hull of all triangles, built on first use.
    const Hull& GetHull() const;

private:
    std::shared_ptr<const TriangleBvh> triangles;
    mutable std::shared_ptr<const Hull> hull;
};

}  // namespace engine

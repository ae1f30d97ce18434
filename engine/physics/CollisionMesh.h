// Triangles that things collide with.
#pragma once

#include <cstdint>
#include <span>

#include "engine/base/Bytes.h"
#include "engine/content/Asset.h"

namespace engine {

struct Hull;
class TriangleBvh;

/// A triangle A, B, C is solid from the side at which (B-A) x (C-A) points.
class CollisionMesh : public Asset {
    ENGINE_CLASS(CollisionMesh)
public:
    CollisionMesh();
    /// Each three of `triangles` name the corners of one. Those without area, with places that are no numbers
    /// or with corners that don't exist are left out, which is logged in one line with `name`.
    CollisionMesh(std::string_view name, std::span<const Vector3> vertices,
                  std::span<const std::uint32_t> triangles);

    explicit CollisionMesh(std::shared_ptr<const TriangleBvh> triangles);

    /// The form in which content keeps it.
    void Write(ByteWriter& packed) const;

    std::size_t TriangleCount() const;
    Bounds GetBounds() const;

    // --- For the colliders
    const std::shared_ptr<const TriangleBvh>& Triangles() const { return triangles; }
    /// The convex hull around all triangles, made when it is first asked for.
    const Hull& GetHull() const;

private:
    std::shared_ptr<const TriangleBvh> triangles;
    mutable std::shared_ptr<const Hull> hull;
};

}  // namespace engine

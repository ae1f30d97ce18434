/*
 * Makes collision meshes from vertex and index lists or from serialized bytes, and holds their
 * triangles in a shared, constant tree. Raw lists are filtered before the tree is built, while
 * serialized trees are taken as they were read. The convex hull is derived from the tree's
 * triangles when first asked for, then kept.
 */
#include "engine/physics/CollisionMesh.h"

#include "engine/base/Log.h"
#include "engine/physics/Hull.h"
#include "engine/physics/TriangleBvh.h"

ENGINE_MEMBERS(engine::CollisionMesh, engine::Asset) {}

namespace engine {
namespace {

std::shared_ptr<const TriangleBvh> MakeTree(std::string_view name, std::span<const Vector3> vertices,
                                            std::span<const std::uint32_t> indices) {
    std::vector<TriangleBvh::Triangle> triangles;
    triangles.reserve(indices.size() / 3);
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        // Checked before any vertex is read, as the largest index decides whether all three are in
        // range.
        if (std::max({indices[i], indices[i + 1], indices[i + 2]}) >= vertices.size()) continue;
        const TriangleBvh::Triangle triangle = {
            {vertices[indices[i]], vertices[indices[i + 1]], vertices[indices[i + 2]]}};
        const float area = LengthSquared(triangle.Normal());
        // The comparison is false for NaN, and isfinite drops infinite results, so damaged
        // vertices are caught here too.
        if (area > 1e-12f && std::isfinite(area)) triangles.push_back(triangle);
    }
    // Rounding up counts an incomplete last triangle as bad: 8 indices make 3 triangles, of which
    // at most 2 can be kept.
    if (const std::size_t bad = (indices.size() + 2) / 3 - triangles.size(); bad > 0)
        LogWarning("{0}: {1} of {2} triangles are damaged or without area and don't collide", name, bad,
                   (indices.size() + 2) / 3);
    return std::make_shared<TriangleBvh>(std::move(triangles));
}

AssetMaker ReadMesh(std::span<const std::byte> bytes) {
    ByteReader reader(bytes);
    auto tree = std::make_shared<const TriangleBvh>(TriangleBvh::Read(reader));
    // The tree is read once, outside the maker, so the meshes it makes share it.
    return [tree](References&) { return std::make_shared<CollisionMesh>(tree); };
}
const AssetKind meshes(CollisionMesh::Class(), &ReadMesh);

}  // namespace

// An empty tree instead of null, because the methods use the pointer unchecked.
CollisionMesh::CollisionMesh() : triangles(std::make_shared<TriangleBvh>()) {}
CollisionMesh::CollisionMesh(std::string_view name, std::span<const Vector3> vertices,
                             std::span<const std::uint32_t> indices)
    : triangles(MakeTree(name, vertices, indices)) {
    SetPath(name);
}
// The pointer must not be null.
CollisionMesh::CollisionMesh(std::shared_ptr<const TriangleBvh> triangles)
    : triangles(std::move(triangles)) {}

void CollisionMesh::Write(ByteWriter& packed) const {
    triangles->Write(packed);
}

std::size_t CollisionMesh::TriangleCount() const {
    return triangles->Triangles().size();
}

Bounds CollisionMesh::GetBounds() const {
    const Aabb box = triangles->Bounds();
    return Bounds::FromMinMax(box.min, box.max);
}

const Hull& CollisionMesh::GetHull() const {
    if (!hull) {
        std::vector<Vector3> vertices;
        // Corners shared by triangles are passed repeatedly: a cube of 12 triangles gives 36
        // points.
        for (const TriangleBvh::Triangle& triangle : triangles->Triangles())
            vertices.insert(vertices.end(), std::begin(triangle.vertices), std::end(triangle.vertices));
        hull = std::make_shared<Hull>(Hull::Around(vertices));
    }
    return *hull;
}

}  // namespace engine

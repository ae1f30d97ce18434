/*
 * Collects a collider's triangles, using the BVH to narrow them down where it is a mesh that isn't
 * convex.
 */
#include "engine/physics/TriangleQueries.h"

#include "engine/physics/Collider.h"
#include "engine/physics/TriangleBvh.h"
#include "engine/scene/SceneObject.h"

namespace engine {

void AddTrianglesNear(const Collider& collider, const Bounds& box, std::vector<Vector3>& vertices) {
    const auto* const mesh = dynamic_cast<const MeshCollider*>(&collider);
    if (!mesh || mesh->IsConvex() || !mesh->Mesh()) return collider.AddTriangles(vertices);
    const SceneObject& object = collider.GetObject();
    // The BVH is in the mesh's own space, so the box is taken there and the vertices found are
    // taken back.
    const Bounds local = Transformed(box, object.WorldToLocal());
    const TriangleBvh& bvh = *mesh->Mesh()->Triangles();
    bvh.ForEachIn({local.Min(), local.Max()}, [&](std::uint32_t i) {
        for (const Vector3 vertex : bvh.Triangles()[i].vertices)
            vertices.push_back(object.PointToWorld(vertex));
    });
}

}  // namespace engine

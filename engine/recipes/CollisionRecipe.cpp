// "fence.collision" is a model for physics alone: simple parts of its own, or "include fence.model" for all of it.
#include "engine/content/Packing.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/recipes/ModelRecipe.h"

namespace engine {
namespace {

void PackCollision(PackSource& source, ByteWriter& packed) {
    const MeshData model = BuildCollisionModel(source.Text(), FilesOf(source));
    std::vector<std::uint32_t> triangles;
    for (const auto& part : model.subMeshes)
        triangles.insert(triangles.end(), part.begin(), part.end());
    CollisionMesh(source.Path(), model.positions, triangles).Write(packed);
}
const PackStep collisions(".collision", CollisionMesh::Class(), &PackCollision);

}  // namespace
}  // namespace engine

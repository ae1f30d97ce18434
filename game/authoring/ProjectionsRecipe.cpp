// "arena.projections.json", {"ground": "terrain.model"}, drapes the projectors below the BakedProjections of
// "arena.scene.json" over that terrain.
#include "engine/content/Packing.h"
#include "engine/content/Template.h"
#include "engine/recipes/ModelRecipe.h"
#include "game/authoring/AuthoringScope.h"
#include "game/render/meshes/BakedProjections.h"
#include "game/render/meshes/MeshProjector.h"

using namespace engine;

struct ProjectionsRecipe {
    ENGINE_RECORD(ProjectionsRecipe)
    std::string ground;
};

ENGINE_MEMBERS(ProjectionsRecipe) {
    members.Required("ground", &ProjectionsRecipe::ground);
}

namespace {

std::vector<MeshProjector*> ProjectorsOf(const NewTree& scene) {
    for (const auto& root : scene.Roots()) {
        if (const auto* baked = root->GetInChildren<BakedProjections>(true))
            return baked->GetObject().GetAllInChildren<MeshProjector>(true);
    }
    throw Error("the scene has no BakedProjections");
}

void PackProjections(PackSource& source, ByteWriter& packed) {
    const auto recipe = source.Read<ProjectionsRecipe>();
    // The scene stays detached, so that none of its hooks run; only the ground is in the world that the rays hit.
    const NewTree scene = source.ReadTree(source.SceneOfSameName(), {&Mesh::Class()});
    AuthoringScope authoring;
    authoring.AddGround(source, recipe.ground);
    ModelMeshes meshes;
    for (MeshProjector* projector : ProjectorsOf(scene)) {
        projector->DeformMesh();
        if (!projector->DeformedMesh())
            throw Error(projector->Label() + " lacks its mesh or its influence map");
        meshes.parts.emplace_back(std::to_string(meshes.parts.size()),
                                  MeshData::From(*projector->DeformedMesh()));
    }
    meshes.Pack(source, packed);
}
const PackStep projections(".projections.json", Mesh::Class(), &PackProjections);

}  // namespace

/*
 * Hands out the packed meshes by number when the component is created.
 */
#include "game/render/meshes/BakedProjections.h"

#include "game/render/meshes/MeshProjector.h"

using namespace engine;

ENGINE_MEMBERS(BakedProjections, engine::Component) {
    members.Required("meshes", &BakedProjections::meshes);
}

void BakedProjections::OnCreate() {
    if (!meshes) return;
    int index = 0;
    // Adding, removing or reordering projectors shifts the numbers of those behind, so the
    // hierarchy must match the packed one.
    for (MeshProjector* projector : GetObject().GetAllInChildren<MeshProjector>(true))
        projector->SetDeformedMesh(std::dynamic_pointer_cast<Mesh>(meshes->Part(std::to_string(index++))));
}

/*
 * Rewrites the bounds of the meshes themselves, so other renderers that share them are affected
 * too.
 */
#include "game/render/meshes/BoundsCompensate.h"

#include <algorithm>

#include "engine/graphics/Renderer.h"

using namespace engine;

ENGINE_MEMBERS(BoundsCompensate, engine::Component) {
    members.Field("sizeMultiplier", &BoundsCompensate::sizeMultiplier);
}

void BoundsCompensate::FixBounds(bool compensate) const {
    for (const MeshRenderer* renderer : GetObject().GetAllInChildren<MeshRenderer>(true)) {
        Mesh* const mesh = renderer->SharedMesh().get();
        if (!mesh) continue;
        // Starting from the true bounds keeps repeated calls from multiplying up.
        mesh->RecalculateBounds();
        if (!compensate) continue;
        Bounds bounds = mesh->GetBounds();
        // A flat mesh gets 0.5 here, then 0.55 with the default multiplier.
        bounds.extents.y = std::max(bounds.extents.y, 0.5f);
        mesh->SetBounds({bounds.center, bounds.extents * sizeMultiplier});
    }
}

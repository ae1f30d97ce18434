/*
 * Fills a container with a grid of template copies, spaced by the width measured on the template's
 * own mesh. OnStart builds the grid if a container is set, then derives the shader's level of
 * detail from the render quality. SetCameraDepth reads that level, so it reflects the quality only
 * after the start.
 */
#include "game/render/water/WaterPatches.h"

#include "engine/base/Format.h"
#include "engine/content/Template.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"
#include "game/render/RenderQuality.h"

using namespace engine;

ENGINE_MEMBERS(WaterPatches, engine::Component) {
    members.Field("patchesContainer", &WaterPatches::patchesContainer);
    members.Field("waterPatchTemplate", &WaterPatches::waterPatchTemplate);
    members.Field("gridSize", &WaterPatches::gridSize);
    members.Field("boundMultiplier", &WaterPatches::boundMultiplier);
    members.Field("shaderLOD", &WaterPatches::shaderLOD);
}

void WaterPatches::OnStart() {
    if (patchesContainer) RebuildPatches(*patchesContainer);
    // Quality level 1 gives 150 and level 2 gives 250, so SetCameraDepth turns the depth texture
    // on from level 2.
    shaderLOD = RenderQualityLevel() * 100 + 50;
}

void WaterPatches::SetCameraDepth() const {
    constexpr int kDepthFromLOD = 200;
    if (Camera* camera = Camera::Main()) camera->depthTexture = shaderLOD >= kDepthFromLOD;
}

void WaterPatches::RebuildPatches(SceneObject& container) {
    DeletePatches(container);
    BuildPatches(container);
}

float WaterPatches::FixBounds(const SceneObject& patch) const {
    float width = 0;
    for (const MeshRenderer* renderer : patch.GetAllInChildren<MeshRenderer>(true)) {
        Mesh* const mesh = renderer->SharedMesh().get();
        if (!mesh) continue;
        // Bounds are first computed afresh from the vertices. Otherwise each rebuild would enlarge
        // the already enlarged bounds and the measured width would grow with them.
        mesh->RecalculateBounds();
        const Bounds bounds = mesh->GetBounds();
        if (width == 0) width = bounds.Size().x * renderer->GetObject().WorldScale().x;
        mesh->SetBounds({bounds.center, bounds.extents * boundMultiplier});
    }
    return width;
}

void WaterPatches::BuildPatches(SceneObject& container) const {
    const float size = waterPatchTemplate ? FixBounds(waterPatchTemplate->Original()) : 0;
    // A missing template or one without a mesh ends here, before the division by the width.
    if (size <= 0) return;
    // With a side of 5000 and patches of 400, half is 6.25 cut to 6, which makes 12 by 12 patches
    // with indices from -6 to 5. A patch wider than the whole side gives no grid.
    const int half = TruncateToInt(gridSize / size * 0.5f);
    for (int x = -half; x < half; ++x) {
        for (int z = -half; z < half; ++z) {
            SceneObject& patch = waterPatchTemplate->Copy().Place(&container);
            patch.SetPose({size * x, 0, size * z}, {});
            patch.SetName(Format("{0}_{1}x{2}", patch.Name(), x, z));
        }
    }
}

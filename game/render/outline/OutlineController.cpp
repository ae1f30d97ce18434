/*
 * Gathers a vehicle's renderers and, for each camera while the outline is shown, draws their
 * meshes twice: with the mask material, then with the fill material. Init collects the renderers
 * and builds an OutlineRenderer with the outliner of the chosen side. ShowOutline switches the
 * camera callback of that object, and AddRenderers extends its list. Both do nothing while there
 * is no OutlineRenderer, so Init has to come first.
 */
#include "game/render/outline/OutlineController.h"

#include "game/util/scene/MeshTools.h"

using namespace engine;

ENGINE_MEMBERS(VQ::FX::OutlineController, engine::Component) {
    members.Field("enemyOutliner", &OutlineController::enemyOutliner);
    members.Field("allyOutliner", &OutlineController::allyOutliner);
    members.Field("layer", &OutlineController::layer);
    members.Field("renderers", &OutlineController::renderers);
    members.Field("renderersParents", &OutlineController::renderersParents);
}

namespace VQ::FX {

OutlineRenderer::OutlineRenderer(std::shared_ptr<OutlinerAsset> outliner,
                                 std::span<Renderer* const> renderers, int layer)
    : outliner(std::move(outliner)), layer(layer) {
    outlineHolders.reserve(renderers.size());
    for (Renderer* renderer : renderers)
        AddHolder(*renderer);
    // A shared mesh keeps its smooth normals, so they are computed once however many vehicles use it.
    for (const Handle<MeshRenderer>& holder : outlineHolders) {
        Mesh& mesh = *holder->SharedMesh();
        if (mesh.UvSize(kSmoothNormalsChannel) == 0)
            MeshTools::CreateSmoothNormals(mesh, kSmoothNormalsChannel);
    }
}

void OutlineRenderer::AddHolder(Renderer& renderer) {
    // The first cast gives null for other kinds of renderer. The second is needed because a
    // skinned renderer passes as a MeshRenderer too.
    auto* const holder = dynamic_cast<MeshRenderer*>(&renderer);
    if (holder && holder->SharedMesh() && !dynamic_cast<SkinnedMeshRenderer*>(holder))
        outlineHolders.push_back(holder);
}

void OutlineRenderer::Draw(Camera& camera) {
    // Renderers may be destroyed while they are outlined. Their handles are dropped here, before
    // the loop dereferences the rest.
    std::erase(outlineHolders, nullptr);
    for (const Handle<MeshRenderer>& holder : outlineHolders) {
        if (!holder->IsVisible() || !holder->IsRunning()) continue;
        const Matrix4& localToWorld = holder->GetObject().LocalToWorld();
        camera.Draw(holder->SharedMesh(), localToWorld, outliner->MaskMaterial(), layer);
        camera.Draw(holder->SharedMesh(), localToWorld, outliner->FillMaterial(), layer);
    }
}

void OutlineController::Init(bool isFriend) {
    std::vector<Renderer*> outlined;
    for (const Handle<Renderer>& renderer : renderers) {
        if (renderer) outlined.push_back(renderer.Get());
    }
    for (const Handle<SceneObject>& parent : renderersParents) {
        // Inactive ones too: a vehicle may be hidden while it is set up.
        const std::vector<Renderer*> below = parent->GetAllInChildren<Renderer>(true);
        outlined.insert(outlined.end(), below.begin(), below.end());
    }
    // The former outline goes first, so a repeated Init for a side without an outliner leaves none
    // behind.
    outlineRenderer.reset();
    // Built in place inside the optional: the camera callback holds the address of its
    // OutlineRenderer, which would be stale after a move.
    if (const auto& outliner = isFriend ? allyOutliner : enemyOutliner)
        outlineRenderer.emplace(outliner, outlined, layer);
}

void OutlineController::ShowOutline(bool show) {
    if (!outlineRenderer) return;
    if (show)
        outlineRenderer->Enable();
    else
        outlineRenderer->Disable();
}

void OutlineController::AddRenderers(std::span<Renderer* const> rends) {
    if (!outlineRenderer) return;
    for (Renderer* renderer : rends)
        outlineRenderer->AddHolder(*renderer);
}

}  // namespace VQ::FX

/*
 * Outlines a model renderer by renderer: an Outline on each object draws that object's mesh with a
 * mask and a fill material before a camera renders. The controller picks enabled renderers by
 * name, or all of them, gives each object an Outline and passes it the outliner of the current
 * mode. When enabled, an Outline first sees to it that the meshes on and below its object have
 * smooth normals, taken from its baked lists or computed. Those lists run in parallel: value i
 * belongs to key i.
 */
#include "game/render/outline/QuickOutline.h"

#include <algorithm>

#include "game/render/outline/OutlineController.h"
#include "game/util/scene/MeshTools.h"
#include "game/util/scene/SceneExtensions.h"

using namespace engine;

ENGINE_MEMBERS(Vequor::QuickOutline::Outline::ListVector3) {
    members.Field("data", &ListVector3::data);
}
ENGINE_MEMBERS(Vequor::QuickOutline::Outline, engine::Component) {
    members.Field("bakeKeys", &Outline::bakeKeys);
    members.Field("bakeValues", &Outline::bakeValues);
    members.Field("layer", &Outline::layer);
    members.Field("outliner", &Outline::outliner);
}
ENGINE_MEMBERS(Vequor::QuickOutline::OutlineController, engine::Component) {
    members.Field("outlineMode", &OutlineController::outlineMode);
    members.Field("enemyOutliner", &OutlineController::enemyOutliner);
    members.Field("allyOutliner", &OutlineController::allyOutliner);
    members.Field("playerOutliner", &OutlineController::playerOutliner);
    members.Field("ignoreOutliner", &OutlineController::ignoreOutliner);
    members.Field("layer", &OutlineController::layer);
    members.Field("sceneObjectNameMasks", &OutlineController::sceneObjectNameMasks);
    members.Field("outlineRenderers", &OutlineController::outlineRenderers);
}

namespace Vequor::QuickOutline {

void Outline::SetLayer(int value) {
    // Values outside the range end at the nearest limit: 40 becomes 31 and -1 becomes 0.
    layer = std::clamp(value, 0, 31);
}

void Outline::SetPrecomputeOutline(bool precomputeOutline) {
    // Both lists are emptied together to stay parallel. For false that is all there is to do.
    bakeKeys.clear();
    bakeValues.clear();
    if (!precomputeOutline) return;
    for (const MeshRenderer* renderer : GetObject().GetAllInChildren<MeshRenderer>()) {
        const std::shared_ptr<Mesh>& mesh = renderer->SharedMesh();
        // Renderers that share a mesh yield one entry, as the normals depend on the mesh alone.
        if (!mesh || std::ranges::count(bakeKeys, mesh)) continue;
        bakeKeys.push_back(mesh);
        bakeValues.push_back({MeshTools::SmoothNormals(*mesh)});
    }
}

void Outline::OnEnable() {
    sourceRenderer = GetObject().Get<MeshRenderer>();
    LoadSmoothNormals();
    beforeCamera.Enable();
}

// Skinned meshes get none, since stored normals wouldn't follow their joints: the shader then takes their own.
void Outline::LoadSmoothNormals() const {
    for (const MeshRenderer* renderer : GetObject().GetAllInChildren<MeshRenderer>()) {
        Mesh* const mesh = renderer->SharedMesh().get();
        if (!mesh || dynamic_cast<const SkinnedMeshRenderer*>(renderer)) continue;
        // Meshes are shared, so the first Outline to come here fills the channel and later ones
        // stop at this test. Data that the mesh brought along in this channel is kept as well.
        if (mesh->UvSize(VQ::FX::kSmoothNormalsChannel) > 0) continue;
        // For a mesh that isn't listed this equals bakeKeys.size() and fails the next test. Taking
        // the smaller size also covers a value list that is too short: with 3 keys and 2 values,
        // index 2 is computed instead of read.
        const std::size_t baked = std::ranges::find(bakeKeys, renderer->SharedMesh()) - bakeKeys.begin();
        const bool isBaked = baked < std::min(bakeKeys.size(), bakeValues.size());
        const std::vector<Vector3> normals =
            isBaked ? bakeValues[baked].data : MeshTools::SmoothNormals(*mesh);
        // Normals baked for a different number of vertices can't be matched to this mesh, so the
        // channel then stays empty.
        if (normals.size() == mesh->VertexCount()) mesh->SetUv(VQ::FX::kSmoothNormalsChannel, normals);
    }
}

void Outline::DrawOutline(Camera& camera) {
    const MeshRenderer* const source = sourceRenderer.Get();
    // The source is null if the object had no MeshRenderer when this was enabled.
    if (!outliner || !source || !source->SharedMesh()) return;
    if (!source->IsEnabled() || !source->IsVisible() || source->IsHiddenByLod()) return;
    camera.Draw(source->SharedMesh(), GetObject().LocalToWorld(), outliner->MaskMaterial(), layer);
    camera.Draw(source->SharedMesh(), GetObject().LocalToWorld(), outliner->FillMaterial(), layer);
}

void OutlineController::OnStart() {
    // AssignOutlines sets the mode itself; the call below serves a list that was filled
    // beforehand.
    if (outlineRenderers.empty()) AssignOutlines();
    SetOutlineMode(outlineMode);
}

void OutlineController::Assign(bool toAll) {
    outlineRenderers.clear();
    for (MeshRenderer* renderer : GetObject().GetAllInChildren<MeshRenderer>()) {
        SceneObject& object = renderer->GetObject();
        const auto isInName = [&](const std::string& mask) {
            return object.Name().find(mask) != std::string::npos;
        };
        // The mask may occur anywhere in the name, with matching case: "_body" accepts
        // "tank_body_01" but not "Tank_Body".
        if (!renderer->IsEnabled() || (!toAll && std::ranges::none_of(sceneObjectNameMasks, isInName)))
            continue;
        // An Outline that is there already is reused, so assigning again doesn't stack a second
        // one.
        auto& outline = SceneObjectExtensions::GetOrAddComponent<Outline>(object);
        outline.SetLayer(layer);
        outlineRenderers.push_back(outline);
    }
    SetOutlineMode(outlineMode);
}

void OutlineController::SetOutlineMode(OutlineMode mode) {
    outlineMode = mode;
    for (const Handle<Outline>& outline : outlineRenderers) {
        // A null outliner is stored too, and that is how None turns the drawing off.
        if (outline) outline->outliner = GetOutlinerByMode(mode);
    }
}

std::shared_ptr<OutlinerAsset> OutlineController::GetOutlinerByMode(OutlineMode mode) const {
    switch (mode) {
        case OutlineMode::Enemy:
            return enemyOutliner;
        case OutlineMode::Ally:
            return allyOutliner;
        case OutlineMode::Player:
            return playerOutliner;
        case OutlineMode::Ignore:
            return ignoreOutliner;
        default:
            return nullptr;
    }
}

}  // namespace Vequor::QuickOutline

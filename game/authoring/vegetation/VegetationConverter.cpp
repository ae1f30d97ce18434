/*
 * Bakes a tree on demand, hands out the resulting meshes and draws them as a preview beside the
 * source. The bake is kept in `data` and shared by the accessors and the preview until SetSettings
 * drops it; the debug view reads a finished mesh on its own.
 */
#include "game/authoring/vegetation/VegetationConverter.h"

using namespace engine;

ENGINE_MEMBERS(Vequor::Vegetation::VegetationAsset, engine::Asset) {}
ENGINE_MEMBERS(Vequor::Vegetation::VegetationConverter, engine::Component) {
    members.Field("vegetationAsset", &VegetationConverter::vegetationAsset);
    members.Field("showPreviewMesh", &VegetationConverter::showPreviewMesh);
    members.Field("offsetPreviewMesh", &VegetationConverter::offsetPreviewMesh);
    members.Field("settings", &VegetationConverter::settings);
}
ENGINE_MEMBERS(Vequor::Vegetation::VegetationDebugView, engine::Component) {}

namespace Vequor::Vegetation {

// The returned reference lasts until SetSettings empties `data`. Changing the tree alone does not
// cause a new bake.
const VegetationData& VegetationConverter::VegetationData() {
    if (!data) data.emplace(GetObject(), GetObject().Name(), settings);
    return *data;
}

std::vector<std::shared_ptr<Mesh>> VegetationConverter::BakedMeshes() {
    std::vector<std::shared_ptr<Mesh>> meshes;
    for (const ProcessedData& result : VegetationData().ResultDatas())
        meshes.push_back(result.mesh);
    return meshes;
}

void VegetationConverter::DrawPreview(Camera& camera) {
    if (!showPreviewMesh) return;
    // The offset is applied before the object's own transform, so it turns and scales with the
    // object.
    const Matrix4 transform =
        GetObject().LocalToWorld() * Matrix4::Compose(offsetPreviewMesh, {}, Vector3::One());
    for (const ProcessedData& result : VegetationData().ResultDatas()) {
        // Level -1 means a mesh without levels, so it is drawn along with level 0.
        if (result.lod < 1) camera.Draw(result.mesh, transform, result.material, GetObject().Layer());
    }
}

VegetationDebugData VegetationDebugView::Data() const {
    const auto* const renderer = GetObject().Get<MeshRenderer>();
    return VegetationDebugData(renderer ? renderer->SharedMesh().get() : nullptr);
}

}  // namespace Vequor::Vegetation

#pragma once

#include <optional>

#include "game/authoring/vegetation/VegetationData.h"
#include "game/render/CameraCallback.h"

namespace Vequor::Vegetation {

/// Lets art tools tell which plant a converter belongs to. It has no data.
class VegetationAsset : public engine::Asset {
    ENGINE_CLASS(VegetationAsset)
};

/// Bakes the tree on and below its object for the wind shader, and shows the result beside it.
class VegetationConverter : public engine::Component {
    ENGINE_CLASS(VegetationConverter)
public:
    /// Both bake first if that is due.
    const Vegetation::VegetationData& VegetationData();
    std::vector<std::shared_ptr<engine::Mesh>> BakedMeshes();
    /// Makes a new bake due.
    void SetSettings(VegetationSettings value) { settings = std::move(value), data.reset(); }

protected:
    void OnEnable() override { preview.Enable(); }
    void OnDisable() override { preview.Disable(); }

private:
    void DrawPreview(engine::Camera& camera);

    std::shared_ptr<VegetationAsset> vegetationAsset;
    bool showPreviewMesh = true;
    engine::Vector3 offsetPreviewMesh = {10, 0, 0};
    VegetationSettings settings;
    std::optional<Vegetation::VegetationData> data;
    CameraCallback preview{engine::Camera::BeforeCamera, {this, &VegetationConverter::DrawPreview}};
};

/// For inspection: the pivots and directions of the baked mesh on its object.
class VegetationDebugView : public engine::Component {
    ENGINE_CLASS(VegetationDebugView)
public:
    VegetationDebugData Data() const;
};

}  // namespace Vequor::Vegetation

#pragma once

#include <memory>

#include "engine/graphics/Material.h"

namespace VQ::FX {

/// Where an outline shows: everywhere, only where the object is visible, or only where it is hidden. The silhouette
/// modes also fill hidden parts of the object.
ENGINE_ENUM(OutlineMode, OutlineAll = 0, OutlineVisible = 1, OutlineHidden = 2, OutlineAndSilhouette = 3,
            SilhouetteOnly = 4, SilhouetteAlways = 5)

/// The look of an outline. A mesh is drawn twice: the mask material marks its pixels in the stencil buffer, then the
/// fill material draws it inflated, outside of the marks.
class OutlinerAsset : public engine::Asset {
    ENGINE_CLASS(OutlinerAsset)
public:
    /// Made from the shaders on first use.
    const std::shared_ptr<engine::Material>& MaskMaterial();
    const std::shared_ptr<engine::Material>& FillMaterial();

    FX::OutlineMode OutlineMode() const { return outlineMode; }
    void SetOutlineMode(FX::OutlineMode value) { outlineMode = value, Refresh(); }
    engine::Color OutlineColor() const { return outlineColor; }
    void SetOutlineColor(engine::Color value) { outlineColor = value, Refresh(); }
    /// In pixels of a screen that is 720 high.
    int OutlineWidth() const { return outlineWidth; }
    void SetOutlineWidth(int value) { outlineWidth = value, Refresh(); }
    /// The share of the pixels that are drawn; 1 is solid.
    float Dithering() const { return dithering; }
    void SetDithering(float value) { dithering = value, Refresh(); }

    /// Writes the values into the materials.
    void Refresh();

protected:
    void OnLoad() override { Refresh(); }

    std::shared_ptr<engine::Shader> maskShader, fillShader;

private:
    FX::OutlineMode outlineMode = FX::OutlineMode::OutlineAndSilhouette;
    engine::Color outlineColor = {1, 0, 0, 1};
    int outlineWidth = 4;
    float dithering = 1;
    std::shared_ptr<engine::Material> maskMaterial, fillMaterial;
};

}  // namespace VQ::FX

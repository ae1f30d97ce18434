/*
 * Turns the settings of an outline into two materials, one for the mask and one for the fill. Each
 * is created when it is first asked for and then kept, so all who draw with this asset share it
 * and see a changed setting without fetching it again. Refresh copies the settings in; loading and
 * the setters end with it.
 */
#include "game/render/outline/OutlinerAsset.h"

using namespace engine;

ENGINE_MEMBERS(VQ::FX::OutlinerAsset, engine::Asset) {
    members.Field("outlineMode", &OutlinerAsset::outlineMode);
    members.Field("outlineColor", &OutlinerAsset::outlineColor);
    members.Field("outlineWidth", &OutlinerAsset::outlineWidth);
    members.Field("dithering", &OutlinerAsset::dithering);
    members.Field("maskShader", &OutlinerAsset::maskShader);
    members.Field("fillShader", &OutlinerAsset::fillShader);
}

namespace VQ::FX {
namespace {

enum DepthTest { kNever = 1, kLessEqual = 4, kGreater = 5, kAlways = 8 };

/// By OutlineMode.
constexpr struct {
    // The rows follow the values of OutlineMode: OutlineHidden is 2 and takes {kAlways, kGreater},
    // so its fill appears only behind nearer geometry.
    DepthTest mask, fill;
} kDepthTests[] = {{kAlways, kAlways},    {kAlways, kLessEqual},  {kAlways, kGreater},
                   {kLessEqual, kAlways}, {kLessEqual, kGreater}, {kNever, kAlways}};

const std::shared_ptr<Material>& MakeOnce(std::shared_ptr<Material>& material,
                                          const std::shared_ptr<Shader>& shader) {
    // Without a shader a default material is made, so that callers can dereference the result.
    if (!material) material = shader ? std::make_shared<Material>(shader) : std::make_shared<Material>();
    return material;
}

}  // namespace

const std::shared_ptr<Material>& OutlinerAsset::MaskMaterial() {
    return MakeOnce(maskMaterial, maskShader);
}

const std::shared_ptr<Material>& OutlinerAsset::FillMaterial() {
    return MakeOnce(fillMaterial, fillShader);
}

void OutlinerAsset::Refresh() {
    static const PropertyName kWidth("_OutlineWidth"), kColor("_OutlineColor"), kZTest("_ZTest"),
        kDitheringToggle("_DitheringToggle"), kDithering("_Dithering");
    Material& fill = *FillMaterial();
    // A negative mode wraps to a huge number, so one comparison rejects both ends. The depth tests
    // then stay as they were.
    if (const auto mode = static_cast<std::size_t>(outlineMode); mode < std::size(kDepthTests)) {
        MaskMaterial()->SetFloat(kZTest, kDepthTests[mode].mask);
        fill.SetFloat(kZTest, kDepthTests[mode].fill);
    }
    fill.SetColor(kColor, outlineColor);
    fill.SetFloat(kWidth, static_cast<float>(outlineWidth));
    fill.SetFloat(kDithering, dithering);
    // At 0.5 the toggle is 1; at 1 it is 0, since a solid outline needs no dithering.
    fill.SetFloat(kDitheringToggle, dithering < 1 ? 1 : 0);
}

}  // namespace VQ::FX

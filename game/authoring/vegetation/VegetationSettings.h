#pragma once

#include "engine/base/Curve.h"
#include "engine/base/Members.h"

namespace Vequor::Vegetation {

/// Which materials get bent normals. "Opacity" ones are transparent or alpha-clipped.
ENGINE_ENUM(NormalsModifier, Off = 0, OnlyOpacityMaterials = 1, OnlyOpaqueMaterials = 2, All = 3)

struct CurveRemapper {
    ENGINE_RECORD(CurveRemapper)
    engine::Curve curve = engine::Curve::Linear(0, 0, 1, 1);
    float strength = 1;

    float ValueByCurve(float value, float offset = 0, float min = 0, float max = INFINITY) const {
        return engine::Clamp(offset + curve.At(value) * strength, min, max);
    }
};

/// How a tree is baked. A baked vertex holds:
///
///     uv3      the pivot of its part; w: how much it bends with the trunk
///     uv4      the direction and length of its part; w: how much it bends with its branch
///     color    mask, flutter, translucency
struct VegetationSettings {
    ENGINE_RECORD(VegetationSettings)
    static constexpr int PIVOTS_DESTINATION_UV = 3, DIRECTION_DESTINATION_UV = 4;

    CurveRemapper trunks = {engine::Curve::EaseInOut(0.1f, 0, 1, 1)};    // of the relative height
    CurveRemapper branches = {engine::Curve::EaseInOut(0.1f, 0, 1, 1)};  // of the relative distance along it
    float maskPosition = 0.1f, maskSpread = 0.1f;  // the relative height band over which the mask falls
    CurveRemapper mask = {engine::Curve::Linear(0, 1, 1, 0)};
    CurveRemapper flutter, translucency;  // of the source's green and blue
    NormalsModifier modifyNormals = NormalsModifier::Off;
    /// How far normals are pulled away from the part's pivot, away from the tree's origin, and up.
    float alongBranch = 0, fromPivot = 0, upDirection = 0;
};

}  // namespace Vequor::Vegetation

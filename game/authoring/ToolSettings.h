// What external art tools keep in the content. The game only stores these.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/render/billboards/Impostor.h"

/// Which tree billboards become which impostors, and the atlas that they share.
class TreeBillboardConverter : public engine::Asset {
    ENGINE_CLASS(TreeBillboardConverter)
public:
    ENGINE_NESTED_ENUM(MaxSize, x256 = 256, x512 = 512, x1024 = 1024, x2048 = 2048, x4096 = 4096)
    struct ConvertData {
        ENGINE_RECORD(ConvertData)
        bool rotated = false;
        std::shared_ptr<Vequor::BillboardSystem::BillboardsSO> sourceBillboard;
        std::shared_ptr<ImpostorAsset> impostor;
    };

    std::string atlasName = "atlas";
    MaxSize maxSize = MaxSize::x2048;
    bool fixDensityAlpha = true, extractAlpha = false, extractNormalmap = true;
    std::vector<ConvertData> data;
};

/// By how much a mesh's bounds should be enlarged.
class MeshBoundCorrector : public engine::Component {
    ENGINE_CLASS(MeshBoundCorrector)
public:
    float sizeMultiplier = 2;
    std::shared_ptr<engine::Mesh> mesh;
};

namespace TexelDensityTools {

/// Marks an object whose materials a texel density check has replaced.
class MaterialReplacementStorage : public engine::Component {
    ENGINE_CLASS(MaterialReplacementStorage)
};

}  // namespace TexelDensityTools

/// The only code of the library of global shaders, which otherwise consists of assets.
struct GlobalShadersDummy {};

// Distant objects as flat meshes that turn to the camera and show one of several views from a texture atlas.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Renderer.h"
#include "game/render/CameraCallback.h"

namespace engine {
class Template;
}

/// A flat mesh as stored data.
struct ImpostorMesh {
    ENGINE_RECORD(ImpostorMesh)
    std::vector<engine::Vector3> vertices;
    std::vector<engine::Vector2> uv;
    std::vector<int> indices;

    std::shared_ptr<engine::Mesh> Build(std::string_view name) const;
};

/// What billboards and impostors share: the atlases of their views, and a material that shows them.
class ViewAtlasAsset : public engine::Asset {
    ENGINE_CLASS(ViewAtlasAsset)
public:
    /// Replaces the material by a copy that has them as "_BaseMap" and "_NormalMap".
    void SetAtlases(std::shared_ptr<engine::Texture> diffuse, std::shared_ptr<engine::Texture> normals);

    std::shared_ptr<engine::Material> material;
    std::shared_ptr<engine::Texture> diffuseAtlas, normalAtlas;
};

namespace Vequor::BillboardSystem {

/// Turns the object around its up axis until it faces the point, and returns its local yaw, 0..360.
float TurnTowards(engine::SceneObject& object, engine::Vector3 point, engine::Vector3 up);

/// Billboards that share one atlas, in which each has its views side by side. They blend neighbouring views if the
/// material's "_FrameBlend" is 1. BillboardRecipes.cpp makes them.
class BillboardsSO : public ViewAtlasAsset {
    ENGINE_CLASS(BillboardsSO)
public:
    ENGINE_NESTED_ENUM(TextureSize, x16 = 16, x32 = 32, x64 = 64, x128 = 128, x256 = 256, x512 = 512,
                       x1024 = 1024, x2048 = 2048, x4096 = 4096)
    struct BillboardMesh : ImpostorMesh {
        ENGINE_RECORD(BillboardMesh)
        float frameShift = 0.125f;   // the width of a view in texture coordinates
        engine::Vector2 pivot = {};  // where the model's origin lies within a view, 0..1
    };

    int Count() const { return static_cast<int>(mesh.size()); }
    int FrameCount() const { return static_cast<int>(atlasWidth) / static_cast<int>(frameWidth); }
    /// Half a view, in degrees.
    float Delta() const { return 180.0f / static_cast<float>(FrameCount()); }

    /// Makes room for at least two views, and lets `skipFrames` be at least 1.
    void Validate();

    std::vector<std::shared_ptr<engine::Template>> sources;  // the models, one for each mesh
    TextureSize atlasWidth = TextureSize::x1024, atlasHeight = TextureSize::x512,
                frameWidth = TextureSize::x128;
    bool extractOpacity =
        false;  // the silhouettes are in the normal atlas's alpha instead of the diffuse one's
    std::vector<BillboardMesh> mesh;
    int skipFrames = 5;  // a billboard updates once in so many frames

protected:
    void OnLoad() override { Validate(); }
};

/// Texture coordinate set 0 of its mesh holds u, v, the width of a view, and how much of the next view to blend in.
class BillboardRender : public engine::Component {
    ENGINE_CLASS(BillboardRender)
public:
    void BillboardUpdate(engine::Camera& camera);

    std::shared_ptr<BillboardsSO> billboardsContainer;
    int billboardNumber = 0;

protected:
    void OnEnable() override;
    void OnDisable() override { beforeCull.Disable(); }

private:
    void FrameChanger(int frame, float blend);

    std::shared_ptr<engine::Mesh> dynamicMesh;
    std::vector<engine::Vector4> uvShift;
    int randomRenderFrame = 0;  // spreads the updates of many billboards over the frames
    int oldFrame = -1;
    bool blendFrames = false;
    CameraCallback beforeCull{engine::Camera::BeforeCull, {this, &BillboardRender::BillboardUpdate}};
};

}  // namespace Vequor::BillboardSystem

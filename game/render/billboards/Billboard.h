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

namespace Vequor::BillboardSystem {

/// Turns the object around its up axis until it faces the point, and returns its local yaw, 0..360.
float TurnTowards(engine::SceneObject& object, engine::Vector3 point, engine::Vector3 up);

/// Billboards that share one atlas, in which each has its views side by side.
class BillboardsSO : public engine::Asset {
    ENGINE_CLASS(BillboardsSO)
public:
    ENGINE_NESTED_ENUM(TextureSize, x16 = 16, x32 = 32, x64 = 64, x128 = 128, x256 = 256, x512 = 512,
                       x1024 = 1024, x2048 = 2048, x4096 = 4096)
    struct BillboardMesh : ImpostorMesh {
        ENGINE_RECORD(BillboardMesh)
        float frameShift = 0.125f;  // the width of a view in texture coordinates
    };

    int Count() const { return static_cast<int>(mesh.size()); }
    int FrameCount() const { return static_cast<int>(atlasWidth) / static_cast<int>(frameWidth); }
    /// Half a view, in degrees.
    float Delta() const { return 180.0f / static_cast<float>(FrameCount()); }

    TextureSize atlasWidth = TextureSize::x1024, frameWidth = TextureSize::x128;
    std::vector<BillboardMesh> mesh;
    std::shared_ptr<engine::Material> material;  // blends neighbouring views if its "_FrameBlend" is 1
    int skipFrames = 5;                          // a billboard updates once in so many frames

protected:
    void OnLoad() override;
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

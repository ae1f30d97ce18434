#pragma once

#include <memory>
#include <string>

#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/scene/Layers.h"
#include "game/render/CameraCallback.h"

/// A soft dark quad on the ground below an anchor, which fades as the anchor rises. It has its object's local scale.
class BlobShadow : public engine::Component {
    ENGINE_CLASS(BlobShadow)
public:
    void Draw(engine::Camera& camera);
    /// Whether the last camera drew it.
    bool IsVisible() const { return isVisible; }
    /// Made on first use; null without a shader.
    const std::shared_ptr<engine::Material>& Material();

    std::shared_ptr<engine::Shader> shader;
    std::shared_ptr<engine::Mesh> mesh;
    std::shared_ptr<engine::Texture> shadowMask;
    engine::Handle<engine::SceneObject> parent;  // the anchor is searched below it; else it is this object
    std::string anchorName = "Hips";
    bool raycast = true;  // else the ground is at `height`
    float height = 0;
    engine::LayerMask layerMask = engine::kAllLayers;
    float minDistance = 0.5f, maxDistance = 2;  // it fades between these heights of the anchor
    engine::Color color = {0.2f, 0.2f, 0.2f, 1};

protected:
    void OnEnable() override;
    void OnDisable() override { beforeCamera.Disable(); }

private:
    static constexpr float HEIGHT_COMPENSATE = 0.1f;  // the ray starts so far above the anchor

    engine::Handle<engine::SceneObject> anchor;
    std::shared_ptr<engine::Material> material;
    engine::Matrix4 blobMatrix;
    bool isVisible = false;
    CameraCallback beforeCamera{engine::Camera::BeforeCamera, {this, &BlobShadow::Draw}};
};

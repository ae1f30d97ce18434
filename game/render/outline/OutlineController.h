#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/graphics/Renderer.h"
#include "game/render/CameraCallback.h"
#include "game/render/outline/IOutlineController.h"
#include "game/render/outline/OutlinerAsset.h"

namespace VQ::FX {

/// The texture coordinate set in which the fill shader expects smooth normals.
inline constexpr int kSmoothNormalsChannel = 3;

/// Draws one outline around a set of renderers, for every camera, while it is enabled.
class OutlineRenderer {
public:
    /// Skinned renderers and renderers without a mesh are left out.
    OutlineRenderer(std::shared_ptr<OutlinerAsset> outliner, std::span<engine::Renderer* const> renderers,
                    int layer);
    void Enable() { draw.Enable(); }
    void Disable() { draw.Disable(); }
    void AddHolder(engine::Renderer& renderer);

private:
    void Draw(engine::Camera& camera);

    std::shared_ptr<OutlinerAsset> outliner;
    int layer;
    std::vector<engine::Handle<engine::MeshRenderer>> outlineHolders;
    CameraCallback draw{engine::Camera::BeforeCamera, {this, &OutlineRenderer::Draw}};
};

/// The outline of a vehicle, in the colour of its side.
class OutlineController : public engine::Component, public IOutlineController {
    ENGINE_CLASS(OutlineController)
public:
    void Init(bool isFriend) override;
    void ShowOutline(bool show) override;
    void AddRenderers(std::span<engine::Renderer* const> rends) override;

private:
    std::shared_ptr<OutlinerAsset> enemyOutliner, allyOutliner;
    int layer = 0;
    std::vector<engine::Handle<engine::Renderer>> renderers;
    std::vector<engine::Handle<engine::SceneObject>> renderersParents;  // outlined with all their children
    std::optional<OutlineRenderer> outlineRenderer;
};

}  // namespace VQ::FX

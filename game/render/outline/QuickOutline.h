// Outlines that are set up per renderer, for models that are no vehicles.
#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Renderer.h"
#include "game/render/CameraCallback.h"
#include "game/render/outline/OutlinerAsset.h"

namespace Vequor::QuickOutline {

using VQ::FX::OutlineMode;
using VQ::FX::OutlinerAsset;

/// Outlines the renderer on its object while that is visible and its level of detail is the one shown.
class Outline : public engine::Component {
    ENGINE_CLASS(Outline)
public:
    struct ListVector3 {
        ENGINE_RECORD(ListVector3)
        std::vector<engine::Vector3> data;
    };

    /// For authoring: stores the smooth normals of the meshes on and below its object with the component, or forgets
    /// them.
    void SetPrecomputeOutline(bool precomputeOutline);
    int Layer() const { return layer; }
    void SetLayer(int value);
    void DrawOutline(engine::Camera& camera);

    std::shared_ptr<OutlinerAsset> outliner;  // without one nothing is drawn

protected:
    void OnEnable() override;
    void OnDisable() override { beforeCamera.Disable(); }

private:
    void LoadSmoothNormals() const;

    int layer = 0;
    std::vector<std::shared_ptr<engine::Mesh>> bakeKeys;
    std::vector<ListVector3> bakeValues;  // the smooth normals of each key
    engine::Handle<engine::MeshRenderer> sourceRenderer;
    CameraCallback beforeCamera{engine::Camera::BeforeCamera, {this, &Outline::DrawOutline}};
};

/// Puts Outlines on a model's renderers and gives them the look of its side.
class OutlineController : public engine::Component {
    ENGINE_CLASS(OutlineController)
public:
    ENGINE_NESTED_ENUM(OutlineMode, None = 0, Enemy = 1, Ally = 2, Player = 3, Ignore = -1)

    /// On the renderers whose objects' names contain one of `sceneObjectNameMasks`, or on all.
    void AssignOutlines() { Assign(false); }
    void AssignOutlinesToAllRenderers() { Assign(true); }
    void SetOutlineMode(OutlineMode mode);
    /// Null for None.
    std::shared_ptr<OutlinerAsset> GetOutlinerByMode(OutlineMode mode) const;

    std::shared_ptr<OutlinerAsset> enemyOutliner, allyOutliner, playerOutliner, ignoreOutliner;

protected:
    void OnStart() override;

private:
    void Assign(bool toAll);

    OutlineMode outlineMode = OutlineMode::None;
    int layer = 0;
    std::vector<std::string> sceneObjectNameMasks = {"_body"};
    std::vector<engine::Handle<Outline>> outlineRenderers;  // assigned by name at the start when it is empty
};

}  // namespace Vequor::QuickOutline

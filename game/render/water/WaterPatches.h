#pragma once

#include <memory>

#include "engine/scene/SceneObject.h"

namespace engine {
class Template;
}

/// Water as a square grid of copies of one patch around the origin, so that each is culled by itself.
class WaterPatches : public engine::Component {
    ENGINE_CLASS(WaterPatches)
public:
    void RebuildPatches(engine::SceneObject& container);
    static void DeletePatches(engine::SceneObject& container) { container.DestroyChildren(); }
    /// Gives the main camera a depth texture if the shader's level of detail reads one.
    void SetCameraDepth() const;

    engine::Handle<engine::SceneObject> patchesContainer;
    std::shared_ptr<engine::Template> waterPatchTemplate;
    float gridSize = 5000;         // the length of a side
    float boundMultiplier = 1.5f;  // enlarges the patches' bounds, since waves move their vertices

protected:
    void OnStart() override;

private:
    void BuildPatches(engine::SceneObject& container) const;
    /// Enlarges the bounds of the patch's shared meshes, and returns its true width.
    float FixBounds(const engine::SceneObject& patch) const;

    int shaderLOD = 300;
};

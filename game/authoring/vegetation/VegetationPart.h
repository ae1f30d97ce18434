#pragma once

#include <vector>

#include "engine/graphics/Renderer.h"

namespace Vequor::Vegetation {

ENGINE_ENUM(VegetationPartType, Trunk = 0, Branch = 1)

/// A trunk or a branch of a tree that is to be baked. Its pivot is its object's position, and it grows along the
/// object's forward axis.
class VegetationPart : public engine::Component {
    ENGINE_CLASS(VegetationPart)
public:
    /// Gives each renderer an extra vertex stream with the pivot and the direction, in the space of `root`.
    void Init(const engine::SceneObject& root);
    /// For authoring: takes the length from the renderers' world bounds.
    void InitLength();
    /// Those on and below its object that show a mesh, as of the last Init or InitLength.
    const std::vector<engine::Handle<engine::MeshRenderer>>& Renderers() const { return renderers; }

    VegetationPartType type = VegetationPartType::Branch;
    float length = 1;

private:
    void InitRenderers();
    std::vector<engine::Handle<engine::MeshRenderer>> renderers;
};

}  // namespace Vequor::Vegetation

// Runs MeshProjectors while the content is packed, and gives them their results when the scene loads.
//
// "arena.projections.json", {"ground": "terrain.model"}, drapes the projectors below the BakedProjections of
// "arena.scene.json" over that terrain.
#pragma once

#include <memory>

#include "engine/graphics/Mesh.h"
#include "engine/scene/Component.h"

/// One per scene, above its projectors.
class BakedProjections : public engine::Component {
    ENGINE_CLASS(BakedProjections)
protected:
    void OnCreate() override;

private:
    std::shared_ptr<engine::Mesh> meshes;  // part "N" belongs to the Nth projector in hierarchy order
};

#pragma once

#include <memory>

#include "engine/graphics/Mesh.h"
#include "engine/scene/Component.h"

/// Gives the MeshProjectors below it the meshes that they got while the content was packed. One per scene.
class BakedProjections : public engine::Component {
    ENGINE_CLASS(BakedProjections)
protected:
    void OnCreate() override;

private:
    std::shared_ptr<engine::Mesh> meshes;  // part "N" belongs to the Nth projector in hierarchy order
};

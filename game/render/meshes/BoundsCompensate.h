#pragma once

#include "engine/scene/SceneObject.h"

/// Enlarges the bounds of the meshes on and below its object while it is enabled, for shaders that move vertices.
class BoundsCompensate : public engine::Component {
    ENGINE_CLASS(BoundsCompensate)
public:
    /// Without `compensate` it restores the true bounds.
    void FixBounds(bool compensate) const;

protected:
    void OnEnable() override { FixBounds(true); }
    void OnDisable() override { FixBounds(false); }

private:
    float sizeMultiplier = 1.1f;
};

#pragma once

#include "engine/scene/SceneObject.h"

/// Turns the scene's sky material through its "_Rotation".
class SkyboxRotator : public engine::Component {
    ENGINE_CLASS(SkyboxRotator)
protected:
    void OnPhysicsStep() override;

private:
    float rotationSpeed = 1;   // degrees per second
    float rotationAmount = 0;  // degrees
};

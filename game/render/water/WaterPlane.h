#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Shader.h"
#include "game/render/CameraCallback.h"

namespace WaterSystem {

/// A water plane that follows the camera in whole steps, so that its waves don't slide.
class WaterPlane : public engine::Component {
    ENGINE_CLASS(WaterPlane)
public:
    /// The shader's level of detail for the current quality level, which it also applies to the shader.
    int CurrentShaderLOD();
    /// Moves the plane in front of this camera and gives it a depth texture if the shader reads one.
    void Follow(engine::Camera& camera);

protected:
    void OnEnable() override { beforeCull.Enable(); }
    void OnDisable() override { beforeCull.Disable(); }

private:
    float quantizeValue = 6.25f;                        // the step, before the object's scale
    float forwards = 10;                                // how far ahead of the camera its centre is
    std::vector<int> shaderLODs = {50, 150, 250, 350};  // by quality level; higher levels take the last
    std::shared_ptr<engine::Shader> waterShader;
    CameraCallback beforeCull{engine::Camera::BeforeCull, {this, &WaterPlane::Follow}};
};

}  // namespace WaterSystem

#pragma once

#include "engine/graphics/Camera.h"

/// Switches off the image effects of the battle camera and of its rig, once: they cost too much in a battle.
class CameraPostProcessorsManager {
public:
    CameraPostProcessorsManager(engine::Camera& camera, engine::SceneObject& battleCameraTransform) {
        for (const engine::SceneObject* object : {&battleCameraTransform, &camera.GetObject()}) {
            for (engine::ImageEffect* effect : object->GetAll<engine::ImageEffect>())
                effect->SetEnabled(false);
        }
    }
};

#pragma once

#include "engine/scene/SceneObject.h"

namespace VQ::Utils {

/// Removes its object at scene start on the listed platforms, or in all release builds.
class ConditionalActivator : public engine::Component {
    ENGINE_CLASS(ConditionalActivator)
protected:
    void OnStart() override;

private:
    bool IsOnPlatform() const;

    bool mobile = false, android = false, ios = false;
    bool standalone = false, pc = false, mac = false;
    bool webGL = false;
    bool releaseBuild = false;
    bool destroy = false;  // destroy the object instead of deactivating it
};

}  // namespace VQ::Utils

#pragma once

#include "engine/scene/SceneObject.h"

namespace VQ::Utils {

/// Takes its object out of the scene at the start: on the platforms that are set, or wherever players play.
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
    bool destroy = false;  // the object, instead of switching it off
};

}  // namespace VQ::Utils

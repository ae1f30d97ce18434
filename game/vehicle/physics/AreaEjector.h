#pragma once

#include <vector>

#include "engine/scene/Component.h"

namespace engine {
class RigidBody;
}

namespace VQ::Physics {

/// Pushes rigid bodies out of the sphere trigger on its object, by the inverse square of their distance. It runs
/// only while something is inside.
class AreaEjector : public engine::Component {
    ENGINE_CLASS(AreaEjector)
public:
    void OnTriggerEnter(engine::Collider& other) override;
    void OnTriggerLeave(engine::Collider& other) override;

protected:
    void OnCreate() override;
    void OnPhysicsStep() override;

private:
    float ejectForce = 1;  // velocity change per physics step at the sphere's surface

    float sqrRadius = 0;
    std::vector<engine::Handle<engine::RigidBody>> affectedBodies;  // once for each collider inside
};

}  // namespace VQ::Physics

// Small physics components for maps and props.
#pragma once

#include <vector>

#include "engine/base/ActionList.h"
#include "engine/scene/Component.h"

namespace engine {
class RigidBody;
}
class VehicleController;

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

/// Raises an event of its template when a collider enters its trigger.
class CustomTrigger : public engine::Component {
    ENGINE_CLASS(CustomTrigger)
public:
    void OnTriggerEnter(engine::Collider& other) override;

    engine::ActionList<> onTriggerEnter;

private:
    bool destroy = false;  // only once
    bool isSpent = false;
};

}  // namespace VQ::Physics

/// Raises an event of its template when the joint of its object breaks.
class JointHandler : public engine::Component {
    ENGINE_CLASS(JointHandler)
public:
    void OnJointBreak(float) override { onJointBreak(); }

    engine::ActionList<> onJointBreak;
};

/// Gives a vehicle's colliders grip by its tilt while anything is inside the trigger on this object.
class FrictionRegulator : public engine::Component {
    ENGINE_CLASS(FrictionRegulator)
public:
    void OnTriggerEnter(engine::Collider& other) override;
    void OnTriggerLeave(engine::Collider& other) override;

protected:
    void OnFrame() override;

private:
    engine::Handle<VehicleController> vehicleController;
    std::vector<engine::Handle<engine::Collider>> regulatedColliders;
    float multiplier = 0.7f;     // the max friction
    float thresholdAngle = 15;   // degrees of tilt at which it is reached
    float thresholdAngle2 = 15;  // above it the larger of two colliders' frictions counts, else the smaller
    float thresholdAngle3 = 8;   // up to it there is no friction

    int collidersInside = 0;
};

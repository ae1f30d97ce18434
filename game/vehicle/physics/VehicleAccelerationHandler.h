#pragma once

#include "engine/scene/Component.h"

namespace engine {
class RigidBody;
}

namespace VQ::Physics {

/// Sways the visible hull against the vehicle's acceleration: it pitches on braking, rolls in turns, and rocks with
/// recoil and hits. The rigid body's motion is not affected.
class VehicleAccelerationHandler : public engine::Component {
    ENGINE_CLASS(VehicleAccelerationHandler)
public:
    /// A push in world space, felt as a velocity that fades within a few physics steps.
    void AddForce(engine::Vector3 force);
    /// The hull rocks away from a shot in that direction, and swings out.
    void Recoil(engine::Vector3 direction);
    /// Component by component.
    static engine::Vector3 Clamp(engine::Vector3 vector, float min, float max);

protected:
    void OnCreate() override;
    void OnPhysicsStep() override;
    void OnLateFrame() override;

private:
    static constexpr float SMOOTHNESS = 5;                      // per second, of both low-pass filters
    static constexpr float ADDITIONAL_VELOCITY_DAMPING = 0.5f;  // share of a push left after a step
    static constexpr float ACCELERATION_MULTIPLIER = 25, ACCELERATION_LIMIT = 1;
    static constexpr float ACCELERATION_SQR_TOLLERANCE = 0.001f;

    engine::Handle<engine::RigidBody> body;
    engine::Handle<engine::SceneObject> bodyTransform;  // the hull
    bool overrideSettings = false;                      // use the next two instead of the constants
    float accelerationMultiplier = 25;  // degrees of tilt per unit of velocity change in a step
    float accelerationLimit = 3;        // max velocity change per axis that counts

    engine::Vector3 lastVelocity, additionalVelocity;  // in the hull's space
    engine::Quaternion initialRotation, prefferedRotation, sway;
    engine::Vector3 rock, rockSpeed;  // degrees, and degrees per second, around the hull's axes
};

}  // namespace VQ::Physics

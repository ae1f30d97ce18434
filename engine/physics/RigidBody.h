// Rigid body dynamics for scene objects.
#pragma once

#include <memory>

#include "engine/scene/Component.h"

namespace engine {

ENGINE_ENUM(ForceMode,
            Force,           // over the physics step, by mass
            Impulse,         // at once, by mass
            VelocityChange,  // at once, whatever the mass
            Acceleration)    // over the physics step, whatever the mass
/// Continuous detection prevents fast bodies from tunnelling through thin colliders.
ENGINE_ENUM(CollisionDetection, Discrete, Continuous)

/// A simulated body. It owns all colliders on its object and descendants, except those under another body.
/// Physics moves the object; writing the object's transform teleports the body.
class RigidBody : public Component {
    ENGINE_CLASS(RigidBody)
public:
    RigidBody();
    ~RigidBody() override;

    /// World space, in metres and radians per second. A kinematic body keeps them as written but ignores
    /// them.
    Vector3 Velocity() const;
    void SetVelocity(Vector3 velocity);
    Vector3 AngularVelocity() const;
    void SetAngularVelocity(Vector3 velocity);

    /// The simulated pose. The object lags slightly behind it when the body is interpolated.
    Vector3 Position() const;
    Quaternion Rotation() const;
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetPose(Vector3 position, Quaternion rotation);

    /// In kilogrammes, above 0.
    float Mass() const { return mass; }
    void SetMass(float value);
    /// In the object's space. Computed from the colliders until it is set.
    Vector3 CenterOfMass() const;
    void SetCenterOfMass(Vector3 center);
    Vector3 WorldCenterOfMass() const;

    /// A kinematic body follows its object's transform only. Other bodies collide with it and triggers detect
    /// it. Its velocity is cleared when it becomes kinematic.
    bool IsKinematic() const { return kinematic; }
    void SetKinematic(bool on);
    /// Off: its colliders are ignored by contacts and queries; triggers see them leave, and enter again
    /// later.
    bool AreCollisionsOn() const { return collisionsOn; }
    void SetCollisionsOn(bool on);
    CollisionDetection Detection() const { return detection; }
    void SetDetection(CollisionDetection value) { detection = value; }
    /// Interpolates the object between the body's last two poses, so that it moves smoothly at any frame
    /// rate.
    bool IsInterpolated() const { return interpolated; }
    void SetInterpolated(bool on) { interpolated = on; }
    /// The max speed, in m/s, at which it is pushed out of overlaps; unlimited by default.
    float MaxDepenetrationSpeed() const { return maxDepenetrationSpeed; }
    void SetMaxDepenetrationSpeed(float value);

    /// A sleeping body is not simulated. Contacts, forces and writes wake it.
    bool IsSleeping() const;

    /// Kinematic bodies ignore forces. Without a point the force acts on the centre of mass and adds no
    /// torque.
    void AddForce(Vector3 force, ForceMode mode = ForceMode::Force);
    void AddForceAt(Vector3 force, Vector3 worldPoint, ForceMode mode = ForceMode::Force);
    /// Pushes away from `center`, less towards the edge of the radius (0: everywhere alike). `upward` lowers
    /// the centre for the direction only, which throws things up.
    void AddExplosionForce(float force, Vector3 center, float radius, float upward = 0,
                           ForceMode mode = ForceMode::Force);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Joint;
    friend class Simulation;
    friend struct BodyState;
    bool Accepts(Vector3 value, const char* what);

    float mass = 1;
    Vector3 centerOfMass;
    bool ownCenterOfMass = false;
    bool kinematic = false, collisionsOn = true, interpolated = false, complained = false;
    CollisionDetection detection = CollisionDetection::Discrete;
    float maxDepenetrationSpeed = INFINITY;
    std::unique_ptr<struct BodyState> state;
};

}  // namespace engine

// What makes a scene object fall, drive, be pushed and bounce.
#pragma once

#include <memory>

#include "engine/scene/Component.h"

namespace engine {

ENGINE_ENUM(ForceMode,
            Force,           // over the physics step, by mass
            Impulse,         // at once, by mass
            VelocityChange,  // at once, whatever the mass
            Acceleration)    // over the physics step, whatever the mass
/// Continuous bodies don't fly through thin things, however fast they are.
ENGINE_ENUM(CollisionDetection, Discrete, Continuous)

/// A solid thing that moves by itself. All colliders on its object and below belong to it, except those below
/// another body. Physics moves the object; a place written on the object moves the body there at once.
class RigidBody : public Component {
    ENGINE_CLASS(RigidBody)
public:
    RigidBody();
    ~RigidBody() override;

    /// Metres and radians a second, in the world. Those of a kinematic body move nothing and stay as written.
    Vector3 Velocity() const;
    void SetVelocity(Vector3 velocity);
    Vector3 AngularVelocity() const;
    void SetAngularVelocity(Vector3 velocity);

    /// Where the body is. The object is shown a little behind when the body is interpolated.
    Vector3 Position() const;
    Quaternion Rotation() const;
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetPose(Vector3 position, Quaternion rotation);

    /// In kilogrammes, above 0.
    float Mass() const { return mass; }
    void SetMass(float value);
    /// In the object's space. It follows from the colliders until it is set.
    Vector3 CenterOfMass() const;
    void SetCenterOfMass(Vector3 center);
    Vector3 WorldCenterOfMass() const;

    /// A kinematic body is moved only by its object's place. Others bump into it, triggers feel it. It stops when
    /// it becomes one.
    bool IsKinematic() const { return kinematic; }
    void SetKinematic(bool on);
    /// Off: nothing touches its colliders and no query finds them; triggers see them leave, and enter again
    /// later.
    bool AreCollisionsOn() const { return collisionsOn; }
    void SetCollisionsOn(bool on);
    CollisionDetection Detection() const { return detection; }
    void SetDetection(CollisionDetection value) { detection = value; }
    /// Shows the object between the last two places of the body, so that it moves smoothly at any frame rate.
    bool IsInterpolated() const { return interpolated; }
    void SetInterpolated(bool on) { interpolated = on; }
    /// Metres a second at which it is freed from things that it overlaps; unlimited at first.
    float MaxDepenetrationSpeed() const { return maxDepenetrationSpeed; }
    void SetMaxDepenetrationSpeed(float value);

    /// Whether it lies still and costs nothing. Touches, forces and written values wake it.
    bool IsSleeping() const;

    /// Kinematic bodies ignore forces. Without a point it acts on the centre of mass and turns nothing.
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

#pragma once

#include "game/app/Dispatcher.h"
#include "game/render/skidmarks/ISkidmarksHittable.h"
#include "game/vehicle/physics/PhysicObject.h"
#include "game/vehicle/physics/wheels/IWheel.h"

class TankController;

/// A wheel with a raycast suspension. It spins, steers, follows the ground within its travel, carries the nearest
/// track joint, and tells skid marks where it touches. Outside of a tank, as in the hangar, it does nothing.
class Wheel : public VQ::Physics::PhysicObject, public VQ::Physics::IWheel, public ISkidmarksHittable {
    ENGINE_CLASS(Wheel)
public:
    ENGINE_NESTED_ENUM(Mode, Undefined = 0,
                       Driven = 1,   // spins only on the ground
                       Driving = 2,  // spins in the air too
                       Turning = 4)
    /// From the high graphics level on, the wheels of all nearby tanks move. Below it, copies cast no rays.
    ENGINE_NESTED_ENUM(SuspensionPerformanceType, None = 0, RaycastOnly = 1, RaycastAndAnimation = 2)

    float Radius() const override { return radius; }
    /// Whether the ray found the terrain, and whether that was within the wheel's reach.
    bool IsOnTheGround() const override { return isOnTheGround; }
    bool IsTouchedSomething() const { return isTouchedSomething; }
    bool CheckMode(Mode flags) const { return (static_cast<int>(mode) & static_cast<int>(flags)) != 0; }
    bool IsDriving() const override { return CheckMode(Mode::Driving); }
    bool IsTurning() const override { return CheckMode(Mode::Turning); }
    SuspensionPerformanceType SuspensionPerformance() const;
    /// How far it has moved down from its rest position.
    float Travel() const { return travel; }

    /// Its centre and its lowest point at rest, in the world.
    engine::Vector3 InitialCenter() const;
    engine::Vector3 WheelEndPoint() const;
    /// Whether terrain rises between the two wheels.
    bool CheckHitBetweenOtherWheel(const Wheel& other) const;

    void SetTorque(float distance) override;
    void Turn(float value) override;
    void Calculate() override;

    bool HasSkidmarksPoint() const override { return hasSkidmarksPoint; }
    void SetHasSkidmarksPoint(bool value) override { hasSkidmarksPoint = value; }
    bool TryGetGroundTouchHit(engine::Vector3& hitPoint, engine::Vector3& hitNormal) override;

protected:
    void OnStart() override;
    void OnCreate() override;

private:
    static constexpr float SMOOTHING = 0.05f;  // max change of another vehicle's steering per step
    static constexpr float DEFAULT_RADIUS = 0.33f;
    static constexpr std::string_view JOINT_WRAPPER_PREFIX = "JointWrapper_";
    static constexpr std::string_view STEERING_WRAPPER_PREFIX = "SteeringWrapper_";
    static constexpr std::string_view SUSPENSION_JOINTS_PATH = "Suspension/Joints";

    engine::SceneObject* FindNearestFreeJoint() const;
    void UpdatePerformance(EventId, EventInfo*) { suspensionPerformanceCache = SuspensionPerformance(); }
    bool IsSeenFromNearby() const;
    void UpdateHit();
    void UpdateDamping();

    Mode mode = Mode::Driven;
    float steeringRatio = 22.3f;  // degrees for each radian of asin(turn value)
    bool raycastEnabled = true;
    float raycastLength = 0.8f;      // below the track
    float suspensionLength = 0.15f;  // its travel below the rest position
    float trackThickness = 0.065f;
    float dampSmoothing = 15;     // per second
    bool useMyTransform = false;  // it is its own reference frame, and never moves along its suspension

    engine::Handle<TankController> tankController;
    engine::Handle<engine::SceneObject> rootTransform, caterpillarJointWrapper, steeringWrapper;
    Dispatcher::Subscriptions subscriptions;
    SuspensionPerformanceType suspensionPerformanceCache = SuspensionPerformanceType::None;
    float radius = DEFAULT_RADIUS;
    engine::Vector3 initialCenterLocalToParent;
    float travel = 0, targetTravel = 0;  // down from the rest position
    engine::Vector3 groundPoint, groundNormal;
    bool isOnTheGround = false, isTouchedSomething = false;
    float storedTurnValue = 0, currentTurnValue = 0;
    bool hasSkidmarksPoint = false;
};

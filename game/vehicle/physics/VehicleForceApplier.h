#pragma once

#include "engine/physics/RigidBody.h"
#include "engine/scene/SceneObject.h"

namespace VQ::Physics {

/// Recoil and hits as real impulses on the rigid body, for a vehicle without a VehicleAccelerationHandler.
class VehicleForceApplier {
public:
    static constexpr float FORCE_SHOOT_MULTIPLIER = 2000, FORCE_HIT_MULTIPLIER = 1500;

    VehicleForceApplier(engine::RigidBody& rb, engine::SceneObject* shotPoint)
        : rb(rb), shotPoint(shotPoint) {}

    void AddShotForce() const {
        AddForce(shotPoint->Forward() * -FORCE_SHOOT_MULTIPLIER, shotPoint->Position(),
                 engine::ForceMode::Impulse);
    }
    /// Away from the attacker, at a point in the world.
    void AddHitForce(engine::Vector3 point, const engine::SceneObject& attacker) const {
        AddForce(Normalized(attacker.Position() - rb->Position()) * -FORCE_HIT_MULTIPLIER, point,
                 engine::ForceMode::Impulse);
    }
    void AddForce(engine::Vector3 force, engine::Vector3 position, engine::ForceMode mode) const {
        rb->AddForceAt(force, position, mode);
    }

private:
    engine::Handle<engine::RigidBody> rb;
    engine::Handle<engine::SceneObject> shotPoint;
};

}  // namespace VQ::Physics

// A ray-cast wheel that follows the ground.
#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/Queries.h"

namespace engine {

/// Casts a ray down to find the wheel's pose. It applies no suspension force: the vehicle rests on its other
/// colliders.
class WheelCollider : public Collider {
    ENGINE_CLASS(WheelCollider)
public:
    float Radius() const { return radius; }
    void SetRadius(float value) { radius = value; }
    /// How far the wheel can hang below its centre.
    float Travel() const { return travel; }
    void SetTravel(float value) { travel = value; }
    /// In degrees around the object's up axis, positive to the right.
    void SetSteerAngle(float value) { steerAngle = value; }

    /// The wheel's world-space centre, and its rotation including steering.
    void GetPose(Vector3& position, Quaternion& rotation) const;
    bool IsGrounded() const { return GroundHit().has_value(); }
    /// Where it touches the ground, if it does.
    std::optional<RayHit> GroundHit() const;

private:
    Shape MakeShape(Vector3 scale, Vector3& center, Quaternion& localRotation) const override;
    Vector3 center;
    float radius = 0.5f, travel = 0.3f, steerAngle = 0;
};

}  // namespace engine

/*
 * Places a wheel by a ray from its centre down the object's up axis, from which GetPose derives
 * the height.
 */
#include "engine/physics/WheelCollider.h"

#include "engine/physics/Simulation.h"

ENGINE_MEMBERS(engine::WheelCollider, engine::Collider) {
    members.Field("center", &engine::WheelCollider::center);
    members.Field("radius", &engine::WheelCollider::radius);
    members.Field("travel", &engine::WheelCollider::travel);
    members.Field("steerAngle", &engine::WheelCollider::steerAngle);
}

namespace engine {

Shape WheelCollider::MakeShape(Vector3, Vector3&, Quaternion&) const {
    return {};
}

std::optional<RayHit> WheelCollider::GroundHit() const {
    const SceneObject& object = GetObject();
    return Simulation::ForQueries().CastRayFor(*this, object.PointToWorld(center), -object.Up(),
                                               radius + travel);
}

void WheelCollider::GetPose(Vector3& position, Quaternion& rotation) const {
    const SceneObject& object = GetObject();
    const auto hit = GroundHit();
    // With a radius of 0.5 and a travel of 0.3, ground at 0.7 puts the wheel 0.2 below its centre,
    // ground at 0.4 lifts it by 0.1, and without ground it hangs 0.3 below.
    position = object.PointToWorld(center) - object.Up() * (hit ? hit->distance - radius : travel);
    rotation = object.Rotation() * Quaternion::Euler(0, steerAngle, 0);
}

}  // namespace engine

/*
 * Animates a tank wheel from a terrain raycast. OnCreate records the rest position in the root's
 * space and inserts wrapper objects for the track joint and the steering; OnStart picks how much
 * work the wheel does. Each Calculate then casts a ray from the rest position and, in the full
 * mode, eases the wheel towards the travel it found. SetTorque and TryGetGroundTouchHit use the
 * flags of the latest ray, so they lag behind until Calculate has run.
 */
#include "game/vehicle/physics/wheels/Wheel.h"

#include <cctype>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/Queries.h"
#include "game/battle/BattleController.h"
#include "game/vehicle/TankController.h"

using namespace engine;

ENGINE_MEMBERS(Wheel, VQ::Physics::PhysicObject) {
    members.Field("mode", &Wheel::mode);
    members.Field("steeringRatio", &Wheel::steeringRatio);
    members.Field("raycastEnabled", &Wheel::raycastEnabled);
    members.Field("raycastLength", &Wheel::raycastLength);
    members.Field("suspensionLength", &Wheel::suspensionLength);
    members.Field("trackThickness", &Wheel::trackThickness);
    members.Field("dampSmoothing", &Wheel::dampSmoothing);
    members.Field("useMyTransform", &Wheel::useMyTransform);
}

namespace {

/// Puts a new object with the pose of `pivot` between `wrapped` and its parent.
SceneObject& Wrap(SceneObject& wrapped, std::string_view prefix, const SceneObject& pivot) {
    SceneObject& wrapper = SceneObject::Create(std::string(prefix) + wrapped.Name(), wrapped.Parent());
    wrapper.SetPose(pivot.Position(), pivot.Rotation());
    // Keeping the world pose leaves the wrapped object in place, while the wrapper can now move or
    // turn it without touching its local rotation.
    wrapped.SetParent(&wrapper, KeepTransform::World);
    return wrapper;
}

}  // namespace

void Wheel::OnCreate() {
    SceneObject& object = GetObject();
    tankController = object.GetInParents<TankController>();
    rootTransform = useMyTransform || !tankController ? object : tankController->GetObject();
    // In the root's space the rest position follows the tank, however far the wheel itself has
    // moved.
    initialCenterLocalToParent = rootTransform->PointToLocal(object.Position());
    if (!tankController) return;

    // In the mesh's own space: its world bounds grow when the tank spawns on a slope.
    if (const MeshRenderer* mesh = object.GetInChildren<MeshRenderer>(); mesh && mesh->SharedMesh())
        radius = mesh->LocalBounds().extents.y * mesh->GetObject().WorldScale().y;
    // The wrapper takes the wheel's pose, so giving both the same position later moves the joint
    // along and keeps its offset from the wheel.
    if (SceneObject* joint = FindNearestFreeJoint())
        caterpillarJointWrapper = Wrap(*joint, JOINT_WRAPPER_PREFIX, object);
    if (IsTurning()) steeringWrapper = Wrap(object, STEERING_WRAPPER_PREFIX, object);
}

void Wheel::OnStart() {
    if (!tankController) return;
    suspensionPerformanceCache = SuspensionPerformance();
    // The cached mode depends on whether the tank is ours, and this event is the only thing that
    // computes it again.
    subscriptions.Add(EventId::OnMasterChanged, {this, &Wheel::UpdatePerformance});
}

SceneObject* Wheel::FindNearestFreeJoint() const {
    const SceneObject* const joints = tankController->GetObject().Find(SUSPENSION_JOINTS_PATH);
    if (!joints) return nullptr;
    SceneObject* nearest = nullptr;
    float minDistance = INFINITY;
    for (SceneObject* joint : joints->Children()) {
        const std::string& name = joint->Name();
        // A joint that another wheel took now sits below a wrapper, whose prefix rules it out
        // here. The cast is needed because isdigit is undefined for negative char values.
        const bool isFree = !name.starts_with(JOINT_WRAPPER_PREFIX) && !name.empty() &&
                            std::isdigit(static_cast<unsigned char>(name.back()));
        const float distance = Distance(joint->Position(), GetObject().Position());
        if (!isFree || distance >= minDistance) continue;
        minDistance = distance;
        nearest = joint;
    }
    return nearest;
}

// --- Suspension

Wheel::SuspensionPerformanceType Wheel::SuspensionPerformance() const {
    using enum SuspensionPerformanceType;
    if (!tankController) return None;
    // With useMyTransform the rest position is the object's own position, so animating it would
    // shift the wheel further with every step.
    if (!useMyTransform && tankController->GraphicsLevel() >= GraphicsLevel::HighQuality)
        return RaycastAndAnimation;
    return raycastEnabled && tankController->IsMine() ? RaycastOnly : None;
}

Vector3 Wheel::InitialCenter() const {
    return rootTransform->PointToWorld(initialCenterLocalToParent);
}

Vector3 Wheel::WheelEndPoint() const {
    return InitialCenter() - GetObject().Up() * radius;
}

bool Wheel::CheckHitBetweenOtherWheel(const Wheel& other) const {
    return raycastEnabled && other.raycastEnabled &&
           CastLine(WheelEndPoint(), other.WheelEndPoint(), BattleController::TerrainLayerMask());
}

void Wheel::Calculate() {
    using enum SuspensionPerformanceType;
    // In the full mode, a tank that is hidden or far away keeps its last hit and pose. RaycastOnly
    // skips that test and updates in every step.
    if (suspensionPerformanceCache == None ||
        (suspensionPerformanceCache == RaycastAndAnimation && !IsSeenFromNearby()))
        return;
    UpdateHit();
    if (suspensionPerformanceCache == RaycastAndAnimation) UpdateDamping();
}

bool Wheel::IsSeenFromNearby() const {
    constexpr float kMaxDistance = 45;
    const Camera* const camera = Camera::Main();
    return camera && tankController->IsVisible() &&
           Distance(camera->GetObject().Position(), tankController->GetObject().Position()) < kMaxDistance;
}

void Wheel::UpdateHit() {
    const Vector3 origin = InitialCenter(), down = -rootTransform->Up();
    const float clearance = radius + trackThickness;  // from the centre to the ground
    // With the default sizes the clearance is 0.395 and the ray 1.195 long. A hit at 0.495 is
    // within reach and gives a travel of 0.1; one at 0.8 finds ground beyond the limit of 0.545,
    // so the wheel hangs at its full 0.15.
    const auto hit = CastRay(origin, down, raycastLength + clearance, BattleController::TerrainLayerMask());
    isOnTheGround = hit.has_value();
    // A miss leaves the previous point, normal and touch flag in place, which is why the travel
    // below and TryGetGroundTouchHit also check that the ray hit.
    if (hit) {
        groundPoint = hit->point;
        groundNormal = hit->normal;
        isTouchedSomething = hit->distance <= suspensionLength + clearance;
    }
    targetTravel = hit && isTouchedSomething ? hit->distance - clearance : suspensionLength;
}

void Wheel::UpdateDamping() {
    // At 0.02 seconds and a smoothing of 15 the wheel covers 0.3 of the remaining way, so from 0
    // towards 0.1 it moves to 0.03.
    travel = Lerp(travel, targetTravel, dampSmoothing * World::Current().DeltaTime());
    // Starts from the rest position each time, so that travel isn't added up from step to step.
    const Vector3 position = InitialCenter() - rootTransform->Up() * travel;
    GetObject().SetPosition(position);
    if (caterpillarJointWrapper) caterpillarJointWrapper->SetPosition(position);
}

bool Wheel::TryGetGroundTouchHit(Vector3& hitPoint, Vector3& hitNormal) {
    hitPoint = groundPoint;
    hitNormal = groundNormal;
    return isOnTheGround && isTouchedSomething;
}

// --- Spin and steering

void Wheel::SetTorque(float distance) {
    // The Driven bit makes the spin depend on contact; a wheel with only Driving set passes this
    // check in the air.
    if (CheckMode(Mode::Driven) && !isTouchedSomething) return;
    const Quaternion roll = Quaternion::AngleAxis(RollAngle(distance), Vector3::Right());
    GetObject().SetLocalRotation(Normalized(GetObject().LocalRotation() * roll));
}

void Wheel::Turn(float value) {
    // Compares the raw input with the last accepted one, before SteeringAsShown changes it, and
    // skips differences below 0.01.
    if (!steeringWrapper || std::abs(value - storedTurnValue) < 0.01f) return;
    storedTurnValue = value;
    value = tankController->SteeringAsShown(value);
    currentTurnValue = tankController->IsMain() ? value : MoveTowards(currentTurnValue, value, SMOOTHING);
    // The clamp keeps asin within its domain, as it would return NaN outside. At 22.3 a value of
    // 0.5 gives about 11.7 degrees, and 1 gives about 35.
    const float degrees = std::asin(Clamp(currentTurnValue, -1, 1)) * steeringRatio;
    // Steering turns the wrapper, so it doesn't mix with the roll that SetTorque accumulates on
    // the wheel itself.
    steeringWrapper->SetLocalRotation(Quaternion::AngleAxis(degrees, Vector3::Up()));
}

/*
 * Places the rig for the views from outside a vehicle and for Idle. A follower works out a desired
 * position from the vehicle's ForCam, PlaceAvoidingObstacles shortens the arm from the pivot to
 * it, and LookPastTarget then turns the rig. The arm's length and the dissolved distance carry
 * over from frame to frame so that both can glide. Dissolving and transparency act outside the
 * behaviour, so TryDisableBehaviour has to take them back.
 */
#include "game/vehicle/camera/FollowerBehaviours.h"

#include "engine/base/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/services/Signals.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/KeymapActions.h"
#include "game/util/PositionFocusedSignal.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

namespace {

/// The only obstacle that doesn't dissolve.
bool IsGround(const RayHit& hit) {
    return hit.Object().Get<NavigationMap>() != nullptr;
}

}  // namespace

// --- ThirdPersonBehaviour

void ThirdPersonBehaviour::EnableBehaviour() {
    cameraTransform.SetPosition(cameraTarget->ForCam()->Position());
    cameraTransform.LookAt(cameraTarget->LookPoint()->Position());
    // Infinity marks a fresh start: the next UpdateDistance takes the free length at once instead
    // of gliding to it.
    distance = INFINITY;
}

void ThirdPersonBehaviour::PlaceAvoidingObstacles(Vector3 desired) {
    constexpr float kAbovePivot = 1.8f;  // straight down the arm the camera would end up in the turret
    constexpr float kTargetRadius = 2.4f;
    UpdateDistance(desired);
    const Vector3 pivot = Pivot();
    Vector3 position = MoveTowards(pivot, desired, distance);
    // Lifts a shortened arm to 1.8 above the pivot, but never above the desired height. With the
    // pivot at 2 and a distance of 0, a desired height of 5 gives 3.8, and one of 3 gives 3.
    position.y = std::max(position.y, std::min(desired.y, pivot.y + kAbovePivot));
    cameraTransform.SetPosition(position);

    const Vector3 target = cameraTarget->Turret()->Position();
    DissolveScenery(dissolvedDistance, {target.x, target.y, target.z, kTargetRadius});
    // Comes after SetPosition, because IsOccludedBy looks from the rig's new position.
    FadeOtherVehicles();
}

// Finds how far along the arm the camera may stand and moves distance towards that. Ground is a
// hard limit. Scenery pushes the camera in only as far as MIN_DISTANCE, and whatever still stands
// in between dissolves.
void ThirdPersonBehaviour::UpdateDistance(Vector3 desired) {
    constexpr float kSpeedAway = 6;  // metres per second; slow, or the view would pump along a row of posts
    constexpr float kBehindTurret = 0.7f;  // metres behind the pivot in which nothing dissolves
    constexpr float kDissolveSpeed = 20;   // metres per second
    const float deltaTime = World::Current().DeltaTime(), gap = cameraSettings.CorrectCamDistance();
    const Vector3 pivot = Pivot(), arm = desired - pivot;
    const float length = Length(arm);

    float free = length, toScenery = INFINITY;
    if (const auto hit = CastSphere(pivot, cameraSettings.SphereCastRadius(), arm, length,
                                    cameraSettings.LayerMask(), Triggers::Ignore)) {
        free = Distance(pivot, hit->point) - gap;
        if (!IsGround(*hit)) {
            // Keeps the true limit before free is raised. A hit 3 away with a gap of 1 gives 2,
            // which later tells whether the scenery stands before the camera.
            toScenery = free;
            free = std::max(free, std::min(MIN_DISTANCE, length));
        }
    }
    // The sphere cast reports a single hit, so ground behind a post would go unnoticed without
    // this second search.
    CastRayAll(pivot, arm, length, hitsOnArm, cameraSettings.LayerMask(), Triggers::Ignore);
    const auto ground = std::ranges::find_if(hitsOnArm, IsGround);
    const float toGround = ground == hitsOnArm.end() ? INFINITY : ground->distance;
    // Ground nearer than the gap would give a negative length: 0.6 - 1 becomes 0.
    free = std::max(std::min(free, toGround - gap), 0.0f);

    const bool hasJustBegun = std::isinf(distance);  // so there is nothing to glide from
    // The desired arm may have become shorter since the last frame, and the camera must not stand
    // beyond its end.
    distance = hasJustBegun ? free : std::min(distance, length);
    const float dissolved = toScenery < distance ? MIN_DISTANCE - kBehindTurret : 0;

    // Scenery dissolves while the camera glides past it, but the ground would hide the target.
    const float speed = free < distance ? cameraSettings.CamTowardsSpeed() : kSpeedAway;
    // With ground between pivot and camera it jumps. Otherwise it glides: at 60 frames per second
    // and the default speed of 18, that is 0.3 inwards or 0.1 outwards in a frame.
    distance = toGround < distance ? free : MoveTowards(distance, free, speed * deltaTime);
    dissolvedDistance =
        hasJustBegun ? dissolved : MoveTowards(dissolvedDistance, dissolved, kDissolveSpeed * deltaTime);
}

void ThirdPersonBehaviour::DissolveScenery(float distance, Vector4 hidden) {
    static const PropertyName kDissolvedDistance("_DissolvedDistance"), kViewTarget("_ViewTarget");
    // Without graphics there are no shader globals to set.
    if (!Graphics::Exists()) return;
    Graphics::Current().Globals().SetFloat(kDissolvedDistance, distance);
    Graphics::Current().Globals().SetVector(kViewTarget, hidden);
}

void ThirdPersonBehaviour::FadeOtherVehicles() const {
    // At 4 per second a vehicle takes 0.2 seconds to reach 0.8, and as long to return.
    constexpr float kTransparency = 0.8f, kPerSecond = 4;
    const float step = kPerSecond * World::Current().DeltaTime();
    for (const auto& vehicle : BattleController::vehicles->GetAllVehicles())
        vehicle->SetTransparency(
            MoveTowards(vehicle->Transparency(), IsOccludedBy(*vehicle) ? kTransparency : 0, step));
}

bool ThirdPersonBehaviour::IsOccludedBy(const VehicleController& other) const {
    constexpr float kRadius = 2.5f;  // of either vehicle, in metres
    if (&other == cameraTarget.Get()) return false;
    const Vector3 eye = cameraTransform.Position(), toTarget = cameraTarget->Turret()->Position() - eye;
    const Vector3 toOther = other.Turret()->Position() - eye;
    // How deep the other vehicle lies along the line from the eye to the target.
    const float distance = Length(toTarget), along = Dot(toOther, toTarget) / distance;
    // It must lie between the eye and the target, give or take a radius. The permitted sideways
    // offset is its own radius plus the target's, which narrows towards the eye: with the target
    // 10 away and the other at 4, 2.5 * 1.4 = 3.5.
    return along > -kRadius && along < distance - kRadius &&
           Length(ProjectOnPlane(toOther, toTarget / distance)) < kRadius * (1 + along / distance);
}

bool ThirdPersonBehaviour::TryDisableBehaviour() {
    // The shader globals and the vehicles keep their values after the behaviour stops, so they are
    // reset at once, without a glide.
    dissolvedDistance = 0;
    DissolveScenery(0, {});
    for (const auto& vehicle : BattleController::vehicles->GetAllVehicles())
        vehicle->SetTransparency(0);
    return true;
}

void ThirdPersonBehaviour::LookPastTarget(Vector3 lookPoint) {
    constexpr float kNear = 1, kFar = 4.5f, kMaxDrop = 1.5f;  // metres
    const float arm = Length(ProjectOnPlane(cameraTransform.Position() - Pivot(), Vector3::Up()));
    // The closer the camera, the lower it looks, so that it sees over the raised position down to
    // the vehicle. A horizontal arm of 2.75 is halfway between the limits and lowers the point by
    // 0.75; from 4.5 on nothing changes.
    cameraTransform.LookAt(lookPoint - Vector3::Up() * (kMaxDrop * InverseLerp(kFar, kNear, arm)));
}

// --- TargetFollowerBehaviour

void TargetFollowerBehaviour::MoveCamera() {
    UpdateSpeedFactor();
    // Unclamped, because speedK may take the factor past 1 and so move the camera beyond ForCam.
    const Vector3 arm =
        LerpUnclamped(cameraTarget->CameraEndPoint()->LocalPosition(),
                      cameraTarget->ForCam()->LocalPosition(), cameraSettings.CamToTankDistance() + speedK);
    const SceneObject& turret = *cameraTarget->Turret();
    // Flattened, so that on a slope the arm keeps its length along the ground and its height above
    // it.
    const Vector3 forward = Normalized(ProjectOnPlane(turret.Forward(), Vector3::Up()));
    PlaceAvoidingObstacles(turret.Position() + forward * arm.z + Vector3::Up() * arm.y +
                           turret.Right() * arm.x);
    LookPastTarget(cameraTarget->LookPoint()->Position());
}

void TargetFollowerBehaviour::UpdateSpeedFactor() {
    constexpr float kSlow = 0.3f, kFast = 0.8f, kGain = 0.4f;  // shares of the max speed
    // Up to 0.3 of the max speed this gives 0, at 0.55 it gives 0.1, and from 0.8 on 0.2.
    const float wanted = (Clamp(cameraTarget->NormalizedSpeed(), kSlow, kFast) - kSlow) * kGain;
    speedK = Lerp(speedK, wanted, World::Current().SmoothDeltaTime());
    // A NaN would survive each later Lerp and spoil the rig's position for good, so it is logged
    // and replaced.
    if (!std::isnan(speedK)) return;
    LogWarning(
        "<color=orange>[GroundCamera][CamRegularMotion] Variable error: speedK={0}; "
        "vehicleInView.MaxSpeed={1}; "
        "vehicleInView.CurrentSpeed ={2}; </color>",
        speedK, cameraTarget->MaxSpeed(), cameraTarget->CurrentSpeed());
    speedK = kInitialSpeedK;
}

// --- FreeCameraBehaviour

FreeCameraBehaviour::FreeCameraBehaviour(std::vector<CameraState> states, CameraRig rig,
                                         IRegularMotionCameraSettings& settings, Signals& signalBus)
    : ThirdPersonBehaviour(std::move(states), rig, settings), signalBus(signalBus) {
    signalBus.Add<CameraControlLockedSignal>({this, &FreeCameraBehaviour::OnCameraControlLocked});
}

void FreeCameraBehaviour::EnableBehaviour() {
    ThirdPersonBehaviour::EnableBehaviour();
    currentAngleX = cameraTarget->Turret()->EulerAngles().y;
    currentAngleY = 0;
    // Needs the pose that the base class has just set, and comes before the signal, whose callback
    // hands out this point.
    UpdateLookPoint();
    signalBus.Fire(PositionFocusedSignal(true, this, [this] { return currentLookPoint; }));
}

bool FreeCameraBehaviour::TryDisableBehaviour() {
    signalBus.Fire(PositionFocusedSignal(false, this));
    return ThirdPersonBehaviour::TryDisableBehaviour();
}

void FreeCameraBehaviour::Tick() {
    // While locked, the angles stand still, but MoveCamera goes on following the vehicle.
    if (!cameraControlAllowed) return;
    const float degreesPerPixel = cameraSettings.DegreesPerPixel();
    currentAngleX += degreesPerPixel * InputWrapper::GetAxis(KeymapActions::CAMERA_MOVEMENT_HORIZONTAL);
    currentAngleY += degreesPerPixel * InputWrapper::GetAxis(KeymapActions::CAMERA_MOVEMENT_VERTICAL);
    currentAngleY = Clamp(currentAngleY, -MAX_Y_ANGLE, MAX_Y_ANGLE);
}

void FreeCameraBehaviour::MoveCamera() {
    // The yaw is a world angle, so the camera keeps its direction when the turret turns.
    const Quaternion yaw = Quaternion::AngleAxis(currentAngleX, Vector3::Up());
    const Vector3 turret = cameraTarget->Turret()->Position();
    PlaceAvoidingObstacles(turret + yaw * cameraTarget->ForCam()->LocalPosition());
    LookPastTarget(turret + yaw * cameraTarget->LookPoint()->LocalPosition());
    // Comes after LookPastTarget, which overwrites the rotation. The pitch turns only the view
    // about the rig's own right axis; the position stays.
    cameraTransform.SetRotation(cameraTransform.Rotation() *
                                Quaternion::AngleAxis(-currentAngleY, Vector3::Right()));
    UpdateLookPoint();
}

void FreeCameraBehaviour::UpdateLookPoint() {
    constexpr float kLookDistance = 30;
    // A point at a fixed distance ahead, whether or not something stands before it.
    currentLookPoint = cameraTransform.Position() + cameraTransform.Forward() * kLookDistance;
}

// --- IdleBehaviour

IdleBehaviour::IdleBehaviour(std::vector<CameraState> states, CameraRig rig, IBaseCameraSettings& settings,
                             Camera& cam)
    : CameraBehaviour(std::move(states), rig),
      cameraSettings(settings),
      cam(cam),
      camStartPos(cameraTransform.Position()),
      camStartRotation(cameraTransform.Rotation()) {
    subscriptions.Add(EventId::BattleEnd, {this, &IdleBehaviour::OnBattleEnd});
}

void IdleBehaviour::EnableBehaviour() {
    // Leaving the zoom may find the lens still narrow, so Idle sets it too. It needs no target and
    // returns to the pose that the rig had when this object was built.
    cam.fieldOfView = cameraSettings.DefaultCamFOV();
    cameraTransform.SetPose(camStartPos, camStartRotation);
}

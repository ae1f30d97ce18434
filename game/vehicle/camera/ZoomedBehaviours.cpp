/*
 * Places the rig at the gun's muzzle while the camera is zoomed, and moves the field of view
 * between its default and zoomed values. The zoom buttons only send ChangeZoomState; the zoomed
 * flag and the new target field of view are set when the behaviour is enabled or disabled. Tick
 * handles input and the field of view, and MoveCamera sets the pose. The free variant takes its
 * pitch from the mouse instead of easing it towards the gun or the target.
 */
#include "game/vehicle/camera/ZoomedBehaviours.h"

#include "engine/graphics/Camera.h"
#include "engine/physics/Queries.h"
#include "engine/services/Signals.h"
#include "game/app/Events.h"
#include "game/hud/score/StatTable.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/KeymapActions.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ZoomedBehaviour::ZoomedBehaviour(std::vector<CameraState> states, CameraRig rig,
                                 BattleCameraSettings& settings, Camera& camera)
    : CameraBehaviour(std::move(states), rig), cameraSettings(settings), camera(camera) {
    subscriptions.Add(EventId::OnStatTableChangeVisibility,
                      {this, &ZoomedBehaviour::OnStatTableChangeVisibility});
}

void ZoomedBehaviour::EnableBehaviour() {
    const float step = cameraSettings.CameraZoomMoveSpeed() * World::Current().DeltaTime();
    // The position moves by one frame's step at most, while the rotation is the gun's at once.
    // MoveCamera eases the pitch onwards from this rotation.
    cameraTransform.SetPose(MoveTowards(cameraTransform.Position(), EyePosition(), step),
                            cameraTarget->ShotPoint()->Rotation());
    SetZoomed(true);
}

bool ZoomedBehaviour::TryDisableBehaviour() {
    SetZoomed(false);
    return true;
}

// Every change of the flag goes through here, so the flag, the target field of view and the
// announcement stay in step.
void ZoomedBehaviour::SetZoomed(bool on) {
    zoomed = on;
    targetFOV = on ? cameraSettings.ZoomedCamFOV() : cameraSettings.DefaultCamFOV();
    Dispatcher::Send(EventId::ZoomStateChanged, SwitchEvent{on});
}

void ZoomedBehaviour::Tick() {
    ReadZoomButtons();
    UpdateFOV();
}

void ZoomedBehaviour::ReadZoomButtons() const {
    // ZOOM works both ways, but the other two count only in the state they lead out of: ZOOM_IN
    // does nothing when already zoomed.
    const bool toggles =
        InputWrapper::GetButtonDown(KeymapActions::ZOOM) ||
        InputWrapper::GetButtonDown(zoomed ? KeymapActions::ZOOM_OUT : KeymapActions::ZOOM_IN);
    if (toggles && !StatTable::OnScreen()) Dispatcher::Send(EventId::ChangeZoomState);
}

void ZoomedBehaviour::UpdateFOV() {
    if (!targetFOV) return;
    const float step = cameraSettings.CameraZoomFOVChangeSpeed() * World::Current().DeltaTime();
    camera.fieldOfView = MoveTowards(camera.fieldOfView, *targetFOV, step);
    // Once the target is reached it is dropped, and the camera's field of view is no longer
    // written here.
    if (camera.fieldOfView == *targetFOV) targetFOV.reset();
}

void ZoomedBehaviour::OnStatTableChangeVisibility(EventId, EventInfo* info) {
    // Opening the table leaves the zoom. The check of the flag matters because the event is a
    // toggle: sent while not zoomed, it would ask for the zoom.
    if (zoomed && info->As<SwitchEvent>().isOn) Dispatcher::Send(EventId::ChangeZoomState);
}

Vector3 ZoomedBehaviour::EyePosition() const {
    const Vector3 pivot = Pivot(), muzzle = cameraTarget->ShotPoint()->Position();
    // A sphere is swept from the pivot to the muzzle, which finds scenery between them. If the
    // muzzle is 6 away and the sphere stops after 4, the eye is 4 from the pivot on the same line.
    const auto hit = CastSphere(pivot, cameraSettings.SphereCastRadius(), muzzle - pivot,
                                Distance(pivot, muzzle), cameraSettings.LayerMask(), Triggers::Ignore);
    return hit ? MoveTowards(pivot, muzzle, hit->distance) : muzzle;
}

void ZoomedBehaviour::MoveCamera() {
    const SceneObject& gun = *cameraTarget->ShotPoint();
    const float deltaTime = World::Current().DeltaTime();
    Vector3 forward = cameraTransform.Forward();
    if (cameraTarget->TargetAimed()) {
        const Vector3 toTarget = cameraTarget->TargetPosition() - cameraTransform.Position();
        // A target nearer than this leaves the pitch as it is. Otherwise the projection drops the
        // sideways part of the direction, so the target affects only the pitch.
        if (Dot(toTarget, toTarget) > cameraSettings.ZoomAutoAimMinSqrDist())
            forward = MoveTowards(forward, ProjectOnPlane(toTarget, cameraTransform.Right()), deltaTime);
    } else {
        forward = MoveTowards(forward, gun.Forward(), deltaTime * cameraSettings.CamZoomAimingSpeed());
    }
    // The yaw is the gun's exactly; only the pitch is eased.
    const float pitch = EulerAngles(Quaternion::LookRotation(forward)).x;
    cameraTransform.SetPose(EyePosition(), Quaternion::Euler(pitch, gun.EulerAngles().y, 0));
}

// --- FreeControlledZoomedBehaviour

FreeControlledZoomedBehaviour::FreeControlledZoomedBehaviour(std::vector<CameraState> states, CameraRig rig,
                                                             BattleCameraSettings& settings, Camera& camera,
                                                             Signals& signalBus)
    : ZoomedBehaviour(std::move(states), rig, settings, camera) {
    signalBus.Add<CameraControlLockedSignal>({this, &FreeControlledZoomedBehaviour::OnCameraControlLocked});
}

void FreeControlledZoomedBehaviour::EnableBehaviour() {
    const SceneObject& gun = *cameraTarget->ShotPoint();
    // The view starts level with the gun, or turned by the angle to the target if one is aimed at.
    // The angle of an earlier zoom is not kept.
    currentAngleY = 0;
    if (cameraTarget->TargetAimed()) {
        currentAngleY = MiscTools::AngleSigned(cameraTarget->TargetPosition() - gun.Position(), gun.Forward(),
                                               gun.Right());
    }
    ZoomedBehaviour::EnableBehaviour();
}

void FreeControlledZoomedBehaviour::Tick() {
    if (cameraControlAllowed) ReadZoomButtons();
    // Runs even while control is locked, so that a transition already begun can finish. The
    // buttons and the mouse wait for a signal that unlocks control, since it starts out locked.
    UpdateFOV();
    if (!cameraControlAllowed || !zoomed || !cameraTarget) return;

    const float change = cameraSettings.ZoomedDegreesPerPixel() *
                         InputWrapper::GetAxis(KeymapActions::CAMERA_MOVEMENT_VERTICAL);
    // At 14 degrees a change of 3 gives 15, not 17, and the excess is not stored: moving back
    // takes effect at once.
    currentAngleY = Clamp(currentAngleY + change, -MAX_CAMERA_ANGLE_Y, MAX_CAMERA_ANGLE_Y);
}

void FreeControlledZoomedBehaviour::MoveCamera() {
    const Vector3 angles = cameraTarget->ShotPoint()->EulerAngles();
    // A positive x turns the view down, hence the subtraction: with the gun at x = 5 and the view
    // 10 above it, the result is -5. Unlike in the base class, the gun's roll is kept.
    cameraTransform.SetPose(EyePosition(), Quaternion::Euler(angles.x - currentAngleY, angles.y, angles.z));
}

/*
 * Runs the hangar camera as a state machine that OnLateFrame steps once per frame. Shop events and
 * outside calls choose a state; SetState works out the speeds of a flight, and StepState moves the
 * rig and the camera with them until the flight reports arrival. Dragging and idle turning go
 * through rotationSpeed, which Turn applies after the flight's step. FlyHome runs beside the
 * states as a routine and shares wrapperMaxDistDelta with them, so a flight to a module has to
 * stop it first.
 */
#include "game/hangar/camera/HangarCameraController.h"

#include "engine/input/Devices.h"
#include "engine/scene/World.h"
#include "game/app/Events.h"
#include "game/hangar/modules/ModuleShop.h"
#include "game/hangar/shops/VehicleShop.h"
#include "game/hangar/stage/HangarVehicle.h"
#include "game/model/IProfile.h"
#include "game/util/MiscTools.h"

using namespace engine;

namespace {

// Compared with a squared distance in MoveRig, a distance in Zoom, and degrees in TurnRig and
// MoveBackToOrbit.
constexpr float APPROXIMATION_TOLERANCE = 0.01f;
constexpr float PREPARE_ROTATION_ZOOM = 18, PREPARE_ROTATION_DURATION = 1.5f;
constexpr float kSwingSpeedFactor = 50;  // of the idle speed

/// Of the first finger, else of the mouse.
Vector2 PointerPosition() {
    const std::span<const Touch> touches = Devices::Get().Touches();
    return touches.empty() ? Devices::Get().GetMouse().position : touches.front().position;
}

}  // namespace

ENGINE_MEMBERS(HangarCameraController, engine::Component) {
    members.Required("cam", &HangarCameraController::cam);
    members.Field("sensivity", &HangarCameraController::sensivity);
    members.Field("minXAngle", &HangarCameraController::minXAngle);
    members.Field("maxXAngle", &HangarCameraController::maxXAngle);
    members.Field("zoomSpeedPC", &HangarCameraController::zoomSpeedPC);
    members.Field("minCameraZoomZ", &HangarCameraController::minCameraZoomZ);
    members.Field("maxCameraZoomZ", &HangarCameraController::maxCameraZoomZ);
    members.Field("defaultRotationSpeed", &HangarCameraController::defaultRotationSpeed);
    members.Field("autoMaxZoom", &HangarCameraController::autoMaxZoom);
    members.Field("maxDegreesDelta", &HangarCameraController::maxDegreesDelta);
    members.Field("maxDistanceDelta", &HangarCameraController::maxDistanceDelta);
    members.Field("minCamApproachTime", &HangarCameraController::minCamApproachTime);
    members.Field("maxCamApproachTime", &HangarCameraController::maxCamApproachTime);
    members.Field("fromToOrbitApproachTime", &HangarCameraController::fromToOrbitApproachTime);
    members.Field("camMoveToMaxZoomSpeed", &HangarCameraController::camMoveToMaxZoomSpeed);
    members.Field("camMoveToMaxZoomDelay", &HangarCameraController::camMoveToMaxZoomDelay);
    members.Field("logEnabled", &HangarCameraController::logEnabled);
    members.Service(&HangarCameraController::profile);
}

void HangarCameraController::OnCreate() {
    subscriptions.Add(EventId::ModuleSelected, {this, &HangarCameraController::OnModuleSelected});
    subscriptions.Add(EventId::VehicleSelected, {this, &HangarCameraController::OnVehicleSelected});
    // Zoom changes only the camera's position, so the view is aimed at the rig once, here.
    cam->GetObject().LookAt(GetObject().Position());
    initialPosition = GetObject().Position();
}
void HangarCameraController::OnStart() {
    initialCamEulerAnglesZ = GetObject().EulerAngles().z;
}

// Turn isn't tied to a state: while orbiting is allowed, it adds to the rotation that a flight
// made in the same frame.
void HangarCameraController::OnLateFrame() {
    const float seconds = World::Current().DeltaTime();
    StepState(seconds);
    if (canControlCam) ManualCameraControl(seconds);
    if (!canRotateCam) return;
    // At 60 frames a second each frame closes 1/60 of the gap, so about 36% of it is left after
    // one second.
    rotationSpeed = Lerp(rotationSpeed, defaultRotationSpeed, seconds);  // inertia
    Turn(seconds);
}

// Restarts the pointer's track at each change, or the first frame of a drag would count the whole
// way since the last reading. A repeated call returns early and so loses no movement.
void HangarCameraController::AllowCamControl(bool allowed) {
    if (allowed == canControlCam) return;
    canControlCam = allowed;
    lastMousePosition = PointerPosition();
}
void HangarCameraController::AllowCamOrbiting(bool allowed) {
    if (allowed == canRotateCam) return;
    canRotateCam = allowed;
    if (!allowed) return;
    MoveCamHomeBack();
    SetState(States::ZoomingOut);
}

// --- What the shops select

void HangarCameraController::OnVehicleSelected(EventId, EventInfo*) {
    if (HangarVehicle* vehicle =
            VehicleShop::Instance ? VehicleShop::Instance->HangarVehicleInView() : nullptr) {
        // Removed before it is added, so that selecting the same vehicle again doesn't leave two
        // subscriptions.
        vehicle->CamParamsLoaded.Remove(this, &HangarCameraController::OnCamParamsLoaded);
        vehicle->CamParamsLoaded.Add(this, &HangarCameraController::OnCamParamsLoaded);
    }
    MoveCamHomeBack();
}

void HangarCameraController::OnCamParamsLoaded(HangarVehicleCamParams* camParams) {
    if (!camParams) return LogError("camParams == null");
    const CamLookTransform::Factory camLookTransformFactory(*profile);
    isCamLookPointsFound = true;
    for (const ModuleType type : kModuleTypes) {
        camLookTransforms.Set(type, camLookTransformFactory.Create(type));
        // One missing look point blocks the flights to all modules, because OnModuleSelected
        // checks this flag first.
        if (!camLookTransforms.At(type)) isCamLookPointsFound = false;
    }
    maxCameraZoomZ = camParams->minDistanceToVehicle;
    StartRoutine(ZoomOutSoon());
}

Routine HangarCameraController::ZoomOutSoon() {
    co_await RealSeconds(camMoveToMaxZoomDelay);
    // Checked after the wait, so that a flight to a module begun in the meantime isn't cut short.
    if (state != States::Approaching) SetState(States::ZoomingOut);
}

void HangarCameraController::OnModuleSelected(EventId, EventInfo* info) {
    const double now = World::Current().Time();
    // The time check drops a second selection event that arrives at the same world time as the
    // last accepted one.
    if (!ModuleShop::Instance || !ModuleShop::Instance->ModuleInViewData() || !isCamLookPointsFound ||
        info->As<ItemEvent>().id < 0 || std::abs(now - lastModuleClickedTime) < 1e-6)
        return;
    lastModuleClickedTime = now;
    rotationSpeed = {};
    // FlyHome would otherwise pull the rig home while Approach moves it to the pivot.
    flyingHome.Stop();
    // An unfinished zoom is cut to its starting pose before SetState, because PlanApproach
    // measures the way from the current positions.
    if (state == States::ZoomingOut) {
        GetObject().SetPosition(initialPosition);
        cam->GetObject().SetLocalPosition({0, 0, minCameraZoomZ});
    }
    SetState(States::Approaching);
}

// --- Orbiting

void HangarCameraController::ManualCameraControl(float seconds) {
    if (const float wheel = Devices::Get().GetMouse().wheel.y; wheel != 0) {
        // The wheel sends no release event, so the control that a scroll granted ends here, once
        // it is read.
        AllowCamControl(false);
        if (maxCameraZoomZ <= minCameraZoomZ) return;
        // Otherwise ZoomOut would pull the camera back to its own depth in the next frame.
        if (state == States::ZoomingOut) SetState(States::Orbiting);
        Zoom(wheel > 0 ? maxCameraZoomZ : minCameraZoomZ, std::abs(wheel) * zoomSpeedPC * seconds);
        return;
    }
    const Vector2 moved = PointerPosition() - std::exchange(lastMousePosition, PointerPosition());
    if (Devices::Get().Touches().empty() || seconds <= 0) return;
    if (std::abs(moved.x + moved.y) < 1e-6f) {
        rotationSpeed = {};
        return;
    }
    // Divided by the frame's length, so that the same drag turns it as far at any frame rate.
    rotationSpeed = Vector2{-moved.y, moved.x} * (sensivity / (seconds * 60));
    // The idle turn goes on in the direction of the last drag, at one degree per second; a purely
    // vertical drag counts as positive.
    defaultRotationSpeed.y = moved.x >= 0 ? 1 : -1;
}

// Pitch stays between minXAngle and maxXAngle while yaw runs freely. Roll is set to its starting
// value, which also removes any tilt left by a flight.
void HangarCameraController::Turn(float seconds) {
    const Vector3 angles = GetObject().EulerAngles();
    const float pitch = MiscTools::ClampAngle(angles.x + rotationSpeed.x * seconds, minXAngle, maxXAngle);
    GetObject().SetRotation(
        Quaternion::Euler(pitch, angles.y + rotationSpeed.y * seconds, initialCamEulerAnglesZ));
}

// --- Flights

void HangarCameraController::SetState(States next) {
    // Approaching may be entered again, because another module can be selected during a flight and
    // needs a new plan.
    if (next == state && next != States::Approaching) return;
    const SceneObject& rig = GetObject();
    if (next == States::Approaching || next == States::PrepForApproaching) {
        const auto* point =
            ModuleShop::Instance ? camLookTransforms.Find(ModuleShop::Instance->ModuleInViewType()) : nullptr;
        // Without a valid look point the current state simply goes on.
        if (!point || !*point) return;
        currentCamLookTransform = *point;
    }
    if (next == States::Approaching) {
        PlanApproach();
    } else if (next == States::PrepForApproaching) {
        const Vector3 level = ProjectOnPlane(currentCamLookTransform.Pivot->Forward(), Vector3::Up());
        // 18 units in 1.5 s make 12 units per second; a camera already at depth -6 has 12 units
        // left and needs one second.
        camMaxDistDeltaZ = PREPARE_ROTATION_ZOOM / PREPARE_ROTATION_DURATION;
        curDegreesDelta = Angle(rig.Rotation(), Quaternion::LookRotation(level)) / PREPARE_ROTATION_DURATION;
    } else if (next == States::ReturningBackToOrbiting) {
        wrapperMaxDistDelta = Distance(rig.Position(), initialPosition) / fromToOrbitApproachTime;
        camMaxDistDeltaZ = std::abs(Depth()) / fromToOrbitApproachTime;
        // Half the time, so the tilt is gone midway: with 2 s for the flight, 30 degrees are
        // levelled at 30 degrees per second.
        camToDefaultUpDeltaAngles = Angle(Vector3::Up(), rig.Up()) / (fromToOrbitApproachTime / 2);
    }
    state = next;
    if (logEnabled) LogError("State: {0}", state);
}

void HangarCameraController::StepState(float seconds) {
    const bool needsLookPoint = state == States::PrepForApproaching || state == States::Approaching;
    if (needsLookPoint && !currentCamLookTransform) SetState(States::ZoomingOut);  // its model was destroyed
    switch (state) {
        case States::PrepForApproaching:
            if (PrepForApproaching(seconds)) SetState(States::Approaching);
            break;
        case States::Approaching:
            // The order matters: Approach doesn't start until the swing reports that it is done.
            if (SwingToLeftSide(seconds) && Approach(seconds)) SetState(States::Still);
            break;
        case States::ZoomingOut:
            if (ZoomOut(seconds)) SetState(States::Orbiting);
            break;
        case States::ReturningBackToOrbiting:
            if (MoveBackToOrbit(seconds)) SetState(States::Orbiting);
            break;
        case States::Orbiting:
        case States::Still:
            break;
    }
}

// The slower of moving and turning sets the time, and the other motions are slowed to match. With
// the default settings, 10 units need 2 s and 120 degrees need 3 s, so all take 3 s; a tiny flight
// still takes minCamApproachTime.
void HangarCameraController::PlanApproach() {
    const auto& [lookPoint, pivot] = currentCamLookTransform;
    const float angle = Angle(GetObject().Rotation(), lookPoint->Rotation());
    const float distance = Distance(GetObject().Position(), pivot->Position());
    const float timeToApproach = Clamp(std::max(distance / maxDistanceDelta, angle / maxDegreesDelta),
                                       minCamApproachTime, maxCamApproachTime);
    wrapperMaxDistDelta = distance / timeToApproach;
    curDegreesDelta = angle / timeToApproach;
    // The camera's goal is the negated z of the pivot, hence the sum: from depth -8 to a pivot at
    // z 3 it has |-8 + 3| = 5 units to go.
    camMaxDistDeltaZ = std::abs(Depth() + pivot->LocalPosition().z) / timeToApproach;
}

bool HangarCameraController::PrepForApproaching(float seconds) {
    // Zoomed before the return, since && would skip the zoom in each frame in which the turn isn't
    // finished.
    const bool isZoomed = Zoom(-PREPARE_ROTATION_ZOOM, camMaxDistDeltaZ * seconds);
    return TurnRig(currentCamLookTransform.Pivot->Rotation(), seconds) && isZoomed;
}

// All look points are on the vehicle's left: from its right the camera would fly through it.
bool HangarCameraController::SwingToLeftSide(float seconds) {
    // A yaw above 180 is the right side. At an idle speed of 1 the swing makes 50 degrees per
    // second, so from 270 it takes 1.8 s to pass 360. Without an idle direction there is no swing.
    if (GetObject().EulerAngles().y <= 180 || defaultRotationSpeed.y == 0) return true;
    rotationSpeed.y = defaultRotationSpeed.y * kSwingSpeedFactor;
    Turn(seconds);
    // Restored at once, or the idle turning would carry on at the speed of the swing.
    rotationSpeed.y = defaultRotationSpeed.y;
    // The swing changes the angle that is left, so the speeds are planned anew after each of its
    // steps.
    PlanApproach();
    return false;
}

bool HangarCameraController::Approach(float seconds) {
    const auto& [lookPoint, pivot] = currentCamLookTransform;
    // Turn, move and zoom all run in each frame: two results are stored first, and Zoom stands
    // first in the condition, so none is skipped.
    const bool isTurned = TurnRig(lookPoint->Rotation(), seconds);
    const bool isMoved = MoveRig(pivot->Position(), seconds);
    return Zoom(-pivot->LocalPosition().z, camMaxDistDeltaZ * seconds) && isTurned && isMoved;
}

bool HangarCameraController::ZoomOut(float seconds) {
    // Aims midway between the zoom limits: with -12 and -5 it stops at -8.5. With autoMaxZoom off
    // it counts as finished at once.
    return !autoMaxZoom || Zoom((minCameraZoomZ + maxCameraZoomZ) / 2, camMoveToMaxZoomSpeed * seconds);
}

bool HangarCameraController::MoveBackToOrbit(float seconds) {
    const bool isHome = MoveRig(initialPosition, seconds);
    // MoveRig reports arrival slightly early, so the rest of the way is closed here.
    if (isHome) GetObject().SetPosition(initialPosition);
    Vector3 angles = GetObject().EulerAngles();
    angles.z = MoveTowardsAngle(angles.z, 0, camToDefaultUpDeltaAngles * seconds);
    GetObject().SetRotation(Quaternion::Euler(angles));
    return Zoom(0, camMaxDistDeltaZ * seconds) && isHome &&
           std::abs(DeltaAngle(angles.z, 0)) < APPROXIMATION_TOLERANCE;
}

void HangarCameraController::MoveCamHomeBack() {
    flyingHome.Stop();
    // An exact comparison is enough, because FlyHome ends by setting this very position.
    if (GetObject().Position() == initialPosition) return;
    // The last flight may have been a very short one, and so very slow.
    wrapperMaxDistDelta = std::max(
        wrapperMaxDistDelta, Distance(GetObject().Position(), initialPosition) / fromToOrbitApproachTime);
    flyingHome = StartRoutine(FlyHome());
}

Routine HangarCameraController::FlyHome() {
    while (!MoveRig(initialPosition, World::Current().DeltaTime()))
        co_await NextFrame();
    GetObject().SetPosition(initialPosition);
}

bool HangarCameraController::MoveRig(Vector3 target, float seconds) {
    GetObject().SetPosition(MoveTowards(GetObject().Position(), target, wrapperMaxDistDelta * seconds));
    // The squared distance is compared, so 0.01 means arrival within 0.1 units of the target.
    const Vector3 rest = target - GetObject().Position();
    return Dot(rest, rest) < APPROXIMATION_TOLERANCE;
}

bool HangarCameraController::TurnRig(Quaternion target, float seconds) {
    const float step = curDegreesDelta * seconds;
    // The last step lands on the target itself, so no small angle is left over for the next state.
    const bool arrives = Angle(GetObject().Rotation(), target) <= step + APPROXIMATION_TOLERANCE;
    GetObject().SetRotation(arrives ? target : RotateTowards(GetObject().Rotation(), target, step));
    return arrives;
}

bool HangarCameraController::Zoom(float depth, float step) {
    Vector3 position = cam->GetObject().LocalPosition();
    position.z = MoveTowards(position.z, depth, step);
    cam->GetObject().SetLocalPosition(position);
    return std::abs(position.z - depth) < APPROXIMATION_TOLERANCE;
}

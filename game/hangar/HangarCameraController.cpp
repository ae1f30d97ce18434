/*
 * Turns a rig round the shown vehicle and zooms by moving the camera along the rig's z axis. Each
 * late frame runs the automatic zoom, then reads the pointer, then turns the rig, so a drag acts
 * in the frame in which it is read. A selected vehicle supplies the near zoom limit through
 * CamParamsLoaded, and that starts a delayed zoom to the middle of the range. Drags set
 * rotationSpeed, which then drifts back to the idle speed.
 */
#include "game/hangar/HangarCameraController.h"

#include "engine/base/Log.h"
#include "engine/input/Devices.h"
#include "engine/scene/World.h"
#include "game/app/Dispatcher.h"
#include "game/hangar/HangarVehicle.h"
#include "game/ports/IVehicleStorage.h"
#include "game/util/MiscTools.h"

using namespace engine;

namespace {

/// Of the first finger, else of the mouse.
Vector2 PointerPosition() {
    const std::span<const Touch> touches = Devices::Get().Touches();
    return touches.empty() ? Devices::Get().GetMouse().position : touches.front().position;
}

}  // namespace

ENGINE_MEMBERS(HangarCameraController, engine::Component) {
    members.Service(&HangarCameraController::vehicleStorage);
    members.Field("cam", &HangarCameraController::cam);
    members.Field("sensivity", &HangarCameraController::sensivity);
    members.Field("minXAngle", &HangarCameraController::minXAngle);
    members.Field("maxXAngle", &HangarCameraController::maxXAngle);
    members.Field("zoomSpeedPC", &HangarCameraController::zoomSpeedPC);
    members.Field("minCameraZoomZ", &HangarCameraController::minCameraZoomZ);
    members.Field("maxCameraZoomZ", &HangarCameraController::maxCameraZoomZ);
    members.Field("defaultRotationSpeed", &HangarCameraController::defaultRotationSpeed);
    members.Field("autoMaxZoom", &HangarCameraController::autoMaxZoom);
    members.Field("camMoveToMaxZoomSpeed", &HangarCameraController::camMoveToMaxZoomSpeed);
    members.Field("camMoveToMaxZoomDelay", &HangarCameraController::camMoveToMaxZoomDelay);
}

void HangarCameraController::OnCreate() {
    Dispatcher::Subscribe(EventId::VehicleSelected, {this, &HangarCameraController::OnVehicleSelected});
}
void HangarCameraController::OnStart() {
    // Turn rebuilds the whole rotation from angles, so the rig's first roll is kept for it.
    roll = GetObject().EulerAngles().z;
}
void HangarCameraController::OnDestroy() {
    Dispatcher::Unsubscribe(EventId::VehicleSelected, {this, &HangarCameraController::OnVehicleSelected});
}

// The pointer is measured anew at each change; otherwise the first step of a drag would include
// the way from where the last one ended.
void HangarCameraController::AllowCamControl(bool allowed) {
    if (allowed == canControlCam) return;
    canControlCam = allowed;
    lastPointerPosition = PointerPosition();
}
// Repeating the current value does nothing, so the zoom to the middle starts just when orbiting is
// switched back on.
void HangarCameraController::AllowCamOrbiting(bool allowed) {
    if (allowed == canRotateCam) return;
    canRotateCam = allowed;
    if (allowed) isZoomingOut = true;
}

void HangarCameraController::OnVehicleSelected(EventId, EventInfo* info) {
    HangarVehicle* vehicle = vehicleStorage->Find(info->As<EventInfo_I>().int1);
    if (!vehicle) return;
    // Removing first leaves one handler when the same vehicle is selected again.
    vehicle->CamParamsLoaded.Remove({this, &HangarCameraController::OnCamParamsLoaded});
    vehicle->CamParamsLoaded.Add({this, &HangarCameraController::OnCamParamsLoaded});
}
void HangarCameraController::OnCamParamsLoaded(HangarVehicleCamParams* camParams) {
    if (!camParams) return LogError("camParams == null");
    maxCameraZoomZ = camParams->minDistanceToVehicle;
    StartRoutine(ZoomOutSoon());
}
Routine HangarCameraController::ZoomOutSoon() {
    co_await RealSeconds(camMoveToMaxZoomDelay);
    isZoomingOut = true;
}

void HangarCameraController::OnLateFrame() {
    const float seconds = World::Current().DeltaTime();
    if (isZoomingOut) {
        // Limits of -10 and -4 give -7.
        const float middle = (minCameraZoomZ + maxCameraZoomZ) / 2;
        if (autoMaxZoom) ZoomTowards(middle, camMoveToMaxZoomSpeed * seconds);
        // The exact comparison relies on MoveTowards ending on the target itself and not near it.
        isZoomingOut = autoMaxZoom && cam->GetObject().LocalPosition().z != middle;
    }
    if (canControlCam) ReadPointer();
    if (canRotateCam) Turn(seconds);
}

void HangarCameraController::ReadPointer() {
    const Mouse& mouse = Devices::Get().GetMouse();
    if (mouse.wheel.y != 0) {
        // The wheel takes over: dragging stops until control is allowed again, and the automatic
        // zoom must not pull against the player.
        AllowCamControl(false);
        isZoomingOut = false;
        const float step = std::abs(mouse.wheel.y) * zoomSpeedPC * World::Current().DeltaTime();
        // The near limit has to lie above the far one. The starting values, -5 and -8, don't meet
        // this, so the wheel moves nothing until a vehicle sets a limit above -5.
        if (maxCameraZoomZ > minCameraZoomZ)
            ZoomTowards(mouse.wheel.y > 0 ? maxCameraZoomZ : minCameraZoomZ, step);
        return;
    }
    if (Devices::Get().Touches().empty()) return;
    const Vector2 moved = PointerPosition() - lastPointerPosition;
    lastPointerPosition = PointerPosition();
    // By the time that it took, so that the same finger turns it as far at any frame rate.
    const float frames = World::Current().DeltaTime() * 60;
    // A vertical drag tilts and a horizontal one goes round. With a sensivity of 1, 12 pixels in
    // 1/30 s are 2 frames' worth and give 6 degrees a second. A frame of no duration would divide
    // by zero and is skipped.
    if (frames > 0) rotationSpeed = Vector2{-moved.y, moved.x} * (sensivity / frames);
    // It goes on slowly to where it was turned.
    if (moved.x != 0) defaultRotationSpeed.y = std::copysign(std::abs(defaultRotationSpeed.y), moved.x);
}

void HangarCameraController::Turn(float seconds) {
    // The frame's seconds serve as the fraction: at 1/60 s a sixtieth of the gap to the idle speed
    // closes.
    rotationSpeed = Lerp(rotationSpeed, defaultRotationSpeed, seconds);
    const Vector3 angles = GetObject().EulerAngles();
    // The tilt is limited, while the turn round the vehicle is free.
    const float pitch = MiscTools::ClampAngle(angles.x + rotationSpeed.x * seconds, minXAngle, maxXAngle);
    GetObject().SetRotation(Quaternion::Euler({pitch, angles.y + rotationSpeed.y * seconds, roll}));
}
void HangarCameraController::ZoomTowards(float depth, float step) {
    Vector3 place = cam->GetObject().LocalPosition();
    place.z = MoveTowards(place.z, depth, step);
    cam->GetObject().SetLocalPosition(place);
}

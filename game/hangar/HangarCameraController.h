// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/graphics/Camera.h"
#include "game/app/EventId.h"
#include "game/hangar/HangarVehicleCamParams.h"
#include "game/ports/IHangarCamera.h"

class EventInfo;
class IVehicleStorage;

/// The camera that goes round the shown vehicle. It stands on a rig, which has the vehicle in its middle and turns.
class HangarCameraController : public engine::Component, public IHangarCamera {
    ENGINE_CLASS(HangarCameraController)
public:
    void SetIsOn(bool on) override { cam->SetEnabled(on); }
    /// While the player's finger or wheel is on the scene.
    void AllowCamControl(bool allowed) override;
    void AllowCamOrbiting(bool allowed) override;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    void OnVehicleSelected(EventId, EventInfo* info);
    void OnCamParamsLoaded(HangarVehicleCamParams* camParams);
    engine::Routine ZoomOutSoon();

    void ReadPointer();
    void Turn(float seconds);
    void ZoomTowards(float depth, float step);

    // --- Settings; angles in degrees, speeds in a second
    engine::Handle<engine::Camera> cam;
    float sensivity = 1;  // degrees a second for each pixel that a finger moves in 1/60 s
    float minXAngle = 0, maxXAngle = 87;
    float zoomSpeedPC = 300;
    float minCameraZoomZ = -5, maxCameraZoomZ = -8;  // from afar, and near: the vehicle sets that
    engine::Vector2 defaultRotationSpeed;            // up, and round: while nobody turns it
    bool autoMaxZoom = true;
    float camMoveToMaxZoomSpeed = 3;
    float camMoveToMaxZoomDelay = 0.2f;

    engine::Vector2 rotationSpeed, lastPointerPosition;
    float roll = 0;
    bool canControlCam = false, canRotateCam = true;
    bool isZoomingOut = false;  // to the middle of its range
    IVehicleStorage* vehicleStorage = nullptr;
};

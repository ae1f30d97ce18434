#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/graphics/Camera.h"
#include "game/app/Dispatcher.h"
#include "game/hangar/camera/CamLookTransform.h"
#include "game/ports/IHangarCamera.h"

/// An orbit camera. Its own object is the rig, which stands at the vehicle and turns; the camera is a child that
/// zooms along the rig's z axis. When a module is selected, the rig flies to that module's look point.
class HangarCameraController : public engine::Component, public IHangarCamera {
    ENGINE_CLASS(HangarCameraController)
public:
    ENGINE_NESTED_ENUM(States, Orbiting, PrepForApproaching, Approaching, ZoomingOut, ReturningBackToOrbiting,
                       Still)

    States State() const { return state; }
    void SetState(States next);

    void SetIsOn(bool on) override { cam->SetEnabled(on); }
    /// While the player's finger or wheel is on the scene.
    void AllowCamControl(bool allowed) override;
    /// Allowing it again also brings the rig home and zooms out.
    void AllowCamOrbiting(bool allowed) override;
    void MoveCamHomeBack();

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnLateFrame() override;

private:
    void OnVehicleSelected(EventId, EventInfo*);
    void OnCamParamsLoaded(HangarVehicleCamParams* camParams);
    engine::Routine ZoomOutSoon();
    void OnModuleSelected(EventId, EventInfo* info);

    // --- Orbiting
    void ManualCameraControl(float seconds);
    void Turn(float seconds);

    // --- Flights. Each moves for one frame, and returns whether it has arrived.
    void StepState(float seconds);
    void PlanApproach();
    bool PrepForApproaching(float seconds);
    bool SwingToLeftSide(float seconds);
    bool Approach(float seconds);
    bool ZoomOut(float seconds);
    bool MoveBackToOrbit(float seconds);
    engine::Routine FlyHome();
    bool MoveRig(engine::Vector3 target, float seconds);
    bool TurnRig(engine::Quaternion target, float seconds);
    bool Zoom(float depth, float step);
    float Depth() const { return cam->GetObject().LocalPosition().z; }

    // --- Settings; angles in degrees, speeds per second
    engine::Handle<engine::Camera> cam;
    float sensivity = 1;  // degrees per second for each pixel that the pointer moves in 1/60 s
    float minXAngle = 0, maxXAngle = 87;
    float zoomSpeedPC = 300;
    float minCameraZoomZ = -5, maxCameraZoomZ = -8;  // far and near; the vehicle sets the near end
    engine::Vector2 defaultRotationSpeed;            // pitch and yaw, while nobody drags
    bool autoMaxZoom = true;
    float maxDegreesDelta = 40, maxDistanceDelta = 5;  // speeds from which the time of an approach follows
    float minCamApproachTime = 1, maxCamApproachTime = 3;
    float fromToOrbitApproachTime = 2;
    float camMoveToMaxZoomSpeed = 3, camMoveToMaxZoomDelay = 0.2f;
    bool logEnabled = false;

    States state = States::Orbiting;
    bool canControlCam = false, canRotateCam = true;
    engine::Vector2 rotationSpeed, lastMousePosition;
    engine::Vector3 initialPosition;
    float initialCamEulerAnglesZ = 0;

    IProfile* profile = nullptr;
    engine::OrderedMap<ModuleType, CamLookTransform> camLookTransforms;
    bool isCamLookPointsFound = false;
    CamLookTransform currentCamLookTransform;
    double lastModuleClickedTime = -1;
    // Speeds of the current flight, chosen so that all its motions end together.
    float wrapperMaxDistDelta = 0, curDegreesDelta = 0, camMaxDistDeltaZ = 0, camToDefaultUpDeltaAngles = 0;
    engine::RoutineHandle flyingHome;
    Dispatcher::Subscriptions subscriptions;
};

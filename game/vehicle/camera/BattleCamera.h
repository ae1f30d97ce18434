// The battle's camera rig: a state machine in which each CameraState is served by one behaviour.
//
//     Idle           -> MainFollower    the own vehicle spawns or respawns
//     MainFollower  <-> Zoomed          ChangeZoomState
//     any            -> OtherFollower   the viewed vehicle's death animation ends and its killer lives
//     any            -> Idle            otherwise; the killer leaves; the battle ends
//
// Behaviours move the rig (this object). The Camera stands below it, where effects offset it. A trigger on the rig
// hides the viewed vehicle while the camera is inside it.
#pragma once

#include <array>
#include <vector>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/vehicle/camera/BattleCameraSettings.h"
#include "game/vehicle/camera/IBattleCamera.h"

namespace engine {
class Camera;
}
class Map;

class BattleCamera : public engine::Component, public IBattleCamera {
    ENGINE_CLASS(BattleCamera)
public:
    BattleCameraSettings& CameraSettings() { return cameraSettings; }
    CameraState State() const { return state; }

    bool IsZoomed() const override { return state == CameraState::Zoomed; }
    void ResetState() override;
    void SwitchToKiller();
    void ResetCollisions() { collectedColliders = 0; }

    void OnTriggerEnter(engine::Collider& other) override { CountContact(other, 1); }
    void OnTriggerLeave(engine::Collider& other) override { CountContact(other, -1); }

protected:
    void OnCreate() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroy() override { subscriptions.Clear(); }

private:
    static constexpr float kDefaultClippingDistance = 3500;

    bool MapBehavioursToStates();
    void UpdateTarget(VehicleController* vehicle);
    bool TryChangeBehaviour(CameraState newState);
    void UpdateState(CameraState newState);
    void CountContact(const engine::Collider& other, int change);
    void HandleMyVehicleVisibility();

    void Init(EventId, EventInfo*);
    void SwitchToMyVehicle(EventId, EventInfo*);
    void OnChangeZoomState(EventId, EventInfo*);
    void OnVehicleKilled(EventId, EventInfo* info);
    void OnDeathAnimationDone(EventId, EventInfo* info);
    void OnVehicleLeftTheGame(EventId, EventInfo* info);
    void OnBattleEnd(EventId, EventInfo*) { ResetState(); }

    BattleCameraSettings cameraSettings;

    engine::Camera* cam = nullptr;
    Map* map = nullptr;
    std::vector<IBattleCameraBehaviour*> behaviours;
    std::vector<IBattleCameraEffect*> effects;

    std::array<IBattleCameraBehaviour*, 4> behavioursByState = {};
    IBattleCameraBehaviour* activeBehaviour = nullptr;
    CameraState state = CameraState::Idle;
    engine::Handle<VehicleController> myVehicle, killer, vehicleInView;
    int collectedColliders = 0;  // of the viewed vehicle, inside the rig's trigger
    Dispatcher::Subscriptions subscriptions;
};

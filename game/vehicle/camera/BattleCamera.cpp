/*
 * Turns battle events into camera states and gives the rig to the behaviour that serves the
 * current state. OnCreate fills the table from state to behaviour and waits for the first
 * MainVehicleAppeared, on which Init subscribes the other handlers. A handler that changes the
 * vehicle calls UpdateTarget before UpdateState, because a state other than Idle is refused while
 * no vehicle is in view. Trigger contacts, zoom and the vehicle's availability meet in
 * HandleMyVehicleVisibility, which decides whether the viewed vehicle is drawn.
 */
#include "game/vehicle/camera/BattleCamera.h"

#include <typeinfo>

#include "engine/base/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Collider.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/map/Map.h"
#include "game/util/Constants.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(BattleCamera, engine::Component) {
    members.Field("cameraSettings", &BattleCamera::cameraSettings);
    members.Service(&BattleCamera::cam);
    members.OptionalService(&BattleCamera::map);
    members.Service(&BattleCamera::effects);
    members.Service(&BattleCamera::behaviours);
}

void BattleCamera::OnCreate() {
    cam->farClip = map ? map->CameraClippingDistance() : kDefaultClippingDistance;
    // If two behaviours claim one state, nothing is subscribed, so the camera reacts to no battle
    // event.
    if (!MapBehavioursToStates()) return;
    TryChangeBehaviour(state);
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &BattleCamera::Init}, Dispatcher::RAISED_PRIORITY);
}

bool BattleCamera::MapBehavioursToStates() {
    for (IBattleCameraBehaviour* behaviour : behaviours) {
        for (const CameraState served : behaviour->WorkingsStates()) {
            // The state's number is the index, so each CameraState must be below the table's size
            // of 4.
            IBattleCameraBehaviour*& slot = behavioursByState[static_cast<std::size_t>(served)];
            if (slot) {
                LogError("Behaviour {0} include state {1} which is already used by behaviour {2}",
                         typeid(*behaviour).name(), served, typeid(*slot).name());
                return false;
            }
            slot = behaviour;
        }
    }
    return true;
}

void BattleCamera::OnFrame() {
    // Inactive behaviours tick too, so a Tick can't rely on having been enabled or on having a
    // target.
    for (IBattleCameraBehaviour* behaviour : behaviours)
        behaviour->Tick();
}

void BattleCamera::OnLateFrame() {
    if (activeBehaviour && vehicleInView) activeBehaviour->MoveCamera();
}

// --- States

void BattleCamera::UpdateTarget(VehicleController* vehicle) {
    if (vehicleInView && vehicleInView != vehicle) {
        // Zoom or a contact may have hidden the old vehicle, and nothing here updates it once it
        // is out of view. The counted contacts were its own, so they must not hide the next one.
        vehicleInView->SetIsVisible(vehicleInView->IsAvailable());
        ResetCollisions();
    }
    vehicleInView = vehicle;
    for (IBattleCameraBehaviour* behaviour : behaviours)
        behaviour->UpdateCameraTarget(vehicle);
    for (IBattleCameraEffect* effect : effects)
        effect->UpdateCameraTarget(vehicle);
}

bool BattleCamera::TryChangeBehaviour(CameraState newState) {
    // The old behaviour is disabled first, so that its cleanup can't undo what the new one sets
    // up. Where one behaviour serves both states, it is disabled and enabled again, which places
    // it afresh at the new target.
    if (activeBehaviour && !activeBehaviour->TryDisableBehaviour()) return false;
    IBattleCameraBehaviour* const next = behavioursByState[static_cast<std::size_t>(newState)];
    if (!next) {
        LogError("There is no suitable behaviour for state {0}", newState);
        return false;
    }
    activeBehaviour = next;
    activeBehaviour->EnableBehaviour();
    return true;
}

void BattleCamera::UpdateState(CameraState newState) {
    if ((newState != CameraState::Idle && !vehicleInView) || !TryChangeBehaviour(newState)) return;
    // Set only after the change succeeded, and before the visibility update, which reads it
    // through IsZoomed.
    state = newState;
    HandleMyVehicleVisibility();
}

void BattleCamera::ResetState() {
    // Cleared first, because UpdateState ends by working out the visibility from this count. The
    // vehicle stays in view, so it shows again if it is available.
    ResetCollisions();
    UpdateState(CameraState::Idle);
}

void BattleCamera::SwitchToKiller() {
    UpdateTarget(killer.Get());
    UpdateState(CameraState::OtherFollower);
}

// --- Hiding the viewed vehicle

void BattleCamera::CountContact(const Collider& other, int change) {
    if (!vehicleInView || vehicleInView->IsDestroyed()) return;
    const SceneObject& object = other.GetObject();
    const SceneObject* const parent = object.Parent();
    // Only direct children of the vehicle or of its turret count, and critical zones don't.
    if (object.Tag() == Vequor::Constants::Tag::CRIT_ZONE || !parent ||
        (parent != &vehicleInView->GetObject() && parent != vehicleInView->Turret()))
        return;
    // A collider counted before ResetCollisions may still report that it leaves. Without the floor
    // the count would become -1, the next entry would bring it to 0, and the vehicle would stay
    // visible around the camera.
    collectedColliders = std::max(collectedColliders + change, 0);
    HandleMyVehicleVisibility();
}

void BattleCamera::HandleMyVehicleVisibility() {
    if (vehicleInView)
        vehicleInView->SetIsVisible(vehicleInView->IsAvailable() && collectedColliders == 0 && !IsZoomed());
}

// --- Events

void BattleCamera::Init(EventId, EventInfo*) {
    using C = BattleCamera;
    myVehicle = BattleController::MyVehicle();
    ResetCollisions();
    // Of a later priority than this handler, so it still runs in the current delivery.
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &C::SwitchToMyVehicle}, Dispatcher::LOW_PRIORITY);
    subscriptions.Add(EventId::MyVehicleRespawned, {this, &C::SwitchToMyVehicle}, Dispatcher::LOW_PRIORITY);
    subscriptions.Add(EventId::ChangeZoomState, {this, &C::OnChangeZoomState});
    subscriptions.Add(EventId::VehicleKilled, {this, &C::OnVehicleKilled}, Dispatcher::RAISED_PRIORITY);
    subscriptions.Add(EventId::DeathAnimationDone, {this, &C::OnDeathAnimationDone});
    subscriptions.Add(EventId::VehicleLeftTheGame, {this, &C::OnVehicleLeftTheGame});
    subscriptions.Add(EventId::BattleEnd, {this, &C::OnBattleEnd});
    subscriptions.Add(EventId::TroubleDisconnect, {this, &C::OnBattleEnd});
}

void BattleCamera::SwitchToMyVehicle(EventId, EventInfo*) {
    // The target comes first, since enabling the follower already reads it. The killer is
    // forgotten last, so that its leaving in the new life doesn't reset the camera.
    UpdateTarget(myVehicle.Get());
    UpdateState(CameraState::MainFollower);
    killer = nullptr;
}

void BattleCamera::OnChangeZoomState(EventId, EventInfo*) {
    // In Idle and OtherFollower the event does nothing.
    if (state == CameraState::Zoomed)
        UpdateState(CameraState::MainFollower);
    else if (state == CameraState::MainFollower)
        UpdateState(CameraState::Zoomed);
}

void BattleCamera::OnVehicleKilled(EventId, EventInfo* info) {
    const auto kill = info->As<KillEvent>();
    if (!vehicleInView || kill.victimId != vehicleInView->PlayerId()) return;
    VehicleController* const attacker = BattleController::vehicles->TryGetVehicle(kill.killerId);
    // Otherwise the earlier value stays. When the followed killer dies to an unavailable attacker,
    // killer is still the viewed vehicle itself, which OnDeathAnimationDone answers with Idle.
    if (attacker && attacker->IsAvailable()) killer = attacker;
    if (IsZoomed()) UpdateState(CameraState::MainFollower);  // the wreck is seen from outside
}

void BattleCamera::OnDeathAnimationDone(EventId, EventInfo* info) {
    // A vehicle may have respawned before its wreck has finished.
    if (!vehicleInView || info->As<PlayerEvent>().playerId != vehicleInView->PlayerId() ||
        vehicleInView->IsAvailable())
        return;
    if (killer && killer != vehicleInView)
        SwitchToKiller();
    else
        ResetState();
}

void BattleCamera::OnVehicleLeftTheGame(EventId, EventInfo* info) {
    // The killer is known from the kill on, so its leaving resets the camera even before the death
    // animation has ended.
    if (killer && info->As<PlayerEvent>().playerId == killer->PlayerId()) ResetState();
}

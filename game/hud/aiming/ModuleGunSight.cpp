/*
 * Keeps the gun sight on the screen point where the player's line of fire ends. In the Static
 * state each late frame casts a ray from the muzzle, projects its end to the screen and lets the
 * sight glide there. In the Target state that step is skipped, and the position comes from callers
 * of SetGunSight. Battle events switch between the states and hide the sight on death or at the
 * end of the battle.
 */
#include "game/hud/aiming/ModuleGunSight.h"

#include "engine/graphics/Camera.h"
#include "engine/physics/Queries.h"
#include "engine/scene/World.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleController.h"

using engine::Vector2;
using engine::Vector3;

ENGINE_MEMBERS(ModuleGunSight, InterfaceModuleBase) {
    members.Field("staticSpeed", &ModuleGunSight::staticSpeed);
    members.Field("lerpMaxDist", &ModuleGunSight::lerpMaxDist);
    members.Field("gunSightGraphics", &ModuleGunSight::gunSightGraphics);
    members.Field("targetMark", &ModuleGunSight::targetMark);
}

void ModuleGunSight::OnCreate() {
    // HideGunSight calls this too, possibly ahead of the engine. The flag makes the second call
    // return, which would otherwise subscribe every handler twice and apply the initial state
    // again.
    if (std::exchange(isAwaked, true)) return;
    InterfaceModuleBase::OnCreate();
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &ModuleGunSight::OnMainVehicleAppeared});
    subscriptions.Add(EventId::BattleEnd, {this, &ModuleGunSight::Hide});
    subscriptions.Add(EventId::TargetAimed, {this, &ModuleGunSight::OnTargetAimed});
    subscriptions.Add(EventId::VehicleKilled, {this, &ModuleGunSight::OnVehicleKilled});
    subscriptions.Add(EventId::VehicleRespawned, {this, &ModuleGunSight::OnVehicleRespawned});
    subscriptions.Add(EventId::OnStatTableChangeVisibility, {this, &ModuleGunSight::HideWhileWindowIsShown});
    SetState(States::Static);
}

void ModuleGunSight::SetState(States value) {
    // The target is also lost when the own vehicle dies, and that must not bring the sight back.
    const VehicleController* const vehicle = BattleController::MyVehicle();
    // Tests the old state, so it has to run before the assignment below.
    if (state == States::Target && value == States::Static && vehicle && vehicle->IsAvailable())
        SetActive(true);
    state = value;
    if (targetMark) targetMark->SetActive(state == States::Target);
}

void ModuleGunSight::SetActive(bool active) {
    isActive = active;
    InterfaceModuleBase::SetActive(active);
}

void ModuleGunSight::HideGunSight() {
    OnCreate();
    SetActive(false);
}

void ModuleGunSight::ShowWithoutGliding() {
    instantlySetPosition = true;
    SetActive(true);
}

void ModuleGunSight::ChangeVisibility(bool isVisible) {
    // The exchange returns the former value, so the list of graphics is touched only on a real
    // change.
    if (std::exchange(visibility, isVisible) != isVisible)
        MiscTools::SetObjectsActivity(gunSightGraphics, isVisible);
}

void ModuleGunSight::OnLateFrame() {
    const VehicleController* const vehicle = BattleController::MyVehicle();
    const engine::Camera* const camera = engine::Camera::Main();
    if (state != States::Static || !BattleController::PlayerInBattle() || !vehicle || !camera) return;

    const Vector3 muzzle = vehicle->ShotOrigin(), direction = vehicle->ShotPoint()->Forward();
    const Vector3 probe = camera->WorldToViewport(muzzle + direction * kVisibilityProbe);
    // Viewport coordinates run from 0 to 1 across the view, and a negative z lies behind the
    // camera.
    const bool isInView = probe.z >= 0 && probe.x >= 0 && probe.x <= 1 && probe.y >= 0 && probe.y <= 1;
    // Out of view, the graphics are hidden in any case. In view, they are shown only if the module
    // is active, so an inactive one is left as it is.
    if (!isInView || isActive) ChangeVisibility(isInView);

    // A shot at the sky hits nothing, but the sight must still follow the gun.
    const auto hit = engine::CastRay(muzzle, direction, kRayLength, BattleController::HitMask());
    SetGunSight(WorldToScreenPos(hit ? hit->point : muzzle + direction * kRayLength));
}

void ModuleGunSight::SetGunSight(Vector3 worldPosition, float) {
    SetGunSight(WorldToScreenPos(worldPosition));
}

void ModuleGunSight::SetGunSight(Vector2 screenPosition) {
    const Vector3 position = GetObject().Position();
    const Vector2 current = {position.x, position.y};
    // The flag stands first in the condition, so each call clears it, even when the distance alone
    // would cause a jump.
    const bool jumps =
        std::exchange(instantlySetPosition, false) || Distance(current, screenPosition) > lerpMaxDist;
    // With a speed of 5 and a frame of 0.02 seconds the share is 0.1, so a sight 100 pixels away
    // moves 10 pixels. At 250 pixels it exceeds the default limit of 200 and jumps.
    const Vector2 next =
        jumps ? screenPosition
              : Lerp(current, screenPosition, staticSpeed * engine::World::Current().SmoothDeltaTime());
    GetObject().SetPosition({next.x, next.y, position.z});
}

Vector2 ModuleGunSight::WorldToScreenPos(Vector3 worldPosition) const {
    const engine::Camera* const camera = engine::Camera::Main();
    const Vector3 point = camera ? camera->WorldToScreen(worldPosition) : Vector3();
    return {point.x, point.y};
}

void ModuleGunSight::OnTargetAimed(EventId, EventInfo* info) {
    const auto aim = info->As<TargetEvent>();
    if (aim.shooterId == BattleController::MyPlayerId())
        SetState(aim.isAimed ? States::Target : States::Static);
}

void ModuleGunSight::OnVehicleKilled(EventId, EventInfo* info) {
    if (info->As<KillEvent>().victimId == BattleController::MyPlayerId()) SetActive(false);
}

void ModuleGunSight::OnVehicleRespawned(EventId, EventInfo* info) {
    if (info->As<PlayerEvent>().playerId != BattleController::MyPlayerId()) return;
    // Back to Static first, since OnLateFrame does not move the sight in the Target state. The
    // sight is then shown in any case and jumps to its first new position.
    SetState(States::Static);
    ShowWithoutGliding();
}

/*
 * Keeps the reload and heat state of one shell type. A shot clears the reload and adds heat; each
 * frame's update cools and reloads at the rates the vehicle has at that moment. The reloaded flag
 * turns true only in that update, which also announces it for the player's own vehicle.
 */
#include "game/weapons/Weapon.h"

#include "engine/scene/World.h"
#include "game/battle/BattleEvents.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

bool Weapon::IsOverheat() const {
    // With 0.25 heat per shot, a shot at 0.75 still passes and one at 0.8 is refused.
    if (!vehicleController->IsMain() || heatingProgress <= 1 - vehicleController->GetHeating(shellType))
        return false;
    Dispatcher::Send(EventId::WeaponOverheated, WeaponEvent{shellType});
    return true;
}

float Weapon::ReloadingTimeSeconds() const {
    const float shotsPerMinute = vehicleController->GetROF(shellType);
    return shotsPerMinute > 0 ? FIRE_RATE_SECONDS / shotsPerMinute : INFINITY;
}

void Weapon::UpdateReloadingProgress() {
    if (isReloaded && heatingProgress == 0) return;
    const float deltaTime = World::Current().DeltaTime();
    heatingProgress = Clamp01(heatingProgress - vehicleController->GetCooling(shellType) * deltaTime);
    if (isReloaded) return;

    reloadingProgress += deltaTime / ReloadingTimeSeconds();
    if (reloadingProgress < 1) return;
    isReloaded = true;
    if (vehicleController->IsMain()) Dispatcher::Send(EventId::WeaponReloaded, WeaponEvent{shellType});
}

void Weapon::RegisterShot() {
    isReloaded = false;
    reloadingProgress = 0;
    heatingProgress += vehicleController->GetHeating(shellType);
}

void Weapon::InstantReload() {
    reloadingProgress = 1;
    heatingProgress = 0;
}

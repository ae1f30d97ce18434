#include "game/battle/map/TankUnderground.h"

#include "engine/physics/Collider.h"
#include "game/vehicle/VehicleController.h"

ENGINE_MEMBERS(TankUnderground, engine::Component) {}

void TankUnderground::OnTriggerEnter(engine::Collider& other) {
    auto* vehicle = other.GetObject().GetInParents<VehicleController>();
    if (!vehicle || !vehicle->IsMine() || !vehicle->IsAvailable()) return;
    // Each of its colliders enters; the first has already put it back.
    const engine::Collider* trigger = GetObject().Get<engine::Collider>();
    if (trigger && !trigger->WorldBounds().Intersects(other.WorldBounds())) return;
    vehicle->MakeRespawn(false, true);
}

/*
 * Feeds the contacts of one wheel into one strip of Skidmarks and remembers the slot where that
 * strip ends. CheckGroundContact has to succeed before Draw, which uses the contact it stored.
 * Chop forgets the slot, so the following Draw starts afresh.
 */
#include "game/render/skidmarks/SkidmarksPoint.h"

#include "game/battle/BattleEvents.h"
#include "game/render/skidmarks/Skidmarks.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(SkidmarksPoint, engine::Component) {
    members.Field("skidmarkWidth", &SkidmarksPoint::skidmarkWidth);
    members.OptionalService(&SkidmarksPoint::skidmarks);
}

void SkidmarksPoint::OnCreate() {
    Bind(GetObject().Get<ISkidmarksHittable>());
}

void SkidmarksPoint::Init(VehicleController& vehController) {
    // Set before subscribing and searching, since the handlers and FindClosestFreeWheel read it.
    vehicleController = vehController;
    subscriptions.Add(EventId::VehicleKilled, {this, &SkidmarksPoint::OnVehicleKilled});
    subscriptions.Add(EventId::VehicleRespawned, {this, &SkidmarksPoint::OnVehicleRespawned});
    if (!closestWheel) Bind(FindClosestFreeWheel());
}

// The flag makes the searches of other points pass over this wheel. Null is allowed and leaves the
// point without a wheel.
void SkidmarksPoint::Bind(ISkidmarksHittable* wheel) {
    closestWheel = wheel;
    if (wheel) wheel->SetHasSkidmarksPoint(true);
}

ISkidmarksHittable* SkidmarksPoint::FindClosestFreeWheel() const {
    const SceneObject* const suspension = vehicleController->Suspension();
    if (!suspension) return nullptr;
    ISkidmarksHittable* closest = nullptr;
    float minDistance = INFINITY;
    for (ISkidmarksHittable* wheel : suspension->GetAllInChildren<ISkidmarksHittable>(true)) {
        // The interface gives no position, so the wheel has to be a component too; the reference
        // cast throws if it isn't.
        const Vector3 position = dynamic_cast<Component&>(*wheel).GetObject().Position();
        const float distance = Distance(position, GetObject().Position());
        // At equal distances the wheel found first stays.
        if (wheel->HasSkidmarksPoint() || distance >= minDistance) continue;
        closest = wheel;
        minDistance = distance;
    }
    return closest;
}

bool SkidmarksPoint::CheckGroundContact() {
    // The order matters: hitPoint is fresh for the water test only after the wheel has reported a
    // hit.
    return closestWheel && closestWheel->TryGetGroundTouchHit(hitPoint, hitNormal) &&
           !(skidmarks && skidmarks->IsUnderWater(hitPoint));
}

void SkidmarksPoint::Draw() {
    if (!skidmarks) return;
    // Skidmarks adds its own 0.02 to this 0.01, so the strip lies 0.03 above the contact.
    lastSkidmarkId = skidmarks->AddSkidMark(hitPoint + hitNormal * GROUND_OFFSET, hitNormal, lastSkidmarkId,
                                            skidmarkWidth, true);
}

// Resetting the slot makes a second call harmless, such as a respawn that follows a death.
void SkidmarksPoint::Chop() {
    if (lastSkidmarkId != DEFAULT_SKIDMARK_ID && skidmarks) skidmarks->Chop(lastSkidmarkId);
    lastSkidmarkId = DEFAULT_SKIDMARK_ID;
}

void SkidmarksPoint::OnVehicleKilled(EventId, EventInfo* info) {
    if (info->As<KillEvent>().victimId == vehicleController->PlayerId()) Chop();
}

void SkidmarksPoint::OnVehicleRespawned(EventId, EventInfo* info) {
    if (info->As<PlayerEvent>().playerId == vehicleController->PlayerId()) Chop();
}

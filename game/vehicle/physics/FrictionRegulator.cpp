#include "game/vehicle/physics/FrictionRegulator.h"

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(FrictionRegulator, engine::Component) {
    members.Required("vehicleController", &FrictionRegulator::vehicleController);
    members.Field("regulatedColliders", &FrictionRegulator::regulatedColliders);
    members.Field("multiplier", &FrictionRegulator::multiplier);
    members.Field("thresholdAngle", &FrictionRegulator::thresholdAngle);
    members.Field("thresholdAngle2", &FrictionRegulator::thresholdAngle2);
    members.Field("thresholdAngle3", &FrictionRegulator::thresholdAngle3);
}

void FrictionRegulator::OnTriggerEnter(Collider& other) {
    ++collidersInside;
    LogError("Added {0}", other.GetObject().Name());
}

void FrictionRegulator::OnTriggerLeave(Collider& other) {
    --collidersInside;
    LogError("Removed {0}", other.GetObject().Name());
}

void FrictionRegulator::OnFrame() {
    const float tilt = Angle(vehicleController->GetObject().Up(), Vector3::Up());
    const bool grips = collidersInside > 0 && tilt > thresholdAngle3;
    for (const Handle<Collider>& collider : regulatedColliders) {
        PhysicsMaterial material = collider->Material();
        material.friction = grips ? InverseLerp(0, thresholdAngle, tilt) * multiplier : 0;
        material.frictionCombine =
            grips && tilt > thresholdAngle2 ? CombineMode::Maximum : CombineMode::Minimum;
        collider->SetMaterial(material);
    }
}

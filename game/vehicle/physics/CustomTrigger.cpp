/*
 * Relays a trigger entry to the template's event, once or each time.
 */
#include "game/vehicle/physics/CustomTrigger.h"

#include "engine/physics/Collider.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
using VQ::Physics::CustomTrigger;

ENGINE_MEMBERS(VQ::Physics::CustomTrigger, engine::Component) {
    members.Event("onTriggerEnter", &CustomTrigger::onTriggerEnter);
    members.Field("destroy", &CustomTrigger::destroy);
}

void CustomTrigger::OnTriggerEnter(Collider&) {
    // Takes over `destroy` and tests the former value: a lasting trigger is never spent, a
    // single-use one is from its second entry on.
    if (std::exchange(isSpent, destroy)) return;  // it stays until the end of the frame
    onTriggerEnter();
    if (!destroy) return;
    if (Collider* collider = GetObject().Get<Collider>()) collider->Destroy();
    Destroy();
}

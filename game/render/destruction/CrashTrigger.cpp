/*
 * Passes a physics contact on to a list of breakable objects: both callbacks end in CallCrash,
 * which checks the speed, crashes the listed objects that still exist and destroys the component.
 */
#include "game/render/destruction/CrashTrigger.h"

#include "engine/physics/Collider.h"
#include "game/render/destruction/CrashableObject.h"

using namespace engine;

ENGINE_MEMBERS(CrashTriggerBase, engine::Component) {
    members.Field("minImpactVelocity", &CrashTriggerBase::minImpactVelocity);
    members.Field("crashableObjects", &CrashTriggerBase::crashableObjects);
}
ENGINE_MEMBERS(CrashTriggerCollision, CrashTriggerBase) {}

void CrashTriggerBase::CallCrash(Vector3 velocity, bool forced) {
    if (triggered) return;
    if (!forced && Dot(velocity, velocity) < minImpactVelocity * minImpactVelocity) return;
    // Set before the loop, so a crash that leads back here finds the trigger spent.
    triggered = true;
    for (const Handle<CrashableObjectBase>& object : crashableObjects) {
        if (object) object->Crash(velocity);
    }
    Destroy();
}

void CrashTriggerCollision::OnTriggerEnter(Collider&) {
    CallCrash({}, true);
}

void CrashTriggerCollision::OnCollisionEnter(const Collision& collision) {
    CallCrash(collision.relativeVelocity, false);
}

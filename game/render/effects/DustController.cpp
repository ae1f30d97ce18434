/*
 * Remembers where the last collision touched and plays pooled ground dust at those points when the
 * vehicle begins to rock.
 */
#include "game/render/effects/DustController.h"

#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/render/effects/MapParticles.h"
#include "game/render/effects/ParticleSystemWrapper.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(DustController, engine::Component) {
    members.Field("maxParticleSystems", &DustController::maxParticleSystems);
    members.Field("angularVelocityThreshold", &DustController::angularVelocityThreshold);
    members.Field("vehicleController", &DustController::vehicleController);
    members.OptionalService(&DustController::mapParticles);
}

void DustController::OnCreate() {
    if (!vehicleController) vehicleController = GetObject().Get<VehicleController>();
}

void DustController::OnCollisionEnter(const Collision& collision) {
    groundContacts.clear();
    for (const Collision::Point& contact : collision.points) {
        // Further points are dropped; a limit of zero keeps none, and OnFrame then does nothing.
        if (std::ssize(groundContacts) < maxParticleSystems) groundContacts.push_back(contact.point);
    }
}

void DustController::OnFrame() {
    if (groundContacts.empty() || !mapParticles) return;
    if (!vehicleController || !vehicleController->IsAvailable()) return;
    const Vector3 spin = vehicleController->LocalAngularVelocity();
    // Spin about y, which is plain turning, does not count. With a threshold of 0.5, an x of -0.6
    // is rocking.
    const bool isRocking = std::max(std::abs(spin.x), std::abs(spin.z)) >= angularVelocityThreshold;
    // Fires only on the change to rocking. The contacts are kept, so the next change raises dust
    // at the same points unless a new collision replaces them.
    if (isRocking && !isDusting) {
        for (const Vector3 contact : groundContacts)
            EffectPoolDispatcher::GetFromPool(mapParticles->GroundDust(), contact, {});
    }
    isDusting = isRocking;
}

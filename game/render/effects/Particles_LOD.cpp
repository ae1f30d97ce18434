/*
 * Each frame sets the particle system's emission flag from its distance to the main camera.
 */
#include "game/render/effects/Particles_LOD.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/ParticleSystem.h"

using namespace engine;

ENGINE_MEMBERS(Particles_LOD, engine::Component) {
    members.Field("maxDistance", &Particles_LOD::maxDistance);
    members.Field("invertLOD", &Particles_LOD::invertLOD);
}

void Particles_LOD::OnStart() {
    particles = GetObject().Get<ParticleSystem>();
}

void Particles_LOD::OnFrame() {
    const Camera* const camera = Camera::Main();
    if (!camera || !particles) return;
    const Vector3 toCamera = camera->GetObject().Position() - GetObject().Position();
    // Comparing with != inverts the test when invertLOD is set: 20 away with a limit of 30 gives
    // 400 < 900, so emission is on, or off if inverted.
    particles->emission = (Dot(toCamera, toCamera) < maxDistance * maxDistance) != invertLOD;
}

/*
 * Adds up an angle on the physics step and writes it to the sky material, if there is one.
 */
#include "game/render/environment/SkyboxRotator.h"

#include "engine/graphics/Environment.h"
#include "engine/graphics/Material.h"
#include "engine/scene/World.h"

using namespace engine;

ENGINE_MEMBERS(SkyboxRotator, engine::Component) {
    members.Field("rotationSpeed", &SkyboxRotator::rotationSpeed);
}

void SkyboxRotator::OnPhysicsStep() {
    static const PropertyName kRotation("_Rotation");
    // At the default speed of 1, a full turn takes about 360 seconds.
    rotationAmount += World::Current().DeltaTime() * rotationSpeed;
    if (rotationAmount > 360) rotationAmount = 0;
    if (const auto& sky = Environment::Get().skyMaterial) sky->SetFloat(kRotation, rotationAmount);
}

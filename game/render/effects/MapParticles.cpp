/*
 * Holds the particle templates of a map and places two kinds itself: the camera particles at the
 * start, and the clouds when the main vehicle appears. Other code fetches the rest through the
 * getters.
 */
#include "game/render/effects/MapParticles.h"

#include "game/battle/BattleController.h"
#include "game/render/RenderQuality.h"
#include "game/render/effects/ParticleSystemWrapper.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(MapParticles, engine::Component) {
    members.Field("groundDust", &MapParticles::groundDust);
    members.Field("groundDustVL", &MapParticles::groundDustVL);
    members.Field("cloudsTemplate", &MapParticles::cloudsTemplate);
    members.Field("cloudsColor", &MapParticles::cloudsColor);
    members.Field("waterTrail", &MapParticles::waterTrail);
    members.Field("cameraParticles", &MapParticles::cameraParticles);
    members.OptionalService(&MapParticles::cameraTransform, "CameraTransform");
}

void MapParticles::OnStart() {
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &MapParticles::OnMainVehicleAppeared});
    // The camera is an optional service; without it the map simply has no camera particles. The
    // subscription comes first, so the clouds do not depend on it.
    if (!cameraTransform) return;
    for (const std::shared_ptr<Template>& particles : cameraParticles)
        particles->Copy().Place(cameraTransform.Get());
}

void MapParticles::OnMainVehicleAppeared(EventId, EventInfo*) {
    constexpr int kMinCloudsQuality = 2;
    const VehicleController* const vehicle = BattleController::MyVehicle();
    if (!cloudsTemplate || !vehicle || RenderQualityLevel() < kMinCloudsQuality) return;
    SceneObject& clouds = cloudsTemplate->Copy().Place(vehicle->EffectsPoint());
    // Only the first particle system found takes the colour; others in the template keep theirs.
    if (auto* particles = clouds.GetInChildren<ParticleSystem>(true)) particles->startColor = cloudsColor;
}

#pragma once

#include <memory>
#include <vector>

#include "engine/content/Template.h"
#include "engine/graphics/ParticleSystem.h"
#include "game/app/Dispatcher.h"

class ParticleSystemWrapper;

/// The particles that suit a map's ground and weather. One per map.
class MapParticles : public engine::Component {
    ENGINE_CLASS(MapParticles)
public:
    /// A burst for the effect pool.
    const std::shared_ptr<engine::Template>& GroundDust() const { return groundDust; }
    /// The looping dust behind a track.
    const engine::TemplateOf<engine::ParticleSystem>& GroundDustVL() const { return groundDustVL; }
    engine::Color CloudsColor() const { return cloudsColor; }
    /// The foam around a vehicle that wades.
    const engine::TemplateOf<ParticleSystemWrapper>& WaterTrail() const { return waterTrail; }
    /// Weather that moves with the camera: snow, leaves, ash.
    const std::vector<std::shared_ptr<engine::Template>>& CameraParticles() const { return cameraParticles; }

protected:
    void OnStart() override;

private:
    void OnMainVehicleAppeared(EventId, EventInfo*);

    std::shared_ptr<engine::Template> groundDust;
    engine::TemplateOf<engine::ParticleSystem> groundDustVL;
    std::shared_ptr<engine::Template> cloudsTemplate;  // drifts around the player's vehicle
    engine::Color cloudsColor;
    engine::TemplateOf<ParticleSystemWrapper> waterTrail;
    std::vector<std::shared_ptr<engine::Template>> cameraParticles;
    engine::Handle<engine::SceneObject> cameraTransform;
    Dispatcher::Subscriptions subscriptions;
};

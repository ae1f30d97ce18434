// A vehicle's particles: smoke and fire as it loses health, exhaust and track dust as it drives.
#pragma once

#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "game/app/Dispatcher.h"
#include "game/settings/Settings.h"

namespace engine {
class ParticleSystem;
}

class MapParticles;
class ParticleSystemWrapper;
class VehicleController;

/// What both controllers share: exhaust, dust, and following their vehicle's events.
class VehicleEffectsControllerBase : public engine::Component {
    ENGINE_CLASS(VehicleEffectsControllerBase)
protected:
    void OnCreate() override;
    /// UltraQuality without settings.
    GraphicsLevel Quality() const;
    float HealthRatio() const;
    /// Copies the map's dust to every dust point; false, and a logged error, when the map has none.
    bool CreateDustEffects();
    void StopDust();

    virtual void ApplyDamageEffects() = 0;
    virtual bool PlaysStartEffect() const { return true; }
    /// From now on, ApplyDamageEffects runs whenever its armour or its presence has changed.
    void FollowCondition();
    void OnEngineStateChanged(EventId, EventInfo* info);

    engine::Handle<VehicleController> vehicleController;  // that of the same object when it is not set
    Dispatcher::Subscriptions subscriptions;

private:
    void OnConditionChanged(EventId, EventInfo* info);

    engine::Handle<engine::ParticleSystem> startEffect;  // played when the vehicle accelerates
    std::vector<engine::Handle<engine::SceneObject>> dustEffectPoints;
    std::vector<engine::Handle<engine::ParticleSystem>> dustEffects;
    VQ::Settings* settings = nullptr;
    MapParticles* mapParticles = nullptr;
};

/// With any list of damage effects.
class VehicleEffectsController : public VehicleEffectsControllerBase {
    ENGINE_CLASS(VehicleEffectsController)
public:
    struct DamageEffect {
        ENGINE_RECORD(DamageEffect)
        std::string name = "New effect";
        engine::Handle<ParticleSystemWrapper> damageEffect;
        engine::Color startColor = engine::Color::Black(), endColor;  // at full health and at none
        float healthRatioTreshold = 0.5f;                             // shown at this ratio and below
    };

protected:
    void OnStart() override;
    void ApplyDamageEffects() override;

private:
    void OnVehicleKilled(EventId, EventInfo* info);

    std::vector<DamageEffect> damageEffects;
    GraphicsLevel dustEffectMinQualityLevel = GraphicsLevel::NormalQuality;
    GraphicsLevel damageEffectsMinQualityLevel = GraphicsLevel::MediumQuality;  // shown above it
};

/// That of this game's tanks: smoke from half health, fire from a quarter. All of it needs NormalQuality.
class VehicleEffectsControllerVL : public VehicleEffectsControllerBase {
    ENGINE_CLASS(VehicleEffectsControllerVL)
protected:
    void OnStart() override;
    void ApplyDamageEffects() override;
    bool PlaysStartEffect() const override { return Quality() >= GraphicsLevel::NormalQuality; }

private:
    engine::Handle<ParticleSystemWrapper> fireEffect, smokeEffect;
};

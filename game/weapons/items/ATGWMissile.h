#pragma once

#include <optional>

#include "engine/physics/Queries.h"
#include "game/weapons/items/SuperWeapon.h"

/// A homing missile. Each client flies its own copy, without state exchange. After the explosion the hidden object
/// stays until the victim's client confirms the damage, so that the other copies finish their flight.
class ATGWMissile : public SuperWeapon {
    ENGINE_CLASS(ATGWMissile)
public:
    void OnRealtimeInstantiate(const engine::MessageInfo& info) override;

protected:
    void OnFrame() override;

private:
    /// The aim point in the world; the last known one when the target has gone.
    engine::Vector3 TargetPosition();
    void Move(float seconds);
    /// Explodes if it touches anything but its owner, or has flown into a closed gate since it was there.
    void CheckHitting(engine::Vector3 before);
    /// The target if it is among those touched, else the nearest; null without a vehicle.
    VehicleController* SelectVictim() const;
    void Explode(const VehicleController* victim);
    void OnVehicleDamageApplied(EventId, EventInfo* info);

    std::shared_ptr<engine::Template> defaultExplosionEffect, targetExplosionEffect;
    SoundClips shotSounds, explosionSounds;
    float minSpeed = 20, maxSpeed = 50;                  // at launch and near the target
    float rotationMinSpeed = 0, rotationMaxSpeed = 200;  // likewise, in degrees per second
    float accelerationDistance = 2.5f;                   // a long shot flies that far before it turns
    engine::LayerMask hitMask;

    bool isFlying = false, isLongShot = false;
    float flightDistance = 0;
    engine::Vector3 lastTargetPosition;
    std::vector<engine::Handle<engine::Collider>> touched;
};

// What remains of a vehicle when it is destroyed.
#pragma once

#include <memory>

#include "engine/scene/SceneObject.h"
#include "game/app/Dispatcher.h"

class VehicleController;
namespace VQ::Physics {
class CrashedBodiesHandler;
}

/// Sends DeathAnimationDone once its vehicle's death has been seen. Every vehicle needs one: the respawn waits for that event.
class CrashableVehicleBase : public engine::Component {
    ENGINE_CLASS(CrashableVehicleBase)
protected:
    void OnStart() override;
    /// Shows the death of this vehicle.
    virtual void Crash() {}

    engine::Handle<VehicleController> vehicleController;  // that of the same object when it is not set
    Dispatcher::Subscriptions subscriptions;

private:
    void OnVehicleKilled(EventId, EventInfo* info);
    void EndDeathAnimation();

    float deathAnimationSeconds = 1.4f;
};

/// The root of a wreck; its fragments are the rigid bodies below it.
class CrashTransformVehicle : public engine::Component {
    ENGINE_CLASS(CrashTransformVehicle)
public:
    /// Gives the wreck's turret the local position and rotation of `target`.
    void AlignTurret(const engine::SceneObject& target);
    /// Shows or hides the extra part, by chance.
    void EnableAdditionalObject();

protected:
    void OnCreate() override;

private:
    engine::Handle<engine::SceneObject> turret, additionalObject;
    int appearanceChance = 50;  // percent
};

/// Puts a wreck in the tank's place and blows it apart. The wreck is detached at the start, since the tank respawns
/// elsewhere while it still burns.
class CrashableVehicleTank : public CrashableVehicleBase {
    ENGINE_CLASS(CrashableVehicleTank)
public:
    void Crash() override;
    /// Shows the body kit's special objects again.
    void Restore() { SetActiveOtherObjects(true); }

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    static constexpr float EXPLOSION_RADIUS = 10, EXPLOSION_CENTER_RANDOM_FACTOR = 0.5f;
    static constexpr float EXPLOSION_FORCE_MIN = 1'000'000, EXPLOSION_FORCE_MAX = 1'500'000;

    void SetActiveOtherObjects(bool value);
    void OnVehicleRespawned(EventId, EventInfo* info);
    void OnMainVehicleAppeared(EventId, EventInfo*);

    engine::Handle<CrashTransformVehicle> crashObject;  // found among the children when it is not set
    engine::Handle<engine::SceneObject> initialParent;
    engine::Vector3 initialLocalPosition;
    engine::Quaternion initialLocalRotation;
    std::shared_ptr<VQ::Physics::CrashedBodiesHandler> crashedBodiesHandler;
};

#pragma once

#include "engine/scene/SceneObject.h"
#include "game/app/Dispatcher.h"
#include "game/render/skidmarks/ISkidmarksHittable.h"

class Skidmarks;
class VehicleController;

/// Draws one strip of skid marks under a wheel: the one on its own object, else the nearest free one.
class SkidmarksPoint : public engine::Component {
    ENGINE_CLASS(SkidmarksPoint)
public:
    /// Binds it to a wheel of this vehicle; the strip ends when the vehicle dies or respawns.
    void Init(VehicleController& vehController);
    /// Reads the wheel's ground contact; false in the air or without a wheel.
    bool CheckGroundContact();
    /// Extends the strip to the contact that was read last. Does nothing in a scene without Skidmarks.
    void Draw();
    /// Ends the strip; the next Draw starts a new one.
    void Chop();

protected:
    void OnCreate() override;

private:
    static constexpr int DEFAULT_SKIDMARK_ID = -1;
    static constexpr float GROUND_OFFSET = 0.01f;

    void Bind(ISkidmarksHittable* wheel);
    ISkidmarksHittable* FindClosestFreeWheel() const;
    void OnVehicleKilled(EventId, EventInfo* info);
    void OnVehicleRespawned(EventId, EventInfo* info);

    float skidmarkWidth = 0.56f;
    engine::Handle<Skidmarks> skidmarks;
    engine::Handle<VehicleController> vehicleController;
    engine::Handle<ISkidmarksHittable> closestWheel;
    int lastSkidmarkId = DEFAULT_SKIDMARK_ID;
    engine::Vector3 hitPoint, hitNormal;
    Dispatcher::Subscriptions subscriptions;
};

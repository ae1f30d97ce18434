#pragma once

#include "game/app/Dispatcher.h"
#include "game/hud/Widgets.h"

/// The armour and reload bars of the own vehicle.
class SelfTankProgressBars : public engine::Component {
    ENGINE_CLASS(SelfTankProgressBars)
public:
    void RefreshArmor();

protected:
    void OnCreate() override;
    /// Runs only from a shot or a respawn until the gun is loaded.
    void OnFrame() override;

private:
    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnMyVehicleShots(EventId, EventInfo*) { SetEnabled(true); }
    void OnVehicleHealthChanged(EventId, EventInfo* info);
    void OnVehicleRespawned(EventId, EventInfo* info);

    std::vector<engine::Handle<SimpleProgressBar>> armorBars, reloadBars;
    engine::Handle<engine::Label> lblArmor;  // optional
    Dispatcher::Subscriptions subscriptions;
    engine::Handle<VehicleController> vehicle;
    int myPlayerId = -1;
};

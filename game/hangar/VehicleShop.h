// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "game/app/EventId.h"
#include "game/ports/IVehicleShop.h"

class EventInfo;

/// Knows which vehicle the hangar shows. It sells none yet.
class VehicleShop : public engine::Component, public IVehicleShop {
    ENGINE_CLASS(VehicleShop)
public:
    int SelectedItemId() const override { return selected; }
    void SelectItem(int vehicleId) override { selected = vehicleId; }

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnVehicleSelected(EventId, EventInfo* info);

    int selected = 0;
};

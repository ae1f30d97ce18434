#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/hangar/stage/HangarVehicle.h"

/// A slot for each vehicle of the catalogue. VehicleSelected says which one is shown.
class VehicleStorage : public engine::Component {
    ENGINE_CLASS(VehicleStorage)
public:
    inline static engine::Handle<VehicleStorage> Instance;

    /// Null when there is none.
    HangarVehicle* Find(int vehicleId) const;

protected:
    void OnCreate() override;

private:
    void OnVehicleSelected(EventId, EventInfo* info);

    engine::Container* container = nullptr;
    engine::OrderedMap<int, engine::Handle<HangarVehicle>> hangarVehicles;
    Dispatcher::Subscriptions subscriptions;
};

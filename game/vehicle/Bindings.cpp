#include "game/vehicle/Bindings.h"

#include "engine/services/Container.h"
#include "game/vehicle/VehicleController.h"

using engine::Container;

void BindVehicleFactory(Container& c) {
    c.Bind<VehicleController::Factory>();
}

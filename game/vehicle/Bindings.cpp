/*
 * Registers VehicleFactory under its own type, with no interface in between.
 */
#include "game/vehicle/Bindings.h"

#include "engine/services/Container.h"
#include "game/vehicle/VehicleFactory.h"

using engine::Container;

void BindVehicleFactory(Container& c) {
    c.Bind<VehicleFactory>();
}

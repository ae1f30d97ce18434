/*
 * Registers the component with the engine; it has no members to bind.
 */
#include "game/hangar/VehicleStorage.h"

ENGINE_MEMBERS(VehicleStorage, engine::Component) {}

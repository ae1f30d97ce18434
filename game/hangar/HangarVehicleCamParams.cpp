/*
 * Registers the distance limit with the engine under its own name.
 */
#include "game/hangar/HangarVehicleCamParams.h"

ENGINE_MEMBERS(HangarVehicleCamParams, engine::Component) {
    members.Field("minDistanceToVehicle", &HangarVehicleCamParams::minDistanceToVehicle);
}

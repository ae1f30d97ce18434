/*
 * Registers PlatoonsController as an engine component with an empty member list.
 */
#include "game/social/PlatoonsController.h"

ENGINE_MEMBERS(PlatoonsController, engine::Component) {}

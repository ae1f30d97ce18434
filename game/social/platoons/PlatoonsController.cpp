#include "game/social/platoons/PlatoonsController.h"

ENGINE_MEMBERS(PlatoonsController, engine::Component) {}

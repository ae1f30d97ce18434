// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Keeps the player's platoons.
class PlatoonsController : public engine::Component {
    ENGINE_CLASS(PlatoonsController)
};

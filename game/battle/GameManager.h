// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Brings the player into the room of his battle and spawns his vehicle.
class GameManager : public engine::Component {
    ENGINE_CLASS(GameManager)
};

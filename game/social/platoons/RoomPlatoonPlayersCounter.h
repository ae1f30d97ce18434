// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Counts the platoon's members in the room.
class RoomPlatoonPlayersCounter : public engine::Component {
    ENGINE_CLASS(RoomPlatoonPlayersCounter)
};

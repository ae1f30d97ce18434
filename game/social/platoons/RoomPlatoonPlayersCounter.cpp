#include "game/social/platoons/RoomPlatoonPlayersCounter.h"

ENGINE_MEMBERS(RoomPlatoonPlayersCounter, engine::Component) {}

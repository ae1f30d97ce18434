/*
 * Registers RoomPlatoonPlayersCounter as an engine component that binds no members.
 */
#include "game/social/RoomPlatoonPlayersCounter.h"

ENGINE_MEMBERS(RoomPlatoonPlayersCounter, engine::Component) {}

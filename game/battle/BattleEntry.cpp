/*
 * Reports the version held in the current room client's settings.
 */
#include "game/battle/BattleEntry.h"

#include "engine/rooms/RoomClient.h"

std::string BattleEntry::RealtimeRoomVersion() const {
    return engine::RoomClient::Current().settings.version;
}

/*
 * Passes the connection request to the current RoomClient, keeping no state.
 */
#include "game/battle/RealtimeConnectionService.h"

#include "engine/rooms/RoomClient.h"

void RealtimeConnectionService::ConnectToBestCloudServer() {
    engine::RoomClient::Current().ConnectToBestRegion();
}

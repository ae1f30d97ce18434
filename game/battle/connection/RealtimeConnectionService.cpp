/*
 * Fills in the room client's settings and starts its connection. ConnectToRealtime writes
 * identity, version and token before it connects. When the client then reports the lobby server,
 * the callback joins the lobby; it arrives only because Initialize has registered this object as a
 * listener.
 */
#include "game/battle/connection/RealtimeConnectionService.h"

#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "engine/system/Settings.h"
#include "game/battle/GameManager.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/model/IProfile.h"
#include "game/server/Manager.h"

using engine::RoomClient;
using engine::RoomState;

void RealtimeConnectionService::Initialize() {
    RoomClient::Current().AddListener(*this);
}

std::string RealtimeConnectionService::CurrentRealtimeId() {
    return engine::Setting("realtime_id", engine::NameOf(GameData::CurInterface()));
}

void RealtimeConnectionService::ConnectToBestCloudServer() {
    // Only the application id is set here; version, identity and token stay as they were.
    RoomClient::Current().settings.applicationId = CurrentRealtimeId();
    RoomClient::Current().ConnectToBestRegion();
}

void RealtimeConnectionService::ConnectToRealtime() {
    RoomClient& client = RoomClient::Current();
    client.settings.applicationId = CurrentRealtimeId();
    client.settings.version = GameManager::RealtimeRoomVersion();
    client.settings.userId = std::to_string(profile.ID());
    client.settings.nickName = profile.PlayerName();
    // The room service checks it with the game server, so nobody can claim another player's place.
    client.settings.token = http.SessionToken();

    // Offline a room is created directly, and no connection is attempted.
    if (client.IsOffline()) {
        MatchMaker::CreateRoom(static_cast<int>(MapId::DefaultOfflineModeMap), 1, GameData::Mode());
        return;
    }
    // In any other state a call only refreshes the settings, so a connection that exists or is
    // being made isn't started twice.
    const bool isDown =
        client.State() == RoomState::Disconnected || client.State() == RoomState::Disconnecting;
    if (isDown && !client.Connect()) engine::LogWarning("Realtime connection failed!");
}

void RealtimeConnectionService::Disconnect() {
    if (RoomClient::Exists()) RoomClient::Current().Disconnect();
}

void RealtimeConnectionService::OnConnectedToLobbyServer() {
    RoomClient::Current().JoinLobby();
}

#pragma once

#include <string>

#include "engine/rooms/RoomListener.h"
#include "engine/services/Lifecycle.h"
#include "game/ports/IRealtimeConnectionService.h"

class IProfile;
namespace Http {
class Manager;
}

/// Connects the room client under the player's identity, and enters the lobby after every connection.
class RealtimeConnectionService : public IRealtimeConnectionService,
                                  public engine::Initializable,
                                  public engine::RoomListener {
public:
    RealtimeConnectionService(IProfile& profile, Http::Manager& http) : profile(profile), http(http) {}
    void Initialize() override;

    /// This title's application id at the room service: the setting "realtime_id".
    static std::string CurrentRealtimeId();

    void ConnectToBestCloudServer() override;
    void ConnectToRealtime() override;
    void Disconnect() override;

private:
    void OnConnectedToLobbyServer() override;

    IProfile& profile;
    Http::Manager& http;
};

// The callbacks of the room service.
#pragma once

#include <span>

#include "engine/rooms/Room.h"

namespace engine {

class Component;
class RoomClient;
class RegionList;

ENGINE_ENUM(DisconnectCause,
            Timeout,         // no server there, or silence for some seconds
            ByRequest,       // of this client
            LoginRefused,    // the session is not that user's
            OtherVersion,    // of client and server
            SameUser,        // the user has connected once more
            ClosedByMaster,  // of the room
            BadMessages,     // one side could not accept what the other sent
            ServerEnded)

/// Override the callbacks you need and register with RoomClient::AddListener. All are called on the main
/// thread in FrameStage::Messages; on a component only while it is running.
class RoomListener {
public:
    /// The server was reached.
    virtual void OnConnected() {}
    /// The server has accepted the user: lobby and rooms can be entered.
    virtual void OnConnectedToLobbyServer() {}
    /// While the best region is looked for.
    virtual void OnRegionsReceived(RegionList& /*regions*/) {}
    /// The connection has ended, or could not be made. The room and its network objects are still there.
    virtual void OnDisconnected(DisconnectCause /*cause*/) {}

    virtual void OnLobbyJoined() {}
    virtual void OnLobbyLeft() {}
    /// At first all rooms, then those that have changed.
    virtual void OnRoomList(std::span<const RoomInfo> /*rooms*/) {}

    /// This client made the room; OnRoomJoined follows.
    virtual void OnRoomCreated() {}
    virtual void OnRoomJoined() {}
    virtual void OnJoinFailed(JoinError /*error*/, std::string_view /*text*/) {}
    /// This client has left. The room and its network objects are still there.
    virtual void OnRoomLeft() {}

    virtual void OnPlayerEntered(const RoomPlayerRef& /*player*/) {}
    /// No longer among the room's players; the network objects are still there.
    virtual void OnPlayerLeft(const RoomPlayerRef& /*player*/) {}
    /// When the master has left, this comes before OnPlayerLeft. The master himself is reported again when the player to
    /// whom he gave the role had left.
    virtual void OnMasterChanged(const RoomPlayerRef& /*master*/) {}
    /// Only the changed ones; a removed one is none. The writer is notified too, once the server has accepted
    /// the change.
    virtual void OnRoomPropertiesChanged(const Value& /*changes*/) {}
    virtual void OnPlayerPropertiesChanged(const RoomPlayerRef& /*player*/, const Value& /*changes*/) {}

protected:
    RoomListener() = default;
    RoomListener(const RoomListener&) = delete;
    RoomListener& operator=(const RoomListener&) = delete;
    ~RoomListener();  // unregisters it

private:
    friend class RoomClient;
    RoomClient* client = nullptr;
    Component* component = nullptr;  // the same object, if it is one
};

}  // namespace engine

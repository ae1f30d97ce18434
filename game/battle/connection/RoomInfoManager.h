#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/base/OrderedMap.h"
#include "engine/rooms/RoomListener.h"
#include "engine/services/Lifecycle.h"
#include "game/app/Dispatcher.h"

/// The client's copy of the lobby's room list. It is emptied when the connection ends.
class RoomInfoManager : public engine::Initializable, public engine::RoomListener {
public:
    void Initialize() override;

    /// The list, the game mode or the installed vehicle has changed: whoever shows rooms looks again.
    engine::Event<> OnMustUpdateRooms;
    void RefreshInfo() { OnMustUpdateRooms(); }
    /// Whether a list has arrived since the client entered the lobby.
    bool IsReceivedRoomListUpdate() const { return isReceivedRoomListUpdate; }

    // The pointers are valid until the next update.
    bool ContainsRoom(std::string_view name) const { return allRooms.Has(name); }
    /// Null when it isn't listed.
    const engine::RoomInfo* GetRoomInfo(std::string_view name) const { return allRooms.Find(name); }
    std::vector<const engine::RoomInfo*> GetAllRoomsList() const;
    /// Those of the current game mode, by map id.
    engine::OrderedMap<int, std::vector<const engine::RoomInfo*>> CurrentGameModeRooms() const;

    /// For a room that has refused the player: it is listed again when it changes.
    void Forget(std::string_view name) { allRooms.Remove(name); }

    void OnRoomList(std::span<const engine::RoomInfo> rooms) override;
    void OnLobbyJoined() override { isReceivedRoomListUpdate = false; }
    void OnLobbyLeft() override { isReceivedRoomListUpdate = false; }
    void OnDisconnected(engine::DisconnectCause) override;

private:
    void TriggerMustUpdateRooms(EventId, EventInfo*) { RefreshInfo(); }

    engine::OrderedMap<std::string, engine::RoomInfo> allRooms;
    bool isReceivedRoomListUpdate = false;
    Dispatcher::Subscriptions subscriptions;
};

/*
 * Keeps the lobby's rooms by name and tells the viewers when to look again. OnRoomList merges each
 * update into the stored rooms before it announces it. A change of mode or vehicle leaves the
 * rooms alone and only triggers the announcement.
 */
#include "game/battle/connection/RoomInfoManager.h"

#include "engine/rooms/RoomClient.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/model/GameData.h"

using engine::RoomInfo;
namespace RoomKey = Vequor::Constants::RealtimePropertyKey;

void RoomInfoManager::Initialize() {
    engine::RoomClient::Current().AddListener(*this);
    // Last, so that the others have taken the new mode when the map items look again.
    subscriptions.Add(EventId::GameModeChanged, {this, &RoomInfoManager::TriggerMustUpdateRooms},
                      Dispatcher::LOW_PRIORITY);
    subscriptions.Add(EventId::VehicleInstalled, {this, &RoomInfoManager::TriggerMustUpdateRooms});
}

std::vector<const RoomInfo*> RoomInfoManager::GetAllRoomsList() const {
    std::vector<const RoomInfo*> rooms;
    for (const auto& [name, room] : allRooms)
        rooms.push_back(&room);
    return rooms;
}

engine::OrderedMap<int, std::vector<const RoomInfo*>> RoomInfoManager::CurrentGameModeRooms() const {
    engine::OrderedMap<int, std::vector<const RoomInfo*>> byMap;
    // A map without a room in this mode gets no entry, so callers must expect missing ids.
    for (const auto& [name, room] : allRooms) {
        if (room.properties[RoomKey::GAME_MODE].ToInt() == static_cast<int>(GameData::Mode()))
            byMap[room.properties[RoomKey::MAP_ID].ToInt()].push_back(&room);
    }
    return byMap;
}

void RoomInfoManager::OnRoomList(std::span<const RoomInfo> rooms) {
    // An update holds changes: rooms that it doesn't mention stay, and a known name is
    // overwritten.
    for (const RoomInfo& room : rooms) {
        if (room.isRemoved)
            allRooms.Remove(room.name);
        else
            allRooms.Set(room.name, room);
    }
    // Set before the notifications, so that listeners who ask already get true, even after an
    // empty update.
    isReceivedRoomListUpdate = true;
    if (BattleConnectManager::Instance)
        Dispatcher::Send(EventId::RealtimeRoomListReceived, EventInfo_SimpleEvent());
    RefreshInfo();
}

void RoomInfoManager::OnDisconnected(engine::DisconnectCause) {
    // Leaving the lobby resets only this flag; here the rooms go as well.
    isReceivedRoomListUpdate = false;
    allRooms.Clear();
}

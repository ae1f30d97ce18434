/*
 * Decides whether a caller's room can be joined and which team a newcomer gets there. Both rest on
 * HelpCallThatCreatedThisRoom: while it is null, team choice falls back to MatchMaker, and a
 * player whose teamId is -1 is handled there too.
 */
#include "game/social/helpcalls/HelpCallMatchMaker.h"

#include "engine/rooms/RoomClient.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/connection/RoomInfoManager.h"
#include "game/bots/BotDispatcher.h"
#include "game/vehicle/TankData.h"

namespace Matchmaking {

bool HelpCallMatchMaker::CheckIfSuitableRoom(const std::string& roomName) const {
    const engine::RoomInfo* room = roomInfoManager.GetRoomInfo(roomName);
    return room && RoomIsOpenForMe(*room) && BusyPlaces(*room) > 0 &&
           BusyPlaces(*room) < GameData::maxPlayers;
}

int HelpCallMatchMaker::GetPlayersCount(const std::string& roomName, bool withBots) const {
    const engine::RoomInfo* room = roomInfoManager.GetRoomInfo(roomName);
    if (!room) return -1;
    return withBots ? TrimmedVehicleCountInRoom(*room) : BusyPlaces(*room);
}

int HelpCallMatchMaker::WantedTeam() const {
    const engine::Room* room = engine::RoomClient::Current().CurrentRoom();
    // The room name is compared as well, because the call may still be set while the player sits
    // in another room.
    const bool answersCall =
        HelpCallThatCreatedThisRoom && room && room->name == HelpCallThatCreatedThisRoom->RoomName;
    return answersCall ? HelpCallThatCreatedThisRoom->TeamId : MatchMaker::WantedTeam();
}

int HelpCallMatchMaker::GetTeamForNewPlayer(const TankData& playerData) {
    // Every map item has this matchmaker, also one that follows no call.
    if (playerData.teamId == -1 || !HelpCallThatCreatedThisRoom)
        return MatchMaker::GetTeamForNewPlayer(playerData);
    if (!GameData::IsTeamMode()) return 0;
    if (BotDispatcher::IsBotId(playerData.playerId)) return SmallerTeam(playerData);
    if (const auto place = BattleConnectManager::GetDisconnectInfoForPlayer(playerData.profileId))
        return place->TeamId != 0;

    // The second team is tried only when the first has no room. With teamId 1 and a caller in team
    // 1 the order is 1, then 0.
    for (const int team : {playerData.teamId != 0 ? 1 : 0, 1 - HelpCallThatCreatedThisRoom->TeamId}) {
        if (MakeRoomInTeam(team, playerData)) return team;
    }
    return kNoPlace;
}

}  // namespace Matchmaking

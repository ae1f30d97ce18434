/*
 * Finds or creates the room of one platoon and assigns teams inside it. PlatoonThatCreatedThisRoom
 * must be set first: it filters the listed rooms, names a new one and tells members from
 * opponents. Room choice relies on the properties that CreateRoom publishes to the lobby, while
 * team choice reads the platoon ids of the player in the current room. Members go to
 * MY_PLATOON_TEAM and other people to the opposite team, apart from those who return after a
 * disconnect.
 */
#include "game/social/platoons/PlatoonMatchMaker.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/rooms/RoomClient.h"
#include "game/app/ILogger.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/connection/RoomInfoManager.h"
#include "game/battle/matchmaking/JoinReport.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/bots/BotDispatcher.h"
#include "game/social/platoons/PlatoonsController.h"
#include "game/vehicle/TankData.h"

using namespace engine;
using namespace Vequor::Constants::RealtimePropertyKey;

namespace Matchmaking {
namespace {

std::string Describe(const RoomInfo& room) {
    return Format("{0} {1}/{2} {3}", room.name, room.playerCount, room.maxPlayers,
                  WriteJson(room.properties));
}

}  // namespace

PlatoonMatchMaker::PlatoonMatchMaker(PlatoonsController& platoonsController, VQ::ILogger& logger,
                                     IProfile& profile, RoomInfoManager& roomInfoManager)
    : platoonsController(platoonsController),
      logger(logger),
      profile(profile),
      roomInfoManager(roomInfoManager) {}

// --- The room

bool PlatoonMatchMaker::CheckRoomInfo(const RoomInfo& room) const {
    // RoomIsOpenForMe stands last, so places are counted and logged only for rooms of the right
    // mode and platoon.
    return room.isOpen && room.properties[GAME_MODE].ToInt() == static_cast<int>(GameData::Mode()) &&
           PlatoonThatCreatedThisRoom &&
           room.properties[PLATOON_ID] == Value(PlatoonThatCreatedThisRoom->ID) && RoomIsOpenForMe(room);
}

bool PlatoonMatchMaker::RoomIsOpenForMe(const RoomInfo& room) const {
    logger.Verbose("PlatoonMatchMaker.RoomIsOpenForMe roomInfo: {0}", Describe(room));
    // The clamp keeps a bad count from distorting the subtraction below: with 7 players, -2
    // members would otherwise give 9 opponents.
    const int members = std::clamp(room.properties[PLATOON_MEMBERS_COUNT].ToInt(), 0, GameData::maxPlayers);
    // Platoon members need a place in their own team, others a place among the remaining players.
    // With 5 places per team, 8 players and 3 members, a member may enter since 3 < 5, but an
    // opponent may not since 8 - 3 = 5.
    if (std::ranges::count(platoonsController.MyPlatoonIds(), room.properties[PLATOON_ID].ToInt()) > 0) {
        const bool hasPlace = members < MatchMaker::MaxPlayersPerTeam();
        logger.Verbose(
            hasPlace ? "PlatoonMatchMaker.RoomIsOpenForMe: there is room in my platoon's team"
                     : "PlatoonMatchMaker.RoomIsOpenForMe: skipping the room, my platoon's team is full");
        return hasPlace;
    }
    const bool hasPlace = room.playerCount - members < MatchMaker::MaxPlayersPerTeam();
    logger.Verbose(hasPlace
                       ? "PlatoonMatchMaker.RoomIsOpenForMe: platoon room open to a player of another platoon"
                       : "PlatoonMatchMaker.RoomIsOpenForMe: no place in the room");
    return hasPlace;
}

std::string PlatoonMatchMaker::SelectExistingRoom(const std::string& roomName) {
    const RoomInfo* room = roomInfoManager.GetRoomInfo(roomName);
    // An empty name means that the room is no longer listed or no longer fits.
    return room && CheckRoomInfo(*room) ? roomName : "";
}

// Returns the name of a listed room, or an empty string when none fits, even if a new room was
// requested. playersCount is -1 outside the lobby, 0 without a fitting room, and otherwise the
// vehicle count of the room found.
std::string PlatoonMatchMaker::SelectNewRoom(int mapId, bool createIfNeeded, int& playersCount) {
    const PlatoonPtr& platoon = PlatoonThatCreatedThisRoom;
    playersCount = 0;
    logger.Verbose("{0}.{1} mapId: {2}, Platoon: {3}", "PlatoonMatchMaker", "SelectNewRoom", mapId,
                   platoon ? platoon->ToString() : "");
    if (RoomClient::Current().State() != RoomState::JoinedLobby) {
        // A map item that only counts players may ask before the lobby is reached.
        if (createIfNeeded) logger.Error("SelectNewRoom: not inside lobby, returning");
        playersCount = -1;
        return {};
    }

    std::vector<const RoomInfo*> rooms = roomInfoManager.GetAllRoomsList();
    // Rooms with the fewest busy places come first, and equal ones keep their listed order: of 4,
    // 1 and 1 the first room with 1 is tried first.
    std::ranges::stable_sort(rooms, {}, [](const RoomInfo* room) { return MatchMaker::BusyPlaces(*room); });
    for (const RoomInfo* room : rooms) {
        // Checked before ToInt, so that a room without a numeric map or mode is skipped and not
        // compared by a converted value.
        if (!room->properties[MAP_ID].IsNumber() || !room->properties[GAME_MODE].IsNumber()) {
            logger.Error("{0}: room has invalid parameters. Skipping.\n{1}", "SelectNewRoom", room->name);
            continue;
        }
        if (room->properties[MAP_ID].ToInt() != mapId) continue;
        const bool isEligible = CheckRoomInfo(*room);
        logger.Verbose(isEligible ? "PlatoonMatchMaker.SelectNewRoom CheckRoomInfo PASSED for room: {0}"
                                  : "PlatoonMatchMaker.SelectNewRoom CheckRoomInfo FAILED for room: {0}",
                       Describe(*room));
        if (!isEligible) continue;
        playersCount = MatchMaker::TrimmedVehicleCountInRoom(*room);
        return room->name;
    }
    // An entry that only counts players passes createIfNeeded as false and never opens a room. The
    // join is logged only if CreateRoom succeeds.
    if (createIfNeeded && platoon && CreateRoom(mapId, platoon->RoomLevel, *platoon))
        LogJoinBattle(profile, mapId);
    return {};
}

bool PlatoonMatchMaker::CreateRoom(int mapId, int selectedGroup, const Platoon& platoon) const {
    RoomOptions options = MatchMaker::NewRoomOptions(mapId, selectedGroup, GameData::Mode());
    // The ID becomes part of the room name: platoon 42 adds "-platoon-42".
    options.name += Format("-platoon-{0}", platoon.ID);
    options.properties.Set(PLATOON_ID, platoon.ID);
    options.properties.Set(PLATOON_MEMBERS_COUNT, 0);
    options.properties.Set(CREATION_TIME, RoomClient::Current().NetworkTime());
    // The protocol has these for platoon rooms; this client reads none of them.
    options.properties.Set("stake", 0);
    options.properties.Set("goldLeader", 0);
    options.properties.Set("awardPermission", false);
    // RoomIsOpenForMe reads both from listed rooms, so they must be among the keys visible in the
    // lobby.
    options.lobbyKeys.insert(options.lobbyKeys.end(), {PLATOON_ID, PLATOON_MEMBERS_COUNT});
    logger.Verbose("PlatoonMatchMaker.CreateRoom: {0}", WriteJson(options.properties));
    return RoomClient::Current().CreateRoom(options);
}

// --- The team

bool PlatoonMatchMaker::IsMember(const TankData& playerData) const {
    const Room* room = RoomClient::Current().CurrentRoom();
    // Membership comes from the ids that the player carries in the room, so he must already be in
    // it. Without a room, a player or a platoon the answer is false, and GetTeamForNewPlayer
    // treats him as an opponent.
    const RoomPlayerRef player = room ? room->Player(playerData.playerId) : nullptr;
    if (!player || !PlatoonThatCreatedThisRoom) return false;
    const std::vector<int> ids = PlatoonsController::PlatoonIdsOf(*player);
    logger.Verbose("PlatoonMatchMaker.GetTeamForNewPlayer: Injected platoonThatCreatedThisRoom: {0}",
                   PlatoonThatCreatedThisRoom->ToString());
    logger.Verbose("{0}.{1}: player {2} platoons: {3}", "PlatoonMatchMaker", "GetTeamForNewPlayer",
                   player->name, PlatoonsController::SerializePlatoonIds(ids));
    return std::ranges::count(ids, PlatoonThatCreatedThisRoom->ID) > 0;
}

int PlatoonMatchMaker::GetTeamForNewPlayer(const TankData& playerData) {
    // Bots are settled first: they belong to no platoon and fill the smaller team.
    if (BotDispatcher::IsBotId(playerData.playerId)) {
        const int team = MatchMaker::SmallerTeam(playerData);
        logger.Verbose("PlatoonMatchMaker.GetTeamForNewPlayer: setting bot team to: {0}", team);
        return team;
    }
    // A returning player gets his former team back before membership is considered; any nonzero
    // TeamId becomes 1.
    if (const auto place = BattleConnectManager::GetDisconnectInfoForPlayer(playerData.profileId))
        return place->TeamId != 0;

    const bool isMember = IsMember(playerData);
    logger.Verbose(
        isMember
            ? "PlatoonMatchMaker.GetTeamForNewPlayer: This is player's PLATOON room. Trying to set team = 0"
            : "PlatoonMatchMaker.GetTeamForNewPlayer: This is NOT PLAYER'S PLATOON room. Trying to set team "
              "= 1");
    const int team = isMember ? MY_PLATOON_TEAM : 1 - MY_PLATOON_TEAM;
    // A full team gives kNoPlace and never the other team, since that would set a member against
    // his own platoon.
    return MatchMaker::MakeRoomInTeam(team, playerData) ? team : MatchMaker::kNoPlace;
}

}  // namespace Matchmaking

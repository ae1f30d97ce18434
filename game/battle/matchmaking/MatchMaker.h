#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/rooms/Room.h"
#include "game/battle/matchmaking/IMatchMaker.h"
#include "game/battle/matchmaking/MatchmakerRule.h"
#include "game/battle/matchmaking/RoomCountryInfo.h"
#include "game/model/GameData.h"

class IProfile;
class RoomInfoManager;

namespace Matchmaking {

/// The regular matchmaker. It draws a room level near the player's vehicle group and takes the least busy room of that
/// level. In team mode players of the server's special countries get a team of their own.
class MatchMaker : public IMatchMaker {
public:
    /// The room level of beginners.
    static constexpr int SANDBOX_MATCHMAKING_GROUP = 100, SANDBOX_VEHICLE_GROUP = 1;
    /// The country name of a team that all other countries share.
    static constexpr std::string_view REGULAR_TEAM_COUNTRY_SYMBOL = "**";
    static constexpr int kNoPlace = -1;

    MatchMaker(GameData& gameData, IProfile& profile, RoomInfoManager& roomInfoManager);

    const std::string& PreviousRoom() const override { return previousRoom; }
    void SetPreviousRoom(std::string roomName) override { previousRoom = std::move(roomName); }
    int GetTeamForNewPlayer(const TankData& playerData) override;
    std::string SelectExistingRoom(const std::string& roomName) override;
    std::string SelectNewRoom(int mapId, bool createIfNeeded, int& playersCount) override;
    void UpdateMatchMakingGroup(int vehicleGroup, bool updateMatchMakingGroup) override;

    // --- The server's options
    /// Anything but a list is logged, and the earlier rules stay.
    static void SetMatchmakerRules(const engine::Value& rules);
    /// A list of lower-case country codes.
    static void SetSpecialCountries(const engine::Value& countries);
    static bool IfCountryIsSpecial(std::string_view countryCode);
    /// The country name that the team of such a player carries; empty in deathmatch.
    static std::string GetCorrectCountryForTeam(std::string_view countryCode, GameData::GameMode gameMode);

    // --- Rooms
    /// A regular room: visible, but closed until its creator opens it. Players who ask for one at the same moment ask for
    /// the same name, so that the server creates a single room.
    static engine::RoomOptions NewRoomOptions(int mapId, int selectedGroup, GameData::GameMode gameMode);
    /// Somebody may have created one by the previous name, and the lobby doesn't list it yet.
    static bool HasRoomNameJustChanged();
    /// Whether the request could be sent.
    static bool CreateRoom(int mapId, int selectedGroup, GameData::GameMode gameMode);
    static int MaxPlayersPerTeam() { return GameData::maxPlayers / 2; }
    /// The places reserved for dropped players, from the properties of a listed room or of the current one.
    static int GetPlaceReserve(const engine::Value& roomProperties);
    /// Players, reserved places and the bots that never make way.
    static int BusyPlaces(const engine::RoomInfo& room);
    /// The number of vehicles that a map item shows: never a full room's.
    static int TrimmedVehicleCountInRoom(const engine::RoomInfo& room);

    // --- Teams of the current room
    /// Vehicles, reserved places, and those who were given a team and are on their way. A newcomer who asks for a team
    /// isn't to be counted himself: he may have had one before.
    static std::array<int, 2> CountTeamMembers(bool withBots = true, const TankData* newcomer = nullptr);
    /// When they are equal, a player gets the team with fewer people. A bot gets the other, so that the next player is
    /// sent to the side that lacks people.
    static int SmallerTeam(const TankData& newcomer);
    /// Removes one of its bots, if it has any: whoever has got into the room comes before them.
    static bool KickBotFromTeam(int teamId);
    /// Whether the team has a free place, if need be after one of its bots was removed.
    static bool MakeRoomInTeam(int teamId, const TankData& newcomer);

protected:
    /// Whether a team of that room takes this player's country and has a free place.
    bool RoomIsOpenForMe(const engine::RoomInfo& room) const;

    GameData& gameData;
    IProfile& profile;
    RoomInfoManager& roomInfoManager;

private:
    int GetMatchmakingGroup(int vehicleGroup) const;
    const MatchmakerRule& RuleForPlayer() const;
    bool CheckRoomInfo(const engine::RoomInfo& room, int mapId) const;
    int CalcCountryMajorityForRoom(const engine::RoomInfo& room) const;
    static int GetTeamIdForNewPlayer(const TankData& playerData);
    static void CreateTeamIfNeeded(const std::string& country, int teamId);

    std::string previousRoom;
    std::optional<int> matchMakingGroup;
};

}  // namespace Matchmaking

using Matchmaking::MatchMaker;

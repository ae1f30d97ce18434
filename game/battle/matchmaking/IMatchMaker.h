#pragma once

#include <string>

class TankData;

namespace Matchmaking {

/// Chooses the room of a battle and, on the master client, the teams in it. Each map item owns one; that of the clicked
/// item is bound in the battle scene. An empty room name stands for none.
class IMatchMaker {
public:
    virtual ~IMatchMaker() = default;

    /// The room that the map item last found.
    virtual const std::string& PreviousRoom() const = 0;
    virtual void SetPreviousRoom(std::string roomName) = 0;
    /// The side on which the player asks to fight; -1 when he takes any.
    virtual int WantedTeam() const { return -1; }
    /// 0 or 1; always 0 in deathmatch; -1 when the room has no place for him.
    virtual int GetTeamForNewPlayer(const TankData& playerData) = 0;
    /// The same name while that room can be joined.
    virtual std::string SelectExistingRoom(const std::string& roomName) = 0;
    /// The best listed room, with its number of vehicles in `playersCount`. When there is none that number is 0, and
    /// with `createIfNeeded` the client enters a new room; outside of the lobby it is -1.
    virtual std::string SelectNewRoom(int mapId, bool createIfNeeded, int& playersCount) = 0;
    /// Draws the room level to look for, the first time and whenever `updateMatchMakingGroup` forces it.
    virtual void UpdateMatchMakingGroup(int vehicleGroup, bool updateMatchMakingGroup) = 0;
};

}  // namespace Matchmaking

using Matchmaking::IMatchMaker;

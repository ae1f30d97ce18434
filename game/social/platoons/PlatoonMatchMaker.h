#pragma once

#include "game/battle/matchmaking/IMatchMaker.h"
#include "game/social/platoons/Platoon.h"

class IProfile;
class PlatoonsController;
class RoomInfoManager;
namespace engine {
struct RoomInfo;
}

namespace Matchmaking {

/// Finds or creates the room of one platoon. Its members fight on team 0, everybody else on team 1.
class PlatoonMatchMaker : public IMatchMaker {
public:
    static constexpr int MY_PLATOON_TEAM = 0;

    PlatoonMatchMaker(PlatoonsController& platoonsController, VQ::ILogger& logger, IProfile& profile,
                      RoomInfoManager& roomInfoManager);

    const std::string& PreviousRoom() const override { return previousRoom; }
    void SetPreviousRoom(std::string roomName) override { previousRoom = std::move(roomName); }
    int GetTeamForNewPlayer(const TankData& playerData) override;
    std::string SelectExistingRoom(const std::string& roomName) override;
    std::string SelectNewRoom(int mapId, bool createIfNeeded, int& playersCount) override;
    /// The room's level is the platoon's.
    void UpdateMatchMakingGroup(int, bool) override {}
    /// Whether the request could be sent.
    bool CreateRoom(int mapId, int selectedGroup, const Platoon& platoon) const;

    PlatoonPtr PlatoonThatCreatedThisRoom;  // set by the map item; until then no room fits

private:
    bool CheckRoomInfo(const engine::RoomInfo& room) const;
    bool RoomIsOpenForMe(const engine::RoomInfo& room) const;
    bool IsMember(const TankData& playerData) const;

    std::string previousRoom;
    PlatoonsController& platoonsController;
    VQ::ILogger& logger;
    IProfile& profile;
    RoomInfoManager& roomInfoManager;
};

}  // namespace Matchmaking
using Matchmaking::PlatoonMatchMaker;

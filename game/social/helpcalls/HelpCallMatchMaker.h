#pragma once

#include "game/battle/matchmaking/MatchMaker.h"
#include "game/social/helpcalls/HelpCall.h"

namespace Matchmaking {

/// The regular matchmaker, which can also follow a help call into the caller's room.
class HelpCallMatchMaker : public MatchMaker {
public:
    HelpCallMatchMaker(GameData& gameData, IProfile& profile, RoomInfoManager& roomInfoManager)
        : MatchMaker(gameData, profile, roomInfoManager) {}

    /// Listed, open for the player, and neither empty nor full.
    bool CheckIfSuitableRoom(const std::string& roomName) const;
    /// Its vehicles, or without bots its busy places; -1 when it is not listed.
    int GetPlayersCount(const std::string& roomName, bool withBots) const;
    /// The caller's, in his room.
    int WantedTeam() const override;
    /// A newcomer keeps the team that he brings along while that has room; else he goes opposite the caller.
    int GetTeamForNewPlayer(const TankData& playerData) override;

    HelpCallPtr HelpCallThatCreatedThisRoom;  // null when the item follows no call
};

}  // namespace Matchmaking
using Matchmaking::HelpCallMatchMaker;

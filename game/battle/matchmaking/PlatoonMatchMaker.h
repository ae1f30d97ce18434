// UNBUILT: so far it chooses like the regular matchmaker.
#pragma once

#include "game/battle/matchmaking/MatchMaker.h"

/// Takes the room of the player's platoon.
class PlatoonMatchMaker : public MatchMaker {
public:
    PlatoonMatchMaker(GameData& gameData, IProfile& profile, RoomInfoManager& roomInfoManager)
        : MatchMaker(gameData, profile, roomInfoManager) {}
};

// UNBUILT: so far it chooses like the regular matchmaker.
#pragma once

#include "game/battle/matchmaking/MatchMaker.h"

/// Takes the room from which a friend called.
class HelpCallMatchMaker : public MatchMaker {
public:
    HelpCallMatchMaker(GameData& gameData, IProfile& profile, RoomInfoManager& roomInfoManager)
        : MatchMaker(gameData, profile, roomInfoManager) {}
};

// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IBattleEntry.h"

class BattleEntry : public IBattleEntry {
public:
    void SetMainVehicle(std::shared_ptr<UserVehicle> vehicle) override { mainVehicle = std::move(vehicle); }
    int MatchedTeam() const override { return matchedTeam; }
    std::string RealtimeRoomVersion() const override;

    std::shared_ptr<UserVehicle> mainVehicle;
    int matchedTeam = 0;
};

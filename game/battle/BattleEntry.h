#pragma once

#include "game/battle/IBattleEntry.h"

class BattleEntry : public IBattleEntry {
public:
    void SetMainVehicle(std::shared_ptr<UserVehicle> vehicle) override { mainVehicle = std::move(vehicle); }
    int MatchedTeam() const override { return matchedTeam; }
    std::string RealtimeRoomVersion() const override;

    std::shared_ptr<UserVehicle> mainVehicle;
    int matchedTeam = 0;
};

#pragma once

#include <memory>
#include <string>

#include "engine/base/OrderedMap.h"
#include "game/model/profile/ProfileOptions.h"

/// One row of the score table. The vehicle creates it; it can outlive the vehicle.
class PlayerStat {
public:
    PlayerStat(int playerId, int teamId, int playerLevel, std::string playerName, std::string countryCode,
               bool vip, int profileId, std::string clanName, bool isBot, AvatarOption avatarOption);

    /// By that player's setting, or by this client's.
    bool IsHidingFlag();
    const std::string& CountryCode();

    int playerId, teamId;
    int playerLevel;
    std::string playerName;
    std::string countryCode;
    bool vip;
    int profileId;  // negative for bots
    std::string clanName;
    bool isBot;
    AvatarOption avatarOption;  // what this client shows of other players

    int deaths = 0, kills = 0, score = 0;
    float inactivityTime = 0;  // seconds
    bool hideMyFlag = false;   // as last seen on the vehicle
};

/// By score, kills and fewer deaths. Equal players keep the order of their ids, so that all clients rank them alike.
bool RanksHigher(const PlayerStat& a, const PlayerStat& b);

/// By player id.
using PlayerStats = engine::OrderedMap<int, std::shared_ptr<PlayerStat>>;

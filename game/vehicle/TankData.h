#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "game/model/catalogue/VehicleInfo.h"
#include "game/model/records/SocialPlatform.h"
#include "game/weapons/VehicleEffect.h"

/// One vehicle in a battle: its driver, its look and its parameters. Its owner sends it to all other clients.
class TankData {
public:
    TankData() = default;
    /// From the hangar's parameters, with full armour. `playerId` stays 0 until the vehicle spawns.
    TankData(std::string playerName, int playerLevel, std::string country, bool newbie,
             SocialPlatform socialPlatform, std::string socialUID,
             const VehicleInfo::Parameters& hangarParameters, int patternId, int decalId, int teamId,
             bool hideMyFlag, int profileId, bool vip, std::string clanName, int regeneration, int shield,
             float takenDamageRatio);

    /// After each change of `speed`.
    void RecalcMaxSpeed();
    /// The input of a battle item's damage formula. Armor gives `maxArmor`, and Speed gives `speed`.
    float GetParameterForCalc(VehicleEffect::ParameterType parameter) const;
    /// What is left of a newcomer's damage ratio at his level; 1 for everybody else.
    float NewbieRatio(float ratioAtFirstLevel) const;

    static std::vector<std::byte> Serialize(const TankData& record);
    /// An engine::Error for malformed bytes.
    static std::shared_ptr<TankData> Deserialize(std::span<const std::byte> bytes);

    /// The game server's rule for names, for those that come from other clients.
    static bool IsNameAllowed(std::string_view playerName);

    int playerId = 0;  // the number of its player in the room, or of the bot
    std::string playerName;
    int playerLevel = 0;
    bool newbie = false;  // deals more damage and takes less
    SocialPlatform socialPlatform = SocialPlatform::Undefined;
    std::string socialUID;
    std::string country;
    int patternId = 0, decalId = 0;
    int maxArmor = 0, armor = 0;
    int attack = 0, rocketAttack = 0;
    float speed = 0, maxSpeed = 0;  // as the hangar shows it; in units per second
    float rof = 0, ircmRof = 0;     // shots per minute: main gun, countermeasures
    int teamId = 0;
    bool hideMyFlag = false;
    int profileId = 0;  // at the game server
    bool vip = false;
    std::string clanName;  // empty for none
    int regeneration = 0;  // armour per second
    float takenDamageRatio = 0;
    int shield = 0;
};

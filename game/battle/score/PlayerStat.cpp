/*
 * Holds a row of the score table and the order in which rows are ranked. Flag and country are
 * refreshed from the vehicle while it is registered; afterwards the row answers from its last
 * copy.
 */
#include "game/battle/score/PlayerStat.h"

#include "game/battle/BattleController.h"
#include "game/vehicle/VehicleController.h"

namespace {

const VehicleController* FindVehicle(int playerId) {
    return BattleController::vehicles ? BattleController::vehicles->TryGetVehicle(playerId) : nullptr;
}

}  // namespace

PlayerStat::PlayerStat(int playerId, int teamId, int playerLevel, std::string playerName,
                       std::string countryCode, bool vip, int profileId, std::string clanName, bool isBot,
                       AvatarOption avatarOption)
    : playerId(playerId),
      teamId(teamId),
      playerLevel(playerLevel),
      playerName(std::move(playerName)),
      countryCode(std::move(countryCode)),
      vip(vip),
      profileId(profileId),
      clanName(std::move(clanName)),
      isBot(isBot),
      avatarOption(avatarOption) {}

bool PlayerStat::IsHidingFlag() {
    // Always read: the table may ask again when the vehicle is gone.
    if (const VehicleController* vehicle = FindVehicle(playerId)) hideMyFlag = vehicle->data.hideMyFlag;
    // The order matters for the own row: a missing country or the avatars-only option hides its
    // flag too, while the next check spares it.
    if (countryCode.empty() || avatarOption == AvatarOption::ShowOnlyAvatars) return true;
    if (avatarOption == AvatarOption::ShowNothing && playerId != BattleController::MyPlayerId()) return true;
    return hideMyFlag;
}

const std::string& PlayerStat::CountryCode() {
    if (const VehicleController* vehicle = FindVehicle(playerId)) countryCode = vehicle->data.country;
    return countryCode;
}

bool RanksHigher(const PlayerStat& a, const PlayerStat& b) {
    // Score and kills are compared with the sides swapped, so more ranks higher; deaths and ids
    // are not, so fewer deaths or the lower id wins. With all else equal, id 3 ranks above id 7.
    return std::tie(b.score, b.kills, a.deaths, a.playerId) <
           std::tie(a.score, a.kills, b.deaths, b.playerId);
}

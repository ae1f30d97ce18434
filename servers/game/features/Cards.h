// Cards: the public records of players and clans, as leaderboards, friend lists and chat messages show them.
#pragma once

#include <cstdint>

#include "engine/base/Value.h"

class Call;

/// {"id", "nickName", "score", "lastActiveTime", "isVip", "countryCode"} and, for a member of one, "clan". The score is
/// his experience. The country is empty when he hides his flag. None when there is no such player.
engine::Value PlayerCard(Call& call, std::int64_t playerId);

/// {"id", "name", "slogan", "image", "place", "score", "membersCount", "league", "lastLeague"}. Place and score are those
/// on kClansBoard. None when there is no such clan.
engine::Value ClanCard(Call& call, std::int64_t clanId);

/// 0 for a player without a clan.
std::int64_t ClanOf(Call& call, std::int64_t playerId);

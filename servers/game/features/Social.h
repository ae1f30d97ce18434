// What the social features know of each other.
#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Value.h"

class Call;
class Player;

/// Both have accepted.
bool AreFriends(Call& call, std::int64_t a, std::int64_t b);
/// The cards of the players who wait for this one to accept them as friends.
engine::Value FriendRequestsTo(Call& call, std::int64_t playerId);

/// Of the language that he plays in: "en", "ru".
std::string LanguageCode(const Call& call, const Player& player);
/// His country's name in the reader's language.
std::string CountryName(Call& call, const Player& player, const Player& reader);

/// Brings "ClanInfo" in his profile up to date. Loading a player does that; call it after changing his clan.
void UpdateClanInfo(Call& call, Player& player);
/// The cards, with "requestId" and "createTime", of those who want to join the clan that he commands.
engine::Value ClanRequestsTo(Call& call, std::int64_t commanderId);

/// User text without control characters and outer blanks; empty when nothing is left or it has more bytes than that.
std::string CleanText(std::string_view text, std::size_t maxBytes);

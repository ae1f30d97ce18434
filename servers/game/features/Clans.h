// The rules of clans, for the game's requests and the web pages. Each operation refuses with the error that says why.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/base/Value.h"

class Call;
class Player;

void FoundClan(Call& call, Player& founder, std::string_view name, std::string_view slogan,
               std::int64_t emblem);
/// A player has one application at a time: a new one replaces the old.
void ApplyToClan(Call& call, const Player& applicant, std::int64_t clanId);
void AnswerClanRequest(Call& call, Player& commander, std::int64_t requestId, bool isApproved);
/// The longest-serving member succeeds a commander; the last one to leave dissolves the clan.
void LeaveClan(Call& call, Player& member);
void DismissFromClan(Call& call, Player& commander, std::int64_t memberId);

/// The clan that he commands; 0 for none.
std::int64_t CommandedClan(Call& call, std::int64_t playerId);

/// Brings "ClanInfo" in his profile up to date. Loading a player does that; call it after changing his clan.
void UpdateClanInfo(Call& call, Player& player);
/// The cards, with "requestId" and "createTime", of those who want to join the clan that he commands.
engine::Value ClanRequestsTo(Call& call, std::int64_t commanderId);

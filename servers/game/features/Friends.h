// What other features need of friend lists.
#pragma once

#include <cstdint>

#include "engine/base/Value.h"

class Call;

/// Both have accepted.
bool AreFriends(Call& call, std::int64_t a, std::int64_t b);
/// The cards of the players who wait for this one to accept them as friends.
engine::Value FriendRequestsTo(Call& call, std::int64_t playerId);

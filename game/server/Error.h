#pragma once

#include "engine/base/Enum.h"

namespace Http {

// clang-format off
/// Why a request failed. Errors detected by the client are reported as InternalServerError.
ENGINE_ENUM(Error,
    NoError = 0,
    InternalInvalidParameters = 1000, InternalInvalidNickname = 1001, InternalServerError = 1002,
    InternalInvalidChatMessage = 1003, InternalInvalidFeedbackMessage = 1004,
    InternalTooManyAttempts = 1005, InternalDeploying = 1503,
    ShopNotEnoughMoney = 3000,
    PlayerBanned = 4000, PlayerUnknownToken = 4001, PlayerNotInClan = 4002, PlayerEulaNotAccepted = 4003,
    PlayerFriendsListIsFull = 4004, PlayerEmailIsTaken = 4005,
    ClanInvalidName = 5000, ClanInvalidSlogan = 5001, ClanLowLevelForCreateClan = 5002,
    ClanLowLevelForJoinClan = 5003, ClanIsFull = 5004, ClanNameAlreadyExists = 5005,
    ClanCanNotRemoveCommander = 5006, ClanMemberAlreadyInClan = 5007, ClanMemberIsNotCommander = 5008,
    ClanPlayerIsNotInClan = 5009)
// clang-format on

}  // namespace Http

// The reward for inviting a friend.
#include "servers/game/Requests.h"

namespace {

/// Fuel for an invited friend, once a day.
void FuelForInvite(Call& call) {
    Player& player = *call.player;
    Require(player["IsFuelForInviteAvailable"].ToBool());
    player.AddFuel(call.catalogue.Rule("GameData/fuelForInvite").ToDouble());
    player.Set("IsFuelForInviteAvailable", false);
}

const RegisterFeature invites({.name = "invites",
                               .requests = {{"/shop/fuelForInvite", Access::Player, FuelForInvite}}});

}  // namespace

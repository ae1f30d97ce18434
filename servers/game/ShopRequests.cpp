// What players get beside battles.
#include "servers/game/Requests.h"

namespace {

/// Fuel for an invited friend, once a day.
void FuelForInvite(Call& call) {
    Player& player = *call.player;
    if (!player["IsFuelForInviteAvailable"].ToBool()) throw Refusal{Http::Error::InternalInvalidParameters};
    player.AddFuel(call.catalogue.Rule("GameData/fuelForInvite").ToDouble());
    player.Set("IsFuelForInviteAvailable", false);
}

}  // namespace

const Requests shop{{"/shop/fuelForInvite", Access::Player, FuelForInvite}};

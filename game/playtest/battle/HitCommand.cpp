#include "game/battle/BattleController.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

namespace playtest {
namespace {

/// The first bot hits the own vehicle for a percentage of its full armour, whatever protects it.
const Command hit("hit", 1, [](Client& client, const Words& words) {
    const VehicleController* const victim = BattleController::MyVehicle();
    if (!victim || BattleController::vehicles->GetBotVehicles().empty())
        throw engine::Error("there is nobody to hit");
    const double damage = NumberOf(words[0]) / 100 * victim->MaxArmor() / victim->TakenDamageRatio();
    const DamageEvent event{.victimId = victim->PlayerId(),
                            .damage = static_cast<int>(std::ceil(damage)) + 1,
                            .attackerId = BattleController::vehicles->GetBotVehicles().front()->PlayerId()};
    Dispatcher::Send(EventId::VehicleTakesDamage, event);
    client.Run(Client::kFrameSeconds);
});

}  // namespace
}  // namespace playtest

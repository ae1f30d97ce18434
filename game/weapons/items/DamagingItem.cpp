/*
 * Links battle items to the network: ownership of the view decides which copy acts, damage leaves
 * as an event, and an aimed item reads its target from the payload it was created with.
 */
#include "game/weapons/items/DamagingItem.h"

#include "engine/rooms/NetworkView.h"
#include "game/app/Dispatcher.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

ENGINE_MEMBERS(DamagingItem, BattleItem) {}

bool DamagingItem::IsMine() const {
    return RealtimeView().IsMine();
}

void DamagingItem::ReportDamage(const VehicleController& victim, GunShellInfo::ShellType type) const {
    const DamageEvent damage{.victimId = victim.PlayerId(),
                             .damage = CalcPower(&victim),
                             .attackerId = instantiationData.OwnerId,
                             .shellType = type};
    // Damage to a bot goes to the master, as a bot has no client of its own.
    Dispatcher::Send(EventId::VehicleTakesDamage, damage,
                     victim.IsBot() ? Dispatcher::ToMaster : Dispatcher::ToSpecific, victim.PlayerId());
}

ENGINE_MEMBERS(ConsumableWeapon, DamagingItem) {}

void ConsumableWeapon::OnRealtimeInstantiate(const engine::MessageInfo& info) {
    DamagingItem::OnRealtimeInstantiate(info);
    const auto aim = InstantiationDataBase::Parse<InstantiationDataAimed>(RealtimeView().Payload());
    target = BattleController::vehicles->TryGetVehicle(aim.TargetId);
    aimPointLocalToTarget = aim.AimPointLocalToTarget;
}

engine::Vector3 ConsumableWeapon::AimPoint() const {
    // The point is stored in the target's space, so it follows the vehicle's moves and turns. The
    // target must exist; callers test it first.
    return target->GetObject().PointToWorld(aimPointLocalToTarget);
}

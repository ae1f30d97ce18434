/*
 * Shows shell hits, takes damage off the armour, reports the kill and heals over time.
 * TakeShellHit turns the hit into world space and passes it on as VehicleTakesDamage, the same
 * event that Regenerate sends with negative damage. TakeDamage does the reckoning on the owner's
 * client only, then broadcasts the result and syncs the armour.
 */
#include "game/vehicle/parts/DamageReceiver.h"

#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/Shell.h"
#include "game/weapons/ShellPoolManager.h"

using namespace engine;

void DamageReceiver::TakeShellHit(EventInfo& info) {
    DamageEvent hit = info.As<DamageEvent>();
    if (hit.victimId != vehicle.PlayerId()) return;
    // The hit arrives relative to the vehicle, so each client places it on the vehicle where it
    // stands there.
    hit.position = vehicle.GetObject().PointToWorld(hit.position);
    const VehicleController* const attacker = BattleController::vehicles->TryGetVehicle(hit.attackerId);
    const bool isShown = attacker && attacker->IsMine();  // by the shell itself, when it struck
    if (!isShown) ShowShellHit(hit.shellType, hit.position);
    Dispatcher::Send(EventId::VehicleTakesDamage, hit);
}

Task<> DamageReceiver::ShowShellHit(GunShellInfo::ShellType shellType, Vector3 position) {
    // Fetching the shell may take a while, and the vehicle may be gone by then; hence a handle
    // instead of a reference.
    const Handle<VehicleController> victim = vehicle;
    const std::string_view name = GunShellInfo::GetShellInfoForType(shellType).shellTemplateName;
    const Handle<Shell> shell = co_await shellPoolManager.GetShell(name, {}, {});
    if (shell) shell->Explosion(position, victim.Get());
}

// Gives the attacker's id when the hit was for this vehicle and this client owns it, otherwise
// nothing.
std::optional<int> DamageReceiver::TakeDamage(EventInfo& info) {
    if (!vehicle.IsMine()) return {};
    auto hit = info.As<DamageEvent>();
    if (hit.victimId != vehicle.PlayerId()) return {};

    // Read before the armour changes, so that only the hit that uses up the armour sends the kill.
    // A further hit on a vehicle at 0 finds this false.
    const bool hadArmor = vehicle.Armor() > 0;
    // Rounded towards zero: a ratio of 0.75 and a damage of 25 give 18.75, so 18 is applied.
    hit.damage = TruncateToInt(vehicle.TakenDamageRatio() * static_cast<float>(hit.damage));
    info.As<EventInfo_U>() = EventInfo_U(hit.Fields());  // the later handlers get the applied amount
    // Computed in double, since an int subtraction could overflow. Negative damage adds armour:
    // 100 less -20 is 120.
    vehicle.SetArmor(TruncateToInt(static_cast<double>(vehicle.Armor()) - hit.damage));

    // Healing and hits reduced to 0 are not announced as damage, but the armour is synced below in
    // any case.
    if (hit.damage > 0) {
        Dispatcher::Send(
            EventId::VehicleDamageApplied,
            DamageAppliedEvent{
                {hit.victimId, hit.damage, hit.attackerId, hit.shellType}, hit.position, hit.hits},
            Dispatcher::ToAll);
    }
    vehicle.SyncArmorProperty();
    // It dies when the room says so: a client that has lost its line kills nobody.
    if (vehicle.IsAvailable() && hadArmor && vehicle.Armor() < 1) {
        Dispatcher::Send(EventId::VehicleKilled, KillEvent{hit.victimId, hit.attackerId, hit.shellType},
                         Dispatcher::ToAllInOrder);
    }
    return hit.attackerId;
}

void DamageReceiver::UpdateRegeneration() {
    if (!vehicle.IsMine()) return;
    // The owner's own property change comes back to it: a running loop goes on, or it would heal twice.
    if (vehicle.Regeneration() == 0)
        regenerating.Stop();
    else if (!regenerating.IsRunning())
        regenerating = vehicle.StartRoutine(Regenerate());
}

Routine DamageReceiver::Regenerate() {
    // Checked again after each wait, so the loop ends by itself when the vehicle changes owner or
    // the regeneration drops to 0.
    while (vehicle.IsMine() && vehicle.Regeneration() != 0) {
        // At full armour it sends nothing but keeps running, so healing resumes within about a
        // second of the next damage.
        if (vehicle.Armor() != vehicle.MaxArmor()) {
            const DamageEvent heal{.victimId = vehicle.PlayerId(),
                                   .damage = TruncateToInt(-static_cast<double>(vehicle.Regeneration()))};
            Dispatcher::Send(EventId::VehicleTakesDamage, heal);
        }
        co_await Seconds(1);
    }
}

#include "game/vehicle/parts/DamageReceiver.h"

#include "game/vehicle/VehicleController.h"
#include "game/weapons/Shell.h"
#include "game/weapons/ShellPoolManager.h"

using namespace engine;

void DamageReceiver::TakeShellHit(EventInfo& info) {
    DamageEvent hit = DamageEvent::Read(info);
    if (hit.victimId != vehicle.PlayerId()) return;
    hit.position = vehicle.GetObject().PointToWorld(hit.position);
    ShowShellHit(hit.shellType, hit.position);
    Dispatcher::Send(EventId::VehicleTakesDamage, hit.ToEventInfo());
}

Task<> DamageReceiver::ShowShellHit(GunShellInfo::ShellType shellType, Vector3 position) {
    const Handle<VehicleController> victim = vehicle;
    const std::string_view name = GunShellInfo::GetShellInfoForType(shellType).shellTemplateName;
    const Handle<Shell> shell = co_await shellPoolManager.GetShell(name, {}, {});
    if (shell) shell->Explosion(position, victim.Get());
}

std::optional<int> DamageReceiver::TakeDamage(EventInfo& info) {
    if (!vehicle.IsMine()) return {};
    const DamageEvent hit = DamageEvent::Read(info);
    if (hit.victimId != vehicle.PlayerId()) return {};

    const int applied = TruncateToInt(vehicle.TakenDamageRatio() * static_cast<float>(hit.damage));
    info.As<EventInfo_U>().Item(DamageEvent::DAMAGE_INDEX) = applied;
    vehicle.SetArmor(TruncateToInt(static_cast<double>(vehicle.Armor()) - applied));

    const int shellType = static_cast<int>(hit.shellType);
    if (applied > 0) {
        Dispatcher::Send(EventId::VehicleDamageApplied,
                         EventInfo_U({hit.victimId, applied, hit.attackerId, shellType, hit.position}),
                         Dispatcher::ToAll);
    }
    vehicle.SyncArmorProperty();
    if (vehicle.IsAvailable() && vehicle.Armor() < 1) {
        Dispatcher::Send(EventId::VehicleKilled, EventInfo_III(hit.victimId, hit.attackerId, shellType),
                         Dispatcher::ToAll);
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
    while (vehicle.IsMine() && vehicle.Regeneration() != 0) {
        if (vehicle.Armor() != vehicle.MaxArmor()) {
            const DamageEvent heal{.victimId = vehicle.PlayerId(),
                                   .damage = TruncateToInt(-static_cast<double>(vehicle.Regeneration()))};
            Dispatcher::Send(EventId::VehicleTakesDamage, heal.ToEventInfo());
        }
        co_await Seconds(1);
    }
}

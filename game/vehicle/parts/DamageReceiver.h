#pragma once

#include <optional>

#include "engine/scene/Routine.h"
#include "engine/scene/Task.h"
#include "game/weapons/DamageEvent.h"

class EventInfo;
class ShellPoolManager;
class VehicleController;

/// Turns hits into lost armour, and regenerates it. The shooter's client works out the damage; only the victim's owner
/// applies it and announces the kill.
class DamageReceiver {
public:
    DamageReceiver(VehicleController& vehicle, ShellPoolManager& shellPoolManager)
        : vehicle(vehicle), shellPoolManager(shellPoolManager) {}

    // --- Both take the payload of the event, and ignore one about another vehicle
    /// ShellHit: shows the impact and sends VehicleTakesDamage.
    void TakeShellHit(EventInfo& info);
    /// VehicleTakesDamage: puts the damage that was really applied into the payload, and returns the attacker's id.
    std::optional<int> TakeDamage(EventInfo& info);

    /// Starts or stops the healing, after the vehicle's Regeneration has changed.
    void UpdateRegeneration();

private:
    engine::Task<> ShowShellHit(GunShellInfo::ShellType shellType, engine::Vector3 position);
    engine::Routine Regenerate();

    VehicleController& vehicle;
    ShellPoolManager& shellPoolManager;
    engine::RoutineHandle regenerating;
};

#pragma once

#include "engine/base/Math.h"
#include "game/app/EventInfo.h"
#include "game/weapons/GunShellInfo.h"

/// ShellHit, VehicleTakesDamage
struct DamageEvent {
    int victimId = 0;
    int damage = 0;  // negative heals
    int attackerId = 0;
    GunShellInfo::ShellType shellType = GunShellInfo::ShellType::Usual;
    int hits = 1;
    engine::Vector3 position = {};  // ShellHit: in the victim's space; VehicleTakesDamage: in the world

    using Payload = EventInfo_U;
    auto Fields() { return std::tie(victimId, damage, attackerId, shellType, hits, position); }
};

/// What VehicleDamageApplied has in common with a DamageEvent, so this reads both.
struct DamageReport {
    int victimId = 0;
    int damage = 0;
    int attackerId = 0;
    GunShellInfo::ShellType shellType = GunShellInfo::ShellType::Usual;

    using Payload = EventInfo_U;
    auto Fields() { return std::tie(victimId, damage, attackerId, shellType); }
};

/// VehicleDamageApplied
struct DamageAppliedEvent : DamageReport {
    engine::Vector3 position = {};  // in the world
    int hits = 1;

    auto Fields() { return std::tuple_cat(DamageReport::Fields(), std::tie(position, hits)); }
};

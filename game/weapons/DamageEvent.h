#pragma once

#include "engine/base/Math.h"
#include "game/app/EventInfo.h"
#include "game/weapons/GunShellInfo.h"

/// The payload of ShellHit and VehicleTakesDamage.
struct DamageEvent {
    static constexpr std::size_t DAMAGE_INDEX = 1;

    /// An engine::Error for a malformed payload.
    static DamageEvent Read(EventInfo& info);
    EventInfo_U ToEventInfo() const;

    int victimId = 0;
    int damage = 0;  // negative heals
    int attackerId = 0;
    GunShellInfo::ShellType shellType = GunShellInfo::ShellType::Usual;
    int hits = 1;
    engine::Vector3 position = {};  // ShellHit: in the victim's space; VehicleTakesDamage: in the world
};

/*
 * Converts a damage event to and from a flat list of six values. Values are found by position
 * alone, so a change to the order in one function has to be made in the other.
 */
#include "game/weapons/DamageEvent.h"

DamageEvent DamageEvent::Read(EventInfo& info) {
    auto& values = info.As<EventInfo_U>();
    return {.victimId = values.Item(0).As<int>(),
            .damage = values.Item(DAMAGE_INDEX).As<int>(),
            .attackerId = values.Item(2).As<int>(),
            .shellType = static_cast<GunShellInfo::ShellType>(values.Item(3).As<int>()),
            .hits = values.Item(4).As<int>(),
            .position = values.Item(5).As<engine::Vector3>()};
}

EventInfo_U DamageEvent::ToEventInfo() const {
    return EventInfo_U({victimId, damage, attackerId, static_cast<int>(shellType), hits, position});
}

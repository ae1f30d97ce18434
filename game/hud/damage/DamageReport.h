#pragma once

#include "game/app/EventInfo.h"

/// What the HUD reads of the events VehicleTakesDamage and VehicleDamageApplied.
struct DamageReport {
    explicit DamageReport(EventInfo* info) {
        auto& list = info->As<EventInfo_U>();
        victimId = list.Item(0).ToInt();
        damage = list.Item(1).ToInt();
        attackerId = list.Item(2).ToInt();
    }

    int victimId, damage, attackerId;
};

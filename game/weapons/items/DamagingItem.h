#pragma once

#include "engine/content/Template.h"
#include "engine/sound/SoundClip.h"
#include "game/battle/BattleItem.h"
#include "game/weapons/GunShellInfo.h"

using SoundClips = std::vector<std::shared_ptr<engine::SoundClip>>;

/// A battle item that does damage. Every client runs its own copy; only the one that owns the network view reports
/// damage and destroys the item.
class DamagingItem : public BattleItem {
    ENGINE_CLASS(DamagingItem)
protected:
    bool IsMine() const;
    /// Sends the item's power against the victim to the client that owns the victim.
    void ReportDamage(const VehicleController& victim, GunShellInfo::ShellType type) const;
};

/// An item that is aimed at a vehicle.
class ConsumableWeapon : public DamagingItem {
    ENGINE_CLASS(ConsumableWeapon)
public:
    void OnRealtimeInstantiate(const engine::MessageInfo& info) override;

protected:
    /// The point of the target that was aimed at, in the world.
    engine::Vector3 AimPoint() const;

    engine::Handle<VehicleController> target;  // null when this client doesn't know it, or it has left

private:
    engine::Vector3 aimPointLocalToTarget;
};

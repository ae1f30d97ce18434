#pragma once

#include "game/app/Dispatcher.h"
#include "game/weapons/items/DamagingItem.h"

/// An aimed item that fires from its owner's shot point.
class SuperWeapon : public ConsumableWeapon {
    ENGINE_CLASS(SuperWeapon)
public:
    /// An engine::Error when the owner is not in the battle.
    void OnRealtimeInstantiate(const engine::MessageInfo& info) override;

protected:
    /// From then on it moves with the shot point, and ends when its owner is killed.
    void AttachToShotPoint();
    /// The muzzle effect and one of the sounds, at its own pose.
    void ShowShot(const SoundClips& sounds) const;
    /// For the player's shot statistics.
    void CountShot(GunShellInfo::ShellType type) const;
    /// On every client, if this one owns it.
    void DestroyForAllIfMine();

    Dispatcher::Subscriptions subscriptions;

private:
    void OnVehicleKilled(EventId, EventInfo* info);

    std::shared_ptr<engine::Template> shotEffect;
};

#pragma once

#include "engine/scene/Task.h"
#include "game/weapons/items/SuperWeapon.h"

class ShellPoolManager;

/// Fires pooled shells for the consumable's duration. They hit like any shell.
class MachineGun : public SuperWeapon {
    ENGINE_CLASS(MachineGun)
public:
    void OnRealtimeInstantiate(const engine::MessageInfo& info) override;

protected:
    void OnFrame() override;

private:
    engine::Task<> Shoot();
    engine::Vector3 ShotDirection(engine::Vector3 origin) const;
    void Shutdown();

    std::string shellTemplateName;
    SoundClips firstShotSounds, moreShotSounds;
    float shotDelay = 0.25f;
    ShellPoolManager* shellPoolManager = nullptr;
    bool isShooting = false;
    int shotCount = 0;
    double nextShotTime = 0;  // game time
};

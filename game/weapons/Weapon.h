#pragma once

#include "game/weapons/GunShellInfo.h"

class VehicleController;

/// The reload and heat state of one shell type of one vehicle. To fire: `if (IsReady()) RegisterShot();`
class Weapon {
public:
    static constexpr float FIRE_RATE_SECONDS = 60;  // rates of fire are shots per minute

    Weapon(const VehicleController& vehicle, GunShellInfo::ShellType shellType)
        : vehicleController(&vehicle), shellType(shellType) {}

    GunShellInfo::ShellType ShellType() const { return shellType; }

    bool IsReady() const { return isReloaded && !IsOverheat(); }
    bool IsReloaded() const { return isReloaded; }
    /// Whether one more shot would lift the heat above 1; then it also sends WeaponOverheated. Only the
    /// player's own vehicle overheats.
    bool IsOverheat() const;

    /// 0 right after a shot, 1 or a little more when reloaded.
    float ReloadingProgress() const { return reloadingProgress; }
    float HeatingProgress() const { return heatingProgress; }
    /// Follows the vehicle's current rate of fire; infinite for a rate of 0.
    float ReloadingTimeSeconds() const;
    float ReloadRemainingSeconds() const { return ReloadingTimeSeconds() * (1 - reloadingProgress); }

    /// Cools and reloads by one frame's time.
    void UpdateReloadingProgress();
    void RegisterShot();
    /// The weapon is ready after its next update.
    void InstantReload();

private:
    const VehicleController* vehicleController;  // owns this
    GunShellInfo::ShellType shellType;
    bool isReloaded = false;
    float reloadingProgress = 0;
    float heatingProgress = 0;
};

#pragma once

#include "game/weapons/Shell.h"

/// An infrared countermeasure: a flare that drops from its launcher to the ground and hits nobody.
class IRCM : public Shell {
    ENGINE_CLASS(IRCM)
public:
    void Activate(VehicleController& owner, int damage, engine::LayerMask hitMask, int victimId,
                  GunShellInfo::ShellType shellType) override;
    void Disactivate() override;

protected:
    void OnFrame() override;

private:
    static constexpr float GROUND_CHECK_RAY_LENGTH = 0.5f;

    void SendStateChanged(bool active, int victimId) const;

    float accelerationRatio = 0.25f;  // share of the missing speed gained per frame
    float currentSpeed = 0;
};

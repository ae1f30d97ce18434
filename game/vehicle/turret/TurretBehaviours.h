#pragma once

#include "engine/base/Object.h"
#include "game/util/PositionFocusedSignal.h"
#include "game/vehicle/turret/ITurretController.h"

namespace engine {
class Signals;
}
class IAimingController;

/// While the player leaves the turret alone, turns it to the focus of the last PositionFocusedSignal: the locked
/// target, or what the mouse camera looks at.
class TurretAutoAimingBehaviour : public ITurretBehaviour {
public:
    /// It listens as long as the scope of `signalBus` lives, which has to own it.
    explicit TurretAutoAimingBehaviour(engine::Signals& signalBus);

    void Initialize(ITurretController& controller) override { turretController = &controller; }
    void Execute() override;

private:
    static constexpr float SMOOTHER_MULTIPLIER = 3;  // full speed after a third of a second

    void ProcessFocusedSignal(const PositionFocusedSignal& signal) { focusedSignal = signal; }

    ITurretController* turretController = nullptr;
    PositionFocusedSignal focusedSignal{false, nullptr};
    float smoother = 0;  // share of the turret's speed
};

/// Pitches the turret's child "Cannon" to the target, and back to level without one.
class TurretCannonAimingBehaviour : public ITurretBehaviour {
public:
    explicit TurretCannonAimingBehaviour(IAimingController& aimingController)
        : aimingController(aimingController) {}

    void Initialize(ITurretController& controller) override;
    void Execute() override;

private:
    void MoveCannon();

    IAimingController& aimingController;
    ITurretController* turretController = nullptr;
    engine::Handle<engine::SceneObject> cannon;
};

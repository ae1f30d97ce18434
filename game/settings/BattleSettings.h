// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The settings panel of the battle.
class BattleSettings {
public:
    static bool OnScreen() { return false; }
    /// 0..1; the default without a panel.
    static float TurretRotationSensitivity() { return 0.5f; }
};

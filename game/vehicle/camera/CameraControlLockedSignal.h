#pragma once

/// The battle camera stopped following the player's input, or follows it again.
struct CameraControlLockedSignal {
    bool Locked = false;
};

#pragma once

/// The orbit camera of the hangar, as windows control it.
class IHangarCamera {
public:
    virtual ~IHangarCamera() = default;
    /// It draws nothing until the hangar is ready.
    virtual void SetIsOn(bool on) = 0;
    /// Whether the player moves it.
    virtual void AllowCamControl(bool allowed) = 0;
    /// Whether it orbits automatically while idle.
    virtual void AllowCamOrbiting(bool allowed) = 0;
};

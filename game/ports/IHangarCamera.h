#pragma once

/// The camera that goes round the shown vehicle, as the windows over it see it.
class IHangarCamera {
public:
    virtual ~IHangarCamera() = default;
    /// It draws nothing until the hangar is ready.
    virtual void SetIsOn(bool on) = 0;
    /// Whether the player moves it.
    virtual void AllowCamControl(bool allowed) = 0;
    /// Whether it goes round by itself while nobody does.
    virtual void AllowCamOrbiting(bool allowed) = 0;
};

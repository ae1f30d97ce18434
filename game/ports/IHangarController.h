#pragma once

#include "engine/base/Object.h"
#include "game/ui/windows/IMessageBox.h"

/// Outside the hangar its operations do nothing.
class IHangarController {
public:
    /// Until the first hangar of the run is left, and again after the battle tutorial.
    inline static bool FirstEnter = true;
    /// Makes the next hangar a first one again: no result window, no advertisement.
    static void HangarReenter() { FirstEnter = true; }

    virtual ~IHangarController() = default;
    virtual bool IsOpen() const = 0;         // the player is in the hangar
    virtual bool IsInitialized() const = 0;  // ... and its start has finished
    /// Adds the fuel accumulated in that many seconds.
    virtual void RefuelByTime(double seconds) = 0;
    /// Closes the current window; from the main menu it asks whether to leave the game.
    virtual void OnBackButtonClick() = 0;
    /// Only Yes quits.
    virtual void QuitGame(IMessageBox::Answer answer) = 0;
    virtual void ShowAdsAndQuitGame() = 0;
};

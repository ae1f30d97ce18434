#pragma once

#include "engine/base/Object.h"
#include "game/ui/windows/IMessageBox.h"

class IHangarController {
public:
    /// Null outside the hangar.
    inline static engine::Handle<IHangarController> Instance;
    /// Until the first hangar of the run is left, and again after the battle tutorial.
    inline static bool FirstEnter = true;
    /// Makes the next hangar a first one again: no result window, no advertisement.
    static void HangarReenter() { FirstEnter = true; }

    virtual ~IHangarController() = default;
    virtual bool IsInitialized() const = 0;  // startup has finished
    /// Adds the fuel accumulated in that many seconds.
    virtual void RefuelByTime(double seconds) = 0;
    /// Closes the current window; from the main menu it asks whether to leave the game.
    virtual void OnBackButtonClick() = 0;
    /// Only Yes quits.
    virtual void QuitGame(IMessageBox::Answer answer) = 0;
    virtual void ShowAdsAndQuitGame() = 0;
};

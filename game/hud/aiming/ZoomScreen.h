#pragma once

#include "game/hud/InterfaceModuleBase.h"

/// The scope overlay while the camera is zoomed in.
class ZoomScreen : public InterfaceModuleBase {
    ENGINE_CLASS(ZoomScreen)
public:
    void HideScreen() { SetActive(false); }

protected:
    void OnCreate() override;

private:
    void OnZoomStateChanged(EventId, EventInfo* info);
    void OnVehicleKilled(EventId, EventInfo* info);
};

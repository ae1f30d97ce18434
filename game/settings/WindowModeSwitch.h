#pragma once

#include "engine/scene/Component.h"

/// Switches between the window and the full screen by the player's keys. One for the whole application.
class WindowModeSwitch : public engine::Component {
    ENGINE_CLASS(WindowModeSwitch)
public:
    /// What the player chose last on this device.
    static bool IsFullScreenChosen();

protected:
    void OnFrame() override;
};

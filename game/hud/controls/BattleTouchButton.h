#pragma once

#include "game/hud/Widgets.h"

namespace engine {
class TouchButton;
}

/// A touch button with a cooldown bar. A subclass fills the bar; once it is full, the button is usable again.
class BattleTouchButton : public engine::Component {
    ENGINE_CLASS(BattleTouchButton)
public:
    /// Usable with a full bar, or unusable with an empty one.
    void SetActivity(bool active);

protected:
    void OnCreate() override;
    /// Runs only during the cooldown.
    void OnFrame() override;

    engine::Handle<SimpleProgressBar> progressBar;
    engine::Handle<engine::TouchButton> touchButton;
};

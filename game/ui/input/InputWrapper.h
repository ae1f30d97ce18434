// The facade for all player input:
//
//     if (InputWrapper::GetButtonDown(KeymapActions::FIRE_PRIMARY)) Fire();
#pragma once

#include "game/ui/input/KeymapActions.h"

namespace InputWrapper {

inline engine::InputPlayer& InputPlayer() {
    return engine::InputPlayer::Get();
}
/// What the on-screen controls write to; null until the input settings are loaded.
engine::CustomController* TouchController();

// --- Actions, for the current frame
inline bool GetButton(const engine::ActionName& action) {
    return InputPlayer().IsHeld(action);
}
inline bool GetButtonDown(const engine::ActionName& action) {
    return InputPlayer().WentDown(action);
}
inline bool GetButtonUp(const engine::ActionName& action) {
    return InputPlayer().WentUp(action);
}
/// The second press of a double press.
inline bool GetButtonDoubleDown(const engine::ActionName& action) {
    return InputPlayer().WentDownTwice(action);
}
/// -1..1; the mouse gives the pixels that it moved.
inline float GetAxis(const engine::ActionName& action) {
    return InputPlayer().Axis(action);
}

/// Where the player last touched the battlefield, in screen pixels; (0, 0) before the first touch.
engine::Vector2 GetTouchPosition();
void SetTouchPosition(engine::Vector2 position);
/// That touch has become a swipe.
void SetSwiping();
/// The second press of a double tap. A press right after a swipe is none: quick swipes only turn the turret.
bool GetDoubleTap();

/// Enables or disables the input rule that makes the mouse aim and fire.
void ApplyMouseBattleInputRules(bool enabled);

}  // namespace InputWrapper

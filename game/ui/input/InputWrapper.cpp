/*
 * Passes requests on to the engine's input player and keeps the state of the last touch in
 * variables that all callers share. SetTouchPosition must come at the start of a touch and
 * SetSwiping during it.
 */
#include "game/ui/input/InputWrapper.h"

#include <utility>

namespace {

constexpr std::string_view MOUSE_INPUT_TAG = "MouseInputEnable";
constexpr std::string_view MOUSE_BATTLE_INPUT_TAG = "BattleInputEnable";

engine::Vector2 lastTouchPosition;
bool isSwiping = false, hasSwipedBefore = false;  // with the last touch, and with the one before

}  // namespace

engine::CustomController* InputWrapper::TouchController() {
    return InputPlayer().FindController("touchController");
}

engine::Vector2 InputWrapper::GetTouchPosition() {
    return lastTouchPosition;
}

void InputWrapper::SetTouchPosition(engine::Vector2 position) {
    lastTouchPosition = position;
    // After a swipe, the next touch sets hasSwipedBefore and can't complete a double tap; the
    // touch after that clears it again.
    hasSwipedBefore = std::exchange(isSwiping, false);
}

void InputWrapper::SetSwiping() {
    isSwiping = true;
}

bool InputWrapper::GetDoubleTap() {
    return GetButtonDoubleDown(KeymapActions::SINGLE_TAP) && !hasSwipedBefore;
}

void InputWrapper::ApplyMouseBattleInputRules(bool enabled) {
    engine::MapRule* rule = InputPlayer().FindRule(MOUSE_INPUT_TAG, MOUSE_BATTLE_INPUT_TAG);
    // A missing rule is ignored, and the rules are applied again only when the state really
    // changes.
    if (!rule || rule->enabled == enabled) return;
    rule->enabled = enabled;
    InputPlayer().ApplyRules();
}

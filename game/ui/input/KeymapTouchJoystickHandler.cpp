/*
 * Stands between the touch joystick and the touch controller: OnCreate takes the axis ids from the
 * joystick, and each change of its value is then corrected per axis and written under those ids.
 */
#include "game/ui/input/KeymapTouchJoystickHandler.h"

#include "game/ui/input/InputWrapper.h"

ENGINE_MEMBERS(KeymapTouchJoystickHandler, engine::Component) {
    members.Field("sensitivity", &KeymapTouchJoystickHandler::sensitivity);
    members.Field("deadZone", &KeymapTouchJoystickHandler::deadZone);
}

void KeymapTouchJoystickHandler::OnCreate() {
    touchJoystick = GetObject().Get<engine::TouchJoystick>();
    if (!touchJoystick) throw engine::Error("there is no TouchJoystick on its object");
    horizontalAxisId = GetAxisIDAndReset(touchJoystick->horizontal);
    verticalAxisId = GetAxisIDAndReset(touchJoystick->vertical);
    touchJoystick->onValueChanged.Add(this, &KeymapTouchJoystickHandler::OnValueChange);
}

int KeymapTouchJoystickHandler::GetAxisIDAndReset(engine::TouchTarget& target) {
    const int id = target.ElementId();
    // Takes the id away from the joystick's own target, as WriteAxis now writes that axis.
    target.SetElementId(-1);
    return id;
}

void KeymapTouchJoystickHandler::OnValueChange(engine::Vector2 raw) {
    const engine::Vector2 corrected = {WriteAxis(horizontalAxisId, raw.x, deadZone.x, sensitivity.x),
                                       WriteAxis(verticalAxisId, raw.y, deadZone.y, sensitivity.y)};
    // Moves the stick to the corrected place. Should this raise the event again, it ends there,
    // because WriteAxis returns corrected values unchanged.
    if (corrected != raw) touchJoystick->SetValue(corrected);
}

float KeymapTouchJoystickHandler::WriteAxis(int axisId, float raw, float axisDeadZone,
                                            float axisSensitivity) {
    // With a dead zone of 0.25 and a sensitivity of 0.5, 0.2 writes 0, 0.6 writes 0.3 and 0.8
    // writes 0.8.
    const bool isFull = std::abs(raw) >= kFullDeflection;
    if (!isFull && std::abs(raw) < axisDeadZone) raw = 0;
    if (engine::CustomController* controller = InputWrapper::TouchController())
        controller->SetAxis(axisId, isFull ? raw : raw * axisSensitivity);
    return raw;
}

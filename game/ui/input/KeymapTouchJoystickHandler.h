#pragma once

#include "engine/interface/TouchControls.h"

/// Writes the axes of the touch joystick on the same object into the touch controller, with a dead zone and a
/// sensitivity for each axis.
class KeymapTouchJoystickHandler : public engine::Component {
    ENGINE_CLASS(KeymapTouchJoystickHandler)
public:
    void SetDeadZone(float value, bool horizontalAxis) { (horizontalAxis ? deadZone.x : deadZone.y) = value; }
    void SetSensitivity(float value, bool horizontalAxis) {
        (horizontalAxis ? sensitivity.x : sensitivity.y) = value;
    }
    /// Takes the joystick's raw deflection, -1..1.
    void OnValueChange(engine::Vector2 raw);

protected:
    void OnCreate() override;

private:
    /// From here on the raw value passes unscaled, so that every sensitivity reaches full speed.
    static constexpr float kFullDeflection = 0.8f;

    static int GetAxisIDAndReset(engine::TouchTarget& target);
    /// Returns the raw value, or 0 inside the dead zone.
    static float WriteAxis(int axisId, float raw, float axisDeadZone, float axisSensitivity);

    engine::Vector2 sensitivity = {1, 1}, deadZone;
    engine::Handle<engine::TouchJoystick> touchJoystick;
    int horizontalAxisId = -1, verticalAxisId = -1;
};

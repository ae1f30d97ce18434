/*
 * Registers the members of the touch settings and their two targets, and carries values to and
 * from those targets. The HUD target turns them into joystick sensitivity, dead zones, visibility
 * and size; the slider target shows them unchanged and can read them back.
 */
#include "game/hud/touch/ApplierDefinitions.h"

#include "game/hud/BattleSettings.h"
#include "game/ui/input/DefaultPlayerInputSettings.h"

// The fields are named after the preferences that hold them.
ENGINE_MEMBERS(TouchSettings) {
    using Keys = DefaultPlayerInputSettings;
    members.Field(Keys::TURRET_TYPE_PREFS_KEY, &TouchSettings::turretTypeIndex);
    members.Field(Keys::TURRET_SENSITIVITY_PREFS_KEY, &TouchSettings::turretSensitivity);
    members.Field(Keys::SENSITIVITY_X_PREFS_KEY, &TouchSettings::sensitivityX);
    members.Field(Keys::SENSITIVITY_Y_PREFS_KEY, &TouchSettings::sensitivityY);
    members.Field(Keys::DEADZONE_X_PREFS_KEY, &TouchSettings::deadZoneX);
    members.Field(Keys::DEADZONE_Y_PREFS_KEY, &TouchSettings::deadZoneY);
}

ENGINE_MEMBERS(IInputSettingApplierDefinition, engine::Object) {}

ENGINE_MEMBERS(TouchJoystickApplierDefinition, IInputSettingApplierDefinition) {
    using Self = TouchJoystickApplierDefinition;
    // Required, since Apply uses this handle without a check, whereas it tests both floating
    // controls first.
    members.Required("touchJoystickHandler", &Self::touchJoystickHandler);
    members.Field("floatingJoystick", &Self::floatingJoystick);
    members.Field("floatingSpeedJoystick", &Self::floatingSpeedJoystick);
}

ENGINE_MEMBERS(JoystickSlidersApplierDefinition, IInputSettingApplierDefinition) {
    using Self = JoystickSlidersApplierDefinition;
    members.Required("moveXSensitivity", &Self::moveXSensitivity);
    members.Required("moveXDeadZone", &Self::moveXDeadZone);
    members.Required("moveYSensitivity", &Self::moveYSensitivity);
    members.Required("moveYDeadZone", &Self::moveYDeadZone);
    members.Required("turretSensitivity", &Self::turretSensitivity);
    // Unlike the sliders, the list of turret types may be left out of a screen's data.
    members.Field("turretTypes", &Self::turretTypes);
}

void TouchJoystickApplierDefinition::Apply(const TouchSettings& values) {
    // Turret sensitivity is not mapped into a range beforehand, so it is limited here. This also
    // keeps the scale below between 0.5 and 1.5; an unlimited 1.5 would shrink the joystick to
    // nothing.
    const float sensitivity = engine::Clamp01(values.turretSensitivity);
    if (BattleSettings::Instance) BattleSettings::Instance->SetTurretRotationSensitivity(sensitivity);
    // Type 0 uses the floating joystick and any other type the speed joystick, so at most one of
    // them is active.
    if (floatingSpeedJoystick) floatingSpeedJoystick->SetActive(values.turretTypeIndex != 0);
    if (floatingJoystick) {
        floatingJoystick->SetActive(values.turretTypeIndex == 0);
        // A sensitivity of 0.25 gives a scale of 1.25, and the full 1 gives 0.5.
        const float scale = BASE_FLOAT_JOYSTICK_SCALE - sensitivity;
        floatingJoystick->SetLocalScale({scale, scale, 1});
    }
    // The flag picks the axis: true for X, false for Y.
    touchJoystickHandler->SetSensitivity(values.sensitivityX, true);
    touchJoystickHandler->SetSensitivity(values.sensitivityY, false);
    touchJoystickHandler->SetDeadZone(values.deadZoneX, true);
    touchJoystickHandler->SetDeadZone(values.deadZoneY, false);
}

// Values arrive as plain slider positions, because UseThreshold() is false here. Mapped ones would
// be saved by GetChanged and mapped again in the HUD.
void JoystickSlidersApplierDefinition::Apply(const TouchSettings& values) {
    SelectIndex(turretTypes, values.turretTypeIndex);
    turretSensitivity->SetValue(values.turretSensitivity);
    moveXSensitivity->SetValue(values.sensitivityX);
    moveYSensitivity->SetValue(values.sensitivityY);
    moveXDeadZone->SetValue(values.deadZoneX);
    moveYDeadZone->SetValue(values.deadZoneY);
}

TouchSettings JoystickSlidersApplierDefinition::GetChanged() const {
    // The order must follow the fields of TouchSettings. Five of the six are floats, so a swapped
    // pair would still compile.
    return {SelectedIndex(turretTypes), turretSensitivity->Value(), moveXSensitivity->Value(),
            moveYSensitivity->Value(),  moveXDeadZone->Value(),     moveYDeadZone->Value()};
}
